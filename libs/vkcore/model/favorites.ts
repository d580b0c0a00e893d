import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { RecordValues } from '../util/values.ts';
import type { CollectionOfRows } from './collectionOfRows.ts';

interface FavoritesStore {
  getUserMarkedFavorites(
    objectTypes: readonly string[],
  ): Promise<readonly { readonly objectType: string; readonly primaryKey: unknown }[]>;
}

/**
 * Flags the rows that are among the favorites in `database`. `manyTypes` must be true if the page contains several
 * types.
 */
export async function mergeRowsWithFavoriteFlag(
  page: CollectionOfRows,
  database: FavoritesStore,
  manyTypes = false,
): Promise<void> {
  const rows = page.rows;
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

/** Returns "y" or "n", as stored in the database. Undefined if the payload doesn't have the field. */
export function getFavoriteFieldValueFromPayload(payload: RecordValues, field: string): 'y' | 'n' | undefined {
  const value = payload[field];
  if (value === undefined || value === null) return undefined;
  return value === true || /^(y|yes|true)$/i.test(String(value)) ? 'y' : 'n';
}

/** Whether a queued favorite mark is for the record with this local key. */
export function doesPayloadContainFavoriteAndLocalKey(payload: RecordValues, localKey: string): boolean {
  return payload.favoriteValue !== undefined && payload.objectId === localKey;
}
