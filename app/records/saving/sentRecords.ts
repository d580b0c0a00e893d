import { type actions, type model, services, util } from 'vkcore';
import { readRecord } from '../readRecord.ts';
import { ScreenVisit } from '../screenVisit.ts';

export type RecordKey = string | number;

export const isRecordKey = (value: unknown): value is RecordKey =>
  typeof value === 'number' || (typeof value === 'string' && value !== '');

/** The key that the server gave a record, or the device's own while it waits. Undefined for a record that is gone. */
export async function findServerKey(key: RecordKey): Promise<RecordKey | undefined> {
  if (!util.Utility.isLocalPrimaryKey(key)) return key;
  const objectId = util.Utility.getPrimaryKeyFromLocalPrimaryKey(key);
  return new services.DataManager().findPrimaryKeyFromObjectId(objectId);
}

/** Reads a record that no screen shows. Undefined when nobody has it. */
export async function readUnseen(
  objectName: string,
  key: unknown,
  request: actions.RouteDef,
): Promise<model.Row | undefined> {
  const name = `${objectName}-${key}`;
  const visit = new ScreenVisit(name);
  try {
    return await readRecord(visit, request, name);
  } finally {
    visit.end();
  }
}
