import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, offline, services, state, webstore } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { refetchAfterSignIn } from '../../shell/followNetwork.ts';
import { keyOf } from '../../templates/templateItem.ts';
import { RecordList } from './recordList.ts';
import { RecordSelection } from './recordSelection.ts';
import { childSource, listSource } from './rowSource.ts';

const { store } = state;
const [key, objectName] = ['list-1', 'accounts'];
const primaryItem = {
  name: 'OrganizationName',
  rawDisplayType: 'text',
  showLabel: false,
  hidden: false,
  readonly: true,
};

const app = useOfflineApp();
let list: RecordList;
let asked: string[];

beforeEach(async () => {
  app.phone.network.goOnline();
  await sampleRecord(objectName, {});
  vi.useFakeTimers();
  asked = [];
  list = new RecordList({ stateId: key, objectName, template: { primaryItem, itemKey: { name: 'PartyId' } } });
});

afterEach(() => {
  list.end();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** As the core does while it fetches. */
const tell = (stage: state.FetchStage, action: Parameters<typeof store.dispatch>[0]) =>
  store.dispatch(Object.assign(action, { stage }));

/** A list of the store whose answers the test gives. */
function sourceFor(searchText?: string) {
  const ask = (what: string) => () => {
    asked.push(what);
    tell('asked', actions.fetchObjectsLoading(key, true));
  };
  return { ...listSource(key, { objectName, elastic: { searchText } }), fetch: ask('first'), fetchNext: ask('next') };
}

const account = (PartyId: unknown, OrganizationName = `Account ${PartyId}`) =>
  sampleRecord(objectName, { PartyId, OrganizationName });

async function pageOf(count: number, facts: Partial<model.CollectionOfRows> = {}) {
  const rows = await Promise.all(Array.from({ length: count }, (_, at) => account(at + 1)));
  return Object.assign(new model.CollectionOfRows(), { rows, querySuccessful: true }, facts);
}

const unknown = () => new model.CollectionOfRows();

function deviceAnswers(page: model.CollectionOfRows, searchText?: string): void {
  const stage = services.DeviceInfoProvider.getInstance().isOnline() ? 'device' : 'final';
  tell(stage, actions.fetchObjectsSuccess(key, page, { objectName, elastic: { searchText } }));
}

function serverAnswers(answer: model.CollectionOfRows | Error, searchText?: string): void {
  store.dispatch(actions.fetchObjectsRemoteLoading(key, true));
  if (answer instanceof Error) tell('failed', actions.fetchObjectsRemoteError(key, false, false, answer.message));
  else tell('final', actions.fetchObjectsRemoteSuccess(key, false, false, answer, undefined, searchText));
  vi.advanceTimersByTime(300);
}

function bothAnswer(page: model.CollectionOfRows): void {
  deviceAnswers(page);
  serverAnswers(page.clone());
}

const names = () => list.cards.items.value.map((card) => card.primaryItem?.value?.value);
const shown = () => [list.status.value, list.cards.items.value.length];

function readToEnd(): void {
  for (let step = 0; step < 60; step++) {
    list.reachedEnd();
    vi.advanceTimersByTime(100);
  }
}

it("shows the device's answer at once, and the server's on the same cards, no sooner than 300 ms later", async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(3));
  const [first, , third] = list.cards.items.value;
  expect(shown()).toEqual(['shown', 3]);
  const rows = [await account(3, 'Renamed'), await account(1)];
  store.dispatch(actions.fetchObjectsRemoteSuccess(key, false, false, await pageOf(0, { rows })));
  expect(names()).toHaveLength(3);
  vi.advanceTimersByTime(300);
  expect(names()).toEqual(['Renamed', 'Account 1']);
  expect(list.cards.items.value.map((card, at) => card === [third, first][at])).toEqual([true, true]);
});

it.for([
  { server: 'has nothing', status: 'empty' },
  { server: 'fails', status: 'failed' },
  { server: 'is lost', status: 'unknown' },
])('a list that the device does not know is $status once the server $server', async ({ server, status }) => {
  list.open(sourceFor());
  bothAnswer(await pageOf(3));
  list.open(sourceFor());
  deviceAnswers(unknown());
  expect(shown()).toEqual(['waiting', 3]);
  if (server === 'is lost') {
    app.phone.network.goOffline();
    tell('final', actions.fetchObjectsRemoteLoading(key, false));
  } else serverAnswers(server === 'fails' ? new Error('500') : await pageOf(0));
  expect(shown()).toEqual([status, 0]);
});

it.for([
  { found: 'none among the records that it happens to have', facts: {}, status: 'unknown' },
  { found: 'that the server last had none', facts: { isKeptAnswer: true }, status: 'empty' },
])('offline, a list is $status where the device finds $found', async ({ facts, status }) => {
  app.phone.network.goOffline();
  list.open(sourceFor());
  deviceAnswers(await pageOf(0, facts));
  expect(shown()).toEqual([status, 0]);
});

