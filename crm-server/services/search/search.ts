import { changeIndicatorOf } from '../../etags.ts';
import { type Answer, type CrmRequest, isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { State } from '../../state.ts';
import { businessObjectsRoot } from '../businessObjects.ts';
import { aggregate } from './aggregations.ts';
import { Entity } from './entity.ts';
import { findHits, type Hit, sortHits } from './hits.ts';

const defaultLimit = 25;
const highestLimit = 500;

/** An offset below 0 is how some callers ask for the first page. */
function countOf(value: Json | undefined, otherwise: number): number {
  if (value === undefined) return otherwise;
  if (!Number.isInteger(value)) throw new Refusal(400, `${JSON.stringify(value)} is no count`);
  return Math.max(0, Number(value));
}

/** With the link that tells which state of the record it shows, as the business objects have it. */
function toItem({ entity, record, score }: Hit, wanted: Json | undefined, origin: string): JsonObject {
  const { name, resource } = entity.seed;
  const fields = Array.isArray(wanted) ? wanted.map((each) => entity.field(each)) : [...entity.fields.values()];
  const href = `${origin}${businessObjectsRoot}/${resource}/${encodeURIComponent(String(record[entity.records.keyName]))}`;
  const properties = { changeIndicator: changeIndicatorOf(record) };
  return {
    _entity: name,
    _score: score,
    ...Object.fromEntries(fields.map((field) => [field.name, field.valuesOf(record)[0] ?? null])),
    links: [{ rel: 'self', href, name: resource, kind: 'item', properties }],
  };
}

/** Searches the body's `entity`, or all its `entities` together. */
export function search(body: JsonObject, request: CrmRequest, state: State): Answer {
  const asked = isJsonObject(body.entities) ? Object.entries(body.entities) : [[body.entity, body] as const];
  const fields = new Map(
    asked.map(([name, own]) => [Entity.named(name, request, state), isJsonObject(own) ? own.fields : undefined]),
  );
  const entities = [...fields.keys()];
  const hits = entities.flatMap((entity) => findHits(entity, body));
  const offset = countOf(body.offset, 0);
  const limit = Math.min(countOf(body.limit, defaultLimit), highestLimit);
  const items = sortHits(hits, body.sort)
    .slice(offset, offset + limit)
    .map((hit) => toItem(hit, fields.get(hit.entity), request.origin));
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
