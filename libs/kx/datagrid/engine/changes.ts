import type { CellSet, GridAxis, GridChange, GridPlace } from '../../providers/gridContract.ts';
import { isRecord } from '../../providers/values.ts';
import type { CellsChange } from '../sources/gridProvider.ts';
import { shiftSpan } from './drawing/spans.ts';

/** Inserted rows or columns or, if `by` is negative, removed ones. */
export interface Shift {
  readonly axis: GridAxis;
  readonly at: number;
  readonly by: number;
  /** Key of a single row or column, if the source provides it. */
  readonly key?: unknown;
  /** True for a removed row that still exists, for example on another page. */
  readonly isTransient?: boolean | undefined;
}

const isList = <Value>(values: Value | readonly Value[]): values is readonly Value[] => Array.isArray(values);

export function listOf<Value>(values: Value | readonly Value[] | undefined): readonly Value[] {
  if (values === undefined) return [];
  return isList(values) ? values : [values];
}

const detailOf = (change: GridChange): unknown => ('detail' in change ? change.detail : undefined);

/**
 * Returns inserted and removed rows and columns, in an order in which each index is correct after the previous shifts
 * were applied.
 */
export function shiftsOf(change: GridChange): readonly Shift[] {
  const { operation, indexes, keys, transient } = change;
  const sign = operation === 'delete' ? -1 : 1;
  const shifts: Shift[] = [];
  const detail = detailOf(change);
  if (isRecord(detail) && Array.isArray(detail.ranges) && (detail.axis === 'row' || detail.axis === 'column')) {
    const { axis } = detail;
    for (const { offset, count } of detail.ranges) if (count > 0) shifts.push({ axis, at: offset, by: sign * count });
  }
  const keyList = listOf<GridPlace<unknown>>(keys);
  listOf<GridPlace<number>>(indexes).forEach(({ row, column }, at) => {
    const axis = column < 0 ? 'row' : 'column';
    shifts.push({ axis, at: column < 0 ? row : column, by: sign, key: keyList[at]?.[axis], isTransient: transient });
  });
  return shifts.sort((one, other) => (one.at - other.at) * sign);
}

/** Returns the changed cells. These are whole rows if the source doesn't specify ranges. */
function changedRanges(change: GridChange): CellsChange['ranges'] {
  const detail = detailOf(change);
  if (isRecord(detail) && Array.isArray(detail.ranges)) return detail.ranges;
  const rows = listOf<GridPlace<number>>(change.indexes);
  return rows.map(({ row }) => ({ rowOffset: row, rowCount: 1, columnOffset: 0, columnCount: -1 }));
}

/**
 * Returns the first newly added row, to which the grid scrolls. Ignores inserted rows that replace removed ones. Also
 * ignores sources that send cells or ranges with a change, because they report other users' changes, too.
 */
export function addedRow(changes: readonly GridChange[]): number | undefined {
  const added = changes.find((change, at) => {
    const isNew = change.operation === 'insert' && detailOf(change) === undefined && !change.result;
    return isNew && changes[at - 1]?.silent !== true;
  });
  return listOf<GridPlace<number>>(added?.indexes)[0]?.row;
}

export interface Update {
  readonly ranges: CellsChange['ranges'];
  /** New content, if the source sent it. Its positions may be outdated, but not its keys. */
  readonly result: CellSet | undefined;
  /**
   * Whether the row headers may have changed, too. Providers of cells report changes with a `detail`, which only covers
   * cells.
   */
  readonly hasHeaders: boolean;
}

/** Returns the changed cells, at their positions after all of these changes. */
export function updatesOf(changes: readonly GridChange[]): readonly Update[] {
  return changes.flatMap((change, at) => {
    if (change.operation !== 'update') return [];
    const laterShifts = changes.slice(at + 1).flatMap((each) => (each.operation === 'update' ? [] : shiftsOf(each)));
    const ranges = changedRanges(change).flatMap((range) => laterShifts.reduce(applyShift, [range]));
    return [{ ranges, result: change.result, hasHeaders: detailOf(change) === undefined }];
  });
}

function applyShift(ranges: CellsChange['ranges'], { axis, at, by }: Shift): CellsChange['ranges'] {
  return ranges.flatMap((range) => {
    const [offset, count] =
      axis === 'row' ? (['rowOffset', 'rowCount'] as const) : (['columnOffset', 'columnCount'] as const);
    const extent = range[count] < 0 ? Number.POSITIVE_INFINITY : range[count];
    const remaining = shiftSpan(range[offset], extent, at, by);
    return remaining
      ? [{ ...range, [offset]: remaining.index, [count]: Number.isFinite(remaining.extent) ? remaining.extent : -1 }]
      : [];
  });
}
