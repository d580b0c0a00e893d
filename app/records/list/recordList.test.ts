/*
 * Drives a `RecordList` through the real store and checks the cards, statuses and page requests
 * that result. The source from `sourceFor` never fetches: it notes each request in `requests` and
 * marks the store entry as loading, so a test plays the device and the server itself by
 * dispatching their answers. The lists and answers here use the same state id, which makes the
 * order of these dispatches part of each scenario. The clock is mostly fake, so delayed drawing
 * happens when a test advances it. Tests that need other options end the prepared list and assign
 * a new one to `list`, which `afterEach` then ends.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, offline, services, state, webstore } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { refetchAfterSignIn } from '../../shell/followNetwork.ts';
import { keyOf } from '../../templates/templateItem.ts';
import { forgetDeleted, rememberDeleted } from '../saving/deletedRecords.ts';
import { RecordList } from './recordList.ts';
import { RecordSelection } from './recordSelection.ts';
import { childSource, joinSources, listSource } from './rowSource.ts';

const { store } = state;
const [key, objectName] = ['list-1', 'accounts'];
/**
 * The field that `getNames` reads from the cards. Some tests spread it to change the field name or
 * display type.
 */
const primaryItem = {
  name: 'OrganizationName',
  rawDisplayType: 'text',
  showLabel: false,
  hidden: false,
  readonly: true,
};

const app = useOfflineApp();
let list: RecordList;
/**
 * Requests in the order in which the list made them: "first" for a fetch from the beginning,
 * "next" for a further page.
 */
let requests: string[];

beforeEach(async () => {
  // A previous test may have left the phone offline, and `deviceAnswers` chooses its stage by the
  // connection.
  app.phone.network.goOnline();
  await sampleRecord(objectName, {});
  vi.useFakeTimers();
  requests = [];
  list = new RecordList({ stateId: key, objectName, template: { primaryItem, itemKey: { name: 'PartyId' } } });
});

