/*
 * Checks that lists and records look the same whether the server or the device answers. Most tests
 * load something online, go offline, and compare the local result with the earlier one. Others
 * create records that are still unsent, or change data on the server behind the device's back, and
 * check that both sources take this into account. The connection and the data manager are shared
 * variables that are renewed before each test, and the helpers read them when called.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, model, offline, services, state, util } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, LIST_VIEW, DETAIL_VIEW } = util.Constants;
type Source = typeof local | typeof remote;

let signedIn: SignedInPhone;
let manager: services.DataManager;

beforeEach(async () => {
  signedIn = await connect();
  await signIn();
  manager = new services.DataManager();
});

interface ListOptions {
  readonly query?: string;
  readonly values?: Record<string, unknown>;
  readonly order?: string;
  readonly offset?: number;
}

/**
 * Pages have 20 rows, so an offset of 20 is the second page. Without options this is the first
 * page of the default query in the default order.
 */
const fetchAccounts = (
  source: Source,
  { query = 'default', values, order = 'default', offset = 0 }: ListOptions = {},
) => manager.fetchObjects('accounts', LIST_VIEW, [query], values, order, offset, 20, source);

/** The parts of a page that a list shows. */
const shown = (page: model.CollectionOfRows) => ({
  names: page.getRows().map((row) => row.get('OrganizationName')),
  hasMore: page.getHasMore(),
  offset: page.getOffset(),
});

/**
 * Stores the record directly as a pending write instead of committing it. This makes it an unsent
 * record even while the phone is online, which some tests rely on. The returned row supplies the
 * key under which the record can be found.
 */
async function createAccountOffline(values: Record<string, unknown>): Promise<model.Row> {
  const row = await manager.createRow('accounts', DETAIL_VIEW);
  Object.assign(row.getCurrentValues(), values);
  const { id, typeDefinition } = row.getDefinition();
  const pendingWrite = { objectType: 'accounts', typeName: id, modifiedPayload: row.getChanges() };
  await (await offline.PersistenceManager.getInstance()).createObjectLocally(
    Object.assign(new offline.PendingTransactionQDescrip(), pendingWrite),
    Object.assign(new offline.ObjectDescrip(), { objectType: 'accounts', payload: {} }),
    typeDefinition.primaryKey,
    row,
  );
  return row;
}

const inAdare: ListOptions = { query: 'simpleSearch', values: { City: 'Adare' } };

// The cases cover the first page, a later page, another query with its own order, and a search
// with values. A stored answer has to be told apart by all of these.
test.for([{ offset: 0 }, { offset: 20 }, { query: 'customers', order: 'City' }, inAdare])(
  'a list loaded online is the same offline: %o',
  async (options) => {
    const online = shown(await fetchAccounts(remote, options));
    // Two empty lists would also be equal, so the online list must contain something.
    expect(online.names.length).toBeGreaterThan(0);
    signedIn.phone.network.goOffline();
    expect(shown(await fetchAccounts(local, options))).toEqual(online);
  },
);

test.for([
  { list: 'list', read: actions.fetch },
  {
    list: 'calendar',
    read: (key: string, request: Parameters<typeof actions.fetch>[1]) =>
      actions.fetchCalendarInRange(key, request, '', '', 'day', 'append'),
  },
])('a record that another user has deleted leaves all lists once a $list comes without it', async ({ list, read }) => {
  const { handler } = signedIn;
  // Loads the list through the store, as opposed to the manager, and waits until its state has
  // settled.
  const show = async () => {
    await state.store.dispatch(read(list, { objectName: 'accounts' }));
    await vi.waitUntil(() => state.isSettled(state.store.getState().list[list]));
  };
  const customers = { query: 'customers' };
  // This account is taken from the customers query, while show reads another list. Its
  // disappearance from the customers therefore proves that the deletion reaches lists that weren't
  // reloaded.
  const [row] = (await fetchAccounts(remote, customers)).getRows();
  const name = row?.get('OrganizationName');
  await show();
  const url = `${handler.getCrmRestApiUrl()}/accounts/${row?.getPrimaryKeyValue()}`;
  // The request goes straight to the server, so the device still lists the account until the next
  // show.
  expect((await handler.doFetch(url, 'DELETE', {}, await handler.getRequestHeaders())).ok).toBe(true);
  expect(shown(await fetchAccounts(local, customers)).names).toContain(name);
  await show();
  // The record may be removed after the list has settled, so the check is repeated until it holds.
  await expect.poll(async () => shown(await fetchAccounts(local, customers)).names).not.toContain(name);
});

