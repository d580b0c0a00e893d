import { type ChangeTree, isChildChange } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** The local keys of records that writes of other records refer to: these have to wait until the server knows them. */
export function findReferredKeys(entries: readonly PendingTransactionQDescrip[]): ReadonlySet<string> {
  const found = new Set<string>();
  for (const entry of entries) {
    for (const key of localKeysIn(entry.getChanges() ?? {})) if (key !== entry.primaryKey) found.add(key);
  }
  return found;
}

function* localKeysIn(changes: ChangeTree): Generator<string> {
  for (const change of Object.values(changes)) {
    if (isChildChange(change)) {
      for (const item of change.children) if (item.type !== 'deleted') yield* localKeysIn(item.changes);
    } else if (change.change !== 'deleted' && isLocalPrimaryKey(change.value)) yield change.value;
  }
}
