import { Constants } from '../../constants/index.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { createLocalPage, toListRows } from '../local/localPage.ts';
import { buildQuerySet, resolveLocalKeys } from '../local/localQuery.ts';
import type { KeywordQuery } from '../recordServices.ts';
import { createPageUrl } from '../remote/pageUrl.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/**
 * The records on the device with a text in them. Queries and an order count for a single type. Empty where no records
 * are kept.
 */
export async function searchDevice(search: KeywordQuery): Promise<CollectionOfRows> {
  const { searchText, resources, queryNames, queryValues, orderBy, limit, sort } = search;
  const [resource, ...others] = resources;
  return withRecordsOr(new CollectionOfRows(), async (manager) => {
    if (!resource || others.length > 0) {
      const found = await manager.getObjectsUsingSearchTextAndQParams(searchText, limit, resources);
      return createLocalPage(await toListRows(manager, found));
    }
    const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
    const values = await resolveLocalKeys(manager, queryValues);
    const order = createPageUrl(shape, queryNames, values, orderBy, 0, limit, undefined, sort).getSortCriteria();
    const query = buildQuerySet(shape, queryNames, values);
    const found = await manager.getObjectsUsingSearchTextAndQParams(searchText, limit, resources, query, order);
    const page = createLocalPage(await toListRows(manager, found));
    page.setSort(order);
    return page;
  });
}
