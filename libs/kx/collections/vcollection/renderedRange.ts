import type { AdditionPart, MutationDetail, MutationPart } from '../../providers/events.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { getAddEventKeysResult } from '../common/keyLists.ts';

/** The shown part of a provider's rows. */
export interface RenderedRange<Key = unknown> {
  readonly startIndex: number;
  /** Index after the last row. */
  readonly endIndex: number;
  /** Start and end of the rows in the scroller, in pixels. Undefined until they are drawn. */
  readonly start?: number | undefined;
  readonly end?: number | undefined;
  readonly maxCountLimit: boolean;
  readonly done: boolean;
  readonly keys: readonly Key[];
}

export interface UpdatedRange<Key = unknown> {
  readonly range: RenderedRange<Key>;
  /** Number of rows that were added among those read so far. Negative if rows were removed. */
  readonly growth: number;
}

/**
 * Returns the indexes of an event's rows, up to the end of the range. Shown rows are found by key. Others are found by
 * the event's own index, because during a fetch, the range still has the keys of the previous rows.
 */
function findIndexes<Key>({ keys, startIndex, endIndex }: RenderedRange<Key>, part: MutationPart<Key>): number[] {
  const positions = new KeyMap(keys.map((key, position) => [key, position]));
  return [...part.keys].flatMap((key, at) => {
    const position = positions.get(key);
    if (position !== undefined) return position + startIndex;
    const index = part.indexes?.[at];
    return index !== undefined && index < endIndex ? index : [];
  });
}

function remove<Key>(range: RenderedRange<Key>, part: MutationPart<Key>): UpdatedRange<Key> {
  const indexes = findIndexes(range, part);
  if (indexes.length === 0) return { range, growth: 0 };
  const countBefore = indexes.filter((index) => index < range.startIndex).length;
  const removedItems = new KeyMap([...part.keys].map((key) => [key, true]));
  return {
    range: {
      ...range,
      startIndex: range.startIndex - countBefore,
      endIndex: range.endIndex - indexes.length,
      start: undefined,
      end: undefined,
      keys: range.keys.filter((key) => !removedItems.has(key)),
    },
    growth: -indexes.length,
  };
}

function add<Key>(range: RenderedRange<Key>, part: AdditionPart<Key>): UpdatedRange<Key> {
  const keys = part.addBeforeKeys ? getAddEventKeysResult(range.keys, part, false) : range.keys;
  const indexes = part.addBeforeKeys ? findIndexes({ ...range, keys }, part) : [...(part.indexes ?? [])];
  indexes.sort((one, other) => one - other);
  let { startIndex, endIndex } = range;
  for (const index of indexes) {
    if (index < startIndex) startIndex++;
    if (index <= endIndex) endIndex++;
  }
  const areAllPlaced = !part.addBeforeKeys || indexes.length === part.keys.size;
  return {
    range: {
      ...range,
      startIndex,
      endIndex,
      keys,
      // Rows whose place is unknown can still be fetched.
      done: range.done && areAllPlaced,
      ...(keys.length > range.keys.length && { start: undefined, end: undefined }),
    },
    growth: indexes.length,
  };
}

/** Updates a range so that it still contains the same rows after others were added or removed. */
export function updateRange<Key>(range: RenderedRange<Key>, detail: MutationDetail<Key>): UpdatedRange<Key> {
  const removed = detail.remove ? remove(range, detail.remove) : { range, growth: 0 };
  const added = detail.add ? add(removed.range, detail.add) : { range: removed.range, growth: 0 };
  return { range: added.range, growth: removed.growth + added.growth };
}
