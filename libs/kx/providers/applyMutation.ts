import type { Item } from './contract.ts';
import type { AdditionPart, MutationDetail, MutationPart } from './events.ts';
import { itemsOf } from './iteration.ts';
import { mapOfKeys } from './keys/collections.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';
import { KeyMap } from './keys/keyMap.ts';
import { filterPart } from './mutationParts.ts';

type Items<Key, Row> = readonly Item<Key, Row>[];

function rowsOf<Key, Row>({ data, metadata }: MutationPart<Key, Row>): Items<Key, Row> | undefined {
  return data && metadata && itemsOf({ data, metadata });
}

function insert<Key, Row>(items: Items<Key, Row>, added: Items<Key, Row>, indexes: readonly number[]): Items<Key, Row> {
  const result: Item<Key, Row>[] = [];
  let taken = 0;
  for (const [at, item] of added.entries()) {
    const before = items.slice(taken, taken + Math.max(0, (indexes[at] ?? 0) - result.length));
    for (const each of before) result.push(each);
    taken += before.length;
    result.push(item);
  }
  return result.concat(items.slice(taken));
}

/**
 * Inserts new rows among those read so far. Skips rows behind these, since they will be read later, unless reading
 * `isOver`.
 */
function insertIntoRead<Key, Row>(
  items: Items<Key, Row>,
  added: Items<Key, Row>,
  { addBeforeKeys, indexes = [] }: AdditionPart<Key, Row>,
  isOver: boolean,
): Items<Key, Row> {
  if (!addBeforeKeys) {
    const isReached = (index: number, at: number) => isOver || index < items.length + at;
    const order = [...added.keys()].sort((one, other) => (indexes[one] ?? 0) - (indexes[other] ?? 0));
    const reached = order.filter((at, count) => isReached(indexes[at] ?? 0, count));
    return insert(
      items,
      reached.flatMap((at) => added[at] ?? []),
      reached.map((at) => indexes[at] ?? 0),
    );
  }
  const places = new KeyMap<Key | null, number>(items.map(({ metadata }, position) => [metadata.key, position]));
  if (isOver) places.set(null, items.length);
  const arrivals = new Map<number, Item<Key, Row>[]>();
  // Starts with the last row, since a new row can be followed by another new one.
  for (const [at, item] of [...added.entries()].reverse()) {
    const place = places.get(addBeforeKeys[at] ?? null);
    if (place === undefined) continue;
    places.set(item.metadata.key, place);
    arrivals
      .set(place, arrivals.get(place) ?? [])
      .get(place)
      ?.push(item);
  }
  const arrivalsAt = (place: number) => arrivals.get(place)?.reverse() ?? [];
  return items.flatMap((item, place) => [...arrivalsAt(place), item]).concat(arrivalsAt(items.length));
}

function apply<Key, Row>(
  items: Items<Key, Row>,
  { remove, add, update }: MutationDetail<Key, Row>,
  place: (kept: Items<Key, Row>, added: Items<Key, Row>, part: AdditionPart<Key, Row>) => Items<Key, Row> | undefined,
): Items<Key, Row> | undefined {
  const added = add ? rowsOf(add) : [];
  const updated = update ? rowsOf(update) : [];
  if (!added || !updated) return undefined;
  const removed = new KeyAwareSet(remove?.keys);
  const kept = removed.size > 0 ? items.filter(({ metadata }) => !removed.has(metadata.key)) : items;
  // A new row may have been read before its event arrived. It's already in the list then, and the row that followed it
  // may be gone.
  const unread = new KeyAwareSet<unknown>(add?.keys);
  if (add) for (const { metadata } of kept) unread.delete(metadata.key);
  const unreadPart = filterPart(add, (key) => unread.has(key));
  const placed = unreadPart ? place(kept, rowsOf(unreadPart) ?? [], unreadPart) : kept;
  const changes = [...added.filter(({ metadata }) => !unread.has(metadata.key)), ...updated];
  if (changes.length === 0) return placed;
  const changed = mapOfKeys(changes.map((item) => [item.metadata.key, item]));
  return placed?.map((item) => changed.get(item.metadata.key) ?? item);
}

/**
 * Returns all rows after an event. Undefined if the event doesn't contain enough data, so that all rows have to be
 * fetched again.
 */
export function applyMutation<Key, Row>(
  items: Items<Key, Row>,
  detail: MutationDetail<Key, Row>,
): Items<Key, Row> | undefined {
  return apply(items, detail, (kept, added, { indexes }) => indexes && insert(kept, added, indexes));
}

/** Like `applyMutation`, but for the rows read so far, which may be filtered and sorted. */
export function applyMutationToRead<Key, Row>(
  items: Items<Key, Row>,
  detail: MutationDetail<Key, Row>,
  isOver: boolean,
): Items<Key, Row> | undefined {
  return apply(items, detail, (kept, added, part) =>
    part.addBeforeKeys || part.indexes ? insertIntoRead(kept, added, part, isOver) : undefined,
  );
}
