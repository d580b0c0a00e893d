import { Constants } from '../../constants/index.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues } from '../../util/values.ts';

/** A search for keywords in records of one type, of several or of all. */
export interface KeywordSearch {
  readonly searchText: string;
  readonly resourceNames?: readonly string[] | undefined;
  readonly keywordsFields?: readonly string[] | undefined;
  readonly limit?: number | undefined;
}

/** What a page of records is wanted from the `DataBroker` by. Callers set what differs from the usual. */
export class DataBrokerRequest {
  /** From the device instead of the server. */
  isLocalRequest = false;
  resourceName: string | undefined;
  fetchLimit: number = Constants.FETCH_LIMIT;
  offset = 0;
  searchText: string | undefined;
  /** Attributes that the search text is looked for in. */
  keywordsFields: readonly string[] | undefined;
  viewType: string = Constants.LIST_VIEW;
  queryNames: readonly string[] | undefined;
  queryValues: QueryValues | undefined;
  orderBy: string | undefined;
  /** Decides the road before anything else. */
  savedSearchQueryId: string | undefined;
  /** Whether the search service, or GraphQL, is to be asked rather than the business objects. */
  useElastic = true;
  elasticSort: readonly DynamicSort[] | undefined;
  elasticQueryCriteria: readonly unknown[] | undefined;
  elasticAggregations: readonly unknown[] | undefined;
  dynamicParams: readonly QueryParam[] | undefined;
  /** False when `elasticQueryCriteria` are the search service's own, such as those of a chart: they go as they are. */
  processQparams = true;
  updateObjectAccess = false;
  smartAccess = false;
  /** What a saved search finds is not kept on the device. */
  declare doNotStoreResponse?: boolean;
  declare searchDefinition?: KeywordSearch;
}

/** The page that a request asks for. */
export const pageOf = (request: DataBrokerRequest): RecordPage => ({
  queryNames: request.queryNames,
  queryValues: request.queryValues,
  orderBy: request.orderBy,
  offset: request.offset,
  limit: request.fetchLimit,
  dynamicParams: request.dynamicParams,
  sort: request.elasticSort,
});