test('records created offline are listed once, at the top, whether the device or the server answers', async () => {
  const before = shown(await fetchAccounts(remote));
  const next = shown(await fetchAccounts(remote, { offset: 20 }));
  signedIn.phone.network.goOffline();
  await createAccountOffline({ OrganizationName: 'Zest & Peel', Type: 'PROSPECT' });
  await createAccountOffline({ OrganizationName: 'Quay Ices', Type: 'CUSTOMER' });
  // The record created last comes first. The two names are added on top of the full page, so with
  // 20 rows before there are 22 now, while hasMore and the offset stay the same.
  const first = { ...before, names: ['Quay Ices', 'Zest & Peel', ...before.names] };
  expect(shown(await fetchAccounts(local))).toEqual(first);
  // The second page must neither repeat the new records nor shift by two rows because of them.
  expect(shown(await fetchAccounts(local, { offset: 20 }))).toEqual(next);
  // This query was never fetched, so the device searches its records.
  const localCustomers = shown(await fetchAccounts(local, { query: 'customers' }));

  signedIn.phone.network.goOnline();
  expect(shown(await fetchAccounts(remote))).toEqual(first);
  expect(shown(await fetchAccounts(remote, { offset: 20 }))).toEqual(next);
  const customers = shown(await fetchAccounts(remote, { query: 'customers' }));
  // Only 'Quay Ices' has the type CUSTOMER. The unsent records have to be matched against the
  // query even when the server answers, as it doesn't know them yet.
  expect([localCustomers.names[0], customers.names[0]]).toEqual(['Quay Ices', 'Quay Ices']);
  expect(customers.names).not.toContain('Zest & Peel');
});

/** Adds the query "near", which the device can't run. */
async function addFinder(): Promise<void> {
  const shape = await manager.getShapeDefinition('accounts', LIST_VIEW);
  shape.getQueries().set('near', new model.Query({ id: 'near', type: 'finder', finder: 'NearMe' }));
}

test('without a stored answer, queries search the records on the device, and finders return nothing', async () => {
  // The expected names are filtered from the page that was just loaded, in its order, because the
  // device can search only what it has stored.
  const accountsInAdare = (await fetchAccounts(remote)).getRows().filter((row) => row.get('City') === 'Adare');
  expect(accountsInAdare).not.toEqual([]);
  await addFinder();
  signedIn.phone.network.goOffline();
  const names = accountsInAdare.map((row) => row.get('OrganizationName'));
  expect(shown(await fetchAccounts(local, inAdare))).toEqual({ names, hasMore: false, offset: 0 });
  expect(shown(await fetchAccounts(local, { query: 'near' })).names).toEqual([]);
});

test("a list that the device can't determine isn't reported as empty", async () => {
  await fetchAccounts(remote);
  await addFinder();
  signedIn.phone.network.goOffline();
  const [neverFetched, neverQueried, empty] = [
    await manager.fetchObjects('assets', LIST_VIEW, ['default'], {}, 'default', 0, 20, local),
    await fetchAccounts(local, { query: 'near' }),
    await fetchAccounts(local, { query: 'simpleSearch', values: { City: 'Nowhere' } }),
  ];
  // All three pages have no rows, and getQuerySuccessful makes the difference. It is false when
  // the device has no basis for an answer, and true for 'Nowhere', where it searched its accounts
  // and none matched.
  expect([neverFetched, neverQueried, empty].map((page) => [page.getRowCount(), page.getQuerySuccessful()])).toEqual([
    [0, false],
    [0, false],
    [0, true],
  ]);
});

