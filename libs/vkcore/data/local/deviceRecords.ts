import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

type Work<T> = (manager: PersistenceManager) => Promise<T>;

/**
 * Runs work that needs the stored records. Rejects if the device stores none. Logs every error with the operation's
 * name.
 */
export function withRecords<T>(operation: string, work: Work<T>): Promise<T> {
  return logged(`LocalDataProvider ${operation} ERROR: `, async () => {
    if (await isOfflineReadEnabled()) return work(await PersistenceManager.getInstance());
    const code = VKCoreErrorCode.OFFLINE_REQUEST_MADE_WHILE_NOT_OFFLINE_ENABLED;
    throw new VKCoreError(code, 'Local request but offline support disabled');
  });
}

/**
 * Runs work that needs the stored records. Returns `otherwise` if the device stores none, or another tab uses the
 * database.
 */
export async function withRecordsOr<T>(otherwise: T, work: Work<T>): Promise<T> {
  if (!(await isOfflineReadEnabled())) return otherwise;
  const manager = await PersistenceManager.getInstance();
  // Check again, because offline reading is turned off if the database can't be opened.
  return (await isOfflineReadEnabled()) ? work(manager) : otherwise;
}
