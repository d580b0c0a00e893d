import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { RecordDeletedError, withRecord } from '../remote/writes/presence.ts';
import { DeletionConflictError } from '../updaters/conflictError.ts';
import { removeAliasCopies } from '../writes/aliasCopies.ts';
import { refreshRow } from '../writes/cachedRecords.ts';
import { findKeys, toSentPayload } from '../writes/callKeys.ts';
import { createLogRecord, describeDeletion } from '../writes/logRecord.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { UnsureWriteError } from '../writes/sentBefore.ts';
import { isUnanswered, sendWrite, wasNotProcessed } from '../writes/serverWrites.ts';
import { sendSuggestionText } from '../writes/suggestions.ts';
import { keepFailedWrites } from './failedWrites.ts';
import { markFavorite } from './hooks.ts';
import { readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { canBeSent, type Entry, isUnsure, wasSent } from './waitingWrites.ts';

/** Sends a write. Whether the other writes may be sent now. */
export type Send = (replay: Replay, entry: Entry) => Promise<boolean>;

export const sendDeletion: Send = (replay, first) =>
  sendAlone(replay, first, async (entry) => {
    const start = Date.now();
    const { row: known } = await readRecord(replay.manager, entry);
    known.setSnapshots([...entry.base]);
    const row = await withReplayTimeout([entry], (signal) =>
      takeOrSend(known, entry, signal, () => new RemoteDataProvider(signal).deleteObject(known)),
    ).catch(async (error: unknown) => {
      // The user reads of it. When they try again, they mean the record as it is now.
      if (error instanceof DeletionConflictError) {
        entry.originalEtag = error.server.getEtag();
        entry.base = [...entry.base, error.server.getCurrentValues()];
        await replay.manager.updatePendingTransaction(entry);
      }
      throw error;
    });
    const record = createLogRecord({ row, type: entry.type, clientEdits: describeDeletion(row), start });
    await PendingTransactionProcessor.getInstance().addToTransactionLog(record);
    // Also when the company's policy let the server's record win.
    await replay.manager.finishDelete(entry);
    await removeAliasCopies(replay.manager, entry.objectType, row);
  });

export const sendCustomMethod: Send = (replay, first) =>
  sendAlone(replay, first, async (entry) => {
    // Calls can't be looked up, and repeating one may do its work twice.
    if (isUnsure(first) && !RunningWrites.current.has(first)) throw new UnsureWriteError();
    const { row, cached } = await readRecord(replay.manager, entry);
    const { method, parameters } = await toSentPayload(replay.manager, entry.modifiedPayload ?? {});
    const action = row.getDefinition().typeDefinition.getCollectionActions().get(String(method).toUpperCase());
    if (!action) throw new VKCoreError(VKCoreErrorCode.DM_INVALID_CUSTOM_METHOD, `There is no method "${method}"`);
    await withReplayTimeout([entry], (signal) =>
      takeOrSend(row, entry, signal, () => new RemoteDataProvider(signal).invokeCustomMethod(row, action, parameters)),
    );
    await replay.manager.deleteFromPendingTransactionQ(entry);
    row.setIsFavorite(cached.getFavouriteFlag());
    void refreshRow(row);
  });

export const sendFavoriteMark: Send = async (replay, first) => {
  const mark = markFavorite.current;
  if (!mark) return true;
  // Only the last one counts. An older one whose answers never come would otherwise be sent again after it.
  const isOutdated = replay
    .getWritesOfRecord(first)
    .some(({ type, seqNo }) => type === first.type && seqNo > first.seqNo);
  if (isOutdated) {
    await replay.manager.deleteFromPendingTransactionQ(first);
    return true;
  }
  return sendAlone(replay, first, async (entry) => {
    const { payload, isLost } = await findKeys(replay.manager, entry.modifiedPayload ?? {});
    if (!isLost) {
      const { row } = await readRecord(replay.manager, entry);
      const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
      await withReplayTimeout([entry], (signal) =>
        takeOrSend(row, entry, signal, () => withRecord(row, handler, () => mark(payload, signal))),
      ).catch(acceptGone);
    }
    await replay.manager.deleteFromPendingTransactionQ(entry);
  });
};

/** Waits for the answer if the write is still running. Returns the record. */
async function takeOrSend(
  row: Row,
  entry: Entry,
  signal: AbortSignal | undefined,
  send: () => Promise<unknown>,
): Promise<Row> {
  const running = RunningWrites.current.take(entry, signal);
  if (running) return running;
  await sendWrite(send);
  return row;
}

/** A record that is gone needs no mark. */
function acceptGone(error: unknown): void {
  if (!(error instanceof RecordDeletedError)) throw error;
}

/** Nobody waits for suggestions, and none is worth another try. */
export const sendSuggestion: Send = async ({ manager }, entry) => {
  const { payload, mustWait, isLost } = await findKeys(manager, entry.modifiedPayload ?? {});
  if (mustWait) return true;
  await manager.deleteFromPendingTransactionQ(entry);
  if (!isLost) void sendSuggestionText({ ...payload, parentObjectId: String(payload.parentObjectId) });
  return true;
};

/**
 * Whether the server has most likely done a call whose answer was lost, and refuses to do it again. The user hears of it, but
 * nothing has to wait.
 */
const isRefusedRepeat = (first: Entry, isRefused: boolean) =>
  isRefused && first.type === Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD && wasSent(first);

async function sendAlone(replay: Replay, first: Entry, send: (entry: Entry) => Promise<void>): Promise<boolean> {
  const { manager } = replay;
  const isKnown = !(await findKeys(manager, { key: first.primaryKey, ...first.modifiedPayload })).mustWait;
  // Nothing rests on a favourite mark.
  const isOfRecord = first.type !== Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD;
  if (!canBeSent(first) || !isKnown) {
    if (isOfRecord && !isRefusedRepeat(first, isKnown)) replay.hold(first);
    return true;
  }
  const [entry] = await manager.beginSending([first]);
  // The user has taken it back.
  if (!entry) return true;
  try {
    await send(entry);
    return true;
  } catch (error) {
    if (isOfRecord && !isRefusedRepeat(first, !isUnanswered(error) && !wasNotProcessed(error))) replay.hold(entry);
    const isDone = error instanceof RecordDeletedError && entry.type === Constants.OFFLINE_TRANSACTION_TYPE_DELETE;
    if (!isDone) return keepFailedWrites(manager, [entry], first, error);
    await manager.finishDelete(entry);
    DeletedRecords.current.add(entry.objectType, entry.primaryKey);
    return true;
  }
}
