/*
 * Checks that successful answers with the wrong content don't replace what the device has stored.
 * The first test runs a read normally, once per wrong body, and finally offline, and expects the
 * same data throughout. The second does so for the settings, user and access data, signing in
 * again under each wrong body. In both, the comparison data must be read before the first fault
 * starts.
 */
import { sampleSeed } from 'crm-server';
import { expect, test, vi } from 'vitest';
import { actions, model, security, services, state } from 'vkcore';
import { connect, signIn } from './support.ts';

const { store } = state;
let screens = 0;

/** Returns the data that a new screen shows in the end. */
async function show(
  slice: 'list' | 'search' | 'bi' | 'lumafact',
  read: (key: string) => ReturnType<typeof actions.fetch>,
) {
  // The counter belongs to the module because the store does too. A reused key would find an entry
  // that is already final, and the wait below would end at once with old data.
  const key = `screen${screens++}`;
  const entry = () => store.getState()[slice][key];
  await store.dispatch(read(key));
  // A failed read ends the wait too, and its data is returned all the same. The comparison
  // therefore covers what a screen shows after a failure.
  await vi.waitUntil(() => ['final', 'failed'].includes(String(entry()?.stage)));
  return entry()?.data;
}

/**
 * Reduces a page of rows to sorted keys, so that the order of the rows doesn't count. Other values
 * pass through unchanged, such as undefined if a screen ends without data.
 */
const keysOf = (page: unknown) =>
  page instanceof model.CollectionOfRows
    ? page
        .getRows()
        .map((row) => String(row.getPrimaryKeyValue()))
        .sort()
    : page;

const list = async (objectName: string, queryId?: string) =>
  keysOf(await show('list', (key) => actions.fetch(key, { objectName, elastic: { queryId } })));
const search = async () =>
  keysOf(await show('search', (key) => actions.searchObjects(key, undefined, { searchText: 'Adare' })));

/**
 * Returns the values from the store and from the provider, so that a wrong answer is noticed in
 * either place.
 */
async function fetchAccountTypes() {
  await store.dispatch(actions.fetchLovRemote({ objectName: 'accounts' }, 'Type'));
  const stored = await vi.waitUntil(() => services.LOVDataProvider.getInstance().getLov('accounts', 'Type'));
  return [store.getState().lov.accounts?.Type?.data, stored.getData()];
}

/** Answers that something other than the service may send. */
const bodies = ['{}', '[]', 'null', '"OK"', '{"data":{}}', '{"items":{}}', ''];

const path = '/shared/Sales/Pipeline by stage';
const companyId = String(sampleSeed.resources.accounts?.records[0]?.LumafactCompanyId);
const withGraphQL = { enableGQL: true, graphQLApiKey: 'key of the test' };

test.for<[string, () => Promise<unknown>, model.VKCoreProperties?]>([
  ['a list', () => list('accounts')],
  ['a saved search', () => list('accounts', 'my-accounts')],
  ['a search', search],
  ['a list by GraphQL', () => list('opportunities'), withGraphQL],
  ['a saved search by GraphQL', () => list('opportunities', 'open-opportunities'), withGraphQL],
  ['a search by GraphQL', search, withGraphQL],
  ['a list of values', fetchAccountTypes],
  ['a report', () => show('bi', (key) => actions.fetchBIReport(key, { biQuery: { path } }))],
  ['news', () => show('lumafact', (key) => actions.fetchLumafact(key, { lumafactQuery: { companyId, offset: 0 } }))],
])("an answer that isn't from the service doesn't replace %s on the device", async ([, read, properties]) => {
  const { server, phone } = await connect();
  await signIn(properties);
  const dataBefore = await read();
  // Guards against comparing nothing with nothing: an empty list becomes "[]", which has no digit
  // and fails here.
  expect(JSON.stringify(dataBefore)).toMatch(/\d/);
  for (const body of bodies) {
    const headers = { 'content-type': 'application/json' };
    const endFault = server.fail({ on: '* /*', status: 200, body, headers, times: Infinity });
    // The body serves as the message, so that a failure names the answer that caused it.
    expect(await read(), body).toEqual(dataBefore);
    endFault();
  }
  phone.network.goOffline();
  // Offline, the data can't come from a fresh answer, so this shows what the device kept after the
  // wrong bodies.
  expect(await read()).toEqual(dataBefore);
});

test("at the start, answers that aren't from the server don't change the stored data of the company and the user", async () => {
  const { server } = await connect();
  const read = async () => [
    await (await services.AppSettingsProvider.getInstance()).getAppSettings(),
    services.UserSettingsProvider.getInstance().getLocalUserSettings(),
    services.UserInfoProvider.getInstance().getLocalUserInfo(),
    services.AccessControlProvider.getInstance().getLocalUserAccess(),
    services.NamedRoutesProvider.getInstance().getLocalNamedRoutes(),
  ];
  await signIn();
  await expect.poll(read).not.toContain(undefined);
  const dataBefore = await read();
  for (const body of bodies) {
    const headers = { 'content-type': 'application/json' };
    const endFault = server.fail({ on: '* /*', status: 200, body, headers, times: Infinity });
    await signIn();
    // The fault must last until this has settled. If it ended right after the sign-in, updates
    // still under way could get proper answers and hide a change made by a wrong one.
    await security.AuthenticationManager.getInstance().upToDate;
    endFault();
    expect(await read(), body).toEqual(dataBefore);
  }
});
