import type { ChildSortCriterion } from '../model/childSort.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import type { RecordPage } from '../model/recordPage.ts';
import type { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
import { Hook } from '../runtime/hook.ts';
import type { DataBrokerRequest } from './broker/dataBrokerRequest.ts';

/** A search for keywords. Queries and a sort order are only used for a single type. */
export interface KeywordQuery extends RecordPage {
  readonly searchText: string;
  /** If empty, all types are searched. */
  readonly resources: readonly string[];
  /** Attributes to search in. */
  readonly keywordFields?: readonly string[] | undefined;
}

/** A named search that the company has saved. */
export interface SavedSearch {
  readonly id: string;
  readonly name: string;
}

export interface SortableField {
  readonly name: string;
  readonly label?: string;
}

/**
 * A service that can answer requests of the broker instead of the business objects. Also answers requests for stored
 * data.
 */
interface RecordService {
  fetchObjects(request: DataBrokerRequest): Promise<CollectionOfRows>;
  getSavedSearches(resource: string): Promise<readonly SavedSearch[]>;
}

export interface SearchService extends RecordService {
  /** Whether the service is available, and supports the request's type and queries. */
  canAnswer(request: DataBrokerRequest): Promise<boolean>;
  search(query: KeywordQuery): Promise<CollectionOfRows>;
  getSavedSearchResult(request: DataBrokerRequest): Promise<CollectionOfRows>;
  /** Removes the records that don't match a saved search, as far as the device can tell. */
  removeMismatches(page: CollectionOfRows, resource: string, savedSearchId: string): Promise<void>;
  getSortableAttributes(resource: string): Promise<readonly string[]>;
}

export interface GraphQLService extends RecordService {
  /** Whether the service supports everything that the request needs from the shape. */
  canAnswer(request: DataBrokerRequest, shape: ShapedTypeDefinition): Promise<boolean>;
  /** Undefined if the service can't answer now. */
  search(query: KeywordQuery): Promise<CollectionOfRows | undefined>;
  /** Undefined if the service can't answer now. */
  getSavedSearchResult(request: DataBrokerRequest): Promise<CollectionOfRows | undefined>;
  getSavedSearchSort(resource: string, savedSearchId: string): Promise<readonly ChildSortCriterion[] | undefined>;
  /** Returns the given fields by which the service can sort. */
  getSortableFields(resource: string, fields: readonly string[]): Promise<readonly SortableField[]>;
}

/** Undefined if there is no search service. The business objects then answer what they can. */
export const searchRecords = new Hook<SearchService | undefined>(undefined);

/** Used only if `useGQL` returns true. */
export const graphQLRecords = new Hook<GraphQLService | undefined>(undefined);
