/*
 * Checks how queued writes change what the user sees: the rows of a list, the marks and snapshots
 * of a single row, and the rows and states of the queue itself. Before each test, a new sample
 * database receives three deals, and `manager`, `writer` and `processor` are set for it. Tests
 * then queue writes through `writer` or directly through `manager`, and read the result from
 * `processor`. Lists of deals go through `show`, which plays the part of a server's answer and
 * runs the two steps of the overlay in their required order.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { Constants } from '../../constants/index.ts';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleLibrary, sampleShape } from '../../model/library.testing.ts';
import type { Query } from '../../model/query.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { createFaultMarker } from '../../util/faultMarker.ts';
import { nameItemKey } from '../../util/keys.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { PendingTransactionProcessor } from './pendingTransactionProcessor.ts';
import { SampleWriter } from './writes.testing.ts';

const shape = sampleShape();
/**
 * Rows in `show` have this shape, while `writer` queues its writes with `shape`. The list tests
 * therefore also cover writes made with another shape than the one of the list.
 */
const listShape = sampleShape('DealMaster');
const type = shape.typeDefinition;

const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };
const crane = { DealId: 2, Name: 'Crane', Status: 'OPEN' };
/**
 * The only one of the three that isn't open, so the `default` query lists it only after an edit of
 * its status.
 */
const dock = { DealId: 3, Name: 'Dock', Status: 'NEW' };

let manager: PersistenceManager;
let writer: SampleWriter;
let processor: PendingTransactionProcessor;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
  // Without this setting, the processor does nothing and answers "offline not enabled", as the
  // last test shows.
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  processor = PendingTransactionProcessor.getInstance();
  writer = new SampleWriter(manager, shape);
  for (const values of [boat, crane, dock]) await store(values);
});

afterEach(() => {
  Runtime.current.end();
});

async function store(payload: RecordValues): Promise<void> {
  // The payload is copied because the tests share constants such as `boat` and compare results
  // with them.
  const record = { objectType: 'deals', primaryKey: String(payload.DealId), payload: { ...payload } };
  await manager.addObject(Object.assign(new ObjectDescrip(), record), false, type);
}

/** Returns the rows of a server's answer after applying the pending writes. */
async function show(answer: readonly RecordValues[], query?: Query, values?: QueryValues, offset = 0) {
  const page = new CollectionOfRows();
  page.setOffset(offset);
  // The page's own sort order takes precedence over that of the list. It decides where a row goes
  // whose name a pending write has changed.
  page.setSort([{ attribute: 'Name' }]);
  page.setRows(answer.map((each) => new Row(listShape, { ...each })));
  // This must come first: `addLocalCreatesForResource` compares current values with snapshots, so
  // the rows must already include their pending changes. Both calls report failures as text
  // instead of throwing, hence the checks of their answers.
  expect(await processor.addPTQTransactionsToRows(page)).toBe('successfully applied transactions');
  const done = await processor.addLocalCreatesForResource(page, 'deals', listShape, query, values);
  expect(done).toBe('successfully added creates');
  return page.getRows();
}

const namesOf = (rows: readonly Row[]) => rows.map((row) => row.get('Name'));

