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
const maxLimit = 500;

/** Arguments that aren't conditions. */
const pagingArguments = new Set(['keywords', 'sort', 'offset', 'limit']);

function countOf(value: Json | undefined, defaultCount: number): number {
  if (value === undefined) return defaultCount;
  if (typeof value === 'number' && Number.isInteger(value) && value >= 0) return value;
  throw new Refusal(400, `${JSON.stringify(value)} is not a valid count`);
}

function pageOf(hits: readonly Hit[], { sort, offset, limit }: JsonObject): readonly Hit[] {
  const first = countOf(offset, 0);
  return sortHits(hits, toSort(sort)).slice(first, first + Math.min(countOf(limit, defaultLimit), maxLimit));
}

function hitsOf(entity: Entity, list: FieldNode, keywords: Json = ''): readonly Hit[] {
  const criteria = argumentsOf(list).filter(([name]) => !pagingArguments.has(name));
  return findHits(entity, { q: { op: '$and', criteria: criteria.map(toCriterion) }, keywords });
}

/** Returns a function that reads an attribute. Throws if there is no such attribute, even if no records are found. */
function attributeReader(name: string, resource: JsonObject, owner: string): (record: JsonObject) => Json {
  if (!objectsOf(resource.attributes).some((attribute) => attribute.name === name)) {
    throw new Refusal(400, `Cannot query field "${name}" on type "${owner}"`);
  }
  // The contents of attached files have their own URLs.
  return (record) => (name === 'FileContents' ? null : (record[name] ?? null));
}

/**
 * Returns a function that answers a list field with the given records. `readerOf` returns the function that reads a
 * requested field.
 */
function listReader(list: FieldNode, readerOf: (field: FieldNode) => (record: JsonObject) => Json) {
  const fields = nodeFieldsOf(list);
  const readers = new Map(fields.map((field) => [field, readerOf(field)]));
  return (records: readonly JsonObject[]): JsonObject => ({
    nodes: records.map((record) => answerEach(fields, (field) => readers.get(field)?.(record) ?? null)),
  });
}

function createListAnswer(hits: readonly Hit[], list: FieldNode, entity: Entity, state: State): JsonObject {
  const { seed, records } = entity;
  const read = listReader(list, (field) => {
    const name = field.name.value;
    // Depends on the stored record only, because users see some of its values differently.
    if (name === 'changeIndicator')
      return (record) => changeIndicatorOf(records.get(String(record[records.keyName])) ?? record);
    if (name === 'UserFavorite') return (record) => entity.field('_userFavorite').valuesOf(record)[0] ?? false;
    if (!Object.hasOwn(records.children, name)) {
      return attributeReader(name, resourceJsonOf(state, seed.resource), seed.name);
    }
    const child = resourceJsonOf(state, seed.resource, name);
    const readItems = listReader(field, (itemField) => attributeReader(itemField.name.value, child, name));
    return (record) => readItems(entity.itemsOf(record, name));
  });
  return read(hits.map(({ record }) => record));
}

/** Answers `Opportunity(limit:5,StatusCode:"OPEN"){nodes{Name}}` with one page of a type's records. */
export function answerList(list: FieldNode, request: CrmRequest, state: State): JsonObject {
  const entity = Entity.named(list.name.value, request, state);
  const requested: JsonObject = Object.fromEntries(argumentsOf(list));
  return createListAnswer(pageOf(hitsOf(entity, list, requested.keywords), requested), list, entity, state);
}

/**
 * Answers `Global(keywords:"pump"){nodes{Account{nodes{Name}}}}` with the best matches of all types, grouped by type.
 */
export function answerGlobal(search: FieldNode, request: CrmRequest, state: State): JsonObject {
  const requested: JsonObject = Object.fromEntries(argumentsOf(search));
  const lists = nodeFieldsOf(search);
  const entities = new Map(lists.map((list) => [list, Entity.named(list.name.value, request, state)]));
  const bestHits = pageOf(
    [...entities].flatMap(([list, entity]) => hitsOf(entity, list, requested.keywords)),
    requested,
  );
  const answers = new Map(
    [...entities].map(([list, entity]) => {
      const entityHits = bestHits.filter((hit) => hit.entity === entity);
      return [list, createListAnswer(entityHits, list, entity, state)];
    }),
  );
  return { nodes: answerEach(lists, (list) => answers.get(list) ?? null) };
}
