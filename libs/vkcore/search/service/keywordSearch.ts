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

/** Whether the service can tell the user's own records of a type. */
export const hasUserRelevantItemField = async (resource: string): Promise<boolean> =>
  (await FieldMapping.of(resource))?.fields.has('_userRelevantItems') ?? false;

/** By the type's own queries. These cannot tell how well a record matches. */
export function searchBusinessObjects({
  resource,
  keywords = '',
  sort,
  ...page
}: PageQuery): Promise<CollectionOfRows> {
  const known = sort?.filter(({ attribute }) => !isRelevance(attribute));
  return searchByQueries({ ...page, searchText: keywords, resources: [resource], sort: known });
}

/** Where the search service cannot answer, the business objects do. */
export async function searchOneType(query: PageQuery, usesService = true): Promise<CollectionOfRows> {
  if (query.userRelevantOnly && !(await hasUserRelevantItemField(query.resource))) return new CollectionOfRows();
  const isAsked = usesService && (await canAnswer(query));
  const page = isAsked && (await orElse('ElasticDataProvider search ERROR: ', undefined, () => searchPage(query)));
  return page || searchBusinessObjects(query);
}

const entityNamesOf = (resources: readonly string[]) =>
  ElasticEntityHandler.getInstance().getEntityNamesForResources(toRealTypes(resources));

/** In the resources, else in all that are searched together. */
export function searchManyTypes(
  keywords: string,
  resources: readonly string[],
  offset: number | undefined,
  limit: number | undefined,
): Promise<CollectionOfRows> {
  // An entity has the records of all its aliases. Where it knows none of the resources, the service searches all.
  const isWanted = (row: Row) =>
    [row._getResourceName(), getRealTypeOfResource(row._getResourceName())].some((name) => resources.includes(name));
  return logged('ElasticDataProvider search ERROR: ', async () => {
    const body = await getGlobalSearchBody(keywords, await entityNamesOf(resources), limit, offset, resources);
    const page = await searchRemote(body, undefined);
    if (resources.length > 0) page.setRows(page.getRows().filter(isWanted));
    return page;
  });
}

/** What the same search found before. */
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
