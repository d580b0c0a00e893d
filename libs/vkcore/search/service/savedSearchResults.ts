import { Constants } from '../../constants/index.ts';
import { createLocalPage } from '../../data/local/localPage.ts';
import { joinQueries } from '../../data/manager/listConditions.ts';
import { deliverPage } from '../../data/manager/pageDelivery.ts';
import { applyPendingWrites } from '../../data/manager/recordSearch.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { sortItems } from '../../model/childSort.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { matchText, toSearchWords } from '../../util/searchText.ts';
import type { SortEntry } from '../query/criteria.ts';
import { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { fetchPage, getRequestKey, readStoredAnswer, searchRemote } from './answers.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { ElasticSavedSearchProvider } from './elasticSavedSearchProvider.ts';
import { type SavedSearchQuery, writeSavedSearchBody } from './savedSearchRequest.ts';
import { canCallService } from './searchCalls.ts';
import { SearchSchema } from './searchSchema.ts';
import { toAppSort } from './translation.ts';

async function getSortCriteriaForSavedSearch({ resource, sort }: SavedSearchQuery, saved: ElasticSavedSearch | null) {
  return sort?.length ? sort : ((saved?.sort && (await toAppSort(resource, saved.sort))) ?? undefined);
}

/** A search that is not listed for the user, such as a home card's, can only be run as it is. */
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
  const { resource, id, isNotKept } = query;
  if (saved) return searchRemote(await writeSavedSearchBody(saved, query), resource, !isNotKept);
  const path = await getResultsPath(query);
  if (!path) throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `${resource} has no saved search ${id}`);
  return fetchPage((handler) => handler.invokeElasticGet(path), { resource, key: isNotKept ? undefined : path });
}

/**
 * Only the server can tell what a saved search finds, so all records that it does not know yet are on top. Calls to log are
 * made as appointments, and their own query tells which of these they are.
 */
async function withWaitingWrites(resource: string, page: CollectionOfRows): Promise<CollectionOfRows> {
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  const conditions = joinQueries(shape, resource === 'callsToLog' ? ['defaultCTL'] : []);
  return deliverPage({ read: async () => page, list: { shape, conditions } });
}

/** Null for a search that is not listed, or that can be run also without what the list says of it. */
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
    const page = await executeSavedSearch(query, saved);
    page.setSort(await getSortCriteriaForSavedSearch(query, saved));
    if (!keywords || offset > 0) return withWaitingWrites(resource, page);
    await applyPendingWrites(page, keywords, [resource]);
    return page;
  });
}

async function readPage(query: SavedSearchQuery, saved: ElasticSavedSearch | null) {
  const key = saved ? getRequestKey(await writeSavedSearchBody(saved, query)) : await getResultsPath(query);
  return key === undefined ? undefined : readStoredAnswer(key);
}

/** The pages that were seen one after the other in one order, as one. Undefined where not even the first was. */
async function readSeenPages(
  query: SavedSearchQuery,
  saved: ElasticSavedSearch | null,
  offset = 0,
): Promise<CollectionOfRows | undefined> {
  const page = await readPage({ ...query, offset }, saved);
  const rest = page?.getHasMore() ? await readSeenPages(query, saved, offset + query.limit) : undefined;
  return page && rest ? createLocalPage([...page.rows, ...rest.rows], { hasMore: rest.hasMore }) : page;
}

/** All that the device has seen of the search: in the wanted order, or in the search's own where it saw more of that. */
async function readAllSeen(query: SavedSearchQuery, saved: ElasticSavedSearch | null): Promise<CollectionOfRows> {
  const [inOrder, others] = await Promise.all([
    readSeenPages(query, saved),
    query.sort?.length ? readSeenPages({ ...query, sort: undefined }, saved) : undefined,
  ]);
  const seen = others && others.rows.length > (inOrder?.rows.length ?? -1) ? others : inOrder;
  if (!seen) return new CollectionOfRows();
  const rows = seen === inOrder ? seen.rows : sortRows([...(inOrder?.rows ?? []), ...seen.rows], query.sort ?? []);
  // Pages that were seen at different times may share a record.
  return createLocalPage([...new Map(rows.map((row) => [row.getUniqueKey(), row])).values()], {
    hasMore: seen.hasMore,
    isKeptAnswer: !seen.hasMore,
  });
}

function sortRows(rows: readonly Row[], sort: readonly SortEntry[]): Row[] {
  const byValues = new Map(rows.map((row) => [row.getCurrentValues(), row]));
  const sorted = [...byValues.keys()];
  sortItems(sorted, sort, rows[0]?.getDefinition().typeDefinition.attributes ?? new Map());
  return sorted.flatMap((values) => byValues.get(values) ?? []);
}

/** Those that hold each word of the text in one of their search attributes, as the server would find them. */
export function filterRowsBySearchText(rows: readonly Row[], text: string): Row[] {
  const words = toSearchWords(text);
  return rows.filter((row) => {
    const attributes = row.getDefinition().typeDefinition.getSearchAttribues();
    return (
      words.length === 0 ||
      matchText(
        attributes.map((name) => row.get(name)),
        words,
      ) > 0
    );
  });
}

/**
 * The page as it was seen last. Without a server, a text is looked for in all pages that were seen, and these stand in for
 * a page that never was. Of a search that the device knows nothing of, a page that is not `querySuccessful`. Never fails,
 * and never waits for the server.
 */
export function readSavedSearchResults({ keywords, ...query }: SavedSearchQuery): Promise<CollectionOfRows> {
  const { resource, id, offset } = query;
  const isOffline = DeviceInfoProvider.getInstance().isOffline();
  const none = () => Object.assign(new CollectionOfRows(), { offset });
  return orElse('getSavedSearchResultLocal ERROR: ', none(), async () => {
    if (keywords && (!isOffline || offset > 0)) return none();
    if (!(await SearchSchema.current.isOnDevice(getRealTypeOfResource(resource)))) return none();
    const saved = await ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id, 'getStored');
    const seen = keywords ? undefined : await readPage(query, saved);
    const found = seen ?? (isOffline ? await readAllSeen(query, saved) : none());
    const page = await withWaitingWrites(
      resource,
      Object.assign(found, { offset, sort: await getSortCriteriaForSavedSearch(query, saved) }),
    );
    if (keywords) page.setRows(filterRowsBySearchText(page.getRows(), keywords));
    return page;
  });
}
