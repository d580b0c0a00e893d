import { Constants } from '../../constants/index.ts';
import { SmartAccessDataProvider } from '../../data/smartLists/smartAccessDataProvider.ts';
import { getQueryParams, type RecordRequest } from '../../definition/requestQueries.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { findFixedAttributes, type Query } from '../../model/query.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import { Row } from '../../model/row.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import type { RouteDef, SearchCriteria } from '../requests/routeDef.ts';
import {
  getDynamicParams,
  getOrderBy,
  getQueryNames,
  getSort,
  toRecordRequest,
  updateRequestWithSearchParams,
} from '../requests/selectedQueries.ts';

/** Request for one page of a list, as the services expect it. */
export interface ListQuery extends RecordPage {
  readonly resource: string;
  readonly queryNames: readonly string[];
  readonly queryValues: QueryValues;
  /** Used only by the search service. */
  readonly criteria: SearchCriteria;
  readonly useElastic: boolean;
  readonly isNotStored: boolean;
}

/** Returns the options of a request, without its queries and their values. */
function toPage(request: RouteDef): Omit<ListQuery, 'queryNames' | 'queryValues'> {
  const { objectName, elastic = {}, offset, limit, useElastic, doNotStoreResponse } = request;
  return {
    resource: objectName,
    orderBy: getOrderBy(request),
    offset: offset ?? 0,
    limit: limit ?? Constants.FETCH_LIMIT,
    dynamicParams: getDynamicParams(request),
    sort: getSort(request),
    criteria: elastic,
    useElastic: useElastic ?? false,
    isNotStored: doNotStoreResponse ?? elastic.doNotStoreResponse ?? false,
  };
}

/** Reads the parameter values for one query of a request. Undefined if that fails. */
type ReadValues = (
  record: RecordRequest,
  query: Query | undefined,
) => RecordValues | undefined | Promise<RecordValues | undefined>;

const readOwnValues: ReadValues = (record, query) => getQueryParams(record.objectName, query, record);

export async function resolveListQuery(request: RouteDef, readValues = readOwnValues): Promise<ListQuery> {
  const searchRequest = updateRequestWithSearchParams(request);
  const { objectName: resource, row, smartAccess } = searchRequest;
  const names = [...getQueryNames(searchRequest)];
  const queries = await Promise.all(names.map((name) => getListQuery(resource, name)));
  const valuesByQuery = await Promise.all(
    names.map((name, index) => readValues(toRecordRequest(searchRequest, name), queries[index])),
  );
  const values: RecordValues = Object.assign({}, ...valuesByQuery);
  // The search text must not replace the values that another query requires for these attributes.
  for (const id of findFixedAttributes(queries.flatMap((query) => query ?? []))) {
    if (values[id] === searchRequest.query?.params?.$search) delete values[id];
  }
  if (smartAccess && row instanceof Row) {
    await SmartAccessDataProvider.getInstance().updateSmartListQuery(row, resource, names, values);
  }
  return { ...toPage(searchRequest), queryNames: names, queryValues: values };
}
