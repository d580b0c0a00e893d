import { Constants } from '../../constants/index.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { getGraphQLPrefixURL } from '../../definition/graphQL.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import { GQLResponseCollection } from '../local/graphQL/gqlResponseCollection.ts';
import { GQLRow } from '../local/graphQL/gqlRow.ts';
import { transformToGraphQLResponse } from '../local/graphQL/offlineGraphQLProcessor.ts';
import { getGraphQLPageKey } from '../local/graphQL/requestText.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { readCurrent } from '../writes/overtakenReads.ts';
import type { DataSource } from './dataProviderChooser.ts';
import { reshapeAnswer } from './graphQLAnswer.ts';
import { joinQueries } from './listConditions.ts';
import { layChangesOver, type PageSource } from './pageDelivery.ts';
import { getShapedDefinition } from './shapeLookup.ts';

export type GraphQLPageRequest = [
  resource: string,
  viewType: string,
  queryNames: readonly string[] | undefined,
  queryValues: QueryValues | undefined,
  orderBy: string | undefined,
  offset: number | undefined,
  limit: number | undefined,
  source: DataSource,
  dynamicParams?: readonly QueryParam[] | undefined,
  sort?: readonly DynamicSort[] | undefined,
];

/** The device's answer or the server's, with the waiting changes over all its records. */
export async function readGraphQLPage(...request: GraphQLPageRequest): Promise<GQLResponseCollection | undefined> {
  if (isInDemoMode()) return undefined;
  const [resource, viewType, names, values, orderBy, offset = 0, limit = Constants.FETCH_LIMIT, source, ...others] =
    request;
  const page = [await getShapedDefinition(resource, viewType), names, values, orderBy, offset, limit] as const;
  const asked = [...page, viewType !== Constants.LIST_VIEW, ...others] as const;
  const [shape] = page;
  const [dynamicParams] = others;
  const list = { shape, conditions: joinQueries(shape, names, values, dynamicParams) };
  const show = (response: GQLResponseCollection) =>
    withChanges(response, resource, offset, viewType === Constants.LIST_VIEW ? list : undefined);
  if (source === Constants.DATA_FETCH_SOURCE_LOCAL) return show(await new LocalDataProvider().getObjectsGQL(...asked));
  const ask = async () => {
    const { data } = await new RemoteDataProvider().getObjectsGQL(...asked);
    return { data, key: await getGraphQLPageKey(...page, ...others) };
  };
  return readCurrent(ask, async ({ data, key }) => show(await takeAnswer(data, { resource, offset, limit, key })));
}

/** Without the records that the user deleted, and in a list with those that he created. */
async function withChanges(
  response: GQLResponseCollection,
  resource: string,
  offset: number,
  list: PageSource['list'],
): Promise<GQLResponseCollection> {
  const records = new Map(response.getRows().map((record) => [record.getRow(), record]));
  const related = response
    .getRows()
    .flatMap((record) => record.getRelatedResources().flatMap((name) => record.getRelatedObjectsForKey(name) ?? []));
  const page = Object.assign(response.getTopLevelRowsFromResponse(), { offset });
  await Promise.all([layChangesOver(page, list), ...related.map((rows) => layChangesOver(rows, undefined))]);
  const shown = Object.assign(new GQLResponseCollection(), { hasMore: response.hasMore });
  for (const row of page.getRows()) shown.addRow(records.get(row) ?? new GQLRow(resource, row));
  return shown;
}

interface AskedPage {
  readonly resource: string;
  readonly offset: number;
  readonly limit: number;
  /** The query text under which the device keeps the answer. */
  readonly key: string;
}

/** Makes records of the server's answer and keeps it, before any waiting change is laid over them. */
export async function takeAnswer(
  data: RecordValues,
  { resource, offset, limit, key }: AskedPage,
): Promise<GQLResponseCollection> {
  await reshapeAnswer(data, limit, offset, resource);
  const response = await transformToGraphQLResponse(data, resource);
  // The service does not say so itself.
  response.hasMore = limit > 0 && response.getRowCount() >= limit;
  try {
    if (await isOfflineReadEnabled()) {
      await new LocalDataProvider().storeRemoteGraphQLResponse(getGraphQLPrefixURL(), key, data, response.hasMore);
    }
  } catch (error) {
    // A device that can keep nothing more still shows what the server answered.
    VKCoreLogger.getLogger().error('A GraphQL answer could not be kept: ', error);
  }
  return response;
}
