import type { FieldNode } from 'graphql';
import { changeIndicatorOf } from '../../etags.ts';
import { type CrmRequest, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { State } from '../../state.ts';
import { Entity } from '../search/entity.ts';
import { findHits, type Hit, sortHits } from '../search/hits.ts';
import { objectsOf } from '../search/values.ts';
import { toCriterion, toSort } from './conditions.ts';
import { resourceJsonOf } from './describe.ts';
import { answerEach, argumentsOf, nodeFieldsOf } from './selection.ts';

const defaultLimit = 25;
const highestLimit = 500;

/** The arguments that are no conditions. */
const ofThePage = new Set(['keywords', 'sort', 'offset', 'limit']);

function countOf(value: Json | undefined, otherwise: number): number {
  if (value === undefined) return otherwise;
  if (typeof value === 'number' && Number.isInteger(value) && value >= 0) return value;
  throw new Refusal(400, `${JSON.stringify(value)} is no count`);
}

function pageOf(hits: readonly Hit[], { sort, offset, limit }: JsonObject): readonly Hit[] {
  const first = countOf(offset, 0);
  return sortHits(hits, toSort(sort)).slice(first, first + Math.min(countOf(limit, defaultLimit), highestLimit));
}

function hitsOf(entity: Entity, list: FieldNode, keywords: Json = ''): readonly Hit[] {
  const criteria = argumentsOf(list).filter(([name]) => !ofThePage.has(name));
  return findHits(entity, { q: { op: '$and', criteria: criteria.map(toCriterion) }, keywords });
}

/** Refuses a name that is no attribute, even when no record is found. */
function attributeReader(name: string, resource: JsonObject, owner: string): (record: JsonObject) => Json {
  if (!objectsOf(resource.attributes).some((attribute) => attribute.name === name)) {
    throw new Refusal(400, `Cannot query field "${name}" on type "${owner}"`);
  }
  // The contents of attached files are fetched on their own.
  return (record) => (name === 'FileContents' ? null : (record[name] ?? null));
}

/** Makes the answer for records out of what reads each of their wanted fields. */
function listReader(list: FieldNode, readerOf: (field: FieldNode) => (record: JsonObject) => Json) {
  const fields = nodeFieldsOf(list);
  const readers = new Map(fields.map((field) => [field, readerOf(field)]));
  return (records: readonly JsonObject[]): JsonObject => ({
    nodes: records.map((record) => answerEach(fields, (field) => readers.get(field)?.(record) ?? null)),
  });
}

function present(hits: readonly Hit[], list: FieldNode, entity: Entity, state: State): JsonObject {
  const { seed, records } = entity;
  const read = listReader(list, (field) => {
    const name = field.name.value;
    if (name === 'changeIndicator') return changeIndicatorOf;
    if (name === 'UserFavorite') return (record) => entity.field('_userFavorite').valuesOf(record)[0] ?? false;
    if (!Object.hasOwn(records.children, name)) {
      return attributeReader(name, resourceJsonOf(state, seed.resource), seed.name);
    }
    const child = resourceJsonOf(state, seed.resource, name);
    const readItems = listReader(field, (own) => attributeReader(own.name.value, child, name));
    return (record) => readItems(records.getItems(record, name));
  });
  return read(hits.map(({ record }) => record));
}

/** `Opportunity(limit:5,StatusCode:"OPEN"){nodes{Name}}`: a page of one type's records. */
export function answerList(list: FieldNode, request: CrmRequest, state: State): JsonObject {
  const entity = Entity.named(list.name.value, request, state);
  const asked: JsonObject = Object.fromEntries(argumentsOf(list));
  return present(pageOf(hitsOf(entity, list, asked.keywords), asked), list, entity, state);
}

/** `Global(keywords:"pump"){nodes{Account{nodes{Name}}}}`: the best matches of all, each under its type. */
export function answerGlobal(search: FieldNode, request: CrmRequest, state: State): JsonObject {
  const asked: JsonObject = Object.fromEntries(argumentsOf(search));
  const lists = nodeFieldsOf(search);
  const entities = new Map(lists.map((list) => [list, Entity.named(list.name.value, request, state)]));
  const best = pageOf(
    [...entities].flatMap(([list, entity]) => hitsOf(entity, list, asked.keywords)),
    asked,
  );
  const answers = new Map(
    [...entities].map(([list, entity]) => {
      const own = best.filter((hit) => hit.entity === entity);
      return [list, present(own, list, entity, state)];
    }),
  );
  return { nodes: answerEach(lists, (list) => answers.get(list) ?? null) };
}
