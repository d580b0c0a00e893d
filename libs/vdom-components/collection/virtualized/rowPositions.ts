/**
 * Positions of the rows in a long list. Rows that haven't been measured are assumed to be as high as the first measured
 * one.
 */
export class RowPositions {
  #count = 0;
  readonly #heights: (number | undefined)[] = [];
  /** Upper edge of each row, followed by the lower edge of the last one. Valid up to the index `#lastValidEdge`. */
  #edges = new Float64Array(1);
  #lastValidEdge = 0;

  constructor(private estimate: number) {}

  get count(): number {
    return this.#count;
  }

  set count(count: number) {
    if (count === this.#count) return;
    this.#count = count;
    if (this.#heights.length > count) this.#heights.length = count;
    if (this.#edges.length <= count) {
      const edges = new Float64Array(count * 2 + 1);
      edges.set(this.#edges);
      this.#edges = edges;
    }
    this.#lastValidEdge = Math.min(this.#lastValidEdge, count);
  }

  /** Height of all rows. */
  get totalHeight(): number {
    return this.edgeOf(this.#count);
  }

  /** Returns whether the height differs from the one assumed so far. */
  measure(index: number, height: number): boolean {
    if (index >= this.#count || height <= 0 || this.#heights[index] === height) return false;
    const isFirst = this.#heights.length === 0;
    const previousHeight = this.#heights[index] ?? this.estimate;
    this.#heights[index] = height;
    if (isFirst && height !== this.estimate) {
      this.estimate = height;
      this.#lastValidEdge = 0;
      return true;
    }
    if (height === previousHeight) return false;
    this.#lastValidEdge = Math.min(this.#lastValidEdge, index);
    return true;
  }

  /** Returns the upper edge of a row. */
  edgeOf(index: number): number {
    const edges = this.#edges;
    const until = Math.min(Math.max(0, index), this.#count);
    for (; this.#lastValidEdge < until; this.#lastValidEdge += 1) {
      edges[this.#lastValidEdge + 1] =
        (edges[this.#lastValidEdge] ?? 0) + (this.#heights[this.#lastValidEdge] ?? this.estimate);
    }
    return edges[until] ?? 0;
  }

  /** Returns the row at a position in the list, or the first or last one for positions outside the list. */
  indexAt(position: number): number {
    let [low, high] = [0, Math.max(0, this.#count - 1)];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.edgeOf(middle) <= position) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}
