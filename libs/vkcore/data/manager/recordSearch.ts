import { Constants } from '../../constants/index.ts';
import { mergeRowsWithFavoriteFlag } from '../../definition/favoriteFlags.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { QueryValues } from '../../util/values.ts';
import { type KeywordQuery, searchRecords } from '../recordServices.ts';
import { addMatchingWrites } from './matchingWrites.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** Conditions that find a text where there is no search service. */
export interface TextConditions {
  readonly queryNames: readonly string[];
  readonly queryValues: QueryValues;
}

/** Asks the search service, or for one type alone the type's own query by text. */
export async function searchServer(
  query: KeywordQuery,
  usesSearchService: boolean,
  fetchPage: (resource: string, conditions: TextConditions) => Promise<CollectionOfRows>,
): Promise<CollectionOfRows> {
  const { searchText, resources } = query;
  const [resource] = resources.length === 1 ? resources : [];
  const service = usesSearchService || !resource ? searchRecords.current : undefined;
  if (!service && !resource) {
    throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'Elastic Server unavailable');
  }
  const page = await (service?.search(query) ?? fetchPage(resource ?? '', await findByText(resource ?? '', query)));
  await mergeRowsWithFavoriteFlag(page, await PersistenceManager.getInstance(), true);
  await layWritesOver(page, searchText, resources);
  return page;
}

/** The text goes into all parameters that have no value. */
async function findByText(
  resource: string,
  { searchText, queryNames = [], queryValues = {} }: KeywordQuery,
): Promise<TextConditions> {
  const { queries } = await getShapedDefinition(resource, Constants.LIST_VIEW);
  if (!searchText) return { queryNames: queryNames.length > 0 ? queryNames : ['default'], queryValues };
  const names = queries.has('simpleSearch') ? [...new Set([...queryNames, 'simpleSearch'])] : queryNames;
  const open = names.flatMap((name) => queries.get(name)?.params ?? []).filter(({ value }) => value === undefined);
  return {
    queryNames: names,
    queryValues: { ...Object.fromEntries(open.map(({ id }) => [id, searchText])), ...queryValues },
  };
}

/** Shows what was found as the user left it, after what only he can have found. Never fails: the rest is still worth showing. */
export async function layWritesOver(
  page: CollectionOfRows,
  searchText: string,
  resources: readonly string[],
): Promise<void> {
  if (!(await isOfflineReadEnabled())) return;
  try {
    await addMatchingWrites(page, searchText, resources);
  } catch (error) {
    VKCoreLogger.getLogger().error('DataManager _findMatchingPTQEntries ERROR: ', error);
  }
  await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
}
