/*
 * Checks how answers of the server are stored under a URL and read back as lists of records. A
 * test first registers the URL with addUrl, then stores records under the returned id, and finally
 * reads them through that id or looks the URL up again. Each test has its own manager on a new
 * simulated phone, while the two types built from the small library below are shared. The last two
 * tests look for states in which a write was stored only in part.
 */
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

/**
 * Each type gets one list shape without fields. The search test needs that shape to build its
 * rows, and keys.primaryKey names the attribute from which a record's key is read.
 */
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

/**
 * Throws instead of returning undefined, so that a mistake in the library stops the file at once
 * and the constants below need no checks.
 */
function typeNamed(name: string) {
  const type = createType(name, library);
  if (!type) throw new Error(`No type ${name}`);
  return type;
}

const contacts = typeNamed('contacts');
const deals = typeNamed('deals');

/**
 * The id is undefined when the database is full. Throwing here keeps that case out of the other
 * tests; the size limit test therefore calls the manager directly.
 */
const addUrl = async (manager: PersistenceManager, url: string, facts: Partial<UrlDescrip> = {}) => {
  const id = await manager.addUrl(Object.assign(new UrlDescrip(), { url, objectType: 'contacts', ...facts }));
  if (id === undefined) throw new Error('There is no room');
  return id;
};

/**
 * Joining the keys into one text lets a single comparison show missing records, additional ones
 * and a wrong order.
 */
const keysOf = async (manager: PersistenceManager, urlId: number) =>
  (await manager.getObjectsFromUrl(urlId)).map(({ primaryKey }) => primaryKey).join();

let manager: PersistenceManager;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone(), library);
});

afterEach(() => {
  Runtime.current.end();
});

it('returns the records of an answer in their order, without those that have no key', async () => {
  const urlId = await addUrl(manager, '/contacts', { hasMore: true, aggregations: { count: 9 } });
  // If the phone dies now, the list must not be taken for an empty one.
  expect(await manager.findUrl('/contacts')).toEqual(new UrlDescrip());
  // The third record has no key. It is skipped but still uses up its place, so the stored places
  // are 1, 2, 4 and 5. Keys come back as text, whether the answer had the number 7 or the text
  // '1'.
  const records = [7, 3, undefined, 9, '1'].map((PartyId) => ({ PartyId, Name: `Name of ${PartyId}` }));
  await manager.storeObjects(urlId, records, contacts, true);
  expect(await runSql('SELECT seq_no FROM record ORDER BY seq_no')).toEqual(
    [1, 2, 4, 5].map((place) => ({ seq_no: place })),
  );
  expect(await keysOf(manager, urlId)).toBe('7,3,9,1');
  expect(await manager.findUrl('/contacts')).toMatchObject({ id: urlId, hasMore: true, aggregations: { count: 9 } });
  expect(await manager.findUrl('/others')).toEqual(new UrlDescrip());

  // Marks the record as a pending local deletion would. Contact 3 then disappears from the list,
  // and the others keep their order.
  await runSql("UPDATE object SET is_deleted = 'y' WHERE pri_key = '3'");
  expect(await keysOf(manager, urlId)).toBe('7,9,1');

  // Adding the same URL again returns the same id. The new page replaces the old one instead of
  // extending it, and hasMore no longer has the earlier true.
  expect(await addUrl(manager, '/contacts')).toBe(urlId);
  await manager.storeObjects(urlId, [{ PartyId: 9 }], contacts, true);
  expect(await keysOf(manager, urlId)).toBe('9');
  expect((await manager.findUrl('/contacts')).hasMore).toBe(false);
});

it('counts the job title of each contact only once', async () => {
  const urlId = await addUrl(manager, '/contacts');
  const page = [
    { PartyId: 1, JobTitle: 'CEO' },
    { PartyId: 2, JobTitle: 'Buyer' },
    { PartyId: 3, JobTitle: 'CEO' },
    { PartyId: 4, JobTitle: null },
  ];
  // Storing the page twice must not raise the count: contacts 1 and 3 are CEOs, so it stays 2 and
  // doesn't become 4. A title that nobody has gives null, not a count of 0.
  for (const _ of [1, 2]) await manager.storeObjects(urlId, page, contacts, true);
  expect(await manager.getCountForFieldValue('CEO')).toEqual({ value: 'CEO', count: 2 });
  expect(await manager.getCountForFieldValue('CFO')).toBeNull();
});

