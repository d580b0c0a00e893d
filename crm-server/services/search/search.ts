/*
 * Runs a search over one or several entities and builds the answer. Hits of the entities are
 * collected into one list, sorted together and only then cut to the page, so paging runs across
 * entities. Aggregations are calculated separately for each entity from the hits before the cut.
 */
import { type Answer, type CrmRequest, isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { State } from '../../state.ts';
import { aggregate } from './aggregations.ts';
import { Entity } from './entity.ts';
import { findHits, type Hit, sortHits } from './hits.ts';

export const defaultLimit = 25;
const maxLimit = 500;

/** Some callers request the first page with a negative offset. */
function countOf(value: Json | undefined, defaultCount: number): number {
  if (value === undefined) return defaultCount;
  // Also refuses null and numbers in quotes, since neither is an integer. Only an absent value
  // gets the default.
  if (!Number.isInteger(value)) throw new Refusal(400, `${JSON.stringify(value)} is not a valid count`);
  return Math.max(0, Number(value));
}

/** Omits empty fields. */
function toItem({ entity, record, score }: Hit, fieldNames: Json | undefined): JsonObject {
  const fields = Array.isArray(fieldNames) ? fieldNames.map((each) => entity.field(each)) : [...entity.fields.values()];
  // A field with several values contributes its first one, and a field without values leaves no
  // property behind.
  const values = fields.flatMap((field) =>
    field
      .valuesOf(record)
      .slice(0, 1)
      .map((value) => [field.name, value]),
  );
  return { _entity: entity.seed.name, _score: score, ...Object.fromEntries(values) };
}

/** Searches the body's `entity`, or all its `entities` together. */
export function search(body: JsonObject, request: CrmRequest, state: State): Answer {
  // With `entities`, only `fields` is read from each entity's options; criteria, keywords and
  // sorting come from the body and apply to all of them.
  const requested = isJsonObject(body.entities) ? Object.entries(body.entities) : [[body.entity, body] as const];
  // Keyed by the `Entity` instance, which the hits carry along. Creating a second instance for the
  // same name would break this lookup and the comparison in `recordsOf`.
  const fields = new Map(
    requested.map(([name, options]) => [
      Entity.named(name, request, state),
      isJsonObject(options) ? options.fields : undefined,
    ]),
  );
  const entities = [...fields.keys()];
  const hits = entities.flatMap((entity) => findHits(entity, body));
  const offset = countOf(body.offset, 0);
  // A request for 1000 items gets at most 500, and the answer's `limit` shows the reduced number.
  const limit = Math.min(countOf(body.limit, defaultLimit), maxLimit);
  const items = sortHits(hits, body.sort)
    .slice(offset, offset + limit)
    .map((hit) => toItem(hit, fields.get(hit.entity)));
  const recordsOf = (entity: Entity) => hits.filter((hit) => hit.entity === entity).map(({ record }) => record);
  return {
    status: 200,
    body: {
      items,
      count: items.length,
      hasMore: offset + items.length < hits.length,
      limit,
      offset,
      totalResults: hits.length,
      ...(isJsonObject(body.aggregations) && {
        aggregations: entities.map((entity) => aggregate(body.aggregations, recordsOf(entity), entity)),
      }),
    },
  };
}
