import type { GridPlace } from '../../../providers/gridContract.ts';
import type { CellRange } from '../cellRanges.ts';

/**
 * The cells to fill out of a range when the user drags its corner to another cell: beside it where the cell is in its rows,
 * otherwise above or below it. Undefined inside of the range.
 */
export function findFillRange({ start, end }: CellRange, { row, column }: GridPlace<number>): CellRange | undefined {
  if (row > end.row) return { start: { row: end.row + 1, column: start.column }, end: { row, column: end.column } };
  if (row < start.row) return { start: { row, column: start.column }, end: { row: start.row - 1, column: end.column } };
  if (column > end.column) return { start: { row: start.row, column: end.column + 1 }, end: { row: end.row, column } };
  const before = { start: { row: start.row, column }, end: { row: end.row, column: start.column - 1 } };
  return column < start.column ? before : undefined;
}
