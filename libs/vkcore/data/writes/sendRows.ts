import { Constants } from '../../constants/index.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { isOfflineReadEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { refreshAliasCopies } from './aliasCopies.ts';
import { addRowToCache, findSyncedRow, publishSyncedRow, toCacheArguments } from './cachedRecords.ts';
import { getItemKeys, rememberItemKeys, renewItemKeys, replaceLocalKeys } from './localKeys.ts';
import { createLogRecord } from './logRecord.ts';
import { sendOrAskToOverwrite } from './overwritePrompt.ts';
import { createWriteEntry, storeEntry } from './queueRow.ts';
import { nextGroupNumber, queueRows, type RowWrite } from './queueRows.ts';
import { saveRecord, saveTogether } from './saveRecord.ts';
import { UnsureWriteError } from './sentBefore.ts';
import { isUnanswered } from './serverWrites.ts';
import { dequeue, enqueue, keepConfirmed, leftInQueue, sendQueued } from './writeAhead.ts';

/** Rows of which nobody knows whether the server has them. Saving them again must not double them. */
class UnansweredRows {
  readonly rows = new WeakSet<Row>();
}

/**
 * Called when the device has a record which is being saved, with its key: others can name it by that from then on.
 * Undefined where the device can't keep it. A promise that it gives is waited for before the server gets the record.
 */
export type KeptListener = (key: string | undefined) => unknown;

interface SavedRows {
  readonly rows: readonly Row[];
  /** They wait in the queue after all. */
  readonly areQueued: boolean;
}

/**
 * Saves the rows on the server, several together, and returns them as it has them then. Where writes may wait, those do
 * whose answer was lost: the queue finds out. `onKept` is called when the end of the app can no longer undo them, as far as
 * that is possible, while the server still has to answer.
 */
export async function sendRows(writes: readonly RowWrite[], start: number, onKept?: KeptListener): Promise<SavedRows> {
  const ready = await findServerRows(writes);
  if (!ready) {
    await queueRows(writes);
    return { rows: writes.map(({ row }) => row), areQueued: true };
  }
  const types = ready.map(({ row }) =>
    row.isNewRow() ? Constants.OFFLINE_TRANSACTION_TYPE_CREATE : Constants.OFFLINE_TRANSACTION_TYPE_UPDATE,
  );
  const log = (rows: readonly Row[], error?: unknown) =>
    Promise.all(
      ready.map(({ row, changes }, place) => {
        const write = { row: rows[place] ?? row, type: types[place] ?? '', clientEdits: changes, start, error };
        return PendingTransactionProcessor.getInstance().addToTransactionLog(createLogRecord(write));
      }),
    );
  const entries = (await isOfflineWriteEnabled()) ? await enqueueRows(ready) : [];
  await onKept?.(entries[0]?.primaryKey);
  let isAwaited = true;
  try {
    const saved = await sendQueued({
      entries,
      send: (signal) => {
        const [first, ...others] = ready;
        const sendReady = async () => {
          refuseWithoutServer();
          return entries.length > 0 ? sendCopies(ready, () => isAwaited, signal) : send(ready, signal);
        };
        return first && others.length + entries.length === 0 ? sendOrAskToOverwrite(first.row, sendReady) : sendReady();
      },
      keep: (rows) => Promise.all(rows.map((row, place) => keep(row, ready[place]?.row, entries[place]))),
    }).finally(() => {
      isAwaited = false;
    });
    if (saved === leftInQueue) {
      for (const [place, { row }] of ready.entries()) markSavedOffline(row, entries[place]);
      return { rows: ready.map(({ row }) => row), areQueued: true };
    }
    forgetAttempts(ready);
    // From now on, the user knows the server's record.
    for (const row of saved) {
      row.base = [];
      row.createSnapshot(true);
    }
    await log(saved);
    return { rows: saved, areQueued: false };
  } catch (error) {
    // The user has been told, and decides by pressing "Save" again.
    if (error instanceof UnsureWriteError) forgetAttempts(ready);
    if (isUnanswered(error)) {
      // Also before they are queued, since a full device may refuse them.
      for (const { row } of ready) Runtime.current.get(UnansweredRows).rows.add(row);
      if (await isOfflineWriteEnabled()) {
        await queueRows(ready, true);
        return { rows: ready.map(({ row }) => row), areQueued: true };
      }
    }
    VKCoreLogger.getLogger().error('commitRows: Exception: ', error);
    await log([], error);
    throw error;
  }
}

function forgetAttempts(writes: readonly RowWrite[]): void {
  for (const { row } of writes) Runtime.current.get(UnansweredRows).rows.delete(row);
}

/** With the keys that the server has given. Undefined while it does not know a record that they are about. */
async function findServerRows(writes: readonly RowWrite[]): Promise<readonly RowWrite[] | undefined> {
  if (!(await isOfflineReadEnabled())) return writes;
  const manager = await PersistenceManager.getInstance();
  const ready: RowWrite[] = [];
  for (const { row: given, changes: all } of writes) {
    const row = await findSyncedRow(given);
    const key = row.getPrimaryKeyValue();
    const { changes, mustWait } = await replaceLocalKeys(all, row.getDefinition().typeDefinition, key, manager);
    if (mustWait || (!row.isNewRow() && isLocalPrimaryKey(key))) return undefined;
    if (row === given) await renewItemKeys(row, [row.getCurrentValues(), row.getSnapshot() ?? {}], manager);
    else {
      // The user may not have seen the current values on the device.
      row.setSnapshots([]);
      row.base = given.getKnownStates(changes);
      row.baseEtag = given.getBaseEtag();
      row.applyChanges(changes);
    }
    ready.push({ row, changes });
  }
  return ready;
}

