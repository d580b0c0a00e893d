import { type CellRange, growAround } from '../cellRanges.ts';
import type { GridCells } from '../drawing/gridCells.ts';
import type { GridCell } from '../types.ts';

/** Returns the rows and columns that a cell covers. */
export const areaOf = ({ row, column, rowExtent, columnExtent }: GridCell): CellRange => ({
  start: { row, column },
  end: { row: row + rowExtent - 1, column: column + columnExtent - 1 },
});

/** Grows a range until it contains every drawn merged cell that it touches. */
export function growAroundCells(range: CellRange, cells: GridCells): CellRange {
  const merged: CellRange[] = [];
  for (const cell of cells.all()) if (cell.rowExtent > 1 || cell.columnExtent > 1) merged.push(areaOf(cell));
  return growAround(range, merged);
}
