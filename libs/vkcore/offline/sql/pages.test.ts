import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createType } from '../../model/buildType.ts';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { runSql, startSample } from '../database.testing.ts';
import { UrlDescrip } from '../descriptors/urlDescrip.ts';
import { findHalfWrite } from '../killedWrites.testing.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const typeOf = (resourceName: string, primaryKey: string) => ({
  id: resourceName,
  resourceName,
  keys: { primaryKey },
  shapes: [{ id: `${resourceName}Master`, viewType: 'list' as const, fields: [] }],
});

const library: TypeLibraryJson = {
  resources: {
    contacts: { attributes: ['PartyId', 'Name', 'JobTitle'].map((name) => ({ name, type: 'string' })) },
    deals: { attributes: [{ name: 'DealId', type: 'integer' }] },
  },
  types: [{ type: typeOf('contacts', 'PartyId') }, { type: typeOf('deals', 'DealId') }],
};

function typeNamed(name: string) {
  const type = createType(name, library);
  if (!type) throw new Error(`No type ${name}`);
  return type;
}

const contacts = typeNamed('contacts');
const deals = typeNamed('deals');

const addUrl = async (manager: PersistenceManager, url: string, facts: Partial<UrlDescrip> = {}) => {
  const id = await manager.addUrl(Object.assign(new UrlDescrip(), { url, objectType: 'contacts', ...facts }));
  if (id === undefined) throw new Error('There is no room');
  return id;
};

const keysOf = async (manager: PersistenceManager, urlId: number) =>
  (await manager.getObjectsFromUrl(urlId)).map(({ primaryKey }) => primaryKey).join();

let manager: PersistenceManager;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone(), library);
});

afterEach(() => {
  Runtime.current.end();
});

it('gives an answer back in its order, without records that have no key', async () => {
  const urlId = await addUrl(manager, '/contacts', { hasMore: true, aggregations: { count: 9 } });
  // A phone that dies now must not take the list for an empty one.
  expect(await manager.findUrl('/contacts')).toEqual(new UrlDescrip());
  const five = [7, 3, undefined, 9, '1'].map((PartyId) => ({ PartyId, Name: `Name of ${PartyId}` }));
  await manager.storeObjects(urlId, five, contacts, true);
  expect(await runSql('SELECT seq_no FROM record ORDER BY seq_no')).toEqual(
    [1, 2, 4, 5].map((place) => ({ seq_no: place })),
  );
  expect(await keysOf(manager, urlId)).toBe('7,3,9,1');
  expect(await manager.findUrl('/contacts')).toMatchObject({ id: urlId, hasMore: true, aggregations: { count: 9 } });
  expect(await manager.findUrl('/others')).toEqual(new UrlDescrip());

  await runSql("UPDATE object SET is_deleted = 'y' WHERE pri_key = '3'");
  expect(await keysOf(manager, urlId)).toBe('7,9,1');

  expect(await addUrl(manager, '/contacts')).toBe(urlId);
  await manager.storeObjects(urlId, [{ PartyId: 9 }], contacts, true);
  expect(await keysOf(manager, urlId)).toBe('9');
  expect((await manager.findUrl('/contacts')).hasMore).toBe(false);
});

it('counts the job titles of contacts once', async () => {
  const urlId = await addUrl(manager, '/contacts');
  const page = [
    { PartyId: 1, JobTitle: 'CEO' },
    { PartyId: 2, JobTitle: 'Buyer' },
    { PartyId: 3, JobTitle: 'CEO' },
    { PartyId: 4, JobTitle: null },
  ];
  for (const _ of [1, 2]) await manager.storeObjects(urlId, page, contacts, true);
  expect(await manager.getCountForFieldValue('CEO')).toEqual({ value: 'CEO', count: 2 });
  expect(await manager.getCountForFieldValue('CFO')).toBeNull();
});

it('keeps what the search service found, of many types in one order', async () => {
  const urlId = await addUrl(manager, '/search', { objectType: '@global' });
  const [contact] = contacts.shapeTypes.values();
  const [deal] = deals.shapeTypes.values();
  if (!contact || !deal) throw new Error('No shapes');
  const rows = [new Row(contact, { PartyId: 5 }), new Row(deal, { DealId: 5 }), new Row(contact, { PartyId: 4 })];
  rows[1]?.setElasticValues({ score: 3 });
  await manager.storeElasticObjects(rows, urlId, true);
  expect(await manager.getObjectsFromUrl(urlId)).toMatchObject([
    { objectType: 'contacts', primaryKey: '5' },
    { objectType: 'deals', primaryKey: '5', elasticPayload: { score: 3 } },
    { objectType: 'contacts', primaryKey: '4' },
  ]);
});

it('keeps items of a record apart from it, and answers that were nested', async () => {
  const items = await addUrl(manager, '/deals/1/child/Note', { objectType: 'deals.Note' });
  await manager.storeChildObjects(items, [{ NoteId: 8 }, { NoteId: 9 }], 'deals.Note', 'NoteId', '1');
  expect(await keysOf(manager, items)).toBe('8,9');
  expect(await manager.getChildObjectsForParent('deals.Note', '1')).toHaveLength(2);

  const nested = await addUrl(manager, '/graph');
  await Promise.all([
    manager.storeGraphQLNestedInfo(nested, { deals: ['contacts'] }),
    manager.storeGraphQLObjects(nested, [{ DealId: 1 }], deals, false),
    manager.storeGraphQLObjects(nested, [{ PartyId: 2 }], contacts, true),
  ]);
  expect(await manager.getObjectsFromUrl(nested)).toHaveLength(2);
  expect(await manager.getGraphQLNestedInfo(nested)).toEqual({ deals: ['contacts'] });
  expect(await manager.getGraphQLNestedInfo(items)).toBeNull();
});

it('keeps no new answers when the database takes all the room that it may', async () => {
  await manager.setMaximumStorageLimit(1000);
  expect(await manager.addUrl(Object.assign(new UrlDescrip(), { url: '/contacts' }))).toBeUndefined();
  expect(await manager.findUrl('/contacts')).toEqual(new UrlDescrip());
});

it('a phone that dies while storing a page has done all of it, or nothing', async () => {
  const store = async (sent: PersistenceManager, hasMore: boolean, ...keys: number[]) =>
    sent.storeObjects(
      await addUrl(sent, '/contacts', { hasMore }),
      keys.map((PartyId) => ({ PartyId, JobTitle: 'CEO' })),
      contacts,
      true,
    );
  const twoContacts = (sent: PersistenceManager) => store(sent, true, 1, 2);
  expect(await findHalfWrite(twoContacts, (sent) => store(sent, false, 2, 3))).toBeUndefined();
});

it('a phone that dies while storing a nested answer has done all of it, or nothing', async () => {
  const store = async (sent: PersistenceManager, key: number) => {
    const groups = [
      { type: deals, values: [{ DealId: key }] },
      { type: contacts, values: [{ PartyId: key }] },
    ];
    await sent.storeGraphQLAnswer(await addUrl(sent, '/graph'), groups, { deals: [key] });
  };
  const first = (sent: PersistenceManager) => store(sent, 1);
  expect(await findHalfWrite(first, (sent) => store(sent, 2))).toBeUndefined();
});
