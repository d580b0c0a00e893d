import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { getTypeAliases } from '../../definition/resourceNames.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { getPrimaryKeyFromObjectId } from '../../util/keys.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { StoredOutcomes } from '../storedOutcomes.ts';
import { IndexTable } from './indexTable.ts';
import type { LocalKeys } from './localKeys.ts';
import { objectColumns, toObjectDescrip } from './objects.ts';
import type { TransactionQueue } from './queue.ts';
import type { CachedRecords } from './records.ts';
import { recreateItems } from './recreateItems.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = Constants;

export interface AcceptedWrite {
  /** The server's version of the record. */
  readonly record: ObjectDescrip;
  readonly objectId: number;
  readonly entries: readonly PendingTransactionQDescrip[];
  /** The server's keys by local key. */
  readonly keys: ReadonlyMap<string, string>;
  readonly type: TypeDefinition | undefined;
}

/** Removes writes from the queue after the server has accepted them, or when the user cancels them. */
export class SettledWrites {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly keys: LocalKeys,
    private readonly queue: TransactionQueue,
  ) {}

  /**
   * Removes creates and updates of one record from the queue after the server has accepted them. `record` is the
   * server's version, with the object id and the server's key. `itemKeys` maps local keys of child items to the
   * server's. `type` identifies these items while they are merged.
   */
  finishSave = async (
    record: ObjectDescrip,
    entries: readonly PendingTransactionQDescrip[],
    itemKeys: ReadonlyMap<string, string> = new Map(),
    type?: TypeDefinition,
  ): Promise<void> => {
    const { objectId, primaryKey } = record;
    const isCreated = entries.some(({ type }) => type === create);
    const keys = new Map([
      ...itemKeys,
      ...(isCreated ? [[getPrimaryKeyFromObjectId(objectId), primaryKey] as const] : []),
    ]);
    await this.#finish('finishSave', { record, objectId, entries, keys, type }, async (tx, index) => {
      await tx.execute('UPDATE pending_transaction_q SET pri_key = ? WHERE obj_id = ?', [primaryKey, objectId]);
      await this.records._updateObject(tx, record, index);
    });
  };

  /**
   * Removes an update from the queue that the server has accepted while the user was waiting. `record` is the server's
   * version. `merge` has the same meaning as in `addObject`, `keys` as `itemKeys` in `finishSave`.
   */
  finishUpdate = (
    entry: PendingTransactionQDescrip,
    record: ObjectDescrip,
    merge: boolean,
    type: TypeDefinition | undefined,
    keys: ReadonlyMap<string, string>,
  ): Promise<void> => {
    const write = { record, objectId: entry.objId, entries: [entry], keys, type };
    return this.#finish('finishUpdate', write, async (tx, index) => {
      await this.records._addObjects(tx, [record], { merge, type });
      // Also necessary if the record was already stored: the index contains the user's values, and the server may have
      // changed them.
      await this.#restoreIndex(tx, index, [record.objectId]);
    });
  };

  /** Removes accepted writes from the queue, and stores what the server has returned, all in one step. */
  async #finish(
    operation: string,
    accepted: AcceptedWrite,
    store: (tx: SqlTransaction, index: IndexTable) => Promise<void>,
  ): Promise<void> {
    const { record, objectId, entries, keys, type } = accepted;
    const [index, ...copies] = await Promise.all(
      [record.objectType, ...getTypeAliases(record.objectType)].map((name) => IndexTable.of(name)),
    );
    const storing = this.database.transaction(operation, async (tx) => {
      await Promise.all([
        this.queue._removeReceived(tx, entries),
        this.queue._removeConfirmed(tx, objectId),
        ...[...keys].map((pair) => this.keys._addToLocalKeyMap(tx, ...pair)),
      ]);
      await this.queue._adaptOthers(tx, accepted);
      await this.#updateCopies(tx, record, copies, type);
      if (index) await store(tx, index);
    });
    await StoredOutcomes.current.track(storing);
  }

  /** Removes the entry's record, which the server no longer has, and all of its queued writes. */
  finishDelete = async (entry: PendingTransactionQDescrip): Promise<void> => {
    const storing = this.database.transaction('finishDelete', async (tx) => {
      await Promise.all([this.queue._removeOfObjects(tx, [entry.objId]), this.records._deleteObject(tx, entry)]);
    });
    await StoredOutcomes.current.track(storing);
  };

  /** Cancels writes: removes created records, shows deleted ones again, and restores changed ones. */
  deleteItemsFromPendingTransactionQ = async (entries: readonly PendingTransactionQDescrip[] = []): Promise<void> => {
    if (entries.length === 0) return;
    const types = [...new Set(entries.map(({ objectType }) => objectType))];
    const indexes = await Promise.all(types.map((type) => IndexTable.of(type)));
    await this.database.transaction('deleteItemsFromPendingTransactionQ', async (tx) => {
      const cancelled = new Set(entries.map(({ seqNo }) => seqNo));
      const queuedEntries = await this.queue._getPendingTransactionQForObjects(tx, objectIdsOf(entries));
      const remainingEntries = queuedEntries.filter(({ seqNo }) => !cancelled.has(seqNo));
      const created = entries.filter(({ type }) => type === create);
      const deleted = entries.filter(({ type }) => type === deletion);
      for (const [index, entry] of remainingEntries.entries()) {
        const earlier = remainingEntries.slice(0, index).filter(({ objId }) => objId === entry.objId);
        const isChanged = await recreateItems(tx, this.keys, entry, earlier);
        if (isChanged) await this.queue._updatePendingTransaction(tx, entry);
      }
      await Promise.all([
        ...created.map((entry) => this.records._deleteObject(tx, entry)),
        // Also removes later changes of the created records, except records that the server has received in the
        // meantime.
        tx.execute(
          `DELETE FROM pending_transaction_q WHERE obj_id IN (SELECT value FROM json_each(?))
            AND obj_id NOT IN (SELECT obj_id FROM object)`,
          [JSON.stringify(objectIdsOf(created))],
        ),
        this.queue._remove(tx, entries),
        this.queue._resumeOfObjects(tx, objectIdsOf(deleted)),
        tx.execute('UPDATE object SET is_deleted = NULL WHERE obj_id IN (SELECT value FROM json_each(?))', [
          JSON.stringify(objectIdsOf(deleted)),
        ]),
      ]);
      await Promise.all(indexes.map((index) => this.#restoreIndex(tx, index, objectIdsOf(entries))));
    });
  };

  /**
   * Updates copies of the record that the device stores under other types. Must be in the same transaction: if the app
   * ended in between, users would see their own older value in the copy, and overwriting it would cause a conflict.
   */
  async #updateCopies(
    tx: SqlTransaction,
    { primaryKey, payload }: ObjectDescrip,
    copies: readonly IndexTable[],
    type: TypeDefinition | undefined,
  ): Promise<void> {
    const { rows } = await tx.execute(
      'SELECT obj_type FROM object WHERE pri_key = ? AND obj_type IN (SELECT value FROM json_each(?))',
      [primaryKey, JSON.stringify(copies.map(({ resource }) => resource))],
    );
    const storedTypes = new Set(rows.map(({ obj_type }) => obj_type));
    for (const index of copies.filter(({ resource }) => storedTypes.has(resource))) {
      const values = { objectType: index.resource, primaryKey, payload: { ...payload } };
      await this.records._addObjects(tx, [Object.assign(new ObjectDescrip(), values)], { merge: true, type, index });
    }
  }

  async #restoreIndex(tx: SqlTransaction, index: IndexTable, objectIds: readonly number[]): Promise<void> {
    const { rows } = await tx.execute(
      `SELECT ${objectColumns} FROM object o WHERE o.obj_type = ? AND o.obj_id IN (SELECT value FROM json_each(?))`,
      [index.resource, JSON.stringify(objectIds)],
    );
    await this.records._writeIndex(tx, index, rows.map(toObjectDescrip));
  }
}

const objectIdsOf = (entries: readonly PendingTransactionQDescrip[]) => entries.map(({ objId }) => objId);
