import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { createLocalPage, toListRows } from '../../data/local/localPage.ts';
import { applyPendingChanges, deliverPage } from '../../data/manager/pageDelivery.ts';
import { applyPendingWrites } from '../../data/manager/recordSearch.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { readWithQueue } from '../../data/writes/staleReads.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { sortItems } from '../../model/childSort.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import { containsWords, toSearchWords } from '../../util/searchText.ts';
import type { RecordValues } from '../../util/values.ts';
import { type Criterion, getConditions, isGroup, type SortEntry } from '../query/criteria.ts';
import { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { fetchPage, getRequestKey, readStoredAnswer, searchRemote } from './answers.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { ElasticSavedSearchProvider } from './elasticSavedSearchProvider.ts';
import { FieldMapping } from './fieldMapping.ts';
import { type SavedSearchQuery, writeSavedSearchBody } from './savedSearchRequest.ts';
import { canCallService } from './searchCalls.ts';
import { SearchSchema } from './searchSchema.ts';
import { toAppSort } from './translation.ts';
import { adaptActivityTimes, createDateTest } from './userDates.ts';

async function getSortCriteriaForSavedSearch({ resource, sort }: SavedSearchQuery, saved: ElasticSavedSearch | null) {
  return sort?.length ? sort : ((saved?.sort && (await toAppSort(resource, saved.sort))) ?? undefined);
}

/**
 * Returns the path to the results of a search that isn't listed for the user, such as that of a card on the home page.
 * Undefined if the query changes the search, because unlisted searches can only run unchanged.
 */
async function getResultsPath(query: SavedSearchQuery): Promise<string | undefined> {
  const { resource, id, limit, offset, sort, criteria, keywords } = query;
  const entity = await ElasticEntityHandler.getInstance().getElasticEntity(resource);
  if (!entity || offset > 0 || sort?.length || criteria?.length || keywords) return undefined;
  const unlisted = new ElasticSavedSearch({ _entity: entity.entityName, queryUuid: id, name: '' });
  return unlisted.getSavedSearchRequest(limit);
}

async function executeSavedSearch(
  query: SavedSearchQuery,
  saved: ElasticSavedSearch | null,
): Promise<CollectionOfRows> {
  const { resource, id, isNotStored } = query;
  if (saved) return searchRemote(await writeSavedSearchBody(saved, query), resource, !isNotStored);
  const path = await getResultsPath(query);
  if (!path) throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `${resource} has no saved search ${id}`);
  return fetchPage((handler) => handler.invokeElasticGet(path), { resource, key: isNotStored ? undefined : path });
}

/**
 * Adds pending writes to a page. Only the server can evaluate most saved searches, so all records that it doesn't know
 * yet are put on top, unless they clearly don't match. New records of the type "callsToLog" are created as
 * appointments, so that type's own query is needed to find them.
 */
async function withPendingWrites(
  { resource, criteria }: SavedSearchQuery,
  read: () => Promise<CollectionOfRows>,
  saved: ElasticSavedSearch | null,
): Promise<CollectionOfRows> {
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  const queryNames = resource === 'callsToLog' ? ['defaultCTL'] : [];
  const canContain = await createMatchTest(resource, saved);
  const dynamicParams = criteria?.length ? [] : await toParams(resource, saved);
  return deliverPage({ read, list: { ...describeList({ shape, queryNames, dynamicParams }), canContain } });
}

/**
 * Returns the conditions of a search that only depends on choices, such as a status. The device can evaluate these, and
 * add records to the results that the user has just changed. Empty for other searches.
 */
async function toParams(resource: string, saved: ElasticSavedSearch | null): Promise<readonly QueryParam[]> {
  const fields = saved && !saved.keywords && (await FieldMapping.of(resource, 'getStored'));
  const conditions = getConditions(saved?.qParams);
  const params = conditions.flatMap((each) => {
    if (!fields || isGroup(each) || each.op === '$ne' || !createChoiceTest(each, fields)) return [];
    const { attribute, value, values = [value] } = each;
    return new QueryParam({ id: fields.attributeOf(attribute) ?? '', operator: 'in', value: values.join() });
  });
  const names = new Set(params.map(({ id }) => id));
  return names.size === conditions.length ? params : [];
}

