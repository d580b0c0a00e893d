import { findLocalKeys } from '../../util/changes.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey, nameItemKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

/**
 * Returns the local keys of records that writes of other records refer to. These writes must wait until the server
 * knows the records.
 */
export function findReferredKeys(entries: readonly PendingTransactionQDescrip[]): ReadonlySet<string> {
  const found = new Set<string>();
  for (const entry of entries) {
    for (const key of findLocalKeys(entry.getChanges() ?? {})) if (key !== entry.primaryKey) found.add(key);
  }
  return found;
}

/**
 * Returns the server's keys of records and items to which queued writes still refer by their local keys. The result is
 * by local key.
 */
export async function findServerKeys(
  manager: PersistenceManager,
  entries: readonly PendingTransactionQDescrip[],
): Promise<ReadonlyMap<string, string>> {
  const pendingKeys = new Set(entries.map(({ primaryKey }) => primaryKey));
  const found = entries.flatMap((entry) => {
    const localKeys = [...findLocalKeys(entry.getChanges() ?? {})].filter((key) => !pendingKeys.has(key));
    return localKeys.map(async (key): Promise<readonly [string, string] | []> => {
      const serverKey = await findCurrentKey(manager, entry.primaryKey, key);
      return serverKey ? [key, serverKey] : [];
    });
  });
  return new Map(
    (await Promise.all(found)).flatMap(([key, serverKey]) => (key && serverKey ? [[key, serverKey]] : [])),
  );
}

/** Returns the current key of a record, or of an item of the record with `ownKey`. Null if neither is known. */
export const findCurrentKey = async (manager: PersistenceManager, ownKey: unknown, localKey: string) =>
  (await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(localKey))) ??
  manager.getRemoteKeyForLocalKey(nameItemKey(ownKey, localKey));

/** Returns the record's current key if the given one is a local key that the server has replaced. */
export async function resolveLocalKey<Key>(manager: PersistenceManager, key: Key): Promise<Key | string> {
  if (!isLocalPrimaryKey(key)) return key;
  return (await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key))) ?? key;
}
