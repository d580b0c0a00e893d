import { Constants } from '../../constants/index.ts';
import { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { fetchPage } from './fetchPage.ts';
import { findUnchanged } from './forgetDeleted.ts';
import { getShapedDefinition } from './shapeLookup.ts';

const { CHILD_FETCH_LIMIT, DATA_FETCH_SOURCE_REMOTE, LIST_VIEW } = Constants;

/**
 * Reads all records with this value from the server. Removes the others that had it from the device, except those with
 * pending writes. Use this after the server has replaced or deleted many records at once.
 */
export async function readMatching(resource: string, attribute: string, value: string): Promise<void> {
  const dynamicParams = [new QueryParam({ id: attribute, operator: 'equals', value })];
  const { hasMore, rows } = await fetchPage({
    resource,
    viewType: LIST_VIEW,
    source: DATA_FETCH_SOURCE_REMOTE,
    queryNames: ['default'],
    dynamicParams,
    offset: 0,
    limit: CHILD_FETCH_LIMIT,
  });
  if (hasMore) return;
  const found = new Set(rows.map((row) => String(row.getPrimaryKeyValue())));
  const shape = await getShapedDefinition(resource, LIST_VIEW);
  const query = Object.assign(new Query({ id: '', type: 'qbe' }), { params: dynamicParams });
  await withRecordsOr(undefined, async (manager) => {
    const conditions = query.calculateQBEQuerySet({}, shape);
    const stored = await manager.getObjectsWithQuery({ objectType: resource }, conditions, shape.typeDefinition);
    const others = stored.filter(({ primaryKey }) => !found.has(primaryKey));
    for (const { objectType, primaryKey } of await findUnchanged(others, manager))
      await manager.deleteObject({ objectType, primaryKey });
  });
}
