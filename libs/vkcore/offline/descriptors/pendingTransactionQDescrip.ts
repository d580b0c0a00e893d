import type { QueuedState } from '../../constants/queue.ts';
import type { Row } from '../../model/row.ts';
import type { Change, ChangeTree } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON } from './json.ts';

/** A write of the user's that the server does not have yet. One that was not found has no sequence number. */
export class PendingTransactionQDescrip {
  /** The place in the queue, and what the write is known by. */
  seqNo = 0;
  /** Of the cached record, which keeps it when it gets the server's key. */
  objId = 0;
  /** What the changed attributes were before. */
  originalPayload: RecordValues | null = null;
  originalEtag: string | null = null;
  /** A change tree for creates and updates, parameters for calls, null for deletes. */
  modifiedPayload: RecordValues | null = null;
  conflictPayload: RecordValues | null = null;
  type = '';
  timestamp = 0;
  objectType = '';
  primaryKey = '';
  transactionStatus: QueuedState | '' = '';
  /** The id of the shape that the record was edited with. */
  typeName = '';
  /** How often the network failed. */
  tryCount = 0;
  /** What went wrong the last time, for the user. */
  exception = '';
  /** What the server answered when it refused the write. */
  refusedStatus: number | null = null;
  /** Writes of one save of several records share one above 0. */
  groupNumber = 0;
  /** The record with all its waiting changes, for screens. It is not stored. */
  row: Row | null = null;
  #hasDependentTransactions = false;

  getSeqNo(): number {
    return this.seqNo;
  }

  getObjId(): number {
    return this.objId;
  }

  setObjId(objId: number): void {
    this.objId = objId;
  }

  getType(): string {
    return this.type;
  }

  setType(type: string): void {
    this.type = type;
  }

  getTransactionStatus(): QueuedState | '' {
    return this.transactionStatus;
  }

  getModifiedPayload(): RecordValues | null {
    return this.modifiedPayload;
  }

  getOriginalEtag(): string | null {
    return this.originalEtag;
  }

  getGroupNumber(): number {
    return this.groupNumber;
  }

  getPrimaryKey(): string {
    return this.primaryKey;
  }

  getObjectType(): string {
    return this.objectType;
  }

  /** Whether another waiting write refers to this one's record, which the server does not know yet. */
  hasDependentTransactions(): boolean {
    return this.#hasDependentTransactions;
  }

  setHasDependentTransactions(hasDependentTransactions: boolean): void {
    this.#hasDependentTransactions = hasDependentTransactions;
  }

  /** What it changes of the record. Null for deletes and calls. */
  getChanges(): ChangeTree | null {
    return this.modifiedPayload && isChangeTree(this.modifiedPayload) ? this.modifiedPayload : null;
  }

  originalPayloadAsString(): string {
    return encodeJSON(this.originalPayload);
  }

  originalPayloadFromString(text: string | null | undefined): void {
    this.originalPayload = decodeValues(text);
  }

  modifiedPayloadAsString(): string {
    return encodeJSON(this.modifiedPayload);
  }

  modifiedPayloadFromString(text: string | null | undefined): void {
    this.modifiedPayload = decodeValues(text);
  }

  conflictPayloadAsString(): string {
    return encodeJSON(this.conflictPayload);
  }

  conflictPayloadFromString(text: string | null | undefined): void {
    this.conflictPayload = decodeValues(text);
  }
}

function isChangeTree(payload: RecordValues): payload is ChangeTree {
  return Object.values(payload).every(isChange);
}

function isChange(value: unknown): value is Change {
  return typeof value === 'object' && value !== null && ('change' in value || 'children' in value);
}