afterEach(() => {
  // Ended while the clock is still fake, so that pending drawing is cancelled and the store
  // subscriptions are gone before the next test dispatches anything. This reaches just the list
  // that `list` holds now, so a test that replaces the list has to end the earlier one itself.
  list.end();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Dispatches an action with a stage, like the core does while fetching. */
const dispatchAt = (stage: state.FetchStage, action: Parameters<typeof store.dispatch>[0]) =>
  store.dispatch(Object.assign(action, { stage }));

/** Returns a source whose answers are provided by the test. */
function sourceFor(searchText?: string) {
  // Leaves the request open: the entry stays at the stage "asked" until the test dispatches an
  // answer.
  const recordRequest = (what: string) => () => {
    requests.push(what);
    dispatchAt('asked', actions.fetchObjectsLoading(key, true));
  };
  // Reading still goes through `listSource`, including its search text. Just the two fetching
  // methods are replaced.
  return {
    ...listSource(key, { objectName, elastic: { searchText } }),
    fetch: recordRequest('first'),
    fetchNext: recordRequest('next'),
  };
}

const account = (PartyId: unknown, OrganizationName = `Account ${PartyId}`) =>
  sampleRecord(objectName, { PartyId, OrganizationName });

/**
 * Creates rows with the keys 1 to `count`. `properties` is assigned last, so `pageOf(0, { rows })`
 * gives a page with exactly those rows, and `pageOf(0)` a successful answer without records.
 */
async function pageOf(count: number, properties: Partial<model.CollectionOfRows> = {}) {
  const rows = await Promise.all(Array.from({ length: count }, (_, at) => account(at + 1)));
  return Object.assign(new model.CollectionOfRows(), { rows, querySuccessful: true }, properties);
}

/**
 * Unlike `pageOf(0)`, this doesn't set `querySuccessful`, so the page doesn't say whether there
 * are records.
 */
const createUnknownPage = () => new model.CollectionOfRows();

function deviceAnswers(page: model.CollectionOfRows, searchText?: string): void {
  // Online, the device's answer is a preliminary one that the server's answer follows. Offline,
  // nothing follows, so it's final.
  const stage = services.DeviceInfoProvider.getInstance().isOnline() ? 'device' : 'final';
  dispatchAt(stage, actions.fetchObjectsSuccess(key, page, { objectName, elastic: { searchText } }));
}

function serverAnswers(answer: model.CollectionOfRows | Error, searchText?: string): void {
  store.dispatch(actions.fetchObjectsRemoteLoading(key, true));
  if (answer instanceof Error) dispatchAt('failed', actions.fetchObjectsRemoteError(key, false, false, answer.message));
  else dispatchAt('final', actions.fetchObjectsRemoteSuccess(key, false, false, answer, undefined, searchText));
  // The list draws the cards for a server answer with a delay. Tests that check the time before
  // that dispatch the answer themselves instead of calling this.
  vi.advanceTimersByTime(300);
}

function bothAnswer(page: model.CollectionOfRows): void {
  deviceAnswers(page);
  // The server's answer gets its own page object, because the list changes pages in place, for
  // example with `setRows`.
  serverAnswers(page.clone());
}

const getNames = () => list.cards.items.value.map((card) => card.primaryItem?.value?.value);
const getStatusAndCount = () => [list.status.value, list.cards.items.value.length];

/**
 * Imitates a user who keeps scrolling. The clock advances between the calls so that one step can
 * be drawn before the next is asked for. In total, 6 seconds pass, which stays below the 8 seconds
 * after which loading counts as slow.
 */
function readToEnd(): void {
  for (let step = 0; step < 60; step++) {
    list.reachedEnd();
    vi.advanceTimersByTime(100);
  }
}

it("shows the device's answer immediately, and updates the cards with the server's answer 300 ms later", async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(3));
  const [first, , third] = list.cards.items.value;
  expect(getStatusAndCount()).toEqual(['shown', 3]);
  // Record 3 is renamed and moves to the top, and record 2 is gone, so this covers an update, a
  // move and a removal at once.
  const rows = [await account(3, 'Renamed'), await account(1)];
  store.dispatch(actions.fetchObjectsRemoteSuccess(key, false, false, await pageOf(0, { rows })));
  expect(getNames()).toHaveLength(3);
  vi.advanceTimersByTime(300);
  expect(getNames()).toEqual(['Renamed', 'Account 1']);
  // Compares the card objects themselves: the cards of records 3 and 1 must be reused in their new
  // order, not created again.
  expect(list.cards.items.value.map((card, at) => card === [third, first][at])).toEqual([true, true]);
});

it('lists all records of a first source before the others of a second one', async () => {
  const [two, three, four] = await Promise.all([2, 3, 4].map((number) => account(number)));
  const toEntry = async (rows: readonly (model.Row | undefined)[], hasMore: boolean) => ({
    stage: 'final' as const,
    data: await pageOf(0, { rows: rows.flatMap((row) => row ?? []), hasMore }),
  });
  // Record 2 is in both sources, and must be listed once. As long as the first source has more
  // pages, nothing of the second is shown, since records from those pages belong before it.
  const entries = { first: await toEntry([two], true), rest: await toEntry([four, three, two], true) };
  const toSource = (name: keyof typeof entries) => ({
    read: () => entries[name],
    fetchNext: () => void requests.push(name),
  });
  const source = joinSources(toSource('first'), toSource('rest'));
  list.open(source);
  expect(getNames()).toEqual(['Account 2']);
  source.fetchNext?.();
  entries.first = await toEntry([two, three], false);
  // The entries live in this test and not in the store, so replacing one notifies nobody. Opening
  // the source again makes the list read it.
  list.open(source);
  expect(getNames()).toEqual(['Account 2', 'Account 3', 'Account 4']);
  source.fetchNext?.();
  // The first call went to the first source, which still had more. After that source was complete,
  // the second call went to the other one.
  expect(requests).toEqual(['first', 'rest']);
});

