/*
 * Checks that paging through a list neither skips nor repeats records when they are changed,
 * removed or hidden, or when the phone goes offline. A helper creates numbered customers, opens
 * the first page of 50 and returns functions that read or scroll the list through the store.
 * Scrolling repeats the action for the next page until the list says that there are no more.
 */
import { createSeed, type Dialects } from 'crm-server';
import { expect, test, vi } from 'vitest';
import { actions, type model, state } from 'vkcore';
import { connect, signIn } from './support.ts';

const { store } = state;
const request = { objectName: 'accounts', query: { name: ['customers'] }, orderBy: 'default' };
const listRoute = { ...request, type: 'list', autoRefresh: true };

/** Opens a list of customers, sorted by name. */
async function openList(count = 125, dialects?: Dialects) {
  const seed = createSeed({ accounts: 10 });
  const accounts = seed.resources.accounts;
  const records = Array.from({ length: count }, (_, index) => {
    // Padding makes the order by name equal the order by number: without it, Customer 10 would
    // sort before Customer 2.
    return { PartyId: index + 1, OrganizationName: `Customer ${String(index + 1).padStart(3, '0')}`, Type: 'CUSTOMER' };
  });
  if (!accounts) throw new Error('The sample has no accounts');
  const resources = { ...seed.resources, accounts: { ...accounts, records } };
  const { handler, phone, server } = await connect({ ...seed, resources }, dialects);
  await signIn();
  const entry = () => store.getState().list.screen;
  // Remembers the current data object and waits until another one has replaced it and the stage is
  // final. Checking the stage alone could succeed at once with the result of the previous fetch.
  const dispatchAndWait = async (action: ReturnType<typeof actions.fetch>) => {
    const before = entry()?.data;
    await store.dispatch(action);
    await vi.waitUntil(() => entry()?.data !== before && entry()?.stage === 'final', 5000);
  };
  await dispatchAndWait(actions.fetch('screen', request));
  return {
    handler,
    phone,
    server,
    openAgain: () => dispatchAndWait(actions.fetch('screen', request)),
    hasMore: () => entry()?.data?.hasMore,
    rows: () => entry()?.data?.getRows() ?? [],
    async scrollToEnd() {
      // The limit of nine further pages ends the loop if hasMore never becomes false. For 125
      // customers in pages of 50, two are enough.
      for (let pages = 0; entry()?.data?.hasMore && pages < 9; pages++) {
        await dispatchAndWait(actions.fetchNext('screen', request));
      }
    },
  };
}

const remove = (row: model.Row) => store.dispatch(actions.deleteRow('screen', listRoute, row));
const removeFromCustomers = (row: model.Row) => {
  row.put('Type', 'PROSPECT');
  return store.dispatch(actions.commitRow('screen', listRoute, row));
};

// Once ten of the first 50 customers are gone, the 51st is at position 41 on the server, so asking
// from offset 50 would skip ten. Deleted rows leave 115, whereas changed rows stay in the open
// list and the total remains 125.
test.for([
  ['deleted', remove, 115],
  ['changed so that they leave it', removeFromCustomers, 125],
] as const)('scrolling through a list skips no records after some were %s', async ([, write, count]) => {
  const list = await openList();
  for (const row of list.rows().slice(0, 10)) await write(row);
  await list.scrollToEnd();
  expect(new Set(list.rows().map((row) => row.get('OrganizationName'))).size).toBe(count);
  expect(list.rows()).toHaveLength(count);
});

test('a list ends where the server has no more records, even if it had more when the list was opened', async () => {
  const { handler, hasMore, rows, scrollToEnd } = await openList(51);
  expect(hasMore()).toBe(true);
  const url = `${handler.getCrmRestApiUrl()}/accounts/51`;
  // Deleting through the handler bypasses the store, so the open list still expects a second page.
  expect((await handler.doFetch(url, 'DELETE', undefined, await handler.getRequestHeaders())).ok).toBe(true);
  await scrollToEnd();
  expect([rows().length, hasMore()]).toEqual([50, false]);
});

test.for<[string, Dialects]>([
  ['at most 25 at a time', ['short-pages']],
  ['fewer than requested, because some are hidden from the user', ['hidden-records']],
  ['at most 25 at a time, hides some of them, and allows caching', 'strict'],
])('scrolling loads all customers, also offline, if the server returns %s', async ([, dialects]) => {
  const { phone, rows, openAgain, scrollToEnd } = await openList(125, dialects);
  const names = () => rows().map((row) => row.get('OrganizationName'));
  await scrollToEnd();
  const all = names();
  expect([all.length, new Set(all).size]).toEqual([125, 125]);
  phone.network.goOffline();
  await openAgain();
  await scrollToEnd();
  expect(names()).toEqual(all);
});

test('a list continues after a page without visible records, and ends if nothing follows', async () => {
  const { server, rows, hasMore, scrollToEnd } = await openList();
  const emptyPage = { status: 200, body: { items: [], count: 0, hasMore: true, limit: 50, offset: 50 } };
  server.fail({ on: 'GET /crmRestApi/resources/latest/accounts', asks: 'offset=50', ...emptyPage });
  // The first page gives 50 customers, the empty one none, and the page from offset 100 the last
  // 25.
  await scrollToEnd();
  // The server skipped 50 of the 125 customers.
  expect([rows().length, hasMore()]).toEqual([75, false]);
});

test('a saved search that was only partly loaded does not end offline, and continues online', async () => {
  const { phone } = await openList();
  const search = { objectName: 'accounts', useElastic: true, elastic: { queryId: 'customers' } };
  const entry = () => store.getState().list.search;
  const isFinal = () => entry()?.stage === 'final';
  // Unlike the helper in openList, this doesn't wait for a new data object, because the offline
  // attempt adds no rows.
  const dispatchAndWait = async (action: ReturnType<typeof actions.fetch>) => {
    await store.dispatch(action);
    await vi.waitUntil(isFinal, 5000);
    return [entry()?.data?.rows.length, entry()?.data?.hasMore];
  };
  await dispatchAndWait(actions.fetch('search', search));
  phone.network.goOffline();
  // hasMore must stay true here, or the list could not continue from 50 to 100 once the phone is
  // online.
  expect(await dispatchAndWait(actions.fetchNext('search', search))).toEqual([50, true]);
  phone.network.goOnline();
  expect(await dispatchAndWait(actions.fetchNext('search', search))).toEqual([100, true]);
  expect(await dispatchAndWait(actions.fetchNext('search', search))).toEqual([125, false]);
});