it('stores search results of several types in one order', async () => {
  const urlId = await addUrl(manager, '/search', { objectType: '@global' });
  const [contact] = contacts.shapeTypes.values();
  const [deal] = deals.shapeTypes.values();
  if (!contact || !deal) throw new Error('No shapes');
  // The contact and the deal share the key 5, so they can be told apart only by their type.
  // Placing the deal between two contacts shows that the results aren't grouped by type.
  const rows = [new Row(contact, { PartyId: 5 }), new Row(deal, { DealId: 5 }), new Row(contact, { PartyId: 4 })];
  rows[1]?.setElasticValues({ score: 3 });
  await manager.storeElasticObjects(rows, urlId, true);
  expect(await manager.getObjectsFromUrl(urlId)).toMatchObject([
    { objectType: 'contacts', primaryKey: '5' },
    { objectType: 'deals', primaryKey: '5', elasticPayload: { score: 3 } },
    { objectType: 'contacts', primaryKey: '4' },
  ]);
});

it('stores items separately from their record, and the nesting of GraphQL answers', async () => {
  const itemsUrl = await addUrl(manager, '/deals/1/child/Note', { objectType: 'deals.Note' });
  // The items are stored under their own type and the key of their parent, '1', so they can be
  // found through the URL as well as through the parent.
  await manager.storeChildObjects(itemsUrl, [{ NoteId: 8 }, { NoteId: 9 }], 'deals.Note', 'NoteId', '1');
  expect(await keysOf(manager, itemsUrl)).toBe('8,9');
  expect(await manager.getChildObjectsForParent('deals.Note', '1')).toHaveLength(2);

  const nestedUrl = await addUrl(manager, '/graph');
  // The three writes for one URL are started together. The contacts must not displace the deals,
  // hence the two records expected below.
  await Promise.all([
    manager.storeGraphQLNestedInfo(nestedUrl, { deals: ['contacts'] }),
    manager.storeGraphQLObjects(nestedUrl, [{ DealId: 1 }], deals, false),
    manager.storeGraphQLObjects(nestedUrl, [{ PartyId: 2 }], contacts, true),
  ]);
  expect(await manager.getObjectsFromUrl(nestedUrl)).toHaveLength(2);
  expect(await manager.getGraphQLNestedInfo(nestedUrl)).toEqual({ deals: ['contacts'] });
  expect(await manager.getGraphQLNestedInfo(itemsUrl)).toBeNull();
});

it('stores no new answers when the database has reached the size limit', async () => {
  await manager.setMaximumStorageLimit(1000);
  expect(await manager.addUrl(Object.assign(new UrlDescrip(), { url: '/contacts' }))).toBeUndefined();
  expect(await manager.findUrl('/contacts')).toEqual(new UrlDescrip());
});

it('stores a page completely or not at all if the phone dies', async () => {
  // The two pages differ in hasMore and in one contact each (1 or 3) but share contact 2, so a
  // mixture of old and new parts can be recognised.
  const store = async (phone: PersistenceManager, hasMore: boolean, ...keys: number[]) =>
    phone.storeObjects(
      await addUrl(phone, '/contacts', { hasMore }),
      keys.map((PartyId) => ({ PartyId, JobTitle: 'CEO' })),
      contacts,
      true,
    );
  const twoContacts = (phone: PersistenceManager) => store(phone, true, 1, 2);
  expect(await findHalfWrite(twoContacts, (phone) => store(phone, false, 2, 3))).toBeUndefined();
});

it('stores a nested answer completely or not at all if the phone dies', async () => {
  // The key is used in the deal, the contact and the nesting, so all three must change together
  // from 1 to 2.
  const store = async (phone: PersistenceManager, key: number) => {
    const groups = [
      { type: deals, values: [{ DealId: key }] },
      { type: contacts, values: [{ PartyId: key }] },
    ];
    await phone.storeGraphQLAnswer(await addUrl(phone, '/graph'), groups, { deals: [key] });
  };
  const first = (phone: PersistenceManager) => store(phone, 1);
  expect(await findHalfWrite(first, (phone) => store(phone, 2))).toBeUndefined();
});
