/*
 * Checks the client against CRM servers that are set up differently: other ways to report record
 * versions, definitions that lack keys or queries, and a search service that is missing or uses
 * other names. Each test except the last starts through one helper, which serves a modified
 * definition and signs in. Then it works either on rows through DataManager or on the store, where
 * it dispatches an action and waits until the state reports the end of loading. Changes by a
 * colleague go directly to the server, so the phone learns of them only from its next requests.
 */
import { type CrmServer, createSeed, type Dialects } from 'crm-server';
import { applicationDefinition } from 'definition';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, connection, type model, offline, screens, services, settlingTime, state, util } from 'vkcore';
import { asKim, seedWithKim } from './secondUser.ts';
import { connect, signIn, signInHeaders } from './support.ts';

const {
  CONFLICT_RESOLUTION_POLICY,
  DATA_FETCH_SOURCE_REMOTE: remote,
  DETAIL_VIEW,
  LIST_VIEW,
  SERVER_WIN_POLICY,
} = util.Constants;
/**
 * Has the same key as the account that openAccount reads, so direct requests and the phone work on
 * one record. The two must be changed together.
 */
const accountPath = '/crmRestApi/resources/latest/accounts/300100000000001';

const manager = () => new services.DataManager();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

type Definition = ReturnType<typeof applicationDefinition>;

async function start(
  dialects: Dialects,
  conflictPolicy: string = SERVER_WIN_POLICY,
  change?: (definition: Definition) => unknown,
) {
  const seed = createSeed({ accounts: 10 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, conflictPolicy } };
  // Phones only download versions that differ from the packaged one.
  const definition = JSON.parse(JSON.stringify({ ...applicationDefinition(), applicationVersion: 'own' }));
  // The definition was copied through JSON, so a test can modify it in place without affecting the
  // packaged one. The return value is ignored.
  change?.(definition);
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings, definition } }, dialects);
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

async function openAccount(): Promise<model.Row> {
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: '300100000000001' }, '', 0, 1, remote] as const;
  const [row] = (await manager().fetchObjects(...request)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * Uses the test's own fetch, so it also works while the phone is offline. The check of the status
 * keeps a refused change from looking like a conflict that was resolved.
 */
async function sendAsColleague({ url }: CrmServer, body: object): Promise<void> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  expect((await fetch(url + accountPath, { method: 'PATCH', headers, body: JSON.stringify(body) })).ok).toBe(true);
}

test.for([
  ['header-etags', SERVER_WIN_POLICY],
  ['header-etags', CONFLICT_RESOLUTION_POLICY],
  ['context-etags', SERVER_WIN_POLICY],
  ['context-etags', CONFLICT_RESOLUTION_POLICY],
] as const)(
  'with %s and the policy "%s", edits are saved without overwriting those of a colleague',
  async ([dialect, policy]) => {
    const { server, phone } = await start([dialect], policy);
    const row = await openAccount();
    row.put('NextStep', 'Mine');
    // This first save changes the record's version on the server. The next edit starts from the
    // same row, so the client must have taken over the new version, or its own save would look
    // like a colleague's.
    await manager().commitRow(row);
    expect(await readQueue()).toEqual([]);
    phone.network.goOffline();
    // Two fields are edited offline, and the colleague changes one of them. If the server wins,
    // PhoneNumber becomes "Theirs" while NextStep keeps "Mine, offline". With the other policy the
    // entry waits as a conflict, and the phone still shows its own "2".
    row.put('NextStep', 'Mine, offline');
    row.put('PhoneNumber', '2');
    await manager().commitRow(row);
    await sendAsColleague(server, { PhoneNumber: 'Theirs' });
    phone.network.goOnline();
    await offline.PendingTransactionProcessor.getInstance().process();
    const saved = await openAccount();
    expect(saved.get('PhoneNumber')).toBe(policy === SERVER_WIN_POLICY ? 'Theirs' : '2');
    const isAsked = policy === CONFLICT_RESOLUTION_POLICY;
    expect((await readQueue()).map(({ transactionStatus }) => transactionStatus)).toEqual(isAsked ? ['conflict'] : []);
    if (!isAsked) expect(saved.get('NextStep')).toBe('Mine, offline');
    // Deletes the record after the merge, which also requires a current version. The server then
    // answers 404; in the conflict case nothing was deleted, so it answers 200.
    if (!isAsked) await manager().deleteRow(saved);
    expect((await fetch(server.url + accountPath, { headers: signInHeaders })).status).toBe(isAsked ? 200 : 404);
  },
);

