import { withoutDuplicates } from '../../model/knownStates.ts';
import { type ChangeTree, mergeChanges } from '../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** Returns the combined changes of several writes of one record. */
export const combineChanges = (entries: readonly PendingTransactionQDescrip[]): ChangeTree =>
  entries.reduce<ChangeTree>((tree, entry) => mergeChanges(tree, entry.getChanges() ?? {}), {});

/**
 * Returns the values that the user saw before several writes of one record: for each attribute, the original value of
 * the first write that changes it. Items can occur several times, the oldest state first.
 */
export function combineOriginals(entries: readonly PendingTransactionQDescrip[]): RecordValues {
  const originals: RecordValues = {};
  const changed = new Set<string>();
  for (const entry of entries) {
    for (const name of Object.keys(entry.getChanges() ?? {})) {
      const [collected, value] = [originals[name], entry.originalPayload?.[name]];
      if (isChildCollection(value)) {
        originals[name] = { items: [...(isChildCollection(collected) ? collected.items : []), ...value.items] };
      } else if (!changed.has(name) && value !== undefined) {
        originals[name] = value;
      }
      changed.add(name);
    }
  }
  return originals;
}

/** Merges the later writes of a record into the first one. */
export function joinWrites(first: PendingTransactionQDescrip, others: readonly PendingTransactionQDescrip[]): void {
  if (others.length === 0) return;
  const all = [first, ...others];
  first.originalPayload = combineOriginals(all);
  first.base = withoutDuplicates(all.flatMap(({ base }) => base));
  first.editableFields = Object.assign({}, ...all.map(({ editableFields }) => editableFields));
  first.modifiedPayload = combineChanges(all);
}
