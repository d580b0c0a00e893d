import { Constants } from '../../constants/index.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { addKnownValues, findNewValues } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { RecordDeletedError, withRecord } from '../remote/writes/presence.ts';
import { createRemovedError } from '../remote/writes/recordLinks.ts';
import { DeletionConflictError } from '../updaters/conflictError.ts';
import { RemoteDataUpdaterFactory } from '../updaters/remoteDataUpdaterFactory.ts';
import { expectAssumptions } from '../writes/callAssumptions.ts';
import { findKeys, toSentPayload } from '../writes/callKeys.ts';
import { callMethod } from '../writes/callMethod.ts';
import { readDetails, refreshAfterMethod } from '../writes/createdByMethod.ts';
import { renewKeys } from '../writes/localKeys.ts';
import { logDeletion } from '../writes/logRecord.ts';
import { getRecordStates } from '../writes/relatedRecords.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { UnsureWriteError } from '../writes/serverLookup.ts';
import { isUnanswered, sendWrite, wasNotProcessed } from '../writes/serverWrites.ts';
import { sendSuggestionText } from '../writes/suggestions.ts';
import { storeFailedWrites } from './failedWrites.ts';
import { isMethodDone, isMethodOffered, markFavorite } from './hooks.ts';
import { expectUndisputed, findNewerReferences } from './newerReferences.ts';
import { readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { canBeSent, type Entry, isUnsure, wasSent } from './waitingWrites.ts';

/** Sends a write. Returns whether other writes can be sent now. */
export type Send = (replay: Replay, entry: Entry) => Promise<boolean>;

export const sendDeletion: Send = (replay, first) =>
  sendAlone(replay, first, async (entry) => {
    const start = Date.now();
    const { row: storedRow } = await readRecord(replay.manager, entry);
    // The user knows other new records by their local keys.
    const states = getRecordStates(entry.base).map(async (state) => (await findKeys(replay.manager, state)).payload);
    storedRow.setSnapshots(await Promise.all(states));
    // Users who take back a new record don't expect that others already work with it.
    const keepsOthersChanges = entry.modifiedPayload?.isUndo === true;
    const deleteOnServer = async (signal?: AbortSignal) => {
      const provider = new RemoteDataProvider(signal);
      const updater = await RemoteDataUpdaterFactory.getInstance(storedRow, {}, provider);
      // Users who repeat the deletion have been asked.
      const mustAsk = updater.id === 'RemoteUpdateConflictResolver' && !keepsOthersChanges && !entry.conflictPayload;
      const names = mustAsk ? await findNewerReferences(replay.manager, storedRow, entry) : [];
      if (names.length > 0)
        throw new DeletionConflictError(await provider.refetchObject(storedRow), {}, undefined, names);
      return provider.deleteObject(storedRow, keepsOthersChanges);
    };
    const row = await sendOrAwait(storedRow, entry, deleteOnServer).catch(async (error: unknown) => {
      // The user is told about the conflict. If they try again, they mean the record as it is now.
      if (error instanceof DeletionConflictError) {
        entry.originalEtag = error.server.getEtag();
        entry.base = [...entry.base, error.server.currentValues];
        await replay.manager.updatePendingTransaction(entry);
      }
      throw error;
    });
    await logDeletion(row, start);
    // Also needed if the company's policy has kept the server's record.
    await replay.manager.finishDelete(entry);
    DeletedRecords.current.addUnlessKept(entry.objectType, row);
  });

export const sendCustomMethod: Send = (replay, first) =>
  sendAlone(replay, first, async (entry) => {
    const { row, cached } = await readRecord(replay.manager, entry);
    const { method, parameters } = await toSentPayload(replay.manager, entry.modifiedPayload ?? {});
    const action = row.getDefinition().typeDefinition.getCollectionActions().get(String(method).toUpperCase());
    if (!action) {
      throw createRemovedError(VKCoreErrorCode.DM_INVALID_CUSTOM_METHOD, `There is no method "${method}"`);
    }
    const isRunning = RunningWrites.current.has(first);
    const isRepeated = isUnsure(first) && !isRunning;
    const server = await (isRepeated ? readDetails(row) : readDetails(row).catch(() => undefined));
    if (isRunning || !server || !(await isCallDone(server, String(method), isRepeated))) {
      await renewKeys(row, entry.base, replay.manager);
      if (!isRunning) await expectUndisputed(replay.manager, row, entry, {}, String(method));
      if (!isRunning) await expectAssumptions(row, entry.base, String(method), async () => server);
      await sendOrAwait(row, entry, (signal) => callMethod(row, action, parameters, isRepeated, signal));
      if (server) await addResult(replay, entry, server);
    }
    await replay.manager.deleteFromPendingTransactionQ(entry);
    row.setIsFavorite(cached.getFavouriteFlag());
    void refreshAfterMethod(row);
  });

/**
 * Whether the server has already done the work of a call. Rejects if an earlier attempt may have done it, but the record
 * doesn't tell: repeating the call could do its work twice.
 */
async function isCallDone(server: Row, method: string, isRepeated: boolean): Promise<boolean> {
  const isDone = isMethodDone.current(method, server.currentValues);
  if (isDone !== undefined || !isRepeated) return isDone === true;
  if (await isMethodOffered.current(server, method)) throw new UnsureWriteError();
  return true;
}

/** Adds what a call has changed to the record's later writes. Otherwise, it would look like another user's change. */
async function addResult(replay: Replay, call: Entry, before: Row): Promise<void> {
  const later = replay.getWritesOfRecord(call).filter(({ seqNo }) => seqNo > call.seqNo);
  const after = later.length > 0 ? await readDetails(before).catch(() => undefined) : undefined;
  for (const entry of after ? later : []) {
    const result = findNewValues(before.currentValues, after?.currentValues ?? {});
    entry.base = addKnownValues(entry.base, result, entry.getChanges());
    await replay.manager.updatePendingTransaction(entry);
  }
}

export const sendFavoriteMark: Send = async (replay, first) => {
  const mark = markFavorite.current;
  if (!mark) return true;
  // Only the record's last mark counts. An unanswered older mark could otherwise be sent after it.
  const laterWrites = replay.getWritesOfRecord(first).filter(({ seqNo }) => seqNo > first.seqNo);
  if (laterWrites.some(({ type }) => type === first.type)) {
    await replay.manager.deleteFromPendingTransactionQ(first);
    return true;
  }
  return sendAlone(replay, first, async (entry) => {
    const { payload, refersToDeleted } = await findKeys(replay.manager, entry.modifiedPayload ?? {});
    if (!refersToDeleted) {
      const { row } = await readRecord(replay.manager, entry);
      const handler = await getRequestHandler();
      const send = (signal?: AbortSignal) => withRecord(row, handler, () => mark(payload, signal));
      await sendOrAwait(row, entry, send).catch((error: unknown) => {
        // A deleted record needs no mark.
        if (!(error instanceof RecordDeletedError)) throw error;
      });
    }
    await replay.manager.deleteFromPendingTransactionQ(entry);
  });
};

/** Sends the write. If it's still running, waits for its answer instead. Returns the record. */
const sendOrAwait = (row: Row, entry: Entry, send: (signal?: AbortSignal) => Promise<unknown>): Promise<Row> =>
  withReplayTimeout([entry], async (signal) => {
    const running = await RunningWrites.current.take(entry, signal);
    if (running) return running;
    await sendWrite(() => send(signal));
    return row;
  });

/** Doesn't wait for the answer, and never tries again, because suggestions aren't important enough. */
export const sendSuggestion: Send = async ({ manager }, entry) => {
  const { payload, mustWait, refersToDeleted } = await findKeys(manager, entry.modifiedPayload ?? {});
  if (mustWait) return true;
  await manager.deleteFromPendingTransactionQ(entry);
  if (!refersToDeleted) void sendSuggestionText({ ...payload, parentObjectId: String(payload.parentObjectId) });
  return true;
};

/**
 * Whether the server refuses to repeat a call that it has most likely done, although its answer was lost. The user is
 * notified, but other writes don't have to wait.
 */
const isRefusedRepeat = (first: Entry, isRefused: boolean) =>
  isRefused && first.type === Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD && wasSent(first);

async function sendAlone(replay: Replay, first: Entry, send: (entry: Entry) => Promise<void>): Promise<boolean> {
  const { manager } = replay;
  const hasServerKeys = !(await findKeys(manager, { key: first.primaryKey, ...first.modifiedPayload })).mustWait;
  // No other write depends on a favorite mark.
  const changesRecord = first.type !== Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD;
  if (!canBeSent(first) || !hasServerKeys) {
    if (changesRecord && !isRefusedRepeat(first, hasServerKeys)) replay.hold(first);
    return true;
  }
  const [entry] = await manager.beginSending([first]);
  // The user has canceled the write in the meantime.
  if (!entry) return true;
  try {
    await send(entry);
    return true;
  } catch (error) {
    if (changesRecord && !isRefusedRepeat(first, !isUnanswered(error) && !wasNotProcessed(error))) replay.hold(entry);
    const isDone = error instanceof RecordDeletedError && entry.type === Constants.OFFLINE_TRANSACTION_TYPE_DELETE;
    if (!isDone) return storeFailedWrites(manager, [entry], first, error);
    await manager.finishDelete(entry);
    DeletedRecords.current.add(entry.objectType, entry.primaryKey);
    return true;
  }
}
