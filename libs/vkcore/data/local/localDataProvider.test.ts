/*
 * Checks what `LocalDataProvider` reads back from the database of a simulated phone. Most tests
 * store a page or create a record first, and then read with the same or with other parameters.
 * With the same ones, the stored answer must return; with others, the result comes from matching
 * records or stays empty. `manager` and `provider` are shared by the tests and replaced before
 * each one, so no test depends on records of another.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import { startSample } from '../../offline/database.testing.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { SampleWriter } from '../../offline/overlay/writes.testing.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { LocalDataProvider } from './localDataProvider.ts';

const list = sampleShape('DealMaster');
/**
 * Both shapes describe the same records, so a test can store through one and read through the
 * other.
 */
const detail = sampleShape();

const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };
/**
 * The lowercase name reveals whether sorting ignores case: by character codes, "crane" would come
 * after "Dock".
 */
const crane = { DealId: 2, Name: 'crane', Status: 'OPEN' };
const dock = { DealId: 3, Name: 'Dock', Status: 'OPEN' };

let manager: PersistenceManager;
let provider: LocalDataProvider;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
  // Without this switch, requests for stored records reject, as the last test shows.
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  provider = new LocalDataProvider();
});

afterEach(() => {
  Runtime.current.end();
});

function createAnswer(records: readonly RecordValues[], shape = list, hasMore = false): CollectionOfRows {
  const page = new CollectionOfRows();
  // Each row gets its own copy of the values, because the sample records are shared by the tests.
  page.setRows(records.map((values) => new Row(shape, { ...values })));
  page.setHasMore(hasMore);
  return page;
}

const namesOf = (page: CollectionOfRows) => page.getRows().map((row) => row.get('Name'));

describe('a list', () => {
  // By default this reads the first page. Offset 50 together with `isNextPage` asks for the second
  // one.
  const read = (queryName: string, offset = 0, isNextPage = false, values = {}) =>
    provider.getObjects(list, [queryName], values, 'default', offset, 50, false, undefined, undefined, isNextPage);
  // Query name, values, order, offset and limit agree with those in `read`, so that a later read
  // finds this answer.
  const store = (page: CollectionOfRows, queryName = 'default', offset = 0) =>
    provider.storeRemoteResponse(list, [queryName], {}, 'default', offset, 50, page);

  it('is the stored answer in its original order, regardless of other stored records', async () => {
    // Dock precedes Boat, against the order by name, so the expected result proves that the stored
    // order is kept.
    await store(createAnswer([dock, boat], list, true));
    // This second page puts crane into the database too, where it must not slip into the first
    // page.
    await store(createAnswer([crane]), 'default', 50);
    const page = await read('default');
    expect(namesOf(page)).toEqual(['Dock', 'Boat']);
    expect(page).toMatchObject({ hasMore: true, offset: 0, source: 'local', querySuccessful: true });
    expect(await read('default', 50, true)).toMatchObject({ hasMore: false, offset: 50 });
    // An empty answer is still an answer. If it counted as missing, the deals stored above would
    // show up here.
    await store(createAnswer([]));
    expect(namesOf(await read('default'))).toEqual([]);
  });

  it('contains the records that match the queries, in the requested order, if it was never fetched', async () => {
    // The page is stored under "mine", so "default" has no answer of its own and is worked out
    // from the records. Engine is the one that it leaves out, being CLOSED.
    await store(createAnswer([dock, boat, crane, { DealId: 4, Name: 'Engine', Status: 'CLOSED' }]), 'mine');
    const found = await read('default');
    expect(namesOf(found)).toEqual(['Boat', 'crane', 'Dock']);
    expect(found.getHasMore()).toBe(false);
    expect(namesOf(await read('default', 0, false, { Name: 'DO' }))).toEqual(['Dock']);
    // A next page that was never stored is empty, and doesn't repeat the matches of the first.
    expect(namesOf(await read('default', 50, true))).toEqual([]);
  });

  it('applies the conditions of a request without a query name', async () => {
    // Boat has no `Amount` and another name, so each of the two conditions leaves only Dock.
    await store(createAnswer([{ ...dock, Amount: 7 }, boat]));
    for (const [id, value] of [
      ['Name', 'Dock'],
      // Not part of any query of the type.
      ['Amount', 7],
    ] as const) {
      const condition = [new QueryParam({ id, operator: 'equals', value })];
      const found = await provider.getObjects(list, [], {}, undefined, 0, 50, false, condition);
      expect(namesOf(found)).toEqual(['Dock']);
    }
  });

  it('is empty for a finder that was never fetched, but not for a value that contains "finder"', async () => {
    await store(createAnswer([{ ...boat, Name: 'Pathfinder' }]));
    expect(namesOf(await read('mine'))).toEqual([]);
    expect(namesOf(await read('default', 0, false, { Name: 'finder' }))).toEqual(['Pathfinder']);
  });

  it("includes records that the server doesn't know yet, which only have a key", async () => {
    const key = await new SampleWriter(manager, detail).create({ Name: 'Anchor' });
    const { rows } = await read('default');
    // Only the generated key is expected, not the `Name` passed to `create`, and the row must not
    // report any changes.
    expect(rows.map((row) => row.getCurrentValues())).toEqual([{ DealId: key }]);
    expect(rows[0]?.getChanges()).toEqual({});
  });

  it('is empty for a dynamic choice list that was never fetched', async () => {
    const url = 'https://crm.example/deals/1/lov/Partner';
    const choices = () => provider.getDCLObjects(list, undefined, undefined, 0, 50, url);
    // Boat is stored as part of an ordinary list, and must not be offered as a choice.
    await store(createAnswer([boat]));
    expect(namesOf(await choices())).toEqual([]);
    // The URL is the same as in `choices`, which is how the second read finds this answer.
    await provider.storeRemoteResponse(
      ...([list, undefined, undefined, undefined, 0, 50, createAnswer([dock])] as const),
      ...([undefined, undefined, url, true] as const),
    );
    expect(namesOf(await choices())).toEqual(['Dock']);
  });
});

