/*
 * Runs the write and page actions through the app's store and checks what is left in the state, in
 * the rows and in the queue of waiting writes. Each test starts offline with stored reads and
 * writes switched on, so a save counts as done once it is queued. Scripts are replaced through the
 * runtime of `useCore`, and server calls by spies where a test needs a certain answer. The outcome
 * of a write is read from the state under the same screen key that was passed to the action.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DataManager } from '../../data/manager/dataManager.ts';
import { registerData } from '../../data/register.ts';
import { reportScriptFailure, runScripts, type ScriptEvent } from '../../data/scripts.ts';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { ScriptError, VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { State } from '../../state/rootReducer.ts';
import { store } from '../../state/store.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { fetchHomePageCardDataSuccess } from '../lists/fetchHomePageCard.ts';
import { fetchObjectsSuccess } from '../lists/listActions.ts';
import { onPageEvent } from '../pageEvents.ts';
import { fetchDetailSuccess } from '../records/detailActions.ts';
import { fetchRelatedObjectsSuccess } from '../records/relatedActions.ts';
import { searchObjectsSuccess } from '../search/searchActions.ts';
import { addNewChildRow, commitChildRow } from './childRows.ts';
import { type CommitRequest, commitRow } from './commitRow.ts';
import { commitRows } from './commitRows.ts';
import { invokeCustomMethod } from './invokeCustomMethod.ts';
import { toggleFavorite } from './toggleFavorite.ts';

const key = 'screen';
const deals = { objectName: 'deals' };

const core = useCore();

beforeEach(() => {
  registerData(core.runtime);
  setLoadedDefinition(sampleDefinition('1'));
  const session = WebStoreFactory.getSessionStore();
  // With both switches on and no network, a saved record ends up in the queue on the device, where
  // `waitingWrites` can count it. The favorite test at the end turns off the first switch and goes
  // online to get the server's answer instead.
  session.set('offline_readEnabled', true);
  session.set('offline_writeEnabled', true);
  core.phone.network.goOffline();
});

afterEach(async () => {
  // Passes at once if the state has no transactions, because `undefined` counts as not loading. If
  // loading doesn't end within the timeout of `waitUntil`, the test that started it fails.
  await vi.waitUntil(() => !store.getState().ptq.transactions?.isLoading);
});

const newDeal = () => new Row(sampleShape(), { Name: 'Boat' }, true);
/**
 * Undefined until an action has stored something under the screen key, which the test with an
 * empty list of records relies on.
 */
const outcome = () => store.getState().row[key];
const waitingWrites = async () => (await PersistenceManager.getInstance()).getPendingTransactionQ();

/** Replaces the company's script for one event. */
const scriptOn = (event: string, script: (moment: ScriptEvent) => void) =>
  core.runtime.provide(runScripts, async (moment) => {
    // The script is called inside an async function, so an error that it throws becomes a
    // rejection of `runScripts`. That is what `runBeforeSave` and `runAfterSave` catch.
    if (moment.event === event) script(moment);
    // `runAfterSave` passes this row on as the saved record, so events without a script must
    // return it too.
    return moment.row;
  });

/**
 * `runBeforeSave` rethrows only a `ScriptError`. It logs other errors and lets the save go on.
 */
const noBudget = new ScriptError(VKCoreErrorCode.INVALID_REQUEST, 'No budget');

// Before a save, the class of the error decides: the `ScriptError` leaves the queue empty, and the
// plain error still gives one entry. After a save, even a `ScriptError` can't undo the record, so
// its reason is reported instead.
test.for<[event: string, error: Error, isSaved: boolean, reasons: readonly string[]]>([
  ['beforeSave', noBudget, false, []],
  ['beforeSave', new Error('x is undefined'), true, []],
  ['afterSave', noBudget, true, ['No budget']],
])('if the "%s" script throws "%s", the record is saved: %s', async ([event, error, isSaved, reasons]) => {
  const onFailure = vi.fn();
  core.runtime.provide(reportScriptFailure, onFailure);
  scriptOn(event, () => {
    throw error;
  });
  const row = newDeal();
  const save = store.dispatch(commitRow(key, deals, row));
  // `toBe` demands the identical row. `saveCopies` sends a copy, and has to map it back to the row
  // that the caller holds.
  if (isSaved) await expect(save).resolves.toBe(row);
  else await expect(save).rejects.toBe(error);
  expect(await waitingWrites()).toHaveLength(isSaved ? 1 : 0);
  expect(outcome()).toMatchObject({ isLoading: false, success: isSaved, error: isSaved ? undefined : error.message });
  // Each call is a list of arguments, so the reason "No budget" is expected as [["No budget"]]. An
  // empty list of reasons means that nothing was reported.
  expect(onFailure.mock.calls).toEqual(reasons.map((reason) => [reason]));
});

