/** Maximum length that browsers scroll reliably, in pixels. */
export const maxScrollLength = 8_000_000;

/**
 * Converts between scroll positions of the browser and positions in the data, which may be longer than a browser can
 * scroll. Short distances are the same in both. Long distances, for example by dragging the scroll bar, are
 * proportional.
 */
export class ScrollScale {
  /** Position in the data minus the scroll position of the browser, in pixels. */
  #ahead = 0;
  #last = 0;

  constructor(private readonly longest = maxScrollLength) {}

  /** Returns the length of the content for the browser. */
  scrollLengthOf(total: number): number {
    return Math.min(total, this.longest);
  }

  get offset(): number {
    return this.#ahead;
  }

  /**
   * Returns the position in the data for a scroll position of the browser. `view` is the length of the visible area.
   */
  follow(position: number, total: number, view: number): number {
    const [scrollable, far] = [this.scrollLengthOf(total) - view, total - view];
    if (total <= this.longest || scrollable <= 0) {
      this.#ahead = 0;
    } else if (Math.abs(position - this.#last) > 3 * view || position <= 0 || position >= scrollable) {
      this.#ahead = Math.round((position / scrollable) * far) - position;
    }
    this.#last = position;
    return position + this.#ahead;
  }

  /** Returns the scroll position of the browser for a position in the data. */
  seek(index: number, total: number, view: number): number {
    const [scrollable, far] = [this.scrollLengthOf(total) - view, total - view];
    if (total <= this.longest || far <= 0) {
      this.#ahead = 0;
      this.#last = index;
      return index;
    }
    const near = index - this.#ahead;
    // Over short distances, the scroll bar moves as far as the data.
    const position =
      Math.abs(near - this.#last) <= 3 * view && near > 0 && near < scrollable ? near : (index / far) * scrollable;
    this.#last = Math.round(position);
    this.#ahead = index - this.#last;
    return this.#last;
  }
}
