import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { nameRecord } from '../../offline/deletedRecords.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordKey } from '../../offline/sql/records.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';

/** Maximum number of records to look up, since each takes a request. */
const maxLookups = 10;

/** Returns the records that the server should know, and that have no pending writes. */
export async function findUnchanged<Key extends RecordKey>(
  records: readonly Key[],
  manager: PersistenceManager,
): Promise<readonly Key[]> {
  const queue = await manager.getPendingTransactionQ();
  const pendingRecords = new Set(queue.map(({ objectType, primaryKey }) => nameRecord(objectType, primaryKey)));
  return records.filter(
    ({ objectType, primaryKey }) =>
      !isLocalPrimaryKey(primaryKey) && !pendingRecords.has(nameRecord(objectType, primaryKey)),
  );
}

/**
 * Removes those records from the device that other users have deleted. Otherwise, every search would find them again.
 * Keeps records with pending writes, about which the user has to decide. Never rejects.
 */
export const forgetDeleted = (rows: readonly Row[]): Promise<void> =>
  orElse('Failed to look for deleted records: ', undefined, async () => {
    const manager = await PersistenceManager.getInstance();
    const records = rows.map((row) => {
      return { objectType: row._getResourceName(), primaryKey: String(row.getPrimaryKeyValue()), row };
    });
    for (const record of (await findUnchanged(records, manager)).slice(0, maxLookups)) {
      if (!(await isRecordDeleted(record.row, await getRequestHandler()))) continue;
      // The user may have changed the record during the lookup.
      for (const { objectType, primaryKey } of await findUnchanged([record], manager))
        await manager.deleteObject({ objectType, primaryKey });
    }
  });