/** Returns a test that is false for records whose choices, such as their status, don't match the search. */
async function createMatchTest(resource: string, saved: ElasticSavedSearch | null) {
  const fields = saved && (await FieldMapping.of(resource, 'getStored'));
  const tests = getConditions(saved?.qParams).flatMap((each) => (fields && createChoiceTest(each, fields)) || []);
  return (record: RecordValues) => tests.every((isMet) => isMet(record));
}

/** Undefined for conditions on anything else than a choice. */
function createChoiceTest(criterion: Criterion, fields: FieldMapping) {
  if (isGroup(criterion)) return undefined;
  const { op, value, values = [value] } = criterion;
  const attribute = fields.attributeOf(criterion.attribute);
  const isChoice = values.every((each) => typeof each === 'string' && /^[A-Z\d_]+$/.test(each));
  if (!attribute || !isChoice || !(op === '$eq' || op === '$ne' || op === '$in')) return undefined;
  return ({ [attribute]: own }: RecordValues) => !own || values.includes(own) === (op !== '$ne');
}

/** Returns null for a search that isn't listed, or if the list can't be loaded and the search can run without it. */
async function findSavedSearch(query: SavedSearchQuery): Promise<ElasticSavedSearch | null> {
  try {
    return await ElasticSavedSearchProvider.getInstance().getSavedSearch(query.resource, query.id);
  } catch (error) {
    if (!canCallService() || !(await getResultsPath(query))) throw error;
    return null;
  }
}

export function fetchSavedSearchResults(query: SavedSearchQuery): Promise<CollectionOfRows> {
  const { resource, keywords, offset } = query;
  return logged('getSavedSearchResult ERROR: ', async () => {
    const saved = await findSavedSearch(query);
    const read = async () => {
      const page = await executeSavedSearch(query, saved);
      page.setSort(await getSortCriteriaForSavedSearch(query, saved));
      return page;
    };
    if (!keywords || offset > 0) return withPendingWrites(query, read, saved);
    return readWithQueue(async () => {
      const page = await read();
      await applyPendingWrites(page, keywords, [resource]);
      return page;
    });
  });
}

async function readPage(query: SavedSearchQuery, saved: ElasticSavedSearch | null) {
  if (!saved) {
    const path = await getResultsPath(query);
    return path === undefined ? undefined : readStoredAnswer(path);
  }
  return readStoredAnswer(getRequestKey(await writeSavedSearchBody(saved, query)));
}

/**
 * Joins consecutive pages in the same sort order, as far as the user has seen them and the device has stored them.
 * Undefined if the first page is missing.
 */
async function readSeenPages(
  query: SavedSearchQuery,
  saved: ElasticSavedSearch | null,
  offset = 0,
): Promise<CollectionOfRows | undefined> {
  const page = await readPage({ ...query, offset }, saved);
  const followingPages = page?.hasMore ? await readSeenPages(query, saved, offset + query.limit) : undefined;
  return page && followingPages
    ? createLocalPage([...page.rows, ...followingPages.rows], {
        hasMore: followingPages.hasMore,
        cachedAt: page.cachedAt,
      })
    : page;
}

/**
 * Returns all stored results in the requested sort order. If more were stored in the search's own order, includes
 * those.
 */
async function readAllSeen(query: SavedSearchQuery, saved: ElasticSavedSearch | null): Promise<CollectionOfRows> {
  const [inRequestedOrder, inOwnOrder] = await Promise.all([
    readSeenPages(query, saved),
    query.sort?.length ? readSeenPages({ ...query, sort: undefined }, saved) : undefined,
  ]);
  const longerResults =
    inOwnOrder && inOwnOrder.rows.length > (inRequestedOrder?.rows.length ?? -1) ? inOwnOrder : inRequestedOrder;
  if (!longerResults) return new CollectionOfRows();
  const rows =
    longerResults === inRequestedOrder
      ? longerResults.rows
      : sortRows([...(inRequestedOrder?.rows ?? []), ...longerResults.rows], query.sort ?? []);
  // Pages that were seen at different times may contain the same record.
  return createLocalPage([...new Map(rows.map((row) => [row.getUniqueKey(), row])).values()], {
    hasMore: longerResults.hasMore,
    isCachedAnswer: !longerResults.hasMore,
    cachedAt: longerResults.cachedAt,
  });
}

