import { Constants } from '../../constants/index.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { isPointlessAlone } from '../../model/assumptions.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { RecordDeletedError, withRecord } from '../remote/writes/presence.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { saveRecord } from '../writes/saveRecord.ts';
import { findCreatedRecord } from '../writes/sentBefore.ts';
import { ifUnsure } from '../writes/serverLookup.ts';
import { isUnanswered, untilServerSettled, wasNotProcessed } from '../writes/serverWrites.ts';
import { storeSaved } from '../writes/writeAhead.ts';
import { storeFailedWrites } from './failedWrites.ts';
import { expectUndisputed } from './newerReferences.ts';
import { readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { combineForServer, finishSave, prepareSave, type Save } from './saves.ts';
import type { Send } from './sendCalls.ts';
import { canBeSent, type Entry, findBatch, isSave, isUnsure, wasSent } from './waitingWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = Constants;

/** Reads the record of a write that the server has confirmed. Returns whether other writes can be sent now. */
export const readConfirmed: Send = async ({ manager }, entry) => {
  try {
    const { row, cached } = await readRecord(manager, entry);
    const read = () => new RemoteDataProvider().refetchObject(row);
    await storeSaved(manager, await withRecord(row, await getRequestHandler(), read), [entry], cached);
  } catch (error) {
    if (!(error instanceof RecordDeletedError)) return !isUnanswered(error) && !wasNotProcessed(error);
    await manager.deleteFromPendingTransactionQ(entry);
  }
  return true;
};

/** Sends the first pending changes of a record in one request. Returns whether other writes can be sent now. */
export async function sendSaves(replay: Replay, first: Entry): Promise<boolean> {
  const { manager } = replay;
  const start = Date.now();
  const batch = canBeSent(first) ? await findReadyBatch(replay, first) : [];
  if (batch.length === 0) {
    replay.hold(first);
    return true;
  }
  replay.markHandled(batch);
  const entries = await manager.beginSending(batch);
  const [entry] = entries;
  // The user has canceled the writes in the meantime.
  if (!entry) return true;

  try {
    const save = await prepareSave(replay, entries, start);
    const saved = await withReplayTimeout(entries, async (signal) => {
      const running = await RunningWrites.current.take(first, signal);
      if (!running && !wasSent(first))
        await expectUndisputed(manager, save.row, first, toWrittenState(save.changes, undefined));
      return running ?? send(replay, first, save, signal);
    });
    if (saved) await finishSave(replay, save, saved);
    else await manager.finishDelete(entry);
    return true;
  } catch (error) {
    replay.hold(first);
    // All pending saves of the record fail, so that the user can decide about them at once.
    const concernsAll = error instanceof RecordDeletedError || error instanceof ConflictError;
    const failed = concernsAll ? replay.getWritesOfRecord(first).filter(isSave) : entries;
    // The changes of a form also contain values that only its scripts use.
    const isPointless = (each: Entry) =>
      isPointlessAlone.current(each.objectType, Object.keys(each.editableFields ?? each.getChanges() ?? {}));
    if (error instanceof RecordDeletedError && failed.every(isPointless)) {
      await manager.finishDelete(entry);
      DeletedRecords.current.add(entry.objectType, entry.primaryKey);
      return true;
    }
    return storeFailedWrites(manager, failed, first, error);
  }
}

/**
 * Returns the first writes of the record that can be sent in one request. Stops before a write that refers to a record
 * that the server doesn't know yet.
 */
async function findReadyBatch(replay: Replay, first: Entry): Promise<readonly Entry[]> {
  const writes = replay.getWritesOfRecord(first);
  for (const isBlocked of [false, true]) {
    let batch = findBatch(first, writes, isBlocked);
    while (batch.length > 0 && (await combineForServer(replay, batch)).mustWait) batch = batch.slice(0, -1);
    if (batch.length > 0) return batch;
  }
  return [];
}

/** Returns undefined if the new record never reached the server, and the user has deleted it since. */
async function send(
  replay: Replay,
  first: Entry,
  { row, changes }: Save,
  signal: AbortSignal | undefined,
): Promise<Row | undefined> {
  const isDeleted = row.isNewRow() && replay.getWritesOfRecord(first).some(({ type }) => type === deletion);
  if (!isDeleted) return saveRecord(row, changes, isUnsure(first) ? 'unanswered' : 'unknown', signal);
  await untilServerSettled();
  return findCreatedRecord(row, changes, signal).catch(ifUnsure(undefined));
}