it.for([
  { server: 'has nothing', status: 'empty' },
  { server: 'fails', status: 'failed' },
  { server: "can't be reached", status: 'unknown' },
])('without records on the device, the status is "$status" if the server $server', async ({ server, status }) => {
  list.open(sourceFor());
  // Gives the list three cards before it's opened again. They stay visible while the status is
  // "waiting", and must disappear with the final verdict.
  bothAnswer(await pageOf(3));
  list.open(sourceFor());
  deviceAnswers(createUnknownPage());
  expect(getStatusAndCount()).toEqual(['waiting', 3]);
  if (server === "can't be reached") {
    app.phone.network.goOffline();
    // Loading ends without an answer or an error, so the list can't tell whether the server has
    // records.
    dispatchAt('final', actions.fetchObjectsRemoteLoading(key, false));
  } else serverAnswers(server === 'fails' ? new Error('500') : await pageOf(0));
  expect(getStatusAndCount()).toEqual([status, 0]);
});

// An empty result on the device doesn't prove that the server has no records. It counts as "empty"
// if it's a stored server answer, and otherwise as "unknown".
it.for([
  { found: 'has no matching records', facts: {}, status: 'unknown' },
  { found: 'knows that the server had none', facts: { isCachedAnswer: true }, status: 'empty' },
])('the status of an offline list is "$status" if the device $found', async ({ facts, status }) => {
  app.phone.network.goOffline();
  list.open(sourceFor());
  deviceAnswers(await pageOf(0, facts));
  expect(getStatusAndCount()).toEqual([status, 0]);
});

it("keeps the device's cards if the server fails, and loads again when it's reopened", async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(3));
  serverAnswers(new Error('500'));
  expect(getStatusAndCount()).toEqual(['shown', 3]);
  list.open(sourceFor());
  // `open` starts with "waiting" even though the store still has rows from before, so the earlier
  // failure doesn't carry over.
  expect(list.status.value).toBe('waiting');
});

it('keeps showing a change during its save, even if an answer contains the old values', async () => {
  list.open(sourceFor());
  const changed = await account(1, 'Changed');
  deviceAnswers(await pageOf(0, { rows: [changed] }));
  let settle = () => {};
  const saving = new Promise<void>((resolve) => {
    settle = resolve;
  });
  const holding = list.keepInPlace(changed, saving);
  // This answer still has "Account 1" for the changed record. While the save is pending,
  // `keepInPlace` makes the list put the changed row in its place.
  serverAnswers(await pageOf(2));
  expect(getNames()).toEqual(['Changed', 'Account 2']);
  settle();
  // The list drops the saved row in a `finally` callback, which must have run before the clock
  // advances. It then shows the last answer as it is, here with the old name.
  await holding;
  vi.advanceTimersByTime(300);
  expect(getNames()).toEqual(['Account 1', 'Account 2']);
});

it('keeps a changed record in place when the list no longer contains it, until the list is opened again', async () => {
  list.open(sourceFor());
  const page = await pageOf(3);
  bothAnswer(page);
  const [, changed] = page.rows;
  if (!changed) throw new Error('The page has no rows');
  // The save is already done, so what remains is the key in the list's set of changed records.
  // That set keeps the place, not the pending save.
  await list.keepInPlace(changed, Promise.resolve());
  const getOthers = async () => pageOf(0, { rows: [await account(1), await account(3), await account(4)] });
  list.refresh();
  bothAnswer(await getOthers());
  // Record 2 was at index 1 of the shown records, and is inserted there again between 1 and 3.
  // `refresh` keeps the set of changed keys, whereas `open` clears it.
  expect(getNames()).toEqual(['Account 1', 'Account 2', 'Account 3', 'Account 4']);
  rememberDeleted(changed);
  list.refresh();
  bothAnswer(await getOthers());
  expect(getNames()).toEqual(['Account 1', 'Account 3', 'Account 4']);
  // Without this, the record would still be left out for being deleted, and the last check
  // wouldn't show that `open` has forgotten the change.
  forgetDeleted(changed);
  list.open(sourceFor());
  bothAnswer(await getOthers());
  expect(getNames()).toEqual(['Account 1', 'Account 3', 'Account 4']);
});