describe('a record', () => {
  const self = 'https://crm.example/deals/1';
  const links = [{ rel: 'self', href: self }];
  // One item with `hasMore` set: the collection is deliberately incomplete, and its limit of 25
  // differs from the number of items.
  const notes = { items: [{ NoteId: 8, Text: 'Call' }], count: 1, hasMore: true, limit: 25, offset: 0 };
  const read = (DealId: unknown) => provider.getObjects(detail, ['default'], { DealId }, undefined, 0, 1, true);
  const store = (values: RecordValues) =>
    provider.storeRemoteResponse(
      detail,
      ['default'],
      { DealId: values.DealId },
      '',
      0,
      1,
      createAnswer([values], detail),
    );

  it('includes the stored items of a child collection that has more on the server', async () => {
    const page = createAnswer([{ ...boat, links, Note: notes }], detail);
    await provider.storeRemoteResponse(detail, ['default'], { DealId: 1 }, undefined, 0, 1, page);
    // Storing must leave the caller's page as it was, even though the notes are stored separately.
    expect(page.getRows()[0]?.get('Note')).toEqual(notes);
    // Storing the record again from a list without notes keeps its notes.
    await provider.storeRemoteResponse(list, ['default'], {}, undefined, 0, 50, createAnswer([boat]));
    // Reads the record by its key and as part of the list, since both must include the notes.
    for (const { rows } of [await read(1), await provider.getObjects(list, ['default'], {}, undefined, 0, 50)]) {
      // The limit comes back as 1 instead of 25, while the other properties are unchanged.
      expect(rows[0]?.get('Note')).toEqual({ ...notes, limit: 1 });
      // Adding the stored notes must not look like an edit: there are no changes, and the first
      // snapshot equals the current values.
      expect([rows[0]?.getChanges(), rows[0]?.getSnapshot(0)]).toEqual([{}, rows[0]?.getCurrentValues()]);
    }
  });

  it("keeps a child collection in the record if its items can't be stored separately", async () => {
    // Deal 1 has no links, and deal 2 has links but holds its collection under `Rating`. Both
    // collections must return exactly as stored, with the limit still at 25.
    for (const [key, values] of [
      [1, { Note: notes }],
      [2, { links, Rating: notes }],
    ] as const) {
      await store({ DealId: key, ...values });
      expect((await read(key)).getRows()[0]?.getCurrentValues()).toMatchObject(values);
    }
  });

  it('is found by its local key after the server has assigned another one', async () => {
    const key = await new SampleWriter(manager, detail).create({ Name: 'Anchor' });
    // The pending entry supplies the object ID that ties the server's key 77 to the record created
    // under the local key.
    const entries = await manager.getPendingTransactionQ();
    const payload = { DealId: 77, Name: 'Anchor' };
    const record = { objectType: 'deals', objectId: entries[0]?.objId, primaryKey: '77', payload };
    await manager.finishSave(Object.assign(new ObjectDescrip(), record), entries);
    expect(namesOf(await read(key))).toEqual(['Anchor']);
    // This answer is stored under 77, yet a read with the old key must show the new name.
    await store({ ...payload, Name: 'Big anchor' });
    expect(namesOf(await read(key))).toEqual(['Big anchor']);
  });
});

