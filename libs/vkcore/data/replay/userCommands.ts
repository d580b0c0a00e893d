import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { logged } from '../../log/attempts.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { TransactionLogRecord } from '../../offline/descriptors/transactionLogRecord.ts';
import { findWithDependents } from '../../offline/overlay/dependentWrites.ts';
import { findEntryShape } from '../../offline/overlay/entryRows.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { clearTempAttachmentsAfterPTQDelete } from '../attachments/temporaryFiles.ts';
import { findUnchanged } from '../manager/forgetDeleted.ts';
import { acceptConflict, removeConflicts } from '../updaters/acceptConflict.ts';
import { removeReferences } from '../writes/removedReferences.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { cancelMarks } from './cancelledMarks.ts';
import { goneStatus } from './failedWrites.ts';
import { findShape, readRecord } from './recordRows.ts';
import { undoWrite } from './undoWrite.ts';
import { canBeSent, type Entry, isSave, wasSent } from './waitingWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_UPDATE: update } = Constants;

/** State of a write after the user has decided about its conflicts. */
const solved = { transactionStatus: 'pending', conflictPayload: null, exception: '', refusedStatus: null } as const;

/** Sends a write again that the server has rejected. After a conflict, it overwrites the other user's values. */
export function retryWrite(seqNo: number): Promise<void> {
  return runCommand('retryPTQEntry', async (manager) => {
    const entry = await manager.getPendingTransactionQFromSeqNo(seqNo);
    if (entry.transactionStatus !== 'conflict') return manager.retryPendingTransaction(seqNo);
    const { row } = await readRecord(manager, entry);
    const accepted = acceptConflict({ ...Object(entry.conflictPayload?.values) }, row.getDefinition().typeDefinition);
    // Canceling an update restores the first values. Deletions are compared with the last ones.
    const base = entry.type === update ? [accepted, ...entry.base] : [...entry.base, accepted];
    await manager.updatePendingTransaction(Object.assign(entry, solved, { base }));
  });
}

/** Removes the conflicting values from a write, and sends the rest. If nothing is left, removes the write. */
export function discardConflicts(seqNo: number): Promise<void> {
  return runCommand('discardConflicts', async (manager) => {
    const entry = await manager.getPendingTransactionQFromSeqNo(seqNo);
    if (entry.transactionStatus !== 'conflict') return;
    const serverValues = { ...Object(entry.conflictPayload?.values) };
    const changes = entry.getChanges() ?? {};
    const discarded = Object.fromEntries(Object.entries(changes).filter(([name]) => name in serverValues));
    const record = toLogRecord(entry, discarded);
    const dependentNames = [entry.conflictPayload?.dependentNames].flat();
    const remaining = removeConflicts(changes, serverValues, (await findShape(entry)).typeDefinition);
    const modifiedPayload = Object.fromEntries(
      Object.entries(remaining).filter(([name]) => !dependentNames.includes(name)),
    );
    await manager.updatePendingTransaction(Object.assign(entry, solved, { modifiedPayload }));
    await PendingTransactionProcessor.getInstance().addToTransactionLog(record);
  });
}

/**
 * Whether users have decided to leave a write on the server, if it's there. If the server can't tell whether it has a
 * change, they were asked to look in their CRM. The same holds for new records that the server has refused, or that
 * another user has changed.
 */
const staysOnServer = (write: Entry) =>
  write.type === create
    ? !canBeSent(write)
    : write.transactionStatus === 'failed' && write.delivery === 'possibly received';

const mustBeUndone = (write: Entry) =>
  isSave(write) && (write.delivery === 'confirmed' || (wasSent(write) && !staysOnServer(write)));

