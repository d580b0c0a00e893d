import type { Row } from '../../model/row.ts';
import { RecordDeletedError } from '../remote/writes/presence.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { saveTogether } from '../writes/saveRecord.ts';
import { keepFailedWrites } from './failedWrites.ts';
import type { Replay } from './replay.ts';
import { withReplayTimeout } from './replayTimeout.ts';
import { combineForServer, finishSave, prepareSave, type Save } from './saves.ts';
import { sendSaves } from './sendSaves.ts';
import { canBeSent, type Entry, wasSent } from './waitingWrites.ts';

/** Sends together what was saved together. Whether the other writes may be sent now. */
export async function sendGroup(replay: Replay, { groupNumber }: Entry): Promise<boolean> {
  const waiting = replay.entries.filter(
    (entry) => entry.groupNumber === groupNumber && entry.delivery !== 'confirmed' && replay.isOpen(entry),
  );
  // The user decides on each record that failed, and may want only some of them sent again.
  for (const entry of waiting) if (!canBeSent(entry)) replay.hold(entry);
  const group = waiting.filter(canBeSent);
  // What the server may have already is found record by record, and a request cannot name a record that it creates.
  const isReady = await Promise.all(group.map(async (entry) => !(await combineForServer(replay, [entry])).mustWait));
  if (group.length < 2 || group.some(wasSent) || isReady.includes(false)) return sendSingly(replay, group);

  const start = Date.now();
  const entries = await replay.manager.beginSending(group);
  let saves: readonly Save[];
  let saved: readonly Row[];
  try {
    saves = await Promise.all(entries.map((entry) => prepareSave(replay, [entry], start)));
    const [rows, changes] = [saves.map(({ row }) => row), saves.map((save) => save.changes)];
    saved = await withReplayTimeout(entries, (signal) => saveTogether(rows, changes, signal));
  } catch (error) {
    // Only one of them is meant.
    if (error instanceof RecordDeletedError || error instanceof ConflictError) return sendSingly(replay, group);
    replay.markHandled(group);
    const goOn: boolean[] = [];
    for (const entry of entries) {
      replay.hold(entry);
      const before = group.find(({ seqNo }) => seqNo === entry.seqNo) ?? entry;
      goOn.push(await keepFailedWrites(replay.manager, [entry], before, error));
    }
    return !goOn.includes(false);
  }
  replay.markHandled(group);
  for (const [place, save] of saves.entries()) {
    const row = saved[place];
    if (row) await finishSave(replay, save, row);
  }
  return true;
}

async function sendSingly(replay: Replay, group: readonly Entry[]): Promise<boolean> {
  for (const entry of group) if (replay.isOpen(entry) && !(await sendSaves(replay, entry))) return false;
  return true;
}
