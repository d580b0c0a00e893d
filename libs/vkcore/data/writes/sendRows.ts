import { Constants } from '../../constants/index.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { isOfflineReadEnabled, isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { getItemChanges, isEditOfNewItem } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { findEditableFields } from '../remote/writes/editableFields.ts';
import { addRowToCache, findSyncedRow, publishSyncedRow, toCacheArguments } from './cachedRecords.ts';
import { getItemKeys, renewKeys, replaceLocalKeys, storeItemKeys } from './localKeys.ts';
import { logWrite } from './logRecord.ts';
import { OtherTabs } from './otherTabs.ts';
import { sendOrAskToOverwrite } from './overwritePrompt.ts';
import { createWriteEntry, markSaved, storeEntry } from './queueRow.ts';
import { createGroupNumber, queueRows, type RowWrite } from './queueRows.ts';
import { saveRecord, saveTogether } from './saveRecord.ts';
import { UnsureWriteError } from './serverLookup.ts';
import { isUnanswered } from './serverWrites.ts';
import { dequeue, enqueue, keepConfirmed, leftInQueue, sendQueued, storeSaved } from './writeAhead.ts';

/**
 * Called with the record's key when the device has stored a record that is being saved. From then on, other records can
 * refer to it by this key. Undefined if the device can't store the record. If the listener returns a promise, the
 * record is only sent when it resolves.
 */
export type StoredListener = (key: string | undefined) => unknown;

interface SavedRows {
  readonly rows: readonly Row[];
  /** True if the rows are pending in the queue instead. */
  readonly areQueued: boolean;
}

/**
 * Saves the rows on the server, several of them together, and returns them as the server has them afterwards. If the
 * answer is lost, the rows stay in the queue, provided that the company allows offline writes. `onStored` is called
 * before the server answers, as soon as the rows would survive the end of the app (if the device can store them).
 */
export async function sendRows(
  writes: readonly RowWrite[],
  start: number,
  onStored?: StoredListener,
): Promise<SavedRows> {
  const readyWrites = await findServerRows(writes);
  if (!readyWrites) return queueInstead(writes);
  // Read before the save, which changes the rows.
  const types = readyWrites.map(({ row }) =>
    row.isNewRow() ? Constants.OFFLINE_TRANSACTION_TYPE_CREATE : Constants.OFFLINE_TRANSACTION_TYPE_UPDATE,
  );
  const log = (rows: readonly Row[], error?: unknown) =>
    Promise.all(
      readyWrites.map(({ row, changes }, index) =>
        logWrite({ row: rows[index] ?? row, type: types[index] ?? '', clientEdits: changes, start, error }),
      ),
    );
  const entries = (await isOfflineWriteEnabled()) ? await enqueueRows(readyWrites) : [];
  await onStored?.(entries[0]?.primaryKey);
  try {
    const saved = await sendAndStore(readyWrites, entries);
    if (saved === leftInQueue) {
      for (const [index, { row }] of readyWrites.entries()) {
        if (row.isNewRow()) row.setPrimaryKeyValue(entries[index]?.primaryKey);
        markSaved(row);
      }
      return { rows: readyWrites.map(({ row }) => row), areQueued: true };
    }
    for (const { row } of readyWrites) row.isUnanswered = false;
    // From now on, the user knows the server's record.
    for (const row of saved) {
      row.base = [];
      row.editableFields = {};
      row.createSnapshot(true);
    }
    await log(saved);
    return { rows: saved, areQueued: false };
  } catch (error) {
    // After an `UnsureWriteError`, the user sees the error, and decides by pressing "Save" again.
    if (isUnanswered(error) || error instanceof UnsureWriteError) {
      for (const { row } of readyWrites) {
        row.isUnanswered = isUnanswered(error);
        row.base = [...row.base, copyValues(row.currentValues)];
      }
    }
    if (isUnanswered(error) && (await isOfflineWriteEnabled())) return queueInstead(readyWrites);
    VKCoreLogger.getLogger().error('commitRows: Exception: ', error);
    await log([], error);
    throw error;
  }
}

async function queueInstead(writes: readonly RowWrite[]): Promise<SavedRows> {
  await queueRows(writes);
  return { rows: writes.map(({ row }) => row), areQueued: true };
}

/** Sends the rows, and stores them on the device as the server has them then. */
async function sendAndStore(writes: readonly RowWrite[], entries: readonly PendingTransactionQDescrip[]) {
  let isAwaited = true;
  const sendReady = async (signal?: AbortSignal) => {
    throwIfOffline();
    return entries.length > 0 ? sendCopies(writes, () => isAwaited, signal) : send(writes, signal);
  };
  try {
    return await sendQueued({
      entries,
      send: (signal) => {
        const [first, ...others] = writes;
        return first && others.length + entries.length === 0
          ? sendOrAskToOverwrite(first.row, () => sendReady(signal))
          : sendReady(signal);
      },
      storeOutcome: (rows) =>
        Promise.all(rows.map((row, index) => storeSavedRow(row, writes[index]?.row, entries[index]))),
    });
  } finally {
    isAwaited = false;
  }
}

