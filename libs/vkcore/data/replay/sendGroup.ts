import type { Row } from '../../model/row.ts';
import { RecordDeletedError } from '../remote/writes/presence.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { saveTogether } from '../writes/saveRecord.ts';
import { storeFailedWrites } from './failedWrites.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { combineForServer, finishSave, prepareSave, type Save } from './saves.ts';
import { sendSaves } from './sendSaves.ts';
import { canBeSent, type Entry, wasSent } from './waitingWrites.ts';

/** Sends writes together that were saved together. Returns whether other writes can be sent now. */
export async function sendGroup(replay: Replay, { groupNumber }: Entry): Promise<boolean> {
  const groupEntries = replay.entries.filter(
    (entry) => entry.groupNumber === groupNumber && entry.delivery !== 'confirmed' && replay.canStillSend(entry),
  );
  // The user decides about each failed write. Later writes of the same record wait for that.
  for (const entry of groupEntries) if (!canBeSent(entry)) replay.hold(entry);
  const group = groupEntries.filter(canBeSent);
  // Writes that the server may have already must be looked up one by one. And a request can't refer to a record that it
  // creates itself. In both cases, each write is sent alone.
  const isReady = await Promise.all(group.map(async (entry) => !(await combineForServer(replay, [entry])).mustWait));
  if (group.length < 2 || group.some(wasSent) || isReady.includes(false)) return sendSingly(replay, group);

  const start = Date.now();
  const entries = await replay.manager.beginSending(group);
  let saves: readonly Save[];
  let saved: readonly Row[];
  try {
    saves = await Promise.all(entries.map((entry) => prepareSave(replay, [entry], start)));
    saved = await withReplayTimeout(entries, (signal) => saveTogether(saves, signal));
  } catch (error) {
    // Only one of the records is affected, so the others can still be saved.
    if (error instanceof RecordDeletedError || error instanceof ConflictError) return sendSingly(replay, group);
    replay.markHandled(group);
    const canSendOthers: boolean[] = [];
    for (const entry of entries) {
      replay.hold(entry);
      const unsentEntry = group.find(({ seqNo }) => seqNo === entry.seqNo) ?? entry;
      canSendOthers.push(await storeFailedWrites(replay.manager, [entry], unsentEntry, error));
    }
    return !canSendOthers.includes(false);
  }
  replay.markHandled(group);
  for (const [index, save] of saves.entries()) {
    const row = saved[index];
    if (row) await finishSave(replay, save, row);
  }
  return true;
}

async function sendSingly(replay: Replay, group: readonly Entry[]): Promise<boolean> {
  for (const entry of group) if (replay.canStillSend(entry) && !(await sendSaves(replay, entry))) return false;
  return true;
}
