import type { RowRange } from '../virtualized/range.ts';

export interface ListItem<Data = unknown, Key = unknown> {
  readonly data: Data;
  readonly metadata: { readonly key: Key };
}

/** The rows that a list was given last, and what is known of the others. */
export interface ListData<Data = unknown, Key = unknown> {
  /** The position of the first row of `data`. */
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

/** What a list asks for before it knows anything. */
export const firstRows: RangeRequest = { offset: 0, count: 25 };

/** One more than are known, where there may be more: showing that one is what makes the list ask for them. */
export const countRows = ({ totalSize, sizePrecision }: ListData): number =>
  sizePrecision === 'atLeast' ? totalSize + 1 : totalSize;

export const itemAt = <Data, Key>({ data, offset }: ListData<Data, Key>, index: number) => data[index - offset];

/** The position of a row among those that the list has at hand, -1 for others. */
export function indexOfKey(list: ListData, key: unknown): number {
  const index = list.data.findIndex(({ metadata }) => metadata.key === key);
  return index < 0 ? -1 : list.offset + index;
}

/**
 * What to ask for so that these rows can be drawn, undefined when they are at hand. Rows that the provider has read
 * already cost little, so more of these come along on either side.
 */
export function findMissing(list: ListData, { start, end }: RowRange): RangeRequest | undefined {
  const needed = Math.min(end, countRows(list));
  if (start >= needed || (start >= list.offset && needed <= list.offset + list.data.length)) return undefined;
  const offset = Math.max(0, start - firstRows.count);
  const last = Math.max(needed, Math.min(list.totalSize, end + firstRows.count));
  return { offset, count: last - offset };
}
