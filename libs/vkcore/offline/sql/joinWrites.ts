import { type KnownStates, withoutDuplicates } from '../../model/knownStates.ts';
import { type ChangeTree, mergeChanges } from '../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** Returns the combined changes of several writes of one record. */
export const combineChanges = (entries: readonly PendingTransactionQDescrip[]): ChangeTree =>
  entries.reduce<ChangeTree>((tree, entry) => mergeChanges(tree, entry.getChanges() ?? {}), {});

/** Returns the values that the user saw first. Items can occur several times, the oldest state first. */
function findOriginals(states: KnownStates): RecordValues {
  const originals: RecordValues = {};
  for (const [name, value] of states.flatMap(Object.entries)) {
    const known = originals[name];
    if (isChildCollection(known) && isChildCollection(value)) known.items.push(...value.items);
    else if (!(name in originals)) originals[name] = isChildCollection(value) ? { items: [...value.items] } : value;
  }
  return originals;
}

/** Merges the later writes of a record into the first one. */
export function joinWrites(first: PendingTransactionQDescrip, others: readonly PendingTransactionQDescrip[]): void {
  if (others.length === 0) return;
  const all = [first, ...others];
  first.base = withoutDuplicates(all.flatMap(({ base }) => base));
  first.originalPayload = findOriginals(first.base);
  if (all.every(({ editableFields }) => editableFields)) {
    first.editableFields = Object.assign({}, ...all.map(({ editableFields }) => editableFields));
  }
  first.modifiedPayload = combineChanges(all);
}
