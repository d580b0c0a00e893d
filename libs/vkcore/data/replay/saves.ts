import { Constants } from '../../constants/index.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { type KnownStates, toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { combineChanges } from '../../offline/sql/joinWrites.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { clearTempAttachmentsAfterPTQDelete } from '../attachments/temporaryFiles.ts';
import { publishSyncedRow } from '../writes/cachedRecords.ts';
import { renewKeys, replaceLocalKeys } from '../writes/localKeys.ts';
import { logWrite } from '../writes/logRecord.ts';
import { keepConfirmed, storeSaved } from '../writes/writeAhead.ts';
import { applyWrites, createRecord, findShape, readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import { type Entry, isSave, wasSent } from './waitingWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create } = Constants;

/** Pending changes of one record, ready to be sent in one request. */
export interface Save {
  readonly entries: readonly Entry[];
  readonly row: Row;
  readonly changes: ChangeTree;
  /** The record as the device has stored it. Undefined for new records. */
  readonly cached?: ObjectDescrip;
  readonly start: number;
}

/**
 * Combines the changes, and replaces local keys with the server's. `mustWait` is true if the changes refer to a record
 * that the server doesn't know yet.
 */
export async function combineForServer({ manager }: Replay, entries: readonly Entry[]) {
  const [first] = entries;
  const type = first && (await findShape(first)).typeDefinition;
  return replaceLocalKeys(combineChanges(entries), type, first?.primaryKey, manager);
}

export async function prepareSave(replay: Replay, entries: readonly Entry[], start: number): Promise<Save> {
  const [first] = entries;
  if (!first) throw new Error('There is nothing to save');
  const { changes } = await combineForServer(replay, entries);
  const editableFields = Object.assign({}, ...entries.map((entry) => entry.editableFields));
  if (first.type === create) {
    // Omits the state before the user's changes. The server may have the other states from earlier attempts.
    const row = Object.assign(await createRecord(first, changes), { editableFields, base: first.base.slice(1) });
    await renewKeys(row, row.base, replay.manager);
    return { entries, row, changes, start };
  }
  const { row, cached } = await readRecord(replay.manager, first);
  row.editableFields = editableFields;
  await applyWrites(replay.manager, row, entries, changes, await findSentStates(replay, first));
  return { entries, row, changes, cached, start };
}

/**
 * Returns the values that the server may have from pending writes of the record, even from later ones. They are the
 * user's own, so they never conflict with the user's changes.
 */
async function findSentStates(replay: Replay, first: Entry): Promise<KnownStates> {
  const { typeDefinition } = await findShape(first);
  const sentWrites = replay.getWritesOfRecord(first).filter((entry) => isSave(entry) && wasSent(entry));
  const sentChanges = await Promise.all(sentWrites.map((entry) => combineForServer(replay, [entry])));
  return sentChanges.map(({ changes }) => toWrittenState(changes, typeDefinition));
}

/** Stores the result of a save, and notifies the log and the screens. */
export async function finishSave(replay: Replay, save: Save, saved: Row): Promise<void> {
  const { entries, changes, cached, start } = save;
  const [first] = entries;
  if (!first) return;
  // Must come first. If the app ended after the writes were dequeued, nothing would show whose values the server has
  // kept.
  const properties = { transactionCount: entries.length, exception: first.exception };
  await logWrite({ row: saved, type: first.type, clientEdits: changes, start }, properties);

  if (saved.isUnread) return keepConfirmed(entries, saved, changes);
  await storeSaved(replay.manager, saved, entries, cached);
  for (const entry of entries) await clearTempAttachmentsAfterPTQDelete(entry);
  await publish(replay, first, saved);
}

/**
 * Updates screens that still use local keys, or that don't show the values that the server kept instead of the user's.
 */
async function publish(replay: Replay, first: Entry, saved: Row): Promise<void> {
  const hasNewItems = Object.keys(saved.localToRemoteKeyMap).length > 0;
  const hasNewValues = first.delivery !== 'not sent' || saved.getConflictValues();
  if (first.type !== create && !hasNewItems && !hasNewValues) return;
  if (first.type === create) saved.oldLocalKey = first.primaryKey;
  if (replay.getWritesOfRecord(first).length > 1) {
    // Later changes may still be pending.
    const page = Object.assign(new CollectionOfRows(), { rows: [saved] });
    await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
  }
  publishSyncedRow(saved, first.primaryKey);
}
