/*
 * Checks what the device does when the search service's answer for a list differs from the records
 * it has stored. It then reads the accounts again in the background, and the tests count these
 * reads next to the searches. Before each test, the device signs in to a fresh server and reads 50
 * accounts, so a first list finds no differences. Changes by other users are sent straight to the
 * server with fetch, and the device learns of them when it opens a list. Since the extra read can
 * come after the list is shown, tests have to wait for the background work before they look at
 * results.
 */
import { type CrmServer, createSeed } from 'crm-server';
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, type model, offline, services, state, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const searchEndpoint = 'POST /searchApi/search';
const accountsEndpoint = 'GET /crmRestApi/resources/latest/accounts';
const jsonHeaders = { ...signInHeaders, 'content-type': 'application/json' };

let signedIn: SignedInPhone;

/**
 * Runs the same query against the device or the server. The remote variant also brings the
 * device's records up to date, which the tests use to get a known starting point.
 */
const fetchDetails = (source: typeof local | typeof remote) =>
  new services.DataManager().fetchObjects('accounts', DETAIL_VIEW, ['default'], {}, '', 0, 50, source);

const listKey = 'list';
const shownRows = () => state.store.getState().list[listKey]?.data?.rows ?? [];

async function openList(): Promise<readonly model.Row[]> {
  await state.store.dispatch(actions.fetch(listKey, { objectName: 'accounts', useElastic: true }));
  await vi.waitUntil(() => state.isSettled(state.store.getState().list[listKey]));
  return shownRows();
}

/**
 * A set with one value proves that all the rows share it, whatever their number.
 */
const phoneNumbersOf = (rows: readonly model.Row[]) => new Set(rows.map((row) => row.get('PhoneNumber')));
const phoneNumbersOnDevice = async () => phoneNumbersOf((await fetchDetails(local)).getRows());

/**
 * Writes to the server past the app, so neither the given rows nor the device's records change.
 */
async function changeAll({ url }: CrmServer, rows: readonly model.Row[], PhoneNumber: string): Promise<void> {
  for (const row of rows) {
    const address = `${url}/crmRestApi/resources/latest/accounts/${row.getPrimaryKeyValue()}`;
    await fetch(address, { method: 'PATCH', headers: jsonHeaders, body: JSON.stringify({ PhoneNumber }) });
  }
}

/** Gives the device enough time to finish its work in the background. */
const untilQuiet = () => new Promise((resolve) => setTimeout(resolve, 300));

beforeEach(async () => {
  const seed = createSeed({ accounts: 50 });
  const offlineSettings = { readEnabled: true, writeEnabled: true, primingEnabled: false, conflictPolicy: 'serverWin' };
  // Replaces just the offline settings and keeps the rest of the seed's settings.
  const settings = { ...seed.app?.settings, offline: offlineSettings };
  signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  await signIn();
  await services.ElasticEntityHandler.getInstance().createEntitiesMap();
  await fetchDetails(remote);
});

/** Returns how many searches and how many reads of accounts the work causes. */
const countRequests = async (work: () => Promise<unknown>) => {
  const count = () =>
    [searchEndpoint, accountsEndpoint].map((endpoint) => signedIn.server.requests.to(endpoint).length);
  const before = count();
  await work();
  await untilQuiet();
  // The order is searches, then reads of accounts: counts that go from [3, 1] to [4, 2] give [1,
  // 1].
  return count().map((now, index) => now - Number(before[index]));
};

test('a list without differences needs one request, and one with 50 changed records needs two', async () => {
  expect(await countRequests(openList)).toEqual([1, 0]);
  const rows = await openList();
  expect(rows).toHaveLength(50);
  await changeAll(signedIn.server, rows, '+353 1');
  // One read covers all 50 changed records; a read for each record would give [1, 50].
  expect(await countRequests(openList)).toEqual([1, 1]);
  expect(await phoneNumbersOnDevice()).toEqual(new Set(['+353 1']));
  expect([shownRows().length, phoneNumbersOf(shownRows())]).toEqual([50, new Set(['+353 1'])]);
  expect(await countRequests(openList)).toEqual([1, 0]);
});

test('a search service whose values always differ causes one more request, not one each time the list opens', async () => {
  const rows = await openList();
  await changeAll(signedIn.server, rows, '+353 1');
  // The device now has the server's true values, so any difference that remains comes from the
  // search service alone.
  await fetchDetails(remote);
  // Repeats the app's own last search to get a genuine answer, which is then altered.
  const { path = '', body } = signedIn.server.requests.to(searchEndpoint).at(-1) ?? {};
  const answer = await fetch(signedIn.server.url + path, {
    method: 'POST',
    headers: jsonHeaders,
    body: JSON.stringify(body),
  });
  // Makes two kinds of lasting difference: a phone number in another format and a city that is
  // missing altogether.
  const text = (await answer.text()).replaceAll('+353 1', '(353) 1').replace(/"City":"[^"]*",?/g, '');
  signedIn.server.fail({ on: searchEndpoint, status: 200, body: JSON.parse(text), times: Number.POSITIVE_INFINITY });
  // The first list can't know that the difference is permanent and reads the accounts once. The
  // second gets the same answer and must not read again.
  expect(await countRequests(openList)).toEqual([1, 1]);
  expect(await countRequests(openList)).toEqual([1, 0]);
  // The list shows the number from the record, not the search service's '(353) 1'.
  expect(phoneNumbersOf(await openList())).toEqual(new Set(['+353 1']));
});

