/*
 * Gathers the search functions of several modules behind one object whose methods take positional
 * arguments. The methods turn these into named query objects, or resource names into real types,
 * and hand over to the functions that search, page and store. The instance keeps no results or
 * descriptions itself, so clearing them goes through the entity handler and the saved search
 * provider.
 */
import { Constants } from '../../constants/index.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { RestResponse } from '../../errors/restResponse.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { RecordPage } from '../../model/recordPage.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { SavedSearch } from '../../state/slices/savedSearch.ts';
import type { QueryValues } from '../../util/values.ts';
import type { SortEntry } from '../query/criteria.ts';
import { toLocalOperator } from '../query/operators.ts';
import { searchRemote } from './answers.ts';
import {
  type AggregationDefinition,
  type AggregationFilter,
  getAggregationBody,
  getGlobalSearchBody,
  getLocalSearchBody,
  getSavedSearchBody,
} from './bodies.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { ElasticSavedSearchProvider, type Freshness } from './elasticSavedSearchProvider.ts';
import { getFieldList, getFieldLists } from './fieldLists.ts';
import { FieldMapping } from './fieldMapping.ts';
import { hasUserRelevantItemField, readStoredSearch, searchBusinessObjects, searchTypes } from './keywordSearch.ts';
import { fetchListPage, readListPage } from './listPages.ts';
import type { SavedSearchQuery } from './savedSearchRequest.ts';
import { fetchSavedSearchResults } from './savedSearchResults.ts';
import { getRequestHandler } from './searchCalls.ts';
import { toRealTypes } from './searchedResources.ts';
import type { FieldMap, SavedSearchMap } from './searchSchema.ts';
import { readSavedSearchResults } from './storedSearchResults.ts';
import {
  replaceDateTokens,
  toAppCriteria,
  toAppSort,
  toSearchAggregations,
  toSearchCriteria,
  toSearchFields,
  toSearchSort,
} from './translation.ts';

type Names = readonly string[];

/**
 * The order is a contract: toRecordPage reads these seven by position, and methods with more
 * arguments append theirs after them.
 */
type PageArguments = [
  queryNames?: Names | undefined,
  queryValues?: QueryValues | undefined,
  orderBy?: string | undefined,
  offset?: number | undefined,
  limit?: number | undefined,
  dynamicParams?: readonly QueryParam[] | undefined,
  sort?: readonly SortEntry[] | undefined,
];

/**
 * Takes longer lists too, so that a method can pass on everything it received. Whatever follows
 * the first seven is ignored here.
 */