/**
 * Replaces local keys with the server's. Undefined when the writes refer to a record that the server doesn't know yet.
 */
async function findServerRows(writes: readonly RowWrite[]): Promise<readonly RowWrite[] | undefined> {
  if (!(await isOfflineReadEnabled())) return writes;
  const manager = await PersistenceManager.getInstance();
  const readyWrites: RowWrite[] = [];
  for (const { row: originalRow, changes: allChanges } of writes) {
    const row = await findSyncedRow(originalRow);
    const key = row.getPrimaryKeyValue();
    const { changes, mustWait } = await replaceLocalKeys(allChanges, row.getDefinition().typeDefinition, key, manager);
    // The queue knows whether the items are still to be created.
    if (mustWait || getItemChanges(changes).some(isEditOfNewItem) || (!row.isNewRow() && isLocalPrimaryKey(key)))
      return undefined;
    if (row === originalRow) await renewKeys(row, [row.currentValues, row.getSnapshot() ?? {}], manager);
    else {
      // The user may not have seen the current values on the device, so conflicts are detected with those of the
      // original row.
      row.setSnapshots([]);
      row.editableFields = findEditableFields(originalRow, allChanges);
      // Copies, since the original row still uses the local keys of its items.
      row.base = originalRow.getKnownStates(allChanges).map(copyValues);
      await renewKeys(row, row.base, manager);
      row.baseEtag = originalRow.getBaseEtag();
      row.applyChanges(changes);
    }
    readyWrites.push({ row, changes });
  }
  return readyWrites;
}

function throwIfOffline(): void {
  if (isInDemoMode()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE_IN_DEMOMODE, '');
  if (isOffline()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, '');
}

/**
 * Sends copies of the rows, and updates the rows only while the answer is awaited. The request continues after a
 * timeout, and a late answer must not overwrite what the user has typed since.
 */
async function sendCopies(
  writes: readonly RowWrite[],
  isAwaited: () => boolean,
  signal?: AbortSignal,
): Promise<readonly Row[]> {
  const originals = new Map(writes.map(({ row }) => [row.copy(), row]));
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
  const wereSent = writes.some(({ row }) => row.isUnanswered);
  if (writes.length > 1 && !wereSent) return saveTogether(writes, signal);
  const saved: Row[] = [];
  const attempts = wereSent ? 'unanswered' : 'none';
  for (const { row, changes } of writes) saved.push(await saveRecord(row, changes, attempts, signal));
  return saved;
}

/** Returns one entry for each write, or none if the device can't store all of them. */
async function enqueueRows(writes: readonly RowWrite[]): Promise<readonly PendingTransactionQDescrip[]> {
  const groupNumber = createGroupNumber(writes);
  const entries: PendingTransactionQDescrip[] = [];
  for (const { row, changes } of writes) {
    // Storing an entry changes its row, but the original must still be sent as it is.
    const copy = row.copy();
    const entry = Object.assign(createWriteEntry(row, changes), { groupNumber });
    const stored = await enqueue(entry, () => storeEntry(copy, entry));
    if (stored.length === 0) return dequeue(entries);
    entries.push(...stored);
  }
  return entries;
}

/** Must not fail: the record is saved, and an error would make the user save it again. */
async function storeSavedRow(
  saved: Row,
  row: Row | undefined,
  entry: PendingTransactionQDescrip | undefined,
): Promise<void> {
  const wasNew = row?.isNewRow() === true;
  if (row && wasNew) {
    // A form that stays open continues with the saved record.
    row.setIsNewRow(false);
    row.setPrimaryKeyValue(saved.getPrimaryKeyValue());
    row.put('links', saved.get('links'));
  } else {
    VKCoreLogger.getLogger().info('direct updateObject succeeded');
  }
  OtherTabs.current.report(wasNew ? 'created' : 'saved', saved);
  try {
    const manager = await PersistenceManager.getInstance();
    if (entry && wasNew) {
      await storeSaved(manager, saved, [entry]);
      // Lists that were read in the meantime contain the record under its local key.
      return publishSyncedRow(saved, entry.primaryKey);
    }
    if (entry && saved.isUnread) return await keepConfirmed([entry], saved, entry.getChanges() ?? {});
    // In one step. Otherwise, if the app ended in between, it would show the record as it was before the save.
    if (entry) return await manager.finishUpdate(entry, ...toCacheArguments(saved), getItemKeys(saved));
    await Promise.all([addRowToCache(saved), storeItemKeys(saved)]);
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to store a saved record on the device: ', error);
  }
}
