import type { RecordRequest } from '../../definition/requestQueries.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { RouteDef } from './routeDef.ts';

const textQuery = 'simpleSearch';

/** How well a record matches a text: only the search service can tell. */
const relevance = new Set(['_score', 'RelevanceScore']);

/** Every type has a query "default". */
export function getQueryNames({ query }: RouteDef): readonly string[] {
  const names = (query?.name ?? []).flatMap((name) => name || []);
  return names.length > 0 ? names : ['default'];
}

/** The request with its searched text among its queries. */
export function updateRequestWithSearchParams(request: RouteDef): RouteDef {
  const $search = request.elastic?.searchText;
  if (!$search) return request;
  const name = [...new Set([...getQueryNames(request), textQuery])];
  return { ...request, query: { ...request.query, name, params: { ...request.query?.params, $search } } };
}

export const getOrderBy = ({ orderBy }: RouteDef): string => orderBy || 'default';

export const getDynamicParams = ({ query }: RouteDef): readonly QueryParam[] | undefined =>
  query?.dynamicParams?.map((values) => new QueryParam(values));

/** The order that the user chose, as far as a type's own service knows it. Nothing stands for the usual one. */
export function getSort({ elastic }: RouteDef): readonly DynamicSort[] | undefined {
  const sort = elastic?.sort?.filter(({ attribute }) => !relevance.has(attribute)) ?? [];
  return sort.length > 0 ? sort : undefined;
}

/** Related records are listed by the query that is named after the type they belong to. */
export function getRelatedQueryNames(request: RouteDef): readonly string[] {
  const parent = request.context?.parentState?.objectName;
  return request.query?.name || !parent ? getQueryNames(request) : [parent];
}

const toRow = (row: RouteDef['row']) => (!row || row instanceof Row ? row : { getCurrentValues: () => row });

/**
 * What one of the request's queries takes its parameters from: the request's record before all else. Neither the text
 * that is searched nor a smart list's records are told by that record's fields.
 */
export function toRecordRequest(request: RouteDef, queryName = ''): RecordRequest {
  const { objectName, query, row, context, smartAccess } = request;
  const $search = query?.params?.$search;
  if (queryName === textQuery && $search) return { objectName, query: { name: [queryName], params: { $search } } };
  const { params, fieldMapping } = query ?? {};
  return {
    objectName,
    query: { name: [queryName], params, fieldMapping },
    row: smartAccess ? undefined : toRow(row),
    context,
  };
}
