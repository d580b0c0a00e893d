/** Number of cells that a tile covers. */
export interface Span {
  readonly columns: number;
  readonly rows: number;
}

export interface Cell {
  readonly column: number;
  readonly row: number;
}

export interface Packing {
  /** Position of each tile's first cell, in the order of the spans. */
  readonly cells: readonly Cell[];
  readonly rowCount: number;
}

/**
 * Puts each tile into the first place where it fits, searching row by row. So later tiles fill gaps that earlier ones
 * left. Tiles wider than the grid cover all its columns.
 */
export function pack(spans: readonly Span[], columnCount: number): Packing {
  // Cells are numbered row by row.
  const occupiedCells = new Set<number>();
  let firstFree = 0;
  let rowCount = 0;
  const cells = spans.map((span) => {
    const columns = Math.min(span.columns, columnCount);
    const fits = (start: number) =>
      (start % columnCount) + columns <= columnCount &&
      getCoveredCells({ columns, rows: span.rows }, start, columnCount).every((cell) => !occupiedCells.has(cell));
    let start = firstFree;
    while (!fits(start)) start++;
    for (const cell of getCoveredCells({ columns, rows: span.rows }, start, columnCount)) occupiedCells.add(cell);
    while (occupiedCells.has(firstFree)) firstFree++;
    const row = Math.floor(start / columnCount);
    rowCount = Math.max(rowCount, row + span.rows);
    return { column: start % columnCount, row };
  });
  return { cells, rowCount };
}

function getCoveredCells({ columns, rows }: Span, start: number, columnCount: number): readonly number[] {
  return Array.from(
    { length: columns * rows },
    (_, index) => start + Math.floor(index / columns) * columnCount + (index % columns),
  );
}

export function compareCells(first: Cell, second: Cell): number {
  return first.row - second.row || first.column - second.column;
}
