import type { model } from 'vkcore';
import { getCurrentRow } from '../navigation/actionHandler.ts';
import { getRouteDefForDetailRow } from '../navigation/routeDefHelper.ts';
import { readRecord } from './readRecord.ts';
import type { ScreenVisit } from './screenVisit.ts';

/**
 * Returns the record from which the user came, including related data that lists don't contain. Undefined if it can't
 * be found.
 */
export async function readCurrentRecord(visit: ScreenVisit, objectName: string): Promise<model.Row | undefined> {
  const row = getCurrentRow();
  if (!row) throw new Error('No record was opened');
  if (row.getDefinition().getViewType() !== 'list') return row;
  return readRecord(visit, getRouteDefForDetailRow(objectName, row.currentValues, 'detail'));
}
