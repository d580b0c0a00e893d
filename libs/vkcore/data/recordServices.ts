import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import type { RecordPage } from '../model/recordPage.ts';
import type { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
import { Hook } from '../runtime/hook.ts';
import type { DataBrokerRequest } from './broker/dataBrokerRequest.ts';

/** Words to find in records. Queries and an order count for those of a single type. */
export interface KeywordQuery extends RecordPage {
  readonly searchText: string;
  /** All that are searched, when there are none. */
  readonly resources: readonly string[];
  /** Attributes to look in. */
  readonly keywordFields?: readonly string[] | undefined;
}

/** A search that the company has saved under a name. */
export interface SavedSearch {
  readonly id: string;
  readonly name: string;
}

export interface SortableField {
  readonly name: string;
  readonly label?: string;
}

/** A service that answers requests of the broker beside the business objects. Both answer local requests too. */
interface RecordService {
  fetchObjects(request: DataBrokerRequest): Promise<CollectionOfRows>;
  getSavedSearches(resource: string): Promise<readonly SavedSearch[]>;
}

export interface SearchService extends RecordService {
  /** Whether it is there, and knows the request's type and queries. */
  canAnswer(request: DataBrokerRequest): Promise<boolean>;
  search(query: KeywordQuery): Promise<CollectionOfRows>;
  getSavedSearchResult(request: DataBrokerRequest): Promise<CollectionOfRows>;
  getSortableAttributes(resource: string): Promise<readonly string[]>;
}

export interface GraphQLService extends RecordService {
  /** Whether it knows all that the request asks of the shape. */
  canAnswer(request: DataBrokerRequest, shape: ShapedTypeDefinition): Promise<boolean>;
  /** Undefined when it cannot answer now. */
  search(query: KeywordQuery): Promise<CollectionOfRows | undefined>;
  /** Undefined when it cannot answer now. */
  getSavedSearchResult(request: DataBrokerRequest): Promise<CollectionOfRows | undefined>;
  getSavedSearchSort(resource: string, savedSearchId: string): Promise<unknown>;
  /** Those of the fields that it can sort by. */
  getSortableFields(resource: string, fields: readonly string[]): Promise<readonly SortableField[]>;
}

/** Undefined where there is no such service: then the business objects answer what they can. */
export const searchRecords = new Hook<SearchService | undefined>(undefined);

/** Asked only while `useGQL` says so. */
export const graphQLRecords = new Hook<GraphQLService | undefined>(undefined);