/**
 * Removes records that no longer match: the results may be from an earlier day, or the records may have changed since,
 * such as leads that were converted.
 */
async function removeOutdated(
  results: CollectionOfRows,
  query: SavedSearchQuery,
  saved: ElasticSavedSearch,
): Promise<void> {
  const { isOutside } = await adaptActivityTimes(await writeSavedSearchBody(saved, query), query.resource);
  const canMatch = await createMatchTest(query.resource, saved);
  const fields = await FieldMapping.of(query.resource, 'getStored');
  const dateTests = getConditions(saved.qParams).flatMap((each) => (fields && createDateTest(each, fields)) || []);
  const now = new Date();
  const isOver = (row: Row) => isOutside(row) || dateTests.some((isMet) => isMet(row, now) === false);
  results.setRows(results.rows.filter((row) => !isOver(row) && canMatch(row.currentValues)));
}

/** Never rejects, so that a list is shown even if its saved search is unknown. */
export const removeMismatches = (page: CollectionOfRows, resource: string, id: string): Promise<void> =>
  orElse('Failed to apply a saved search to records on the device: ', undefined, async () => {
    const saved = await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id, 'getStored');
    if (!saved) return;
    await removeOutdated(page, { resource, id, limit: page.rows.length, offset: 0 }, saved);
    if (isOfFavorites(saved)) page.setRows(page.rows.filter((row) => row.isFavorite()));
  });

/**
 * Adds records that match a saved search only because of the time that has passed since its results were stored, such
 * as tasks that have become overdue. Finds them in the results of searches that share all its other conditions, because
 * the device can't evaluate those.
 */
async function addNewMatches(
  results: CollectionOfRows,
  { resource, limit, sort }: SavedSearchQuery,
  saved: ElasticSavedSearch,
): Promise<void> {
  const { cachedAt } = results;
  const fields = await FieldMapping.of(resource, 'getStored');
  const conditions = getConditions(saved.qParams).map((condition) => ({
    text: JSON.stringify(condition),
    isMet: fields && createDateTest(condition, fields),
  }));
  const otherConditions = conditions.filter(({ isMet }) => !isMet);
  if (cachedAt === undefined || saved.keywords || otherConditions.length === conditions.length) return;
  const isMatch = (row: Row, now: Date) => conditions.every(({ isMet }) => !isMet || isMet(row, now) === true);
  const searches = await ElasticSavedSearchProvider.getInstance().getSavedSearches(resource, 'getStored');
  const matches = [...searches.values()].map(async (other) => {
    const sharedConditions = new Set(getConditions(other.qParams).map((condition) => JSON.stringify(condition)));
    const isWider = otherConditions.every(({ text }) => sharedConditions.has(text));
    const page = isWider && (await readSeenPages({ resource, id: other.queryUuid, limit, offset: 0 }, other));
    if (!page) return [];
    await applyPendingChanges(page, undefined);
    // Pending changes may affect the other conditions.
    const unchangedRows = page.rows.filter((row) => row.snapshots.length === 1);
    return unchangedRows.filter((row) => isMatch(row, new Date()) && !isMatch(row, new Date(cachedAt)));
  });
  const newRows = (await Promise.all(matches)).flat();
  if (newRows.length === 0) return;
  const rows = new Map([...newRows, ...results.rows].map((row) => [row.getUniqueKey(), row]));
  results.setRows(sortRows([...rows.values()], sort ?? []));
}

const requiresStar = (criterion: Criterion) =>
  !isGroup(criterion) &&
  criterion.attribute === Constants.USER_FAVORITE_FIELD &&
  criterion.op === '$eq' &&
  String(criterion.value) === 'true';

