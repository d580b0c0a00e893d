import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { createLocalPage, toListRows } from '../../data/local/localPage.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { createComparison } from '../../model/childSort.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { containsWords, toSearchWords } from '../../util/searchText.ts';
import type { SortEntry } from '../query/criteria.ts';
import type { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { getRequestKey, readStoredAnswer } from './answers.ts';
import { ElasticSavedSearchProvider } from './elasticSavedSearchProvider.ts';
import { type SavedSearchQuery, writeSavedSearchBody } from './savedSearchRequest.ts';
import { getResultsPath, getSortCriteriaForSavedSearch, withPendingWrites } from './savedSearchResults.ts';
import { SearchSchema } from './searchSchema.ts';
import { createSearchTest, type SearchTest } from './searchTest.ts';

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

/** Removes records that don't match the search, for example because they or the date have changed since. */
function removeMismatchingRows(page: CollectionOfRows, { test }: SearchTest): void {
  page.setRows(page.rows.filter((row) => test(row.currentValues) !== false));
}

/** Never rejects, so that a list is shown even if its saved search is unknown. */
export const removeMismatches = (page: CollectionOfRows, resource: string, id: string): Promise<void> =>
  orElse('Failed to apply a saved search to records on the device: ', undefined, async () => {
    const saved = await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id, 'getStored');
    const search = await createSearchTest(resource, saved);
    removeMismatchingRows(page, search);
    if (search.isOfFavorites) page.setRows(page.rows.filter((row) => row.isFavorite()));
  });

/**
 * Adds records on the device that match a search, but are missing in its stored results. If the results are complete,
 * that's because the records or the date have changed since. Does nothing if only the server can evaluate the search.
 */
async function addStoredMatches(
  results: CollectionOfRows,
  { resource, sort }: SavedSearchQuery,
  { isComplete, dependsOnTime, isOfFavorites, test }: SearchTest,
  areComplete: boolean,
): Promise<void> {
  const { cachedAt } = results;
  if (!isComplete || (areComplete && cachedAt === undefined)) return;
  const storedAfter = areComplete && !dependsOnTime ? cachedAt : undefined;
  const stored = await withRecordsOr<readonly Row[]>([], async (manager) => {
    const records = isOfFavorites
      ? manager.getUserMarkedFavorites([resource])
      : manager.getObjectsWithQuery({ objectType: resource, storedAfter }, new Map());
    return toListRows(manager, await records);
  });
  const hasChanged = (row: Row) =>
    row.lastCached.getTime() > Number(cachedAt) || !test(row.currentValues, new Date(Number(cachedAt)));
  const listedKeys = new Set(results.rows.map((row) => row.getUniqueKey()));
  const missing = stored.filter(
    (row) => !listedKeys.has(row.getUniqueKey()) && test(row.currentValues) && (!areComplete || hasChanged(row)),
  );
  if (missing.length === 0) return;
  const rows = sortRows([...results.rows, ...missing], sort ?? []);
  // Records after the last one of this page belong to the next pages.
  const end =
    areComplete && results.hasMore ? rows.findLastIndex((row) => listedKeys.has(row.getUniqueKey())) + 1 : undefined;
  results.setRows(rows.slice(0, end));
  results.querySuccessful = true;
}

function sortRows(rows: readonly Row[], sort: readonly SortEntry[]): Row[] {
  const compare = createComparison(sort, rows[0]?.getDefinition().typeDefinition.attributes ?? new Map());
  return compare ? rows.toSorted((one, other) => compare(one.currentValues, other.currentValues)) : [...rows];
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
 * stored results, and all other records on the device that match. Keywords only work offline, and search all of these
 * results. `querySuccessful` is false if the device has no results. Never rejects, and never waits for the server.
 */
export function readSavedSearchResults({ keywords, ...query }: SavedSearchQuery): Promise<CollectionOfRows> {
  const { resource, id, offset } = query;
  const wasOffline = isOffline();
  const createEmptyPage = () => Object.assign(new CollectionOfRows(), { offset });
  return orElse('getSavedSearchResultLocal ERROR: ', createEmptyPage(), async () => {
    if (keywords && (!wasOffline || offset > 0)) return createEmptyPage();
    // Without the fields, stored results can't be found. This happens after the user has changed the language.
    if (!(await SearchSchema.current.isOnDevice(getRealTypeOfResource(resource)))) {
      return keywords
        ? createEmptyPage()
        : withPendingWrites(query, async () => createEmptyPage(), await createSearchTest(resource, null));
    }
    const saved = await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id, 'getStored');
    const search = await createSearchTest(resource, saved);
    const showsFavorites = wasOffline && search.isOfFavorites;
    const read = async () => {
      const seenPage = keywords ? undefined : await readPage(query, saved);
      const results = seenPage ?? (wasOffline ? await readAllSeen(query, saved) : createEmptyPage());
      const sort = await getSortCriteriaForSavedSearch(query, saved);
      removeMismatchingRows(results, search);
      if (wasOffline && !(seenPage && offset > 0) && !query.criteria?.length) {
        const areComplete = !search.isOfFavorites && (seenPage !== undefined || !results.hasMore);
        await addStoredMatches(results, { ...query, sort }, search, areComplete);
      }
      return Object.assign(results, { offset, sort });
    };
    const page = await withPendingWrites(query, read, search);
    // Pending changes of other records can affect these, such as a call with an account that had no contact for long.
    if (wasOffline) removeMismatchingRows(page, search);
    // The user may have removed stars since the results were stored. New records have none at first.
    if (showsFavorites) page.setRows(page.rows.filter((row) => row.isFavorite()));
    if (keywords) page.setRows(filterRowsBySearchText(page.rows, keywords));
    return page;
  });
}