it('never shows the answer for another search text', async () => {
  list.open(sourceFor('ba'));
  list.open(sourceFor('bally'));
  // A late answer for the previous text arrives under the same state id. Its search text differs
  // from the source's, so its nine rows must not become cards.
  deviceAnswers(await pageOf(9), 'ba');
  expect(getStatusAndCount()).toEqual(['waiting', 0]);
  serverAnswers(await pageOf(2), 'bally');
  expect(getStatusAndCount()).toEqual(['shown', 2]);
});

it('grows by one step for each scroll event, however far the user scrolls', async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(50));
  const lengths = [520, 600, 600, 5000].map((offset) => {
    list.scrolledTo(offset);
    vi.advanceTimersByTime(100);
    return getNames().length;
  });
  // The list starts with 15 cards and grows by 4. The repeated offset 600 adds nothing, and the
  // jump to 5000 adds one step, from 19 to 23, instead of drawing everything above that offset.
  expect(lengths).toEqual([15, 19, 19, 23]);
});

it('requests the next page after the current answer, and a failed page when the user tries again', async () => {
  list.open(sourceFor());
  const page = await pageOf(50, { hasMore: true });
  deviceAnswers(page);
  readToEnd();
  // All cards are drawn and the user wants more, but the server hasn't answered the first request
  // yet. The next page has to wait for that.
  expect([requests, list.restStatus.value]).toEqual([['first'], 'waiting']);
  serverAnswers(page);
  // The server's answer above completes the first request and triggers the one for the next page.
  // These two lines answer that second request: the device with the same 50 rows, then the server
  // with a failure.
  deviceAnswers(page);
  serverAnswers(new Error('500'));
  readToEnd();
  // Scrolling on after a failure must not request the page again. That's left to `tryAgain`, which
  // makes the third request.
  expect([requests, list.restStatus.value, getNames().length]).toEqual([['first', 'next'], 'failed', 50]);
  list.tryAgain();
  bothAnswer(await pageOf(70));
  readToEnd();
  expect([requests.length, list.restStatus.value, getNames().length]).toEqual([3, '', 70]);
});

it('requests the next page if the user reached the end before an answer was drawn', async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(10, { hasMore: true }));
  // Dispatched without `serverAnswers`, because that would advance the clock and draw the answer
  // before `reachedEnd` is called.
  store.dispatch(actions.fetchObjectsRemoteLoading(key, true));
  dispatchAt('final', actions.fetchObjectsRemoteSuccess(key, false, false, await pageOf(10, { hasMore: true })));
  list.reachedEnd();
  vi.advanceTimersByTime(300);
  expect(requests).toEqual(['first', 'next']);
});

it('offline, says that more records are missing, and fetches them when the connection returns', async () => {
  app.phone.network.goOffline();
  list.open(sourceFor());
  const page = await pageOf(50, { hasMore: true });
  deviceAnswers(page);
  readToEnd();
  // The answer to the request for the next page: the device has no more than the same 50 rows,
  // while `hasMore` says that others exist.
  deviceAnswers(page);
  expect(list.restStatus.value).toBe('unknown');
  app.phone.network.goOnline();
  bothAnswer(page);
  readToEnd();
  // The second pair comes from the reconnection, which fetches from the beginning, and from
  // reading to the end once more.
  expect(requests).toEqual(['first', 'next', 'first', 'next']);
});

it('reads the list again when the user returns to the app after more than a minute', async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(2));
  const leaveFor = (seconds: number) => {
    app.phone.appLife.toBack();
    // Moves the date without running timers, so the second request can't come from a timer that
    // happened to expire.
    vi.setSystemTime(Date.now() + seconds * 1000);
    app.phone.appLife.toFront();
  };
  leaveFor(30);
  expect(requests).toEqual(['first']);
  leaveFor(90);
  expect(requests).toEqual(['first', 'first']);
});

