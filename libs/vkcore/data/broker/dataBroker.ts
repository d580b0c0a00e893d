import { Constants } from '../../constants/index.ts';
import { getGlobalSearchEnabledResources } from '../../definition/globalSearch.ts';
import { useGQL } from '../../definition/graphQL.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import { DataManager } from '../manager/dataManager.ts';
import { fetchPage } from '../manager/fetchPage.ts';
import {
  type GraphQLService,
  graphQLRecords,
  type SavedSearch,
  type SortableField,
  searchRecords,
} from '../recordServices.ts';
import { type DataBrokerRequest, type KeywordSearch, pageOf } from './dataBrokerRequest.ts';

const activeGraphQL = () => (useGQL() ? graphQLRecords.current : undefined);

/** Chooses the service that answers a request for records. */
export class DataBroker {
  static getInstance(): DataBroker {
    return Runtime.current.get(DataBroker);
  }

  async fetchObjects(request: DataBrokerRequest): Promise<CollectionOfRows> {
    const graphQL = activeGraphQL();
    if (request.savedSearchQueryId) return runSavedSearch(request, request.savedSearchQueryId, graphQL);
    const capableGraphQL = graphQL && (await canAnswer(graphQL, request)) ? graphQL : undefined;
    if (request.useElastic) {
      return (capableGraphQL ?? searchRecords.current)?.fetchObjects(request) ?? fetchBusinessObjects(request);
    }
    if (!capableGraphQL) return fetchBusinessObjects(request);
    try {
      return await capableGraphQL.fetchObjects(request);
    } catch (error) {
      VKCoreLogger.getLogger().error('GQL request failed.  Trying PQEbc: ', error);
      return fetchBusinessObjects(request);
    }
  }

  /** Runs the request's `searchDefinition`. The page has the default size, unless the definition sets a limit. */
  async searchObjects(request: DataBrokerRequest & { readonly searchDefinition: KeywordSearch }) {
    const { searchText, resourceNames: resources = [], keywordsFields: keywordFields } = request.searchDefinition;
    const { limit = Constants.FETCH_LIMIT } = request.searchDefinition;
    const query = { ...pageOf(request), searchText, resources, keywordFields, limit };
    const graphQL = activeGraphQL();
    return logged(
      `${graphQL ? 'Global' : 'Elastic'} Keyword Search Failed: `,
      async () => (await graphQL?.search(query)) ?? new DataManager().searchByText(query, request.useElastic),
    );
  }

  /** Returns the fields by which a list can be sorted. The last one is the relevance in a search. */
  async getSortableFields(
    resource: string,
    listFields: readonly { readonly name: string }[] = [],
  ): Promise<SortableField[]> {
    const names = listFields.map(({ name }) => name);
    const graphQL = activeGraphQL();
    const fields = await orElse('GQL get sortable fields failed: ', [], () =>
      graphQL && names.length > 0 ? graphQL.getSortableFields(resource, names) : [],
    );
    const relevance = { name: graphQL ? 'RelevanceScore' : '_score' };
    return [...(fields.length > 0 ? fields : await findSortableFields(resource, names)), relevance];
  }

  /**
   * Finds saved searches with names similar to a phrase, ordered by type and then by similarity. Without types, it looks
   * through all that can be searched together. Empty if the searches of any type can't be read, because the best match
   * may be among them.
   */
  getSavedsearchMatchedList(resources: readonly string[] = [], phrase: string): Promise<readonly SavedSearch[]> {
    const service = activeGraphQL() ?? searchRecords.current;
    return orElse('Failed to read the saved searches: ', [], async () => {
      if (!service) return [];
      const searchedResources = resources.length > 0 ? resources : await getGlobalSearchEnabledResources();
      const lists = await Promise.all(searchedResources.map((resource) => service.getSavedSearches(resource)));
      return lists.flatMap((list) => matchNames(list, phrase));
    });
  }
}

function fetchBusinessObjects(request: DataBrokerRequest): Promise<CollectionOfRows> {
  const { resourceName: resource = '', viewType } = request;
  const source = request.isLocalRequest ? Constants.DATA_FETCH_SOURCE_LOCAL : Constants.DATA_FETCH_SOURCE_REMOTE;
  return fetchPage({ ...pageOf(request), resource, viewType, source });
}

/** Whether GraphQL can answer a request. It supports neither aggregations nor child items in lists. */
async function canAnswer(graphQL: GraphQLService, request: DataBrokerRequest): Promise<boolean> {
  const { resourceName = '', viewType, elasticAggregations = [] } = request;
  const shape = await new DataManager().getShapeDefinition(resourceName, viewType);
  const wantsChildren = viewType === Constants.LIST_VIEW && shape.children.size > 0;
  // A saved search on the device needs no further check, because its stored answer is complete.
  const isStoredAnswer = Boolean(request.savedSearchQueryId && request.isLocalRequest);
  return (
    elasticAggregations.length === 0 && !wantsChildren && (isStoredAnswer || (await graphQL.canAnswer(request, shape)))
  );
}

async function runSavedSearch(
  request: DataBrokerRequest,
  id: string,
  graphQL: GraphQLService | undefined,
): Promise<CollectionOfRows> {
  if (graphQL && request.processQparams && (await canAnswer(graphQL, request))) {
    const page = await graphQL.getSavedSearchResult(request);
    if (page) return page;
  }
  const service = searchRecords.current;
  if (!service) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'Elastic Server unavailable');
  const page = await service.getSavedSearchResult(request);
  if (graphQL && !request.isLocalRequest && !request.elasticSort) {
    page.setSort(await graphQL.getSavedSearchSort(request.resourceName ?? '', id));
  }
  return page;
}

function matchNames(list: readonly SavedSearch[], phrase: string): readonly SavedSearch[] {
  const matches = findBestMatch(
    phrase,
    list.map(({ name }) => name),
  );
  return matches
    .filter(([score]) => score > Constants.GLOBAL_SAVED_SEARCH_THRESHOLD)
    .flatMap(([, matchedName]) => list.find(({ name }) => name.toLowerCase() === matchedName) ?? []);
}

/** Returns the fields by which the search service can sort, and those in the type's own sort orders. */
async function findSortableFields(resource: string, names: readonly string[]): Promise<readonly SortableField[]> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const orders = [...(type?.shapeTypes.values() ?? [])].flatMap((shape) => [...shape.orderBy.values()]);
  const serviceFields = await searchRecords.current?.getSortableAttributes(resource);
  const sortable = new Set([...(serviceFields ?? []), ...orders.map(({ columnName }) => columnName)]);
  return names
    .filter((name) => sortable.has(name))
    .map((name) => ({ name, label: type?.getAttribute(name)?.label ?? name }));
}