describe('a list', () => {
  const open = listShape.queries.get('default');

  it('starts with new records, latest first, and lacks records that were deleted or no longer match', async () => {
    await writer.create({ Name: 'Anchor' });
    await writer.create({ Name: 'Done', Status: 'CLOSED' });
    const key = await writer.create({ Name: 'Buoy' });
    // An edit of a new record doesn't change its place among the new ones, which depends on its
    // first write in the queue. "Big buoy" comes before "Anchor" because it was created later.
    await writer.edit({ DealId: key }, { Name: 'Big buoy' });
    await writer.edit(boat, { Status: 'CLOSED' });
    await writer.remove(crane.DealId);
    // Has no status, yet stays in the list with the `open` query: without a pending write, the
    // server's decision to list a record stands.
    const plain = { DealId: 4, Name: 'Engine' };
    expect(namesOf(await show([boat, crane, plain], open))).toEqual(['Big buoy', 'Anchor', 'Engine']);
    // Without a query, a status can't exclude a record, so "Done" and "Boat" are listed although
    // both are closed. The deleted crane is missing in either case.
    expect(namesOf(await show([boat, crane, plain]))).toEqual(['Big buoy', 'Done', 'Anchor', 'Boat', 'Engine']);
    // New records belong on the first page, so a page that starts at 50 gets none of them. It
    // still loses the boat, which no longer matches.
    expect(namesOf(await show([boat, plain], open, {}, 50))).toEqual(['Engine']);
  });

  it('has the same order if a local query has already found the new records', async () => {
    const anchor = await writer.create({ Name: 'Anchor' });
    const buoy = await writer.create({ Name: 'Buoy' });
    // The new records have just their keys here and get their names from the pending writes. They
    // must still move from between the others to the top: Buoy, Anchor, Boat, Crane.
    const found = [boat, { DealId: anchor }, crane, { DealId: buoy }];
    expect(namesOf(await show(found, open))).toEqual(namesOf(await show([boat, crane], open)));
  });

  it('includes records that match after an edit, leaves others on their page, and sorts them by their new values', async () => {
    await writer.edit(dock, { Status: 'OPEN' });
    await writer.edit(crane, { Name: 'Tall crane' });
    // The dock isn't added, because without a query nothing tells that its edit has moved it into
    // this list. The crane is already on the page and moves behind "Engine" by its new name.
    expect(namesOf(await show([boat, crane, { DealId: 4, Name: 'Engine' }]))).toEqual(['Boat', 'Engine', 'Tall crane']);
    // The dock goes to the top since it matches only after its edit. The crane was open before its
    // edit too, so it is left to the page on which the server lists it.
    expect(namesOf(await show([boat], open))).toEqual(['Dock', 'Boat']);
    expect(namesOf(await show([boat], open, { Name: 'dock' }))).toEqual(['Dock', 'Boat']);
    expect(namesOf(await show([boat], open, { Name: 'ship' }))).toEqual(['Boat']);
    // Now the crane is the one that its edit has moved into the list: "Crane" doesn't match
    // "tall", but "Tall crane" does. The boat has no pending write, so it stays without being
    // tested.
    expect(namesOf(await show([boat], open, { Name: 'tall' }))).toEqual(['Tall crane', 'Boat']);
  });

  it("doesn't repeat a new record whose answer is missing, even if the server lists it without its conflict ID", async () => {
    const key = await writer.create({ Name: 'Anchor', Status: 'OPEN', Amount: 5 });
    // Lacks the amount that was sent. Only attributes that the row has are compared, so it still
    // counts as a copy.
    const copy = { DealId: 7, Name: 'Anchor', Status: 'OPEN' };
    const list = async () =>
      (await show([copy, { ...copy, DealId: 8, Status: 'NEW' }])).map((row) => row.get('DealId'));
    // As long as the creation can't have reached the server, a record with the same values is a
    // different one and stays.
    expect(await list()).toEqual([key, 7, 8]);
    const entries = await manager.getPendingTransactionQ();
    await manager.keepUnsent(entries, {
      transactionStatus: 'pending',
      tryCount: 1,
      delivery: 'possibly received',
      exception: '',
    });
    // Record 7 is now taken for the server's copy and hidden behind the local row. Record 8 has
    // the same name but another status, so it remains.
    expect(await list()).toEqual([key, 8]);
  });

  it('keeps a record if the answer lacks the attribute that the query checks', async () => {
    await writer.edit(boat, { Amount: 5 });
    // The row has no status to compare with "OPEN". A missing value must not count as a mismatch,
    // or an unrelated edit would remove the boat.
    expect(namesOf(await show([{ DealId: 1, Name: 'Boat' }], open, { Status: 'OPEN' }))).toEqual(['Boat']);
  });
});

