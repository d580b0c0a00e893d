import { Constants } from '../../constants/index.ts';
import { searchByQueries } from '../../data/manager/recordSearch.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { FeatureDefinitionProvider } from '../../definition/screens/featureDefinitionProvider.ts';
import { isSearchServiceMissing } from '../../definition/searchAvailability.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isRelevance } from '../query/criteria.ts';
import { getRequestKey, readStoredPage, searchRemote } from './answers.ts';
import { getGlobalSearchBody, getLocalSearchBody } from './bodies.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { getFieldList } from './fieldLists.ts';
import { FieldMapping } from './fieldMapping.ts';
import { canAnswer, type PageQuery, searchPage } from './listPages.ts';
import { toRealTypes } from './searchedResources.ts';

/** Minimum page size of each type when types are searched one by one. */
const minimumPerType = 5;

/** Whether the service can identify the user's own records of a type. */
export const hasUserRelevantItemField = async (resource: string): Promise<boolean> =>
  (await FieldMapping.of(resource))?.fields.has('_userRelevantItems') ?? false;

/** Searches with the type's own queries. These can't sort by relevance. */
export function searchBusinessObjects({
  resource,
  keywords = '',
  sort,
  ...page
}: PageQuery): Promise<CollectionOfRows> {
  const supportedSort = sort?.filter(({ attribute }) => !isRelevance(attribute));
  return searchByQueries({ ...page, searchText: keywords, resources: [resource], sort: supportedSort });
}

/** Searches the business objects if the search service can't answer. */
async function searchOneType(query: PageQuery, usesService = true): Promise<CollectionOfRows> {
  if (query.userRelevantOnly && !(await hasUserRelevantItemField(query.resource))) return new CollectionOfRows();
  const canUseService = usesService && (await canAnswer(query));
  const page =
    canUseService && (await orElse('ElasticDataProvider search ERROR: ', undefined, () => searchPage(query)));
  return page || searchBusinessObjects(query);
}

const entityNamesOf = (resources: readonly string[]) =>
  ElasticEntityHandler.getInstance().getEntityNamesForResources(toRealTypes(resources));

const hasSearchableTypes = async () => (await ElasticEntityHandler.getInstance().getAllEntityNames()).length > 0;

/** Searches each type with its own query, for companies without a search service. Leaves out types that fail. */
async function searchEachType(
  keywords: string,
  resources: readonly string[],
  limit: number = Constants.FETCH_LIMIT,
): Promise<CollectionOfRows> {
  const features = await FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures();
  const names =
    resources.length > 0 ? resources : features.flatMap(({ featureRestResource }) => featureRestResource || []);
  const hasTextQuery = await Promise.all(names.map((name) => getListQuery(name, 'simpleSearch')));
  const searched = [...new Set(names.filter((_, index) => hasTextQuery[index]))];
  const pageLimit = Math.max(minimumPerType, Math.ceil(limit / searched.length));
  const searches = await Promise.allSettled(
    searched.map((resource) => searchBusinessObjects({ resource, keywords, offset: 0, limit: pageLimit })),
  );
  const pages = searches.flatMap((search) => (search.status === 'fulfilled' ? search.value : []));
  const failure = searches.find((search) => search.status === 'rejected');
  if (pages.length === 0 && failure) throw failure.reason;
  const completeTypes = searched.filter((_, index) => {
    const search = searches[index];
    return search?.status === 'fulfilled' && !search.value.hasMore;
  });
  return Object.assign(new CollectionOfRows(), {
    rows: pages.flatMap((page) => page.rows),
    source: Constants.DATA_FETCH_SOURCE_REMOTE,
    querySuccessful: true,
    completeTypes,
  });
}

/** Searches the given resources, or all resources of the global search. */
function searchManyTypes(
  keywords: string,
  resources: readonly string[],
  offset: number | undefined,
  limit: number | undefined,
): Promise<CollectionOfRows> {
  // Results can include other types: an entity contains the records of all its aliases, and if none of the resources
  // has an entity, the service searches everything.
  const isRequested = (row: Row) =>
    [row._getResourceName(), getRealTypeOfResource(row._getResourceName())].some((name) => resources.includes(name));
  return logged('ElasticDataProvider search ERROR: ', async () => {
    const entityNames = await entityNamesOf(resources);
    if (isSearchServiceMissing() || !(await hasSearchableTypes())) return searchEachType(keywords, resources, limit);
    const body = await getGlobalSearchBody(keywords, entityNames, limit, offset, resources);
    const page = await searchRemote(body, undefined);
    if (resources.length > 0) page.setRows(page.rows.filter(isRequested));
    const handler = ElasticEntityHandler.getInstance();
    const searchedNames = entityNames.length > 0 ? entityNames : await handler.getAllEntityNames();
    page.completeTypes = await handler.getResourcesForEntityNames(searchedNames);
    return page;
  });
}

/** Searches one type, several or all. Queries, conditions and sort orders only work with one type. */
export function searchTypes(
  resources: readonly string[],
  query: Omit<PageQuery, 'resource'>,
  usesService?: boolean,
): Promise<CollectionOfRows> {
  const [resource = '', ...others] = resources;
  if (resource && others.length === 0) return searchOneType({ ...query, resource }, usesService);
  return searchManyTypes(query.keywords ?? '', resources, query.offset, query.limit);
}

/** Returns the stored results of the same search. */
export async function readStoredSearch(
  keywords: string,
  resources: readonly string[],
  limit: number,
): Promise<CollectionOfRows | undefined> {
  const [resource, ...others] = resources;
  const fields = resource && others.length === 0 ? await getFieldList(resource) : null;
  const body = await getLocalSearchBody(keywords, await entityNamesOf(resources), limit, fields, resources);
  return readStoredPage(getRequestKey(body));
}
