import { type model, state } from 'vkcore';
import { readSyncStatus } from '../templates/fill/syncStatus.ts';
import { untilSettled } from './readRecord.ts';
import type { ScreenVisit } from './screenVisit.ts';

/**
 * A copy of a record that its page shows just as the server has sent it during this visit. Undefined where it may be older
 * or lack something, as the records of lists do, and where the user's own changes to it are still on their way.
 */
export function copyShownRecord(objectName: string, row: model.Row): model.Row | undefined {
  const { detail, ptq } = state.store.getState();
  const isFresh = Object.values(detail).some((entry) => entry?.isFromServer && entry.data?.rows[0] === row);
  if (!isFresh || row.getDefinition().getViewType() === 'list' || Object.keys(row.getChanges()).length > 0)
    return undefined;
  const waiting = readSyncStatus(ptq.transactions?.data, objectName);
  return waiting.has(String(row.getPrimaryKeyValue())) ? undefined : row.copy();
}

/**
 * As `copyShownRecord`. Where the page still waits for the server, so does this: its answer comes sooner than that to another
 * request would.
 */
export async function awaitShownRecord(
  visit: ScreenVisit,
  objectName: string,
  row: model.Row,
): Promise<model.Row | undefined> {
  const { detail } = state.store.getState();
  const [key] = Object.entries(detail).find(([, entry]) => entry?.data?.rows[0] === row) ?? [];
  if (key === undefined || detail[key]?.stage !== 'device') return copyShownRecord(objectName, row);
  await untilSettled(visit, key);
  const answered = state.store.getState().detail[key]?.data?.rows[0];
  return answered && copyShownRecord(objectName, answered);
}