test('an appointment created offline becomes a call to log as soon as it is over', async () => {
  const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
  for (const [Subject, start] of [
    ['Held', -2],
    ['To come', 2],
  ] as const) {
    // Each appointment takes an hour. 'Held' ran from two hours ago to one hour ago, so it is
    // over, and 'To come' starts in two hours.
    const times = { ActivityStartDate: inHours(start), ActivityEndDate: inHours(start + 1) };
    await createOffline('appointments', { Subject, ...times });
  }
  const subjects = async (resource: string, query: string, source: Source) => {
    const page = await manager.fetchObjects(resource, LIST_VIEW, [query], {}, undefined, 0, 100, source);
    // Keys of records created offline contain 'local'. This leaves out the appointments that the
    // server already had.
    const createdOffline = page.getRows().filter((row) => String(row.getPrimaryKeyValue()).includes('local'));
    return createdOffline.map((row) => row.get('Subject'));
  };
  for (const source of [local, remote] as const) {
    // 'Held' is listed as a call to log and also remains an appointment. Neither record may appear
    // among the tasks, although all of these are activities.
    expect(await subjects('callsToLog', 'defaultCTL', source)).toEqual(['Held']);
    expect(await subjects('appointments', 'default', source)).toEqual(['To come', 'Held']);
    expect(await subjects('tasks', 'default', source)).toEqual([]);
  }
});

test('one of several search values may contain a comma', async () => {
  const { handler } = signedIn;
  // Splitting the first name at its comma would give 'Byrne', which is the name of the second
  // account. That account would then be found by mistake.
  const names = ['Byrne, Daly & Co', 'Byrne'];
  for (const OrganizationName of names)
    await handler.post(`${handler.getCrmRestApiUrl()}/accounts`, { OrganizationName });
  const options = { query: 'simpleSearch', values: { OrganizationName: [names[0], 'Nobody'] } };
  expect(shown(await fetchAccounts(remote, options)).names).toEqual([names[0]]);
  // Brings the account 'Byrne' onto the device too, so that the local search below could also find
  // it by mistake.
  await fetchAccounts(remote, { query: 'simpleSearch', values: { OrganizationName: 'Byrne' } });
  signedIn.phone.network.goOffline();
  // 'Somebody' in place of 'Nobody' makes this a search that was never fetched. The device has to
  // compare the values itself instead of repeating a stored answer.
  const otherOptions = { ...options, values: { OrganizationName: [names[0], 'Somebody'] } };
  expect(shown(await fetchAccounts(local, otherOptions)).names).toEqual([names[0]]);
});

test('a list that has become empty on the server is also empty offline', async () => {
  expect(shown(await fetchAccounts(remote, inAdare)).names).not.toEqual([]);
  // The first fetch has stored a list with accounts. This empty but successful answer has to
  // replace it, rather than count as no answer.
  signedIn.server.fail({ on: 'GET /crmRestApi/*', status: 200, body: { items: [], hasMore: false } });
  await fetchAccounts(remote, inAdare);
  expect(shown(await fetchAccounts(local, inAdare)).names).toEqual([]);
});

const fetchAccount = async (source: Source, key: unknown) => {
  const page = [undefined, 0, undefined, source] as const;
  return (await manager.fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId: key }, ...page)).getRows();
};

