import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { orElse } from '../log/attempts.ts';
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
 * database before the caller's task ends, since a page that goes to the background may get no other one.
 */
export const keepDraft = (key: string, data: string): Promise<void> =>
  onDevice(undefined, (manager) => manager.addDraft(key, data));

/** The oldest one comes first. */
export const readDrafts = (): Promise<readonly Draft[]> => onDevice([], (manager) => manager.getDrafts());

export const removeDraft = (key: string): Promise<void> => onDevice(undefined, (manager) => manager.deleteDraft(key));
