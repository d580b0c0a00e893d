import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { orElse } from '../log/attempts.ts';
import { toWrittenState } from '../model/knownStates.ts';
import type { Row } from '../model/row.ts';
import { type ChangeTree, getConflictId, getItemChanges } from '../util/changes.ts';
import { PersistenceManager } from './persistenceManager.ts';
import type { Draft } from './sql/drafts.ts';

/** Does nothing if the device must not store records, or has only another user's. */
const withDraftStorage = <T, Fallback>(fallback: Fallback, work: (manager: PersistenceManager) => Promise<T>) =>
  orElse('Failed to use the drafts on the device: ', fallback, async () => {
    if (!(await isOfflineReadEnabled())) return fallback;
    const manager = await PersistenceManager.getInstance();
    return manager.isDBCreated() || manager.isNonSQL() ? work(manager) : fallback;
  });

/**
 * Stores a text for the next run of the app. It's encrypted, and removed together with the user's data. Writing starts
 * before the caller's task ends, since a page that goes to the background may not get another task. Returns false if
 * the device can't store it, for example because it's full.
 */
export const keepDraft = (key: string, data: string): Promise<boolean> =>
  withDraftStorage(false, async (manager) => {
    await manager.addDraft(key, data);
    return true;
  });

/** Returns false if no draft can be stored, for example because another browser tab uses the database. */
export const canKeepDrafts = (): Promise<boolean> => withDraftStorage(false, async () => true);

/** Returns the oldest draft first. */
export const readDrafts = (): Promise<readonly Draft[]> => withDraftStorage([], (manager) => manager.getDrafts());

export const removeDraft = (key: string): Promise<void> =>
  withDraftStorage(undefined, (manager) => manager.deleteDraft(key));

/**
 * Returns the conflict ID of the new record, or of one of its new items. One is enough, since all are saved together.
 */
function findNewId(changes: ChangeTree): string | undefined {
  const newItems = getItemChanges(changes).flatMap((item) => (item.type === 'created' ? [item.changes] : []));
  return [changes, ...newItems].map(getConflictId).find(Boolean);
}

/**
 * Whether the new record, or a new item of it, was already saved: the phone may end the app after a save, but before
 * the draft is removed. Ignores changes to existing data, since saving them again creates no duplicate.
 */
export async function isNewSaved(row: Row): Promise<boolean> {
  const id = findNewId(row.getChanges());
  return id !== undefined && withDraftStorage(false, (manager) => manager.hasWritten(row._getResourceName(), id));
}

/**
 * If a new record is still in the queue, the row continues as that record, so that saving it again doesn't queue it
 * twice. Returns false if it isn't.
 */
export const continueQueued = (row: Row): Promise<boolean> =>
  withDraftStorage(false, async (manager) => {
    const id = getConflictId(row.getChanges());
    const queue = id === undefined ? [] : await manager.getPendingTransactionQ();
    const entry = queue.find((each) => getConflictId(each.getChanges() ?? {}) === id);
    if (!entry) return false;
    const { typeDefinition, primaryKey } = row.getDefinition();
    row.setPrimaryKeyValue(entry.primaryKey);
    row.setSnapshots([{ ...toWrittenState(entry.getChanges() ?? {}, typeDefinition), [primaryKey]: entry.primaryKey }]);
    row.setIsNewRow(false);
    Object.assign(row, { isUnanswered: false, base: [] });
    return true;
  });
