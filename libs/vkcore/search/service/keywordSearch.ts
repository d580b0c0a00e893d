import { searchByQueries } from '../../data/manager/recordSearch.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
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
export async function searchOneType(query: PageQuery, usesService = true): Promise<CollectionOfRows> {
  if (query.userRelevantOnly && !(await hasUserRelevantItemField(query.resource))) return new CollectionOfRows();
  const canUseService = usesService && (await canAnswer(query));
  const page =
    canUseService && (await orElse('ElasticDataProvider search ERROR: ', undefined, () => searchPage(query)));
  return page || searchBusinessObjects(query);
}

const entityNamesOf = (resources: readonly string[]) =>
  ElasticEntityHandler.getInstance().getEntityNamesForResources(toRealTypes(resources));

/** Searches the given resources, or all resources of the global search. */
export function searchManyTypes(
  keywords: string,
  resources: readonly string[],
  offset: number | undefined,
  limit: number | undefined,
): Promise<CollectionOfRows> {
  // An entity contains the records of all its aliases. If the service knows none of the resources, it searches
  // everything.
  const isRequested = (row: Row) =>
    [row._getResourceName(), getRealTypeOfResource(row._getResourceName())].some((name) => resources.includes(name));
  return logged('ElasticDataProvider search ERROR: ', async () => {
    const body = await getGlobalSearchBody(keywords, await entityNamesOf(resources), limit, offset, resources);
    const page = await searchRemote(body, undefined);
    if (resources.length > 0) page.setRows(page.getRows().filter(isRequested));
    return page;
  });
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
