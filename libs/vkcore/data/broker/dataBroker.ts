import { Constants } from '../../constants/index.ts';
import { useGQL } from '../../definition/graphQL.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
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
import { findSavedSearches } from './savedSearchNames.ts';
import { findSortableFields } from './sortableFields.ts';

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
    const { queryNames, queryValues, orderBy, offset, elasticSort, useElastic } = request;
    const { searchText, resourceNames = [], keywordsFields, limit = Constants.FETCH_LIMIT } = request.searchDefinition;
    const graphQL = activeGraphQL();
    return logged(`${graphQL ? 'Global' : 'Elastic'} Keyword Search Failed: `, async () => {
      const query = {
        searchText,
        resources: resourceNames,
        queryNames,
        queryValues,
        orderBy,
        offset,
        limit,
        sort: elasticSort,
        keywordFields: keywordsFields,
      };
      return (await graphQL?.search(query)) ?? new DataManager().searchByText(query, useElastic);
    });
  }

  /** Returns the fields by which a list can be sorted. The last one is the relevance in a search. */
  getSortableFields(resource: string, fields: readonly { readonly name: string }[] = []): Promise<SortableField[]> {
    const names = fields.map(({ name }) => name);
    return findSortableFields(resource, names, activeGraphQL());
  }

  /**
   * Finds saved searches with names similar to a phrase. Without types, it looks through all that can be searched
   * together.
   */
  getSavedsearchMatchedList(resources: readonly string[] | undefined, phrase: string): Promise<readonly SavedSearch[]> {
    return findSavedSearches(resources, phrase, activeGraphQL() ?? searchRecords.current);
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
