import { mergeRowsWithFavoriteFlag as flagRows } from '../model/favorites.ts';
import { isOfflineReadEnabled } from './offlineSwitches.ts';

/** Flags the rows that the user marked as favorites on this device. Does nothing if the device stores no records. */
export async function mergeRowsWithFavoriteFlag(...args: Parameters<typeof flagRows>): Promise<void> {
  if (await isOfflineReadEnabled()) await flagRows(...args);
}
