import { type ChangeTree, isChildChange, mergeChanges } from '../../util/changes.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Lets a record's waiting writes create the items that they change, when the write that was to create these is taken back.
 * What the user has saved since would otherwise change items that the server never gets. Returns the entries that it changed.
 */
export function handOnItems(cancelled: readonly Entry[], left: readonly Entry[]): readonly Entry[] {
  const changed = new Set<Entry>();
  for (const entry of cancelled) {
    const later = left.filter(({ seqNo }) => seqNo > entry.seqNo);
    for (const [name, change] of Object.entries(entry.getChanges() ?? {})) {
      for (const item of isChildChange(change) ? change.children : []) {
        const heir = item.type === 'created' && later.find((other) => changesItem(other, name, item.primaryKey));
        if (!heir) continue;
        const creation: ChangeTree = { [name]: { type: 'child', children: [item] } };
        heir.modifiedPayload = mergeChanges(creation, heir.getChanges() ?? {});
        changed.add(heir);
      }
    }
  }
  return [...changed];
}

function changesItem(entry: Entry, name: string, key: unknown): boolean {
  const change = entry.getChanges()?.[name];
  return isChildChange(change) && change.children.some((item) => item.type === 'updated' && item.primaryKey === key);
}
