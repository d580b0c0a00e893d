/*
 * Builds a small type library as plain JSON and gives tests either that JSON or a finished shape.
 * `deals` describes what the server offers, `dealType` picks keys, fields and queries from it by
 * name, and `sampleLibrary` joins the two. `sampleShape` hands the library to `createType` and
 * takes one shape from the result. Tests share the one library object, so a test that needs other
 * data should change a copy.
 */
import { createType } from './buildType.ts';
import type { ResourceJson, TypeJson, TypeLibraryJson } from './definitionJson.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

/**
 * The links to lists of values extend this address too: Country's hangs on the collection,
 * Region's on item 1.
 */
const endpoint = 'https://crm.example/crmRestApi/resources/latest/deals';

/**
 * Resource for a type library in tests: deals with notes, which have replies, and with visits, which users can't
 * create.
 */
const deals: ResourceJson = {
  endpoint,
  attributes: [
    { name: 'DealId', type: 'integer', updatable: false },
    { name: 'Name', type: 'string', label: 'Deal name', mandatory: true },
    { name: 'Amount', type: 'number', defaultValue: 0 },
    { name: 'Status', type: 'string', defaultValue: 'NEW', clientDefaultValue: 'OPEN' },
    { name: 'CloseDate', type: 'date' },
    { name: 'Country', type: 'string', lov: { childRef: 'CountryLOV' } },
    {
      name: 'Region',
      type: 'string',
      lov: { childRef: 'RegionLOV' },
      properties: { CascadingParentChoiceList: 'Country', Dependencies: 'Country' },
    },
    { name: 'ConflictId', type: 'string' },
  ],
  collection: {
    actions: [{ name: 'get', method: 'GET' }],
    links: [{ rel: 'lov', name: 'CountryLOV', href: `${endpoint}/lov/Country` }],
  },
  item: { links: [{ rel: 'lov', name: 'RegionLOV', href: `${endpoint}/1/lov/Region` }] },
  children: {
    Note: {
      label: 'Notes',
      attributes: [
        { name: 'NoteId', type: 'integer' },
        { name: 'Text', type: 'attachment', defaultValue: 'Empty' },
        { name: 'Rank', type: 'integer' },
      ],
      collection: { actions: [{ name: 'create', method: 'POST' }] },
      children: {
        Reply: {
          attributes: [
            { name: 'ReplyId', type: 'integer' },
            { name: 'Text', type: 'string' },
          ],
          collection: {
            actions: [{ name: 'create' }],
            finders: [{ name: 'PrimaryKey', attributes: [{ name: 'ReplyId' }] }],
          },
        },
      },
    },
    Visit: {
      label: 'visit',
      attributes: [{ name: 'VisitId', type: 'integer' }],
      collection: { actions: [{ name: 'get' }] },
    },
    Tag: { attributes: [{ name: 'TagId', type: 'integer' }] },
  },
};

/**
 * `DealDetail` takes its fields from `deals.attributes`, so an attribute added there also appears
 * in that shape, while `DealMaster` keeps its own two. In the default query of `DealMaster`,
 * Status has a value and Name has none: without values from the caller, `calculateQueryMap` drops
 * Name and returns only Status = OPEN.
 */
const dealType: TypeJson = {
  id: 'Deal',
  resourceName: 'deals',
  label: 'Deals',
  labelSingular: 'Deal',
  keys: {
    primaryKey: 'DealId',
    children: [
      { id: 'Note', primaryKey: 'NoteId' },
      { id: 'Visit', primaryKey: 'VisitId' },
      { id: 'Tag', primaryKey: 'TagId' },
    ],
  },
  displayAttributes: [
    { id: 'CloseDate', importance: 'secondary' },
    { id: 'Name', importance: 'primary' },
    { id: 'Status', importance: 'primary' },
  ],
  elasticAttributes: [{ id: 'DealName', pqeRestAttributeName: 'Name' }],
  relationships: [{ name: 'accounts', sourceKey: 'AccountId', targetKey: 'PartyId' }],
  shapes: [
    {
      id: 'DealMaster',
      viewType: 'list',
      fields: [{ id: 'Name' }, { id: 'Amount' }],
      queries: [
        {
          id: 'default',
          type: 'qbe',
          params: [
            { id: 'Name', operator: 'contains' },
            { id: 'Status', value: 'OPEN' },
          ],
        },
        { id: 'mine', type: 'finder', finder: 'MyDeals', params: [{ id: 'Since' }] },
      ],
      orderBy: [{ id: 'default', columnName: 'Name' }],
    },
    {
      id: 'DealDetail',
      viewType: 'detail',
      fields: deals.attributes.map(({ name }) => ({ id: name })),
      children: [
        { id: 'Note', fields: [{ id: 'Text' }, { id: 'Rank' }] },
        { id: 'Visit', fields: [] },
      ],
      queries: [{ id: 'default', type: 'qbe', params: [{ id: 'DealId' }] }],
    },
  ],
};

/**
 * The key `deals` matches `resourceName` in `dealType` and the name that `sampleShape` passes to
 * `createType`, so rename them together.
 */
export const sampleLibrary: TypeLibraryJson = { resources: { deals }, types: [{ type: dealType }] };

export function sampleShape(id: 'DealMaster' | 'DealDetail' = 'DealDetail'): ShapedTypeDefinition {
  const shape = createType('deals', sampleLibrary)?.shapeTypes.get(id);
  // Covers both a type that wasn't created and a shape that it lacks, since `?.` yields undefined
  // for either. Throwing here lets tests use the result without a check.
  if (!shape) throw new Error(`No shape ${id}`);
  return shape;
}
