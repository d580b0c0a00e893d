import { records } from '../constants/records.ts';
import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { orElse } from '../log/attempts.ts';
import type { Row } from '../model/row.ts';
import { type ChangeTree, isChildChange } from '../util/changes.ts';
import { PersistenceManager } from './persistenceManager.ts';
import type { Draft } from './sql/drafts.ts';

/** Does nothing where no records may lie on the device, or only those of another user. */
const onDevice = <T, Otherwise>(otherwise: Otherwise, work: (manager: PersistenceManager) => Promise<T>) =>
  orElse('The drafts on the device can not be used: ', otherwise, async () => {
    if (!(await isOfflineReadEnabled())) return otherwise;
    const manager = await PersistenceManager.getInstance();
    return manager.isDBCreated() || manager.isNonSQL() ? work(manager) : otherwise;
  });

/**
 * Keeps a text for the next run of the app, enciphered and only as long as the user's own data. It is on its way to the
 * database before the caller's task ends, since a page that goes to the background may get no other one. False when the
 * device does not keep it, as when it is full.
 */
export const keepDraft = (key: string, data: string): Promise<boolean> =>
  onDevice(false, async (manager) => {
    await manager.addDraft(key, data);
    return true;
  });

/** The oldest one comes first. */
export const readDrafts = (): Promise<readonly Draft[]> => onDevice([], (manager) => manager.getDrafts());

export const removeDraft = (key: string): Promise<void> => onDevice(undefined, (manager) => manager.deleteDraft(key));

/** By which a repeated write is known: that of a new record, or of a new item. One is enough, as all are saved together. */
function findNewId(changes: ChangeTree): string | undefined {
  for (const [name, change] of Object.entries(changes)) {
    if (isChildChange(change)) {
      for (const item of change.children) {
        const id = item.type === 'created' && findNewId(item.changes);
        if (id) return id;
      }
    } else if (name === records.CONFLICT_ID && change.change === 'created') return String(change.value);
  }
  return undefined;
}

/**
 * Whether what is new in the record was saved all the same: the phone may end the app after a save, and before the draft is
 * gone. Changes of what was there before are not looked for, since saving them again doubles nothing.
 */
export async function isNewSaved(row: Row): Promise<boolean> {
  const id = findNewId(row.getChanges());
  return id !== undefined && onDevice(false, (manager) => manager.hasWritten(row._getResourceName(), id));
}
