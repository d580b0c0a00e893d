/**
 * Decides how far the user has to scroll until the next block is due: half of the way that was left when the content last
 * grew, so that the block is there before they are.
 */
export class ScrollTrigger {
  /** Where the last block was asked for. */
  #start = 0;
  /** From there on. Unset until the content grows. */
  #distance: number | undefined;
  #lastEnd: number | undefined;

  constructor(
    /** How long before the end of the content the block has to be there, in pixels. */
    private readonly margin: number,
  ) {}

  /** `end` is the furthest that the content can be scrolled now. */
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

  /** Waits for the content to grow. */
  rest(): void {
    this.#distance = undefined;
  }
}