test.for([true, false])('notes without a key are neither merged nor duplicated (new record: %s)', async (isNew) => {
  // JSON.stringify serves to walk through the whole library here. The replacer changes the
  // matching objects in place, and the resulting string isn't used.
  const { server, phone } = await start([], SERVER_WIN_POLICY, ({ typeLib }) =>
    JSON.stringify(typeLib, (_, value) => {
      if (value?.id === 'Note' && value.primaryKey) value.primaryKey = '';
      return value;
    }),
  );
  const row = isNew ? await manager().createRow('accounts', DETAIL_VIEW) : await openAccount();
  // The number of notes before the edits, by which the notes that were there already are skipped
  // in the server's answer.
  const count = row.getChildRowCount('Note');
  const addNote = (NoteTxt: string) =>
    Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt });
  phone.network.goOffline();
  row.put('OrganizationName', 'Rook & Son');
  addNote('QQ==');
  addNote('Qg==');
  await manager().commitRow(row);
  // The third note is committed while the first two are still waiting. Without a key, nothing but
  // the client's own bookkeeping tells that those two must not be sent again with it.
  addNote('Qw==');
  await manager().commitRow(row);
  phone.network.goOnline();
  // The server stores what the request contains, but the answer is lost. The client then has to
  // recognize its notes without a key instead of sending them again.
  server.fail({ on: 'POST /crmRestApi/*', drop: 'after the work' });
  const send = () => offline.PendingTransactionProcessor.getInstance().process();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  // The 10 accounts of the seed have keys that end in 01 to 10, so the new one ends in 11:
  // 300100000000001 becomes 300100000000011.
  const path = isNew ? accountPath.replace(/01$/, '11') : accountPath;
  const answer = await fetch(`${server.url}${path}/child/Note?limit=99`, { headers: signInHeaders });
  const { items } = await answer.json();
  const texts = items.slice(count).map((item: { readonly NoteTxt: string }) => item.NoteTxt);
  // Sorted, because the order in which the notes arrive doesn't matter. A duplicate or a lost note
  // would change the list.
  expect(texts.sort()).toEqual(['QQ==', 'Qg==', 'Qw==']);
});

test("an edit doesn't overwrite a field that a colleague has emptied, even if the server omits empty fields", async () => {
  const { server, phone } = await start([]);
  const { prototype } = connection.RequestHandler;
  const { invokeAction } = prototype;
  const spy = vi.spyOn(prototype, 'invokeAction');
  onTestFinished(() => spy.mockRestore());
  // Removes the fields that are null from each answer, so an emptied field looks the same as one
  // that the server doesn't mention.
  spy.mockImplementation(async function (this: connection.RequestHandler, ...call) {
    const answer = await invokeAction.apply(this, call);
    const values = Object.entries(Object(answer?.data)).filter(([, value]) => value !== null);
    return answer && Object.assign(answer, { data: Object.fromEntries(values) });
  });
  const row = await openAccount();
  // Saved online first, so the phone knows "Call" as the server's value. When the field is later
  // missing from an answer, this must count as a change by the colleague, who then wins over
  // "Visit".
  row.put('NextStep', 'Call');
  await manager().commitRow(row);
  phone.network.goOffline();
  row.put('NextStep', 'Visit');
  await manager().commitRow(row);
  await sendAsColleague(server, { NextStep: null });
  phone.network.goOnline();
  await offline.PendingTransactionProcessor.getInstance().process();
  expect((await openAccount()).get('NextStep') ?? null).toBeNull();
});

