import type { SqlRow } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { insert } from '../db/statements.ts';
import { numberOf, textOf } from '../db/values.ts';
import { TransactionLogRecord } from '../descriptors/transactionLogRecord.ts';

/** Log of the writes that were sent to the server, with their outcome. */
export class TransactionLog {
  constructor(private readonly database: MobileDatabase) {}

  /** Returns the id, and also sets it in the record. */
  addTransactionLog = async (record: TransactionLogRecord): Promise<number> => {
    record.timestamp = Date.now();
    const { insertId } = await this.database.execute(
      'addTransactionLog',
      ...insert('transaction_log', {
        obj_type: record.objectType,
        pri_key: String(record.primaryKey),
        timestamp: record.timestamp,
        client_edits: record.clientEditsAsString(),
        conflict_data: record.conflictDataAsString(),
        transaction_resolution: record.transactionResolution,
        transaction_type: record.transactionType,
        transaction_count: record.transactionCount,
        exception: record.exception,
        execution_time: record.executionTime,
      }),
    );
    record.logId = insertId;
    return insertId;
  };

  /** Returns an empty record if there is none. */
  getTransactionLog = async (logId: number): Promise<TransactionLogRecord> => {
    const sql = 'SELECT * FROM transaction_log WHERE log_id = ?';
    const { rows } = await this.database.execute('getTransactionLog', sql, [logId]);
    return rows[0] ? toRecord(rows[0]) : new TransactionLogRecord();
  };

  getAllTransaxtionLogs = async (): Promise<readonly TransactionLogRecord[]> => {
    const sql = 'SELECT * FROM transaction_log ORDER BY log_id';
    return (await this.database.execute('getAllTransaxtionLogs', sql)).rows.map(toRecord);
  };

  clearOldTransactionLogs = async (): Promise<void> => {
    const oldest = Date.now() - Constants.OFFLINE_TRASACTION_LOG_RETENTION_TIME;
    const sql = 'DELETE FROM transaction_log WHERE timestamp < ?';
    await this.database.execute('clearOldTransactionLogs', sql, [oldest]);
  };
}

function toRecord(row: SqlRow): TransactionLogRecord {
  const record = new TransactionLogRecord();
  record.logId = numberOf(row.log_id) ?? 0;
  record.objectType = textOf(row.obj_type) ?? '';
  record.primaryKey = textOf(row.pri_key) ?? '';
  record.timestamp = numberOf(row.timestamp) ?? 0;
  record.clientEditsFromString(textOf(row.client_edits));
  record.conflictDataFromString(textOf(row.conflict_data));
  record.transactionResolution = textOf(row.transaction_resolution) ?? '';
  record.transactionType = textOf(row.transaction_type) ?? '';
  record.transactionCount = numberOf(row.transaction_count) ?? 0;
  record.exception = textOf(row.exception) ?? '';
  record.executionTime = numberOf(row.execution_time) ?? 0;
  return record;
}
