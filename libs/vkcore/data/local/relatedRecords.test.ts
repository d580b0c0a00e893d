/*
 * Checks that LocalDataProvider can store records on a simulated phone and read them back. Before
 * each test, a sample database is started with the small type library below, and a new provider is
 * created. The helpers turn plain values into rows and store them like a server's answer. The
 * tests then query the same provider for recommendations, GraphQL answers and calendar
 * appointments.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { ShapeView, TypeLibraryJson } from '../../model/definitionJson.ts';
import { Row } from '../../model/row.ts';
import { startSample } from '../../offline/database.testing.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { GQLResponseCollection } from './graphQL/gqlResponseCollection.ts';
import { transformToGraphQLResponse } from './graphQL/offlineGraphQLProcessor.ts';
import { LocalDataProvider } from './localDataProvider.ts';

/**
 * The properties of `relationships` are spread into the type, so callers pass an object that has a
 * `relationships` list in it, not the list itself.
 */
const typeOf = (resourceName: string, primaryKey: string, relationships = {}) => ({
  type: {
    id: resourceName,
    resourceName,
    keys: { primaryKey },
    shapes: (['list', 'detail'] satisfies ShapeView[]).map((viewType) => ({
      id: `${resourceName} ${viewType}`,
      viewType,
      fields: [],
    })),
    ...relationships,
  },
});

/**
 * Visits refer to an account by AccountId. The first test relies on this link to find visits that
 * are similar to each other.
 */
const library: TypeLibraryJson = {
  resources: {
    visits: { attributes: ['VisitId', 'AccountId'].map((name) => ({ name, type: 'integer' })) },
    contacts: { attributes: [{ name: 'ContactId', type: 'integer' }] },
    appointments: { attributes: [{ name: 'ActivityId', type: 'integer' }] },
  },
  types: [
    typeOf('visits', 'VisitId', {
      relationships: [{ name: 'accounts', sourceKey: 'AccountId', targetKey: 'AccountId' }],
    }),
    typeOf('contacts', 'ContactId'),
    typeOf('appointments', 'ActivityId'),
  ],
};

let manager: PersistenceManager;
let provider: LocalDataProvider;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone(), library);
  // The session values are set before the provider is created. The host is the one in the GraphQL
  // URL of the second test.
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  WebStoreFactory.getSessionStore().set('host', 'crm.test');
  provider = new LocalDataProvider();
});

afterEach(() => {
  Runtime.current.end();
});

/**
 * Throws for an unknown resource, so that a typo in a test fails here with the name instead of
 * later with an undefined shape.
 */
async function shapeOf(resource: string) {
  const shape = (await MetadataProvider.getInstance()).findShape(resource, 'detail');
  if (!shape) throw new Error(`No shape of ${resource}`);
  return shape;
}

async function store(resource: string, records: readonly RecordValues[]): Promise<void> {
  const shape = await shapeOf(resource);
  const rows = records.map((values) => new Row(shape, values));
  await provider.storeRemoteElasticResponse(rows, resource, true);
}

/**
 * guests(1, 2) returns two items with only a ContactId and a count of 2. Names in a result must
 * therefore come from the stored contacts.
 */
const guests = (...keys: number[]) => ({ items: keys.map((ContactId) => ({ ContactId })), count: keys.length });

