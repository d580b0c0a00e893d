import type { RowRange } from '../virtualized/range.ts';

export interface ListItem<Data = unknown, Key = unknown> {
  readonly data: Data;
  readonly metadata: { readonly key: Key };
}

/** The rows that a list received last, and the known number of all rows. */
export interface ListData<Data = unknown, Key = unknown> {
  /** Position of the first row in `data`. */
  readonly offset: number;
  readonly data: readonly ListItem<Data, Key>[];
  readonly totalSize: number;
  /** With "atLeast", there may be more rows than `totalSize`. */
  readonly sizePrecision: 'exact' | 'atLeast';
}

export interface RangeRequest {
  readonly offset: number;
  readonly count: number;
}

/** Range that a list requests first. */
export const firstRows: RangeRequest = { offset: 0, count: 25 };

/**
 * Returns one more than the known number if there may be more rows. Rendering that extra row makes the list request
 * more.
 */
export const countRows = ({ totalSize, sizePrecision }: ListData): number =>
  sizePrecision === 'atLeast' ? totalSize + 1 : totalSize;

export const itemAt = <Data, Key>({ data, offset }: ListData<Data, Key>, index: number) => data[index - offset];

/** Returns the position of a loaded row, or -1 for others. */
export function indexOfKey(list: ListData, key: unknown): number {
  const index = list.data.findIndex(({ metadata }) => metadata.key === key);
  return index < 0 ? -1 : list.offset + index;
}

/**
 * Returns the position of the nearest row that is still in the list after a row was removed from the `previous` one, or
 * -1. Prefers the rows above the removed one if `isUpwards`, otherwise those below.
 */
export function indexOfNeighbour(list: ListData, previous: ListData, removedKey: unknown, isUpwards: boolean): number {
  const keys = previous.data.map(({ metadata }) => metadata.key);
  const position = keys.indexOf(removedKey);
  if (position < 0) return -1;
  const [above, below] = [keys.slice(0, position).toReversed(), keys.slice(position + 1)];
  const candidates = isUpwards ? [...above, ...below] : [...below, ...above];
  return candidates.map((key) => indexOfKey(list, key)).find((index) => index >= 0) ?? -1;
}

/**
 * Returns the range to request so that these rows can be rendered. Undefined if they are loaded. Includes more rows on
 * either side, since they cost little if the provider has already read them.
 */
export function findMissingRange(list: ListData, { start, end }: RowRange): RangeRequest | undefined {
  const neededEnd = Math.min(end, countRows(list));
  if (start >= neededEnd || (start >= list.offset && neededEnd <= list.offset + list.data.length)) return undefined;
  const offset = Math.max(0, start - firstRows.count);
  const requestEnd = Math.max(neededEnd, Math.min(list.totalSize, end + firstRows.count));
  return { offset, count: requestEnd - offset };
}
