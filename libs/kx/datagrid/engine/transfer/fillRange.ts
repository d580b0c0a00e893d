import type { GridPlace } from '../../../providers/gridContract.ts';
import type { CellRange } from '../cellRanges.ts';

/**
 * Returns the cells to fill when the user drags the corner of a range to another cell. They are beside the range if the
 * cell is in its rows, otherwise above or below it. Undefined if the cell is inside the range.
 */
export function findFillRange({ start, end }: CellRange, { row, column }: GridPlace<number>): CellRange | undefined {
  if (row > end.row) return { start: { row: end.row + 1, column: start.column }, end: { row, column: end.column } };
  if (row < start.row) return { start: { row, column: start.column }, end: { row: start.row - 1, column: end.column } };
  if (column > end.column) return { start: { row: start.row, column: end.column + 1 }, end: { row: end.row, column } };
  const before = { start: { row: start.row, column }, end: { row: end.row, column: start.column - 1 } };
  return column < start.column ? before : undefined;
}