test('a total is current in lists, even if it goes back and forth', async () => {
  const [row] = await openList();
  const address = `${signedIn.server.url}/crmRestApi/resources/latest/opportunities`;
  const send = async (method: string, path: string, values: object) =>
    (await fetch(address + path, { method, headers: jsonHeaders, body: JSON.stringify(values) })).json();
  const TargetPartyId = row?.getPrimaryKeyValue();
  const { OptyId } = await send('POST', '', { Name: 'Cold room', TargetPartyId, Revenue: 1, StatusCode: 'OPEN' });
  const readCount = async () => {
    // Called for its waiting, not its result: the new total may arrive after the list has opened.
    await countRequests(openList);
    const shown = shownRows().find((each) => each.getPrimaryKeyValue() === TargetPartyId);
    return Number(shown?.get('NumberOfOpenOpportunities'));
  };
  // The new open deal is already part of this number, so losing it gives count - 1 and opening it
  // again gives count.
  const count = await readCount();
  // Each value comes up twice, so a difference that was dealt with once must not be ignored when
  // an earlier total returns.
  for (const StatusCode of ['LOST', 'OPEN', 'LOST', 'OPEN']) {
    await send('PATCH', `/${OptyId}`, { StatusCode });
    expect(await readCount()).toBe(StatusCode === 'OPEN' ? count : count - 1);
  }
});

test("if the records can't be read again, the device keeps its values until the list is opened again", async () => {
  const rows = await openList();
  const before = await phoneNumbersOnDevice();
  await changeAll(signedIn.server, rows, '+353 1');
  // The fault hits one request. The first list fails to read the accounts and leaves the device's
  // values alone; the second has to try again rather than regard the difference as settled.
  signedIn.server.fail({ on: accountsEndpoint, status: 500 });
  expect(await countRequests(openList)).toEqual([1, 1]);
  expect(await phoneNumbersOnDevice()).toEqual(before);
  expect(await countRequests(openList)).toEqual([1, 1]);
  expect(await phoneNumbersOnDevice()).toEqual(new Set(['+353 1']));
});

test("a record isn't deleted if a colleague has added a note that the user hasn't seen, even after the list was refreshed", async () => {
  // Read before the colleague adds a note, so this row holds what the user has seen.
  const [row] = (await fetchDetails(local)).getRows();
  if (!row) throw new Error('There is no account');
  const address = `${signedIn.server.url}/crmRestApi/resources/latest/accounts/${row.getPrimaryKeyValue()}`;
  const body = JSON.stringify({ NoteTxt: 'From a colleague' });
  expect((await fetch(`${address}/child/Note`, { method: 'POST', headers: jsonHeaders, body })).status).toBe(201);
  expect(await countRequests(openList)).toEqual([1, 1]);
  // The refresh has brought the device up to date, yet the deletion has to be judged by the older
  // row, which lacks the note.
  await new services.DataManager().deleteRow(row);
  expect((await fetch(address, { headers: jsonHeaders })).status).toBe(200);
});

test("an outdated list doesn't overwrite a saved change, even in a record that the device only knew from a list", async () => {
  const { server, phone } = signedIn;
  const body = JSON.stringify({ OrganizationName: 'Rook & Son', PhoneNumber: '1' });
  // Created after the device has read the accounts, so the next list is the first the device hears
  // of this one.
  await fetch(`${server.url}/crmRestApi/resources/latest/accounts`, { method: 'POST', headers: jsonHeaders, body });
  const row = (await openList()).find((each) => each.get('OrganizationName') === 'Rook & Son');
  const search = server.requests.to(searchEndpoint).at(-1);
  const request = { method: 'POST', headers: jsonHeaders, body: JSON.stringify(search?.body) };
  // Keeps a search answer from before the change, with the phone number '1', to be served again
  // later.
  const outdated = await (await fetch(`${server.url}${search?.path}`, request)).json();
  if (!row) throw new Error('The list lacks the new account');
  phone.network.goOffline();
  row.put('PhoneNumber', '2');
  await new services.DataManager().commitRow(row);
  phone.network.goOnline();
  // Sends the saved change, so it no longer waits in the queue, where it might shield the record
  // from the outdated list.
  await offline.PendingTransactionProcessor.getInstance().process();
  server.fail({ on: searchEndpoint, status: 200, body: outdated });
  // The list also triggers a read of the accounts that could repair a wrong value. It fails here,
  // so the '2' must have survived the list itself.
  server.fail({ on: accountsEndpoint, status: 500 });
  await openList();
  await untilQuiet();
  const values = { PartyId: row.getPrimaryKeyValue() };
  const stored = await new services.DataManager().fetchObjects(
    'accounts',
    DETAIL_VIEW,
    ['default'],
    values,
    '',
    0,
    1,
    local,
  );
  expect(stored.getRows()[0]?.get('PhoneNumber')).toBe('2');
});
