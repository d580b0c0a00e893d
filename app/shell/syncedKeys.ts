import { type model, state } from 'vkcore';

/** Name and value of the attribute that identifies a record or an item. */
interface Key {
  readonly name: string;
  readonly value: unknown;
}

const findSynced = (objectName: string) => state.store.getState().ptq.processed?.[objectName] ?? {};

/**
 * Returns the key that the server has given a new record. Open menus and questions still refer to the record by its
 * local key. Undefined if the record hasn't been synced since the app started.
 */
export const findKeyAfterSync = (objectName: string, { name, value }: Key): unknown =>
  findSynced(objectName)[String(value)]?.row.get(name);

/** Returns the key that the server has given a new item of the record. Undefined if the item hasn't been synced. */
export function findItemKeyAfterSync(row: model.Row, { value }: Key): unknown {
  const versions = Object.values(findSynced(row._getResourceName())).map((entry) => entry?.row);
  const synced = versions.filter((version) => version?.getUniqueKey() === row.getUniqueKey());
  return synced.map((version) => version?.localToRemoteKeyMap[String(value)]).find((key) => key !== undefined);
}
