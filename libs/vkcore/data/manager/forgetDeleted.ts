import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { nameRecord } from '../../offline/deletedRecords.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';

/** Maximum number of records to look up, since each takes a request. */
const maxLookups = 10;

/** Returns the records that the server should know, and that have no pending writes. */
async function findUnchanged(rows: readonly Row[], manager: PersistenceManager): Promise<readonly Row[]> {
  const queue = await manager.getPendingTransactionQ();
  const pendingRecords = new Set(queue.map(({ objectType, primaryKey }) => nameRecord(objectType, primaryKey)));
  return rows.filter((row) => {
    const key = row.getPrimaryKeyValue();
    return !isLocalPrimaryKey(key) && !pendingRecords.has(nameRecord(row._getResourceName(), key));
  });
}

/**
 * Removes those records from the device that other users have deleted. Otherwise, every search would find them again.
 * Keeps records with pending writes, about which the user has to decide. Never rejects.
 */
export const forgetDeleted = (rows: readonly Row[]): Promise<void> =>
  orElse('Failed to look for deleted records: ', undefined, async () => {
    const manager = await PersistenceManager.getInstance();
    for (const row of (await findUnchanged(rows, manager)).slice(0, maxLookups)) {
      if (!(await isRecordDeleted(row, await getRequestHandler()))) continue;
      // The user may have changed the record during the lookup.
      for (const deleted of await findUnchanged([row], manager)) {
        await manager.deleteObject({
          objectType: deleted._getResourceName(),
          primaryKey: String(deleted.getPrimaryKeyValue()),
        });
      }
    }
  });