it('recommends the children of similar records, favorites first', async () => {
  await store('contacts', [
    { ContactId: 1, Name: 'Ann' },
    { ContactId: 2, Name: 'Ben' },
    { ContactId: 3, Name: 'Cem' },
    { ContactId: 4, Name: 'Dan' },
  ]);
  // Visits 10 to 13 share account 5 with the new visit. Among them, contact 1 is a guest three
  // times, contact 2 twice, and contacts 3 and 9 once. Visit 13 covers a record without guests,
  // and contact 9 was never stored.
  await store('visits', [
    { VisitId: 10, AccountId: 5, Guest: guests(1, 2, 3) },
    { VisitId: 11, AccountId: 5, Guest: guests(1, 2) },
    { VisitId: 12, AccountId: 5, Guest: guests(1, 9) },
    { VisitId: 13, AccountId: 5 },
    { VisitId: 14, AccountId: 6, Guest: guests(4) },
  ]);
  // Cem is a guest only once, so only the favorite mark can bring him to the front.
  await manager.setUserFavoriteValue('contacts', 3, true);
  const scores = await DocumentStoreRegistry.getRecommendationStore();
  // The score of 5 puts Ben before Ann, although she is a guest in more visits.
  await scores?.upsert('contacts', undefined, { 2: 5 });
  const visit = new Row(await shapeOf('visits'), { VisitId: 15, AccountId: 5 });
  const found = await provider.getRecommendationsForChildren(visit, 'Guest', 'contacts');
  // Dan is missing because he is only a guest of account 6, and contact 9 because it has no stored
  // record.
  expect(found.map(({ Name }) => Name)).toEqual(['Cem', 'Ben', 'Ann']);
  expect(await provider.getRecommendationsForChildren(visit, 'Guest', 'unknown')).toEqual([]);
});

it('restores a GraphQL answer together with its related records', async () => {
  const ann = { ContactId: 1, Name: 'Ann' };
  const ben = { ContactId: 2, Name: 'Ben', _userFavorite: true };
  const data = {
    visits: [
      { VisitId: 11, contacts: [ben, ann], Guest: guests(1) },
      { VisitId: 10, contacts: [ann] },
      { VisitId: 12, contacts: [] },
    ],
  };
  // Reduces rows to plain values, so that a restored answer and a directly transformed one can be
  // compared. Includes the order of the rows and the favorite marks of related records.
  const describeRows = (response: GQLResponseCollection) =>
    response.getRows().map((row) => ({
      type: row.getResource(),
      key: row.getRow().getPrimaryKeyValue(),
      guests: row.getRow().getChildRowCount('Guest'),
      related: row.getRelatedResources().map((name) => [
        name,
        row
          .getRelatedObjectsForKey(name)
          ?.getRows()
          .map((each) => [each.get('Name'), each.isFavorite()]),
      ]),
    }));
  // Stores visit 10 with an AccountId that the GraphQL answer lacks, to show that the answer is
  // merged into the record and doesn't replace it.
  await store('visits', [{ VisitId: 10, AccountId: 5 }]);
  await provider.storeRemoteGraphQLResponse('https://crm.test/graphql', '{visits}', data);
  const stored = await provider.getGraphQLResponse('https://crm.test/graphql', '{visits}');
  expect(describeRows(stored)).toEqual(describeRows(await transformToGraphQLResponse(data)));
  // Three visits plus their related contacts: two, one and none. Ann counts twice because she
  // belongs to two visits, and the items in Guest don't count.
  expect(stored.getAllRowsFromResponse().getRowCount()).toBe(6);
  // Values that only the record's details contained are kept.
  expect(stored.getRows()[1]?.getRow().get('AccountId')).toBe(5);

  const found = await provider.getObjectsGQL(await shapeOf('visits'), [], {}, undefined, 0, 50);
  // A query for the type finds the visits of the answer too, but not in the answer's order, which
  // was 11, 10, 12.
  expect(found.getRows().map((row) => row.getRow().getPrimaryKeyValue())).toEqual([10, 11, 12]);
});

it("stores appointments of the device's calendar", async () => {
  // The second event is empty. The expected list has one element, so an event without an ID and
  // data must be left out.
  const events = [{ id: 'a', data: { Subject: 'Lunch' }, lastModifiedDate: '2026-12-24T10:00:00Z' }, {}];
  await provider.insertAppointments(events);
  // Months count from 0 in Date.UTC, so 11 is December. The text in the event has to become this
  // number of milliseconds.
  const deviceLastModifiedTimestamp = Date.UTC(2026, 11, 24, 10);
  expect(await provider.getAppointments()).toMatchObject([
    { id: 'a', data: { Subject: 'Lunch' }, deviceLastModifiedTimestamp, upsyncState: 'pending' },
  ]);
  // A new appointment is still pending, so a filter for another state must not return it.
  expect(await provider.getAppointments(['processed'])).toEqual([]);
});