it('uses the search text for all query parameters without a value', async () => {
  await provider.storeRemoteResponse(
    list,
    ['mine'],
    {},
    '',
    0,
    50,
    createAnswer([boat, crane, { ...dock, Status: 'NEW' }]),
  );
  // Boat contains an "o" and is OPEN. Crane has no "o", and Dock has one but its status is NEW.
  expect(namesOf(await provider.search('o', 'deals', ['default']))).toEqual(['Boat']);
  // A given value wins over the search text, so crane is found although it has no "o".
  expect(namesOf(await provider.search('o', 'deals', ['default'], { Name: 'crane' }))).toEqual(['crane']);
  // This call names no query, and finds Dock in spite of its status.
  const found = await provider.getResultsWithSearchTextAndQueryParams('deals', 10, undefined, undefined, 'do');
  expect(namesOf(found)).toEqual(['Dock']);
});

it('stores answers of the search service, and finds records by their keys', async () => {
  const { rows } = createAnswer([dock, boat]);
  // The key serves as the score, so values attached to the wrong row would be noticed: Dock has 3
  // and Boat 1.
  for (const row of rows) row.setElasticValues({ score: row.get('DealId') });
  await provider.storeRemoteElasticResponse(rows, 'body', true, undefined, { open: 2 }, true);
  const page = await provider.getLocalElasticResponse('body');
  expect(page).toMatchObject({ aggregations: { open: 2 }, hasMore: true });
  expect(page?.getRows().map((row) => row.elasticValues)).toEqual([{ score: 3 }, { score: 1 }]);
  // A body that was never stored gives undefined rather than an empty page.
  expect(await provider.getLocalElasticResponse('other')).toBeUndefined();

  // Nothing is stored under key 9, so it is skipped. The others follow the order of this list, the
  // reverse of the stored one.
  const picked = ['1', '9', '3'].map((primaryKey) => ({ objectType: 'deals', primaryKey }));
  expect(namesOf(await provider.getRecentSearches(picked))).toEqual(['Boat', 'Dock']);
});

it('rejects if the device stores no records, unless an empty answer is acceptable', async () => {
  WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
  const expectedError = { errorCode: 'OFFLINE_REQUEST_MADE_WHILE_NOT_OFFLINE_ENABLED' };
  for (const request of [
    provider.getObjects(list, [], {}, '', 0, 50),
    provider.getDCLObjects(list, [], {}, 0, 50, ''),
    provider.search('a', 'deals'),
    provider.storeRemoteResponse(list, [], {}, '', 0, 50, createAnswer([])),
    provider.storeRemoteElasticResponse([], 'body', true),
  ]) {
    await expect(request).rejects.toMatchObject(expectedError);
  }
  // From here on, the calls tolerate the missing records and resolve to an empty page or list.
  expect((await provider.getRecentSearches([{ objectType: 'deals', primaryKey: '1' }])).getRowCount()).toBe(0);
  expect((await provider.getGraphQLResponse('', 'query')).getRowCount()).toBe(0);
  expect(await provider.getAppointments()).toEqual([]);
});