it('lists a suggestion until the user answers it', async () => {
  const [deals] = sampleLibrary.types;
  if (!deals?.type) throw new Error('The sample has no type');
  const resourceName = 'salesSuggestions';
  // Replaces the database from `beforeEach` with one whose type is that of the deals under another
  // resource name. `manager` and `processor` are therefore assigned again.
  manager = await startSample(new SimulatedPhone(), {
    resources: { [resourceName]: sampleLibrary.resources.deals ?? { attributes: [] } },
    types: [{ type: { ...deals.type, resourceName } }],
  });
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  const suggestion = (await MetadataProvider.getInstance()).findShape(resourceName, 'list');
  if (!suggestion) throw new Error('Suggestions have no list');
  const answers = new SampleWriter(manager, suggestion);
  const page = new CollectionOfRows();
  for (const [DealId, code] of [
    [1, 'VIEWED'],
    [2, 'ACCEPTED'],
    [3, undefined],
  ] as const) {
    const values = { DealId, RecipientResponseCode: 'NEW' };
    const record = { objectType: resourceName, primaryKey: String(DealId), payload: { ...values } };
    await manager.addObject(Object.assign(new ObjectDescrip(), record), false, suggestion.typeDefinition);
    // All three start as "NEW", and the third gets no write. Only "ACCEPTED" is an answer, so
    // viewing a suggestion keeps it in the list.
    if (code) await answers.edit(values, { RecipientResponseCode: code });
    page.addRow(new Row(suggestion, values));
  }
  processor = PendingTransactionProcessor.getInstance();
  await processor.addPTQTransactionsToRows(page);
  await processor.addLocalCreatesForResource(page, resourceName, suggestion);
  expect(page.getRows().map((row) => row.getPrimaryKeyValue())).toEqual([1, 3]);
});

describe('a row', () => {
  it('shows only calls and favorite marks of its own record, including those made under its local key', async () => {
    const key = await writer.create({ Name: 'Anchor' });
    await writer.add('m', 1, { method: 'submit', parameters: [] });
    // The mark is queued under the local key, as the server hasn't given the record one yet.
    await writer.add('f', key, { objectId: key, favoriteValue: true });
    const [anchor, first, second] = await show([boat, crane]);
    expect([first?.outstandingCustomMethod, second?.outstandingCustomMethod]).toEqual([true, false]);
    expect([anchor?.isFavorite(), first?.isFavorite()]).toEqual([true, false]);
    expect((await manager.getUserMarkedFavorites(['deals'])).map(({ primaryKey }) => primaryKey)).toEqual([key]);
  });

  it("doesn't count another user's text as seen while the user's own edit of a new note hides it", async () => {
    const change = {
      type: 'updated',
      primaryKey: 'local_9_key',
      changes: { Text: { change: 'updated', value: 'Mine' } },
    };
    const entry = Object.assign(new PendingTransactionQDescrip(), {
      type: 'u',
      objectType: 'deals',
      primaryKey: '1',
      modifiedPayload: { Note: { type: 'child', children: [change] } },
      base: [{ Note: { items: [{ NoteId: 'local_9_key', Text: 'Call' }] } }],
    });
    await manager.addToPendingTransactionQExclusiveLy(entry);
    // Links the two keys. Without this, the edit couldn't be matched with note 5 of the answer.
    await manager.addToLocalKeyMap(nameItemKey(1, 'local_9_key'), '5');
    const [row] = await show([{ ...boat, Note: { items: [{ NoteId: 5, Text: 'Theirs' }] } }]);
    const textsOf = (values?: RecordValues) => Object(values?.Note).items.map(({ Text }: RecordValues) => Text);
    // Current values come first, then the snapshots from oldest to latest. "Theirs" appears in
    // none of them: the oldest keeps "Call", the text on which the user based the edit.
    expect([row?.currentValues, ...(row?.snapshots ?? [])].map(textsOf)).toEqual([['Mine'], ['Call'], ['Mine']]);
  });

  it('is not changed by a write of another type with the same key', async () => {
    // The change has no value, so if writes were matched by key alone, the boat would lose its
    // name.
    const other = { type: 'u', objectType: 'leads', primaryKey: '1', modifiedPayload: { Name: { change: 'updated' } } };
    await manager.addToPendingTransactionQExclusiveLy(Object.assign(new PendingTransactionQDescrip(), other));
    expect(namesOf(await show([boat]))).toEqual(['Boat']);
  });
});

