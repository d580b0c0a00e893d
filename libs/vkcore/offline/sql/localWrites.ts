import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import { type KnownStates, toWrittenState, withoutDuplicates } from '../../model/knownStates.ts';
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
import { reviveWrite } from './reviveWrite.ts';

/**
 * What the user creates, changes and deletes while writes go into the queue. The values of a cached record stay as the
 * server sent them, and readers lay the queued changes over them. Only local queries find the record by its new values.
 */
export class LocalWrites {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly keys: LocalKeys,
    private readonly queue: TransactionQueue,
  ) {}

  /** Gives the record its local key, under the attribute `primaryKey`. */
  async createObjectLocally(
    entry: PendingTransactionQDescrip,
    descriptor: ObjectDescrip,
    primaryKey: string,
    row: Row,
  ): Promise<string> {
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
  }

  /** The object id of the entry, or else type and key of the descriptor, say which record was changed. */
  async updateObjectLocally(entry: PendingTransactionQDescrip, descriptor: ObjectDescrip, row: Row): Promise<void> {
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
  }

  /** Without an object id, type and key say which record is meant. */
  async updateTransientDataForObject(descriptor: ObjectDescrip): Promise<void> {
    await this.database.transaction('updateTransientDataForObject', (tx) => writeTransientData(tx, descriptor));
  }

  /** With `ignore`, the record is only hidden, and its deletion never sent. `entry` becomes the one in the queue. */
  async deleteObjectLocally(
    { objectType, primaryKey }: ObjectDescrip,
    ignore: boolean,
    typeName: string,
    etag: string | null,
    entry = new PendingTransactionQDescrip(),
  ): Promise<void> {
    await this.database.transaction('deleteObjectLocally', async (tx) => {
      const sql = 'SELECT obj_id FROM object WHERE obj_type = ? AND pri_key = ?';
      const { rows } = await tx.execute(sql, [objectType, primaryKey]);
      const objectId = numberOf(rows[0]?.obj_id);
      if (objectId === undefined) return;
      const waiting = await this.queue._getPendingTransactionQForObjects(tx, [objectId]);
      const unanswered = waiting.find(isUnansweredCreate);
      const others = waiting.filter((each) => each !== unanswered);
      // The server has never seen it.
      if (!unanswered && primaryKey === getPrimaryKeyFromObjectId(objectId)) {
        await this.queue._removeOfObjects(tx, [objectId]);
        return this.records._deleteObject(tx, { objectType, primaryKey });
      }
      // Even if the create has failed, the server must be searched for the record.
      if (unanswered && unanswered.transactionStatus !== Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS) {
        unanswered.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
        await this.queue._updatePendingTransaction(tx, unanswered);
      }
      // Edits are restored if the user cancels the deletion.
      await Promise.all([
        this.queue._remove(tx, seqNosOf(others.filter((each) => !each.getChanges()))),
        this.queue._suspend(tx, seqNosOf(others.filter((each) => each.getChanges()))),
      ]);
      Object.assign(entry, {
        type: Constants.OFFLINE_TRANSACTION_TYPE_DELETE,
        objId: objectId,
        objectType,
        primaryKey,
        originalEtag: etag,
        typeName,
        ...(ignore && { transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_IGNORE_WRITE }),
      });
      await Promise.all([
        tx.execute("UPDATE object SET is_deleted = 'y', is_favourite = coalesce(?, is_favourite) WHERE obj_id = ?", [
          findMarkBefore(waiting),
          objectId,
        ]),
        this.queue._addToPendingTransactionQ(tx, entry),
      ]);
    });
  }

  async #queueUpdate(
    tx: SqlTransaction,
    entry: PendingTransactionQDescrip,
    { objectId, payload }: ObjectDescrip,
    type: TypeDefinition,
  ): Promise<void> {
    const changes = entry.getChanges();
    if (changes) {
      const waiting = await this.queue._getPendingTransactionQForObjects(tx, [objectId]);
      // The row may have been opened before these were made on another screen.
      const written = waiting.map((each) => toWrittenState(each.getChanges() ?? {}, type));
      entry.base = withoutDuplicates([...entry.base, ...pickWritten(written, changes)]);
      const revived = reviveWrite(waiting, entry, payload);
      await Promise.all(revived.map((each) => this.queue._updatePendingTransaction(tx, each)));
      if (revived.length > 0 || Object.keys(changes).length === 0) return;
    }
    await this.queue._addToPendingTransactionQ(tx, entry);
  }
}

const seqNosOf = (entries: readonly PendingTransactionQDescrip[]) => entries.map(({ seqNo }) => seqNo);

const pickWritten = (states: KnownStates, changes: ChangeTree): KnownStates =>
  states.map((state) => Object.fromEntries(Object.entries(state).filter(([name]) => name in changes)));

/** Whether the server may have created the record. Sending the create again determines it. */
const isUnansweredCreate = (entry: PendingTransactionQDescrip) =>
  entry.type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE && entry.mayBeReceived;

/** Whether the record was a favourite before its waiting marks, which go as well. Null when there are none. */
function findMarkBefore(waiting: readonly PendingTransactionQDescrip[]): 'y' | 'n' | null {
  const first = waiting.find(({ type }) => type === Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD);
  const mark = getFavoriteFieldValueFromPayload(first?.modifiedPayload ?? {}, 'favoriteValue');
  return mark ? (mark === 'y' ? 'n' : 'y') : null;
}

async function writeTransientData(tx: SqlTransaction, descriptor: ObjectDescrip): Promise<void> {
  const [condition, params] = conditionOf(descriptor);
  const sql = `UPDATE object AS o SET transient_data = ? WHERE ${condition}`;
  await tx.execute(sql, [descriptor.transientAsString(), ...params]);
}
