/*
 * Answers the data broker's requests through GraphQL, and returns false or undefined where another
 * service should take over. canAnswer decides by the type's description and the request.
 * getSavedSearchResult asks it itself before it looks at the search, whereas fetchObjects leaves
 * that to its caller. The functions keep no state here, but pass the work on to GQLDataProvider,
 * DescribedTypes and readGraphQLPage.
 */
import { Constants } from '../../constants/index.ts';
import { type DataBrokerRequest, pageOf } from '../../data/broker/dataBrokerRequest.ts';
import type { ListItems } from '../../data/lov/listItems.ts';
import { readGraphQLPage } from '../../data/manager/graphQLPage.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import type { GraphQLService, KeywordQuery } from '../../data/recordServices.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { logged } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { findChoices, toItem } from './choices.ts';
import { DescribedTypes } from './describedTypes.ts';
import { GQLDataProvider, type SavedSearchRequest } from './gqlDataProvider.ts';
import { isExpressible } from './savedSearchQuery.ts';
import { isValidForGQLTypedef } from './usability.ts';

export { getPageText } from './gqlUrlDefinition.ts';

/**
 * Looked up for each call rather than once at import, so this module doesn't hold on to an
 * instance.
 */
const provider = () => GQLDataProvider.getInstance();

/** Returns false for types whose description is missing or can't be loaded. Other services answer for them. */
async function canAnswer(request: DataBrokerRequest, shape: ShapedTypeDefinition): Promise<boolean> {
  if (isInDemoMode()) return false;
  const types = DescribedTypes.getInstance();
  const { resourceName } = shape.typeDefinition;
  // A local request asks findOnDevice instead of find. If that has no description of the type, the
  // answer is false.
  const type = await (request.isLocalRequest ? types.findOnDevice(resourceName) : types.find(resourceName));
  return type !== undefined && isValidForGQLTypedef(shape, type, request);
}

async function fetchObjects(request: DataBrokerRequest): Promise<CollectionOfRows> {
  const { resourceName: resource = '', viewType, offset } = request;
  const source = request.isLocalRequest ? Constants.DATA_FETCH_SOURCE_LOCAL : Constants.DATA_FETCH_SOURCE_REMOTE;
  const response = await logged('Error fetchObjectsGQL: ', () =>
    readGraphQLPage({ ...pageOf(request), resource, viewType, source }),
  );
  // No response becomes an empty page instead of undefined.
  const page = response?.getTopLevelRowsFromResponse() ?? new CollectionOfRows();
  return Object.assign(page, { source, offset, querySuccessful: true });
}

/**
 * Checks the type, then the search's definition, then whether a query can express its conditions.
 * Undefined from any of these steps leaves the request to another service.
 */
async function getSavedSearchResult(request: DataBrokerRequest): Promise<CollectionOfRows | undefined> {
  const { resourceName = '', savedSearchQueryId: id = '', fetchLimit, elasticSort, searchText, offset } = request;
  // Also needed for local requests: if another service answered this request online, its stored response must be used.
  if (!(await canAnswer(request, await getShapedDefinition(resourceName, Constants.LIST_VIEW)))) return undefined;
  const search = await provider().getSaveSearchDefByQid(resourceName, id);
  if (!search || !isExpressible(search)) return undefined;
  // Both provider methods take these arguments by position, so the order must match
  // SavedSearchRequest. The fifth stays undefined, and the offset comes last.
  const searchRequest: SavedSearchRequest = [resourceName, id, fetchLimit, elasticSort, undefined, searchText, offset];
  if (!request.isLocalRequest) return provider().getSavedSearchResultRemote(...searchRequest);
  const stored = await provider().getSavedSearchResultLocal(...searchRequest);
  // An unsuccessful page is turned into undefined, so that it isn't mistaken for a search without
  // results.
  return stored.querySuccessful ? stored : undefined;
}

/** The service's global search only supports keywords: no conditions, no sort order and no further pages. */
async function search(query: KeywordQuery): Promise<CollectionOfRows | undefined> {
  const { searchText, resources, queryNames = [], offset, limit, sort, keywordFields } = query;
  // These two names don't count as conditions: ['default'] can be answered, but ['default',
  // 'MyLeads'] can't.
  const hasConditions = queryNames.some((name) => name !== 'default' && name !== 'simpleSearch');
  // Offset 0 and empty lists pass this check. An offset of 25 asks for a further page and is
  // refused.
  if (!searchText || hasConditions || offset || sort?.length || keywordFields?.length) return undefined;
  // The offset can be a fixed 0, because any other has already been refused above.
  return provider().globalSearch(searchText, resources, undefined, undefined, undefined, 0, limit);
}

/** Connects the data broker to the GraphQL service. */
export const graphQLService: GraphQLService = {
  canAnswer,
  fetchObjects,
  search,
  getSavedSearchResult,
  getSavedSearches: async (resource) => (await provider().getSavedSearchList(resource)) ?? [],
  getSavedSearchSort: (resource, id) => provider().getSortCriteriaForSavedSearch(resource, id),
  async getSortableFields(resource, names) {
    const type = await DescribedTypes.getInstance().find(resource);
    // An empty array drops the name from the result. This happens for an unknown type, an unknown
    // property and one that isn't sortable. The remaining fields keep the order of `names`.
    return names.flatMap((name) => {
      const property = type?.getProperty(name);
      return property?.['x-sortable'] ? [{ name, label: property.title ?? name }] : [];
    });
  },
};

/**
 * Returns undefined if the type isn't found or has no choices for the path. An empty list of
 * choices stays an empty list.
 */
export async function readList(resource: string, path: string): Promise<ListItems | undefined> {
  const type = await DescribedTypes.getInstance().find(resource);
  return type && findChoices(type, path)?.map(toItem);
}
