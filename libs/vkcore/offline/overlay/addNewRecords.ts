import { isOffline } from '../../device/deviceInfoProvider.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Query } from '../../model/query.ts';
import { indexLag } from '../newRecords.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { createMembership, type ListedRecords, listsType } from './listChanges.ts';
import { placeRows } from './placeRows.ts';
import { createQueryTest } from './queryTest.ts';
import { QueuedWrites } from './queuedWrites.ts';

/**
 * Adds new records to a list that lacks them, and moves changed ones to their new places. The search service and older
 * cached answers don't contain new records yet, and users who miss a saved record save it again. If the list has no
 * query or has more pages, only the server knows whether they belong there. Offline, a cached list gets them anyway,
 * because the user saw them there while they were pending. Online, they go into `createdSince`, for screens that still
 * show them.
 */
export async function addNewRecords(
  manager: PersistenceManager,
  page: CollectionOfRows,
  list: ListedRecords,
): Promise<void> {
  const { cachedAt } = page;
  if (cachedAt !== undefined) {
    await followMoves(manager, page, list, cachedAt);
    placeRows(
      page,
      page.rows.filter(({ lastCached }) => lastCached.getTime() > cachedAt),
      list,
    );
  }
  const isUncertain = page.hasMore || !list.query;
  if (page.offset > 0 || (isUncertain && cachedAt === undefined)) return;
  const listedKeys = new Set(page.rows.map((row) => String(row.getPrimaryKeyValue())));
  const answeredAt = cachedAt ?? Date.now();
  const missing = (await manager.getCreatedRecords()).filter(
    ({ objectType, primaryKey, savedAt }) =>
      answeredAt - savedAt < indexLag && listsType(list, objectType) && !listedKeys.has(primaryKey),
  );
  if (missing.length === 0) return;
  const belongsToList = createMembership(list);
  const rows = await toRows(manager, await manager.getSearchedObjects(missing), () => list.shape);
  const added = rows.filter((row) => belongsToList(row.currentValues));
  if (!isUncertain || isOffline()) {
    placeRows(page, added, list);
    return;
  }
  // The page's own rows get their pending changes later.
  const writes = await QueuedWrites.read(manager);
  for (const row of added) writes.show(row);
  page.createdSince = added.filter((row) => !writes.isDeleted(row) && belongsToList(row.currentValues));
}

/**
 * Removes the records that have left a list since its answer was cached, such as a contact who has moved to another
 * account, and adds those that have moved there. Only uses conditions that the server can't evaluate differently.
 */
async function followMoves(
  manager: PersistenceManager,
  page: CollectionOfRows,
  list: ListedRecords,
  cachedAt: number,
): Promise<void> {
  const { objectType, query, queryValues, shape } = list;
  const conditions = query?.getParams() ?? [];
  const params = conditions.filter(({ id, operator = 'equals' }) => {
    // Servers sort texts in another way, and all-day appointments have times of their own.
    const isComparable = !/^(?:string|datetime)$/.test(shape.typeDefinition.attributes.get(id)?.type ?? 'string');
    return (isComparable ? /^(?:equals|in|between|[gl]te?)$/i : /^(?:equals|in)$/i).test(operator);
  });
  const hasAlternatives = conditions.some(({ conjunction }) => conjunction?.toLowerCase() === 'or');
  if (params.length === 0 || hasAlternatives) return;
  const certain = Object.assign(new Query({ id: '', type: 'qbe' }), { params });
  const isMatch = createQueryTest(certain, queryValues, shape.typeDefinition);
  const remaining = page.rows.filter((row) => isMatch(row.currentValues, true));
  page.setRows(remaining);
  if (params.length < conditions.length || page.hasMore || page.offset > 0 || !isOffline()) return;
  const listedKeys = new Set(remaining.map((row) => String(row.getPrimaryKeyValue())));
  const conditionSet = certain.calculateQBEQuerySet(queryValues, shape);
  const selection = { objectType, storedAfter: cachedAt };
  const matches = await manager.getObjectsWithQuery(selection, conditionSet, shape.typeDefinition);
  const moved = matches.filter(({ primaryKey }) => !listedKeys.has(primaryKey));
  placeRows(page, await toRows(manager, moved, () => shape), list);
}
