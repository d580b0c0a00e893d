import { type ChangeTree, isChildChange } from '../../util/changes.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

/** The local keys of records that writes of other records refer to: these have to wait until the server knows them. */
export function findReferredKeys(entries: readonly PendingTransactionQDescrip[]): ReadonlySet<string> {
  const found = new Set<string>();
  for (const entry of entries) {
    for (const key of localKeysIn(entry.getChanges() ?? {})) if (key !== entry.primaryKey) found.add(key);
  }
  return found;
}

/** The keys that records have got since writes were queued that refer to them, by their local ones. */
export async function findGivenKeys(
  manager: PersistenceManager,
  entries: readonly PendingTransactionQDescrip[],
): Promise<ReadonlyMap<string, string>> {
  const waiting = new Set(entries.map(({ primaryKey }) => primaryKey));
  const referred = [...findReferredKeys(entries)].filter((key) => !waiting.has(key));
  const found = referred.map(async (key) => {
    return [key, await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key))] as const;
  });
  return new Map((await Promise.all(found)).flatMap(([key, given]) => (given ? [[key, given]] : [])));
}

function* localKeysIn(changes: ChangeTree): Generator<string> {
  for (const change of Object.values(changes)) {
    if (isChildChange(change)) {
      for (const item of change.children) if (item.type !== 'deleted') yield* localKeysIn(item.changes);
    } else if (change.change !== 'deleted' && isLocalPrimaryKey(change.value)) yield change.value;
  }
}