it('keeps the cards of the device when the server fails, and forgets the failure with the next request', async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(3));
  serverAnswers(new Error('500'));
  expect(shown()).toEqual(['shown', 3]);
  list.open(sourceFor());
  expect(list.status.value).toBe('waiting');
});

it('keeps a change on its card while it is saved, whatever an answer says meanwhile', async () => {
  list.open(sourceFor());
  const changed = await account(1, 'Changed');
  deviceAnswers(await pageOf(0, { rows: [changed] }));
  let settle = () => {};
  const saving = new Promise<void>((resolve) => {
    settle = resolve;
  });
  const holding = list.holdDuring(changed, saving);
  serverAnswers(await pageOf(2));
  expect(names()).toEqual(['Changed', 'Account 2']);
  settle();
  await holding;
  vi.advanceTimersByTime(300);
  expect(names()).toEqual(['Account 1', 'Account 2']);
});

it('never draws the answer for another text', async () => {
  list.open(sourceFor('ba'));
  list.open(sourceFor('bally'));
  deviceAnswers(await pageOf(9), 'ba');
  expect(shown()).toEqual(['waiting', 0]);
  serverAnswers(await pageOf(2), 'bally');
  expect(shown()).toEqual(['shown', 2]);
});

it('grows by one step for each scroll, however far that goes', async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(50));
  const lengths = [520, 600, 600, 5000].map((offset) => {
    list.scrolledTo(offset);
    vi.advanceTimersByTime(100);
    return names().length;
  });
  expect(lengths).toEqual([15, 19, 19, 23]);
});

it('asks for a page after the answer that it waits for, and again when it failed and the user wants', async () => {
  list.open(sourceFor());
  const page = await pageOf(50, { hasMore: true });
  deviceAnswers(page);
  readToEnd();
  expect([asked, list.rest.value]).toEqual([['first'], 'waiting']);
  serverAnswers(page);
  deviceAnswers(page);
  serverAnswers(new Error('500'));
  readToEnd();
  expect([asked, list.rest.value, names().length]).toEqual([['first', 'next'], 'failed', 50]);
  list.tryAgain();
  bothAnswer(await pageOf(70));
  readToEnd();
  expect([asked.length, list.rest.value, names().length]).toEqual([3, '', 70]);
});

it('does not forget that the user is at the end while an answer waits to be drawn', async () => {
  list.open(sourceFor());
  deviceAnswers(await pageOf(10, { hasMore: true }));
  store.dispatch(actions.fetchObjectsRemoteLoading(key, true));
  tell('final', actions.fetchObjectsRemoteSuccess(key, false, false, await pageOf(10, { hasMore: true })));
  list.reachedEnd();
  vi.advanceTimersByTime(300);
  expect(asked).toEqual(['first', 'next']);
});

it('says offline that the rest is missing, and fetches it by itself when the network is back', async () => {
  app.phone.network.goOffline();
  list.open(sourceFor());
  const page = await pageOf(50, { hasMore: true });
  deviceAnswers(page);
  readToEnd();
  deviceAnswers(page);
  expect(list.rest.value).toBe('unknown');
  app.phone.network.goOnline();
  bothAnswer(page);
  readToEnd();
  expect(asked).toEqual(['first', 'next', 'first', 'next']);
});

it.for([
  ['comes', 99],
  ['fails', 95],
] as const)('takes a long list up where it was left, and keeps its length while page two %s', async ([, length]) => {
  deviceAnswers(await pageOf(100));
  list.resume(sourceFor(), { topIndex: 80 });
  expect(shown()).toEqual(['shown', 95]);
  const first = await pageOf(50, { hasMore: true });
  bothAnswer(first);
  expect([asked, names().length]).toEqual([['first', 'next'], 95]);
  deviceAnswers(first);
  serverAnswers(length === 99 ? await pageOf(99) : new Error('500'));
  expect(names()).toHaveLength(95);
  readToEnd();
  expect(names()).toHaveLength(length === 99 ? 99 : 100);
});

it('keeps its length when the user leaves it again while it is being read anew', async () => {
  deviceAnswers(await pageOf(100));
  list.resume(sourceFor(), { topIndex: 80 });
  bothAnswer(await pageOf(50, { hasMore: true }));
  const { reach } = list;
  list.end();
  list = new RecordList({ stateId: key, objectName, template: { primaryItem, itemKey: { name: 'PartyId' } } });
  list.resume(sourceFor(), reach);
  expect(shown()).toEqual(['shown', 95]);
});

it.for([7, 'local-7'])('keeps the card of a new record, known as %s, until the server lists it', async (shownKey) => {
  const [first, second, created] = [await account(1), await account(2), await account(7, 'New')];
  deviceAnswers(await pageOf(0, { rows: [first, await account(shownKey, 'New'), second] }));
  store.dispatch(actions.updatePTQProcessed(objectName, created, 'local-7'));
  list.resume(sourceFor(), { topIndex: 0 });
  const createdSince = [await account(8, 'Elsewhere'), created];
  deviceAnswers(await pageOf(0, { rows: [first, second], createdSince }));
  vi.advanceTimersByTime(300);
  expect(names()).toEqual(['Account 1', 'New', 'Account 2']);
  serverAnswers(await pageOf(0, { rows: [first, second, created] }));
  expect(names()).toEqual(['Account 1', 'Account 2', 'New']);
});

