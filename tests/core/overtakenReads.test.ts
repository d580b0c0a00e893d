/*
 * Checks that reads never bring back values that a write has replaced in the meantime. The usual
 * order is to start a read, hold its answer once the server has sent it, let a save or deletion
 * finish, and only then release the old answer. The tests look at what the read returns, at what
 * is stored on the device, or at both. The remaining tests cover the overlap between stored
 * records and the queue of pending writes, where a change could get lost or be shown twice.
 */
import { createSeed } from 'crm-server';
import { describe, expect, test, vi } from 'vitest';
import { actions, model, offline, services, state, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const { store } = state;
/**
 * Key of the first seeded account. The test with the long queue adds 0 to 5 to it to reach six
 * accounts, so the seeded keys have to be consecutive.
 */
const PartyId = 300100000000001;
const nameField = 'OrganizationName';
const seed = createSeed({ accounts: 10 });

const manager = () => new services.DataManager();
const sendPending = () => store.dispatch(actions.processPendingTransactionQ());

/**
 * Priming is off, so that its own requests can't be caught by the held answers in place of the
 * read under test.
 */
async function start(enableGQL = false) {
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, primingEnabled: false } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  await signIn({ enableGQL, graphQLApiKey: 'key of the test' });
  await services.ElasticEntityHandler.getInstance().createEntitiesMap();
  return signedIn;
}

async function open(key = PartyId): Promise<model.Row> {
  const page = await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId: key }, '', 0, 1, remote);
  const [row] = page.getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

function rename(row: model.Row): Promise<model.Row> {
  row.put(nameField, 'Renamed');
  return manager().commitRow(row);
}

type RequestOptions = Partial<services.DataBrokerRequest>;

const toRequest = <Options extends RequestOptions>(options: Options) =>
  Object.assign(
    new services.DataBrokerRequest(),
    { resourceName: 'accounts', queryNames: ['default'], useElastic: false },
    options,
  );

/**
 * Hides the global fetch in this module: calls go to the data broker, which lets a test choose the
 * search service, a saved search or the local store for itself.
 */
const fetch = (options: RequestOptions) => services.DataBroker.getInstance().fetchObjects(toRequest(options));
/**
 * Gives undefined if the page lacks the account, which is what the tests expect after a deletion.
 * Number is needed because the key may be a string.
 */
const nameIn = (page: model.CollectionOfRows) =>
  page.rows.find((row) => Number(row.getPrimaryKeyValue()) === PartyId)?.get(nameField);

const detail = { viewType: DETAIL_VIEW, queryValues: { PartyId } };
const readStoredName = async () => nameIn(await fetch({ ...detail, isLocalRequest: true }));
const searchAll = (row: model.Row) => {
  const searchDefinition = { searchText: String(row.get('City')), resourceNames: ['accounts', 'leads'] };
  return services.DataBroker.getInstance().searchObjects(toRequest({ searchDefinition }));
};

/**
 * Parts of the addresses whose answers are held. The question mark in the REST one picks reads of
 * the collection, not requests with a key in the path.
 */
const endpoints = {
  REST: ['GET', '/accounts?'],
  'the search service': ['POST', '/searchApi/search'],
  GraphQL: ['POST', '/graphqlApi'],
} as const;

