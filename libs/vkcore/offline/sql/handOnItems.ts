/*
 * Keeps items alive when the write that creates them is canceled but a later write of the same
 * record still edits them. The creation moves into that later write, which is changed in place and
 * returned, so the caller can store it.
 */
import { isChildChange, mergeChanges } from '../../util/changes.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Finds remaining writes that edit items which the canceled writes would have created, and makes them create these items
 * instead. Returns the changed writes.
 */
export function handOnItems(canceled: readonly Entry[], remaining: readonly Entry[]): readonly Entry[] {
  const changedEntries = new Set<Entry>();
  for (const entry of [...canceled].sort((one, other) => other.seqNo - one.seqNo)) {
    for (const [name, change] of Object.entries(entry.getChanges() ?? {})) {
      const created = isChildChange(change) ? change.children.filter(({ type }) => type === 'created') : [];
      for (const item of created) {
        // A write with a lower seqNo can't inherit: it was queued before the item existed.
        const editingEntry = remaining.find((each) => {
          const laterChange = each.objId === entry.objId && each.seqNo > entry.seqNo && each.getChanges()?.[name];
          return (
            laterChange &&
            isChildChange(laterChange) &&
            laterChange.children.some(({ primaryKey }) => primaryKey === item.primaryKey)
          );
        });
        // Without a later edit, the item disappears together with its canceled write.
        if (!editingEntry) continue;
        const creation = { [name]: { type: 'child', children: [item] } } as const;
        // The creation comes first because mergeChanges takes the earlier change before the later
        // one.
        editingEntry.modifiedPayload = mergeChanges(creation, editingEntry.getChanges() ?? {});
        changedEntries.add(editingEntry);
      }
    }
  }
  return [...changedEntries];
}
