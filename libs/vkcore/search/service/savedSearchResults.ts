import { Constants } from '../../constants/index.ts';
import { deliverPage } from '../../data/manager/pageDelivery.ts';
import { applyPendingWrites } from '../../data/manager/recordSearch.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { readWithQueue } from '../../data/writes/staleReads.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Query } from '../../model/query.ts';
import type { RecordValues } from '../../util/values.ts';
import { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { fetchPage, searchRemote } from './answers.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { ElasticSavedSearchProvider } from './elasticSavedSearchProvider.ts';
import { type SavedSearchQuery, writeSavedSearchBody } from './savedSearchRequest.ts';
import { canCallService } from './searchCalls.ts';
import { createSearchTest, type SearchTest } from './searchTest.ts';
import { toAppSort } from './translation.ts';

export async function getSortCriteriaForSavedSearch(
  { resource, sort }: SavedSearchQuery,
  saved: ElasticSavedSearch | null,
) {
  return sort?.length ? sort : ((saved?.sort && (await toAppSort(resource, saved.sort))) ?? undefined);
}

/**
 * Returns the path to the results of a search that isn't listed for the user, such as that of a card on the home page.
 * Undefined if the query changes the search, because unlisted searches can only run unchanged.
 */
export async function getResultsPath(query: SavedSearchQuery): Promise<string | undefined> {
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
 * Adds pending writes to a page. If only the server can evaluate the saved search, all records that it doesn't know yet
 * are put on top, unless they clearly don't match.
 */
export async function withPendingWrites(
  { resource, criteria }: SavedSearchQuery,
  read: () => Promise<CollectionOfRows>,
  { isComplete, isOfFavorites, attributes, test }: SearchTest,
): Promise<CollectionOfRows> {
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  // Calls to log are appointments, so only their type's own query can find new ones.
  const list = describeList({ shape, queryNames: resource === 'callsToLog' ? ['defaultCTL'] : [] });
  const canContain = list.query ? (record: RecordValues) => test(record) !== false : test;
  // This query has no conditions. It only marks those of the list as known, so that new records are added.
  const query = isComplete && !isOfFavorites && !criteria?.length ? new Query({ id: '', type: 'qbe' }) : undefined;
  return deliverPage({ read, list: { ...list, query: list.query ?? query, testedAttributes: attributes, canContain } });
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
    if (!keywords || offset > 0) return withPendingWrites(query, read, await createSearchTest(resource, saved));
    return readWithQueue(async () => {
      const page = await read();
      await applyPendingWrites(page, keywords, [resource]);
      return page;
    });
  });
}
