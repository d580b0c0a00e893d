import { Constants } from '../../constants/index.ts';
import { toError } from '../../errors/toError.ts';
import type { Row } from '../../model/row.ts';
import { TransactionLogRecord } from '../../offline/descriptors/transactionLogRecord.ts';
import type { RecordValues } from '../../util/values.ts';

interface SentWrite {
  readonly row: Row;
  /** `Constants.OFFLINE_TRANSACTION_TYPE_CREATE` and so on. */
  readonly type: string;
  readonly clientEdits: RecordValues;
  /** Time at which the write began, in milliseconds. */
  readonly start: number;
  readonly error?: unknown;
}

/**
 * Describes the outcome of a write for the transaction log. Conflict values mean that the server has kept its own
 * values instead of the user's.
 */
export function createLogRecord({ row, type, clientEdits, start, error }: SentWrite): TransactionLogRecord {
  const { SYNCLOG_RESULT_FAILED, SYNCLOG_RESULT_SUCCESS, SYNCLOG_RESULT_SUCCESS_SERVER_WINS } = Constants;
  const conflictData = row.getConflictValues();
  const success = conflictData ? SYNCLOG_RESULT_SUCCESS_SERVER_WINS : SYNCLOG_RESULT_SUCCESS;
  return Object.assign(new TransactionLogRecord(), {
    objectType: row._getResourceName(),
    primaryKey: String(row.getPrimaryKeyValue() ?? ''),
    clientEdits,
    conflictData,
    transactionResolution: error === undefined ? success : SYNCLOG_RESULT_FAILED,
    transactionType: type,
    exception: error === undefined ? '' : toError(error).message,
    executionTime: Date.now() - start,
  });
}

/** Describes a deletion, for `clientEdits`. */
export const describeDeletion = (row: Row): RecordValues => ({
  change: 'delete',
  key: row.getPrimaryKeyValue(),
  type: row.getDefinition().id,
});
