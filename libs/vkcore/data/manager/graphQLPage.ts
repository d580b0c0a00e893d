/*
 * Reads a page of records by GraphQL, from the device or from the server, and returns it with
 * pending changes applied. Both ways end in the same step, which changes the rows and then builds
 * a new response from them. A server answer is reshaped, converted and, if offline reading is
 * enabled, stored and read back before that step. This order keeps pending changes out of the
 * stored answer.
 */
import { Constants } from '../../constants/index.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { getGraphQLPrefixURL } from '../../definition/graphQL.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { orElse } from '../../log/attempts.ts';
import type { RecordValues } from '../../util/values.ts';
import { GQLResponseCollection, GQLRow } from '../local/graphQL/gqlResponseCollection.ts';
import { transformToGraphQLResponse } from '../local/graphQL/offlineGraphQLProcessor.ts';
import { getGraphQLPageKey } from '../local/graphQL/requestText.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { getSortOrder } from '../remote/pageUrl.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { readFresh, readWithQueue } from '../writes/staleReads.ts';
import { countsAccess, type PageFetch } from './fetchPage.ts';
import { reshapeAnswer } from './graphQLAnswer.ts';
import { applyPendingChanges } from './pageDelivery.ts';
import { describeList, type RequestedList } from './requestedList.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** Reads a page from the device or the server, and applies pending changes to all its records. */
export async function readGraphQLPage(request: PageFetch): Promise<GQLResponseCollection | undefined> {
  // Callers must expect undefined, which means that no read was attempted.
  if (isInDemoMode()) return undefined;
  // The defaults are set here because the page, its key and the stored collections must all use
  // the same offset and limit.
  const { resource, viewType, source, offset = 0, limit = Constants.FETCH_LIMIT, ...recordPage } = request;
  const shape = await getShapedDefinition(resource, viewType);
  const page = { ...recordPage, shape, offset, limit };
  // Other views get no list, so new records aren't added to them.
  const list = viewType === Constants.LIST_VIEW ? { ...describeList(page), sort: getSortOrder(page) } : undefined;
  const toChangedResponse = (response: GQLResponseCollection) => withPendingChanges(response, resource, offset, list);
  if (source === Constants.DATA_FETCH_SOURCE_LOCAL) {
    const read = () => new LocalDataProvider().getPageGQL(page, countsAccess(viewType));
    return readWithQueue(async () => toChangedResponse(await read()));
  }
  // May run again if a write ends in the meantime, so it only reads. Storing belongs to the second
  // function given to `readFresh`.
  const load = async () => {
    const answer = await new RemoteDataProvider().getPageGQL(page);
    return { ...answer, key: await getGraphQLPageKey(page) };
  };
  return readFresh(load, async ({ data, ...answer }) =>
    toChangedResponse(await storeGraphQLPage(data, { ...answer, resource, offset, limit })),
  );
}

/** Applies pending changes. Removes deleted records, and adds new ones to a list. */
async function withPendingChanges(
  response: GQLResponseCollection,
  resource: string,
  offset: number,
  list: RequestedList | undefined,
): Promise<GQLResponseCollection> {
  // Keyed by the row object itself, not by its primary key, so that a row still on the page
  // afterwards finds its record again, including the related records.
  const records = new Map(response.getRows().map((record) => [record.getRow(), record]));
  // Related records are collected per parent and name. They get pending changes too, but without a
  // list, so no new records are added among them.
  const related = response
    .getRows()
    .flatMap((record) => record.getRelatedResources().flatMap((name) => record.getRelatedObjectsForKey(name) ?? []));
  const page = Object.assign(response.getTopLevelRowsFromResponse(), { offset });
  // Changes the pages in place. The rows must therefore be read from `page` after this, not from
  // `response`.
  await Promise.all([applyPendingChanges(page, list), ...related.map((rows) => applyPendingChanges(rows, undefined))]);
  const changedResponse = Object.assign(new GQLResponseCollection(), {
    hasMore: response.hasMore,
    cachedAt: response.cachedAt,
  });
  // Follows the order of the changed page. A row without an entry in the map was added by the
  // pending changes and gets a fresh record.
  for (const row of page.rows) changedResponse.addRow(records.get(row) ?? new GQLRow(resource, row));
  return changedResponse;
}

interface RequestedPage {
  readonly resource: string;
  readonly offset: number;
  readonly limit: number;
  readonly hasMore: boolean;
  /** Text of the query under which the device stores the answer. */
  readonly key: string;
}

/** Converts the server's answer to records and stores it. Must run before pending changes are applied. */
export async function storeGraphQLPage(
  data: RecordValues,
  { resource, offset, limit, hasMore, key }: RequestedPage,
): Promise<GQLResponseCollection> {
  // Rewrites `data` itself, so both the conversion below and the later storing work on the
  // reshaped records.
  await reshapeAnswer(data, limit, offset, resource);
  const response = Object.assign(await transformToGraphQLResponse(data, resource), { hasMore });
  // If the device can't store the answer, show it anyway.
  return orElse('Failed to store a GraphQL answer: ', response, async () => {
    if (!(await isOfflineReadEnabled())) return response;
    const [device, prefix] = [new LocalDataProvider(), getGraphQLPrefixURL()];
    // A false result means the device doesn't hold this answer, so the converted response is
    // returned instead of a stored one.
    const isStored = await device.storeRemoteGraphQLResponse(prefix, key, data, response.hasMore);
    // The device may have newer changes than the service.
    return isStored ? Object.assign(await device.getGraphQLResponse(prefix, key), { cachedAt: undefined }) : response;
  });
}
