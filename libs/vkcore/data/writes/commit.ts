import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { completeJointValues } from '../../model/jointValues.ts';
import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { findEditableFields } from '../remote/writes/editableFields.ts';
import { addRowToCache } from './cachedRecords.ts';
import { addDeviceStates } from './deviceStates.ts';
import { queueRow } from './queueRow.ts';
import { queueRows } from './queueRows.ts';
import { usesQueue } from './queueUse.ts';
import { type StoredListener, sendRows } from './sendRows.ts';
import { createSuggestionPayload, queueSuggestion, type SuggestionText, sendSuggestionText } from './suggestions.ts';

const findChanges = (row: Row): ChangeTree => completeJointValues(row, row.getUnsavedChanges());

/** Whether there's nothing to save. Scripts of forms also change values that only the server writes. */
const isUnchanged = (row: Row, changes: ChangeTree) =>
  Object.keys(row.isNewRow() ? changes : findEditableFields(row, changes)).length === 0;

/**
 * Saves a record on the server or in the queue, and returns the row to continue with. Set `directRefresh` to read the
 * record again if the server calculates values that its answer doesn't contain. `onStored` is described at `sendRows`.
 * It isn't called for rows that only go into the queue.
 */
export async function commitRow(
  row: Row,
  directRefresh: boolean,
  suggestion?: SuggestionText,
  onStored?: StoredListener,
): Promise<Row> {
  const start = Date.now();
  const changes = findChanges(row);
  if (!row.isNewRow() && isUnchanged(row, changes)) return row;
  await addDeviceStates(row, changes);
  if (await usesQueue([row])) return queueRow(row, changes, { suggestion });
  const { rows, areQueued } = await sendRows([{ row, changes }], start, onStored);
  const [saved = row] = rows;
  if (areQueued) {
    if (suggestion) await queueSuggestion(saved, changes, suggestion);
    return saved;
  }
  const payload = suggestion && createSuggestionPayload(saved, changes, suggestion);
  if (payload) void sendSuggestionText(payload);
  return directRefresh ? readAgain(saved) : saved;
}

/** Saves several records together. */
export async function commitRows(rows: readonly Row[]): Promise<readonly Row[]> {
  const start = Date.now();
  const allWrites = rows.map((row) => ({ row, changes: findChanges(row) }));
  const writes = allWrites.filter(({ row, changes }) => !isUnchanged(row, changes));
  if (writes.length === 0) {
    VKCoreLogger.getLogger().info('commitRows NO CHANGES');
    return rows;
  }
  for (const { row, changes } of writes) await addDeviceStates(row, changes);
  if (await usesQueue(rows)) {
    await queueRows(writes);
    return rows;
  }
  const saved = (await sendRows(writes, start)).rows;
  return allWrites.map((write) => saved[writes.indexOf(write)] ?? write.row);
}

async function readAgain(saved: Row): Promise<Row> {
  try {
    const fresh = await new RemoteDataProvider().refetchObject(saved);
    await addRowToCache(fresh);
    fresh.setConflictValues(saved.getConflictValues());
    return fresh;
  } catch (error) {
    VKCoreLogger.getLogger().warn('Failed to read a saved record again: ', error);
    return saved;
  }
}
