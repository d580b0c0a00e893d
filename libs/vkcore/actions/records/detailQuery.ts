/*
 * Works out which values identify the record of a detail request: the first query name leads to
 * the query's definition, and this to the parameters. Without parameters, the result is an empty
 * object.
 */
import { getQueryParams, replaceParamsKey } from '../../definition/requestQueries.ts';
import { getDetailQuery } from '../../definition/shapes.ts';
import type { QueryValues } from '../../util/values.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { getQueryNames, toRecordRequest } from '../requests/selectedQueries.ts';

/** Returns the parameter values of the request's first query, which identify the record. */
export async function resolveDetailValues(callerName: string, request: RouteDef): Promise<QueryValues> {
  const [name = ''] = getQueryNames(request);
  const recordRequest = toRecordRequest(request, name);
  // Awaited first, because `getQueryParams` works on the same `recordRequest`.
  await replaceParamsKey(request.objectName, recordRequest);
  return getQueryParams(callerName, await getDetailQuery(request.objectName, name), recordRequest) ?? {};
}
