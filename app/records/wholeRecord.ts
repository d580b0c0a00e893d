import type { model } from 'vkcore';
import { getCurrentRow } from '../navigation/actionHandler.ts';
import { getRouteDefForDetailRow } from '../navigation/routeDefHelper.ts';
import { readRecord } from './readRecord.ts';
import type { ScreenVisit } from './screenVisit.ts';

/** The record that the user came from, with what belongs to it, which lists do not have. Undefined when nobody has it. */
export async function readCurrentRecord(visit: ScreenVisit, objectName: string): Promise<model.Row | undefined> {
  const row = getCurrentRow();
  if (!row) throw new Error('No record was opened');
  if (row.getDefinition().getViewType() !== 'list') return row;
  return readRecord(visit, getRouteDefForDetailRow(objectName, row.getCurrentValues(), 'detail'));
}
