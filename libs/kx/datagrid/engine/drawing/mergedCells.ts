import type { CellSet, GridPlace } from '../../../providers/gridContract.ts';
import type { GridCell } from '../types.ts';
import type { GridCells } from './gridCells.ts';

interface Extent {
  readonly extent: number;
  /** Whether the cell continues outside the fetched block. */
  readonly more?: { readonly before?: boolean; readonly after?: boolean };
}

/** Cell set that also returns the extents of merged cells. */
interface MergedCells extends CellSet {
  getExtent(place: GridPlace<number>): GridPlace<Extent>;
}

export const hasMerged = (set: CellSet): set is MergedCells =>
  'getExtent' in set && typeof set.getExtent === 'function';

/**
 * Adds a newly fetched part to a merged cell that is already drawn in part. Returns that cell, or undefined if no
 * adjacent part is drawn.
 */
export function growMerged(
  cells: GridCells,
  { row, column, keys }: Pick<GridCell, 'row' | 'column' | 'keys'>,
  { row: rowSpan, column: columnSpan }: GridPlace<Extent>,
): GridCell | undefined {
  const above = rowSpan.more?.before ? cells.at(row - 1, column) : undefined;
  if (above) return cells.change(above, { rowExtent: above.rowExtent + rowSpan.extent });
  const before = columnSpan.more?.before ? cells.at(row, column - 1) : undefined;
  if (before) return cells.change(before, { columnExtent: before.columnExtent + columnSpan.extent });
  const below = rowSpan.more?.after ? cells.at(row + rowSpan.extent, column) : undefined;
  if (below) {
    below.keys = { ...below.keys, row: keys.row };
    return cells.change(below, { row, rowExtent: below.rowExtent + rowSpan.extent });
  }
  const after = columnSpan.more?.after ? cells.at(row, column + columnSpan.extent) : undefined;
  if (!after) return undefined;
  after.keys = { ...after.keys, column: keys.column };
  return cells.change(after, { column, columnExtent: after.columnExtent + columnSpan.extent });
}
