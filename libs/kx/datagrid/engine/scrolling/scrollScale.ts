/** Maximum length that browsers scroll reliably, in pixels. */
export const maxScrollLength = 8_000_000;

/**
 * Converts between scroll positions of the browser and positions in the data, which may be longer than a browser can
 * scroll. Short distances are the same in both. Long distances, for example by dragging the scroll bar, are
 * proportional.
 */
export class ScrollScale {
  /** Position in the data minus the scroll position of the browser, in pixels. */
  #offset = 0;
  #lastScrollPosition = 0;

  constructor(private readonly longest = maxScrollLength) {}

  /** Returns the length of the content for the browser. */
  scrollLengthOf(total: number): number {
    return Math.min(total, this.longest);
  }

  get offset(): number {
    return this.#offset;
  }

  /**
   * Returns the position in the data for a scroll position of the browser. `view` is the length of the visible area.
   */
  toDataPosition(position: number, total: number, view: number): number {
    const [scrollable, scrollableData] = [this.scrollLengthOf(total) - view, total - view];
    if (total <= this.longest || scrollable <= 0) {
      this.#offset = 0;
    } else if (Math.abs(position - this.#lastScrollPosition) > 3 * view || position <= 0 || position >= scrollable) {
      this.#offset = Math.round((position / scrollable) * scrollableData) - position;
    }
    this.#lastScrollPosition = position;
    return position + this.#offset;
  }

  /** Returns the scroll position of the browser for a position in the data. */
  toScrollPosition(dataPosition: number, total: number, view: number): number {
    const [scrollable, scrollableData] = [this.scrollLengthOf(total) - view, total - view];
    if (total <= this.longest || scrollableData <= 0) {
      this.#offset = 0;
      this.#lastScrollPosition = dataPosition;
      return dataPosition;
    }
    const unscaledPosition = dataPosition - this.#offset;
    // Over short distances, the scroll bar moves as far as the data.
    const position =
      Math.abs(unscaledPosition - this.#lastScrollPosition) <= 3 * view &&
      unscaledPosition > 0 &&
      unscaledPosition < scrollable
        ? unscaledPosition
        : (dataPosition / scrollableData) * scrollable;
    this.#lastScrollPosition = Math.round(position);
    this.#offset = dataPosition - this.#lastScrollPosition;
    return this.#lastScrollPosition;
  }
}
