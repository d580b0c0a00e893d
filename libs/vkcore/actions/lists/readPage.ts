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

/** Some servers say for ever that there is more. After so many pages with nothing new, that counts as the end. */
const mostIdlePages = 10;

/**
 * A page that goes on where `shown` ends. The server may leave out all records of one, since the user may not see them: then
 * it is the next page that has some.
 */
export async function readOn<Page extends Pick<ListQuery, 'offset' | 'limit'>>(
  page: Page,
  shown: CollectionOfRows | undefined,
  read: (page: Page) => Promise<CollectionOfRows>,
): Promise<CollectionOfRows> {
  const known = new Set(shown?.rows.map((row) => row.getUniqueKey()));
  const { limit = Constants.FETCH_LIMIT } = page;
  let { offset = 0 } = page;
  for (let idle = 1; ; idle++) {
    const found = await read({ ...page, offset });
    found.end = offset + limit;
    if (!found.hasMore || found.rows.some((row) => !known.has(row.getUniqueKey()))) return found;
    if (idle === mostIdlePages) return Object.assign(found, { hasMore: false });
    offset = found.end;
  }
}

/** A page from the type's own service. `isNextPage`: the device has none when it never saw this one. */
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
    doNotStoreResponse: query.isNotKept,
  });
}

/** A page from the service that the broker finds for it. */
export const readByBroker = (query: ListQuery, source: DataSource): Promise<CollectionOfRows> =>
  DataBroker.getInstance().fetchObjects(toBrokerRequest(query, source));

/** The device has the search service's answers also while that is out of reach. */
async function isSearched(request: DataBrokerRequest): Promise<boolean> {
  const service = request.useElastic ? searchRecords.current : undefined;
  return service !== undefined && (request.isLocalRequest || service.canAnswer(request));
}

/**
 * A page from whichever service is to answer: the first one, or that which goes on where `shown` ends. Where that service
 * fails, the type's own has it too, and where the device never saw that one's answer, its queries find what it has.
 */
export const readPage = (query: ListQuery, source: DataSource, shown?: CollectionOfRows): Promise<CollectionOfRows> =>
  readOn(query, shown, (page) => readOnePage(page, source, shown !== undefined));

async function readOnePage(query: ListQuery, source: DataSource, isNextPage: boolean): Promise<CollectionOfRows> {
  if (query.criteria.queryId) return readByBroker(query, source);
  const request = toBrokerRequest(query, source);
  try {
    if ((useGQL() && graphQLRecords.current) || (await isSearched(request))) {
      const page = await DataBroker.getInstance().fetchObjects(request);
      if (!request.isLocalRequest || page.getQuerySuccessful() || !request.useElastic) return page;
    }
  } catch (error) {
    VKCoreLogger.getLogger().error('A list falls back to the business objects: ', error);
  }
  return readBusinessObjects(query, source, isNextPage);
}

/** Gets a request ready for the server. */
export const prepareOn =
  (request: RouteDef, read: (query: ListQuery) => Promise<CollectionOfRows>): PrepareRemote<CollectionOfRows> =>
  async () => {
    const query = await resolveListQuery(request);
    const queryValues = await toServerValues(query.queryValues);
    return queryValues && (() => read({ ...query, queryValues }));
  };
