interface Rows {
  positionOf(index: number): number;
  sizeOf(index: number): number;
  indexAt(position: number): number;
}

export interface RowSlot {
  /** Index that the row would have in the slot. */
  readonly index: number;
  /** Current index of the row before which the dragged row would be inserted. */
  readonly before: number;
  /** Position of the slot, in pixels from the start of the data. */
  readonly position: number;
}

/**
 * Returns the slot into which a row would drop after being dragged by `distance` pixels. This is the slot at the middle
 * of the dragged row.
 */
export function findRowSlot(rows: Rows, row: number, distance: number, last: number): RowSlot {
  const [from, size] = [rows.positionOf(row), rows.sizeOf(row)];
  const middle = from + distance + size / 2;
  const index = Math.max(0, Math.min(last, rows.indexAt(Math.max(0, middle))));
  if (index <= row) return { index, before: index === row ? row + 1 : index, position: rows.positionOf(index) };
  return { index, before: index + 1, position: rows.positionOf(index + 1) - size };
}

/** Returns how far another row has to move to make room, in pixels. */
export function findShift(other: number, row: number, slot: RowSlot, size: number): number {
  if (other > row && other <= slot.index) return -size;
  return other < row && other >= slot.index ? size : 0;
}
