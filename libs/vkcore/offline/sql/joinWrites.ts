import { withoutDuplicates } from '../../model/knownStates.ts';
import { type ChangeTree, mergeChanges } from '../../util/changes.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** Returns the combined changes of several writes of one record. */
export const combineChanges = (entries: readonly PendingTransactionQDescrip[]): ChangeTree =>
  entries.reduce<ChangeTree>((tree, entry) => mergeChanges(tree, entry.getChanges() ?? {}), {});

/** Merges the later writes of a record into the first one. */
export function joinWrites(first: PendingTransactionQDescrip, others: readonly PendingTransactionQDescrip[]): void {
  if (others.length === 0) return;
  const all = [first, ...others];
  first.base = withoutDuplicates(all.flatMap(({ base }) => base));
  if (all.every(({ editableFields }) => editableFields)) {
    first.editableFields = Object.assign({}, ...all.map(({ editableFields }) => editableFields));
  }
  first.modifiedPayload = combineChanges(all);
}