test('tapping "Save" twice creates the record and runs the scripts after the save only once', async () => {
  const afterSave = vi.fn();
  scriptOn('afterSave', afterSave);
  const row = newDeal();
  // Both saves start before either is awaited. Awaiting the first one here would no longer test
  // two saves that overlap.
  const saves = [0, 1].map(() => store.dispatch(commitRow(key, deals, row)));
  expect(await Promise.all(saves)).toEqual([row, row]);
  expect(await waitingWrites()).toHaveLength(1);
  expect(afterSave).toHaveBeenCalledOnce();
});

/**
 * The page must be a real `CollectionOfRows`, because `changeShownRows` calls its `clone` and
 * `setRows`.
 */
const pageWith = (...rows: Row[]) => Object.assign(new CollectionOfRows(), { rows });
const related = { ...deals, isRelated: true };
const numberedRequest = { ...deals, id: 7, elastic: { searchText: 'boat' } };

// Each case has a request, an action that puts a page into the state, and a function that finds it
// there again. The second case asks for related records, but the state has none, so
// `changeShownRows` falls back to the type "list". Related records of a detail screen are stored
// under "screen-deals", and home page cards under the object name instead of the screen key.
test.for<[CommitRequest, show: (page: CollectionOfRows) => object, (state: State) => CollectionOfRows | undefined]>([
  [
    { ...deals, type: 'list' },
    (page) => fetchObjectsSuccess(key, page, numberedRequest),
    ({ list }) => list[key]?.data,
  ],
  [
    { ...related, type: 'list' },
    (page) => fetchObjectsSuccess(key, page, numberedRequest),
    ({ list }) => list[key]?.data,
  ],
  [{ ...deals, type: 'detail' }, (page) => fetchDetailSuccess(key, page), ({ detail }) => detail[key]?.data],
  [
    { ...related, type: 'detail' },
    (page) => fetchRelatedObjectsSuccess(key, `${key}-deals`, page),
    ({ detail }) => detail[key]?.related?.[`${key}-deals`]?.data,
  ],
  [
    { ...deals, type: 'home' },
    (page) => fetchHomePageCardDataSuccess('deals', page),
    ({ home }) => home.deals?.data?.rows,
  ],
  [{ ...deals, type: 'recents' }, (page) => searchObjectsSuccess(key, page), ({ search }) => search[key]?.data],
])(
  'a saved record is updated, or removed, in the place where the screen shows it: %o',
  async ([request, show, find]) => {
    const [row, other] = [newDeal(), newDeal()];
    store.dispatch(show(pageWith(other, row)) as Parameters<typeof store.dispatch>[0]);
    const before = find(store.getState());
    await store.dispatch(commitRow(key, { ...request, autoRefresh: true }, row));
    const after = find(store.getState());
    // The page must be a new object although its rows are the same, because rows are changed in
    // place and a changed page is the only sign of an update.
    expect([after === before, after?.getRows()]).toEqual([false, [other, row]]);
    // The row has been saved already and has no changes left, but it must still disappear from the
    // page.
    await store.dispatch(commitRow(key, { ...request, autoRefresh: true, removeRow: true }, row));
    expect(find(store.getState())?.getRows()).toEqual([other]);
    const { id, searchText } = store.getState().list[key] ?? {};
    // `showRows` dispatches a list without a request number, and takes the search text from the
    // state. Both must survive two updates. The other cases never fill the list, so they also need
    // a state that starts without the lists of earlier cases.
    expect([id, searchText]).toEqual(request.type === 'list' ? [7, 'boat'] : [undefined, undefined]);
  },
);

