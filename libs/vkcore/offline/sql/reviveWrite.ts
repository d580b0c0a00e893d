import { toWrittenState } from '../../model/knownStates.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import {
  type ChangeTree,
  convertItemChanges,
  getNewValue,
  type ItemChange,
  isChildChange,
  removeMatchingAttributesFromChanges,
} from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { combineChanges, joinWrites } from './joinWrites.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Merges new changes of a record into the record's first rejected write, and queues this write for a retry, unless the
 * user still has to decide about a conflict. Returns the changed entries. Empty if no write has failed.
 */
export function reviveWrite(
  queuedEntries: readonly Entry[],
  write: Entry,
  cached: RecordValues | null,
  type: TypeDefinition,
): readonly Entry[] {
  // Deletes and calls have no changes.
  const saves = queuedEntries.filter((entry) => entry.getChanges());
  const failedIndex = saves.findIndex(({ transactionStatus }) => ['failed', 'conflict'].includes(transactionStatus));
  const [failed, ...laterSaves] = failedIndex < 0 ? [] : saves.slice(failedIndex);
  if (!failed) return [];

  // The server may have received the failed write. Its values must not count as another user's.
  if (failed.mayBeReceived) failed.base = [...failed.base, toWrittenState(failed.getChanges() ?? {}, type)];
  const changes = write.getChanges() ?? {};
  write.modifiedPayload = withoutItemsCreatedBy(combineChanges(laterSaves), changes);
  joinWrites(failed, [write]);
  // After an unanswered attempt, the server may have other values than the cache, so reverted changes must be sent,
  // too.
  const isConflict = failed.transactionStatus === 'conflict';
  if (!failed.mayBeReceived && !isConflict)
    failed.modifiedPayload = withoutRevertedChanges(failed.getChanges() ?? {}, cached);
  if (!isConflict) Object.assign(failed, { transactionStatus: 'pending', exception: '', refusedStatus: null });
  // The later writes are sent after this one, and must not restore older values.
  for (const entry of laterSaves) removeMatchingAttributesFromChanges(entry.getChanges() ?? {}, changes);
  for (const entry of [failed, ...laterSaves]) entry.tryCount = 0;
  return [failed, ...laterSaves];
}

/** Leaves out changes of items that only later writes create. The creating write includes them instead. */
const withoutItemsCreatedBy = (laterChanges: ChangeTree, changes: ChangeTree): ChangeTree =>
  convertItemChanges(changes, (item, name) => {
    const later = laterChanges[name];
    const isCreated = ({ type, primaryKey }: ItemChange) => type === 'created' && primaryKey === item.primaryKey;
    return isChildChange(later) && later.children.some(isCreated) ? [] : item;
  });

/** Leaves out attributes that have the server's values again. */
function withoutRevertedChanges(changes: ChangeTree, payload: RecordValues | null): ChangeTree {
  const isReverted = ([name, change]: [string, ChangeTree[string]]) =>
    !isChildChange(change) && getNewValue(change) === payload?.[name];
  return Object.fromEntries(Object.entries(changes).filter((change) => !isReverted(change)));
}
