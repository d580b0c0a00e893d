import { findFixedAttributes, findQueries } from '../../model/query.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { isEmptyValue, type QuerySet } from '../../model/querySet.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { resolveLocalKey } from '../../offline/overlay/localReferences.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { QueryValues } from '../../util/values.ts';

/** Replaces local keys in the values with the current keys of the records. */
export async function resolveLocalKeys(manager: PersistenceManager, values: QueryValues = {}): Promise<QueryValues> {
  const resolved = Object.entries(values).map(async ([id, value]) => [id, await resolveLocalKey(manager, value)]);
  return Object.fromEntries(await Promise.all(resolved));
}

/** Combines the conditions of the queries. If two have a condition on the same attribute, the later one applies. */
export function buildQuerySet(
  shape: ShapedTypeDefinition,
  queryNames: readonly string[] = [],
  values: QueryValues = {},
  dynamicParams?: readonly QueryParam[],
): QuerySet {
  const sets = findQueries(shape, queryNames).map((query) => query.calculateQBEQuerySet(values, shape, dynamicParams));
  return new Map(sets.flatMap((set) => [...set]));
}

/** Uses the text for all query parameters without a value. Returns all values. */
export function fillInSearchText(
  { queries }: ShapedTypeDefinition,
  queryNames: readonly string[],
  values: QueryValues,
  searchText: string,
): QueryValues {
  const usedQueries = queryNames.flatMap((name) => queries.get(name) ?? []);
  const fixedAttributes = findFixedAttributes(usedQueries);
  const searchedValues = usedQueries
    .flatMap(({ params }) => params)
    .filter(({ id, value }) => isEmptyValue(value) && !fixedAttributes.includes(id))
    .map(({ id }) => [id, searchText]);
  return { ...Object.fromEntries(searchedValues), ...values };
}
