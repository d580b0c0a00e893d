/*
 * Merges the library's description of a type with its resource into one TypeDefinition. A name,
 * possibly an alias, is first resolved to both parts, and the alias's criteria become the required
 * values. Children are built recursively, and every level gets its attributes, actions and links
 * from the same helper. Keys and overrides from the library reach only the top level and its
 * direct children; deeper levels rely on the resource alone.
 */
import { Action } from './action.ts';
import { Attribute } from './attribute.ts';
import { AttributeDependencyTree } from './attributeDependencyTree.ts';
import type {
  ActionJson,
  AliasJson,
  AttributeJson,
  AttributeOverrideJson,
  LinkJson,
  ResourceJson,
  TypeJson,
  TypeLibraryJson,
} from './definitionJson.ts';
import { findPrimaryKey } from './describe.ts';
import { Link } from './link.ts';
import { TypeDefinition } from './typeDefinition.ts';
import { findType, getAliasForResource, getRealTypeForAlias } from './typeLibrary.ts';

/** Undefined if the library has no type with that name. */
export function createType(resourceName: string, library: TypeLibraryJson): TypeDefinition | undefined {
  const type = findType(resourceName, library);
  // Resources are stored under the real name, so an alias such as "bigDeals" has to be translated
  // to "deals" first.
  const resource = library.resources[getRealTypeForAlias(resourceName, library) ?? resourceName];
  return type && resource && buildType(type, resource, getAliasForResource(resourceName, library)?.criteria);
}

/**
 * Combines a type from the library with the resource that the server offers. This is expensive, so callers should cache
 * types while the definition is in use.
 */
export function buildType(type: TypeJson, resource: ResourceJson, criteria?: AliasJson['criteria']): TypeDefinition {
  const { keys, attributeOverrides } = type;
  const children = Object.entries(resource.children ?? {}).map(([name, child]) => {
    const primaryKey = keys.children?.find(({ id }) => id === name)?.primaryKey;
    const overrides = attributeOverrides?.children?.find(({ id }) => id === name)?.attributes;
    return [name, buildChild(name, child, primaryKey, overrides)] as const;
  });
  // The type's own labels win over those of the resource, and the resource name is the last
  // resort.
  return new TypeDefinition(
    {
      ...getResourceData(resource, attributeOverrides?.attributes),
      resource: type.resourceName,
      label: type.label ?? resource.label ?? type.resourceName,
      labelSingular: type.labelSingular ?? resource.labelSingular ?? type.resourceName,
      primaryKey: keys.primaryKey,
      alternateKey: keys.alternateKey,
      children: new Map(children),
      requiredValues: new Map((criteria ?? []).map(({ attribute, value }) => [attribute, value])),
    },
    type,
  );
}

/**
 * The default key applies whenever the caller passes undefined, which is the case for all
 * grandchildren and for children that the type's keys don't list.
 */
function buildChild(
  name: string,
  resource: ResourceJson,
  primaryKey = findPrimaryKey(resource),
  overrides?: readonly AttributeOverrideJson[],
): TypeDefinition {
  const children = Object.entries(resource.children ?? {}).map(
    ([childName, child]) => [childName, buildChild(childName, child)] as const,
  );
  return new TypeDefinition({
    ...getResourceData(resource, overrides),
    resource: name,
    label: resource.label ?? name,
    labelSingular: resource.labelSingular ?? resource.label ?? name,
    primaryKey: primaryKey ?? '',
    children: new Map(children),
  });
}

function getResourceData(resource: ResourceJson, overrides: readonly AttributeOverrideJson[] = []) {
  const { endpoint = '', collection, item } = resource;
  // If several overrides have the same name, the last one wins. Overrides for attributes that the
  // resource lacks have no effect.
  const overridden = new Map(overrides.map((change) => [change.name, change]));
  const attributes = new Map(
    resource.attributes.map((json) => [json.name, new Attribute(override(json, overridden.get(json.name)))]),
  );
  // Writes the levels into the attributes created above, so it needs the complete map.
  AttributeDependencyTree.createAttributeDependencyTree(attributes).assignLevels(attributes);
  return {
    attributes,
    collectionActions: collection?.actions && toActions(collection.actions, false, endpoint),
    itemActions: item?.actions && toActions(item.actions, true, endpoint),
    lovLinks: toLovLinks(collection?.links),
    itemLovLinks: toLovLinks(item?.links),
  };
}

function override(json: AttributeJson, change: AttributeOverrideJson | undefined): AttributeJson {
  // Properties are merged separately, because a plain spread would let an override with one
  // property discard all the others.
  return change ? { ...json, ...change, properties: { ...json.properties, ...change.properties } } : json;
}

function toActions(actions: readonly ActionJson[], isItemLevel: boolean, endpoint: string) {
  // Keys are in upper case, so lookups must use that form. An action's own endpoint takes
  // precedence over the resource's.
  return new Map(
    actions.map((json) => [json.name.toUpperCase(), new Action(json, isItemLevel, json.endpoint ?? endpoint)]),
  );
}

function toLovLinks(links: readonly LinkJson[] = []) {
  // Links without a name share the empty key, so only the last of them remains.
  return new Map(links.filter(({ rel }) => rel === 'lov').map((json) => [json.name ?? '', new Link(json)]));
}
