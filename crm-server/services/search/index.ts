/*
 * Defines the routes of the search service. The GET routes describe entities, fields, attributes,
 * periods and saved searches, and answer through `list`, which cuts the items to the limit. Saved
 * results and the two POST routes end in `search` instead, which reads its own limit from the
 * body. Where a route names an entity, it is resolved through `Entity.named`, which refuses
 * unknown names with 404 before anything else happens.
 */
import { valuesOf } from '../../present.ts';
import { type Answer, type CrmRequest, type JsonObject, Refusal, type Route } from '../../route.ts';
import type { State } from '../../state.ts';
import { dateBucketsOf } from './dateBuckets.ts';
import { Entity } from './entity.ts';
import { defaultLimit, search } from './search.ts';

const root = '/searchApi';

/** Answers with the requested number of items: all for a limit of -1, and `defaultLimit` items without a limit. */
function list(all: readonly JsonObject[], { query }: CrmRequest): Answer {
  // Without a limit, 30 items give 25 with `hasMore` true. A limit of 0 returns no items, but
  // `hasMore` still tells whether there are some.
  const limit = Number(query.get('limit') ?? defaultLimit);
  const items = limit < 0 ? all : all.slice(0, limit);
  return { status: 200, body: { items, count: items.length, hasMore: items.length < all.length } };
}

/**
 * The entity comes from the path for fields and attributes, and from the query for saved searches,
 * whose paths have no room for it.
 */
const entityInPath = (request: CrmRequest, state: State) => Entity.named(request.param('entity'), request, state);
const entityInQuery = (request: CrmRequest, state: State) => Entity.named(request.query.get('entity'), request, state);

/**
 * The name also serves as the identifier, so renaming an entity in the seed changes the links and
 * identifiers that callers may have kept.
 */
function describe({ seed, records }: Entity, origin: string): JsonObject {
  return {
    entityName: seed.name,
    localizedName: seed.label,
    entityUuid: seed.name,
    isDocument: false,
    isEnabled: true,
    pqeRestResourceName: seed.resource,
    pqeRestPrimaryKeyAttributeName: records.keyName,
    links: ['fields', 'attributes'].map((name) => ({
      rel: 'child',
      name,
      href: `${origin}${root}/entities/${seed.name}/${name}?onlyData=true`,
    })),
  };
}

/** The search service: describes its types, and searches the current records. */
export const searchService: readonly Route[] = [
  {
    method: 'GET',
    path: `${root}/entities`,
    // Builds a whole `Entity` for each seed because the description needs the key name, which
    // belongs to the records and not to the seed.
    answer: (request, state) =>
      list(
        state.searchEntities.map((seed) => describe(new Entity(seed, request, state), request.origin)),
        request,
      ),
  },
  {
    method: 'GET',
    path: `${root}/entities/:entity/fields`,
    answer(request, state) {
      // Takes `fields` from the entity and not from its seed, so that calculated fields such as
      // "_userFavorite" are listed too. Those without an attribute omit `pqeRestAttributeName`.
      const { seed, fields } = entityInPath(request, state);
      // Only the exact text "true" adds the default ranges, and fields without ranges omit them
      // even then.
      const returnsBuckets = request.query.get('searchable') === 'true';
      return list(
        [...fields.values()].map(({ name, attribute, kind, label, buckets }) => ({
          attributeUuid: `${seed.name}.${name}`,
          field: name,
          attributeType: kind,
          displayLabel: label,
          ...(attribute && { pqeRestAttributeName: attribute }),
          ...(returnsBuckets && buckets && { defaultBuckets: buckets }),
        })),
        request,
      );
    },
  },
  {
    method: 'GET',
    path: `${root}/entities/:entity/attributes`,
    answer(request, state) {
      // Lists the seed's own fields, so the calculated ones don't appear here, unlike in the list
      // of fields.
      const { seed } = entityInPath(request, state);
      return list(
        seed.fields.map(({ name }) => ({
          attributeUuid: `${seed.name}.${name}`,
          attributeName: name,
          isSortable: seed.sortableFields.includes(name),
        })),
        request,
      );
    },
  },
  {
    method: 'GET',
    path: `${root}/dateBuckets`,
    answer: (request) => list(dateBucketsOf(request.query.get('period') ?? ''), request),
  },
  {
    method: 'GET',
    path: `${root}/savedSearches`,
    answer(request, state) {
      const { seed } = entityInQuery(request, state);
      return list(
        seed.savedSearches.map((saved) => ({ _entity: seed.name, ...saved, isUpdatable: false })),
        request,
      );
    },
  },
  {
    method: 'GET',
    path: `${root}/:id/results`,
    answer(request, state) {
      const { seed } = entityInQuery(request, state);
      // Looks only among the searches of the entity in the query, so an identifier that belongs to
      // another entity gives 404.
      const saved = seed.savedSearches.find(({ queryUuid }) => queryUuid === request.param('id'));
      if (!saved) throw new Refusal(404, `There is no saved search ${request.param('id')}`);
      const limit = request.query.get('limit');
      // The limit arrives as text and must become a number, because `search` refuses a count such
      // as "10" in quotes. Without one, the property is left out and the default of `search`
      // applies.
      const body = { entity: seed.name, q: saved.q, sort: saved.sort, ...(limit && { limit: Number(limit) }) };
      return search(body, request, state);
    },
  },
  ...['search', 'aggregations'].map(
    (name): Route => ({
      method: 'POST',
      path: `${root}/${name}`,
      // Both paths run the same search. Aggregations depend on the body and not on the path, so
      // "search" can return them as well.
      answer: (request, state) => search(valuesOf(request), request, state),
    }),
  ),
];