const isOfFavorites = (saved: ElasticSavedSearch | null) => getConditions(saved?.qParams).some(requiresStar);

/** Adds the user's favorites that the stored results lack, unless the device can't evaluate the other conditions. */
async function addFavorites(
  results: CollectionOfRows,
  { resource, sort }: SavedSearchQuery,
  saved: ElasticSavedSearch,
): Promise<void> {
  const fields = await FieldMapping.of(resource, 'getStored');
  const otherConditions = getConditions(saved.qParams).filter((each) => !requiresStar(each));
  const tests = otherConditions.map((each) => fields && createChoiceTest(each, fields));
  if (saved.keywords || tests.includes(undefined)) return;
  const favorites = await withRecordsOr<readonly Row[]>([], async (manager) =>
    toListRows(manager, await manager.getUserMarkedFavorites([resource])),
  );
  const newRows = favorites.filter((row) => !results.hasRow(row) && tests.every((isMet) => isMet?.(row.currentValues)));
  if (newRows.length === 0) return;
  results.setRows(sortRows([...results.rows, ...newRows], sort ?? []));
  results.querySuccessful = true;
}

function sortRows(rows: readonly Row[], sort: readonly SortEntry[]): Row[] {
  const byValues = new Map(rows.map((row) => [row.currentValues, row]));
  const sorted = [...byValues.keys()];
  sortItems(sorted, sort, rows[0]?.getDefinition().typeDefinition.attributes ?? new Map());
  return sorted.flatMap((values) => byValues.get(values) ?? []);
}

/** Returns the rows that contain every word of the text in their search attributes, as the server would. */
export function filterRowsBySearchText(rows: readonly Row[], text: string): Row[] {
  const words = toSearchWords(text);
  return rows.filter((row) =>
    containsWords(row.currentValues, row.getDefinition().typeDefinition.getSearchAttribues(), words),
  );
}

/**
 * Returns a page of a saved search as the user last saw it. If it isn't stored and the device is offline, returns all
 * stored results. Keywords only work offline, and search all of these results. `querySuccessful` is false if the device
 * has no results. Never rejects, and never waits for the server.
 */
export function readSavedSearchResults({ keywords, ...query }: SavedSearchQuery): Promise<CollectionOfRows> {
  const { resource, id, offset } = query;
  const wasOffline = isOffline();
  const createEmptyPage = () => Object.assign(new CollectionOfRows(), { offset });
  return orElse('getSavedSearchResultLocal ERROR: ', createEmptyPage(), async () => {
    if (keywords && (!wasOffline || offset > 0)) return createEmptyPage();
    // Without the fields, stored results can't be found. This happens after the user has changed the language.
    if (!(await SearchSchema.current.isOnDevice(getRealTypeOfResource(resource)))) {
      return keywords ? createEmptyPage() : withPendingWrites(query, async () => createEmptyPage(), null);
    }
    const saved = await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id, 'getStored');
    const showsFavorites = wasOffline && isOfFavorites(saved);
    const read = async () => {
      const seenPage = keywords ? undefined : await readPage(query, saved);
      const results = seenPage ?? (wasOffline ? await readAllSeen(query, saved) : createEmptyPage());
      const sort = await getSortCriteriaForSavedSearch(query, saved);
      if (saved) await removeOutdated(results, query, saved);
      if (wasOffline && saved && offset === 0 && !query.criteria?.length)
        await addNewMatches(results, { ...query, sort }, saved);
      if (showsFavorites && saved && offset === 0 && !query.criteria?.length)
        await addFavorites(results, { ...query, sort }, saved);
      return Object.assign(results, { offset, sort });
    };
    const page = await withPendingWrites(query, read, saved);
    // The user may have removed stars since the results were stored. New records have none at first.
    if (showsFavorites) page.setRows(page.rows.filter((row) => row.isFavorite()));
    if (keywords) page.setRows(filterRowsBySearchText(page.rows, keywords));
    return page;
  });
}
