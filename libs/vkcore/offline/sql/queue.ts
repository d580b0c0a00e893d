import type { SqlRow, SqlTransaction, SqlValue } from 'platform';
import { Constants } from '../../constants/index.ts';
import { addKnownValues, renewFirstState } from '../../model/knownStates.ts';
import { removeMatchingAttributesFromChanges } from '../../util/changes.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { type FieldColumns, insert, readFields, toColumns } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { type Delivery, PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { combineChanges, joinWrites } from './joinWrites.ts';
import type { AcceptedWrite } from './settledWrites.ts';

const possiblyReceived: Delivery = 'possibly received';
const repeatable: Delivery = 'repeatable';
const confirmed: Delivery = 'confirmed';

/**
 * Retries failed writes at the request of the user, who has read the errors. They are sent even if the server may have
 * received them before.
 */
const retrySql = `UPDATE pending_transaction_q SET transaction_status = 'pending', try_count = 0,
  refused_status = iif(type = '${Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD}', refused_status, NULL),
  delivery = iif(coalesce(delivery, iif(try_count > 0, '${possiblyReceived}', '')) = '${possiblyReceived}', '${repeatable}', delivery)
  WHERE transaction_status = 'failed'`;

type Entry = PendingTransactionQDescrip;
type Columns = FieldColumns<Entry, 'pending_transaction_q'>;

const fixedColumns = {
  type: 'type',
  timestamp: 'timestamp',
  objectType: 'obj_type',
  primaryKey: 'pri_key',
  typeName: 'shaped_type_name',
  groupNumber: 'group_number',
} as const satisfies Columns;

/** Columns that change while a write is queued. */
const changingColumns = {
  originalEtag: 'original_etag',
  delivery: 'delivery',
  transactionStatus: 'transaction_status',
  tryCount: 'try_count',
  exception: 'exception',
  refusedStatus: 'refused_status',
} as const satisfies Columns;

const toChangingColumns = (entry: Entry) => ({
  ...toColumns(entry, changingColumns),
  original_data: entry.originalPayloadAsString(),
  base_data: JSON.stringify(entry.base),
  editable_fields: JSON.stringify(entry.editableFields),
  modified_data: entry.modifiedPayloadAsString(),
  conflict_data: entry.conflictPayloadAsString(),
});

const seqNosOf = (entries: readonly Pick<Entry, 'seqNo'>[]) => JSON.stringify(entries.map(({ seqNo }) => seqNo));

type SendingOutcome = Pick<PendingTransactionQDescrip, 'transactionStatus' | 'tryCount' | 'exception' | 'delivery'> &
  Partial<Pick<PendingTransactionQDescrip, 'conflictPayload' | 'refusedStatus' | 'modifiedPayload'>>;

/** The user's changes that the server hasn't confirmed yet, in the order in which they were made. */
export class TransactionQueue {
  constructor(private readonly database: MobileDatabase) {}

  /** Returns all writes except ignored ones, or only those in the given states. */
  getPendingTransactionQ = async (states?: readonly string[]): Promise<readonly Entry[]> => {
    const conditions = [`transaction_status <> 'ignore_write'`];
    const params: SqlValue[] = [];
    // A special value in place of a state: selects writes with less than two attempts.
    if (states?.length === 1 && states[0] === Constants.OFFLINE_TRANSACTION_TRY_COUNT) {
      conditions.push(`transaction_status IN ('pending', 'failed') AND try_count < 2`);
    } else if (states) {
      conditions.push('transaction_status IN (SELECT value FROM json_each(?))');
      params.push(JSON.stringify(states));
    }
    const sql = `SELECT * FROM pending_transaction_q WHERE ${conditions.join(' AND ')} ORDER BY seq_no`;
    const { rows } = await this.database.execute('getPendingTransactionQ', sql, params);
    return rows.map(toEntry);
  };

