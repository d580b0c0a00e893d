import { Constants } from '../../constants/index.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues } from '../../util/values.ts';

/** A search for keywords in records of one, several or all types. */
export interface KeywordSearch {
  readonly searchText: string;
  readonly resourceNames?: readonly string[] | undefined;
  readonly keywordsFields?: readonly string[] | undefined;
  readonly limit?: number | undefined;
}

/**
 * A request to the `DataBroker` for a page of records. Callers only set the properties that differ from the defaults.
 */
export class DataBrokerRequest {
  /** True to read from the device instead of the server. */
  isLocalRequest = false;
  resourceName: string | undefined;
  fetchLimit: number = Constants.FETCH_LIMIT;
  offset = 0;
  searchText: string | undefined;
  /** Attributes in which to look for the search text. */
  keywordsFields: readonly string[] | undefined;
  viewType: string = Constants.LIST_VIEW;
  queryNames: readonly string[] | undefined;
  queryValues: QueryValues | undefined;
  orderBy: string | undefined;
  /** ID of a saved search. If set, `useElastic` has no effect. */
  savedSearchQueryId: string | undefined;
  /** True to use the search service or GraphQL, false to use the business objects. */
  useElastic = true;
  elasticSort: readonly DynamicSort[] | undefined;
  elasticQueryCriteria: readonly unknown[] | undefined;
  elasticAggregations: readonly unknown[] | undefined;
  dynamicParams: readonly QueryParam[] | undefined;
  /**
   * False if `elasticQueryCriteria` are already in the search service's own format, such as those of a chart. They are
   * sent unchanged.
   */
  processQparams = true;
  updateObjectAccess = false;
  smartAccess = false;
  /** True if the device must not store the result of a saved search. */
  declare doNotStoreResponse?: boolean;
  declare searchDefinition?: KeywordSearch;
}

/** Extracts the description of the page from a request. */
export const pageOf = (request: DataBrokerRequest): RecordPage => ({
  queryNames: request.queryNames,
  queryValues: request.queryValues,
  orderBy: request.orderBy,
  offset: request.offset,
  limit: request.fetchLimit,
  dynamicParams: request.dynamicParams,
  sort: request.elasticSort,
});
