import { Constants } from '../../constants/index.ts';
import { toError } from '../../errors/toError.ts';
import type { Row } from '../../model/row.ts';
import { TransactionLogRecord } from '../../offline/descriptors/transactionLogRecord.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { Hook } from '../../runtime/hook.ts';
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

/** Called if the server has kept another user's values instead of these edits. */
export const reportOverruled = new Hook<(row: Row, edits: RecordValues) => void>(() => {});

/**
 * Adds the outcome of a write to the transaction log. Conflict values mean that the server has kept its own values
 * instead of the user's.
 */
export function logWrite(
  { row, type, clientEdits, start, error }: SentWrite,
  properties: Partial<TransactionLogRecord> = {},
): Promise<void> {
  const { SYNCLOG_RESULT_FAILED, SYNCLOG_RESULT_SUCCESS, SYNCLOG_RESULT_SUCCESS_SERVER_WINS } = Constants;
  const conflictData = row.getConflictValues();
  if (conflictData && error === undefined) reportOverruled.current(row, clientEdits);
  const success = conflictData ? SYNCLOG_RESULT_SUCCESS_SERVER_WINS : SYNCLOG_RESULT_SUCCESS;
  const record = Object.assign(new TransactionLogRecord(), {
    objectType: row._getResourceName(),
    primaryKey: String(row.getPrimaryKeyValue() ?? ''),
    clientEdits,
    conflictData,
    transactionResolution: error === undefined ? success : SYNCLOG_RESULT_FAILED,
    transactionType: type,
    exception: error === undefined ? '' : toError(error).message,
    executionTime: Date.now() - start,
    ...properties,
  });
  return PendingTransactionProcessor.getInstance().addToTransactionLog(record);
}

export function logDeletion(row: Row, start: number): Promise<void> {
  const clientEdits = { change: 'delete', key: row.getPrimaryKeyValue(), type: row.getDefinition().id };
  return logWrite({ row, type: Constants.OFFLINE_TRANSACTION_TYPE_DELETE, clientEdits, start });
}
