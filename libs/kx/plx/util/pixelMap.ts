const INITIAL_SIZE = 1500;

/**
 * Tracks how much of a drawing's area is covered, in square cells of `scale` pixels. A coarse map with a finer one
 * inside can answer for whole cells at once. The finest map has a scale of 1. Pixels are counted from 0, and ranges
 * include both ends.
 */
export class PixelMap {
  readonly #scale: number;
  /** Value of a cell that is completely covered. */
  readonly #capacity: number;
  readonly #inner: PixelMap | undefined;
  #outer: PixelMap | undefined;
  /** Coverage of each cell, by column and row. Cells that were never covered may be missing. */
  readonly #columns: Float64Array[] = [];

  constructor(scale = 1, inner?: PixelMap) {
    this.#scale = scale;
    this.#capacity = scale * scale;
    this.#inner = inner;
    if (inner) inner.#outer = this;
  }

  isObscured(x1: number, y1: number, x2: number, y2: number): boolean {
    return this.#everyUncoveredCell(
      [x1, y1, x2, y2],
      (_column, _row, part) => this.#inner?.isObscured(...part) ?? false,
    );
  }

  /** Adds this amount to the coverage of every pixel in the range. 1 covers it completely. */
  obscure(x1: number, y1: number, x2: number, y2: number, amount: number): void {
    this.#everyUncoveredCell([x1, y1, x2, y2], (column, row, part) => {
      if (this.#inner) this.#inner.obscure(...part, amount);
      else this.#cover(column, row, amount);
      return true;
    });
  }

  /**
   * Calls `visit` for each cell in the range that isn't completely covered, with its part of the range. Stops if
   * `visit` returns false.
   */
  #everyUncoveredCell(
    [x1, y1, x2, y2]: readonly [number, number, number, number],
    visit: (column: number, row: number, part: readonly [number, number, number, number]) => boolean,
  ): boolean {
    const scale = this.#scale;
    for (let column = Math.floor(x1 / scale); column * scale <= x2; column++) {
      for (let row = Math.floor(y1 / scale); row * scale <= y2; row++) {
        if ((this.#columns[column]?.[row] ?? 0) >= this.#capacity) continue;
        const [left, top] = [column * scale, row * scale];
        const [right, bottom] = [Math.min(x2, left + scale - 1), Math.min(y2, top + scale - 1)];
        if (!visit(column, row, [Math.max(x1, left), Math.max(y1, top), right, bottom])) return false;
      }
    }
    return true;
  }

  #cover(column: number, row: number, amount: number): void {
    const cells = this.#getColumn(column, row);
    const sum = (cells[row] ?? 0) + amount;
    cells[row] = sum;
    const outer = this.#outer;
    if (sum < this.#capacity || !outer) return;
    const outerCell = (index: number) => Math.floor((index * this.#scale) / outer.#scale);
    outer.#cover(outerCell(column), outerCell(row), this.#capacity);
  }

  /** Returns a column that is long enough to contain the row. */
  #getColumn(column: number, row: number): Float64Array {
    const cells = this.#columns[column];
    if (cells && row < cells.length) return cells;
    const longerColumn = new Float64Array(Math.max(Math.ceil(INITIAL_SIZE / this.#scale), 2 * (row + 1)));
    if (cells) longerColumn.set(cells);
    this.#columns[column] = longerColumn;
    return longerColumn;
  }
}
