import { Constants } from '../../constants/index.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { nameRecord } from '../../offline/deletedRecords.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordKey } from '../../offline/sql/records.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isRecordDeleted } from '../remote/writes/presence.ts';
import { readAgain } from './recordChecks.ts';

/** Maximum number of missing records to look up one by one. */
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
 * Reads records again, and removes those from the device that other users have deleted. Otherwise, every search would
 * find them again. Keeps records with pending writes, about which the user has to decide. Returns the unique keys of the
 * removed records. Never rejects.
 */
export async function forgetDeleted(rows: readonly Row[]): Promise<ReadonlySet<string>> {
  // Get the logger now, because the runtime may end during the lookups.
  const logger = VKCoreLogger.getLogger();
  const deletedKeys = new Set<string>();
  const readType = async (type: string, keys: readonly string[]) => {
    try {
      return await readAgain(type, keys.slice(0, Constants.FETCH_LIMIT));
    } catch (error) {
      logger.error(`Failed to read ${type} again: `, error);
      return [];
    }
  };
  try {
    const manager = await PersistenceManager.getInstance();
    const records = rows.map((row) => {
      return { objectType: row._getResourceName(), primaryKey: String(row.getPrimaryKeyValue()), row };
    });
    const keysByType = new Map<string, string[]>();
    const unchanged = await findUnchanged(records, manager);
    for (const { objectType, primaryKey } of unchanged)
      keysByType.set(objectType, [...(keysByType.get(objectType) ?? []), primaryKey]);
    const found = await Promise.all([...keysByType].map(([type, keys]) => readType(type, keys)));
    const foundKeys = new Set(found.flat().map((row) => row.getUniqueKey()));
    const missing = unchanged.filter(({ row }) => !foundKeys.has(row.getUniqueKey()));
    for (const record of missing.slice(0, maxLookups)) {
      if (!(await isRecordDeleted(record.row, await getRequestHandler()))) continue;
      // The user may have changed the record during the lookup.
      for (const { objectType, primaryKey, row } of await findUnchanged([record], manager)) {
        await manager.deleteObject({ objectType, primaryKey });
        deletedKeys.add(row.getUniqueKey());
      }
    }
  } catch (error) {
    logger.error('Failed to look for deleted records: ', error);
  }
  return deletedKeys;
}
