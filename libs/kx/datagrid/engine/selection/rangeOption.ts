import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { GridSelectionRange } from '../../gridOptions.ts';
import { type CellRange, rangeBetween } from '../cellRanges.ts';

type Corner = keyof CellRange;

/** In options, -1 is the last row or column. */
const fromOption = (index: number) => (index === -1 ? Number.POSITIVE_INFINITY : index);
const toOption = (index: number) => (index === Number.POSITIVE_INFINITY ? -1 : index);

/**
 * Reads a range from the option. `find` returns the index of a row or column by its key. Undefined if a key isn't
 * found. Ranges without columns cover whole rows, and ranges without rows whole columns.
 */
export function readRange(
  { startIndex, endIndex, startKey, endKey }: GridSelectionRange,
  find: (axis: GridAxis, key: unknown) => number | undefined,
): CellRange | undefined {
  const indexes = { start: startIndex, end: endIndex };
  const keys = { start: startKey, end: endKey };
  const hasEnd = Boolean(endIndex ?? endKey);
  const isUnspecified = (corner: Corner, axis: GridAxis) =>
    indexes[corner]?.[axis] === undefined && keys[corner]?.[axis] === undefined;
  const read = (corner: Corner, axis: GridAxis): number | undefined => {
    const isStart = corner === 'start';
    if (isUnspecified('start', axis) || (hasEnd && isUnspecified('end', axis)))
      return isStart ? 0 : Number.POSITIVE_INFINITY;
    const usedCorner = isStart || hasEnd ? corner : 'start';
    const [index, key] = [indexes[usedCorner]?.[axis] ?? undefined, keys[usedCorner]?.[axis] ?? undefined];
    if (index !== undefined) return fromOption(index);
    if (key !== undefined) return find(axis, key);
    return isStart ? 0 : Number.POSITIVE_INFINITY;
  };
  const [top, left] = [read('start', 'row'), read('start', 'column')];
  const [bottom, right] = [read('end', 'row'), read('end', 'column')];
  if (top === undefined || left === undefined || bottom === undefined || right === undefined) return undefined;
  return rangeBetween({ row: top, column: left }, { row: bottom, column: right });
}

/** Describes a range for the option. Ranges of rows contain no columns. */
export function writeRange(
  { start, end }: CellRange,
  keyOf: (axis: GridAxis, index: number) => unknown,
  unit: 'row' | 'cell',
): GridSelectionRange {
  const write = <Value>(read: (axis: GridAxis) => Value): Partial<GridPlace<Value>> =>
    unit === 'row' ? { row: read('row') } : { row: read('row'), column: read('column') };
  return {
    startIndex: write((axis) => start[axis]),
    endIndex: write((axis) => toOption(end[axis])),
    startKey: write((axis) => keyOf(axis, start[axis])),
    endKey: write((axis) => keyOf(axis, end[axis])),
  };
}

/** Describes a range by its keys, and by indexes only where there is no key. */
export function describeByKeys(
  { start, end }: CellRange,
  keyOf: (axis: GridAxis, index: number) => unknown,
): GridSelectionRange {
  const describe = (corner: GridPlace<number>) => {
    const places = (['row', 'column'] as const).map((axis) => {
      // A range of all rows still contains all of them when another row is the first one.
      const isWhole = start[axis] === 0 && end[axis] === Number.POSITIVE_INFINITY;
      const hasKey = !isWhole && Number.isFinite(corner[axis]);
      const key = hasKey ? (keyOf(axis, corner[axis]) ?? undefined) : undefined;
      return { axis, key, index: toOption(corner[axis]) };
    });
    return {
      keys: Object.fromEntries(places.flatMap(({ axis, key }) => (key === undefined ? [] : [[axis, key]]))),
      indexes: Object.fromEntries(places.flatMap(({ axis, key, index }) => (key === undefined ? [[axis, index]] : []))),
    };
  };
  const [first, last] = [describe(start), describe(end)];
  return { startKey: first.keys, endKey: last.keys, startIndex: first.indexes, endIndex: last.indexes };
}
