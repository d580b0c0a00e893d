import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';

class LogFields {
  /** 0 until it is stored. */
  logId = 0;
  objectType = '';
  primaryKey = '';
  timestamp = 0;
  /** The change tree that was sent. */
  clientEdits: RecordValues | null = null;
  /** The server's values, if they won the conflict. */
  conflictData: RecordValues | null = null;
  transactionResolution = '';
  /** Type of the queued write, such as create or update. */
  transactionType = '';
  /** Number of writes that were sent as one. */
  transactionCount = 1;
  exception = '';
  /** In milliseconds. */
  executionTime = 0;
}

/** Outcome of a write that was sent to the server. */
export class TransactionLogRecord extends withAccessors(LogFields) {}
