import { records } from '../../constants/records.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { type Change, type ChangeTree, type ItemChange, isChildChange, mergeItemChanges } from '../../util/changes.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/** By local key: the server's, the same one while the server does not know the record, null when the record is gone. */
type KnownKeys = ReadonlyMap<string, string | null>;

export interface KeyedChanges {
  /** With the server's keys in the place of local ones. */
  readonly changes: ChangeTree;
  /** Whether they name another record that the server does not know yet. */
  readonly mustWait: boolean;
}

/**
 * What the key of a new item is remembered by. It is made of the time, so items of several records may have the same one.
 */
const nameItemKey = (recordKey: unknown, localKey: string) => `${recordKey}/${localKey}`;

/** The server's keys of the items that were new when the record was saved, as the device remembers them. */
export const getItemKeys = (saved: Row): ReadonlyMap<string, string> =>
  new Map(
    Object.entries(saved.localToRemoteKeyMap).map(([localKey, key]) => [
      nameItemKey(saved.getPrimaryKeyValue(), localKey),
      String(key),
    ]),
  );

/** Keeps them, for changes that name the items by their local keys. */
export async function rememberItemKeys(saved: Row): Promise<void> {
  const keys = getItemKeys(saved);
  if (keys.size === 0 || !(await isOfflineReadEnabled())) return;
  const manager = await PersistenceManager.getInstance();
  await Promise.all([...keys].map((pair) => manager.addToLocalKeyMap(...pair)));
}

/** Gives the items in states of a row the keys that they have got since. */
export async function renewItemKeys(
  row: Row,
  states: readonly RecordValues[],
  manager: PersistenceManager,
): Promise<void> {
  for (const [name, type] of row.getDefinition().typeDefinition.children) {
    const collections = states.map((values) => values[name]).filter(isChildCollection);
    for (const item of collections.flatMap(({ items }) => items)) {
      const localKey = item[type.primaryKey];
      if (!isLocalPrimaryKey(localKey)) continue;
      const key = await manager.getRemoteKeyForLocalKey(nameItemKey(row.getPrimaryKeyValue(), localKey));
      if (key) item[type.primaryKey] = toKeyOf(type, type.primaryKey, key);
    }
  }
}

/** Puts in the keys that the server has given meanwhile. `ownKey` is the changed record's. */
export async function replaceLocalKeys(
  changes: ChangeTree,
  type: ResourceTypeDefinition,
  ownKey: unknown,
  manager: PersistenceManager,
): Promise<KeyedChanges> {
  const localKeys = [...new Set(localKeysIn(changes))];
  if (localKeys.length === 0) return { changes, mustWait: false };
  const found = localKeys.map(async (key) => {
    const ofRecord = await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key));
    return [key, ofRecord ?? (await manager.getRemoteKeyForLocalKey(nameItemKey(ownKey, key)))] as const;
  });
  return putInKeys(changes, type, ownKey, new Map(await Promise.all(found)));
}

function* localKeysIn(changes: ChangeTree): Generator<string> {
  for (const change of Object.values(changes)) {
    if (isChildChange(change)) {
      for (const item of change.children) {
        if (isLocalPrimaryKey(item.primaryKey)) yield item.primaryKey;
        if (item.type !== 'deleted') yield* localKeysIn(item.changes);
      }
    } else if (change.change !== 'deleted' && isLocalPrimaryKey(change.value)) yield change.value;
  }
}

export function putInKeys(
  changes: ChangeTree,
  type: ResourceTypeDefinition | undefined,
  ownKey: unknown,
  keys: KnownKeys,
): KeyedChanges {
  const keyed: ChangeTree = {};
  let mustWait = false;
  const add = (name: string, change: Change) => {
    keyed[name] = change;
  };
  for (const [name, change] of Object.entries(changes)) {
    if (isChildChange(change)) {
      const children = change.children.flatMap((item) => {
        const keyedItem = putInItemKeys(item, type?.children.get(name), keys);
        mustWait ||= keyedItem.mustWait;
        return keyedItem.item ?? [];
      });
      // One item may have been changed under both its keys.
      if (children.length > 0) add(name, { ...change, children: mergeItemChanges([], children) });
      continue;
    }
    if (change.change === 'deleted' || !isLocalPrimaryKey(change.value)) {
      add(name, change);
      continue;
    }
    const key = keys.get(change.value) ?? change.value;
    if (change.value === ownKey && isLocalPrimaryKey(key)) {
      // By it the answer finds the item again. Nowhere else could the server make use of it.
      if (name === type?.primaryKey) add(name, change);
      continue;
    }
    // A record that is gone must not keep this one from being saved.
    if (keys.get(change.value) === null) continue;
    mustWait ||= isLocalPrimaryKey(key);
    add(name, { ...change, value: toKeyOf(type, name, key) });
  }
  return { changes: keyed, mustWait };
}

function putInItemKeys(
  item: ItemChange,
  type: ResourceTypeDefinition | undefined,
  keys: KnownKeys,
): { readonly item?: ItemChange; readonly mustWait: boolean } {
  const known = isLocalPrimaryKey(item.primaryKey) ? keys.get(item.primaryKey) : undefined;
  const primaryKey = known ? toKeyOf(type, type?.primaryKey, known) : item.primaryKey;
  if (item.type === 'deleted') return { item: { ...item, primaryKey }, mustWait: false };
  const { changes, mustWait } = putInKeys(item.changes, type, item.primaryKey, keys);
  // It has served its purpose.
  if (known) delete changes[records.CONFLICT_ID];
  return { item: { type: known ? 'updated' : item.type, primaryKey, changes }, mustWait };
}
