/*
 * Builds the bodies of requests to the search service as plain objects and sends none of them. The
 * saved, global and local searches leave out optional parts without content, so a missing list and
 * an empty one give the same text. The global and the local body share one lookup of entities and
 * their fields, which is why they are asynchronous. The bodies for saved searches and aggregations
 * are made directly from the arguments, apart from the language.
 */
import { Constants } from '../../constants/index.ts';
import type { Criterion, SortEntry } from '../query/criteria.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { getFieldLists } from './fieldLists.ts';
import { getSearchLanguage } from './searchSchema.ts';
import type { Aggregations } from './translation.ts';

// The text of a body is the key of its stored response, so the order of members must not change.

type Names = readonly string[];
type Maybe<T> = T | null | undefined;

export function getSavedSearchBody(
  entity: Maybe<string>,
  fields: Maybe<Names>,
  q: Maybe<Criterion>,
  sort: Maybe<readonly SortEntry[]>,
  limit: number,
  keywords?: string,
  offset?: number,
  keywordFields?: Maybe<Names>,
  aggregations?: Maybe<Aggregations>,
): object {
  // Without an entity, the other arguments are ignored and the body has no members at all.
  if (!entity) return {};
  // An empty list counts as none. With keywords "acme", fields ["Name"] and no keyword fields, the
  // body gets keywordsFields ["Name"]. Without keywords, it gets neither member.
  const keywordsFields = keywordFields?.length ? keywordFields : fields;
  const language = getSearchLanguage();
  // Spreading 0, undefined, null or an empty string adds no members, which keeps empty parts out.
  // An offset of 0 stays in, because only undefined is left out here, whereas the global body
  // drops 0.
  return {
    entity,
    ...(fields?.length && { fields }),
    ...(q && { q }),
    ...(sort?.length && { sort: sort.map((entry) => ({ ...entry, direction: entry.direction ?? 'ascending' })) }),
    ...(aggregations && { aggregations }),
    ...(keywords && { keywords }),
    ...(keywords && keywordsFields?.length && { keywordsFields }),
    limit,
    ...(offset !== undefined && { offset }),
    ...(language && { language }),
  };
}

/** Returns the named entities, or all entities of the global search, with the fields that their lists show. */
async function getEntities(entityNames: Names, resources: Names) {
  const handler = ElasticEntityHandler.getInstance();
  const names = entityNames.length > 0 ? entityNames : await handler.getAllEntityNames();
  // Given resources only decide whose field lists are loaded. If they come without entity names,
  // the result still names all entities.
  const lists = await getFieldLists(resources.length > 0 ? resources : await handler.getResourcesForEntityNames(names));
  // An entity without a field list gets an empty object, so it stays in the search and the choice
  // of fields is left to the service.
  const entities = names.map((name) => [name, lists.has(name) ? { fields: lists.get(name) } : {}] as const);
  return entities.length > 0 ? Object.fromEntries(entities) : undefined;
}

export async function getGlobalSearchBody(
  keywords: string,
  entityNames: Names = [],
  limit: number = Constants.FETCH_LIMIT,
  offset = 0,
  resources: Names = [],
): Promise<object> {
  const entities = await getEntities(entityNames, resources);
  return { keywords, ...(entities && { entities }), limit, ...(offset !== 0 && { offset }) };
}

/** Returns the body that identifies a search on the device. */
export async function getLocalSearchBody(
  keywords: string,
  entityNames: Names = [],
  limit: number = Constants.FETCH_LIMIT,
  givenFields?: Maybe<Names>,
  resources: Names = [],
): Promise<object> {
  const entities = await getEntities(entityNames, resources);
  const [onlyEntity, ...others] = Object.entries(entities ?? {});
  // Several entities, or none, keep the nested form of the global body. Exactly one is flattened
  // into the members entity and fields.
  if (!onlyEntity || others.length > 0) return { keywords, ...(entities && { entities }), limit };
  // For a named entity the caller's fields count, even if there are none. The fields looked up
  // serve only if the sole entity came from the list of all.
  const fields = entityNames.length > 0 ? givenFields : onlyEntity[1].fields;
  return { keywords, entity: onlyEntity[0], ...(fields?.length && { fields }), limit };
}

/** Defines how records are grouped. Each kind of aggregation uses its own members. */
export interface AggregationDefinition {
  readonly aggregationAttribute: string;
  /**
   * Read only for the kind "terms", as the frequency is for "date_histogram" and the ranges are
   * for "range". Members of another kind are ignored.
   */
  readonly maxNoOfBuckets?: number;
  readonly frequency?: string;
  readonly ranges?: readonly unknown[];
}

/** A value and an operator for each attribute. */
export type AggregationFilter = Readonly<Record<string, readonly [value: unknown, operator?: string]>>;

/**
 * Case and outer spaces of the kind don't matter, so " Terms " works. An unknown kind doesn't
 * throw: the caller then sends an empty aggregations object.
 */
function getAggregation(kind: string, definition: AggregationDefinition): object | undefined {
  const { aggregationAttribute: attribute, maxNoOfBuckets: maxNumberOfBuckets, frequency, ranges } = definition;
  switch (kind.trim().toLowerCase()) {
    case 'terms':
      return { ignore: true, terms: { attribute, maxNumberOfBuckets, other: true, missing: true, localize: true } };
    case 'date_histogram':
      return { ignore: false, date_histogram: { attribute, frequency, localize: true } };
    case 'range':
      return { ignore: false, range: { attribute, ranges, localize: true } };
    default:
      return undefined;
  }
}

export function getAggregationBody(
  entity: string | null,
  kind: string,
  definition: AggregationDefinition,
  filter?: AggregationFilter,
  limit: number = Constants.FETCH_LIMIT,
): object {
  // An empty operator is replaced like a missing one, hence || and not ??. The filter { Name:
  // ["Ac"] } becomes { op: "$sw", attribute: "Name", value: "Ac" }, while a list as the value goes
  // into values.
  const criteria = Object.entries(filter ?? {}).map(([attribute, [value, op]]) => ({
    op: op || '$sw',
    attribute,
    ...(Array.isArray(value) ? { values: value } : { value }),
  }));
  const aggregation = getAggregation(kind, definition);
  return {
    limit,
    entity,
    ...(filter && { q: { op: '$and', criteria } }),
    aggregations: aggregation ? { [definition.aggregationAttribute]: aggregation } : {},
  };
}
