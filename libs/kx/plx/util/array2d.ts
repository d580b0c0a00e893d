/** A table that grows with what is written into it. */
export class Array2D<Value> {
  readonly #rows: Value[][] = [];

  get(row: number, column: number): Value | undefined {
    return this.#rows[row]?.[column];
  }

  /** Returns the value that was there before. */
  put(row: number, column: number, value: Value): Value | undefined {
    const cells = this.#rows[row] ?? [];
    const previous = cells[column];
    cells[column] = value;
    this.#rows[row] = cells;
    return previous;
  }
}