test('a write updates a list that has received a new answer in the meantime, without undoing that answer', async () => {
  const deal = (DealId: number) => new Row(sampleShape(), { DealId, Name: 'Boat' });
  const listed = () => store.getState().list[key]?.data?.rows.map((row) => [row.get('Name'), row.isFavorite()]);
  const answerAfter = (write: (row: Row, shown: CollectionOfRows) => void) => {
    const [row, shown] = [deal(1), pageWith()];
    shown.addRow(row);
    store.dispatch(fetchObjectsSuccess(key, shown));
    write(row, shown);
    // Dispatched in the same turn in which the write began, so the write finds this page when it
    // finishes. Its first row is a different object with the same key as the written one.
    store.dispatch(fetchObjectsSuccess(key, pageWith(deal(1), deal(2))));
  };
  answerAfter((row) => {
    row.put('Name', 'Ship');
    void store.dispatch(commitRow(key, { ...deals, type: 'list', autoRefresh: true }, row));
  });
  await expect.poll(listed).toEqual([
    ['Ship', false],
    ['Boat', false],
  ]);
  // Passing the page that the list shows makes `toggleFavorite` look up the list again after the
  // change, and set the mark on the new page's row with the same key.
  answerAfter((row, shown) => void store.dispatch(toggleFavorite(key, deals, row, shown)));
  // The name is "Boat" again because the second call of `answerAfter` has loaded fresh rows.
  await expect.poll(listed).toEqual([
    ['Boat', true],
    ['Boat', false],
  ]);
  // One entry is for the new name and one for the mark. Polling is needed because neither action
  // was awaited.
  await expect.poll(waitingWrites).toHaveLength(2);
});

test('the previous screen shows the saved values, without edits made since', async () => {
  const deal = () => new Row(sampleShape(), { DealId: 1, Name: 'Boat' });
  const shown = () => store.getState().detail.page?.data?.rows.map((row) => row.get('Name'));
  store.dispatch(fetchDetailSuccess('page', pageWith(deal())));
  const edited = deal();
  edited.put('Name', 'Ship');
  // Taken before the spy replaces it, because the mock would otherwise call itself. It's called
  // without an instance below, so it must not depend on `this`.
  const { commitRow: send } = DataManager.prototype;
  vi.spyOn(DataManager.prototype, 'commitRow').mockImplementationOnce((...save) => {
    // By now `saveCopies` has made its copy with "Ship". The edit reaches only the original row,
    // where `merge` keeps it because it differs from the value that was sent.
    edited.put('Name', 'Ship of the line');
    return send(...save);
  });
  await store.dispatch(commitRow(key, deals, edited));
  expect(shown()).toEqual(['Ship']);
  // The other screen must take over "Ship" as a saved value, not as an edit that would be saved
  // again from there.
  expect(store.getState().detail.page?.data?.rows[0]?.getChanges()).toEqual({});
});

test('several records are saved together', async () => {
  expect(await store.dispatch(commitRows(key, deals, []))).toEqual([]);
  expect(outcome()).toBeUndefined();
  const rows = [newDeal(), newDeal()];
  await store.dispatch(commitRows(key, deals, rows));
  expect([outcome()?.data, (await waitingWrites()).length]).toEqual([rows[1], 2]);
});

