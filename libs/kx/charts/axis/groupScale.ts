/** Converts values to coordinates and back on an axis whose groups are as wide as their bars need. */
export class UnevenGroups {
  /** Width of each group in pixels. Negative if the axis runs backward. */
  readonly #widths: readonly number[];
  /** Coordinates of the borders between the groups. */
  readonly #borders: readonly number[];
  readonly #direction: number;

  /** The range starts before the first group: `min` is -0.5 if that group is completely visible. */
  constructor(ratios: readonly number[], min: number, max: number, start: number, end: number) {
    const last = ratios.length - 1;
    const total = ratios.reduce((sum, ratio, index) => {
      const from = index === 0 ? min : Math.max(index - 0.5, min);
      const to = index === last ? max : Math.min(index + 0.5, max);
      return sum + Math.max(0, to - from) * ratio;
    }, 0);
    this.#direction = Math.sign(end - start);
    this.#widths = ratios.map((ratio) => (total > 0 ? (ratio * (end - start)) / total : 0));
    const firstVisibleBorder = Math.max(0, Math.min(last - 1, Math.round(min)));
    const borders = [...Array(last).fill(0)];
    borders[firstVisibleBorder] = start + (firstVisibleBorder + 0.5 - min) * this.#widthOf(firstVisibleBorder);
    for (let index = firstVisibleBorder + 1; index < last; index++)
      borders[index] = borders[index - 1] + this.#widthOf(index);
    for (let index = firstVisibleBorder - 1; index >= 0; index--)
      borders[index] = borders[index + 1] - this.#widthOf(index + 1);
    this.#borders = borders;
  }

  getCoordAt(value: number): number {
    const group = Math.max(0, Math.min(this.#borders.length, Math.ceil(value - 0.5)));
    return group === 0
      ? this.#borderOf(0) - this.#widthOf(0) * (0.5 - value)
      : this.#borderOf(group - 1) + this.#widthOf(group) * (value - (group - 0.5));
  }

  getValAt(coord: number): number {
    const isBefore = (border: number) => (border - coord) * this.#direction >= 0;
    const found = this.#borders.findIndex(isBefore);
    const group = found < 0 ? this.#borders.length : found;
    const width = this.#widthOf(group) || this.#direction;
    return group === 0
      ? 0.5 - (this.#borderOf(0) - coord) / width
      : group - 0.5 + (coord - this.#borderOf(group - 1)) / width;
  }

  #widthOf(group: number): number {
    return this.#widths[group] ?? 0;
  }

  #borderOf(index: number): number {
    return this.#borders[index] ?? 0;
  }
}
