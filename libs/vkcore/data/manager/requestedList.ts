import { Query } from '../../model/query.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import type { ListedRecords } from '../../offline/overlay/listChanges.ts';
import type { QueryValues } from '../../util/values.ts';

export interface RequestedList extends ListedRecords {
  readonly queryValues: QueryValues;
  /** True if the list uses a finder, which only the server can evaluate. */
  readonly hasFinder: boolean;
}

/**
 * Combines the conditions of all queries in a request. As on the server, later conditions on an attribute replace
 * earlier ones.
 */
export function describeList(page: ShapedPage): RequestedList {
  const { shape, queryNames = [], queryValues = {}, dynamicParams = [] } = page;
  const { queries, typeDefinition } = shape;
  const queryParams = queryNames
    .flatMap((name) => queries.get(name)?.params ?? [])
    .filter(({ id, value }) => !isEmptyValue(queryValues[id] ?? value));
  const params = [...new Map([...queryParams, ...dynamicParams].map((param) => [param.id, param])).values()];
  return {
    objectType: typeDefinition.resourceName,
    shape,
    query: params.length > 0 ? Object.assign(new Query({ id: queryNames.join(), type: 'qbe' }), { params }) : undefined,
    hasFinder: queryNames.some((name) => queries.get(name)?.isQuery() === false),
    queryValues: { ...queryValues, ...Object.fromEntries(dynamicParams.map(({ id, value }) => [id, value])) },
  };
}
