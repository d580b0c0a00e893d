interface Range {
  readonly start: number;
  readonly end: number;
}

/** The starts of the intervals around a time: at it or before it, and after it. */
type Neighbours = (time: number) => readonly [before: number, after: number];

/**
 * The pages that the user can turn, each as long as the first one. They begin at dates that the axis knows, as far as the range goes.
 * They rather overlap than leave out a time, or items would be on no page at all.
 */
export class Pages {
  readonly #range: Range;
  readonly #duration: number;
  readonly #getNeighbours: Neighbours;
  readonly #starts: number[];
  /** Of the page on show. */
  #index = 0;

  constructor(range: Range, first: Range, getNeighbours: Neighbours) {
    this.#range = range;
    this.#duration = first.end - first.start;
    this.#getNeighbours = getNeighbours;
    this.#starts = [first.start];
  }

  getStart(): number {
    return this.#starts[this.#index] ?? this.#range.start;
  }

  canGoBack(): boolean {
    return this.getStart() > this.#range.start;
  }

  canGoOn(): boolean {
    return this.getStart() + this.#duration < this.#range.end;
  }

  goBack(): void {
    if (!this.canGoBack()) return;
    if (this.#index > 0) this.#index--;
    else this.#starts.unshift(this.#step(this.getStart(), -1));
  }

  goOn(): void {
    if (!this.canGoOn()) return;
    if (this.#index === this.#starts.length - 1) this.#starts.push(this.#step(this.getStart(), 1));
    this.#index++;
  }

  /** Goes to the page that holds the time. */
  goTo(time: number): void {
    while (time < this.getStart() && this.canGoBack()) this.goBack();
    while (time >= this.getStart() + this.#duration && this.canGoOn()) this.goOn();
  }

  /** Where the scale has only longer intervals than a page, the page begins wherever it comes to lie. */
  #step(from: number, direction: -1 | 1): number {
    const wanted = from + direction * this.#duration;
    const [before, after] = this.#getNeighbours(wanted);
    const snapped = direction === 1 || before === wanted ? before : after;
    const start = Math.abs(snapped - wanted) < this.#duration / 2 ? snapped : wanted;
    return Math.max(this.#range.start, Math.min(this.#range.end - this.#duration, start));
  }
}
