import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { readIntoCache } from './cachedRecords.ts';
import { queueRow } from './queueRow.ts';
import { queueRows } from './queueRows.ts';
import { usesQueue } from './queueUse.ts';
import { type KeptListener, sendRows } from './sendRows.ts';
import { createSuggestionPayload, queueSuggestion, type SuggestionText, sendSuggestionText } from './suggestions.ts';

const isEmpty = (changes: ChangeTree) => Object.keys(changes).length === 0;

/**
 * Saves one record, on the server or in the queue, and returns the row to go on with. `directRefresh` is for records of
 * which the server works out more than its answer says. `onKept` is as for `sendRows`; a row in the queue is kept anyway.
 */
export async function commitRow(
  row: Row,
  directRefresh: boolean,
  suggestion?: SuggestionText,
  onKept?: KeptListener,
): Promise<Row> {
  const start = Date.now();
  const changes = row.getChanges();
  if (!row.isNewRow() && isEmpty(changes)) return row;
  if (await usesQueue()) return queueRow(row, changes, { suggestion });
  const { rows, areQueued } = await sendRows([{ row, changes }], start, onKept);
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
  const writes = rows.map((row) => ({ row, changes: row.getChanges() }));
  if (writes.every(({ changes }) => isEmpty(changes))) {
    VKCoreLogger.getLogger().info('commitRows NO CHANGES');
    return rows;
  }
  if (!(await usesQueue())) return (await sendRows(writes, start)).rows;
  await queueRows(writes);
  return rows;
}

async function readAgain(saved: Row): Promise<Row> {
  try {
    const fresh = await readIntoCache(saved);
    fresh.setConflictValues(saved.getConflictValues());
    return fresh;
  } catch (error) {
    VKCoreLogger.getLogger().warn('A saved record could not be read again: ', error);
    return saved;
  }
}