  /** Whether there are writes that the server doesn't have yet. */
  hasWaitingWrites = async (): Promise<boolean> => {
    const sql = `SELECT 1 FROM pending_transaction_q WHERE transaction_status <> 'ignore_write' AND delivery IS NOT '${confirmed}' LIMIT 1`;
    return (await this.database.execute('hasWaitingWrites', sql)).rows.length > 0;
  };

  /**
   * Whether writes are pending that a new write of the records with these keys must not overtake. Writes that have
   * failed only count if they're about the same records. Leaves out the entries with the sequence numbers.
   */
  mustWait = async (keys: readonly string[], exceptSeqNos: readonly number[]): Promise<boolean> => {
    const sql = `SELECT 1 FROM pending_transaction_q q LEFT JOIN object o ON o.obj_id = q.obj_id
      WHERE q.transaction_status <> 'ignore_write' AND q.delivery IS NOT '${confirmed}'
        AND q.seq_no NOT IN (SELECT value FROM json_each(?1))
        AND (q.transaction_status IN ('pending', 'in_progress')
          OR q.pri_key IN (SELECT value FROM json_each(?2)) OR o.pri_key IN (SELECT value FROM json_each(?2)))
      LIMIT 1`;
    const params = [JSON.stringify(exceptSeqNos), JSON.stringify(keys)];
    return (await this.database.execute('mustWait', sql, params)).rows.length > 0;
  };

  /**
   * Marks entries as being sent, and returns their current content: the user may have canceled or changed some since
   * they were read.
   */
  beginSending = async (entries: readonly Entry[]): Promise<readonly Entry[]> => {
    const { rows } = await this.database.execute(
      'beginSending',
      `UPDATE pending_transaction_q SET transaction_status = 'in_progress'
        WHERE seq_no IN (SELECT value FROM json_each(?)) AND transaction_status IN ('pending', 'in_progress')
        RETURNING *`,
      [seqNosOf(entries)],
    );
    return rows.map(toEntry).sort((one, other) => one.seqNo - other.seqNo);
  };

  /** Returns an empty descriptor if there is none. */
  getPendingTransactionQFromSeqNo = async (seqNo: number): Promise<Entry> => {
    const sql = 'SELECT * FROM pending_transaction_q WHERE seq_no = ?';
    const { rows } = await this.database.execute('getPendingTransactionQFromSeqNo', sql, [seqNo]);
    return rows[0] ? toEntry(rows[0]) : new PendingTransactionQDescrip();
  };

  addToPendingTransactionQAndSetSeqNo = (entry: Entry): Promise<void> => {
    entry.transactionStatus = 'pending';
    return this.addToPendingTransactionQExclusiveLy(entry);
  };

  addToPendingTransactionQExclusiveLy = async (entry: Entry): Promise<void> => {
    await this.database.transaction('addToPendingTransactionQExclusiveLy', (tx) =>
      this._addToPendingTransactionQ(tx, entry),
    );
  };

  updatePendingTransaction = async (entry: Entry): Promise<void> => {
    await this.database.transaction('updatePendingTransaction', (tx) => this._updatePendingTransaction(tx, entry));
  };

  /**
   * Stores the outcome of writes of one record that were sent together and failed. Merges them into one entry, because
   * the outcome applies to all of them. Skips entries that the user has canceled in the meantime.
   */
  keepUnsent = async (entries: readonly Entry[], outcome: SendingOutcome): Promise<void> => {
    await this.database.transaction('keepUnsent', async (tx) => {
      const [first, ...others] = await this.#readEntries(tx, entries);
      if (!first) return;
      joinWrites(first, others);
      Object.assign(first, outcome);
      await Promise.all([this._updatePendingTransaction(tx, first), this._remove(tx, others)]);
    });
  };

