import { beforeEach, expect, test } from 'vitest';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { sampleLibrary } from '../../model/library.testing.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { type GraphQLService, graphQLRecords, type SearchService, searchRecords } from '../recordServices.ts';
import { DataBroker } from './dataBroker.ts';
import { DataBrokerRequest } from './dataBrokerRequest.ts';

const core = useCore();

/** Creates an answer that shows which service it comes from. */
const answerFrom = async (ecid: string) => Object.assign(new CollectionOfRows(), { ecid });

const search: SearchService = {
  canAnswer: async () => true,
  fetchObjects: () => answerFrom('search'),
  search: () => answerFrom('search for words'),
  getSavedSearchResult: () => answerFrom('saved search'),
  removeMismatches: async () => undefined,
  getSavedSearches: async (resource) => [
    { id: resource, name: 'Top deals' },
    { id: 'lost', name: 'Lost' },
  ],
  getSortableAttributes: async () => ['Amount'],
};

const graphQL: GraphQLService = {
  canAnswer: async () => true,
  fetchObjects: () => answerFrom('GraphQL'),
  search: () => answerFrom('GraphQL for words'),
  getSavedSearchResult: () => answerFrom('saved GraphQL'),
  getSavedSearches: async () => [],
  getSavedSearchSort: async () => [{ attribute: 'Its own order' }],
  getSortableFields: async () => [{ name: 'Name', label: 'Deal name' }],
};

/** Definition with a list shape that includes child items. */
const withChildren: TypeLibraryJson = {
  ...sampleLibrary,
  types: sampleLibrary.types.map(({ type }) => ({
    type: { ...type, shapes: type.shapes.map((shape) => ({ ...shape, children: [{ id: 'Note', fields: [] }] })) },
  })),
};

beforeEach(() => {
  core.phone.answers.deals = {
    data: { items: [], hasMore: false },
    headers: { 'x-correlation-id': 'business objects' },
  };
  setLoadedDefinition(sampleDefinition('1'));
  core.runtime.provide(searchRecords, search);
});

function useGraphQL(service: Partial<GraphQLService> = {}): void {
  WebStoreFactory.getSessionStore().set('use_gql', true);
  core.runtime.provide(graphQLRecords, { ...graphQL, ...service });
}

const fetch = async (properties: Partial<DataBrokerRequest>) => {
  const request = Object.assign(new DataBrokerRequest(), { resourceName: 'deals', ...properties });
  return (await DataBroker.getInstance().fetchObjects(request)).getEcid();
};

const withoutSearch = { useElastic: false };
const withAggregations = { elasticAggregations: [{}] };
const savedSearch = { savedSearchQueryId: '7' };
const unsupported = { canAnswer: async () => false };
const failing = { fetchObjects: () => Promise.reject(new Error('Down')) };

test.for<[Partial<DataBrokerRequest>, string, Partial<GraphQLService>?, TypeLibraryJson?]>([
  [{}, 'search'],
  [withoutSearch, 'business objects'],
  [savedSearch, 'saved search'],
  [{}, 'GraphQL', {}],
  [withoutSearch, 'GraphQL', {}],
  [withAggregations, 'search', {}],
  [{ ...withoutSearch, ...withAggregations }, 'business objects', {}],
  [{}, 'search', unsupported],
  [withoutSearch, 'business objects', unsupported],
  [withoutSearch, 'business objects', failing],
  [{}, 'search', {}, withChildren],
  [{ viewType: 'detail' }, 'GraphQL', {}, withChildren],
  [savedSearch, 'saved GraphQL', {}],
  [{ ...savedSearch, processQparams: false }, 'saved search', {}],
  [savedSearch, 'saved search', { getSavedSearchResult: async () => undefined }],
  [{ ...savedSearch, isLocalRequest: true }, 'saved GraphQL', unsupported],
])('%o is answered by: %s', async ([request, service, gql, typeLib]) => {
  if (gql) useGraphQL(gql);
  if (typeLib) setLoadedDefinition({ ...sampleDefinition('1'), typeLib });
  expect(await fetch(request)).toBe(service);
});

test('without a search service, the business objects answer everything except saved searches', async () => {
  core.runtime.provide(searchRecords, undefined);
  expect(await fetch({})).toBe('business objects');
  await expect(fetch(savedSearch)).rejects.toMatchObject({ errorCode: 'NETWORK_UNAVAILABLE' });
});

test('reports a GraphQL failure if the request was for the search service', async () => {
  useGraphQL(failing);
  await expect(fetch({})).rejects.toThrow('Down');
});

test('lists can be sorted by the fields of the service or the type, and by relevance', async () => {
  const broker = DataBroker.getInstance();
  const fields = [{ name: 'Name' }, { name: 'Amount' }, { name: 'Status' }];
  const [name, relevance] = [{ name: 'Name', label: 'Deal name' }, { name: '_score' }];
  expect(await broker.getSortableFields('deals', fields)).toEqual([
    name,
    { name: 'Amount', label: 'Amount' },
    relevance,
  ]);
  expect(await broker.getSortableFields('deals')).toEqual([relevance]);
  useGraphQL();
  expect(await broker.getSortableFields('deals', fields)).toEqual([name, { name: 'RelevanceScore' }]);
});

test('finds saved searches by a similar name, and finds none if one type fails', async () => {
  const find = () => DataBroker.getInstance().getSavedsearchMatchedList(['deals', 'leads'], 'top deal');
  expect((await find()).map(({ id }) => id)).toEqual(['deals', 'leads']);
  const getSavedSearches = async (resource: string) => {
    if (resource === 'leads') throw new Error('Down');
    return search.getSavedSearches(resource);
  };
  core.runtime.provide(searchRecords, { ...search, getSavedSearches });
  expect(await find()).toEqual([]);
});
