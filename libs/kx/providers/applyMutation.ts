import type { Item } from './contract.ts';
import type { MutationDetail, MutationPart } from './events.ts';
import { itemsOf } from './iteration.ts';
import { mapOfKeys } from './keys/collections.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';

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

/** All rows after an event; undefined when that does not tell enough, so that they have to be fetched again. */
export function applyMutation<Key, Row>(
  items: Items<Key, Row>,
  { remove, add, update }: MutationDetail<Key, Row>,
): Items<Key, Row> | undefined {
  const added = add ? rowsOf(add) : [];
  const updated = update ? rowsOf(update) : [];
  const indexes = add ? add.indexes : [];
  if (!added || !updated || !indexes) return undefined;
  // A new row is there already when all rows were read between its coming and the event.
  const gone = new KeyAwareSet([...(remove?.keys ?? []), ...(add?.keys ?? [])]);
  const kept = gone.size > 0 ? items.filter(({ metadata }) => !gone.has(metadata.key)) : items;
  const changed = mapOfKeys(updated.map((item) => [item.metadata.key, item]));
  return insert(kept, added, indexes).map((item) => changed.get(item.metadata.key) ?? item);
}
