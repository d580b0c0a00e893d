import { Constants } from '../../constants/index.ts';
import { withoutDuplicates } from '../../model/knownStates.ts';
import {
  type ChangeTree,
  isChildChange,
  mergeChanges,
  removeMatchingAttributesFromChanges,
} from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { combineChanges, combineOriginals } from './joinWrites.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Lets new changes of a record join the first of its waiting writes that the server rejected, which is then tried again.
 * Returns the entries that this changed: none when no write had failed.
 */
export function reviveWrite(waiting: readonly Entry[], write: Entry, cached: RecordValues | null): readonly Entry[] {
  // Deletes and calls have no changes.
  const saves = waiting.filter((entry) => entry.getChanges());
  // If the server already has a new record, it's found by its first version, so later changes must stay separate.
  const place = saves.findIndex(
    ({ transactionStatus, type, mayBeReceived }) =>
      transactionStatus === Constants.OFFLINE_TRANSACTION_STATE_FAILED &&
      !(type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE && mayBeReceived),
  );
  const [failed, ...later] = place < 0 ? [] : saves.slice(place);
  if (!failed) return [];

  const changes = write.getChanges() ?? {};
  const merged = mergeChanges(failed.getChanges() ?? {}, leaveItemsOf(combineChanges(later), changes));
  const originals = Object.entries(combineOriginals([failed, ...later, write]));
  failed.originalPayload = Object.fromEntries(originals.filter(([name]) => name in merged));
  failed.base = withoutDuplicates([...failed.base, ...write.base]);
  // After an unanswered attempt, the server may not have the cached values.
  failed.modifiedPayload = failed.mayBeReceived ? merged : leaveUndone(merged, cached);
  failed.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
  failed.exception = '';
  failed.refusedStatus = null;
  // They are sent later, and must not bring older values back.
  for (const entry of later) removeMatchingAttributesFromChanges(entry.getChanges() ?? {}, changes);
  for (const entry of [failed, ...later]) entry.tryCount = 0;
  return [failed, ...later];
}

/** Without the changes of items that only the later writes create: those take them over. */
function leaveItemsOf(later: ChangeTree, changes: ChangeTree): ChangeTree {
  const left: ChangeTree = {};
  for (const [name, change] of Object.entries(changes)) {
    const other = later[name];
    if (!isChildChange(change) || !isChildChange(other)) {
      left[name] = change;
      continue;
    }
    const created = other.children.filter(({ type }) => type === 'created').map(({ primaryKey }) => primaryKey);
    const children = change.children.filter(({ primaryKey }) => !created.includes(primaryKey));
    if (children.length > 0) left[name] = { ...change, children };
  }
  return left;
}

/** Without the attributes that have the server's values again. */
function leaveUndone(changes: ChangeTree, payload: RecordValues | null): ChangeTree {
  const isUndone = ([name, change]: [string, ChangeTree[string]]) =>
    !isChildChange(change) && (change.change === 'deleted' ? undefined : change.value) === payload?.[name];
  return Object.fromEntries(Object.entries(changes).filter((change) => !isUndone(change)));
}
