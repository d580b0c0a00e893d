import type { GridAxis, GridChange, GridPlace } from '../../providers/older/gridContract.ts';
import { isRecord } from '../../providers/values.ts';
import type { CellsChange } from '../sources/gridProvider.ts';

/** Rows or columns that came or, with `by` below 0, went. */
export interface Shift {
  readonly axis: GridAxis;
  readonly at: number;
  readonly by: number;
  /** Of a single row, where the data tell it. */
  readonly key?: unknown;
}

const isList = <Value>(values: Value | readonly Value[]): values is readonly Value[] => Array.isArray(values);

export function listOf<Value>(values: Value | readonly Value[] | undefined): readonly Value[] {
  if (values === undefined) return [];
  return isList(values) ? values : [values];
}

const detailOf = (change: GridChange): unknown => ('detail' in change ? change.detail : undefined);

/** What came or went, in an order in which each index is right once those before it are done. */
export function shiftsOf(change: GridChange): readonly Shift[] {
  const { operation, indexes, keys } = change;
  const sign = operation === 'delete' ? -1 : 1;
  const shifts: Shift[] = [];
  const detail = detailOf(change);
  if (isRecord(detail) && Array.isArray(detail.ranges) && (detail.axis === 'row' || detail.axis === 'column')) {
    const { axis } = detail;
    for (const { offset, count } of detail.ranges) if (count > 0) shifts.push({ axis, at: offset, by: sign * count });
  }
  const names = listOf<GridPlace<unknown>>(keys);
  listOf<GridPlace<number>>(indexes).forEach(({ row, column }, at) => {
    const axis = column < 0 ? 'row' : 'column';
    shifts.push({ axis, at: column < 0 ? row : column, by: sign, key: names[at]?.[axis] });
  });
  return shifts.sort((one, other) => (one.at - other.at) * sign);
}

/** The cells that a provider of cells says have changed. Undefined for other changes. */
export function changedRanges(change: GridChange): CellsChange['ranges'] | undefined {
  const detail = detailOf(change);
  return isRecord(detail) && Array.isArray(detail.ranges) ? detail.ranges : undefined;
}
