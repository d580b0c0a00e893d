/*
 * Runs one keyword search over several types with a single GraphQL query and returns the matches
 * as one collection of rows. Each resource becomes a node that selects the fields of its list
 * view, and the text of the query built from these nodes is both sent to the service and used to
 * store and find the answer on the device. The answer is split by resource, turned into rows,
 * stored and read back if possible, and finally adjusted by the pending writes.
 */
import { Constants } from '../../constants/index.ts';
import { LocalDataProvider } from '../../data/local/localDataProvider.ts';
import { reshapeAnswer } from '../../data/manager/graphQLAnswer.ts';
import { storeAndReadBack } from '../../data/manager/pageDelivery.ts';
import { applyPendingWrites } from '../../data/manager/recordSearch.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { askGraphQL } from '../../data/remote/askGraphQL.ts';
import { readFresh } from '../../data/writes/staleReads.ts';
import { isOfflineWriteEnabled } from '../../definition/offlineSwitches.ts';
import { getActivityFunctionCodeForAlias } from '../../definition/resourceNames.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { DescribedTypes } from './describedTypes.ts';
import { GQLGlobalSearchQuery } from './gqlGlobalSearchQuery.ts';
import { GQLNode } from './gqlNode.ts';
import { selectFields } from './shapeNodes.ts';

/**
 * Searches several types for keywords. Records whose pending changes match come first, then the service's records by
 * type.
 */
export async function searchAllTypes(
  keywords: string,
  resources: readonly string[],
  offset: number,
  limit: number,
): Promise<CollectionOfRows> {
  // Types that couldn't be described are left out. The search fails only if none remains.
  const entities = (await Promise.all(resources.map(createEntityNode))).filter((node) => node !== undefined);
  if (entities.length === 0) throw new Error('GraphQL knows none of the types to search');
  const query = new GQLGlobalSearchQuery(keywords);
  query.setLimit(limit);
  query.setEntities(entities);
  const text = String(query);
  return readFresh(
    () => fetchPage(text, offset, limit),
    async (answer) => {
      const localProvider = new LocalDataProvider();
      // Stores the records and reads them back, because the device may know of later changes than the service.
      const storage = {
        keep: () =>
          orElse('Store Remote Global Search Response Failed', false, async () => {
            return (await isOfflineWriteEnabled()) && localProvider.storeRemoteElasticResponse(answer.rows, text, true);
          }),
        readBack: () => localProvider.getLocalElasticResponse(text),
      };
      // Uses the service's answer as it is if there is no page to read back.
      const page = (await storeAndReadBack(answer, storage)) ?? answer;
      // Comes last and changes the page in place, so pending changes are applied whether or not
      // the answer was stored.
      await applyPendingWrites(page, keywords, resources);
      return page;
    },
  );
}

async function fetchPage(text: string, offset: number, limit: number): Promise<CollectionOfRows> {
  const { Global: searchResult } = (await askGraphQL(text, 'global search', VKCoreErrorCode.BAD_REQUEST)).data;
  // An answer without nodes is an error, not an empty result.
  if (!isObject(searchResult) || !isObject(searchResult.nodes)) throw new Error('The response contains no records');
  // Copies the object first, because the next call changes it in place. The rows must be created
  // after that call.
  const recordsByResource = { ...searchResult.nodes };
  await reshapeAnswer(recordsByResource, limit, offset);
  const rows = (await Promise.all(Object.entries(recordsByResource).map(toRows))).flat();
  // With a limit of 50, 30 deals and 19 contacts make 49 rows, so both types are complete. With 50
  // rows, more could exist of either type, so none is listed.
  return Object.assign(new CollectionOfRows(), {
    rows,
    source: Constants.DATA_FETCH_SOURCE_REMOTE,
    querySuccessful: true,
    // The limit applies to all types together.
    completeTypes: rows.length < limit ? Object.keys(recordsByResource) : [],
  });
}

/** Returns undefined after a failure, so that the other types are still searched. */
async function createEntityNode(resource: string): Promise<GQLNode | undefined> {
  try {
    const node = new GQLNode(await DescribedTypes.getInstance().getTypeName(resource), resource);
    selectFields(node, await getShapedDefinition(resource, Constants.LIST_VIEW));
    // Only the type Activity gets this argument, which narrows the search to the activities that
    // the alias stands for. Without a code, the node has no such argument.
    const code = node.getTypeName() === 'Activity' && getActivityFunctionCodeForAlias(resource);
    if (code) node.addArgument('ActivityFunctionCode', code);
    return node;
  } catch (error) {
    VKCoreLogger.getLogger().error(`xxx Err for ${resource}: `, error);
    return undefined;
  }
}

/**
 * Uses the same list view as the query, so the shape fits the requested fields. A value that isn't
 * an array gives no rows, and entries that aren't objects are dropped.
 */
async function toRows([resource, records]: readonly [string, unknown]): Promise<Row[]> {
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  return (Array.isArray(records) ? records : []).filter(isObject).map((values) => new Row(shape, values));
}
