interface Rows {
  placeOf(index: number): number;
  sizeOf(index: number): number;
  indexAt(place: number): number;
}

export interface RowSlot {
  /** The index that the row would have there. */
  readonly index: number;
  /** Before which row, as they are numbered now. */
  readonly before: number;
  /** Where it would stand. */
  readonly place: number;
}

/** The slot into which a row would drop that was dragged this far: it is where its middle is. */
export function findRowSlot(rows: Rows, row: number, way: number, last: number): RowSlot {
  const [from, size] = [rows.placeOf(row), rows.sizeOf(row)];
  const middle = from + way + size / 2;
  const index = Math.max(0, Math.min(last, rows.indexAt(Math.max(0, middle))));
  if (index <= row) return { index, before: index === row ? row + 1 : index, place: rows.placeOf(index) };
  return { index, before: index + 1, place: rows.placeOf(index + 1) - size };
}

/** How far another row has to move to make room. */
export function findWay(other: number, row: number, slot: RowSlot, size: number): number {
  if (other > row && other <= slot.index) return -size;
  return other < row && other >= slot.index ? size : 0;
}
