/** Named timers. Starting a running timer restarts it. */
export class Timers<Name extends string> {
  readonly #running = new Map<Name, ReturnType<typeof setTimeout>>();

  start(name: Name, time: number, run: () => void): void {
    this.stop(name);
    const timer = setTimeout(() => {
      // Deleted before `run`, so that `run` can start a timer of the same name without losing its
      // entry.
      this.#running.delete(name);
      run();
    }, time);
    this.#running.set(name, timer);
  }

  /**
   * The promise never settles if the timer is stopped or restarted before it has run out.
   */
  wait(name: Name, time: number): Promise<void> {
    return new Promise((resolve) => this.start(name, time, resolve));
  }

  stop(name: Name): void {
    clearTimeout(this.#running.get(name));
    this.#running.delete(name);
  }

  stopAll(): void {
    for (const name of [...this.#running.keys()]) this.stop(name);
  }
}
