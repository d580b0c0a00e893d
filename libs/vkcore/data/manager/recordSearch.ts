import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { fillInSearchText } from '../local/localQuery.ts';
import type { KeywordQuery } from '../recordServices.ts';
import { fetchPage } from './fetchPage.ts';
import { addMatchingWrites } from './matchingWrites.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** Searches records of a single type by text, using the type's own queries instead of the search service. */
export async function searchByQueries({
  searchText,
  resources,
  queryNames = [],
  queryValues = {},
  ...page
}: KeywordQuery): Promise<CollectionOfRows> {
  const [resource, ...others] = resources;
  if (!resource || others.length > 0) {
    throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'Elastic Server unavailable');
  }
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  const extraQuery = searchText ? 'simpleSearch' : 'default';
  const needsExtraQuery = searchText ? shape.queries.has(extraQuery) : queryNames.length === 0;
  const names = needsExtraQuery ? [...new Set([...queryNames, extraQuery])] : queryNames;
  const values = searchText ? fillInSearchText(shape, names, queryValues, searchText) : queryValues;
  return fetchPage({
    ...page,
    queryNames: names,
    queryValues: values,
    resource,
    viewType: Constants.LIST_VIEW,
    source: Constants.DATA_FETCH_SOURCE_REMOTE,
  });
}

/** Applies pending changes to search results, and adds records that match only because of them. Never rejects. */
export async function applyPendingWrites(
  page: CollectionOfRows,
  searchText: string,
  resources: readonly string[],
): Promise<void> {
  if (await isOfflineReadEnabled()) {
    const writes = await orElse('DataManager _findMatchingPTQEntries ERROR: ', undefined, () =>
      addMatchingWrites(page, searchText, resources),
    );
    await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page, writes);
  }
  // Some results can't be shown, and others exist only on the device, so count the rows. If there are more pages, the
  // service's total is the best estimate.
  if (!page.hasMore) page.setTotalResults(page.rows.length);
}
