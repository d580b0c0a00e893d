import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { getTypeAliases } from '../../definition/resourceNames.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { getPrimaryKeyFromObjectId } from '../../util/keys.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { NewRecords } from '../newRecords.ts';
import { handOnItems } from './handOnItems.ts';
import { IndexTable } from './indexTable.ts';
import type { LocalKeys } from './localKeys.ts';
import { objectColumns, toObjectDescrip } from './objects.ts';
import type { TransactionQueue } from './queue.ts';
import type { CachedRecords } from './records.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = Constants;

/** How writes leave the queue: the server took them, or the user cancelled them. */
export class SettledWrites {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly keys: LocalKeys,
    private readonly queue: TransactionQueue,
  ) {}

  /**
   * The server took these creates and updates of one record, and has it now as the descriptor says, which has the object
   * id and the server's key. `itemKeys` are the keys that child items got, by their local ones. `type` tells the items
   * apart.
   */
  async finishSave(
    record: ObjectDescrip,
    entries: readonly PendingTransactionQDescrip[],
    itemKeys: ReadonlyMap<string, string> = new Map(),
    type?: TypeDefinition,
  ): Promise<void> {
    const { objectId, objectType, primaryKey } = record;
    const [index, copies] = await Promise.all([IndexTable.of(objectType), findCopies(objectType)]);
    const isCreated = entries.some(({ type }) => type === create);
    const remoteKeys = [
      ...itemKeys,
      ...(isCreated ? [[getPrimaryKeyFromObjectId(objectId), primaryKey] as const] : []),
    ];
    await this.database.transaction('finishSave', async (tx) => {
      await Promise.all([
        this.queue._remove(tx, seqNosOf(entries)),
        this.queue._removeConfirmed(tx, objectId),
        ...remoteKeys.map((pair) => this.keys._addToLocalKeyMap(tx, ...pair)),
        tx.execute('UPDATE pending_transaction_q SET pri_key = ? WHERE obj_id = ?', [primaryKey, objectId]),
      ]);
      await this.queue._removeOutdated(tx, objectId, entries);
      await this.#renewCopies(tx, record, copies, type);
      await this.records._updateObject(tx, record, index);
    });
    if (isCreated) NewRecords.current.invalidate();
  }

  /**
   * The server took an update that the user waited for, and has the record now as the descriptor says. Options and keys are
   * those of `addObject` and `finishSave`.
   */
  async finishUpdate(
    entry: PendingTransactionQDescrip,
    record: ObjectDescrip,
    merge: boolean,
    type: TypeDefinition | undefined,
    itemKeys: ReadonlyMap<string, string>,
  ): Promise<void> {
    const [index, copies] = await Promise.all([IndexTable.of(record.objectType), findCopies(record.objectType)]);
    await this.database.transaction('finishUpdate', async (tx) => {
      await Promise.all([
        this.queue._remove(tx, [entry.seqNo]),
        this.queue._removeConfirmed(tx, entry.objId),
        ...[...itemKeys].map((pair) => this.keys._addToLocalKeyMap(tx, ...pair)),
      ]);
      await this.queue._removeOutdated(tx, entry.objId, [entry]);
      await this.#renewCopies(tx, record, copies, type);
      await this.records._addObjects(tx, [record], { merge, type });
      // Also when the record was here already: it was found by what the user wrote, and the server may have made more of it.
      await this.#restoreIndex(tx, index, [record.objectId]);
    });
  }

  /** The server no longer has the entry's record. */
  async finishDelete(entry: PendingTransactionQDescrip): Promise<void> {
    await this.database.transaction('finishDelete', async (tx) => {
      await Promise.all([
        this.queue._remove(tx, [entry.seqNo]),
        this.queue._removeOfObjects(tx, [entry.objId]),
        ...[entry.objectType, ...getTypeAliases(entry.objectType)].map((objectType) =>
          this.records._deleteObject(tx, { objectType, primaryKey: entry.primaryKey }),
        ),
      ]);
    });
  }

  /** Cancels writes: what was created goes, what was deleted shows again, and what was changed is as before. */
  async deleteItemsFromPendingTransactionQ(entries: readonly PendingTransactionQDescrip[] = []): Promise<void> {
    if (entries.length === 0) return;
    const types = [...new Set(entries.map(({ objectType }) => objectType))];
    const indexes = await Promise.all(types.map((type) => IndexTable.of(type)));
    await this.database.transaction('deleteItemsFromPendingTransactionQ', async (tx) => {
      const cancelled = new Set(seqNosOf(entries));
      const waiting = await this.queue._getPendingTransactionQForObjects(tx, objectIdsOf(entries));
      const left = waiting.filter(({ seqNo }) => !cancelled.has(seqNo));
      const created = entries.filter(({ type }) => type === create);
      const deleted = entries.filter(({ type }) => type === deletion);
      await Promise.all([
        ...handOnItems(entries, left).map((entry) => this.queue._updatePendingTransaction(tx, entry)),
        ...created.map((entry) => this.records._deleteObject(tx, entry)),
        // With later changes of records that now never were. One may have reached the server meanwhile.
        tx.execute(
          `DELETE FROM pending_transaction_q WHERE obj_id IN (SELECT value FROM json_each(?))
            AND obj_id NOT IN (SELECT obj_id FROM object)`,
          [JSON.stringify(objectIdsOf(created))],
        ),
        this.queue._remove(tx, seqNosOf(entries)),
        this.queue._resumeOfObjects(tx, objectIdsOf(deleted)),
        tx.execute('UPDATE object SET is_deleted = NULL WHERE obj_id IN (SELECT value FROM json_each(?))', [
          JSON.stringify(objectIdsOf(deleted)),
        ]),
      ]);
      await Promise.all(indexes.map((index) => this.#restoreIndex(tx, index, objectIdsOf(entries))));
    });
  }

  /**
   * Brings what the device keeps of the record under other names up to its state. In the same transaction: a copy that an
   * app left behind when it ended would show users their own older value, and what they write over it would be a conflict.
   */
  async #renewCopies(
    tx: SqlTransaction,
    { primaryKey, payload }: ObjectDescrip,
    copies: readonly IndexTable[],
    type: TypeDefinition | undefined,
  ): Promise<void> {
    const { rows } = await tx.execute(
      'SELECT obj_type FROM object WHERE pri_key = ? AND obj_type IN (SELECT value FROM json_each(?))',
      [primaryKey, JSON.stringify(copies.map(({ resource }) => resource))],
    );
    const kept = new Set(rows.map(({ obj_type }) => obj_type));
    for (const index of copies.filter(({ resource }) => kept.has(resource))) {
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

/** Where the device may keep records of this type under other names. */
const findCopies = (objectType: string) => Promise.all(getTypeAliases(objectType).map((name) => IndexTable.of(name)));

const seqNosOf = (entries: readonly PendingTransactionQDescrip[]) => entries.map(({ seqNo }) => seqNo);
const objectIdsOf = (entries: readonly PendingTransactionQDescrip[]) => entries.map(({ objId }) => objId);
