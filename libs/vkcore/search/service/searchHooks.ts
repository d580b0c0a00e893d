/*
 * Adapts the search modules to the interfaces through which the rest of the app searches. Requests
 * for records are first rewritten as a page query or a saved search query, then go either to a
 * reader of stored responses or to a function that calls the service, depending on
 * `isLocalRequest`. Questions about types, fields and saved searches are passed on to the
 * provider, the entity handler or the field modules. The descriptions behind those answers belong
 * to the current `SearchSchema`, which `fetchEntities` empties and refreshes.
 */
import { Constants } from '../../constants/index.ts';
import { type DataBrokerRequest, pageOf } from '../../data/broker/dataBrokerRequest.ts';
import type { DataSource } from '../../data/manager/dataProviderChooser.ts';
import type { SearchService as SearchRecords } from '../../data/recordServices.ts';
import type { SearchService } from '../../definition/hooks.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { setElasticServerAvailable } from '../../definition/searchAvailability.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { SearchMetadata } from '../query/searchMetadata.ts';
import { getDateBuckets } from './dateBuckets.ts';
import { ElasticDataProvider } from './elasticDataProvider.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { getFieldList } from './fieldLists.ts';
import { FieldMapping } from './fieldMapping.ts';
import { searchTypes } from './keywordSearch.ts';
import { canAnswer, fetchListPage, type PageQuery, readListPage } from './listPages.ts';
import type { SavedSearchQuery } from './savedSearchRequest.ts';
import { fetchSavedSearchResults } from './savedSearchResults.ts';
import { refreshSchema } from './schemaRefresh.ts';
import { sendEarly } from './searchCalls.ts';
import { entitiesPath, SearchSchema } from './searchSchema.ts';
import { readSavedSearchResults, removeMismatches } from './storedSearchResults.ts';
import { toSearchFields } from './translation.ts';

/**
 * Holds the function rather than its result, so the instance is looked up at each use and not
 * while this module loads.
 */
const provider = ElasticDataProvider.getInstance;
const handler = ElasticEntityHandler.getInstance;

const toPageQuery = (request: DataBrokerRequest): PageQuery => ({
  ...pageOf(request),
  resource: request.resourceName ?? '',
  keywords: request.searchText,
  keywordFields: request.keywordsFields,
});

/**
 * Maps the resource name first, which `toPageQuery` doesn't do. Entries of criteria and
 * aggregations that aren't objects are dropped, and an aggregation keeps nothing but its name as a
 * string: `{ name: 7, size: 5 }` becomes `{ name: '7' }`. An undefined `processQparams` stays
 * undefined, which later counts as true, so the criteria are translated.
 */
function toSavedSearchQuery(request: DataBrokerRequest): SavedSearchQuery {
  return {
    resource: getResourceNameToUse(request.resourceName ?? ''),
    id: request.savedSearchQueryId ?? '',
    limit: request.fetchLimit,
    offset: request.offset,
    sort: request.elasticSort,
    criteria: request.elasticQueryCriteria?.filter(isObject),
    translatesCriteria: request.processQparams,
    keywords: request.searchText,
    keywordFields: request.keywordsFields,
    aggregations: request.elasticAggregations?.filter(isObject).map(({ name }) => ({ name: String(name) })),
    isNotStored: request.doNotStoreResponse,
  };
}

export const records: SearchRecords = {
  canAnswer: (request) => canAnswer(toPageQuery(request)),
  async fetchObjects(request) {
    if (!request.isLocalRequest) return fetchListPage(toPageQuery(request));
    // With an unsuccessful page, the caller searches all records on the device, which finds more than any stored
    // response.
    return request.searchText ? new CollectionOfRows() : readListPage(toPageQuery(request));
  },
  search: ({ searchText, resources, ...page }) => searchTypes(resources, { ...page, keywords: searchText }),
  getSavedSearches: (resource) => provider().getListOfSavedSearches(resource),
  // Both functions take the same query, so a local request differs only in where its results come
  // from.
  getSavedSearchResult: (request) =>
    (request.isLocalRequest ? readSavedSearchResults : fetchSavedSearchResults)(toSavedSearchQuery(request)),
  removeMismatches,
  getSortableAttributes: (resource) => provider().getSortableAttributes(resource),
};

export const service: SearchService = {
  // Uses the same path constant as the later fetch of the entities, because the early request has
  // to be for the same address.
  requestEntitiesEarly: () => sendEarly(entitiesPath),
  async fetchEntities() {
    // Has to come before `refreshSchema`, which returns without fetching anything while the
    // service counts as unavailable.
    setElasticServerAvailable();
    // Another user may have signed in, or the stored documents may have been cleared for another language.
    SearchSchema.current.forget();
    // Doesn't fetch descriptions again that screens have requested while this module was loading.
    await refreshSchema({ skipsFresh: true });
  },
  // A type without an entity in the schema, for example one that is disabled or has no link to its
  // fields, counts as unsupported.
  supports: async (resource) => (await handler().getElasticEntity(resource)) !== undefined,
};

/** Information from the search service other than records. */
export const searchInfo = {
  /** Returns the types that the service knows. */
  getAllResourceNames: () => handler().getAllResourceNames(),
  // Only the local source reads the stored list. Any other source renews it from the service.
  getSavedSearches: (name: string, source: DataSource) =>
    provider().getListOfSavedSearches(
      getResourceNameToUse(name),
      source === Constants.DATA_FETCH_SOURCE_LOCAL ? 'getStored' : 'renew',
    ),
  getElasticAggregation: async (...args: Parameters<ElasticDataProvider['getElasticAggregation']>) =>
    (await provider().getElasticAggregation(...args)).data,
};

export const metadata: SearchMetadata = {
  getEntityName: (resource) => handler().getEntityNameFromResource(resource),
  getFields: getFieldList,
  getFieldNames: FieldMapping.of,
  getKeywordFields: toSearchFields,
  getDateBuckets,
};
