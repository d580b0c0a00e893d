import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { NewRecords } from '../newRecords.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { createMembership, type ListedRecords, listsType } from './listChanges.ts';

/**
 * Puts new records on top of a list that lacks them. Where the list has further pages, they may be on one of those, unless
 * the device kept it and nobody can be asked for these.
 */
export async function addNewRecords(
  manager: PersistenceManager,
  page: CollectionOfRows,
  list: ListedRecords,
): Promise<void> {
  const { keptAt } = page;
  const isLastWord = keptAt !== undefined && DeviceInfoProvider.getInstance().isOffline();
  if (page.getOffset() > 0 || (page.getHasMore() && !isLastWord)) return;
  const held = new Set(page.getRows().map((row) => String(row.getPrimaryKeyValue())));
  const missing = NewRecords.current
    .getUnknownAt(keptAt ?? Date.now())
    .filter(({ objectType, primaryKey }) => listsType(list, objectType) && !held.has(primaryKey));
  if (missing.length === 0) return;
  const belongs = createMembership(list);
  const rows = await toRows(manager, await manager.getSearchedObjects(missing), () => list.shape);
  page.setRows([...rows.filter((row) => belongs(row.getCurrentValues())), ...page.getRows()]);
}
