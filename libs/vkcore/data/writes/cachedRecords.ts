import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { store } from '../../state/store.ts';
import { getPrimaryKeyFromLocalPrimaryKey, getPrimaryKeyFromObjectId, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { refreshAliasCopies } from './aliasCopies.ts';
import { readFresh } from './staleReads.ts';

/** Returns the descriptor under which the cache stores the row. */
export function toReference(row: Row): ObjectDescrip {
  const key = row.getPrimaryKeyValue();
  const objectId = isLocalPrimaryKey(key) ? Number(getPrimaryKeyFromLocalPrimaryKey(key)) : 0;
  const reference = { objectType: row._getResourceName(), primaryKey: String(key ?? ''), objectId };
  return Object.assign(new ObjectDescrip(), reference);
}

/** Returns the arguments for `addObject` that cache the values as the server's. */
export function toCacheArguments(row: Row, values: RecordValues = row.currentValues) {
  const { typeDefinition, viewType } = row.getDefinition();
  const { objectType, primaryKey } = toReference(row);
  const descriptor = Object.assign(new ObjectDescrip(), {
    objectType,
    primaryKey,
    payload: values,
    savedValues: row.savedValues,
  });
  // Other views contain only some of the record's values.
  const isPart = viewType !== Constants.DETAIL_VIEW;
  return [descriptor, isPart, typeDefinition] as const;
}

/**
 * Caches the record as the server's version, or the given older values. Returns the object ID, or "-1" if the device
 * doesn't cache records.
 */
export const addRowToCache = (row: Row, values?: RecordValues): Promise<number | '-1'> =>
  logged('addRowToCache: Exception: ', () =>
    withRecordsOr<number | '-1'>('-1', async (manager) => {
      if (!values) await refreshAliasCopies(manager, row._getResourceName(), row);
      return manager.addObject(...toCacheArguments(row, values));
    }),
  );

/** Caches a new record of the server, and adds it to lists whose cached answers lack it, like the user's own. */
export async function cacheCreated(row: Row): Promise<void> {
  const objectId = Number(await addRowToCache(row));
  await withRecordsOr(undefined, (manager) =>
    manager.addToLocalKeyMap(getPrimaryKeyFromObjectId(objectId), String(row.getPrimaryKeyValue())),
  );
}

/** Returns the record's object ID. Caches the record again if the device has dropped it since it was opened. */
export async function ensureCached(row: Row): Promise<number> {
  const { objectType, primaryKey, objectId } = toReference(row);
  if (objectId > 0) return objectId;
  const manager = await PersistenceManager.getInstance();
  const cachedId = await manager.getObjectIdForPrimaryKey(objectType, primaryKey);
  return cachedId ?? Math.max(0, Number(await addRowToCache(row, row.getSnapshot())));
}

/** Returns whether the record was removed. */
export const deleteRowFromCache = (row: Row): Promise<boolean> =>
  orElse('deleteRowFromCache: Exception: ', false, () =>
    withRecordsOr(false, async (manager) => {
      await manager.deleteObject(toReference(row));
      return true;
    }),
  );

/** Sends the new row to screens that know the record by `key`. */
export function publishSyncedRow(row: Row, key: unknown = row.getPrimaryKeyValue()): void {
  store.dispatch({ type: 'PTQ_PROCESSED_UPDATE', resource: row._getResourceName(), key: String(key), row });
}

/**
 * Reads the record from the server, and updates the cache and the screens. Never rejects. Returns undefined if the
 * record can't be read, or if the device stores no records.
 */
export async function refreshRow(row: Row): Promise<Row | undefined> {
  if (!(await isOfflineReadEnabled())) return undefined;
  try {
    const refetch = () => new RemoteDataProvider().refetchObject(row);
    return await readFresh(refetch, async (fresh) => {
      fresh.setIsFavorite(row.isFavorite());
      // `addRowToCache` has logged the error. The screens get the record anyway.
      const caching = addRowToCache(fresh).catch(() => {});
      publishSyncedRow(fresh);
      await caching;
      return fresh;
    });
  } catch (error) {
    VKCoreLogger.getLogger().info('backgroundRefreshRow failed: ', error);
    return undefined;
  }
}

/** Returns the cached record if the server has assigned its key since the row was read. Otherwise returns the row. */
export async function findSyncedRow(row: Row): Promise<Row> {
  const { objectId, objectType } = toReference(row);
  if (objectId === 0 || !(await isOfflineReadEnabled())) return row;
  const manager = await PersistenceManager.getInstance();
  const primaryKey = await manager.getPrimaryKeyForObjectId(objectId);
  if (!primaryKey || isLocalPrimaryKey(primaryKey)) return row;
  const { payload } = await manager.getObject({ objectType, primaryKey });
  return payload ? new Row(row.getDefinition(), payload) : row;
}