it("says that an offline list may be incomplete, unless the phone has stored the server's answer", async () => {
  app.phone.network.goOffline();
  list.open(sourceFor());
  deviceAnswers(await pageOf(2));
  expect(list.restStatus.value).toBe('unsure');
  list.open(sourceFor());
  deviceAnswers(await pageOf(2, { isCachedAnswer: true }));
  expect(list.restStatus.value).toBe('');
});

it.for([
  ['arrives', 99],
  ['fails', 95],
] as const)(
  'restores a long list where the user left it, and keeps its length when page two %s',
  async ([, length]) => {
    // `resume` shows what the store already has, so these rows must be there before it's called.
    deviceAnswers(await pageOf(100));
    list.resume(sourceFor(), { topIndex: 80 });
    // 80 cards above the user's position, and the usual 15 below it.
    expect(getStatusAndCount()).toEqual(['shown', 95]);
    const first = await pageOf(50, { hasMore: true });
    bothAnswer(first);
    // The refreshed first page has 50 rows, fewer than the 95 cards shown. The list keeps its
    // cards and requests the next page without any scrolling.
    expect([requests, getNames().length]).toEqual([['first', 'next'], 95]);
    deviceAnswers(first);
    serverAnswers(length === 99 ? await pageOf(99) : new Error('500'));
    expect(getNames()).toHaveLength(95);
    readToEnd();
    // With the second page, the server's 99 records replace the old ones. If it fails, the 100
    // rows from before the refresh remain.
    expect(getNames()).toHaveLength(length === 99 ? 99 : 100);
  },
);

it('keeps its length if the user leaves the list again during a refresh', async () => {
  deviceAnswers(await pageOf(100));
  list.resume(sourceFor(), { topIndex: 80 });
  bothAnswer(await pageOf(50, { hasMore: true }));
  // Read before the list is replaced. As the refresh is incomplete, `reach` also contains the 100
  // shown rows. The store has just 50 by now, so `resume` prefers the longer page and can restore
  // 80 + 15 cards.
  const { reach } = list;
  list.end();
  list = new RecordList({ stateId: key, objectName, template: { primaryItem, itemKey: { name: 'PartyId' } } });
  list.resume(sourceFor(), reach);
  expect(getStatusAndCount()).toEqual(['shown', 95]);
});

it('shows pending changes before the server answers, for example in the results of a search', async () => {
  deviceAnswers(await pageOf(2));
  list.resume(sourceFor(), { topIndex: 0 });
  const row = await account(2, 'Changed');
  const record = { objectType: objectName, primaryKey: 2, row };
  // `modifiedPayload` names the fields to compare, and `row` above has their new values. The
  // stored row says "Account 2" and the written one "Changed", so the list takes the written row.
  const write = {
    seqNo: 1,
    type: '',
    transactionStatus: '',
    modifiedPayload: { OrganizationName: 'Changed' },
  } as const;
  store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...record, ...write }] });
  vi.advanceTimersByTime(300);
  expect(getNames()).toEqual(['Account 1', 'Changed']);
});

it.for([7, 'local-7'])('keeps the card of a new record with the key %s until the server lists it', async (shownKey) => {
  const [first, second, created] = [await account(1), await account(2), await account(7, 'New')];
  deviceAnswers(await pageOf(0, { rows: [first, await account(shownKey, 'New'), second] }));
  // Links the local key to the server's record with the key 7. Because of this, the list
  // recognizes the shown card as that record even if it still has the key "local-7".
  store.dispatch(actions.updatePTQProcessed(objectName, created, 'local-7'));
  list.resume(sourceFor(), { topIndex: 0 });
  // Both records are new, but record 8 had no card in this list, so it isn't added. Record 7 was
  // at index 1 and is put back there.
  const createdSince = [await account(8, 'Elsewhere'), created];
  deviceAnswers(await pageOf(0, { rows: [first, second], createdSince }));
  vi.advanceTimersByTime(300);
  expect(getNames()).toEqual(['Account 1', 'New', 'Account 2']);
  // Now the server lists the record itself, so its position in the answer counts, and the card
  // moves to the end.
  serverAnswers(await pageOf(0, { rows: [first, second, created] }));
  expect(getNames()).toEqual(['Account 1', 'Account 2', 'New']);
});

