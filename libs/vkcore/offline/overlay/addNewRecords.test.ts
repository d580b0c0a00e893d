/*
 * Checks how `addNewRecords` completes the answer of a list from what the device knows. `save`
 * queues a record and confirms it, so that it counts as recently created. `show` then passes a
 * page through the function and reduces the outcome to names in order. The cases differ in whether
 * the answer is cached, whether the page is uncertain, whether the phone is offline, and how much
 * time has passed. The phone and its manager are shared with these helpers and replaced before
 * each test.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Query } from '../../model/query.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { addNewRecords } from './addNewRecords.ts';
import { SampleWriter } from './writes.testing.ts';

const shape = sampleShape();
const listShape = sampleShape('DealMaster');
const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };
const anchor = { DealId: 7, Name: 'Anchor', Status: 'OPEN' };

/**
 * Both are variables because a test may restart the app: `save` and `show` read `manager` when
 * they run, so they use the new one.
 */
let phone: SimulatedPhone;
let manager: PersistenceManager;

beforeEach(async () => {
  phone = new SimulatedPhone();
  manager = await startSample(phone);
});

afterEach(() => {
  vi.useRealTimers();
  Runtime.current.end();
});

/** Creates a record, and confirms it as the server would. */
async function save(payload: RecordValues): Promise<void> {
  await new SampleWriter(manager, shape).create(payload);
  // The whole queue is confirmed as this record's entries, so no other write may be pending here.
  // Calls must run one after another, and before any edits that should stay queued.
  const entries = await manager.getPendingTransactionQ();
  const record = { objectId: entries[0]?.objId, objectType: 'deals', primaryKey: String(payload.DealId), payload };
  await manager.finishSave(Object.assign(new ObjectDescrip(), record), entries);
}

/**
 * Returns a flat list of names, or a pair of lists if some records went into `createdSince`: first
 * the page, then those records. Copies the values, so that rows don't share the constants above.
 */
async function show(answer: readonly RecordValues[], pageValues: Partial<CollectionOfRows> = {}, hasQuery = true) {
  const rows = answer.map((each) => new Row(listShape, { ...each }));
  const page = Object.assign(new CollectionOfRows(), { rows }, pageValues);
  const query = hasQuery ? listShape.queries.get('default') : undefined;
  await addNewRecords(manager, page, { objectType: 'deals', shape: listShape, query });
  const namesOf = (found: readonly Row[]) => found.map((row) => row.get('Name'));
  return page.createdSince.length > 0 ? [namesOf(page.rows), namesOf(page.createdSince)] : namesOf(page.rows);
}

it('adds just saved records to an answer that lacks them', async () => {
  await save(anchor);
  await save({ DealId: 8, Name: 'Done', Status: 'CLOSED' });
  expect(await show([boat])).toEqual(['Anchor', 'Boat']);
  // A listed key isn't added again, and the server's order stays, although Anchor would be placed
  // before Boat.
  expect(await show([boat, anchor])).toEqual(['Boat', 'Anchor']);
  // With more pages and no cache time, the function returns before it looks for created records.
  expect(await show([boat], { hasMore: true })).toEqual(['Boat']);
  // 61,000 ms is past the `indexLag` of 60,000, so the server's answer counts as complete. Only
  // the date is faked, so real timers keep running for the asynchronous work.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 });
  expect(await show([boat])).toEqual(['Boat']);
});

it('adds records that were saved after a cached answer, however old the answer is', async () => {
  const cachedAt = Date.now();
  await save(anchor);
  vi.useFakeTimers({ toFake: ['Date'], now: cachedAt + 3_600_000 });
  // The age is measured at the time of the answer, not now: `cachedAt` minus the save time is zero
  // or less, which is below the limit even an hour later.
  expect(await show([boat], { cachedAt })).toEqual(['Anchor', 'Boat']);
  expect(await show([boat], { cachedAt: Date.now() })).toEqual(['Boat']);
  // Only the server knows the record's position, and whether a saved search finds it.
  const showUncertain = () =>
    Promise.all([show([boat], { cachedAt, hasMore: true }), show([boat], { cachedAt }, false)]);
  const listedSeparately = [['Boat'], ['Anchor']];
  expect(await showUncertain()).toEqual([listedSeparately, listedSeparately]);
  phone.network.goOffline();
  // The app has been restarted in the meantime.
  Runtime.current.end();
  // The same phone is started again, so Anchor must come from its storage and not from memory.
  manager = await startSample(phone);
  expect(await showUncertain()).toEqual([
    ['Anchor', 'Boat'],
    ['Anchor', 'Boat'],
  ]);
});

