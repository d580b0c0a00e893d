import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { refuseWithoutServer } from '../../data/remote/serverGuard.ts';
import { refusePage } from '../../data/remote/writes/writtenRecord.ts';
import { addRowToCache, findSyncedRow, toReference } from '../../data/writes/cachedRecords.ts';
import { toSentPayload } from '../../data/writes/callKeys.ts';
import { createEntry } from '../../data/writes/queueEntry.ts';
import { usesQueue } from '../../data/writes/queueUse.ts';
import { sendWrite } from '../../data/writes/serverWrites.ts';
import { enqueue, releaseToQueue, sendQueued } from '../../data/writes/writeAhead.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import type { Row } from '../../model/row.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';

/** A user's mark on a record, as it waits in the queue. */
type FavoriteMark = {
  readonly objectType: string;
  readonly objectId: unknown;
  readonly favoriteValue: 'y' | 'n';
};

/** Keeps the mark with the record on the device, which may have to keep the record first. */
export async function markOrUnmarkFavorite(shown: Row, isFavorite: boolean): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  const row = await findSyncedRow(shown);
  const reference = toReference(row);
  const { objectType, primaryKey } = reference;
  const isKept = (await manager.getObjectIdForPrimaryKey(objectType, primaryKey)) !== null;
  if (!isKept) await addRowToCache(row, row.getSnapshot());
  await manager.setUserFavoriteValue(objectType, primaryKey, isFavorite);
  // The mark stands without it. The database has logged the failure.
  await manager.updateObjectAccess(reference).catch(() => {});
}

/** Sets the mark on the server, or takes it away. Either may be repeated. */
export async function setFavoriteRemote(
  { objectType, objectId, favoriteValue }: Readonly<Record<string, unknown>>,
  signal?: AbortSignal,
) {
  refuseWithoutServer('setFavorite');
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  handler.signal = signal;
  const record = [getRealTypeOfResource(String(objectType)), String(objectId)].map(encodeURIComponent).join('/');
  const method = favoriteValue === 'y' ? 'PUT' : 'DELETE';
  const headers = await handler.getRequestHeaders();
  const url = `${handler.getMobileRestApiUrl()}/favorites/${record}`;
  const { data } = await restChecked(() => handler.doFetch(url, method, undefined, headers))();
  refusePage(data);
}

/** A mark that the server does not have yet, and what the queue has of it. */
export interface QueuedMark {
  readonly mark: FavoriteMark;
  readonly entries: readonly PendingTransactionQDescrip[];
}

/** Makes sure that the server will get the mark, whatever becomes of the app. */
export async function queueMark(shown: Row, isFavorite: boolean): Promise<QueuedMark> {
  const row = await findSyncedRow(shown);
  const mark: FavoriteMark = {
    objectType: row._getResourceName(),
    objectId: row.getPrimaryKeyValue(),
    favoriteValue: isFavorite ? 'y' : 'n',
  };
  if (!(await isOfflineWriteEnabled())) return { mark, entries: [] };
  const manager = await PersistenceManager.getInstance();
  const type = Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD;
  const entry = await createEntry(row, { type, payload: mark });
  return { mark, entries: await enqueue(entry, () => manager.addToPendingTransactionQExclusiveLy(entry)) };
}

/** Tells the server of the mark, now or when it can be reached and the writes before it are done. */
export async function sendMark({ mark, entries }: QueuedMark): Promise<void> {
  if (await usesQueue()) {
    if (entries.length === 0) throw new Error('The device could not keep the mark until the server can have it');
    return releaseToQueue(entries);
  }
  if (isInDemoMode()) return;
  const sent = await withRecordsOr<RecordValues>(mark, (manager) => toSentPayload(manager, mark));
  await sendQueued({
    entries,
    send: (signal) => sendWrite(() => setFavoriteRemote(sent, signal)),
    keep: async () => {
      const manager = await PersistenceManager.getInstance();
      await Promise.all(entries.map((entry) => manager.deleteFromPendingTransactionQ(entry)));
    },
  });
}
