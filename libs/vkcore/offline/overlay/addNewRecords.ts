import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { NewRecords } from '../newRecords.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { createMembership, type ListedRecords, listsType } from './listChanges.ts';
import { QueuedWrites } from './queuedWrites.ts';

/**
 * Puts new records on top of a list that lacks them. They may be on one of its further pages, though, and of a list without a
 * query only the server knows what belongs to it. Offline, a list that the device has kept gets them all the same: while they
 * waited for the server, they were there. Online it names them, for a screen that shows them still.
 */
export async function addNewRecords(
  manager: PersistenceManager,
  page: CollectionOfRows,
  list: ListedRecords,
): Promise<void> {
  const { cachedAt } = page;
  const isDoubtful = page.getHasMore() || !list.query;
  if (page.getOffset() > 0 || (isDoubtful && cachedAt === undefined)) return;
  const held = new Set(page.getRows().map((row) => String(row.getPrimaryKeyValue())));
  const missing = (await NewRecords.current.getMissingAt(cachedAt ?? Date.now(), manager)).filter(
    ({ objectType, primaryKey }) => listsType(list, objectType) && !held.has(primaryKey),
  );
  if (missing.length === 0) return;
  const belongs = createMembership(list);
  const rows = await toRows(manager, await manager.getSearchedObjects(missing), () => list.shape);
  const added = rows.filter((row) => belongs(row.getCurrentValues()));
  if (!isDoubtful || DeviceInfoProvider.getInstance().isOffline()) {
    page.setRows([...added, ...page.getRows()]);
    return;
  }
  // The page's own rows get their waiting changes later.
  const writes = await QueuedWrites.read(manager);
  for (const row of added) writes.show(row);
  page.createdSince = added.filter((row) => !writes.isDeleted(row) && belongs(row.getCurrentValues()));
}
