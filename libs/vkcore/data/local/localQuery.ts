import { findQueries, findSettled } from '../../model/query.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { isEmptyValue, type QuerySet } from '../../model/querySet.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { QueryValues } from '../../util/values.ts';

/** The key that a record has now, where the caller may still know it by its local one. */
export async function resolveLocalKey<Key>(manager: PersistenceManager, key: Key): Promise<Key | string> {
  if (!isLocalPrimaryKey(key)) return key;
  return (await manager.getPrimaryKeyForObjectId(getPrimaryKeyFromLocalPrimaryKey(key))) ?? key;
}

/** The values with the keys that records have now, where a screen still knows them by their local ones. */
export async function resolveLocalKeys(manager: PersistenceManager, values: QueryValues = {}): Promise<QueryValues> {
  const resolved = Object.entries(values).map(async ([id, value]) => [id, await resolveLocalKey(manager, value)]);
  return Object.fromEntries(await Promise.all(resolved));
}

/** What records have to fulfil. Of two queries' conditions on one attribute the later one holds. */
export function buildQuerySet(
  shape: ShapedTypeDefinition,
  queryNames: readonly string[] = [],
  values: QueryValues = {},
  dynamicParams?: readonly QueryParam[],
): QuerySet {
  const sets = findQueries(shape, queryNames).map((query) => query.calculateQBEQuerySet(values, shape, dynamicParams));
  return new Map(sets.flatMap((set) => [...set]));
}

/** The values, with a text for all parameters of the queries that have none. */
export function fillInSearchText(
  { queries }: ShapedTypeDefinition,
  queryNames: readonly string[],
  values: QueryValues,
  searchText: string,
): QueryValues {
  const named = queryNames.flatMap((name) => queries.get(name) ?? []);
  const settled = findSettled(named);
  const open = named
    .flatMap(({ params }) => params)
    .filter(({ id, value }) => isEmptyValue(value) && !settled.includes(id))
    .map(({ id }) => [id, searchText]);
  return { ...Object.fromEntries(open), ...values };
}