it('is read again when the user is back online or let in again, and when changes have left the queue', async () => {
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
  expect([asked, names()]).toEqual([['first', 'first', 'first', 'first'], ['Account 1']]);
});

it('goes on to further pages while its plan lists none of the records, and says only then that there are none', async () => {
  let wanted = 'Account 120';
  list.end();
  list = new RecordList({
    stateId: key,
    objectName,
    template: { primaryItem, itemKey: { name: 'PartyId' } },
    arrange: (records) => records.filter(({ currentValues }) => currentValues?.OrganizationName === wanted),
  });
  list.open(sourceFor());
  const pages = [await pageOf(50, { hasMore: true }), await pageOf(100, { hasMore: true }), await pageOf(120)];
  for (const page of pages) {
    expect(list.status.value).toBe('waiting');
    bothAnswer(page);
  }
  expect([asked, names()]).toEqual([['first', 'next', 'next'], ['Account 120']]);
  wanted = 'Nobody';
  list.rearrange();
  vi.advanceTimersByTime(300);
  expect([asked.length, list.status.value]).toEqual([3, 'empty']);
});

it('asks once for the picture of each record that has a card, and shows it there', async () => {
  const found: string[] = [];
  const provider = await services.AttachmentsProvider.getInstance();
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  vi.spyOn(provider, 'getAttachmentData').mockResolvedValue('AAAA');
  vi.spyOn(provider, 'getAttachmentFromLocal').mockImplementation(async (recordKey) => {
    found.push(String(recordKey));
    const picture = Object.assign(new offline.AttachmentDescrip(), { filePath: 'file:///17.png' });
    return recordKey === '17' ? picture : null;
  });
  const [page, avatarItem] = [await pageOf(50), { ...primaryItem, rawDisplayType: 'avatar' }];
  list.end();
  vi.useRealTimers();
  list = new RecordList({ stateId: key, objectName, template: { avatarItem, itemKey: { name: 'PartyId' } } });
  list.open(sourceFor());
  deviceAnswers(page);
  list.scrolledTo(600);
  const withPicture = () => list.cards.items.value.filter((card) => card.avatarItem?.imgValue?.value).map(keyOf);
  await expect.poll(withPicture).toEqual(['17']);
  expect(found).toHaveLength(19);
});

it('marks the cards whose writes wait, and shows what the server made of them', async () => {
  list.open(sourceFor());
  bothAnswer(await pageOf(0, { rows: [await account('local-7', 'Draft'), await account(2)] }));
  const write = { seqNo: 1, type: 'create', objectType: objectName, primaryKey: 'local-7' };
  store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [{ ...write, transactionStatus: 'failed' }] });
  expect(list.cards.items.value.map(({ syncStatus }) => syncStatus.value)).toEqual(['failed', '']);
  vi.advanceTimersByTime(300);
  const saved = await account(7, 'Saved');
  store.dispatch(actions.updatePTQProcessed(objectName, saved, 'local-7'));
  expect(names()).toEqual(['Saved', 'Account 2']);
  expect(list.collection?.rows[0]).toBe(saved);
});

it.each([
  ['its text', actions.fetchLovSuccess(objectName, 'Type', [{ LookupCode: 'A', Meaning: 'Ally' }], '', ''), 'Ally'],
  ['nothing', actions.fetchLovError(objectName, 'Type', 'lost'), 'A'],
])('leaves out a code until %s comes', async (_what, answer, text) => {
  list.end();
  const type = { ...primaryItem, name: 'Type', isLov: true };
  list = new RecordList({ stateId: key, objectName, template: { primaryItem: type, itemKey: { name: 'PartyId' } } });
  store.dispatch(actions.fetchLovLoading(objectName, 'Type', true));
  list.open(sourceFor());
  deviceAnswers(await pageOf(0, { rows: [await sampleRecord(objectName, { PartyId: 1, Type: 'A' })] }));
  expect(names()).toEqual(['']);
  store.dispatch(answer);
  expect(names()).toEqual([text]);
});

it('says when it loads for long, until something comes or the user asks again', async () => {
  list.open(sourceFor());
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

it('lists the items of a record by what is searched in them, and what was picked stays picked', async () => {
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
    return names();
  };
  list.open(childSource(() => row, 'Note'));
  expect([...shown(), ...names()]).toEqual(['shown', 2, 'Pallet', 'Crate']);
  const [pallet] = list.cards.items.value;
  const record = list.findRecord(pallet?.itemKey);
  if (pallet && record) selection.toggle(pallet, record);
  vi.advanceTimersByTime(300);
  expect([search('Crate'), search('')]).toEqual([['Crate'], ['Pallet', 'Crate']]);
  expect(list.cards.items.value.map(({ selected }) => selected.value)).toEqual([true, false]);
  expect(selection.records.value).toEqual([{ currentValues: items[0] }]);
});
