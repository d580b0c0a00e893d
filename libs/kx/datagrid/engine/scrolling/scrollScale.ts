/** The longest way that a browser scrolls reliably, in pixels. */
export const longestWay = 8_000_000;

/**
 * Stands between the way that a browser can scroll and that of the data, which may be longer. Small steps are the same on both; a
 * long one, as by the scroll bar, goes as far in the data as it goes on the bar.
 */
export class ScrollScale {
  /** How far the data are ahead of the browser. */
  #ahead = 0;
  #last = 0;

  constructor(private readonly longest = longestWay) {}

  /** How long the content has to be for the browser. */
  wayOf(total: number): number {
    return Math.min(total, this.longest);
  }

  get ahead(): number {
    return this.#ahead;
  }

  /** Where the data are, with the browser there. `view` is the length of what is seen at once. */
  follow(position: number, total: number, view: number): number {
    const [way, far] = [this.wayOf(total) - view, total - view];
    if (total <= this.longest || way <= 0) {
      this.#ahead = 0;
    } else if (Math.abs(position - this.#last) > 3 * view || position <= 0 || position >= way) {
      this.#ahead = Math.round((position / way) * far) - position;
    }
    this.#last = position;
    return position + this.#ahead;
  }

  /** Where the browser has to go for the data to be there. */
  seek(place: number, total: number, view: number): number {
    const [way, far] = [this.wayOf(total) - view, total - view];
    if (total <= this.longest || far <= 0) {
      this.#ahead = 0;
      this.#last = place;
      return place;
    }
    const near = place - this.#ahead;
    // Close by, the bar moves as the data do.
    const position = Math.abs(near - this.#last) <= 3 * view && near > 0 && near < way ? near : (place / far) * way;
    this.#last = Math.round(position);
    this.#ahead = place - this.#last;
    return this.#last;
  }
}
