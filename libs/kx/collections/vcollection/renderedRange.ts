import type { AdditionPart, MutationDetail, MutationPart } from '../../providers/events.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { getAddEventKeysResult } from '../common/keyLists.ts';

/** The part of a provider's rows that is on show. */
export interface RenderedRange<Key = unknown> {
  readonly startIndex: number;
  /** Behind the last row. */
  readonly endIndex: number;
  /** What the rows cover in the scroller, in pixels; undefined until they are drawn. */
  readonly start?: number | undefined;
  readonly end?: number | undefined;
  readonly maxCountLimit: boolean;
  readonly done: boolean;
  readonly keys: readonly Key[];
}

export interface FollowedRange<Key = unknown> {
  readonly range: RenderedRange<Key>;
  /** How many rows came among those read so far, or less than 0. */
  readonly growth: number;
}

/** Finds rows by their keys among those on show. While others are on their way, the keys are older than the event. */
function findPlaces<Key>({ keys, startIndex, endIndex }: RenderedRange<Key>, part: MutationPart<Key>): number[] {
  const places = new KeyMap(keys.map((key, place) => [key, place]));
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
  const gone = new KeyMap([...part.keys].map((key) => [key, true]));
  return {
    range: {
      ...range,
      startIndex: range.startIndex - before,
      endIndex: range.endIndex - places.length,
      start: undefined,
      end: undefined,
      keys: range.keys.filter((key) => !gone.has(key)),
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
      // Rows that have no place yet can still be fetched.
      done: range.done && isAllPlaced,
      ...(keys.length > range.keys.length && { start: undefined, end: undefined }),
    },
    growth: places.length,
  };
}

/** Keeps a range around the same rows while others come and go. */
export function followMutation<Key>(range: RenderedRange<Key>, detail: MutationDetail<Key>): FollowedRange<Key> {
  const removed = detail.remove ? remove(range, detail.remove) : { range, growth: 0 };
  const added = detail.add ? add(removed.range, detail.add) : { range: removed.range, growth: 0 };
  return { range: added.range, growth: removed.growth + added.growth };
}
