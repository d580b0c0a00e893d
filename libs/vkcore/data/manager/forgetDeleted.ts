import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { nameRecord } from '../../offline/deletedRecords.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';

/** Maximum number of records to look up, since each takes a request. */
const maxLookups = 10;

/**
 * Removes those records from the device that other users have deleted. Otherwise, every search would find them again.
 * Keeps records with pending writes, about which the user has to decide. Never rejects.
 */
export const forgetDeleted = (rows: readonly Row[]): Promise<void> =>
  orElse('Failed to look for deleted records: ', undefined, async () => {
    const manager = await PersistenceManager.getInstance();
    const queue = await manager.getPendingTransactionQ();
    const pendingRecords = new Set(queue.map(({ objectType, primaryKey }) => nameRecord(objectType, primaryKey)));
    const isKept = (row: Row) =>
      isLocalPrimaryKey(row.getPrimaryKeyValue()) ||
      pendingRecords.has(nameRecord(row._getResourceName(), row.getPrimaryKeyValue()));
    for (const row of rows.filter((each) => !isKept(each)).slice(0, maxLookups)) {
      if (!(await isRecordDeleted(row, await getRequestHandler()))) continue;
      await manager.deleteObject({
        objectType: row._getResourceName(),
        primaryKey: String(row.getPrimaryKeyValue()),
      });
    }
  });
