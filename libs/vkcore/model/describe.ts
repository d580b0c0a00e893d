import { definitionAccess } from './definitionAccess.ts';
import type {
  AttributeJson,
  AttributePropertiesJson,
  ChildShapeJson,
  FieldJson,
  QueryJson,
  ResourceJson,
  ShapeJson,
  TypeJson,
} from './definitionJson.ts';
import type { TypeDefinition } from './typeDefinition.ts';
import { findType, getAliasNames } from './typeLibrary.ts';

/** The server's description of its resources. */
export interface DescribeJson {
  readonly Resources: Readonly<Record<string, ResourceJson>>;
}

/** An attribute with properties that only the server's own pages use. */
export interface DescribedAttributeJson extends AttributeJson {
  readonly annotations?: unknown;
  readonly controlType?: unknown;
  readonly maxLength?: unknown;
  readonly allowChanges?: unknown;
}

const usedProperties: readonly (keyof AttributePropertiesJson)[] = [
  'Dependencies',
  'CascadingParentChoiceList',
  'copyOf',
  'AttributeType',
  'IsMultiselectPicklist',
  'DefaultQueryValue',
  'DISPLAYHEIGHT',
];

const maxLevel = 3;

/** Removes unused properties from an attribute, since descriptions are large, and are stored on the device. */
export function cleanAttribute(json: DescribedAttributeJson): AttributeJson {
  const { annotations, controlType, maxLength, allowChanges, properties, ...attribute } = json;
  if (!properties) return attribute;
  const usedEntries = usedProperties.filter((name) => name in properties).map((name) => [name, properties[name]]);
  return { ...attribute, properties: Object.fromEntries(usedEntries) };
}

export function cleanResourceEntity(json: ResourceJson, level: number): ResourceJson {
  const { children, collection, ...resource } = json;
  const cleanChildren = Object.entries(children ?? {}).map(([name, child]) => [
    name,
    cleanResourceEntity(child, level + 1),
  ]);
  const finders = collection?.finders?.filter(({ name }) => name === 'PrimaryKey');
  return {
    ...resource,
    attributes: json.attributes.map(cleanAttribute),
    ...(children && level <= maxLevel && { children: Object.fromEntries(cleanChildren) }),
    ...(collection && { collection: { ...collection, ...(finders && { finders }) } }),
  };
}

/** Returns the name of the key from a description: the attribute of the finder "PrimaryKey". */
export function findPrimaryKey(resource: ResourceJson): string | undefined {
  return resource.collection?.finders?.find(({ name }) => name === 'PrimaryKey')?.attributes?.[0]?.name;
}

/**
 * Creates a type for a resource that isn't in the type library. Undefined if the app has no additions for such types,
 * or the server doesn't describe the resource.
 */
export async function getDynamicType(
  id: string,
  resourceKey: string,
  describe: DescribeJson,
  connectionName?: string,
): Promise<TypeJson | undefined> {
  const provider = definitionAccess.current.getTypeExtensionProvider();
  const resource = describe.Resources[resourceKey];
  if (!provider || !resource) return undefined;
  const { types } = await provider.getTypeExtension();
  const { elasticAttributes, relationships } = types.find((type) => type.id === id) ?? {};
  const primaryKey = findPrimaryKey(resource) ?? '';
  return {
    id,
    ...(connectionName && { connectionName }),
    resourceName: id,
    dynamicType: true,
    ...(elasticAttributes && { elasticAttributes }),
    keys: { primaryKey },
    ...(relationships && { relationships }),
    shapes: getShapeTypes(resource, id, primaryKey),
  };
}

/** Returns a list shape and a detail shape with everything that the resource has. */
export function getShapeTypes(resource: ResourceJson, id: string, primaryKey: string): readonly [ShapeJson, ShapeJson] {
  const fields = toFields(resource);
  const children = Object.entries(resource.children ?? {}).map(
    ([name, child]): ChildShapeJson => ({ id: name, viewType: 'list', fields: toFields(child) }),
  );
  // Conditions without a value are ignored, so the list's query finds all records if the caller passes no keys.
  const byKey = (operator: 'in' | 'equals'): readonly QueryJson[] => [
    { id: 'default', type: 'qbe', params: [{ id: primaryKey, operator }] },
  ];
  return [
    { id: `${id}Master`, viewType: 'list', fields, queries: byKey('in') },
    { id: `${id}Detail`, viewType: 'detail', fields: [...fields], children, queries: byKey('equals') },
  ];
}

function toFields(resource: ResourceJson): readonly FieldJson[] {
  return resource.attributes.map(({ name }) => ({ id: name }));
}

/** Returns the attributes that local queries use, with their types. */
export function getObjectIndiciesForType(json: TypeJson, type: TypeDefinition): ReadonlyMap<string, string> {
  const queries = json.shapes.flatMap((shape) => shape.queries ?? []).filter((query) => query.type === 'qbe');
  const names = [
    ...queries.flatMap(({ params = [] }) => params.map(({ id }) => id)),
    ...type.getSearchAttribues(),
    ...[...type.getRelationships().values()].map(({ sourceKey }) => sourceKey),
  ];
  const indices = new Map<string, string>();
  for (const name of names) {
    const attribute = type.attributes.get(name);
    if (attribute) indices.set(name, attribute.type);
  }
  return indices;
}

/** Returns the query that requests the description of a resource and the children that its types use. */
export function getDescribeParams(resourceName: string): string | undefined {
  const library = definitionAccess.current.getTypeLibrary();
  if (!library?.types) return undefined;
  const childIds = [resourceName, ...getAliasNames(resourceName, library)].flatMap((name) => {
    const type = findType(name, library);
    if (!type) return [];
    const children = [
      type.attributeOverrides?.children,
      type.keys.children,
      ...type.shapes.map((shape) => shape.children),
    ];
    return children.flatMap((group = []) => group.map(({ id }) => id));
  });
  return ['fields=*', ...[...new Set(childIds)].map((id) => `${id}:*`)].join(';');
}