it('refreshes when the app is back online, after a new sign-in, and when queued changes were sent', async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(2));
  app.phone.network.goOffline();
  app.phone.network.goOnline();
  bothAnswer(await pageOf(3));
  refetchAfterSignIn();
  bothAnswer(await pageOf(2));
  store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
  vi.advanceTimersByTime(600);
  bothAnswer(await pageOf(1));
  vi.advanceTimersByTime(600);
  // One request for opening, and one for each of the three events. The exact count also shows that
  // none of them refreshes twice.
  expect([requests, getNames()]).toEqual([['first', 'first', 'first', 'first'], ['Account 1']]);
});

it('fetches further pages while all records are filtered out, and only then reports an empty list', async () => {
  let wantedName = 'Account 120';
  list.end();
  list = new RecordList({
    stateId: key,
    objectName,
    template: { primaryItem, itemKey: { name: 'PartyId' } },
    arrange: (records) => records.filter(({ currentValues }) => currentValues?.OrganizationName === wantedName),
  });
  list.open(sourceFor());
  // Each page contains the earlier ones, like a growing collection. The wanted record 120 is on
  // the third, so the first two leave no card and the list asks for more by itself.
  const pages = [await pageOf(50, { hasMore: true }), await pageOf(100, { hasMore: true }), await pageOf(120)];
  for (const page of pages) {
    expect(list.status.value).toBe('waiting');
    bothAnswer(page);
  }
  expect([requests, getNames()]).toEqual([['first', 'next', 'next'], ['Account 120']]);
  wantedName = 'Nobody';
  list.rearrange();
  vi.advanceTimersByTime(300);
  // Nothing matches any more, but the last page had no `hasMore`. The list therefore reports
  // "empty" without a fourth request.
  expect([requests.length, list.status.value]).toEqual([3, 'empty']);
});

it('requests one picture for each card, and shows it on that card', async () => {
  const requestedPictures: string[] = [];
  const provider = await services.AttachmentsProvider.getInstance();
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  vi.spyOn(provider, 'getAttachmentData').mockResolvedValue('AAAA');
  vi.spyOn(provider, 'getAttachmentFromLocal').mockImplementation(async (recordKey) => {
    requestedPictures.push(String(recordKey));
    const picture = Object.assign(new offline.AttachmentDescrip(), { filePath: 'file:///17.png' });
    return recordKey === '17' ? picture : null;
  });
  const [page, avatarItem] = [await pageOf(50), { ...primaryItem, rawDisplayType: 'avatar' }];
  list.end();
  // The pictures arrive asynchronously, and the polls below wait for them in real time.
  vi.useRealTimers();
  list = new RecordList({ stateId: key, objectName, template: { avatarItem, itemKey: { name: 'PartyId' } } });
  list.open(sourceFor());
  deviceAnswers(page);
  list.scrolledTo(600);
  const withPicture = () => list.cards.items.value.filter((card) => card.avatarItem?.imgValue?.value).map(keyOf);
  await expect.poll(withPicture).toEqual(['17']);
  // Scrolling to 600 extends the 15 cards by 4. 19 requests mean that the first 15 weren't asked
  // for again, and that the undrawn rows of the 50 weren't asked for at all.
  await expect.poll(() => requestedPictures).toHaveLength(19);
});

