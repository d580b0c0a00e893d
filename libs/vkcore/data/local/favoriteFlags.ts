import { isFavoritesEnabled } from '../../definition/featureSwitches.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { mergeRowsWithFavoriteFlag as flagRows } from '../../model/favorites.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { withTimeLimit } from '../../runtime/wait.ts';
import { ServerFavorites } from '../remote/serverFavorites.ts';
import { withRecordsOr } from './deviceRecords.ts';

/** Minimum time between requests for favorites that were marked on another device, in milliseconds. */
const refreshInterval = 10 * 60_000;

/**
 * Maximum time that a page waits for these favorites, in milliseconds. If they arrive later, only the next page shows
 * them, and no other page waits.
 */
const maximumDelay = 2000;

/**
 * Flags the rows that the user marked as favorites. Asks the server if the device stores no records, or another tab
 * uses the database.
 */
export async function mergeRowsWithFavoriteFlag(...[page, database, manyTypes]: Parameters<typeof flagRows>) {
  const source = await withRecordsOr<typeof database>(ServerFavorites.getInstance(), async () => database);
  await flagRows(page, source, manyTypes);
  if (source === database) await withRecordsOr(undefined, (manager) => addFromServer(page, manager));
}

/** Flags and stores favorites that the user marked on another device. Never rejects. */
async function addFromServer({ rows }: CollectionOfRows, manager: PersistenceManager): Promise<void> {
  const unmarked = rows.filter((row) => !row.isFavorite());
  if (unmarked.length === 0 || !(await isFavoritesEnabled())) return;
  const favorites = ServerFavorites.getInstance();
  const types = [...new Set(unmarked.map((row) => row._getResourceName()))];
  // The request handler has logged the error.
  const answer = favorites.getUserMarkedFavorites(types, refreshInterval).catch(() => undefined);
  const found = await withTimeLimit(answer, favorites.isSlow ? 0 : maximumDelay, Runtime.current.ended);
  if (!found) favorites.isSlow = true;
  const keys = new Set(found?.map(({ objectType, primaryKey }) => `${objectType} ${primaryKey}`));
  for (const row of unmarked) {
    const [type, key] = [row._getResourceName(), row.getPrimaryKeyValue()];
    if (!keys.has(`${type} ${key}`) || favorites.wasChanged(type, key)) continue;
    row.setIsFavorite(true);
    // The database has logged the error.
    await manager.setUserFavoriteValue(type, String(key), true).catch(() => {});
  }
}
