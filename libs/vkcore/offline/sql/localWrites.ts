import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { type KnownStates, renewFirstState, toWrittenState, withoutDuplicates } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { getPrimaryKeyFromObjectId } from '../../util/keys.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { numberOf } from '../db/values.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { IndexTable } from './indexTable.ts';
import type { LocalKeys } from './localKeys.ts';
import type { TransactionQueue } from './queue.ts';
import { type CachedRecords, conditionOf } from './records.ts';
import { recreateItems } from './recreateItems.ts';
import { reviveWrite } from './reviveWrite.ts';

/**
 * Creates, changes and deletes records offline, by adding writes to the queue. Cached records keep the server's values,
 * and readers apply the queued changes to them. Only the index tables, which local queries use, contain the new values.
 */
export class LocalWrites {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly keys: LocalKeys,
    private readonly queue: TransactionQueue,
  ) {}

  /** Assigns a local key to the record, and stores it in the attribute `primaryKey`. */
  createObjectLocally = async (
    entry: PendingTransactionQDescrip,
    descriptor: ObjectDescrip,
    primaryKey: string,
    row: Row,
  ): Promise<string> => {
    const index = await IndexTable.of(descriptor.objectType);
    const changes = entry.modifiedPayload;
    descriptor.hasCanonical = 'y';
    entry.type ||= Constants.OFFLINE_TRANSACTION_TYPE_CREATE;
    await this.database.transaction('createObjectLocally', async (tx) => {
      await this.keys._addObjectLocally(tx, descriptor);
      const key = { change: Constants.CHANGES_CREATED, value: descriptor.primaryKey };
      entry.objId = descriptor.objectId;
      entry.primaryKey = descriptor.primaryKey;
      entry.modifiedPayload = {
        ...changes,
        ...(descriptor.objectType === 'contacts' && { PartyId: key }),
        [primaryKey]: key,
      };
      await this.queue._addToPendingTransactionQ(tx, entry);
      await this.records._writeIndex(tx, index, [descriptor]);
    });
    row.setPrimaryKeyValue(descriptor.primaryKey);
    return descriptor.primaryKey;
  };

  /** Finds the changed record by the entry's object id, or by type and key of the descriptor if it has none. */
  updateObjectLocally = async (
    entry: PendingTransactionQDescrip,
    descriptor: ObjectDescrip,
    row: Row,
  ): Promise<void> => {
    const index = await IndexTable.of(descriptor.objectType);
    entry.type ||= Constants.OFFLINE_TRANSACTION_TYPE_UPDATE;
    if (entry.objId > 0) descriptor.objectId = entry.objId;
    await this.database.transaction('updateObjectLocally', async (tx) => {
      const cached = await this.records._getObject(tx, descriptor);
      if (cached.objectId === 0) {
        throw new VKCoreError(VKCoreErrorCode.NOT_FOUND, 'The changed record is not on the device');
      }
      entry.objId = cached.objectId;
      entry.primaryKey = cached.primaryKey;
      await this.#queueUpdate(tx, entry, cached, row.getDefinition().typeDefinition);
      await Promise.all([
        descriptor.transientData && writeTransientData(tx, descriptor),
        this.records._updateObjectAccess(tx, [cached.objectId]),
        this.records._writeIndex(tx, index, [cached]),
      ]);
    });
  };

  /** Finds the record by type and key if the descriptor has no object id. */
  updateTransientDataForObject = async (descriptor: ObjectDescrip): Promise<void> => {
    await this.database.transaction('updateTransientDataForObject', (tx) => writeTransientData(tx, descriptor));
  };

  /** With `ignore`, only hides the record, and never sends the deletion. `entry` becomes the queued write. */
  deleteObjectLocally = async (
    { objectType, primaryKey }: ObjectDescrip,
    ignore: boolean,
    typeName: string,
    etag: string | null,
    entry = new PendingTransactionQDescrip(),
  ): Promise<void> => {
    await this.database.transaction('deleteObjectLocally', async (tx) => {
      const sql = 'SELECT obj_id FROM object WHERE obj_type = ? AND pri_key = ?';
      const { rows } = await tx.execute(sql, [objectType, primaryKey]);
      const objectId = numberOf(rows[0]?.obj_id);
      if (objectId === undefined) return;
      const queuedEntries = await this.queue._getPendingTransactionQForObjects(tx, [objectId]);
      const unansweredCreate = queuedEntries.find(isUnansweredCreate);
      const otherEntries = queuedEntries.filter((each) => each !== unansweredCreate);
      // The server has never received the record.
      if (!unansweredCreate && primaryKey === getPrimaryKeyFromObjectId(objectId)) {
        await this.queue._removeOfObjects(tx, [objectId]);
        return this.records._deleteObject(tx, { objectType, primaryKey });
      }
      // Even if the create has failed, the server must be searched for the record.
      if (unansweredCreate && unansweredCreate.transactionStatus !== Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS) {
        unansweredCreate.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
        await this.queue._updatePendingTransaction(tx, unansweredCreate);
      }
      // The other writes are restored if the user cancels the deletion.
      await this.queue._suspend(tx, otherEntries);
      Object.assign(entry, {
        type: Constants.OFFLINE_TRANSACTION_TYPE_DELETE,
        objId: objectId,
        objectType,
        primaryKey,
        originalEtag: etag,
        typeName,
        modifiedPayload: unansweredCreate ? { isUndo: true } : null,
        ...(ignore && { transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE }),
      });
      await Promise.all([
        tx.execute("UPDATE object SET is_deleted = 'y' WHERE obj_id = ?", [objectId]),
        this.queue._addToPendingTransactionQ(tx, entry),
      ]);
    });
  };

  async #queueUpdate(
    tx: SqlTransaction,
    entry: PendingTransactionQDescrip,
    { objectId, payload }: ObjectDescrip,
    type: TypeDefinition,
  ): Promise<void> {
    if (entry.getChanges()) {
      const queuedEntries = await this.queue._getPendingTransactionQForObjects(tx, [objectId]);
      // Discarding the write must restore what the server had before it, and not what it had before earlier saves.
      if (queuedEntries.length === 0) entry.base = renewFirstState(entry.base, payload ?? {}, type);
      // The user may have opened the row before these writes were queued on another screen. They must not count as
      // conflicts.
      const writtenStates = queuedEntries.map((each) => toWrittenState(each.getChanges() ?? {}, type));
      entry.base = withoutDuplicates([
        ...entry.base,
        ...pickChangedAttributes(writtenStates, entry.getChanges() ?? {}),
      ]);
      await recreateItems(tx, this.keys, entry, queuedEntries);
      const revivedEntries = reviveWrite(queuedEntries, entry, payload, type);
      await Promise.all(revivedEntries.map((each) => this.queue._updatePendingTransaction(tx, each)));
      if (revivedEntries.length > 0 || Object.keys(entry.getChanges() ?? {}).length === 0) return;
    }
    await this.queue._addToPendingTransactionQ(tx, entry);
  }
}

const pickChangedAttributes = (states: KnownStates, changes: ChangeTree): KnownStates =>
  states.map((state) => Object.fromEntries(Object.entries(state).filter(([name]) => name in changes)));

/** Whether the server may have created the record. Sending the create again determines it. */
const isUnansweredCreate = (entry: PendingTransactionQDescrip) =>
  entry.type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE && entry.mayBeReceived;

async function writeTransientData(tx: SqlTransaction, descriptor: ObjectDescrip): Promise<void> {
  const [condition, params] = conditionOf(descriptor);
  const sql = `UPDATE object AS o SET transient_data = ? WHERE ${condition}`;
  await tx.execute(sql, [descriptor.transientAsString(), ...params]);
}
