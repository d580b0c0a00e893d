import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { store } from '../../state/store.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { readFresh } from './staleReads.ts';

/** The row's place in the cache. */
export function toReference(row: Row): ObjectDescrip {
  const key = row.getPrimaryKeyValue();
  const objectId = isLocalPrimaryKey(key) ? Number(getPrimaryKeyFromLocalPrimaryKey(key)) : 0;
  const reference = { objectType: row._getResourceName(), primaryKey: String(key ?? ''), objectId };
  return Object.assign(new ObjectDescrip(), reference);
}

/** What `addObject` is to be given to keep the values as the server's. */
export function toCacheArguments(row: Row, values: RecordValues = row.getCurrentValues()) {
  const { typeDefinition, viewType } = row.getDefinition();
  const { objectType, primaryKey } = toReference(row);
  const descriptor = Object.assign(new ObjectDescrip(), { objectType, primaryKey, payload: values });
  // Other views have a part of the record.
  const isPart = viewType !== Constants.DETAIL_VIEW;
  return [descriptor, isPart, typeDefinition] as const;
}

/** Keeps the values as the server's. Returns the object id, or "-1" where no records are kept. */
export async function addRowToCache(row: Row, values?: RecordValues): Promise<number | '-1'> {
  if (!(await isOfflineReadEnabled())) return '-1';
  try {
    return await (await PersistenceManager.getInstance()).addObject(...toCacheArguments(row, values));
  } catch (error) {
    VKCoreLogger.getLogger().error('addRowToCache: Exception: ', error);
    throw error;
  }
}

/** Returns the record as the server has it now, and keeps it so. */
export async function readIntoCache(row: Row): Promise<Row> {
  const fresh = await new RemoteDataProvider().refetchObject(row);
  await addRowToCache(fresh);
  return fresh;
}

/** Whether the record was removed. */
export async function deleteRowFromCache(row: Row): Promise<boolean> {
  try {
    if (!(await isOfflineReadEnabled())) return false;
    await (await PersistenceManager.getInstance()).deleteObject(toReference(row));
    return true;
  } catch (error) {
    VKCoreLogger.getLogger().error('deleteRowFromCache: Exception: ', error);
    return false;
  }
}

/** Lets the screens replace a record that they know by this key. */
export function publishSyncedRow(row: Row, key: unknown = row.getPrimaryKeyValue()): void {
  store.dispatch({ type: 'PTQ_PROCESSED_UPDATE', resource: row._getResourceName(), key: String(key), row });
}

/** Brings the cache and the screens what the server has now. Never fails. */
export async function refreshRow(row: Row): Promise<void> {
  if (!(await isOfflineReadEnabled())) return;
  try {
    const ask = () => new RemoteDataProvider().refetchObject(row);
    await readFresh(ask, async (fresh) => {
      fresh.setIsFavorite(row.isFavorite());
      // Its failure is logged. The screens get the record all the same.
      const keeping = addRowToCache(fresh).catch(() => {});
      publishSyncedRow(fresh);
      await keeping;
    });
  } catch (error) {
    VKCoreLogger.getLogger().info('backgroundRefreshRow failed: ', error);
  }
}

/** The cached record in the place of a row that was read before the server gave it its key. */
export async function findSyncedRow(row: Row): Promise<Row> {
  const { objectId, objectType } = toReference(row);
  if (objectId === 0 || !(await isOfflineReadEnabled())) return row;
  const manager = await PersistenceManager.getInstance();
  const primaryKey = await manager.getPrimaryKeyForObjectId(objectId);
  if (!primaryKey || isLocalPrimaryKey(primaryKey)) return row;
  const { payload } = await manager.getObject(Object.assign(new ObjectDescrip(), { objectType, primaryKey }));
  return payload ? new Row(row.getDefinition(), payload) : row;
}
