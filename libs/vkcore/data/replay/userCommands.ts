import { Constants } from '../../constants/index.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { doesPayloadContainFavoriteAndLocalKey } from '../../model/favorites.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { TransactionLogRecord } from '../../offline/descriptors/transactionLogRecord.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { changesContainLocalKey } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { clearTempAttachmentsAfterPTQDelete } from '../attachments/temporaryFiles.ts';
import { acceptConflict } from '../updaters/acceptConflict.ts';
import { cancelMarks } from './cancelledMarks.ts';
import { findShape, readRecord } from './recordRows.ts';
import { undoWrite } from './undoWrite.ts';
import { type Entry, isSave, wasSent } from './waitingWrites.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: suggestion,
  OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
} = Constants;

/** Lets a write that the server rejected be sent once more, and one that met somebody else's values go over them. */
export function retryWrite(seqNo: number): Promise<void> {
  return command('retryPTQEntry', async (manager) => {
    const entry = await manager.getPendingTransactionQFromSeqNo(seqNo);
    if (entry.transactionStatus !== conflict) return manager.retryPendingTransaction(seqNo);
    const { row } = await readRecord(manager, entry);
    const accepted = acceptConflict({ ...Object(entry.conflictPayload?.values) }, row.getDefinition().typeDefinition);
    const renewed = {
      base: [...entry.base, accepted],
      transactionStatus: pending,
      conflictPayload: null,
      exception: '',
      refusedStatus: null,
    };
    await manager.updatePendingTransaction(Object.assign(entry, renewed));
  });
}

/** Takes writes back, and with them those that make no sense without them. All or none. */
export function cancelWrites(seqNos: readonly number[]): Promise<void> {
  return command('deletePTQEntry', async (manager) => {
    const wanted = new Set(seqNos);
    const waiting = await manager.getPendingTransactionQ();
    const entries = waiting.filter(({ seqNo }) => wanted.has(seqNo));
    const given = findCancelled(entries, waiting);
    const marks = cancelMarks(waiting, given);
    const cancelled = [...given, ...marks.vain];
    // The server has answered to a conflict: it doesn't have the write.
    const mayBeThere = (each: Entry) => wasSent(each) || each.delivery === 'confirmed';
    const unanswered = cancelled.filter(
      (each) => isSave(each) && mayBeThere(each) && each.transactionStatus !== conflict,
    );
    await manager.deleteItemsFromPendingTransactionQ(cancelled.filter((each) => !unanswered.includes(each)));
    for (const each of unanswered) {
      const { objectType, primaryKey, typeName, originalEtag } = each;
      const { typeDefinition } = await findShape(each);
      if (each.type === create) {
        const record = Object.assign(new ObjectDescrip(), { objectType, primaryKey });
        const base = [...each.base, toWrittenState(each.getChanges() ?? {}, typeDefinition)];
        const deletion = Object.assign(new PendingTransactionQDescrip(), { base });
        await manager.deleteObjectLocally(record, false, typeName, originalEtag, deletion);
      } else {
        undoWrite(each, typeDefinition);
        await manager.updatePendingTransaction(Object.assign(each, { transactionStatus: pending, exception: '' }));
      }
    }
    for (const { entry, mark } of marks.left) {
      await manager.setUserFavoriteValue(entry.objectType, entry.primaryKey, mark);
    }
    for (const each of cancelled) await clearTempAttachmentsAfterPTQDelete(each);
    const processor = PendingTransactionProcessor.getInstance();
    await Promise.all(entries.map((entry) => processor.addToTransactionLog(toLogRecord(entry))));
  });
}

async function command(name: string, work: (manager: PersistenceManager) => Promise<void>): Promise<void> {
  try {
    await work(await PersistenceManager.getInstance());
    QueueAnnouncer.getInstance().announce();
  } catch (error) {
    VKCoreLogger.getLogger().error(`PendingTransactionProcessor ${name} ERROR: `, error);
    throw error;
  }
}

/** The entries, what names records that they were to create, and the texts that were to be analysed for their records. */
function findCancelled(entries: readonly Entry[], waiting: readonly Entry[]): ReadonlySet<Entry> {
  const cancelled = new Set(entries);
  // It grows while it is gone through.
  for (const { type, objectType, primaryKey } of cancelled) {
    const isNew = type === create && isLocalPrimaryKey(primaryKey);
    for (const other of waiting) {
      if (cancelled.has(other)) continue;
      const isText = other.type === suggestion && other.objectType === objectType && other.primaryKey === primaryKey;
      if (isText || (isNew && names(other, primaryKey))) cancelled.add(other);
    }
  }
  return cancelled;
}

function names(entry: Entry, localKey: string): boolean {
  const changes = entry.getChanges();
  return Boolean(
    (changes && changesContainLocalKey(changes, localKey)) ||
      doesPayloadContainFavoriteAndLocalKey(entry.modifiedPayload ?? {}, localKey),
  );
}

function toLogRecord({ objectType, primaryKey, type, modifiedPayload, exception }: Entry): TransactionLogRecord {
  return Object.assign(new TransactionLogRecord(), {
    objectType,
    primaryKey,
    transactionType: type,
    clientEdits: modifiedPayload,
    transactionResolution: Constants.SYNCLOG_RESULT_CANCELLED,
    exception,
  });
}
