import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';

type Work<T> = (manager: PersistenceManager) => Promise<T>;

/** Fails where no records are kept on the device. All failures are logged under the operation's name. */
export function withRecords<T>(operation: string, work: Work<T>): Promise<T> {
  return logged(`LocalDataProvider ${operation} ERROR: `, async () => {
    if (await isOfflineReadEnabled()) return work(await PersistenceManager.getInstance());
    const code = VKCoreErrorCode.OFFLINE_REQUEST_MADE_WHILE_NOT_OFFLINE_ENABLED;
    throw new VKCoreError(code, 'Local request but offline support disabled');
  });
}

/** Returns `otherwise` where no records are kept on the device. */
export async function withRecordsOr<T>(otherwise: T, work: Work<T>): Promise<T> {
  return (await isOfflineReadEnabled()) ? work(await PersistenceManager.getInstance()) : otherwise;
}
