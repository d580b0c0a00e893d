import { type actions, type model, services, util } from 'vkcore';
import { readRecord } from '../readRecord.ts';
import { ScreenVisit } from '../screenVisit.ts';

export type RecordKey = string | number;

export const isRecordKey = (value: unknown): value is RecordKey =>
  typeof value === 'number' || (typeof value === 'string' && value !== '');

/**
 * Returns the key that the server has given a record, or its local key while it's pending. Undefined if the record no
 * longer exists.
 */
export async function findServerKey(key: RecordKey): Promise<RecordKey | undefined> {
  if (!util.Utility.isLocalPrimaryKey(key)) return key;
  const objectId = util.Utility.getPrimaryKeyFromLocalPrimaryKey(key);
  return new services.DataManager().findPrimaryKeyFromObjectId(objectId);
}

/** Reads a record that isn't on the screen. Undefined if it can't be found. */
export async function readInBackground(
  objectName: string,
  key: unknown,
  request: actions.RouteDef,
): Promise<model.Row | undefined> {
  const name = `${objectName}-${key}`;
  const visit = new ScreenVisit(name);
  try {
    return await readRecord(visit, { ...request, isForApp: true }, name);
  } finally {
    visit.end();
  }
}
