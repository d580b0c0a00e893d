import { mergeRowsWithFavoriteFlag as flagRows } from '../model/favorites.ts';
import { isOfflineReadEnabled } from './offlineSwitches.ts';

/** Flags the rows that the user marked as favourites on this device, if it keeps records. */
export async function mergeRowsWithFavoriteFlag(...args: Parameters<typeof flagRows>): Promise<void> {
  if (await isOfflineReadEnabled()) await flagRows(...args);
}
