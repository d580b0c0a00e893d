import type { SqlRow } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { type FieldColumns, insert, readFields, toColumns } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { TransactionLogRecord } from '../descriptors/transactionLogRecord.ts';

const columns = {
  objectType: 'obj_type',
  primaryKey: 'pri_key',
  timestamp: 'timestamp',
  transactionResolution: 'transaction_resolution',
  transactionType: 'transaction_type',
  transactionCount: 'transaction_count',
  exception: 'exception',
  executionTime: 'execution_time',
} as const satisfies FieldColumns<TransactionLogRecord, 'transaction_log'>;

/** Log of the writes that were sent to the server, with their outcome. */
export class TransactionLog {
  constructor(private readonly database: MobileDatabase) {}

  /** Returns the id, and also sets it in the record. */
  addTransactionLog = async (record: TransactionLogRecord): Promise<number> => {
    record.timestamp = Date.now();
    const { insertId } = await this.database.execute(
      'addTransactionLog',
      ...insert('transaction_log', {
        ...toColumns(record, columns),
        client_edits: record.clientEditsAsString(),
        conflict_data: record.conflictDataAsString(),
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
  const record = readFields(new TransactionLogRecord(), row, { logId: 'log_id', ...columns });
  record.clientEditsFromString(textOf(row.client_edits));
  record.conflictDataFromString(textOf(row.conflict_data));
  return record;
}
