interface Range {
  readonly start: number;
  readonly end: number;
}

/** Returns the start of the interval that contains the time, and the start of the next one. */
type GetInterval = (time: number) => readonly [before: number, after: number];

/**
 * Pages of a timeline, each as long as the first one. They start where intervals of the axis do, within the limits of
 * the range. Pages may overlap but never leave a gap, so that every item is on a page.
 */
export class Pages {
  readonly #range: Range;
  readonly #duration: number;
  readonly #getInterval: GetInterval;
  readonly #starts: number[];
  /** Index of the current page. */
  #index = 0;

  constructor(range: Range, first: Range, getInterval: GetInterval) {
    this.#range = range;
    this.#duration = first.end - first.start;
    this.#getInterval = getInterval;
    this.#starts = [first.start];
  }

  getStart(): number {
    return this.#starts[this.#index] ?? this.#range.start;
  }

  canGoBack(): boolean {
    return this.getStart() > this.#range.start;
  }

  canGoToNext(): boolean {
    return this.getStart() + this.#duration < this.#range.end;
  }

  goBack(): void {
    if (!this.canGoBack()) return;
    if (this.#index > 0) this.#index--;
    else this.#starts.unshift(this.#getAdjacentStart(this.getStart(), -1));
  }

  goToNext(): void {
    if (!this.canGoToNext()) return;
    if (this.#index === this.#starts.length - 1) this.#starts.push(this.#getAdjacentStart(this.getStart(), 1));
    this.#index++;
  }

  /** Turns to the page that contains the time. */
  goTo(time: number): void {
    while (time < this.getStart() && this.canGoBack()) this.goBack();
    while (time >= this.getStart() + this.#duration && this.canGoToNext()) this.goToNext();
  }

  /**
   * Returns the start of the next or previous page. It can be anywhere if the intervals of the scale are longer than a
   * page.
   */
  #getAdjacentStart(from: number, direction: -1 | 1): number {
    const idealStart = from + direction * this.#duration;
    const [before, after] = this.#getInterval(idealStart);
    const snapped = direction === 1 || before === idealStart ? before : after;
    const start = Math.abs(snapped - idealStart) < this.#duration / 2 ? snapped : idealStart;
    return Math.max(this.#range.start, Math.min(this.#range.end - this.#duration, start));
  }
}
