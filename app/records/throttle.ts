/** Does a work at once, but no more than once in a pause, in milliseconds: what is asked for within it follows at its end. */
export class Throttle {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isDue = false;

  constructor(
    private readonly work: () => void,
    private readonly pause: number,
  ) {}

  /** The work waits for the end of the pause. */
  get isDue(): boolean {
    return this.#isDue;
  }

  ask(): void {
    this.#isDue = this.#timer !== undefined;
    if (this.#isDue) return;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      if (this.#isDue) this.ask();
    }, this.pause);
    this.work();
  }

  /** Drops what waits, and ends the pause. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#isDue = false;
  }
}
