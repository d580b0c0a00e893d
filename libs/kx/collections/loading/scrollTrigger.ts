/**
 * Decides when the next block is due: after half of the distance that remained when the content last grew. The block
 * then arrives before the user reaches the end.
 */
export class ScrollTrigger {
  /** Scroll position at which the last block was requested. */
  #start = 0;
  /** Distance from there at which the next block is due. Undefined until the content grows. */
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
    return this.#distance !== undefined && position - this.#start > this.#distance;
  }

  begin(position: number): void {
    this.#start = position;
  }

  /** Requests no more blocks until the content grows. */
  disarm(): void {
    this.#distance = undefined;
  }
}