/** Cancels writes, and others that make no sense without them. Cancels all of them or none. */
export function cancelWrites(seqNos: readonly number[]): Promise<void> {
  return runCommand('deletePTQEntry', async (manager) => {
    const queue = await manager.getPendingTransactionQ();
    const entries = queue.filter(({ seqNo }) => seqNos.includes(seqNo));
    const provider = await MetadataProvider.getInstance();
    const withDependents = findWithDependents(entries, queue, provider);
    const marks = cancelMarks(queue, withDependents);
    const cancelled = [...withDependents, ...marks.obsolete];
    // If the company has removed the type, nothing can be undone on the server.
    const shapes = await Promise.all(cancelled.map((each) => findEntryShape(provider, each)));
    const undone = cancelled.filter((each, index) => mustBeUndone(each) && shapes[index]);
    const removed = cancelled.filter((each) => !undone.includes(each));
    await manager.deleteItemsFromPendingTransactionQ(removed);
    // Includes writes that are also being canceled, as if the user canceled one after another.
    const remaining = queue.filter((each) => isSave(each) && !removed.includes(each));
    for (const each of undone) {
      if (each.type === create) await undoCreation(each, manager);
      else await undoUpdate(each, remaining, manager);
    }
    for (const { entry, mark } of marks.remaining) {
      await manager.setUserFavoriteValue(entry.objectType, entry.primaryKey, mark);
    }
    await removeDeletedRecords(cancelled, manager);
    await removeReferences(cancelled, queue, manager);
    for (const each of cancelled) await clearTempAttachmentsAfterPTQDelete(each);
    const processor = PendingTransactionProcessor.getInstance();
    await Promise.all(entries.map((entry) => processor.addToTransactionLog(toLogRecord(entry))));
  });
}

/** Deletes a new record that the server may have received. */
async function undoCreation(entry: Entry, manager: PersistenceManager): Promise<void> {
  const { objectType, primaryKey, typeName, originalEtag } = entry;
  const { typeDefinition } = await findShape(entry);
  const base = [...entry.base, toWrittenState(entry.getChanges() ?? {}, typeDefinition)];
  const record = Object.assign(new ObjectDescrip(), { objectType, primaryKey });
  const deletion = Object.assign(new PendingTransactionQDescrip(), { base });
  await manager.deleteObjectLocally(record, false, typeName, originalEtag, deletion);
}

/** Restores the previous values of a record whose changes the server may have received. */
async function undoUpdate(entry: Entry, remaining: readonly Entry[], manager: PersistenceManager): Promise<void> {
  const { typeDefinition } = await findShape(entry);
  const others = remaining.filter((other) => other.objId === entry.objId && other !== entry);
  const before = JSON.stringify(entry.modifiedPayload);
  const changedWrites = undoWrite(entry, typeDefinition, others);
  for (const changed of changedWrites) await manager.updatePendingTransaction(changed);
  // Changed writes that come before this one are sent again, so the queue must not take over their answers.
  for (const sent of [...changedWrites, entry]) {
    if (sent.seqNo <= entry.seqNo) RunningWrites.current.ignoreAnswer(sent);
  }
  // Removes the write if the server has refused to restore the previous values, so that it doesn't return forever.
  const isRefusedUndo = entry.transactionStatus === 'failed' && JSON.stringify(entry.modifiedPayload) === before;
  if (isRefusedUndo) entry.modifiedPayload = null;
  await manager.updatePendingTransaction(Object.assign(entry, { transactionStatus: 'pending', exception: '' }));
}

/**
 * Removes records from the device that another user has deleted. Until then, users may still need their own changes.
 */
async function removeDeletedRecords(cancelled: readonly Entry[], manager: PersistenceManager): Promise<void> {
  const records = cancelled.filter(({ refusedStatus }) => refusedStatus === goneStatus);
  for (const { objectType, primaryKey } of await findUnchanged(records, manager)) {
    await manager.deleteObject({ objectType, primaryKey });
    DeletedRecords.current.add(objectType, primaryKey);
  }
}

const runCommand = (name: string, work: (manager: PersistenceManager) => Promise<void>): Promise<void> =>
  logged(`PendingTransactionProcessor ${name} ERROR: `, async () => {
    await work(await PersistenceManager.getInstance());
    QueueAnnouncer.getInstance().announce();
  });

function toLogRecord(entry: Entry, clientEdits = entry.modifiedPayload): TransactionLogRecord {
  const { objectType, primaryKey, type, exception } = entry;
  return Object.assign(new TransactionLogRecord(), {
    objectType,
    primaryKey,
    transactionType: type,
    clientEdits,
    transactionResolution: Constants.SYNCLOG_RESULT_CANCELLED,
    exception,
  });
}