  /**
   * Stores a write as two. `split` gets the current content of the entry, which it can change. It removes some of the
   * changes, and returns them as a new write.
   */
  splitWrite = async (
    entry: PendingTransactionQDescrip,
    split: (current: PendingTransactionQDescrip) => PendingTransactionQDescrip | undefined,
  ): Promise<void> => {
    await this.database.transaction('splitWrite', async (tx) => {
      const [current] = await this.#readEntries(tx, [entry]);
      if (!current) return;
      const separated = split(current);
      await this._updatePendingTransaction(tx, current);
      if (separated) await this._addToPendingTransactionQ(tx, separated);
    });
  };

  /** Removes the entry, or with `ofObject` all queued writes of its record. */
  deleteFromPendingTransactionQ = async (
    { seqNo, objId }: PendingTransactionQDescrip,
    ofObject = false,
  ): Promise<void> => {
    await this.database.transaction('deleteFromPendingTransactionQ', (tx) =>
      ofObject ? this._removeOfObjects(tx, [objId]) : this._remove(tx, [{ seqNo }]),
    );
  };

  /** Retries a failed write. */
  retryPendingTransaction = async (seqNo: number): Promise<void> => {
    await this.database.execute('retryPendingTransaction', `${retrySql} AND seq_no = ?`, [seqNo]);
  };

  retryPendingTransactions = async (): Promise<void> => {
    await this.database.execute('retryPendingTransactions', retrySql);
  };

