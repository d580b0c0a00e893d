/*
 * Tests how type definitions are built from a type library and from server descriptions. The first
 * tests pass variations of the sample library through buildType and createType, and check
 * overrides, aliases and dependency levels. The later ones cover local query attributes, types
 * made from a description alone, and the parameters for requesting descriptions. Two tests provide
 * their own definitionAccess in the middle, so their calls before and after that step give
 * different results and can't be reordered.
 */
import { expect, test } from 'vitest';
import { useCore } from '../definition/server.testing.ts';
import { Runtime } from '../runtime/runtime.ts';
import { buildType, createType } from './buildType.ts';
import { definitionAccess } from './definitionAccess.ts';
import type { ResourceJson, TypeJson, TypeLibraryJson } from './definitionJson.ts';
import {
  cleanResourceEntity,
  type DescribedAttributeJson,
  getDescribeParams,
  getDynamicType,
  getObjectIndiciesForType,
} from './describe.ts';
import { sampleLibrary, sampleShape } from './library.testing.ts';
import { findAliasOfRecord } from './typeLibrary.ts';

const { deals } = sampleLibrary.resources as { deals: ResourceJson };
const [{ type: dealType }] = sampleLibrary.types as [{ type: TypeJson }];

useCore();

test('combines a resource with the overrides of its type', () => {
  // Overrides one attribute of the type itself and one of a child, since the two take different
  // paths through the code.
  const type = buildType(
    {
      ...dealType,
      attributeOverrides: {
        attributes: [{ name: 'Region', label: 'Area', properties: { AttributeType: 'Text' } }],
        children: [{ id: 'Note', attributes: [{ name: 'Text', mandatory: true }] }],
      },
    },
    deals,
  );
  expect(type.getAttributeProperty('Region', 'label')).toBe('Area');
  // The parent is still there although the override has its own properties, which shows that
  // properties are merged rather than replaced.
  expect(type.getAttribute('Region')?.getParentLov()).toBe('Country');
  expect(type.getAttributeProperty('Note.Text', 'mandatory')).toBe(true);
  // Replies are two levels down, where no key from the type applies, so this one must be derived
  // from the resource.
  expect(type.children.get('Note')?.children.get('Reply')?.primaryKey).toBe('ReplyId');
  expect(type.getAction('GET', false)?.getEndpoint()).toBe(deals.endpoint);
  expect([type.isParentLov('Country'), type.isChildLov('Region'), type.isChildLov('Country')]).toEqual([
    true,
    true,
    false,
  ]);
  expect(type.getChildLovAtttributes('Country')).toEqual(['Region']);
  // Links of single items and links of the collection are kept in separate maps.
  expect([...type.getItemLovLinks().keys(), ...type.getLovLinks().keys()]).toEqual(['RegionLOV', 'CountryLOV']);
});

test('supports several types with the same resource', () => {
  const big: TypeJson = { ...dealType, resourceName: 'bigDeals', label: 'Big deals' };
  const criteria = [{ attribute: 'Size', value: 'BIG' }];
  const library: TypeLibraryJson = {
    ...sampleLibrary,
    types: [{ type: big }],
    aliases: [{ name: 'deals', alternateName: 'bigDeals', criteria }],
  };
  // The resource "deals" exists, but the library now has a type only for its alias, and both are
  // needed.
  expect(createType('deals', library)).toBeUndefined();
  const type = createType('bigDeals', library);
  // The label comes from the alias's type, while the Amount attribute comes from the resource that
  // it shares with "deals".
  expect([type?.resourceName, type?.label, type?.attributes.has('Amount')]).toEqual(['bigDeals', 'Big deals', true]);
  // The record's values decide: a Size of BIG meets the alias's criteria, and SMALL doesn't.
  expect(findAliasOfRecord('deals', { Size: 'BIG' }, library)).toBe('bigDeals');
  expect(findAliasOfRecord('deals', { Size: 'SMALL' }, library)).toBeUndefined();
});

