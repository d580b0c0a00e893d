/*
 * Stores a row's changes on the device as a pending write. `queueRow` builds an entry, adds what
 * is known of related records to its base, and passes it to `storeEntry`, which treats new and
 * existing records differently. The row itself carries the state between the steps: its flags for
 * new and unanswered records shape the entry, so `markSaved` may clear them only after the entry
 * is stored.
 */
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { updateCalculated } from '../../offline/hooks.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { findEditableFields } from '../remote/writes/editableFields.ts';
import { findAliasQueue } from './aliasCopies.ts';
import { ensureCached, toReference } from './cachedRecords.ts';
import { passOnReferences } from './passedReferences.ts';
import { createEntry } from './queueEntry.ts';
import { readKnownBefore } from './relatedRecords.ts';
import { queueSuggestion, type SuggestionText } from './suggestions.ts';

interface QueueOptions {
  /** Shared by all records that were saved together. 0 for a single record. */
  readonly groupNumber?: number;
  /** False if the caller notifies the screens itself. */
  readonly refresh?: boolean;
  readonly suggestion?: SuggestionText | undefined;
}

/** Queues the changes. Assigns a local key to a new row, and marks the row as saved. */
export const queueRow = (
  row: Row,
  changes: ChangeTree,
  { groupNumber = 0, refresh = true, suggestion }: QueueOptions = {},
): Promise<Row> =>
  logged('commitRow: PTQ WRITE FAILED: ', async () => {
    const entry = Object.assign(createWriteEntry(row, changes), { groupNumber });
    const related = await readKnownBefore(row, toWrittenState(changes, undefined));
    // Has to happen before `storeEntry`, because the base is stored as part of the entry.
    entry.base = [...entry.base, ...related];
    await storeEntry(row, entry);
    VKCoreLogger.getLogger().info(`commitRow: PTQ WRITTEN FOR ${row.isNewRow() ? 'CREATE' : 'UPDATE'}`);
    if (suggestion) await queueSuggestion(row, changes, suggestion);
    markSaved(row);
    // `queueRows` turns this off and announces once after its last row.
    if (refresh) QueueAnnouncer.getInstance().announce();
    return row;
  });

/** Marks a row as saved after its changes were queued. */
export function markSaved(row: Row): void {
  row.setIsNewRow(false);
  row.isUnanswered = false;
  // Gets the previous snapshot, or an empty object if there is none, so it must run before
  // `createSnapshot` replaces it.
  updateCalculated.current(row, row.getSnapshot() ?? {});
  row.createSnapshot();
}

/** Adds a write to the queue. Assigns a local key to a new row. */
export async function storeEntry(row: Row, entry: PendingTransactionQDescrip): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  if (row.isNewRow()) {
    const descriptor = Object.assign(new ObjectDescrip(), { objectType: entry.objectType, payload: {} });
    await manager.createObjectLocally(entry, descriptor, row.getDefinition().primaryKey, row);
    return;
  }
  // An `objId` of 0 means that none is known yet. The result may overwrite fields of the entry,
  // which is why `ensureCached` runs only if `objId` is still 0, and why the reference below takes
  // its `objectType` from the entry instead of the row.
  if (entry.objId === 0) Object.assign(entry, await findAliasQueue(manager, entry.objectType, entry.primaryKey));
  entry.objId ||= await ensureCached(row);
  await manager.updateObjectLocally(entry, Object.assign(toReference(row), { objectType: entry.objectType }), row);
  // Matters only while the record has a local key. If its account changes from A to B, pending
  // creations that contain this key and A get B.
  await passOnReferences(entry, manager);
}

/**
 * An unanswered row starts with a `tryCount` of 1, as its earlier request counts as an attempt.
 * Where both sources have the same editable field, the one from `findEditableFields` wins.
 */
export const createWriteEntry = (row: Row, changes: ChangeTree): PendingTransactionQDescrip =>
  Object.assign(createEntry(row, changes), {
    tryCount: row.isUnanswered ? 1 : 0,
    delivery: row.isUnanswered ? 'possibly received' : 'not sent',
    originalPayload: row.calculateOriginalPayloadValuesForChanges(changes),
    base: row.getKnownStates(changes),
    editableFields: { ...row.editableFields, ...findEditableFields(row, changes) },
  });
