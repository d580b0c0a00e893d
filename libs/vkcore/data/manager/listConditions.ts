import { Query } from '../../model/query.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { QueryValues } from '../../util/values.ts';

/** What a record must meet to belong to a list. */
export interface ListConditions {
  /** Undefined when all records of the type belong to it. */
  readonly query: Query | undefined;
  readonly queryValues: QueryValues;
  /** Only the server knows what a finder finds. */
  readonly hasFinder: boolean;
}

/** The conditions of all queries of a request as those of one. As for the server, later ones on an attribute win. */
export function joinQueries(
  { queries }: ShapedTypeDefinition,
  queryNames: readonly string[] = [],
  queryValues: QueryValues = {},
  dynamicParams: readonly QueryParam[] = [],
): ListConditions {
  const named = queryNames
    .flatMap((name) => queries.get(name)?.params ?? [])
    .filter(({ id, value }) => !isEmptyValue(queryValues[id] ?? value));
  const params = [...new Map([...named, ...dynamicParams].map((param) => [param.id, param])).values()];
  return {
    query: params.length > 0 ? Object.assign(new Query({ id: queryNames.join(), type: 'qbe' }), { params }) : undefined,
    hasFinder: queryNames.some((name) => queries.get(name)?.isQuery() === false),
    queryValues: { ...queryValues, ...Object.fromEntries(dynamicParams.map(({ id, value }) => [id, value])) },
  };
}
