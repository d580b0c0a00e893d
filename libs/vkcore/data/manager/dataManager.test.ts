/*
 * Runs `DataManager` on the test core, whose `phone` supplies the server's answers, the network
 * state and database failures. A typical test sets an answer, reads with the source 'remote' so
 * that the device stores the page, then reads with 'local' to see what was kept. The order
 * matters, because a local read finds only what an earlier read has stored. Changes queued with
 * `SampleWriter` aren't sent in these tests, but must show up in pages from both sources.
 */
import { beforeEach, expect, test } from 'vitest';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { SampleWriter } from '../../offline/overlay/writes.testing.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { searchRecords } from '../recordServices.ts';
import { registerData } from '../register.ts';
import { DataManager } from './dataManager.ts';

/**
 * Several tests use these objects both as answers and as expected values. Rows are therefore built
 * from spread copies, so that a change to a row can't leak into another test.
 */
const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };
const crane = { DealId: 2, Name: 'Crane', Status: 'OPEN' };

const core = useCore();
/**
 * One instance is enough for all tests, because it keeps no records or settings of its own.
 */
const manager = new DataManager();

// Local reads depend on the offline switch: without it, a page of child items, for example, is
// shown but not stored.
beforeEach(() => {
  registerData(core.runtime);
  setLoadedDefinition(sampleDefinition('1'));
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
});

/**
 * Accepts undefined because `getRecentSearches` resolves to that when it fails. The comparison
 * with a list of names then fails, instead of this helper throwing.
 */
const namesOf = (page?: CollectionOfRows) => page?.getRows().map((row) => row.get('Name'));
const list = (source: 'local' | 'remote', isNotStored = false) =>
  manager.fetchObjects('deals', 'list', ['default'], {}, '', 0, 50, source, undefined, undefined, isNotStored);

/**
 * Replaces the answer for later requests for deals. Without arguments, the server answers with an
 * empty page.
 */
function answerWith(...items: readonly RecordValues[]): void {
  core.phone.answers.deals = { data: { items, hasMore: false } };
}

test("shows answers that can't be stored, and stores none if the caller forbids it", async () => {
  answerWith(boat);
  expect(namesOf(await list('remote', true))).toEqual(['Boat']);
  expect(namesOf(await list('local'))).toEqual([]);
  // A full device must not cost the user the page: the rows of the answer are still returned. The
  // failure is set again before the second way of reading, and the last remote read has none,
  // which is why 'Boat' can be read locally at the end.
  core.phone.fail('databases.execute', new Error('The device is full'));
  expect(namesOf(await list('remote'))).toEqual(['Boat']);
  core.phone.fail('databases.execute', new Error('The device is full'));
  const page = manager.fetchObjectsAndStoreReponse('deals', 'list', ['default'], {}, '', 0, 50);
  expect(namesOf(await page)).toEqual(['Boat']);
  expect(namesOf(await list('remote'))).toEqual(['Boat']);
  expect(namesOf(await list('local'))).toEqual(['Boat']);
});

// The wording of the state selects the setup below, so renaming a row can change what it tests.
// For example, only the text with 'view' requests the 'map' view, which has no shape.
test.for([
  ['offline', 'ONLINE_REQUEST_MADE_WHILE_OFFLINE', 'Remote getObjects request while offline'],
  ['in demo mode', 'ONLINE_REQUEST_MADE_WHILE_DEMO_MODE', 'Remote getObjects request while in demo mode'],
  ['for a view without a shape', 'UNABLE_TO_GET_SHAPETYPE_DEF', 'resource: deals viewType: map'],
  ['refused by the server', 'VK-403', ''],
  ['with an unexpected answer', 'REMOTE_FETCH_FAILED', 'Remote Fetch Failed'],
] as const)('a request fails with the right error: %s', async ([state, errorCode, message]) => {
  if (state === 'offline') core.phone.network.goOffline();
  if (state === 'in demo mode') WebStoreFactory.getLocalStore().set('in_demo_mode', 'true');
  // Apart from the refusal, the answer is an object without `items`. That causes the error of the
  // last row; the first three rows expect an error of their own instead.
  core.phone.answers.deals = state.startsWith('refused') ? { status: 403 } : { data: {} };
  const view = state.includes('view') ? 'map' : 'list';
  const page = manager.fetchObjects('deals', view, [], {}, '', 0, 50, 'remote');
  await expect(page).rejects.toMatchObject({ errorCode, message: expect.stringContaining(message) });
});