function refuseWithoutServer(): void {
  if (isInDemoMode()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE_IN_DEMOMODE, '');
  if (DeviceInfoProvider.getInstance().isOffline()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, '');
}

/**
 * Sends copies of the rows, and updates the rows only while the answer is awaited. The request continues after a timeout,
 * and a late answer must not overwrite what the user has typed since.
 */
async function sendCopies(
  writes: readonly RowWrite[],
  isAwaited: () => boolean,
  signal?: AbortSignal,
): Promise<readonly Row[]> {
  const { rows: unanswered } = Runtime.current.get(UnansweredRows);
  const originals = new Map(writes.map(({ row }) => [row.copy(), row]));
  for (const [copy, row] of originals) if (unanswered.has(row)) unanswered.add(copy);
  const copies = [...originals.keys()].map((row, index) => ({ row, changes: writes[index]?.changes ?? {} }));
  try {
    const saved = await send(copies, signal);
    return isAwaited() ? saved.map((row) => originals.get(row) ?? row) : saved;
  } finally {
    // Even a failed save may have received keys and conflicts from the server.
    for (const [copy, row] of isAwaited() ? originals : []) {
      Object.assign(row, copy, { currentValues: Object.assign(row.currentValues, copy.currentValues) });
    }
  }
}

async function send(writes: readonly RowWrite[], signal?: AbortSignal): Promise<readonly Row[]> {
  const { rows: unanswered } = Runtime.current.get(UnansweredRows);
  const wereSent = writes.some(({ row }) => unanswered.has(row));
  if (writes.length > 1 && !wereSent) {
    const [rows, changes] = [writes.map(({ row }) => row), writes.map((write) => write.changes)];
    return saveTogether(rows, changes, signal);
  }
  const saved: Row[] = [];
  const attempts = wereSent ? 'unanswered' : 'none';
  for (const { row, changes } of writes) saved.push(await saveRecord(row, changes, attempts, signal));
  return saved;
}

/** One entry for each write, or none. */
async function enqueueRows(writes: readonly RowWrite[]): Promise<readonly PendingTransactionQDescrip[]> {
  const groupNumber = nextGroupNumber(writes);
  const entries: PendingTransactionQDescrip[] = [];
  for (const { row, changes } of writes) {
    // The row itself is still to be sent as it is.
    const copy = Object.assign(new Row(row.getDefinition(), copyValues(row.getCurrentValues()), row.isNewRow()), {
      snapshots: [...row.snapshots],
      baseEtag: row.baseEtag,
      base: row.base,
    });
    const entry = Object.assign(createWriteEntry(row, changes), { groupNumber });
    const laid = await enqueue(entry, () => storeEntry(copy, entry));
    if (laid.length === 0) return dequeue(entries);
    entries.push(...laid);
  }
  return entries;
}

/** The row of a write that waits now counts as saved. */
function markSavedOffline(row: Row, entry: PendingTransactionQDescrip | undefined): void {
  if (row.isNewRow() && entry) row.setPrimaryKeyValue(entry.primaryKey);
  row.setIsNewRow(false);
  row.createSnapshot();
}

/** The save is done, so nothing here may fail it: the user would save again. */
async function keep(saved: Row, row: Row | undefined, entry: PendingTransactionQDescrip | undefined): Promise<void> {
  const wasNew = row?.isNewRow() === true;
  if (row && wasNew) {
    // A form that stays open goes on with the same record.
    row.setIsNewRow(false);
    row.setPrimaryKeyValue(saved.getPrimaryKeyValue());
    row.put('links', saved.get('links'));
  } else {
    VKCoreLogger.getLogger().info('direct updateObject succeeded');
  }
  try {
    const manager = await PersistenceManager.getInstance();
    if (entry && wasNew) return await keepCreated(saved, entry);
    if (entry && saved.isUnread) return await keepConfirmed([entry], saved, entry.getChanges() ?? {});
    // In one step: an app that ends in between would show the record as it was before the save.
    if (entry) return await manager.finishUpdate(entry, ...toCacheArguments(saved), getItemKeys(saved));
    await Promise.all([addRowToCache(saved), rememberItemKeys(saved)]);
    if (await isOfflineReadEnabled()) await refreshAliasCopies(manager, saved._getResourceName(), saved);
  } catch (error) {
    VKCoreLogger.getLogger().error('A saved record could not be kept on the device: ', error);
  }
}

/** The record takes the place of the one that has lain on the device since it was sent. */
async function keepCreated(saved: Row, entry: PendingTransactionQDescrip): Promise<void> {
  const record = Object.assign(new ObjectDescrip(), {
    objectId: entry.objId,
    objectType: entry.objectType,
    primaryKey: String(saved.getPrimaryKeyValue()),
    payload: saved.getCurrentValues(),
    etag: saved.getEtag(),
    hasCanonical: 'y',
  });
  await (await PersistenceManager.getInstance()).finishSave(
    record,
    [entry],
    getItemKeys(saved),
    saved.getDefinition().typeDefinition,
  );
  // A list that was read meanwhile has it under its local key.
  publishSyncedRow(saved, entry.primaryKey);
}
