import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { RecordDeletedError } from '../remote/writes/presence.ts';
import { DeletionConflictError } from '../updaters/conflictError.ts';
import { findAliasQueue } from './aliasCopies.ts';
import { deleteRowFromCache, ensureCached, findSyncedRow, toReference } from './cachedRecords.ts';
import { logDeletion } from './logRecord.ts';
import { OtherTabs } from './otherTabs.ts';
import { confirmOverwrite } from './overwritePrompt.ts';
import { usesQueue } from './queueUse.ts';
import { findReferrers, readKnownRecords } from './relatedRecords.ts';
import { removeReferences } from './removedReferences.ts';
import { sendWrite } from './serverWrites.ts';
import { enqueue, leftInQueue, sendQueued } from './writeAhead.ts';

/**
 * Deletes a record on the server, or queues the deletion. Succeeds if the record no longer exists. If another user has
 * changed the record, and the company's policy leaves the decision to this user, asks before deleting it.
 */
export async function deleteRow(row: Row): Promise<true> {
  try {
    return await deleteUnlessChanged(row);
  } catch (error) {
    if (!(error instanceof DeletionConflictError) || !(await confirmOverwrite(error))) throw error;
    // The user has confirmed the deletion of the record as it is now.
    return deleteRow(error.server);
  }
}

const deleteUnlessChanged = (openedRow: Row): Promise<true> =>
  logged<true>('deleteRow: Exception: ', async () => {
    const start = Date.now();
    const row = await findSyncedRow(openedRow);
    const mustWait = await usesQueue([row]);
    if (mustWait || isLocalPrimaryKey(row.getPrimaryKeyValue())) {
      await storeDeletion(row);
      QueueAnnouncer.getInstance().announce();
      return true;
    }
    const deletion = new PendingTransactionQDescrip();
    const entries = (await isOfflineWriteEnabled()) ? await enqueue(deletion, () => storeDeletion(row, deletion)) : [];
    const record = [row._getResourceName(), row.getPrimaryKeyValue()] as const;
    // The user is back in a list that may be searched again before the server has deleted the record.
    DeletedRecords.current.add(...record);
    const outcome = await sendQueued({
      entries,
      send: async (signal) => {
        await sendWrite(() => new RemoteDataProvider(signal).deleteObject(row)).catch(acceptDeleted);
        return [row];
      },
      storeOutcome: async () => {
        OtherTabs.current.report('deleted', row);
        const manager = await PersistenceManager.getInstance();
        await Promise.all(entries.map((entry) => manager.finishDelete(entry)));
        await deleteRowFromCache(row);
        DeletedRecords.current.addUnlessKept(row._getResourceName(), row);
      },
    }).catch((error: unknown) => {
      DeletedRecords.current.remove(...record);
      throw error;
    });
    if (outcome === leftInQueue) return true;
    await logDeletion(row, start);
    return true;
  });

/** Accepts that another user has already deleted the record. */
async function acceptDeleted(error: unknown): Promise<true> {
  if (error instanceof RecordDeletedError && (await isOfflineReadEnabled())) return true;
  throw error;
}

async function storeDeletion(row: Row, entry = new PendingTransactionQDescrip()): Promise<void> {
  const { objectType, primaryKey } = toReference(row);
  if (!isLocalPrimaryKey(primaryKey) && !new RemoteDataProvider().findSelfLink(row)) {
    throw new VKCoreError(VKCoreErrorCode.NO_LINK_TO_OBJECT, 'No self link');
  }
  const manager = await PersistenceManager.getInstance();
  // The database can only delete records that it has.
  await ensureCached(row);
  const reference = Object.assign(toReference(row), await findAliasQueue(manager, objectType, primaryKey));
  entry.base = [...row.snapshots, ...(await readKnownRecords(row, await findReferrers(row)))];
  const queue = isLocalPrimaryKey(primaryKey) ? await manager.getPendingTransactionQ() : [];
  await manager.deleteObjectLocally(reference, false, row.getDefinition().id, row.getBaseEtag(), entry);
  const ownWrites = queue.filter((each) => each.primaryKey === primaryKey);
  // If the deletion isn't queued, the server never gets the new record.
  if (entry.type !== Constants.OFFLINE_TRANSACTION_TYPE_DELETE) await removeReferences(ownWrites, queue, manager);
}
