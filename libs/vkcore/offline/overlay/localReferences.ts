import {
  type ChangeTree,
  findLocalKeys,
  getItemChanges,
  removeMatchingAttributesFromChanges,
} from '../../util/changes.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey, nameItemKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

/** Returns the changes of a write that no later write of the same record replaces. */
export function findLastingChanges(
  write: PendingTransactionQDescrip,
  queue: readonly PendingTransactionQDescrip[],
): ChangeTree {
  const changes = { ...write.getChanges() };
  const laterWrites = queue.filter(({ objId, seqNo }) => objId === write.objId && seqNo > write.seqNo);
  for (const later of laterWrites) removeMatchingAttributesFromChanges(changes, later.getChanges() ?? {});
  return changes;
}

/**
 * Returns the local keys of records that writes of other records refer to. These writes must wait until the server
 * knows the records.
 */
export function findReferredKeys(entries: readonly PendingTransactionQDescrip[]): ReadonlySet<string> {
  const found = new Set<string>();
  for (const entry of entries) {
    // Comparing a write with all others takes long, and few writes refer to new records.
    if (!findLocalKeys(entry.getChanges() ?? {}).some((key) => key !== entry.primaryKey)) continue;
    for (const key of findLocalKeys(findLastingChanges(entry, entries))) if (key !== entry.primaryKey) found.add(key);
  }
  return found;
}

/**
 * Returns the server's keys of records and items to which queued writes still refer by their local keys. The result is
 * by local key, and by `nameItemKey` for items.
 */
export async function findServerKeys(
  manager: PersistenceManager,
  entries: readonly PendingTransactionQDescrip[],
): Promise<ReadonlyMap<string, string>> {
  const pendingKeys = new Set(entries.map(({ primaryKey }) => primaryKey));
  const recordKeys = [...findReferredKeys(entries)].filter((key) => !pendingKeys.has(key));
  const itemKeys = new Set(entries.flatMap(findEditedItemKeys));
  const found = await Promise.all([
    ...recordKeys.map(async (key) => {
      return [key, await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key))] as const;
    }),
    ...[...itemKeys].map(async (key) => [key, await manager.getRemoteKeyForLocalKey(key)] as const),
  ]);
  return new Map(found.flatMap(([key, serverKey]) => (serverKey ? [[key, serverKey]] : [])));
}

/** Returns the keys of items that the write edits but doesn't create, in the format of `nameItemKey`. */
const findEditedItemKeys = (entry: PendingTransactionQDescrip): readonly string[] =>
  getItemChanges(entry.getChanges() ?? {}).flatMap(({ type, primaryKey }) =>
    type !== 'created' && isLocalPrimaryKey(primaryKey) ? nameItemKey(entry.primaryKey, primaryKey) : [],
  );

/** Returns the current key of a record, or of an item of the record with `ownKey`. Null if neither is known. */
export const findCurrentKey = async (manager: PersistenceManager, ownKey: unknown, localKey: string) =>
  (await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(localKey))) ??
  manager.getRemoteKeyForLocalKey(nameItemKey(ownKey, localKey));

/** Returns the record's current key if the given one is a local key that the server has replaced. */
export async function resolveLocalKey<Key>(manager: PersistenceManager, key: Key): Promise<Key | string> {
  if (!isLocalPrimaryKey(key)) return key;
  return (await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key))) ?? key;
}