test('new tasks appear in the list of tasks even if the definition has no default value that marks them as tasks', async () => {
  await start(['criteria-only']);
  const task = await manager().createRow('tasks', DETAIL_VIEW);
  // Only the subject is set here. What makes the record a task has to be added by the client, or
  // the list of tasks wouldn't contain it.
  task.put('Subject', 'Call the harbor master');
  await manager().commitRow(task);
  const tasks = await manager().fetchObjects('tasks', LIST_VIEW, ['default'], {}, '', 0, 100, remote);
  expect(tasks.getRows().map((row) => row.get('Subject'))).toContain('Call the harbor master');
});

test("searches use the search service's own name for the attribute that distinguishes appointments", async () => {
  await start(['search-names']);
  const savedSearches = await services.ElasticDataProvider.getInstance().getListOfSavedSearches('tasks');
  expect(savedSearches.map(({ name }) => name)).toContain('My open tasks');
  await screens.HomePageCardsLoader.getInstance().getHomePageCards('home', 'appointments');
  const card = () => state.store.getState().home.appointments;
  // A card that doesn't exist yet gives undefined, which isn't false, so the wait also covers the
  // time before loading starts.
  await vi.waitUntil(() => card()?.isRemoteLoading === false, { timeout: 20_000 });
  expect(card()?.data?.rows).not.toEqual([]);
});

test("related records are found even if the definition has no query for them, and a failure isn't shown as an empty list", async () => {
  await start(['no-parent-queries']);
  const account = await openAccount();
  // Changed in memory and not saved. The commas and the word "and" must stay part of one value
  // when the name is used in a query below.
  account.put('OrganizationName', 'Ice, salt and rope');
  // Loads the records related to a parent and returns their state. In fieldMapping, the name is a
  // field of the related record and the value a field of the parent: AccountId: 'PartyId' finds
  // tasks whose AccountId is the account's key. The wait also ends at "failed", so that the caller
  // can check errors.
  const read = async (objectName: string, fieldMapping?: Readonly<Record<string, string>>, parent = account) => {
    const context = { parentState: { objectName: parent._getResourceName() } };
    const request = { objectName, query: { fieldMapping }, context, row: parent.getCurrentValues() };
    await state.store.dispatch(actions.fetchRelatedObjects('page', objectName, request));
    const entry = () => state.store.getState().detail.page?.related?.[objectName];
    await vi.waitUntil(() => entry()?.stage === 'final' || entry()?.stage === 'failed');
    return entry();
  };
  const tasks = (await read('tasks', { AccountId: 'PartyId' }))?.data?.getRows() ?? [];
  expect(tasks.length).toBeGreaterThan(0);
  // A set with a single element proves that each row is a task and belongs to this account.
  expect(new Set(tasks.map((row) => `${row.get('ActivityFunctionCode')} ${row.get('AccountId')}`))).toEqual(
    new Set([`TASK ${account.getPrimaryKeyValue()}`]),
  );
  expect((await read('contacts'))?.data?.getRowCount()).toBeGreaterThan(0);
  const task = await manager().createRow('tasks', DETAIL_VIEW);
  task.put('Subject', 'Ice, salt and rope');
  await manager().commitRow(task);
  expect((await read('tasks', { Subject: 'OrganizationName' }))?.data?.getRowCount()).toBe(1);
  // This opportunity was never saved, so it can't have contacts. The result must be an empty list,
  // not contacts of other records.
  const deal = await manager().createRow('opportunities', DETAIL_VIEW);
  expect(await read('contacts', undefined, deal)).toMatchObject({ stage: 'final', data: { rows: [] } });
  // Where the relation can't be determined, the state must contain an error that names the object,
  // so the user doesn't take it for an empty list.
  expect(await read('products')).toMatchObject({ error: expect.stringContaining('products') });
});

