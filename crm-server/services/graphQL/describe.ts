/*
 * Builds a description of the searchable types, similar to a JSON schema, from the application
 * definition, the search entities and the stored records of choices. `describe` selects the types,
 * and `describeProperties` goes through the attributes of each and, recursively, its child
 * collections. The version is computed last, from the finished definitions, so that a caller who
 * sends it back can be told that nothing has changed.
 */
import { changeIndicatorOf } from '../../etags.ts';
import { parseFinder } from '../../query/finder.ts';
import { type Answer, type CrmRequest, isJsonObject, type Json, type JsonObject } from '../../route.ts';
import type { State } from '../../state.ts';
import type { EntitySeed, SavedSearchSeed } from '../search/entitySeed.ts';
import { objectsOf } from '../search/values.ts';

/**
 * Follows the path and continues with an empty object where a member is missing or isn't an
 * object, so that callers needn't check each level. In `{a:{b:1}}`, the path a, b gives `{}`,
 * because 1 isn't an object.
 */
const objectAt = (value: Json | undefined, ...path: readonly string[]): JsonObject =>
  path.reduce<JsonObject>(
    (holder, name) => {
      const member = holder[name];
      return isJsonObject(member) ? member : {};
    },
    isJsonObject(value) ? value : {},
  );

/** Returns the part of the application definition that describes a resource, or one of its child collections. */
export function resourceJsonOf({ app }: State, resource: string, child?: string): JsonObject {
  return objectAt(app.definition, 'typeLib', 'resources', resource, ...(child ? ['children', child] : []));
}

/** Returns all choices of an attribute, including those that depend on another attribute's value. */
function choicesOf(attribute: JsonObject | undefined, resource: JsonObject, state: State): readonly JsonObject[] {
  // An attribute only names its list of choices. The link with that name in the resource's
  // collection tells which records to take.
  const { childRef } = objectAt(attribute, 'lov');
  const link = objectsOf(objectAt(resource, 'collection').links).find(({ name }) => name === childRef);
  // Takes "colors" and "ByKind;Kind=A" from "/colors?finder=ByKind;Kind=A,limit=9". The finder
  // ends at the first comma, so whatever follows doesn't restrict the choices. If there's no link,
  // nothing matches and the attribute has no choices.
  const [, list = '', finder] = /\/(\w+)\?finder=([^,]+)/.exec(String(link?.href)) ?? [];
  const records = state.resources.get(list);
  return records && finder ? records.all.filter(parseFinder(finder, records.finders)) : [];
}

function describeChoices(attribute: JsonObject, resource: JsonObject, state: State): JsonObject {
  const choices = choicesOf(attribute, resource, state);
  // Omits `enum` altogether, because an empty one would mean that no value is allowed.
  if (choices.length === 0) return {};
  const parent = objectAt(attribute, 'properties').CascadingParentChoiceList;
  const parentAttribute = objectsOf(resource.attributes).find(({ name }) => name === parent);
  // Returns the positions in `choices` that belong to one choice of the parent. If the parent has
  // the codes P and Q, and the choices have the parents P, Q, P, the mapping is [[0, 2], [1]].
  // It's correct only while both `enum` lists keep the order of `choicesOf`.
  const childIndexesOf = ({ LookupCode }: JsonObject) =>
    choices.flatMap(({ ParentCode }, index) => (ParentCode === LookupCode ? index : []));
  return {
    enum: choices,
    ...(parent && {
      'x-parentChoiceList': parent,
      'x-choiceListMapping': choicesOf(parentAttribute, resource, state).map(childIndexesOf),
    }),
  };
}

function describeProperties(resource: JsonObject, sortable: readonly string[], state: State): JsonObject {
  const attributes = objectsOf(resource.attributes).map((attribute) => {
    const { name, type = 'string', label: title = '' } = attribute;
    const choices = describeChoices(attribute, resource, state);
    return [name, { type, title, 'x-sortable': sortable.includes(String(name)), ...choices }];
  });
  const children = Object.keys(objectAt(resource, 'children')).map((name) => {
    // Passes no sortable names, so attributes of child collections are all marked as not sortable.
    // The recursion ends at resources without children.
    const properties = describeProperties(objectAt(resource, 'children', name), [], state);
    return [name, { type: 'array', items: { properties } }];
  });
  // Children come last, so a child collection would replace an attribute of the same name.
  return Object.fromEntries([...attributes, ...children]);
}

/** Converts a criterion of the search service. There, the beginning of a range is `value1`. Here, it's `value`. */
function describeCriterion({ value1, criteria, ...others }: JsonObject): JsonObject {
  return {
    ...others,
    ...(value1 !== undefined && { value: value1 }),
    ...(criteria !== undefined && { criteria: objectsOf(criteria).map(describeCriterion) }),
  };
}

function describeSearch({ queryUuid, name, isDefault, q, sort }: SavedSearchSeed): JsonObject {
  return { queryUuid, name, isDefault, sort, query: describeCriterion(q) };
}

function describeType(seed: EntitySeed, state: State): JsonObject {
  const resource = resourceJsonOf(state, seed.resource);
  return {
    type: 'object',
    title: resource.labelSingular ?? seed.name,
    'x-titlePlural': seed.label,
    'x-gqlTypeName': seed.name,
    'x-restResourceName': seed.resource,
    'x-primaryKey': state.resources.get(seed.resource)?.keyName ?? null,
    required: objectsOf(resource.attributes).flatMap(({ name, mandatory }) => (mandatory ? String(name) : [])),
    properties: describeProperties(resource, seed.sortableFields, state),
  };
}

/**
 * Describes all types that the search service indexes, or only the requested ones. Answers with 304 if the caller
 * already has the current version.
 */
export function describe({ query }: CrmRequest, state: State, knownVersion?: string): Answer {
  // Without this parameter, all types are described. Names that match no entity are ignored.
  const requested = query.get('type')?.split(',');
  const seeds = state.searchEntities.filter(({ resource }) => !requested || requested.includes(resource));
  const definitions = Object.fromEntries(
    seeds.map((seed) => [
      seed.resource,
      {
        ...(query.get('props') !== 'savedSearch' && describeType(seed, state)),
        'x-savedSearches': seed.savedSearches.map(describeSearch),
      },
    ]),
  );
  // Depends on the selection as well as the content: the version for one type doesn't match a
  // request for two. Callers must therefore repeat the same parameters along with their version.
  const version = changeIndicatorOf(definitions);
  return version === knownVersion ? { status: 304 } : { status: 200, body: { version, definitions } };
}