  async #readEntries(tx: SqlTransaction, entries: readonly Entry[]): Promise<readonly Entry[]> {
    const { rows } = await tx.execute(
      `SELECT * FROM pending_transaction_q WHERE transaction_status <> 'ignore_write'
        AND seq_no IN (SELECT value FROM json_each(?)) ORDER BY seq_no`,
      [seqNosOf(entries)],
    );
    return rows.map(toEntry);
  }

  async _getPendingTransactionQForObjects(tx: SqlTransaction, objectIds: readonly number[]): Promise<readonly Entry[]> {
    const { rows } = await tx.execute(
      'SELECT * FROM pending_transaction_q WHERE obj_id IN (SELECT value FROM json_each(?)) ORDER BY seq_no',
      [JSON.stringify(objectIds)],
    );
    return rows.map(toEntry);
  }

  async _addToPendingTransactionQ(tx: SqlTransaction, entry: PendingTransactionQDescrip): Promise<void> {
    entry.transactionStatus ||= 'pending';
    entry.timestamp = Date.now();
    const { insertId } = await tx.execute(
      ...insert('pending_transaction_q', {
        ...toColumns(entry, fixedColumns),
        ...toChangingColumns(entry),
        // Null for calls that refer to a record that isn't stored. Otherwise, all of these would seem to have the same
        // record.
        obj_id: entry.objId || null,
      }),
    );
    entry.seqNo = insertId;
  }

  /** Updates a queued write. Removes it if it has no changes left. */
  async _updatePendingTransaction(tx: SqlTransaction, entry: PendingTransactionQDescrip): Promise<void> {
    const isDelete = entry.type === Constants.OFFLINE_TRANSACTION_TYPE_DELETE;
    if (!isDelete && Object.keys(entry.modifiedPayload ?? {}).length === 0) return this._remove(tx, [entry]);
    const columns = toChangingColumns(entry);
    const assignments = Object.keys(columns).map((name) => `${name} = ?`);
    await tx.execute(`UPDATE pending_transaction_q SET ${assignments.join(', ')} WHERE seq_no = ?`, [
      ...Object.values(columns),
      entry.seqNo,
    ]);
  }

  async _remove(tx: SqlTransaction, entries: readonly Pick<Entry, 'seqNo'>[]): Promise<void> {
    const sql = 'DELETE FROM pending_transaction_q WHERE seq_no IN (SELECT value FROM json_each(?))';
    await tx.execute(sql, [seqNosOf(entries)]);
  }

  /**
   * Removes writes that the server has received. Keeps those that the user has canceled while they were being sent:
   * they are pending again, and restore the previous values.
   */
  async _removeReceived(tx: SqlTransaction, entries: readonly Entry[]): Promise<void> {
    const wereBeingSent = entries.every(({ transactionStatus }) => transactionStatus === 'in_progress');
    await tx.execute(
      `DELETE FROM pending_transaction_q WHERE seq_no IN (SELECT value FROM json_each(?)) AND transaction_status <> ?`,
      [seqNosOf(entries), wereBeingSent ? 'pending' : ''],
    );
  }

  /**
   * Adapts the record's other writes after the server has received some of them. Removes attributes from earlier writes
   * that would undo newer values. Lets later ones start from the server's record, so that discarding them restores it.
   */
  async _adaptOthers(tx: SqlTransaction, { objectId, record, entries, type }: AcceptedWrite): Promise<void> {
    const { payload } = record;
    const firstSeqNo = Math.min(...entries.map(({ seqNo }) => seqNo));
    for (const entry of await this._getPendingTransactionQForObjects(tx, [objectId])) {
      const changes = entry.getChanges();
      if (entry.type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE) continue;
      if (entry.seqNo < firstSeqNo) {
        if (changes) removeMatchingAttributesFromChanges(changes, combineChanges(entries));
      } else if (entry.delivery === 'not sent') {
        entry.base = addKnownValues(entry.base, record.savedValues, changes);
        if (type && changes) entry.base = renewFirstState(entry.base, payload ?? {}, type);
      }
      await this._updatePendingTransaction(tx, entry);
    }
  }

  /** Removes confirmed writes of a record after the record has been read again. */
  async _removeConfirmed(tx: SqlTransaction, objectId: number): Promise<void> {
    await tx.execute(`DELETE FROM pending_transaction_q WHERE obj_id = ? AND delivery = '${confirmed}'`, [objectId]);
  }

  /** Excludes writes from the queue until `_resumeOfObjects` is called. */
  async _suspend(tx: SqlTransaction, entries: readonly Entry[]): Promise<void> {
    // Stores in `delivery` which writes the server may have received, because the status no longer tells.
    const sql = `UPDATE pending_transaction_q SET transaction_status = 'ignore_write',
      delivery = iif(transaction_status = 'in_progress', '${possiblyReceived}', delivery)
      WHERE seq_no IN (SELECT value FROM json_each(?))`;
    await tx.execute(sql, [seqNosOf(entries)]);
  }

  async _resumeOfObjects(tx: SqlTransaction, objectIds: readonly number[]): Promise<void> {
    const sql = `UPDATE pending_transaction_q SET transaction_status = 'pending' WHERE transaction_status = 'ignore_write'
      AND type <> '${Constants.OFFLINE_TRANSACTION_TYPE_DELETE}' AND obj_id IN (SELECT value FROM json_each(?))`;
    await tx.execute(sql, [JSON.stringify(objectIds)]);
  }

  async _removeOfObjects(tx: SqlTransaction, objectIds: readonly number[]): Promise<void> {
    const sql = 'DELETE FROM pending_transaction_q WHERE obj_id IN (SELECT value FROM json_each(?))';
    await tx.execute(sql, [JSON.stringify(objectIds)]);
  }
}

function toEntry(row: SqlRow): PendingTransactionQDescrip {
  const columns = { seqNo: 'seq_no', objId: 'obj_id', ...fixedColumns, ...changingColumns };
  const entry = readFields(new PendingTransactionQDescrip(), row, columns);
  // Writes of earlier releases have no stored `delivery`.
  if (!row.delivery && entry.tryCount > 0) entry.delivery = possiblyReceived;
  entry.originalPayloadFromString(textOf(row.original_data));
  entry.modifiedPayloadFromString(textOf(row.modified_data));
  entry.conflictPayloadFromString(textOf(row.conflict_data));
  entry.baseFromString(textOf(row.base_data));
  entry.editableFields = JSON.parse(textOf(row.editable_fields) ?? 'null');
  return entry;
}
