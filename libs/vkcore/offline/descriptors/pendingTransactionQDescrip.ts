import { Constants } from '../../constants/index.ts';
import type { QueuedState } from '../../constants/queue.ts';
import type { KnownStates } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import type { Change, ChangeTree, FieldLabels } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';

/**
 * Delivery state of a write. Only an answer from the server changes it. "repeatable" is a write that the server may
 * have received, and that is sent again even if the server can't tell: the user wants it, or the server has refused it
 * since.
 */
export type Delivery = 'not sent' | 'possibly received' | 'repeatable' | 'confirmed';

class WriteFields {
  /** Position in the queue. Identifies the write. */
  seqNo = 0;
  /** Id of the cached record. It stays the same when the record gets the server's key. */
  objId = 0;
  /** Previous values of the changed attributes. */
  originalPayload: RecordValues | null = null;
  originalEtag: string | null = null;
  /**
   * States of the record that the user knew when they made the change. For deletes and calls, this is the whole record.
   */
  base: KnownStates = [];
  delivery: Delivery = 'not sent';
  /**
   * The changed fields that the user could edit. The company may change its definition before they are sent. Null for
   * writes of earlier releases, until they are sent.
   */
  editableFields: FieldLabels | null = {};
  /**
   * A change tree for creates and updates, parameters for calls. Null for deletes, or `{ isUndo: true }` if the server
   * may have received the record without the device knowing it.
   */
  modifiedPayload: RecordValues | null = null;
  conflictPayload: RecordValues | null = null;
  type = '';
  timestamp = 0;
  objectType = '';
  primaryKey = '';
  transactionStatus: QueuedState | '' = '';
  /** Id of the shape that the record was edited with. */
  typeName = '';
  /** Number of attempts that failed because of the network. */
  tryCount = 0;
  /** Reason for the last failure, for the user. */
  exception = '';
  /** HTTP status with which the server refused the write. Calls keep it when the user repeats them. */
  refusedStatus: number | null = null;
  /** Above 0 for writes that belong to one save of several records. They share the number. */
  groupNumber = 0;
  /** The record with all its pending changes, for screens. Not stored. */
  row: Row | null = null;
  /** The record's stored values if the company has removed its type, so that it has no row. Not stored. */
  valuesWithoutType: RecordValues | null = null;
  /** Numbers of the writes of other records that are canceled with this one. Not stored. */
  dependentSeqNos: readonly number[] = [];
}

/** A write that the server hasn't received yet. The sequence number is 0 if the write wasn't found. */
export class PendingTransactionQDescrip extends withAccessors(WriteFields) {
  #hasDependentTransactions = false;

  /** Whether the server may have received the write without the device knowing it. */
  get mayBeReceived(): boolean {
    const isInterrupted = this.transactionStatus === Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS;
    return isInterrupted || this.delivery === 'possibly received' || this.delivery === 'repeatable';
  }

  /** Whether another pending write refers to this write's record, which the server doesn't know yet. */
  hasDependentTransactions(): boolean {
    return this.#hasDependentTransactions;
  }

  setHasDependentTransactions(hasDependentTransactions: boolean): void {
    this.#hasDependentTransactions = hasDependentTransactions;
  }

  /** Returns the changes to the record. Null for deletes and calls. */
  getChanges(): ChangeTree | null {
    return this.modifiedPayload && isChangeTree(this.modifiedPayload) ? this.modifiedPayload : null;
  }

  /** Writes of earlier releases have original values instead, and store replaced values with their changes. */
  baseFromString(text: string | null | undefined): void {
    const stored: unknown = text ? JSON.parse(text) : undefined;
    if (Array.isArray(stored)) this.base = stored;
    else {
      const changes = Object.entries(this.getChanges() ?? {});
      const empty = Object.fromEntries(changes.map(([name]) => [name, null]));
      const replaced = changes.flatMap(([name, change]) =>
        [Object(change).replaces ?? []].flat().map((value: unknown) => ({ [name]: value })),
      );
      this.base = [{ ...empty, ...this.originalPayload }, ...replaced];
    }
  }
}

function isChangeTree(payload: RecordValues): payload is ChangeTree {
  return Object.values(payload).every(isChange);
}

function isChange(value: unknown): value is Change {
  return typeof value === 'object' && value !== null && ('change' in value || 'children' in value);
}
