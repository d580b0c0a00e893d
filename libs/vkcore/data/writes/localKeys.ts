import { records } from '../../constants/records.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import { findCurrentKey } from '../../offline/overlay/localReferences.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import {
  type ChangeTree,
  findLocalKeys,
  type ItemChange,
  isChildChange,
  mergeItemChanges,
} from '../../util/changes.ts';
import { isLocalPrimaryKey, nameItemKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';

/**
 * Server keys by local key. The value is the local key itself while the server doesn't know the record, and null if the
 * record was deleted.
 */
type KnownKeys = ReadonlyMap<string, string | null>;

interface KeyedChanges {
  /** With the server's keys in place of local ones. */
  readonly changes: ChangeTree;
  /** True if the changes refer to another record that the server doesn't know yet. */
  readonly mustWait: boolean;
}

/**
 * Returns the server's keys of items that were new when the record was saved, in the format in which the device stores
 * them.
 */
export const getItemKeys = (saved: Row): ReadonlyMap<string, string> =>
  new Map(
    Object.entries(saved.localToRemoteKeyMap).map(([localKey, key]) => [
      nameItemKey(saved.getPrimaryKeyValue(), localKey),
      String(key),
    ]),
  );

/** Stores these keys, because later changes may still refer to the items by their local keys. */
export async function storeItemKeys(saved: Row): Promise<void> {
  const keys = getItemKeys(saved);
  if (keys.size === 0) return;
  await withRecordsOr<unknown>(undefined, (manager) =>
    Promise.all([...keys].map((pair) => manager.addToLocalKeyMap(...pair))),
  );
}

/**
 * Replaces local keys in the given states of a row, if the device knows the server's. Includes keys of items and
 * references to other records, but not the row's own key.
 */
export async function renewKeys(row: Row, states: readonly RecordValues[], manager: PersistenceManager): Promise<void> {
  const { typeDefinition } = row.getDefinition();
  const ownKey = row.getPrimaryKeyValue();
  const renew = async (values: RecordValues, type: ResourceTypeDefinition | undefined): Promise<void> => {
    for (const [name, value] of Object.entries(values)) {
      if (isChildCollection(value)) for (const item of value.items) await renew(item, type?.children.get(name));
      if (!isLocalPrimaryKey(value) || (type === typeDefinition && name === type.primaryKey)) continue;
      const key = await findCurrentKey(manager, ownKey, value);
      if (key) values[name] = toKeyOf(type, name, key);
    }
  };
  for (const state of states) await renew(state, typeDefinition);
}

/** Finds the server's keys for the local ones in changes. `ownKey` is the key of the changed record. */
export async function findKnownKeys(
  changes: ChangeTree,
  ownKey: unknown,
  manager: PersistenceManager,
): Promise<KnownKeys> {
  const localKeys = [...new Set(findLocalKeys(changes))];
  const keyPairs = localKeys.map(async (key) => [key, await findCurrentKey(manager, ownKey, key)] as const);
  return new Map(await Promise.all(keyPairs));
}

/** Replaces local keys in changes with the server's. `ownKey` is the key of the changed record. */
export const replaceLocalKeys = async (
  changes: ChangeTree,
  type: ResourceTypeDefinition | undefined,
  ownKey: unknown,
  manager: PersistenceManager,
): Promise<KeyedChanges> => insertServerKeys(changes, type, ownKey, await findKnownKeys(changes, ownKey, manager));

export function insertServerKeys(
  changes: ChangeTree,
  type: ResourceTypeDefinition | undefined,
  ownKey: unknown,
  keys: KnownKeys,
): KeyedChanges {
  const keyed: ChangeTree = {};
  let mustWait = false;
  for (const [name, change] of Object.entries(changes)) {
    if (isChildChange(change)) {
      const children = change.children.flatMap((item) => {
        const keyedItem = insertServerKeysOfItem(item, type?.children.get(name), keys);
        mustWait ||= keyedItem.mustWait;
        return keyedItem.item ?? [];
      });
      // An item may have been changed under its local key and under the server's.
      if (children.length > 0) keyed[name] = { ...change, children: mergeItemChanges([], children) };
      continue;
    }
    if (change.change === 'deleted' || !isLocalPrimaryKey(change.value)) {
      keyed[name] = change;
      continue;
    }
    const key = keys.get(change.value) ?? change.value;
    if (change.value === ownKey && isLocalPrimaryKey(key)) {
      // As the primary key, it identifies the item in the answer. The server has no other use for it.
      if (name === type?.primaryKey) keyed[name] = change;
      continue;
    }
    // Leaves out references to deleted records, so that this record can still be saved.
    if (keys.get(change.value) === null) continue;
    mustWait ||= isLocalPrimaryKey(key);
    keyed[name] = { ...change, value: toKeyOf(type, name, key) };
  }
  return { changes: keyed, mustWait };
}

function insertServerKeysOfItem(
  item: ItemChange,
  type: ResourceTypeDefinition | undefined,
  keys: KnownKeys,
): { readonly item?: ItemChange; readonly mustWait: boolean } {
  const serverKey = isLocalPrimaryKey(item.primaryKey) ? keys.get(item.primaryKey) : undefined;
  const primaryKey = serverKey ? toKeyOf(type, type?.primaryKey, serverKey) : item.primaryKey;
  if (item.type === 'deleted') return { item: { ...item, primaryKey }, mustWait: false };
  const { changes, mustWait } = insertServerKeys(item.changes, type, item.primaryKey, keys);
  const names = Object.keys(changes);
  const isEmpty = names.every((name) => name === type?.primaryKey || name === records.CONFLICT_ID);
  const droppedNames = Object.keys(item.changes).filter((name) => !(name in changes));
  // Drops new items that only refer to a deleted record, or can't exist without it, such as a contact of a deal.
  const isObsolete = isEmpty || droppedNames.some((name) => type?.attributes.get(name)?.mandatory);
  if (item.type === 'created' && droppedNames.length > 0 && isObsolete) return { mustWait };
  // The conflict ID was only needed to find out the item's key.
  if (serverKey) delete changes[records.CONFLICT_ID];
  return { item: { type: serverKey ? 'updated' : item.type, primaryKey, changes }, mustWait };
}