it('puts new and changed records in their places, and leaves the others in the order of the server', async () => {
  const cachedAt = Date.now();
  await save(anchor);
  const names = ['Cleat', 'BOOM', 'boat', 'Deck', 'Buoy', 'Deck'];
  // Amount equals the index, so sorting by it gives the order that the answer already has. The
  // keys 0 to 5 differ from Anchor's 7, which would otherwise count as listed.
  const rows = names.map((Name, DealId) => new Row(listShape, { DealId, Name, Amount: DealId }));
  // The last two have changed since the answer was cached.
  rows.forEach((row, index) => {
    // Only rows cached later than the answer are moved, so equal times leave the first four in
    // place and one millisecond more is enough for the others.
    row.setLastCached(new Date(index < 4 ? cachedAt : cachedAt + 1));
  });
  const sortBy = async (attribute: string, direction: string) => {
    const page = Object.assign(new CollectionOfRows(), { rows, cachedAt, sort: [{ attribute, direction }] });
    await addNewRecords(manager, page, {
      objectType: 'deals',
      shape: listShape,
      query: listShape.queries.get('default'),
    });
    return page.rows.map((row) => row.get('Name')).join();
  };
  // Buoy moves before Cleat, while Cleat, BOOM, boat and Deck keep their order, though it isn't
  // alphabetical.
  expect(await sortBy('Name', 'ascending')).toBe('Anchor,Buoy,Cleat,BOOM,boat,Deck,Deck');
  // Like the server's search, lists records without a value last.
  expect(await sortBy('Amount', 'ascending')).toBe(`${names.join()},Anchor`);
  expect(await sortBy('Unknown', 'ascending')).toBe(`Anchor,${names.join()}`);
});

it('offline, lists follow records that have moved since the answer was cached', async () => {
  const won = { ...boat, Status: 'CLOSED' };
  const cachedAt = Date.now() - 1;
  // The phone is still online: removing rows that no longer match needs only a cached answer,
  // while adding moved ones also requires being offline.
  expect(await show([won, anchor], { cachedAt })).toEqual(['Anchor']);
  // The server's current answer is right.
  expect(await show([won, anchor])).toEqual(['Boat', 'Anchor']);
  // The limit is inclusive: of the amounts 11 and 10, only 10 remains.
  const isSmall = new Query({ id: 'small', type: 'qbe', params: [{ id: 'Amount', operator: 'lte', value: 10 }] });
  const rows = [11, 10].map((Amount) => new Row(listShape, { ...anchor, Amount }));
  const small = Object.assign(new CollectionOfRows(), { rows, cachedAt });
  await addNewRecords(manager, small, { objectType: 'deals', shape: listShape, query: isSmall });
  expect(small.rows.map((row) => row.get('Amount'))).toEqual([10]);
  const buoy = { objectType: 'deals', primaryKey: '8', payload: { DealId: 8, Name: 'Buoy', Status: 'OPEN' } };
  // Stored directly instead of through `save`, so Buoy isn't a created record and can only be
  // found by the search for records stored after the answer.
  await manager.addObject(Object.assign(new ObjectDescrip(), buoy), false, shape.typeDefinition);
  phone.network.goOffline();
  // Records are added only if the device can evaluate every condition, which holds for this single
  // equality.
  const query = new Query({ id: 'open', type: 'qbe', params: [{ id: 'Status', value: 'OPEN' }] });
  const showAt = async (time: number) => {
    const page = Object.assign(new CollectionOfRows(), { rows: [new Row(listShape, anchor)], cachedAt: time });
    await addNewRecords(manager, page, { objectType: 'deals', shape: listShape, query });
    return page.rows.map((row) => row.get('Name'));
  };
  // The first answer is older than the stored Buoy and gets it. The second is dated after it, so
  // Buoy's absence is taken as correct.
  expect([await showAt(cachedAt), await showAt(Date.now() + 1)]).toEqual([['Buoy', 'Anchor'], ['Anchor']]);
});

it('lists new records with later edits, and without those that were deleted or no longer match', async () => {
  const cachedAt = Date.now();
  const buoy = { DealId: 8, Name: 'Buoy', Status: 'OPEN' };
  const cleat = { DealId: 9, Name: 'Cleat', Status: 'OPEN' };
  for (const deal of [anchor, buoy, cleat]) await save(deal);
  const writer = new SampleWriter(manager, shape);
  // These writes stay in the queue. The stored records still match the list, so the result depends
  // on applying the queue and testing them again.
  await writer.edit(anchor, { Name: 'New anchor' });
  await writer.edit(buoy, { Status: 'CLOSED' });
  await writer.remove(cleat.DealId);
  expect(await show([boat], { cachedAt, hasMore: true })).toEqual([['Boat'], ['New anchor']]);
});
