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
  let copiedCount = 0;
  for (const [addedIndex, item] of added.entries()) {
    const itemsBefore = items.slice(copiedCount, copiedCount + Math.max(0, (indexes[addedIndex] ?? 0) - result.length));
    for (const each of itemsBefore) result.push(each);
    copiedCount += itemsBefore.length;
    result.push(item);
  }
  return result.concat(items.slice(copiedCount));
}

/**
 * Inserts new rows among those read so far. Unless reading `isOver`, skips new rows after the last read one, because a
 * later block will contain them.
 */
function insertIntoRead<Key, Row>(
  items: Items<Key, Row>,
  added: Items<Key, Row>,
  { addBeforeKeys, indexes = [] }: AdditionPart<Key, Row>,
  isOver: boolean,
): Items<Key, Row> {
  if (!addBeforeKeys) {
    const isReached = (index: number, at: number) => isOver || index < items.length + at;
    const addedOrder = [...added.keys()].sort((one, other) => (indexes[one] ?? 0) - (indexes[other] ?? 0));
    const reachedOrder = addedOrder.filter((at, count) => isReached(indexes[at] ?? 0, count));
    return insert(
      items,
      reachedOrder.flatMap((at) => added[at] ?? []),
      reachedOrder.map((at) => indexes[at] ?? 0),
    );
  }
  const positionsByKey = new KeyMap<Key | null, number>(
    items.map(({ metadata }, position) => [metadata.key, position]),
  );
  if (isOver) positionsByKey.set(null, items.length);
  const addedByPosition = new Map<number, Item<Key, Row>[]>();
  // Starts with the last row, since a new row can be followed by another new one.
  for (const [at, item] of [...added.entries()].reverse()) {
    const position = positionsByKey.get(addBeforeKeys[at] ?? null);
    if (position === undefined) continue;
    positionsByKey.set(item.metadata.key, position);
    addedByPosition
      .set(position, addedByPosition.get(position) ?? [])
      .get(position)
      ?.push(item);
  }
  const addedAt = (position: number) => addedByPosition.get(position)?.reverse() ?? [];
  return items.flatMap((item, position) => [...addedAt(position), item]).concat(addedAt(items.length));
}

function apply<Key, Row>(
  items: Items<Key, Row>,
  { remove, add, update }: MutationDetail<Key, Row>,
  insertAdded: (
    remaining: Items<Key, Row>,
    added: Items<Key, Row>,
    part: AdditionPart<Key, Row>,
  ) => Items<Key, Row> | undefined,
): Items<Key, Row> | undefined {
  const added = add ? rowsOf(add) : [];
  const updated = update ? rowsOf(update) : [];
  if (!added || !updated) return undefined;
  const removed = new KeyAwareSet(remove?.keys);
  const remaining = removed.size > 0 ? items.filter(({ metadata }) => !removed.has(metadata.key)) : items;
  // New rows that were read before their event arrived are already in the list.
  const unreadKeys = new KeyAwareSet<unknown>(add?.keys);
  if (add) for (const { metadata } of remaining) unreadKeys.delete(metadata.key);
  const unreadPart = filterPart(add, (key) => unreadKeys.has(key));
  const placed = unreadPart ? insertAdded(remaining, rowsOf(unreadPart) ?? [], unreadPart) : remaining;
  const changes = [...added.filter(({ metadata }) => !unreadKeys.has(metadata.key)), ...updated];
  if (changes.length === 0) return placed;
  const changedByKey = mapOfKeys(changes.map((item) => [item.metadata.key, item]));
  return placed?.map((item) => changedByKey.get(item.metadata.key) ?? item);
}

/**
 * Returns all rows after an event. Undefined if the event doesn't contain enough data, so that all rows have to be
 * fetched again.
 */
export function applyMutation<Key, Row>(
  items: Items<Key, Row>,
  detail: MutationDetail<Key, Row>,
): Items<Key, Row> | undefined {
  return apply(items, detail, (remaining, added, { indexes }) => indexes && insert(remaining, added, indexes));
}

/** Like `applyMutation`, but for the rows read so far, which may be filtered and sorted. */
export function applyMutationToRead<Key, Row>(
  items: Items<Key, Row>,
  detail: MutationDetail<Key, Row>,
  isOver: boolean,
): Items<Key, Row> | undefined {
  return apply(items, detail, (remaining, added, part) =>
    part.addBeforeKeys || part.indexes ? insertIntoRead(remaining, added, part, isOver) : undefined,
  );
}
