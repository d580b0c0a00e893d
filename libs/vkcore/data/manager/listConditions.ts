import { Query } from '../../model/query.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { QueryValues } from '../../util/values.ts';

/** Conditions that a record must meet to be part of a list. */
export interface ListConditions {
  /** Undefined if the list contains all records of the type. */
  readonly query: Query | undefined;
  readonly queryValues: QueryValues;
  /** True if the list uses a finder, which only the server can evaluate. */
  readonly hasFinder: boolean;
}

/**
 * Combines the conditions of all queries in a request. As on the server, later conditions on an attribute replace
 * earlier ones.
 */
export function joinQueries(
  { queries }: ShapedTypeDefinition,
  queryNames: readonly string[] = [],
  queryValues: QueryValues = {},
  dynamicParams: readonly QueryParam[] = [],
): ListConditions {
  const queryParams = queryNames
    .flatMap((name) => queries.get(name)?.params ?? [])
    .filter(({ id, value }) => !isEmptyValue(queryValues[id] ?? value));
  const params = [...new Map([...queryParams, ...dynamicParams].map((param) => [param.id, param])).values()];
  return {
    query: params.length > 0 ? Object.assign(new Query({ id: queryNames.join(), type: 'qbe' }), { params }) : undefined,
    hasFinder: queryNames.some((name) => queries.get(name)?.isQuery() === false),
    queryValues: { ...queryValues, ...Object.fromEntries(dynamicParams.map(({ id, value }) => [id, value])) },
  };
}
