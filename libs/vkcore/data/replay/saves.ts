import { Constants } from '../../constants/index.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { combineChanges } from '../../offline/sql/joinWrites.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { markTemporaryAttachmentFilesForDelete } from '../attachments/temporaryFiles.ts';
import { publishSyncedRow } from '../writes/cachedRecords.ts';
import { getItemKeys, replaceLocalKeys } from '../writes/localKeys.ts';
import { createLogRecord } from '../writes/logRecord.ts';
import { keepConfirmed } from '../writes/writeAhead.ts';
import { applyWrites, createRecord, findShape, readRecord } from './recordRows.ts';
import type { Replay } from './replay.ts';
import type { Entry } from './waitingWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create } = Constants;

/** Waiting changes of one record, ready to be sent as one. */
export interface Save {
  readonly entries: readonly Entry[];
  readonly row: Row;
  readonly changes: ChangeTree;
  /** What the device has of the record. Nothing of a new one. */
  readonly cached?: ObjectDescrip;
  readonly start: number;
}

/** With the keys that the server has given since. `mustWait`: they name a record that it does not know yet. */
export async function combineForServer({ manager }: Replay, entries: readonly Entry[]) {
  const [first] = entries;
  if (!first) return { changes: {}, mustWait: false };
  const { typeDefinition } = await findShape(first);
  return replaceLocalKeys(combineChanges(entries), typeDefinition, first.primaryKey, manager);
}

export async function prepareSave(replay: Replay, entries: readonly Entry[], start: number): Promise<Save> {
  const [first] = entries;
  if (!first) throw new Error('There is nothing to save');
  const { changes } = await combineForServer(replay, entries);
  if (first.type === create) return { entries, row: await createRecord(first, changes), changes, start };
  const { row, cached } = await readRecord(replay.manager, first);
  await applyWrites(replay.manager, row, entries, changes);
  return { entries, row, changes, cached, start };
}

/** Keeps what the server has made of a save, and tells the log and the screens. */
export async function finishSave(replay: Replay, save: Save, saved: Row): Promise<void> {
  const { entries, changes, cached, start } = save;
  const [first] = entries;
  if (!first) return;
  const record = createLogRecord({ row: saved, type: first.type, clientEdits: changes, start });
  record.transactionCount = entries.length;
  record.exception = first.exception;
  // First: once the queue has forgotten the save, an app that ends could not tell any more whose values stand.
  await PendingTransactionProcessor.getInstance().addToTransactionLog(record);

  if (saved.isUnread) return keepConfirmed(entries, saved, changes);
  const descriptor = Object.assign(new ObjectDescrip(), cached, {
    objectId: first.objId,
    objectType: first.objectType,
    primaryKey: String(saved.getPrimaryKeyValue()),
    payload: saved.getCurrentValues(),
    etag: saved.getEtag(),
    hasCanonical: 'y',
  });
  await replay.manager.finishSave(descriptor, entries, getItemKeys(saved), saved.getDefinition().typeDefinition);

  const places = entries.map((entry) => replay.placeOf(entry));
  for (const place of places) replay.done.add(place);
  for (const place of places) {
    await markTemporaryAttachmentFilesForDelete(replay.entries, undefined, place, replay.done);
  }

  await publish(replay, first, saved);
}

/** Screens know new records and items by their local keys, and show values that the server kept against the user's. */
async function publish(replay: Replay, first: Entry, saved: Row): Promise<void> {
  const hasNewItems = Object.keys(saved.localToRemoteKeyMap).length > 0;
  if (first.type !== create && !hasNewItems && !saved.getConflictValues()) return;
  if (first.type === create) saved.oldLocalKey = first.primaryKey;
  if (replay.getWritesOfRecord(first).length > 1) {
    // Later changes may still wait.
    const page = Object.assign(new CollectionOfRows(), { rows: [saved] });
    await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
  }
  publishSyncedRow(saved, first.primaryKey);
}