function toRecordPage(...page: [...PageArguments, ...unknown[]]): RecordPage {
  const [queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort] = page;
  return { queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
}

/**
 * The order must match the two steps in which toSavedSearchQuery unpacks the arguments.
 */
type SavedSearchArguments = [
  resource: string,
  id: string,
  limit?: number,
  sort?: SavedSearchQuery['sort'],
  criteria?: SavedSearchQuery['criteria'],
  keywords?: string | undefined,
  offset?: number,
  keywordFields?: Names | undefined,
  aggregations?: SavedSearchQuery['aggregations'],
  translatesCriteria?: boolean,
];

/**
 * Defaults replace only undefined, so a limit of 0 stays 0. Given just a resource and an id, the
 * query gets the limit Constants.FETCH_LIMIT and the offset 0, and its other members are
 * undefined.
 */
function toSavedSearchQuery(args: SavedSearchArguments): SavedSearchQuery {
  const [resource, id, limit = Constants.FETCH_LIMIT, sort, criteria, keywords, offset = 0, ...more] = args;
  const [keywordFields, aggregations, translatesCriteria] = more;
  return { resource, id, limit, sort, criteria, keywords, offset, keywordFields, aggregations, translatesCriteria };
}

/** The application's client for the search service. Always prefers stored field descriptions to requesting them. */
export class ElasticDataProvider {
  /**
   * Each of these fields is the imported function itself, with that function's own arguments and
   * defaults. The methods below call the functions directly and not through the fields, so
   * replacing a field on an instance doesn't change how they search.
   */
  readonly getFieldsPayloadForResource = getFieldList;
  readonly getFieldsPayloadForResources = getFieldLists;
  readonly getSavedSearchPayload = getSavedSearchBody;
  readonly getGlobalSearchPayload = getGlobalSearchBody;
  readonly getSearchPayload = getLocalSearchBody;
  readonly getAggregationPayload = getAggregationBody;
  readonly calculateDynamicQueryParamValue = replaceDateTokens;
  readonly prepareKeywordsFieldsForElastic = toSearchFields;
  readonly hasUserRelevantItemField = hasUserRelevantItemField;
  readonly _prepareQCriteriaForElastic = toSearchCriteria;
  readonly _prepareSortCriteriaForElastic = toSearchSort;
  readonly _prepareAggregationsForElastic = toSearchAggregations;
  readonly _constructQCriteriaList = toAppCriteria;
  readonly _constructSortCriteriaList = toAppSort;
  readonly _getLocalOperatorForQuery = toLocalOperator;

  /**
   * The instance is looked up in the current runtime at each call, not kept in a module variable.
   */
  static getInstance(): ElasticDataProvider {
    return Runtime.current.get(ElasticDataProvider);
  }

  /**
   * The entity handler is asked about real types, so an alias gets the fields of the type behind
   * it.
   */
  getElasticMappedFieldsForResource(resource: string): Promise<FieldMap | null> {
    return ElasticEntityHandler.getInstance().getElasticMappedFieldsForResource(getRealTypeOfResource(resource));
  }

  /**
   * Prepares the field map without returning it. The conversion of responses makes the same call
   * before it reads the FieldMapping of a resource.
   */
  getElasticFieldsForResource(resource: string): Promise<void> {
    return ElasticEntityHandler.getInstance().createFieldsMapForResource(getRealTypeOfResource(resource));
  }

  /** Returns the application's names of the attributes. */
  getSortableAttributes(resource: string): Promise<Names> {
    // A failure yields an empty list, which callers can't tell from a type without sortable
    // attributes.
    return orElse('getSortableAttributes ERROR: ', [], async () => {
      // The attributes are those of the real type, whereas the mapping is requested for the
      // resource as given, which may be an alias.
      const [attributes, mapping] = await Promise.all([
        ElasticEntityHandler.getInstance().getElasticAttributesForResource(getRealTypeOfResource(resource)),
        FieldMapping.of(resource),
      ]);
      const sortable = [...(attributes?.values() ?? [])].filter(({ isSortable }) => isSortable);
      // An attribute without a name in the application turns into an empty array, which flatMap
      // removes. If two are sortable and the mapping knows one, the result has one name. Without a
      // mapping, it's empty.
      return sortable.flatMap(({ attributeName }) => mapping?.attributeOf(attributeName) ?? []);
    });
  }

  /** Searches for text in one type, several or all. Conditions and sort orders only work with one type. */
  search(
    keywords: string,
    resources: Names = [],
    ...more: [
      ...PageArguments,
      usesService?: boolean,
      keywordFields?: Names | undefined,
      userRelevantOnly?: boolean,
      noSort?: boolean,
    ]
  ): Promise<CollectionOfRows> {
    // The seven skipped places are the page arguments, which toRecordPage reads in the next line.
    // A new page argument would shift the four names here, so both must change together.
    const [, , , , , , , usesService, keywordFields, userRelevantOnly, noSort] = more;
    const query = { ...toRecordPage(...more), keywords, keywordFields, userRelevantOnly, noSort };
    return searchTypes(resources, query, usesService);
  }

  /**
   * A global search drops the resource even if one is given. Each row then gets the type of its
   * own item, and items of types that can't be shown are left out. The page is stored under the
   * text of the body, because the third argument of the function keeps its default.
   */
  searchRemote(body: object, isGlobal: boolean, resource?: string): Promise<CollectionOfRows> {
    return searchRemote(body, isGlobal ? undefined : resource);
  }

  /** Returns the stored results of the same search. Undefined if the device has none. */
  searchLocal(
    keywords: string,
    resources: Names = [],
    _queryNames?: Names,
    _queryValues?: QueryValues,
    _orderBy?: string,
    limit = 100,
  ): Promise<CollectionOfRows | undefined> {
    // The query names, values and order are accepted but not passed on, so they don't narrow the
    // result. The sixth argument is the limit here, while the method search expects the offset in
    // that place.
    return readStoredSearch(keywords, resources, limit);
  }

  performBCRestSearch(resource: string, keywords: string, ...page: PageArguments): Promise<CollectionOfRows> {
    return searchBusinessObjects({ ...toRecordPage(...page), resource, keywords });
  }

  fetchElasticObjects(
    resource: string,
    ...page: [...PageArguments, keywords?: string | undefined]
  ): Promise<CollectionOfRows> {
    // The keywords come eighth, right after the page arguments. Since toRecordPage ignores that
    // place, they are read by index.
    return fetchListPage({ ...toRecordPage(...page), resource, keywords: page[7] });
  }

  fetchLocalElasticObjects(resource: string, ...page: PageArguments): Promise<CollectionOfRows> {
    // Takes the same page arguments as fetchElasticObjects, but no keywords.
    return readListPage({ ...toRecordPage(...page), resource });
  }

  /**
   * The arguments are converted just as in getSavedSearchResultLocal, so equal arguments describe
   * the same query in both methods.
   */
  getSavedSearchResult(...query: SavedSearchArguments): Promise<CollectionOfRows> {
    return fetchSavedSearchResults(toSavedSearchQuery(query));
  }

  getSavedSearchResultLocal(...query: SavedSearchArguments): Promise<CollectionOfRows> {
    return readSavedSearchResults(toSavedSearchQuery(query));
  }

  /**
   * The provider receives the resource as given, without resolving an alias first.
   */
  async getListOfSavedSearches(resource: string, freshness: Freshness = 'get'): Promise<readonly SavedSearch[]> {
    const searches = await ElasticSavedSearchProvider.getInstance().getSavedSearches(resource, freshness);
    return this.createSavedSearchesList(searches);
  }

  /** If no search is marked as the default, the first one is. */
  createSavedSearchesList(searches: SavedSearchMap): readonly SavedSearch[] {
    // The whole map has to be checked before the first entry can be judged. If B of A, B and C is
    // marked, only B becomes the default, and if none is, A does. Several marked searches all stay
    // defaults.
    const hasDefault = [...searches.values()].some(({ isDefault }) => isDefault);
    // The order of the map is kept and decides which search counts as the first.
    return [...searches].map(([id, { name, isDefault, sort }], index) => ({
      id,
      name,
      default: hasDefault ? isDefault === true : index === 0,
      sort,
    }));
  }

  /**
   * Sends the request even while the service counts as unavailable. A failure doesn't make the service count as
   * unavailable.
   */
  async getElasticAggregation(
    resource: string,
    kind: string,
    definition: AggregationDefinition,
    filter?: AggregationFilter,
    limit?: number,
  ): Promise<RestResponse> {
    const entity = await ElasticEntityHandler.getInstance().getEntityNameFromResource(getRealTypeOfResource(resource));
    // The handler is called directly, and its response is returned as it is, neither converted to
    // rows nor stored here.
    return (await getRequestHandler()).invokeAggregation(getAggregationBody(entity, kind, definition, filter, limit));
  }

  /** Deletes the stored entities, and everything that is known about the resources. Never rejects. */
  flushElasticCache(resources: Names): Promise<void> {
    // The stored entities are deleted as a whole, even if the list of resources is empty. The
    // steps run one after the other, so a failure skips those that follow, and the promise still
    // resolves.
    return orElse('flushElasticCache ERROR: ', undefined, async () => {
      const handler = ElasticEntityHandler.getInstance();
      await ElasticSavedSearchProvider.getInstance().deleteCachedSavedSearches(resources);
      await handler.deleteCachedEntities();
      // Fields and attributes are deleted by real type, since aliases share them, while the saved
      // searches above are deleted by the names as given.
      await handler.deleteCachedEntityFields(toRealTypes(resources));
      await handler.deleteCachedEntityAttributes(toRealTypes(resources));
    });
  }
}
