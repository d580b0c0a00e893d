import { Constants } from '../../constants/index.ts';
import { FeatureDefinitionProvider } from '../../definition/screens/featureDefinitionProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { FoundRecords } from '../../offline/sql/textSearch.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { createLocalPage, toListRows } from '../local/localPage.ts';
import { buildQuerySet, resolveLocalKeys } from '../local/localQuery.ts';
import type { KeywordQuery } from '../recordServices.ts';
import { createPageUrl } from '../remote/pageUrl.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** Returns the types to search if the user searches everything. Others are second views of them, such as calls to log. */
const findSearchedTypes = async (): Promise<readonly string[]> =>
  (await FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures()).map(
    ({ featureRestResource }) => featureRestResource,
  );

/**
 * Finds stored records by text. Queries and a sort order are only used for a single type. Empty if the device stores no
 * records.
 */
export async function searchDevice(search: KeywordQuery): Promise<CollectionOfRows> {
  const { searchText, resources, queryNames, queryValues, orderBy, limit, sort } = search;
  const [resource, ...others] = resources;
  return withRecordsOr(new CollectionOfRows(), async (manager) => {
    if (!resource || others.length > 0) {
      const types = resource ? resources : await findSearchedTypes();
      return toPage(manager, await manager.findByText({ text: searchText, limit, resources: types }));
    }
    const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
    const values = await resolveLocalKeys(manager, queryValues);
    const order = createPageUrl({ shape, orderBy, sort }).getSortCriteria();
    const query = buildQuerySet(shape, queryNames, values);
    const found = await manager.findByText({ text: searchText, limit, resources, query, sort: order });
    return Object.assign(await toPage(manager, found), { sort: order });
  });
}

async function toPage(manager: PersistenceManager, { records, total }: FoundRecords): Promise<CollectionOfRows> {
  const rows = await toListRows(manager, records);
  return createLocalPage(rows, { totalResults: total, hasMore: records.length < total });
}
