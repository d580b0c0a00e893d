import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { Constants } from '../../constants/index.ts';
import type { Row } from '../../model/row.ts';
import { RecordDeletedError, withRecord } from '../remote/writes/presence.ts';
import { readIntoCache } from '../writes/cachedRecords.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { saveRecord } from '../writes/saveRecord.ts';
import { findCreatedRecord, orUnsure } from '../writes/sentBefore.ts';
import { isUnanswered, untilServerSettled, wasNotProcessed } from '../writes/serverWrites.ts';
import { keepFailedWrites } from './failedWrites.ts';
import { readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { combineForServer, finishSave, prepareSave, type Save } from './saves.ts';
import type { Send } from './sendCalls.ts';
import { canBeSent, type Entry, findRun, isSave, isUnsure } from './waitingWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = Constants;

/** Reads the record of a write that the server has confirmed. Returns whether the other writes can be sent now. */
export const readConfirmed: Send = async ({ manager }, entry) => {
  try {
    const { row } = await readRecord(manager, entry);
    await withRecord(row, (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler(), () =>
      readIntoCache(row),
    );
  } catch (error) {
    if (!(error instanceof RecordDeletedError)) return !isUnanswered(error) && !wasNotProcessed(error);
  }
  await manager.deleteFromPendingTransactionQ(entry);
  return true;
};

/** Sends the first waiting changes of a record as one. Whether the other writes may be sent now. */
export async function sendSaves(replay: Replay, first: Entry): Promise<boolean> {
  const { manager } = replay;
  const start = Date.now();
  const run = canBeSent(first) ? await findReadyRun(replay, first) : [];
  if (run.length === 0) {
    replay.hold(first);
    return true;
  }
  replay.markHandled(run);
  const entries = await manager.beginSending(run);
  const [entry] = entries;
  // The user has taken them back.
  if (!entry) return true;

  let save: Save;
  let saved: Row | undefined;
  try {
    save = await prepareSave(replay, entries, start);
    const prepared = save;
    saved = await withReplayTimeout(
      entries,
      (signal) => RunningWrites.current.take(first, signal) ?? send(replay, first, prepared, signal),
    );
  } catch (error) {
    replay.hold(first);
    // What waits for a record that is gone is one thing to decide about, not one after the other.
    const failed = error instanceof RecordDeletedError ? replay.getWritesOfRecord(first).filter(isSave) : entries;
    return keepFailedWrites(manager, failed, first, error);
  }
  if (saved) await finishSave(replay, save, saved);
  else await manager.finishDelete(entry);
  return true;
}

/** Without the writes that name a record which the server does not know yet. */
async function findReadyRun(replay: Replay, first: Entry): Promise<readonly Entry[]> {
  let run = findRun(first, replay.getWritesOfRecord(first));
  while (run.length > 0 && (await combineForServer(replay, run)).mustWait) run = run.slice(0, -1);
  return run;
}

/** Undefined for a new record that the user has deleted since, and that the server never got. */
async function send(
  replay: Replay,
  first: Entry,
  { row, changes }: Save,
  signal: AbortSignal | undefined,
): Promise<Row | undefined> {
  const isDeleted = row.isNewRow() && replay.getWritesOfRecord(first).some(({ type }) => type === deletion);
  if (!isDeleted) return saveRecord(row, changes, isUnsure(first) ? 'unanswered' : 'unknown', signal);
  await untilServerSettled();
  return findCreatedRecord(row, changes, signal).catch(orUnsure(undefined));
}
