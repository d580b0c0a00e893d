import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { ServerFavorites } from '../../data/remote/serverFavorites.ts';
import { requireServer } from '../../data/remote/serverGuard.ts';
import { rejectWebPage } from '../../data/remote/writes/writtenRecord.ts';
import { ensureCached, findSyncedRow, toReference } from '../../data/writes/cachedRecords.ts';
import { toSentPayload } from '../../data/writes/callKeys.ts';
import { OtherTabs } from '../../data/writes/otherTabs.ts';
import { createEntry, storeCall } from '../../data/writes/queueEntry.ts';
import { usesQueue } from '../../data/writes/queueUse.ts';
import { sendWrite } from '../../data/writes/serverWrites.ts';
import { enqueue, releaseToQueue, sendQueued } from '../../data/writes/writeAhead.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import type { Row } from '../../model/row.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';

/** Content of a queued write that marks a record as a favorite, or removes the mark. */
type FavoriteMark = {
  readonly objectType: string;
  readonly objectId: unknown;
  readonly favoriteValue: 'y' | 'n';
};

/** Stores the mark on the device. Stores the record first if the device doesn't have it. */
export async function markOrUnmarkFavorite(shown: Row, isFavorite: boolean): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  const row = await findSyncedRow(shown);
  const reference = toReference(row);
  const { objectType, primaryKey } = reference;
  ServerFavorites.getInstance().handleChanged(objectType, primaryKey);
  await ensureCached(row);
  await manager.setUserFavoriteValue(objectType, primaryKey, isFavorite);
  // Ignore a failure: the mark is stored without it, and the database has logged the error.
  await manager.updateObjectAccess(reference).catch(() => {});
}

/** Sets or removes the mark on the server. Safe to repeat. */
export async function setFavoriteRemote(
  { objectType, objectId, favoriteValue }: Readonly<Record<string, unknown>>,
  signal?: AbortSignal,
) {
  requireServer('setFavorite');
  const handler = await getRequestHandler(signal);
  const record = [getRealTypeOfResource(String(objectType)), String(objectId)].map(encodeURIComponent).join('/');
  const method = favoriteValue === 'y' ? 'PUT' : 'DELETE';
  const headers = await handler.getRequestHeaders();
  const url = `${handler.getMobileRestApiUrl()}/favorites/${record}`;
  const { data } = await restChecked(() => handler.doFetch(url, method, undefined, headers))();
  rejectWebPage(data);
  ServerFavorites.getInstance().handleChanged(String(objectType), objectId);
}

/** A mark that the server doesn't have yet, and its entries in the queue. */
export interface QueuedMark {
  readonly mark: FavoriteMark;
  readonly entries: readonly PendingTransactionQDescrip[];
}

/** Queues the mark before it is sent, so that it isn't lost if the app is closed. */
export async function queueMark(shown: Row, isFavorite: boolean): Promise<QueuedMark> {
  const row = await findSyncedRow(shown);
  const mark: FavoriteMark = {
    objectType: row._getResourceName(),
    objectId: row.getPrimaryKeyValue(),
    favoriteValue: isFavorite ? 'y' : 'n',
  };
  if (!(await isOfflineWriteEnabled())) return { mark, entries: [] };
  const entry = createEntry(row, mark, Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD);
  return { mark, entries: await enqueue(entry, () => storeCall(row, entry)) };
}

/** Sends the mark to the server: now, or as soon as the server is reachable and earlier writes are done. */
export async function sendMark(row: Row, { mark, entries }: QueuedMark): Promise<void> {
  if (await usesQueue([row])) {
    if (entries.length === 0) throw new Error('The favorite could not be queued on the device');
    return releaseToQueue(entries);
  }
  if (isInDemoMode()) return;
  const payload = await withRecordsOr<RecordValues>(mark, (manager) => toSentPayload(manager, mark));
  await sendQueued({
    entries,
    send: async (signal) => {
      await sendWrite(() => setFavoriteRemote(payload, signal));
      return [row];
    },
    storeOutcome: async () => {
      OtherTabs.current.report('marked', row);
      const manager = await PersistenceManager.getInstance();
      await Promise.all(entries.map((entry) => manager.deleteFromPendingTransactionQ(entry)));
    },
  });
}