describe.for<[string, keyof typeof endpoints, (row: model.Row) => Promise<model.CollectionOfRows>]>([
  ['a record', 'REST', () => fetch(detail)],
  ['a list', 'REST', () => fetch({})],
  ['a list', 'the search service', () => fetch({ useElastic: true })],
  ['a saved search', 'the search service', () => fetch({ savedSearchQueryId: 'my-accounts' })],
  ['a record', 'GraphQL', () => fetch(detail)],
  ['a list', 'GraphQL', () => fetch({})],
  ['a saved search', 'GraphQL', () => fetch({ savedSearchQueryId: 'my-accounts' })],
  ['a search', 'GraphQL', searchAll],
])("a late answer with %s from %s doesn't undo", ([, endpoint, read]) => {
  test.for(['a save', 'a deletion', 'a pending save'])('%s that overtook it', async (write) => {
    const { runtime, phone } = await start(endpoint === 'GraphQL');
    const row = await open();
    // Proves that this way of reading finds the account at all. Without it, the undefined that is
    // expected after a deletion could also come from a read that never returns the record. It must
    // run before the hold below, which would catch its answer.
    expect(nameIn(await read(row))).toBe(row.get(nameField));
    // Here the save is already queued when the read begins, but it's sent only while the old
    // answer is held.
    if (write === 'a pending save') {
      phone.network.goOffline();
      await rename(row);
      phone.network.goOnline();
    }
    const [method, address] = endpoints[endpoint];
    const oldAnswer = holdAnswer(runtime, method, address);
    const reading = read(row);
    await oldAnswer.arrived;
    if (write === 'a pending save') await sendPending();
    else await (write === 'a save' ? rename(row) : manager().deleteRow(row));
    oldAnswer.release();
    const expectedName = write === 'a deletion' ? undefined : 'Renamed';
    expect([nameIn(await reading), await readStoredName()]).toEqual([expectedName, expectedName]);
  });
});

test.for<[string, RequestOptions, enableGQL?: boolean]>([
  ['a list from the search service', { useElastic: true }],
  ['a saved search', { savedSearchQueryId: 'my-accounts' }],
  ['a stored record', { ...detail, isLocalRequest: true }],
  ['a stored list', { useElastic: true, isLocalRequest: true }],
  ['a stored saved search', { savedSearchQueryId: 'my-accounts', isLocalRequest: true }],
  ['a stored list of GraphQL', { isLocalRequest: true }, true],
  ['a stored saved search of GraphQL', { savedSearchQueryId: 'my-accounts', isLocalRequest: true }, true],
])('%s includes a pending save that is sent while the records are read', async ([, options, enableGQL]) => {
  const { phone } = await start(enableGQL);
  const row = await open();
  // Fills the local store from the server, so that the cases with isLocalRequest have records to
  // read.
  await fetch({ ...options, isLocalRequest: false });
  phone.network.goOffline();
  await rename(row);
  phone.network.goOnline();
  const processor = offline.PendingTransactionProcessor.getInstance();
  // Keeps the real method before the spy replaces it; calling it through the processor afterwards
  // would go through the spy.
  const apply = processor.addPTQTransactionsToRows.bind(processor);
  vi.spyOn(processor, 'addPTQTransactionsToRows').mockImplementationOnce(async (...args) => {
    // Runs after the records are read but before the pending changes are laid over them. The queue
    // is empty by the time the real method runs, so a read that relied on the queue alone would
    // return the old name.
    await sendPending();
    await vi.waitFor(async () => expect(await manager().usePTQForCommit()).toBe(false));
    return apply(...args);
  });
  expect(nameIn(await fetch(options))).toBe('Renamed');
});

test("an overtaken answer isn't stored, even if the connection drops afterwards", async () => {
  const { runtime, server } = await start();
  const row = await open();
  const oldAnswer = holdAnswer(runtime, 'GET', '/accounts?');
  // The read may fail once the connection drops. With allSettled, a rejection doesn't end the
  // test, which is only about what was stored.
  const reading = Promise.allSettled([open()]);
  await oldAnswer.arrived;
  await rename(row);
  // Fails every further GET, so the read can't cover up a stale record by asking again.
  server.fail({ on: 'GET /crmRestApi/*', drop: 'before the work', times: Number.POSITIVE_INFINITY });
  oldAnswer.release();
  await reading;
  expect(await readStoredName()).toBe('Renamed');
});