describe('the pending writes', () => {
  it('have rows with all pending changes of their records', async () => {
    // The stored record has a marker in place of its notes, which are stored separately. The row
    // must contain the real note, as checked below.
    await store({ ...boat, Note: createFaultMarker() });
    await manager.storeChildObjects(1, [{ NoteId: 5, Text: 'Call' }], 'deals.Note', 'NoteId', '1');
    await writer.edit(boat, { Name: 'Ship' });
    await writer.edit(boat, { Name: 'Yacht', Amount: 3 });
    await writer.remove(crane.DealId);
    const key = await writer.create({ Name: 'Anchor' });
    // Refers to the new anchor by its local key, so the anchor's creation has a dependent write
    // and must be sent first.
    await writer.create({ Name: 'Chain', Country: key });
    // No record has this key, so the write stays in the result but has no row.
    await writer.add('m', 99, { method: 'submit' });

    const entries = await processor.getPTQEntriesWithRows();
    expect(entries.map(({ row }) => row?.get('Name'))).toEqual([
      'Yacht',
      'Yacht',
      'Crane',
      'Anchor',
      'Chain',
      undefined,
    ]);
    expect(entries[0]?.row).toBe(entries[1]?.row);
    expect(entries[0]?.row?.getChildRow('Note', 0)).toEqual({ NoteId: 5, Text: 'Call' });
    // Changes are relative to the stored boat, so the intermediate name "Ship" doesn't appear. The
    // amount counts as created because the boat had none.
    expect(entries[0]?.row?.getChanges()).toEqual({
      Name: { change: 'updated', value: 'Yacht' },
      Amount: { change: 'created', value: 3 },
    });
    expect(entries.map((entry) => entry.row?.isNewRow())).toEqual([false, false, false, true, true, undefined]);
    expect(entries.map((entry) => entry.hasDependentTransactions())).toEqual([false, false, false, true, false, false]);
  });

  it("have their records' stored values after the company has removed the type", async () => {
    await writer.edit(boat, { Status: 'CLOSED' });
    setLoadedDefinition({ applicationId: 'sample', applicationVersion: '2', typeLib: { resources: {}, types: [] } });
    const entries = await processor.getPTQEntriesWithRows();
    // The stored values come without pending changes: the status is still "OPEN", although the
    // queued edit closes the deal.
    expect(entries.map(({ row, valuesWithoutType }) => [row, valuesWithoutType])).toEqual([[null, boat]]);
  });

  it('give each record its most important state', async () => {
    const { OFFLINE_TRANSACTION_STATE_IN_PROGRESS: sent, OFFLINE_TRANSACTION_STATE_IGNORE_WRITE: ignored } = Constants;
    const entry = (primaryKey: string, transactionStatus: string) =>
      Object.assign(new PendingTransactionQDescrip(), { objectType: 'deals', primaryKey, transactionStatus });
    const written = {
      a: ['failed', 'pending'],
      b: ['pending', sent, 'pending'],
      c: ['failed', 'conflict', 'failed'],
      d: [ignored],
    };
    const entries = Object.entries(written).flatMap(([key, states]) => states.map((state) => entry(key, state)));
    const lastProcessed = new Date(2026, 11, 24);
    processor.lastSyncProcessed = lastProcessed;
    expect(processor._calculateObjectStates(entries)).toEqual({
      deals: { a: 'failed', b: sent, c: 'conflict' },
      queueStatus: { lastProcessed },
    });
  });
});

it('returns a description of failures instead of rejecting', async () => {
  const page = new CollectionOfRows();
  // A function, so that the calls run anew under each condition. `Promise.all` would reject if one
  // of them did, which would fail the test.
  const answers = () =>
    Promise.all([
      processor.addPTQTransactionsToRows(page),
      processor.addLocalCreatesForResource(page, 'deals', shape),
      processor.getPTQEntriesWithRows(),
    ]);
  WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
  expect(await answers()).toEqual(['offline not enabled', 'offline not enabled', []]);
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  await manager.dropAllTables();
  // For the queue, a failure looks the same as having no entries, while the other two calls name
  // the step that failed.
  expect(await answers()).toEqual(['failed to addPTQTransactionsToRows', 'failed to addLocalCreatesForResource', []]);
});
