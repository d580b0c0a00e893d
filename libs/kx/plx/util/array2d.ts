/** Two-dimensional array that grows as needed. */
export class Array2D<Value> {
  readonly #rows: Value[][] = [];

  get(row: number, column: number): Value | undefined {
    return this.#rows[row]?.[column];
  }

  /** Returns the previous value. */
  put(row: number, column: number, value: Value): Value | undefined {
    const cells = this.#rows[row] ?? [];
    const previous = cells[column];
    cells[column] = value;
    this.#rows[row] = cells;
    return previous;
  }
}
