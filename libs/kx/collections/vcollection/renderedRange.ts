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

export interface FollowedRange<Key = unknown> {
  readonly range: RenderedRange<Key>;
  /** Number of rows that were added among those read so far. Negative if rows were removed. */
  readonly growth: number;
}

/**
 * Returns the indexes of an event's rows, up to the end of the range. Shown rows are found by key, and others by the
 * event's own index. During a fetch, the range's keys are older than the event.
 */
function findPlaces<Key>({ keys, startIndex, endIndex }: RenderedRange<Key>, part: MutationPart<Key>): number[] {
  const places = new KeyMap(keys.map((key, position) => [key, position]));
  return [...part.keys].flatMap((key, at) => {
    const place = places.get(key);
    if (place !== undefined) return place + startIndex;
    const index = part.indexes?.[at];
    return index !== undefined && index < endIndex ? index : [];
  });
}

function remove<Key>(range: RenderedRange<Key>, part: MutationPart<Key>): FollowedRange<Key> {
  const places = findPlaces(range, part);
  if (places.length === 0) return { range, growth: 0 };
  const before = places.filter((place) => place < range.startIndex).length;
  const removedItems = new KeyMap([...part.keys].map((key) => [key, true]));
  return {
    range: {
      ...range,
      startIndex: range.startIndex - before,
      endIndex: range.endIndex - places.length,
      start: undefined,
      end: undefined,
      keys: range.keys.filter((key) => !removedItems.has(key)),
    },
    growth: -places.length,
  };
}

function add<Key>(range: RenderedRange<Key>, part: AdditionPart<Key>): FollowedRange<Key> {
  const keys = part.addBeforeKeys ? getAddEventKeysResult(range.keys, part, false) : range.keys;
  const places = part.addBeforeKeys ? findPlaces({ ...range, keys }, part) : [...(part.indexes ?? [])];
  places.sort((one, other) => one - other);
  let { startIndex, endIndex } = range;
  for (const place of places) {
    if (place < startIndex) startIndex++;
    if (place <= endIndex) endIndex++;
  }
  const isAllPlaced = !part.addBeforeKeys || places.length === part.keys.size;
  return {
    range: {
      ...range,
      startIndex,
      endIndex,
      keys,
      // Rows whose place is unknown can still be fetched.
      done: range.done && isAllPlaced,
      ...(keys.length > range.keys.length && { start: undefined, end: undefined }),
    },
    growth: places.length,
  };
}

/** Updates a range so that it still contains the same rows after others were added or removed. */
export function followMutation<Key>(range: RenderedRange<Key>, detail: MutationDetail<Key>): FollowedRange<Key> {
  const removed = detail.remove ? remove(range, detail.remove) : { range, growth: 0 };
  const added = detail.add ? add(removed.range, detail.add) : { range: removed.range, growth: 0 };
  return { range: added.range, growth: removed.growth + added.growth };
}
