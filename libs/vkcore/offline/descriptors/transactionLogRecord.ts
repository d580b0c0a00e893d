import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON } from './json.ts';

/** What became of a write that was sent to the server. */
export class TransactionLogRecord {
  /** 0 until it is stored. */
  logId = 0;
  objectType = '';
  primaryKey = '';
  timestamp = 0;
  /** The change tree that was sent. */
  clientEdits: RecordValues | null = null;
  /** What the server had instead, if it won. */
  conflictData: RecordValues | null = null;
  transactionResolution = '';
  /** The type of queued writes: create, update and so on. */
  transactionType = '';
  /** How many writes were sent as one. */
  transactionCount = 1;
  exception = '';
  /** Milliseconds. */
  executionTime = 0;

  clientEditsAsString(): string {
    return encodeJSON(this.clientEdits);
  }

  clientEditsFromString(text: string | null | undefined): void {
    this.clientEdits = decodeValues(text);
  }

  conflictDataAsString(): string {
    return encodeJSON(this.conflictData);
  }

  conflictDataFromString(text: string | null | undefined): void {
    this.conflictData = decodeValues(text);
  }
}