test('searches on the server and on the device find records with pending changes first', async () => {
  answerWith(boat, crane);
  await list('remote');
  const records = await PersistenceManager.getInstance();
  const writer = new SampleWriter(records, sampleShape());
  await writer.create({ Name: 'Canoe' });
  // The server has created it, but the answer was lost.
  const outcome = { transactionStatus: 'pending', tryCount: 1, delivery: 'possibly received', exception: '' } as const;
  // Must run while 'Canoe' is the only queued write, because the outcome is given to the whole
  // queue. 'Dinghy' and the edit are queued later, so they stay ordinary pending writes.
  await records.keepUnsent(await records.getPendingTransactionQ(), outcome);
  await writer.create({ Name: 'Dinghy' });
  await writer.edit(boat, { Name: 'Clipper' });

  const rows = [crane, { DealId: 9, Name: 'Canoe' }].map((values) => new Row(sampleShape('DealMaster'), { ...values }));
  const found = Object.assign(new CollectionOfRows(), { rows });
  const nothing = async () => [];
  const answer = async () => found;
  const lists = { getSavedSearches: nothing, getSortableAttributes: nothing };
  core.runtime.provide(searchRecords, {
    ...lists,
    canAnswer: async () => true,
    search: answer,
    fetchObjects: answer,
    getSavedSearchResult: answer,
    removeMismatches: async () => undefined,
  });
  // Pending records come first, although the service returned 'Crane' before 'Canoe'. 'Canoe' is
  // listed once, despite being both in the queue and in the answer with the key 9. 'Dinghy' is
  // left out because it doesn't contain the text.
  expect(namesOf(await manager.search('C', ['deals']))).toEqual(['Clipper', 'Canoe', 'Crane']);
  expect(namesOf(await manager.searchLocal('c', ['deals'], undefined, undefined, undefined, 40))).toEqual([
    'Clipper',
    'Canoe',
    'Crane',
  ]);
});

// All three names contain 'a', so only the query can exclude 'Barge', whose status is 'WON'. The
// server's answer begins with 'Crane', so 'Boat' coming first shows that the sort order was
// applied.
test("a search on the device uses the list's query and sort order", async () => {
  answerWith(crane, { DealId: 3, Name: 'Barge', Status: 'WON' }, boat);
  await list('remote');
  expect(namesOf(await manager.searchLocal('a', ['deals'], ['default'], { Status: 'OPEN' }, 'default'))).toEqual([
    'Boat',
    'Crane',
  ]);
});

test('without a search service, searches the records of a single type by text', async () => {
  answerWith(boat);
  expect(namesOf(await manager.search('Boat', ['deals']))).toEqual(['Boat']);
  // The network is up here. The error arises because there is neither a search service nor a
  // single type to fall back to.
  await expect(manager.search('Boat', [])).rejects.toMatchObject({ errorCode: 'NETWORK_UNAVAILABLE' });
});

test('returns records picked in search results if no records were opened recently', async () => {
  answerWith(boat, crane);
  await list('remote');
  // Only the first item qualifies for deals: the second is an action, and the third has the key of
  // 'Boat' but belongs to leads.
  const picked = [
    { isData: true, primaryKey: 2, objectType: 'deals' },
    { isData: false, action: 'logCall' },
    { isData: true, primaryKey: 1, objectType: 'leads' },
  ];
  WebStoreFactory.getLocalStore().set(
    'searched_items_list',
    picked.map((item) => JSON.stringify(item)),
  );
  expect(namesOf(await manager.getRecentSearches('deals'))).toEqual(['Crane']);
  expect(manager.getRecentAction()).toEqual(['logCall']);
  await manager._updateRecentAccess(new Row(sampleShape(), { ...boat }));
  // Picked records are only a substitute. Once a single record was opened, 'Crane' is no longer
  // returned.
  expect(namesOf(await manager.getRecentSearches('deals'))).toEqual(['Boat']);
});

