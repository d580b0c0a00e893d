import { Constants } from '../../constants/index.ts';
import { DataBroker } from '../../data/broker/dataBroker.ts';
import { DataBrokerRequest } from '../../data/broker/dataBrokerRequest.ts';
import type { DataSource } from '../../data/manager/dataProviderChooser.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { graphQLRecords, searchRecords } from '../../data/recordServices.ts';
import { useGQL } from '../../definition/graphQL.ts';
import { updateQueryParamForClosePeriod } from '../../definition/requestQueries.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { PrepareRemote } from '../answers.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { toServerValues } from '../requests/serverValues.ts';
import { type ListQuery, resolveListQuery } from './listQuery.ts';

/**
 * Maximum number of pages without new records before the list counts as complete. Some servers always claim to have
 * more records.
 */
const maxPagesWithoutNews = 10;

/**
 * Reads the page after `shown`. The server may omit all records of a page, because the user isn't allowed to see them.
 * In that case, continues with the following pages until one has new records.
 */
export async function readUntilNewRecords<Page extends Pick<ListQuery, 'offset' | 'limit'>>(
  page: Page,
  shown: CollectionOfRows | undefined,
  read: (page: Page) => Promise<CollectionOfRows>,
): Promise<CollectionOfRows> {
  const shownKeys = new Set(shown?.rows.map((row) => row.getUniqueKey()));
  const { limit = Constants.FETCH_LIMIT } = page;
  let { offset = 0 } = page;
  for (let attempt = 1; ; attempt++) {
    const found = await read({ ...page, offset });
    found.end = offset + limit;
    if (!found.hasMore || found.rows.some((row) => !shownKeys.has(row.getUniqueKey()))) return found;
    const isFromDevice = found.source === Constants.DATA_FETCH_SOURCE_LOCAL;
    // Unless the device has stored this very page, it returns all records that it knows.
    if (attempt === maxPagesWithoutNews || (isFromDevice && !found.isCachedAnswer)) {
      // The server may have more, starting from the requested offset.
      return Object.assign(found, isFromDevice ? { end: page.offset ?? 0 } : { hasMore: false });
    }
    offset = found.end;
  }
}

/**
 * Reads a page from the business objects, the service of the object type itself. With `isNextPage`, the device returns
 * nothing if it never stored this page.
 */
export async function readBusinessObjects(
  query: ListQuery,
  source: DataSource,
  isNextPage = false,
): Promise<CollectionOfRows> {
  const { criteria, useElastic, ...page } = query;
  const queryValues = { ...page.queryValues };
  await updateQueryParamForClosePeriod({ objectName: page.resource, query: { name: page.queryNames } }, queryValues);
  return fetchPage({ ...page, queryValues, viewType: Constants.LIST_VIEW, source, isNextPage });
}

function toBrokerRequest(query: ListQuery, source: DataSource): DataBrokerRequest {
  const { criteria } = query;
  return Object.assign(new DataBrokerRequest(), {
    isLocalRequest: source === Constants.DATA_FETCH_SOURCE_LOCAL,
    resourceName: query.resource,
    queryNames: query.queryNames,
    queryValues: query.queryValues,
    orderBy: query.orderBy,
    offset: query.offset,
    fetchLimit: query.limit,
    dynamicParams: query.dynamicParams,
    useElastic: query.useElastic,
    savedSearchQueryId: criteria.queryId,
    searchText: criteria.searchText,
    elasticSort: criteria.sort,
    elasticQueryCriteria: criteria.queryCriteria,
    elasticAggregations: criteria.aggregations,
    processQparams: criteria.processQparams ?? true,
    doNotStoreResponse: query.isNotStored,
  });
}

/** Reads a page from the service that the broker chooses. */
export const readByBroker = (query: ListQuery, source: DataSource): Promise<CollectionOfRows> =>
  DataBroker.getInstance().fetchObjects(toBrokerRequest(query, source));

/**
 * Whether the search service answers the request. The device can use its stored answers even when the service is
 * unreachable.
 */
async function isSearched(request: DataBrokerRequest): Promise<boolean> {
  const service = request.useElastic ? searchRecords.current : undefined;
  return service !== undefined && (request.isLocalRequest || service.canAnswer(request));
}

/**
 * Reads a page of a list: the first one, or the one after `shown`. Falls back to the business objects if the
 * responsible service fails, or if the device has no stored answer of the search service.
 */
export const readPage = (query: ListQuery, source: DataSource, shown?: CollectionOfRows): Promise<CollectionOfRows> =>
  readUntilNewRecords(query, shown, async (page) => {
    const found = await readOnePage(page, source, shown !== undefined);
    const { filterId } = query.criteria;
    if (filterId) await searchRecords.current?.removeMismatches(found, query.resource, filterId);
    return found;
  });

async function readOnePage(query: ListQuery, source: DataSource, isNextPage: boolean): Promise<CollectionOfRows> {
  if (query.criteria.queryId) return readByBroker(query, source);
  const request = toBrokerRequest(query, source);
  let wasEmpty = false;
  try {
    if ((useGQL() && graphQLRecords.current) || (await isSearched(request))) {
      const page = await DataBroker.getInstance().fetchObjects(request);
      if (!request.isLocalRequest || page.querySuccessful || !request.useElastic) return page;
      wasEmpty = page.isCachedAnswer;
    }
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to read a list, falling back to the business objects: ', error);
  }
  const page = await readBusinessObjects(query, source, isNextPage);
  // The search service had no records, so these are all new. An empty page means that there are still none.
  return wasEmpty ? Object.assign(page, { isCachedAnswer: true }) : page;
}

/** Prepares a request to the server. */
export const prepareServerRead =
  (request: RouteDef, read: (query: ListQuery) => Promise<CollectionOfRows>): PrepareRemote<CollectionOfRows> =>
  async () => {
    const query = await resolveListQuery(request);
    const queryValues = await toServerValues(query.queryValues);
    return queryValues && (() => read({ ...query, queryValues }));
  };
