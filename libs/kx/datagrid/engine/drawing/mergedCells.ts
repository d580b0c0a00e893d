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

/** Grows a merged cell if a part of it is already drawn. Returns that cell, or undefined if there is none. */
export function growMerged(
  cells: GridCells,
  { row, column, keys }: Pick<GridCell, 'row' | 'column' | 'keys'>,
  { row: down, column: across }: GridPlace<Extent>,
): GridCell | undefined {
  const above = down.more?.before ? cells.at(row - 1, column) : undefined;
  if (above) return cells.change(above, { rowExtent: above.rowExtent + down.extent });
  const beside = across.more?.before ? cells.at(row, column - 1) : undefined;
  if (beside) return cells.change(beside, { columnExtent: beside.columnExtent + across.extent });
  const below = down.more?.after ? cells.at(row + down.extent, column) : undefined;
  if (below) {
    below.keys = { ...below.keys, row: keys.row };
    return cells.change(below, { row, rowExtent: below.rowExtent + down.extent });
  }
  const behind = across.more?.after ? cells.at(row, column + across.extent) : undefined;
  if (!behind) return undefined;
  behind.keys = { ...behind.keys, column: keys.column };
  return cells.change(behind, { column, columnExtent: behind.columnExtent + across.extent });
}
