import { mergeRowsWithFavoriteFlag as flagRows } from '../../model/favorites.ts';
import { ServerFavorites } from '../remote/serverFavorites.ts';
import { withRecordsOr } from './deviceRecords.ts';

/**
 * Flags the rows that the user marked as favorites. Only the server knows them if the device stores no records, or
 * another tab has them.
 */
export async function mergeRowsWithFavoriteFlag(...[page, database, manyTypes]: Parameters<typeof flagRows>) {
  const source = await withRecordsOr<typeof database>(ServerFavorites.getInstance(), async () => database);
  await flagRows(page, source, manyTypes);
}