test('stores a dynamic choice list, and adds links to its records', async () => {
  core.phone.answers.buyers = { data: { items: [boat], hasMore: true } };
  const url = 'https://crm.test/deals/7/lov/buyers';
  const fetch = (source: 'local' | 'remote') => manager.fetchDCLObjects('deals', 'list', [], {}, 0, 50, source, url);
  await fetch('remote');
  // Going offline ensures that the second page can't come from the server. Its `hasMore` must
  // survive storage too.
  core.phone.network.goOffline();
  const page = await fetch('local');
  expect([namesOf(page), page.getHasMore()]).toEqual([['Boat'], true]);
  const link = 'https://crm.example/crmRestApi/resources/latest/deals/1';
  // The answer had no links. The one added here ends with the key of the listed record, 1, not
  // with the 7 from the URL of the list.
  expect(page.getRows()[0]?.get('@context')).toMatchObject({ links: [{ rel: 'self', link }] });
});

test("lists a pending record under its parent, by the parent's local key and by the server's", async () => {
  // The server returns no deals, so 'Chain' can only come from the queue, even in the remote case.
  answerWith();
  const database = await PersistenceManager.getInstance();
  const writer = new SampleWriter(database, sampleShape());
  const localKey = await writer.create({ Name: 'Anchor' });
  await writer.create({ Name: 'Chain', Country: localKey });
  const [created] = await database.getPendingTransactionQ();
  const payload = { DealId: 77, Name: 'Anchor' };
  const record = { objectType: 'deals', objectId: created?.objId, primaryKey: '77', payload };
  // Completes the creation of 'Anchor' under the server's key 77, while 'Chain' is still queued
  // with the local key in `Country`. Both keys must now find it, and the row must show '77' in
  // either case.
  await database.finishSave(Object.assign(new ObjectDescrip(), record), created ? [created] : []);
  for (const [source, value] of [
    ['local', localKey],
    ['local', '77'],
    ['remote', '77'],
  ] as const) {
    const owner = [new QueryParam({ id: 'Country', operator: 'equals', value })];
    const page = await manager.fetchObjects('deals', 'list', [], {}, '', 0, 50, source, owner);
    expect(page.getRows().map((row) => [row.get('Name'), row.get('Country')])).toEqual([['Chain', '77']]);
  }
});

test("further child items include the user's pending changes", async () => {
  const [first, second, third, fourth] = [1, 2, 3, 4].map((NoteId) => ({ NoteId, Text: 'Called' }));
  const links = [{ rel: 'self', href: 'https://crm.test/crmRestApi/resources/latest/deals/1' }];
  answerWith({ ...boat, links, Note: { items: [first, second], hasMore: true, offset: 0, limit: 2 } });
  core.phone.answers.Note = { data: { items: [third, fourth], hasMore: false, offset: 2, limit: 2 } };
  const readNotes = async (source: 'local' | 'remote') => {
    const { rows } = await manager.fetchObjects('deals', 'detail', ['default'], { DealId: 1 }, '', 0, 1, source);
    const [row = new Row(sampleShape())] = rows;
    expect(await manager.fetchSortedChildObects('Note', row, undefined, source, 2, 2)).toBe(true);
    // Merging a further page must not count as an edit, or saving the record would send the
    // fetched items back.
    expect(row.getChanges()).toEqual({});
    return row.get('Note');
  };
  expect(await readNotes('remote')).toMatchObject({ items: [first, second, third, fourth] });

  // Removes the first and fourth notes and edits the third, so the change affects both the items
  // that came with the record and those of the further page. `toMatchObject` also compares the
  // length of arrays, so a removed note that reappears fails the test.
  const items = [second, { ...third, Text: 'Wrote' }];
  const writer = new SampleWriter(await PersistenceManager.getInstance(), sampleShape());
  await writer.edit({ DealId: 1, Note: { items: [first, second, third, fourth] } }, { Note: { items } });
  expect(await readNotes('remote')).toMatchObject({ items });
  expect(await readNotes('local')).toMatchObject({ items });
  core.phone.network.goOffline();
  expect(await readNotes('local')).toMatchObject({ items });
});

// Codes without an alias of their own, such as 'PARTY', and a missing code lead to the general
// type.
test.for([
  ['TASK', 'tasks'],
  ['CALLREPORT', 'callReports'],
  ['PARTY', 'activities'],
  [undefined, 'activities'],
])('an activity with the code %s belongs to %s', async ([code, alias]) => {
  if (code) core.phone.answers.activities = { data: { items: [{ ActivityId: 7, ActivityFunctionCode: code }] } };
  expect(await manager.findActivityAliasForPrimaryKey(7)).toBe(alias);
});
