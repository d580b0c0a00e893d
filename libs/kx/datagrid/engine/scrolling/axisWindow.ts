import { type Span, shiftSpan } from '../drawing/spans.ts';

/**
 * The drawn rows or columns, and their positions. Positions of all others are estimated from the average size. All
 * positions are in pixels from the start of the data.
 */
export class AxisWindow {
  #first = 0;
  #start = 0;
  /** End positions of the drawn rows or columns, relative to `#start`. */
  #ends: number[] = [];
  #gap: Span | undefined;
  #count = -1;
  #limit = Number.POSITIVE_INFINITY;
  /** Maximum number of rows or columns that the application allows. */
  maxCount = Number.POSITIVE_INFINITY;
  /** Whether the last row or column is drawn. */
  isAtEnd = false;
  /** True until the average is based on real sizes. */
  isGuessed = true;
  /** True if rows or columns are only added at the end, so that users can't scroll beyond it. */
  isGrowing = false;

  constructor(
    /** Estimated size of rows or columns that haven't been drawn yet. */
    public average: number,
  ) {}

  /** Total number of rows or columns. -1 if unknown. */
  get count(): number {
    return Math.min(this.#count, this.#limit, this.maxCount);
  }

  set count(count: number) {
    if (count !== this.#count) this.#limit = Number.POSITIVE_INFINITY;
    this.#count = count;
  }

  /** Called when a source has no data from an index on, although its count is higher. */
  limitCount(index: number): void {
    this.#limit = index;
  }

  get first(): number {
    return this.#first;
  }

  /** Index after the last drawn row or column. */
  get end(): number {
    return this.#first + this.#ends.length;
  }

  get length(): number {
    return this.#ends.length;
  }

  /**
   * Inserted rows or columns that still have to be drawn. If there are several gaps, this span contains all of them.
   */
  get gap(): Span | undefined {
    return this.#gap;
  }

  get startPixel(): number {
    return this.#start;
  }

  get endPixel(): number {
    return this.#start + (this.#ends.at(-1) ?? 0);
  }

  /** Length of all data in pixels, partly estimated. */
  get total(): number {
    const countAfter = this.isAtEnd || this.isGrowing || this.count < 0 ? 0 : Math.max(0, this.count - this.end);
    return this.endPixel + countAfter * this.average;
  }

  has(index: number): boolean {
    return index >= this.#first && index < this.end;
  }

  positionOf(index: number): number {
    // The estimate may be higher, if the rows or columns between are larger than the average.
    if (index <= 0) return 0;
    if (index <= this.#first) return Math.max(0, this.#start - (this.#first - index) * this.average);
    const at = index - this.#first;
    if (at <= this.#ends.length) return this.#start + (this.#ends[at - 1] ?? 0);
    return this.endPixel + (at - this.#ends.length) * this.average;
  }

  sizeOf(index: number): number {
    return this.has(index) ? this.positionOf(index + 1) - this.positionOf(index) : this.average;
  }

  /** Returns the row or column at a position, limited to the data. */
  indexAt(position: number): number {
    const { average } = this;
    const last = this.count < 0 ? Number.POSITIVE_INFINITY : Math.max(0, this.count - 1);
    if (position < this.#start) return Math.max(0, this.#first - Math.ceil((this.#start - position) / average));
    if (position >= this.endPixel) return Math.min(last, this.end + Math.floor((position - this.endPixel) / average));
    let [from, to] = [0, this.#ends.length - 1];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.#start + (this.#ends[middle] ?? 0) > position) to = middle;
      else from = middle + 1;
    }
    return this.#first + from;
  }

  append(sizes: readonly number[]): void {
    let end = this.#ends.at(-1) ?? 0;
    for (const size of sizes) {
      end += size;
      this.#ends.push(end);
    }
  }

  /**
   * Adds rows or columns before the drawn ones. Returns how far everything had to move: the first row or column of the
   * data is always at 0, and the estimated space before the drawn ones may have been too small or too large.
   */
  prepend(sizes: readonly number[]): number {
    const all = [...sizes, ...this.#sizes];
    this.#start -= sizes.reduce((sum, size) => sum + size, 0);
    this.#first -= sizes.length;
    this.#setSizes(all);
    return this.#correctStart();
  }

  dropStart(count: number): void {
    const sizes = this.#sizes;
    this.#start += this.#ends[count - 1] ?? 0;
    this.#first += count;
    this.#setSizes(sizes.slice(count));
    this.#limitGap();
  }

  dropEnd(count: number): void {
    this.#ends.length = Math.max(0, this.#ends.length - count);
    if (count > 0) this.isAtEnd = false;
    this.#limitGap();
  }

  /** Uses the average of these sizes for rows or columns that haven't been drawn yet. */
  estimateFrom(sizes: readonly number[]): void {
    const average = sizes.reduce((sum, size) => sum + size, 0) / sizes.length;
    // Sizes are 0 while the grid is hidden or not in the document.
    if (!(average > 0)) return;
    this.average = average;
    this.isGuessed = false;
  }

  /** Forgets the drawn rows or columns, and continues elsewhere. */
  jump(index: number, position = index * this.average): void {
    this.#ends = [];
    this.#gap = undefined;
    this.#first = index;
    this.#start = position;
    this.isAtEnd = false;
    this.#correctStart();
  }

  resize(index: number, size: number): void {
    const sizes = [...this.#sizes];
    if (!this.has(index)) return;
    sizes[index - this.#first] = size;
    this.#setSizes(sizes);
  }

  /** Called when inserted rows or columns were drawn. Replaces their estimated sizes. */
  fillGap(index: number, sizes: readonly number[]): void {
    const isWithin = index >= this.#first && index + sizes.length <= this.end;
    if (isWithin) this.#splice(index, sizes.length, sizes);
    const { index: start, extent } = this.#gap ?? { index, extent: 0 };
    const left = start + extent - index - sizes.length;
    this.#gap = left > 0 ? { index: index + sizes.length, extent: left } : undefined;
  }

  /** Marks all drawn rows or columns, so that they are fetched and drawn again. */
  markAllAsGap(): void {
    this.#gap = this.length > 0 ? { index: this.#first, extent: this.length } : undefined;
  }

  /**
   * Adjusts to inserted rows or columns or, if `by` is negative, to removed ones. Inserted ones get the average size.
   */
  shift(at: number, by: number): void {
    this.#gap &&= shiftSpan(this.#gap.index, this.#gap.extent, at, by);
    if (by > 0) {
      if (at < this.#first) this.#moveBy(by);
      else if (at < this.end) {
        const sizes = Array.from({ length: by }, () => this.average);
        this.#splice(at, 0, sizes);
        const { index, extent } = this.#gap ?? { index: at, extent: by };
        const first = Math.min(index, at);
        this.#gap = { index: first, extent: Math.max(index + extent, at + by) - first };
      } else this.isAtEnd = false;
      return;
    }
    // A grid with a maximum number of rows may show others now.
    this.isAtEnd = false;
    const end = at - by;
    const from = Math.max(at, this.#first);
    this.#splice(from, Math.max(0, Math.min(end, this.end) - from), []);
    this.#moveBy(-Math.max(0, Math.min(end, this.#first) - at));
  }

  #limitGap(): void {
    const { index, extent } = this.#gap ?? { index: 0, extent: 0 };
    const first = Math.max(index, this.#first);
    const left = Math.min(index + extent, this.end) - first;
    this.#gap = left > 0 ? { index: first, extent: left } : undefined;
  }

  #splice(index: number, count: number, sizes: readonly number[]): void {
    if (count > 0 || sizes.length > 0) this.#setSizes(this.#sizes.toSpliced(index - this.#first, count, ...sizes));
  }

  #moveBy(by: number): void {
    if (by === 0) return;
    this.#first += by;
    this.#start = Math.max(0, this.#start + by * this.average);
    this.#correctStart();
  }

  get #sizes(): readonly number[] {
    return this.#ends.map((end, index) => end - (this.#ends[index - 1] ?? 0));
  }

  #setSizes(sizes: readonly number[]): void {
    this.#ends = [];
    this.append(sizes);
  }

  #correctStart(): number {
    const needsSpaceBefore = this.#first > 0 && this.#start <= 0;
    const newStart = this.#first === 0 ? 0 : needsSpaceBefore ? this.#first * this.average : this.#start;
    const moved = newStart - this.#start;
    this.#start = newStart;
    return moved;
  }
}
