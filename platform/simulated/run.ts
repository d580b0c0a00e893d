/**
 * One run of the app on a simulated phone. Everything that the simulated phone returns or reports to the app goes
 * through here. A killed run gets nothing anymore: its promises never settle and its listeners aren't called, as on a
 * real phone.
 */
export class Run {
  readonly #end = new AbortController();

  get killed(): boolean {
    return this.ended.aborted;
  }

  /** Aborted when the run is killed. */
  get ended(): AbortSignal {
    return this.#end.signal;
  }

  kill(): void {
    this.#end.abort();
  }

  /** Settles like `work`, but never after the run was killed. */
  answer<T>(work: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      work.then(
        (value) => {
          if (!this.killed) resolve(value);
        },
        (error: unknown) => {
          if (!this.killed) reject(error);
        },
      );
    });
  }

  /** Returns the listener in a form that does nothing after the run was killed. */
  listener<Event>(listener: (event: Event) => void): (event: Event) => void {
    return (event) => {
      if (!this.killed) listener(event);
    };
  }
}
