import { withoutDuplicates } from '../../model/knownStates.ts';
import { type ChangeTree, mergeChanges } from '../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** What writes of one record change together. */
export const combineChanges = (entries: readonly PendingTransactionQDescrip[]): ChangeTree =>
  entries.reduce<ChangeTree>((tree, entry) => mergeChanges(tree, entry.getChanges() ?? {}), {});

/**
 * What the user saw before writes of one record: of each attribute what the first write of it says. An item may be there
 * several times, its oldest state first.
 */
export function combineOriginals(entries: readonly PendingTransactionQDescrip[]): RecordValues {
  const originals: RecordValues = {};
  const changed = new Set<string>();
  for (const entry of entries) {
    for (const name of Object.keys(entry.getChanges() ?? {})) {
      const [known, value] = [originals[name], entry.originalPayload?.[name]];
      if (isChildCollection(value)) {
        originals[name] = { items: [...(isChildCollection(known) ? known.items : []), ...value.items] };
      } else if (!changed.has(name) && value !== undefined) {
        originals[name] = value;
      }
      changed.add(name);
    }
  }
  return originals;
}

/** Lets the first of several changes of one record say what all of them do. */
export function joinWrites(first: PendingTransactionQDescrip, others: readonly PendingTransactionQDescrip[]): void {
  if (others.length === 0) return;
  const all = [first, ...others];
  first.originalPayload = combineOriginals(all);
  first.base = withoutDuplicates(all.flatMap(({ base }) => base));
  first.modifiedPayload = combineChanges(all);
}
