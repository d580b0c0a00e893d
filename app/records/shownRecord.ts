import { type model, state } from 'vkcore';
import { readSyncStatus } from '../templates/fill/syncStatus.ts';
import { untilSettled, untilSlow } from './readRecord.ts';
import type { ScreenVisit } from './screenVisit.ts';

/** Returns the key under which `detail` in the store has this row. Undefined if the row comes from a list. */
export const findDetailKey = (row: model.Row): string | undefined =>
  Object.entries(state.store.getState().detail).find(([, entry]) => entry?.data?.rows[0] === row)?.[0];

/**
 * Returns a copy for a form, so that answers to the page don't change what the user sees in the form. Changes that are
 * still being saved count as saved, so that the form doesn't send them again. With `hasNewItem`, the assistant has
 * already added the item that the form saves.
 */
export function copyForForm(row: model.Row, hasNewItem = false): model.Row {
  const copy = row.copy();
  if (!hasNewItem) copy.createSnapshot();
  return copy;
}

/**
 * Returns a copy of a record if its page displays exactly what the server sent during this visit. Undefined if the
 * record may be outdated or incomplete, as in lists, or if the user's own changes to it are still pending.
 */
export function copyShownRecord(objectName: string, row: model.Row): model.Row | undefined {
  const { detail, ptq } = state.store.getState();
  const isFresh = Object.values(detail).some((entry) => entry?.isFromServer && entry.data?.rows[0] === row);
  if (!isFresh || row.getDefinition().getViewType() === 'list' || Object.keys(row.getChanges()).length > 0)
    return undefined;
  const pendingWrites = readSyncStatus(ptq.transactions?.data, objectName);
  return pendingWrites.has(String(row.getPrimaryKeyValue())) ? undefined : row.copy();
}

/**
 * Works like `copyShownRecord`. If the page is still waiting for the server, waits a moment for the same answer, because
 * it arrives earlier than the answer to a new request.
 */
export async function awaitShownRecord(
  visit: ScreenVisit,
  objectName: string,
  row: model.Row,
): Promise<model.Row | undefined> {
  const { detail } = state.store.getState();
  const key = findDetailKey(row);
  if (key === undefined || detail[key]?.stage !== 'device') return copyShownRecord(objectName, row);
  await Promise.race([untilSettled(visit, key), untilSlow(visit)]);
  const latestRow = state.store.getState().detail[key]?.data?.rows[0];
  return latestRow && copyShownRecord(objectName, latestRow);
}