test('places attributes below those that they depend on', () => {
  // Builds a type whose attributes have the given dependencies, and returns the level of each by
  // name.
  const levelsOf = (dependencies: Record<string, string>) => {
    const attributes = Object.entries(dependencies).map(([name, Dependencies]) => ({
      name,
      type: 'string' as const,
      properties: { Dependencies },
    }));
    const type = buildType({ id: 'T', resourceName: 't', keys: { primaryKey: 'a' }, shapes: [] }, { attributes });
    return Object.fromEntries([...type.attributes.values()].map(({ name, level }) => [name, level]));
  };
  // Dependencies are placed from last to first: c goes below the root, b below c, a below b, and d
  // below a, hence levels 1 to 4. The later entries for a, b and c change nothing, because they
  // are already placed.
  expect(levelsOf({ d: 'a,b,c', a: '', b: '', c: '', e: '' })).toEqual({ c: 1, b: 2, a: 3, d: 4, e: 1 });
  // Here a, b and c are placed before d is reached. They stay where they are, and d goes below c,
  // the first name in its list, which gives 2 + 1 = 3.
  expect(levelsOf({ a: '', b: '', c: 'b', d: 'c, a' })).toEqual({ a: 1, b: 1, c: 2, d: 3 });
});

test('returns the attributes that local queries use', () => {
  const indices = getObjectIndiciesForType(dealType, sampleShape().typeDefinition);
  // Spreading the result into pairs makes the test check the order too.
  expect([...indices]).toEqual([
    ['Name', 'string'],
    ['Status', 'string'],
    ['DealId', 'integer'],
  ]);
});

test('creates a type for a resource that only the server describes', async () => {
  const attribute: DescribedAttributeJson = {
    name: 'Id',
    type: 'integer',
    maxLength: 9,
    annotations: {},
    properties: { DISPLAYHEIGHT: '3', ...{ displayHeight: '3' } },
  };
  // Creates a resource with the given number of nested levels below it. At level 0 the spread of
  // false adds nothing, which ends the recursion.
  const nest = (level: number): ResourceJson => ({
    attributes: [],
    ...(level > 0 && { children: { Sub: nest(level - 1) } }),
  });
  const finders = [{ name: 'Other' }, { name: 'PrimaryKey', attributes: [{ name: 'Id' }] }];
  const clean = cleanResourceEntity(
    { attributes: [attribute], children: { Sub: nest(5) }, collection: { finders } },
    1,
  );
  // The length, the annotations, the second spelling of the display height and the finder named
  // Other are all gone. Of the five levels below Sub, two remain.
  expect(clean).toEqual({
    attributes: [{ name: 'Id', type: 'integer', properties: { DISPLAYHEIGHT: '3' } }],
    children: { Sub: nest(2) },
    collection: { finders: [finders[1]] },
  });

  const describe = { Resources: { Custom_c: clean } };
  // Asks before the type extension is provided below, and expects no type.
  expect(await getDynamicType('customs', 'Custom_c', describe)).toBeUndefined();
  Runtime.current.provide(definitionAccess, {
    getTypeLibrary: () => undefined,
    getTypeExtensionProvider: () => ({
      getTypeExtension: async () => ({ types: [{ id: 'customs', keys: { primaryKey: 'X' }, elasticAttributes: [] }] }),
    }),
  });
  const type = await getDynamicType('customs', 'Custom_c', describe);
  // The key is the attribute of the PrimaryKey finder, not the X that the extension names.
  expect(type).toMatchObject({
    resourceName: 'customs',
    dynamicType: true,
    keys: { primaryKey: 'Id' },
    elasticAttributes: [],
  });
  // Both shapes are generated, with ids that start with the type's name rather than the
  // resource's.
  expect(type?.shapes.map(({ id, viewType, fields }) => [id, viewType, fields])).toEqual([
    ['customsMaster', 'list', [{ id: 'Id' }]],
    ['customsDetail', 'detail', [{ id: 'Id' }]],
  ]);
});

test('requests the descriptions of children that types and their aliases use', () => {
  expect(getDescribeParams('deals')).toBeUndefined();
  // Replaces the keys of the copied type, so Big is known only through the alias.
  const alias = {
    ...dealType,
    resourceName: 'bigDeals',
    keys: { primaryKey: 'DealId', children: [{ id: 'Big', primaryKey: 'B' }] },
  };
  const library = {
    ...sampleLibrary,
    types: [...sampleLibrary.types, { type: alias }],
    aliases: [{ name: 'deals', alternateName: 'bigDeals', criteria: [] }],
  };
  Runtime.current.provide(definitionAccess, {
    getTypeLibrary: () => library,
    getTypeExtensionProvider: () => undefined,
  });
  // Asking for "deals" also lists Big, the child of its alias, after the type's own children. An
  // unknown name still gets the fields, but no children.
  expect(getDescribeParams('deals')).toBe('fields=*;Note:*;Visit:*;Tag:*;Big:*');
  expect(getDescribeParams('unknown')).toBe('fields=*');
});
