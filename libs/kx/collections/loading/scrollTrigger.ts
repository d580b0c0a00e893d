/**
 * The next block is due when the user has scrolled halfway to the end, measured from where they were when the content
 * last grew. So the block usually arrives before they reach the end.
 */
export class ScrollTrigger {
  /** Scroll position at which the last block was requested. */
  #lastRequestPosition = 0;
  /** Distance from the last request after which the next block is due. Undefined until the content grows. */
  #distance: number | undefined;
  #lastEnd: number | undefined;

  constructor(
    /** Distance from the end of the content at which the block must have arrived, in pixels. */
    private readonly margin: number,
  ) {}

  /** `end` is the current maximum scroll position. */
  isDue(position: number, end: number): boolean {
    if (end !== this.#lastEnd) {
      this.#distance = Math.max(0, (end - this.margin - position) / 2);
      this.#lastEnd = end;
    }
    return this.#distance !== undefined && position - this.#lastRequestPosition > this.#distance;
  }

  noteRequest(position: number): void {
    this.#lastRequestPosition = position;
  }

  /** Requests no more blocks until the content grows. */
  disarm(): void {
    this.#distance = undefined;
  }
}
