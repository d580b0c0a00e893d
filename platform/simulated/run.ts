/**
 * One run of the app on a simulated phone. Everything that a simulated kind gives the app passes through here, so that
 * a killed run hears nothing any more: its promises stay open and its listeners silent, as on a real phone.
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

  /** Settles like `work`, or never once the run was killed. */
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

  /** The listener, silent once the run was killed. */
  listener<Event>(listener: (event: Event) => void): (event: Event) => void {
    return (event) => {
      if (!this.killed) listener(event);
    };
  }
}