test('a child item is saved together with its record', async () => {
  const row = new Row(sampleShape(), { DealId: 1, Name: 'Boat' });
  scriptOn('onCreate', ({ child }) => {
    // The script finds the new item by the index in the event. Without an index, -1 is meant to
    // find no item, and the assignment then goes to an object that is thrown away.
    Object.assign(row.getChildRow('Note', child?.index ?? -1) ?? {}, { Rank: 1 });
  });
  await store.dispatch(addNewChildRow(key, { ...deals, row }, 'Note'));
  const childIndex = outcome()?.childIndex ?? -1;
  expect([outcome()?.data, row.getChildRow('Note', childIndex)]).toEqual([row, expect.objectContaining({ Rank: 1 })]);

  await store.dispatch(commitChildRow(key, { ...deals, childName: 'Note', childIndex }, row));
  expect(outcome()).toMatchObject({ isLoading: false, success: true, data: row });
  // Committing the item only reports success. The change stays in the parent row under "Note",
  // with nothing queued or requested, until the record itself is saved.
  expect([Object.keys(row.getChanges()), await waitingWrites(), core.phone.requestedNames]).toEqual([['Note'], [], []]);

  scriptOn('onCreate', () => {
    throw new Error('No notes today');
  });
  await store.dispatch(addNewChildRow(key, { ...deals, row }, 'Note'));
  // The count is still 1, the item from the first call, so an item whose script fails isn't kept.
  expect([outcome()?.error, row.getChildRowCount('Note')]).toEqual(['No notes today', 1]);
});

test('page scripts get the record, or the child item, that the page shows', async () => {
  const events: unknown[] = [];
  scriptOn('onLoad', ({ resource, child }) => events.push([resource, child]));
  const row = newDeal();
  await store.dispatch(onPageEvent(key, 'onLoad', { ...deals, row }));
  await store.dispatch(
    onPageEvent(key, 'onLoad', { objectName: 'deals.Note', row, childIndex: 2, childName: 'Visit' }),
  );
  await store.dispatch(onPageEvent(key, 'onLoad', { row, childName: 'Visit' }));
  // In the second event, the name after the dot in "deals.Note" wins over the `childName` "Visit".
  // The third has a `childName` but no index, so the script gets no child.
  expect(events).toEqual([
    ['deals', undefined],
    ['deals', { name: 'Note', index: 2 }],
    ['', undefined],
  ]);
  scriptOn('onLoad', () => {
    throw new Error('x is undefined');
  });
  await store.dispatch(onPageEvent(key, 'onLoad', { ...deals, row }));
  const shown = store.getState().scripts.pageEvents?.[key];
  expect(shown).toMatchObject({ isProcessing: false, success: false, error: 'x is undefined' });
});

test('a server method reports its name and result', async () => {
  const row = new Row(sampleShape(), { DealId: 1, Name: 'Boat' });
  const invoke = vi.spyOn(DataManager.prototype, 'invokeCustomMethod').mockResolvedValueOnce(true);
  const call = () =>
    store.dispatch(invokeCustomMethod(key, { ...deals, method: 'approve', params: [{ dealId: 1 }] }, row));
  await call();
  expect(outcome()).toMatchObject({ success: true, methodName: 'approve', data: row, row });
  invoke.mockRejectedValueOnce(new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'There is no network'));
  // Awaited without a catch: the action must resolve even if the method fails, and report the
  // failure only in the state.
  await call();
  invoke.mockRestore();
  const failure = { error: '', errorCode: VKCoreErrorCode.NETWORK_UNAVAILABLE };
  expect(outcome()).toMatchObject({ success: false, methodName: 'approve', ...failure });
});

test.for([
  [204, { success: true }, true],
  [403, { success: false, error: expect.any(String) }, false],
] as const)(
  'without stored records, the server decides whether a record becomes a favorite: status %i',
  async ([status, shown, isFavorite]) => {
    WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
    core.phone.network.goOnline();
    core.phone.answers['1'] = { status };
    const row = new Row(sampleShape(), { DealId: 1, Name: 'Boat' });
    await store.dispatch(toggleFavorite(key, deals, row));
    const entry = () => store.getState().row.favorite_deals_1;
    // `toggleFavorite` resolves as soon as the change has begun. With stored reads off, it reports
    // no success before the server has answered, so the end of loading means that the answer was
    // handled. For status 403, `toggleFavoriteRemote` first sets the mark back from true to false
    // and then shows the error, so the row can be checked right away.
    await vi.waitUntil(() => entry()?.isLoading === false);
    expect([row.isFavorite(), entry()]).toEqual([isFavorite, expect.objectContaining(shown)]);
  },
);
