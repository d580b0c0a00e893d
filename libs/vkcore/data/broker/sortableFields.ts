/*
 * Finds the fields by which a list can be sorted. GraphQL is asked first; if that yields nothing,
 * the search service and the type's own sort orders are combined instead. A relevance entry closes
 * the result either way.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { type GraphQLService, type SortableField, searchRecords } from '../recordServices.ts';

export async function findSortableFields(
  resource: string,
  names: readonly string[],
  graphQL: GraphQLService | undefined,
): Promise<SortableField[]> {
  // No GraphQL, no names and a failed request all end in an empty list, which leads to the
  // fallback below.
  const fields = await orElse('GQL get sortable fields failed: ', [], () =>
    graphQL && names.length > 0 ? graphQL.getSortableFields(resource, names) : [],
  );
  const relevance = { name: graphQL ? 'RelevanceScore' : '_score' };
  return [...(fields.length > 0 ? fields : await findByType(resource, names)), relevance];
}

/** Returns the fields by which the search service can sort, and those in the type's own sort orders. */
async function findByType(resource: string, names: readonly string[]): Promise<readonly SortableField[]> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const orders = [...(type?.shapeTypes.values() ?? [])].flatMap((shape) => [...shape.orderBy.values()]);
  const serviceFields = await searchRecords.current?.getSortableAttributes(resource);
  const sortable = new Set([...(serviceFields ?? []), ...orders.map(({ columnName }) => columnName)]);
  // Starting from `names` keeps the list's order and drops sortable columns that it doesn't
  // contain.
  return names
    .filter((name) => sortable.has(name))
    .map((name) => ({ name, label: type?.getAttribute(name)?.label ?? name }));
}