test('changing a status loads its list of reasons, even if the server reports no version', async () => {
  await start(['no-version']);
  const row = await manager().createRow('opportunities', DETAIL_VIEW);
  // Set before the action, because the value selects the list: the result is stored under the
  // field's name followed by "_WON".
  row.put('StatusCode', 'WON');
  await state.store.dispatch(actions.refreshParentLov({ objectName: 'opportunities', row }, 'StatusCode'));
  const list = () => state.store.getState().lov.opportunities?.ReasonWonLostCode_WON;
  await vi.waitUntil(() => list()?.isLoading === false);
  expect(list()?.data?.map(({ LookupCode }) => LookupCode)).toContain('SERVICE_WON');
});

test('without a search service, searches ignore upper and lower case, and lists do not request the service again', async () => {
  const { server } = await start(['no-search', 'exact-case', 'exact-booleans']);
  const search = async (searchText: string, resourceNames: readonly string[]) => {
    await state.store.dispatch(actions.searchObjects('search', undefined, { searchText, resourceNames }));
    const entry = () => state.store.getState().search.search;
    await vi.waitUntil(() => entry()?.stage === 'final' || entry()?.stage === 'failed', { timeout: 20_000 });
    expect(entry()?.error).toBeUndefined();
    return (
      entry()
        ?.data?.getRows()
        .map((row) => row.get('OrganizationName')) ?? []
    );
  };
  const account = await openAccount();
  const name = String(account.get('OrganizationName'));
  // The same name is searched in lower case among accounts, and then in upper case without naming
  // a resource, where other matches may appear beside it.
  expect(await search(name.toLowerCase(), ['accounts'])).toEqual([name]);
  expect(await search(name.toUpperCase(), [])).toContain(name);
  // The searches above may have tried the service, so the log is cleared to count just what the
  // two lists request.
  server.requests.clear();
  const request = { objectName: 'accounts', useElastic: true } as const;
  for (const key of ['first', 'second']) {
    await state.store.dispatch(actions.fetchObjects(key, request));
    await vi.waitUntil(() => state.store.getState().list[key]?.stage === 'final');
  }
  expect(server.requests.to('* /searchApi/*')).toEqual([]);

  // With a server that is strict about booleans, a filter on true has to be written in the form it
  // accepts. Otherwise the list would end with an error.
  const optedOut = { id: 'DoNotContactFlag', operator: 'equals', value: true };
  const listed = { objectName: 'contacts', query: { dynamicParams: [optedOut] } };
  await state.store.dispatch(actions.fetchObjects('contacts', listed));
  await vi.waitUntil(() => state.store.getState().list.contacts?.isRemoteLoading === false);
  expect(state.store.getState().list.contacts?.error).toBeUndefined();
});

test.for([403, 404, 501])(
  'lists do not ask again for a search service that answers %i, until another user signs in',
  async (status) => {
    const { server } = await connect(seedWithKim, []);
    server.fail({ on: '* /searchApi/*', status, times: Number.POSITIVE_INFINITY });
    // Clears the log, loads one list completely and returns how many requests went to the search
    // service. Each list needs its own key, as a finished list under the same key would end the
    // wait at once.
    const countRequestsOfList = async (key: string) => {
      server.requests.clear();
      await state.store.dispatch(actions.fetchObjects(key, { objectName: 'accounts', useElastic: true }));
      await vi.waitUntil(() => state.store.getState().list[key]?.stage === 'final');
      return server.requests.to('* /searchApi/*').length;
    };
    await signIn();
    // This list may still ask the service, so its count is ignored. From its failure the client
    // has to learn not to ask for the second list.
    await countRequestsOfList('first');
    expect(await countRequestsOfList('second')).toBe(0);
    await util.Utility.syncAndFlushAll();
    server.requests.clear();
    // What was learned for the first user must not apply to Kim, who may have other rights.
    // Signing in is enough to cause a new request, which may come a little later, hence the poll.
    await signIn(asKim);
    await expect.poll(() => server.requests.to('* /searchApi/*')).not.toEqual([]);
  },
);
