import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { CollectionOfRows } from './collectionOfRows.ts';

interface FavoritesStore {
  getUserMarkedFavorites(
    objectTypes: readonly string[],
  ): Promise<readonly { readonly objectType: string; readonly primaryKey: unknown }[]>;
}

/** Flags the rows that the user marked as favourites on this device. With `manyTypes` the page holds several types. */
export async function mergeRowsWithFavoriteFlag(
  page: CollectionOfRows,
  database: FavoritesStore,
  manyTypes = false,
): Promise<void> {
  const rows = page.getRows();
  const types = [...new Set((manyTypes ? rows : rows.slice(0, 1)).map((row) => row._getResourceName()))];
  if (types.length === 0) return;
  try {
    const favorites = await database.getUserMarkedFavorites(types);
    const keys = new Set(favorites.map(({ objectType, primaryKey }) => `${objectType}_${primaryKey}`));
    for (const row of rows) {
      if (keys.has(`${row._getResourceName()}_${row.getPrimaryKeyValue()}`)) row.setIsFavorite(true);
    }
  } catch (error) {
    VKCoreLogger.getLogger().error('Error in mergeRowsWithFavoriteFlag: ', error);
  }
}
