import type { RecordRequest } from '../../definition/requestQueries.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { RouteDef } from './routeDef.ts';

const textQueryName = 'simpleSearch';

/** Sort attributes for how well a record matches a text. Only the search service supports them. */
const relevanceAttributes = new Set(['_score', 'RelevanceScore']);

/** Returns the names of the request's queries. Every type has a query named "default". */
export function getQueryNames({ query }: RouteDef): readonly string[] {
  const names = (query?.name ?? []).flatMap((name) => name || []);
  return names.length > 0 ? names : ['default'];
}

/** Adds the search text to the request's queries. */
export function updateRequestWithSearchParams(request: RouteDef): RouteDef {
  const $search = request.elastic?.searchText;
  if (!$search) return request;
  const name = [...new Set([...getQueryNames(request), textQueryName])];
  return { ...request, query: { ...request.query, name, params: { ...request.query?.params, $search } } };
}

export const getOrderBy = ({ orderBy }: RouteDef): string => orderBy || 'default';

export const getDynamicParams = ({ query }: RouteDef): readonly QueryParam[] | undefined =>
  query?.dynamicParams?.map((values) => new QueryParam(values));

/**
 * Returns the sort order that the user chose, without attributes that only the search service supports. Undefined for
 * the default order.
 */
export function getSort({ elastic }: RouteDef): readonly DynamicSort[] | undefined {
  const sort = elastic?.sort?.filter(({ attribute }) => !relevanceAttributes.has(attribute)) ?? [];
  return sort.length > 0 ? sort : undefined;
}

/** Returns the queries for related records. By default, that's the query named after the parent record's type. */
export function getRelatedQueryNames(request: RouteDef): readonly string[] {
  const parent = request.context?.parentState?.objectName;
  return request.query?.name || !parent ? getQueryNames(request) : [parent];
}

const toRow = (row: RouteDef['row']) => (!row || row instanceof Row ? row : { currentValues: row });

/**
 * Returns the part of a request from which one of its queries takes its parameters, mainly the request's record. Text
 * searches and smart lists don't use that record's fields.
 */
export function toRecordRequest(request: RouteDef, queryName = ''): RecordRequest {
  const { objectName, query, row, context, smartAccess } = request;
  const $search = query?.params?.$search;
  if (queryName === textQueryName && $search) return { objectName, query: { name: [queryName], params: { $search } } };
  const { params, fieldMapping } = query ?? {};
  return {
    objectName,
    query: { name: [queryName], params, fieldMapping },
    row: smartAccess ? undefined : toRow(row),
    context,
  };
}