test("a late page of children doesn't bring back an item that was removed in the meantime", async () => {
  const { runtime } = await start();
  const edited = await open();
  const notes = edited.getChildRowCount('Note');
  // A second copy of the same record, with no notes loaded but more to come. The late page goes
  // into this copy, while the note is removed from the other one.
  const openRow = new model.Row(edited.getDefinition(), {
    ...edited.getCurrentValues(),
    Note: { items: [], hasMore: true },
  });
  const oldAnswer = holdAnswer(runtime, 'GET', '/child/Note');
  const reading = manager().fetchSortedChildObects('Note', openRow, undefined, remote, 0, 50);
  await oldAnswer.arrived;
  edited.removeChildRow('Note', 0);
  await manager().commitRow(edited);
  oldAnswer.release();
  await reading;
  expect(openRow.getChildRowCount('Note')).toBe(notes - 1);
});

test("refreshing a record in the background doesn't undo a save", async () => {
  const { runtime } = await start();
  const row = await open();
  const oldAnswer = holdAnswer(runtime, 'GET', `/accounts/${PartyId}`);
  // This await ends before the refresh has its answer, which is still held, so the end of the
  // refresh has to be polled for below.
  await manager().backgroundRefreshRow(row);
  await oldAnswer.arrived;
  await rename(row);
  oldAnswer.release();
  await expect.poll(() => JSON.stringify(store.getState().ptq.processed ?? {})).toContain('Renamed');
  expect(await readStoredName()).toBe('Renamed');
});

test("a read doesn't wait until a long queue of pending writes is sent", async () => {
  const { runtime, phone } = await start();
  const rows = await Promise.all([0, 1, 2, 3, 4, 5].map((index) => open(PartyId + index)));
  phone.network.goOffline();
  for (const row of rows) await rename(row);
  phone.network.goOnline();
  const firstAnswer = holdAnswer(runtime, 'GET', '/accounts?');
  const reading = fetch({});
  await firstAnswer.arrived;
  // The first of the six saves goes through and overtakes the first answer, while the second save
  // is stopped at its own answer.
  const saveAnswer = holdAnswer(runtime, 'PATCH', `/accounts/${PartyId + 1}`);
  const replay = sendPending();
  await saveAnswer.arrived;
  const secondAnswer = holdAnswer(runtime, 'GET', '/accounts?');
  firstAnswer.release();
  // If the read ended without a second request, waiting for that request alone would hang. The
  // race lets the test go on to its checks.
  await Promise.race([secondAnswer.arrived, reading]);
  // This write also overtakes the second answer. The queue then pauses until the read has its third one.
  saveAnswer.release();
  // Six saves were queued and two have been sent, so four remain while the queue pauses for the
  // read.
  await expect
    .poll(async () => (await services.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows()).length)
    .toBe(4);
  secondAnswer.release();
  expect((await reading).rows.filter((row) => row.get(nameField) === 'Renamed')).toHaveLength(6);
  await replay;
  expect(await manager().usePTQForCommit()).toBe(false);
});

test("a new note and a new record are shown only once while the server hasn't answered their saves", async () => {
  const { runtime } = await start();
  const row = await open();
  const countNotes = async () => (await open()).getChildRowCount('Note');
  const before = await countNotes();
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  const noteAnswer = holdAnswer(runtime, 'POST', '/resources');
  const savingNote = manager().commitRow(row);
  await noteAnswer.arrived;
  // The server already has the note, and the phone still has it as pending. Adding the pending one
  // to the answer blindly would give before + 2.
  expect(await countNotes()).toBe(before + 1);
  noteAnswer.release();
  await savingNote;

  const created = await manager().createRow('accounts', DETAIL_VIEW);
  const recordAnswer = holdAnswer(runtime, 'POST', '/accounts');
  const savingRecord = rename(created);
  await recordAnswer.arrived;
  // The same overlap for a whole record: the server lists it under its own key, while the phone
  // still holds it as an unanswered creation.
  expect((await fetch({})).rows.filter((each) => each.get(nameField) === 'Renamed')).toHaveLength(1);
  recordAnswer.release();
  await savingRecord;
});