// In lists, unsent records are added at the top even when the server answers. Opening one record
// must not do that, so the existing account has to come back alone.
test('a record created offline is found only by its own key', async () => {
  const key = (await createAccountOffline({ OrganizationName: 'Zest & Peel' })).getPrimaryKeyValue();
  const names = [await fetchAccount(local, key), await fetchAccount(remote, 300100000000001)].map((rows) =>
    rows.map((row) => row.get('OrganizationName')),
  );
  expect(names).toEqual([['Zest & Peel'], ['Ballymore Creamery']]);
});

test("a record's children load in pages, sorted, and are available offline", async () => {
  const { handler, phone } = signedIn;
  // With 25 notes to a page, the 60 notes fill two pages and leave 10 for a third.
  const notes = Array.from({ length: 60 }, (_, index) => ({ NoteTxt: `Note ${index}`, NoteTypeCode: 'GENERAL' }));
  const { data } = await handler.post(`${handler.getCrmRestApiUrl()}/accounts`, {
    OrganizationName: 'Kiln',
    Note: notes,
  });
  const key = (data as { PartyId: number }).PartyId;
  const addPage = (
    row: model.Row | undefined,
    source: Source,
    offset: number,
    sort?: { attribute: string; direction: string }[],
  ) => row && manager.fetchSortedChildObects('Note', row, sort, source, offset, 25);

  const [row] = await fetchAccount(remote, key);
  expect(row?.getChildRowCount('Note')).toBe(25);
  expect([await addPage(row, remote, 25), row?.getChildRowCount('Note')]).toEqual([true, 50]);
  phone.network.goOffline();
  const [localRow] = await fetchAccount(local, key);
  // The record opens with 25 notes again, although 50 were loaded before. The second page then
  // comes from the device.
  expect(localRow?.getChildRowCount('Note')).toBe(25);
  expect([await addPage(localRow, local, 25), localRow?.getChildRowCount('Note')]).toEqual([true, 50]);
  // The third page was never loaded and the phone is offline, so the result is false instead of an
  // error.
  expect(await addPage(localRow, remote, 50)).toBe(false);

  phone.network.goOnline();
  // An offset of 0 with a new order starts the children over, so the rows loaded so far are
  // replaced from the first one on.
  expect(await addPage(localRow, remote, 0, [{ attribute: 'NoteTxt', direction: 'descending' }])).toBe(true);
  // The notes are sorted as text. 'Note 9' and 'Note 8' therefore come before 'Note 59', which
  // would be first if the numbers counted.
  expect([0, 1].map((index) => localRow?.getChildRow('Note', index)?.NoteTxt)).toEqual(['Note 9', 'Note 8']);
});

test("reading a record again returns the server's current values, and an activity's type is found by its key", async () => {
  const [row] = await fetchAccount(remote, 300100000000001);
  const provider = new services.RemoteDataProvider();
  const address = row && provider.findSelfLink(row);
  // Changes the record on the server through its own link, without touching the row. The row keeps
  // its old values and etag, which the reloaded one is compared with.
  await signedIn.handler.invokeCustomMethod(address ?? '', 'PATCH', undefined, { NextStep: 'Visit' });
  const reloaded = row && (await provider.refetchObject(row));
  expect([reloaded?.get('NextStep'), reloaded?.get('Address')]).toEqual(['Visit', row?.get('Address')]);
  expect(reloaded?.getEtag()).not.toBe(row?.getEtag());
  // A record that was never sent has no address on the server, so there is nothing to read again
  // and the call is rejected.
  const unsentRow = await createAccountOffline({ OrganizationName: 'Zest & Peel' });
  await expect(provider.refetchObject(unsentRow)).rejects.toMatchObject({ errorCode: 'NO_LINK_TO_OBJECT' });

  const tasks = await manager.fetchObjects('tasks', LIST_VIEW, ['default'], {}, undefined, 0, 1, remote);
  // The key is passed as text. Here the activity does exist, so its specific type is found.
  const key = String(tasks.getRows()[0]?.getPrimaryKeyValue());
  expect(await manager.findActivityAliasForPrimaryKey(key)).toBe('tasks');
});