it("marks cards with pending writes, and shows the server's version after the write", async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(0, { rows: [await account('local-7', 'Draft'), await account(2)] }));
  const write = { seqNo: 1, type: 'create', objectType: objectName, primaryKey: 'local-7' };
  // The write has neither a row nor a payload, so it changes the card's sync status and leaves the
  // values alone.
  store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus: 'failed' }] });
  expect(list.cards.items.value.map(({ syncStatus }) => syncStatus.value)).toEqual(['failed', '']);
  vi.advanceTimersByTime(300);
  const saved = await account(7, 'Saved');
  store.dispatch(actions.updatePTQProcessed(objectName, saved, 'local-7'));
  expect(getNames()).toEqual(['Saved', 'Account 2']);
  // `collection` reads the store, so this checks that the server's row has replaced the draft
  // there too, and not just on the card.
  expect(list.collection?.rows[0]).toBe(saved);
});

it.each([
  [
    'its text arrives',
    actions.fetchLovSuccess(objectName, 'Type', [{ LookupCode: 'A', Meaning: 'Ally' }], '', ''),
    'Ally',
  ],
  ['fetching its text fails', actions.fetchLovError(objectName, 'Type', 'lost'), 'A'],
])('hides a code until %s', async (_what, answer, text) => {
  list.end();
  const type = { ...primaryItem, name: 'Type', isLov: true };
  list = new RecordList({ stateId: key, objectName, template: { primaryItem: type, itemKey: { name: 'PartyId' } } });
  // The text must already be loading when the card is drawn. The card then stays blank instead of
  // briefly showing the code "A", which is the fallback if loading fails.
  store.dispatch(actions.fetchLovLoading(objectName, 'Type', true));
  list.open(sourceFor());
  deviceAnswers(await pageOf(0, { rows: [await sampleRecord(objectName, { PartyId: 1, Type: 'A' })] }));
  expect(getNames()).toEqual(['']);
  store.dispatch(answer);
  expect(getNames()).toEqual([text]);
});

it('reports slow loading until an answer arrives or the user refreshes', async () => {
  list.open(sourceFor());
  // The limit is 8000 ms: one millisecond earlier, loading isn't slow yet.
  vi.advanceTimersByTime(7999);
  expect(list.isSlow.value).toBe(false);
  vi.advanceTimersByTime(1);
  expect(list.isSlow.value).toBe(true);
  list.refresh();
  expect(list.isSlow.value).toBe(false);
  bothAnswer(await pageOf(1));
  vi.advanceTimersByTime(9000);
  expect(list.isSlow.value).toBe(false);
});

it("filters a record's child items by a search text, and keeps their selection", async () => {
  // The array index becomes the key, so "Pallet" has the key 0. This also covers a falsy key,
  // which `findRecord` must not treat as missing.
  const items = ['Pallet', 'Crate'].map((NoteTxt, NoteId) => ({ NoteId, NoteTxt }));
  const row = await sampleRecord(objectName, { PartyId: 1, Note: { items } });
  const selection = new RecordSelection('multi');
  let text = '';
  list.end();
  list = new RecordList({
    stateId: key,
    objectName,
    template: { primaryItem: { ...primaryItem, name: 'NoteTxt' }, itemKey: { name: 'NoteId' } },
    parent: { row, childName: 'Note' },
    selection,
    arrange: (records) => records.filter(({ currentValues }) => String(currentValues.NoteTxt).includes(text)),
  });
  const search = (wanted: string) => {
    text = wanted;
    list.rearrange();
    vi.advanceTimersByTime(300);
    return getNames();
  };
  // The items come from the parent row, so they're shown without any answer being dispatched.
  list.open(childSource(() => row, 'Note'));
  expect([...getStatusAndCount(), ...getNames()]).toEqual(['shown', 2, 'Pallet', 'Crate']);
  const [pallet] = list.cards.items.value;
  const record = list.findRecord(pallet?.itemKey);
  if (pallet && record) selection.toggle(pallet, record);
  vi.advanceTimersByTime(300);
  // The card of "Pallet" leaves the list and comes back. Its selection must survive that, because
  // it's kept in `selection` and not in the list of cards.
  expect([search('Crate'), search('')]).toEqual([['Crate'], ['Pallet', 'Crate']]);
  expect(list.cards.items.value.map(({ selected }) => selected.value)).toEqual([true, false]);
  expect(selection.records.value).toEqual([{ currentValues: items[0] }]);
});
