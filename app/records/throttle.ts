/**
 * Runs `work` immediately, but at most once per `pause`, in milliseconds. Requests during the pause run it again at the
 * end of the pause.
 */
export class Throttle {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isDue = false;

  constructor(
    private readonly work: () => void,
    private readonly pause: number,
  ) {}

  /** True if the work will run at the end of the pause. */
  get isDue(): boolean {
    return this.#isDue;
  }

  request(): void {
    this.#isDue = this.#timer !== undefined;
    if (this.#isDue) return;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      if (this.#isDue) this.request();
    }, this.pause);
    this.work();
  }

  /** Cancels work that is still due, and ends the pause. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#isDue = false;
  }
}
