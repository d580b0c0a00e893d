/*
 * Tests how recently opened records, the current record and favorites shape the lists that the
 * core offers. Before each test, a phone connects to its own server and signs in. The tests then
 * open or mark records through store actions and read the outcome from the smart access provider,
 * the data manager or the store. They wait until an opened record is listed before they go on,
 * because the order of opening decides the order of the list.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, type model, offline, services, state, util } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, signIn, signInHeaders } from './support.ts';

const { store } = state;
const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const key = 'home';

const namesOf = (page: model.CollectionOfRows | undefined) =>
  page?.getRows().map((row) => row.getPrimaryDisplayAttributeName());

const fetchPage = (resource: string, viewType: string, values = {}) =>
  new services.DataManager().fetchObjects(resource, viewType, ['default'], values, undefined, 0, 5, remote);

let provider: offline.SmartAccessDataProvider;

beforeEach(async () => {
  await connect();
  await signIn();
  provider = offline.SmartAccessDataProvider.getInstance();
});

test('recently opened records are listed latest first, and come first in smart lists', async () => {
  const page = await fetchPage('accounts', LIST_VIEW);
  // The test needs at least three accounts on the page. The defaults just keep the names typed as
  // strings.
  const [first = '', second = '', third = '', ...others] = namesOf(page) ?? [];
  const open = async (name: string) => {
    const PartyId = page
      .getRows()
      .find((row) => row.get('OrganizationName') === name)
      ?.getPrimaryKeyValue();
    await store.dispatch(actions.fetchDetail(key, { objectName: 'accounts', query: { params: { PartyId } } }));
    // Waits until this record leads the recents, so that the next one is surely opened later.
    await vi.waitUntil(async () => namesOf(await provider.getRecents())?.[0] === name);
  };
  await open(second);
  await open(third);
  const PartyId = await createOffline('accounts', { OrganizationName: 'Zest & Peel' });
  await store.dispatch(actions.fetchDetail(key, { objectName: 'accounts', query: { params: { PartyId } } }));
  // Two accounts were opened before, so the third entry is the record created offline.
  await vi.waitUntil(async () => (await provider.getRecents())?.getRowCount() === 3);
  await store.dispatch(actions.fetchRecents(key));
  expect(namesOf(store.getState().recents[key]?.data)).toEqual(['Zest & Peel', third, second]);

  // Works on a clone, so that a reordering in place couldn't alter the page that the next
  // comparison uses.
  const arranged = await provider.reorderingList(page.clone(), 'mergeWithFavoritesRecents');
  // The page began with first, second, third. The two opened accounts move to the front, latest
  // first, and the others keep their order. The record created offline is the most recent of all,
  // but isn't added, since the page doesn't contain it.
  expect(namesOf(arranged)).toEqual([third, second, first, ...others]);
  expect(namesOf(await provider.reorderingList(page.clone(), 'byName'))).toEqual(namesOf(page));
});

test('a record created offline is still listed as recently opened after it was sent to the server', async () => {
  const PartyId = await createOffline('accounts', { OrganizationName: 'Zest & Peel' });
  await store.dispatch(actions.fetchDetail(key, { objectName: 'accounts', query: { params: { PartyId } } }));
  const opened = async () => namesOf(await new services.DataManager().getRecentSearches('accounts'));
  await vi.waitUntil(async () => (await opened())?.length === 1);
  await store.dispatch(actions.processPendingTransactionQ());
  const manager = await offline.PersistenceManager.getInstance();
  await vi.waitUntil(async () => (await manager.getCreatedRecords()).length === 1);
  // The record was opened before it was sent, and that entry must still lead to it afterwards.
  expect(await opened()).toEqual(['Zest & Peel']);

  const [first] = (await fetchPage('accounts', LIST_VIEW)).getRows();
  const [created] = await manager.getCreatedRecords();
  // Logs an account from the server, then the created record by the key in its creation entry. The
  // created record is listed already, so it must move to the front instead of appearing twice: two
  // names, not three.
  for (const id of [first?.getPrimaryKeyValue(), created?.primaryKey]) {
    await store.dispatch(actions.logRecentItem('accounts', id));
  }
  expect(await opened()).toEqual(['Zest & Peel', first?.get('OrganizationName')]);
});

test('a smart list contains records of the same account as the current one', async () => {
  const [contact] = (await fetchPage('contacts', LIST_VIEW)).getRows();
  const names = ['default'];
  const values = {};
  // Both calls get the same array and object, which are changed in place. The second call must not
  // add 'accounts' again.
  for (const _ of [1, 2]) await provider.updateSmartListQuery(contact, 'opportunities', names, values);
  expect([names, values]).toEqual([['default', 'accounts'], { TargetPartyId: contact?.get('AccountPartyId') }]);
  const [account] = (await fetchPage('accounts', DETAIL_VIEW)).getRows();
  expect(await provider.rowHasContextualItem(contact, 'opportunities')).toBe(true);
  expect(await provider.rowHasContextualItem(account, 'contacts')).toBe(true);
  expect(await provider.rowHasContextualItem(account, 'resources')).toBe(false);
});

test('a new phone shows and stores favorites that were marked on another device', async () => {
  // This is another phone with another server than in `beforeEach`. It signs in only after the
  // favorite was set through the server's API, so it can't know the mark from its own actions.
  const { server } = await connect(undefined, ['no-search']);
  const setFavorite = (method: string, key: unknown) =>
    fetch(`${server.url}/mobileRestApi/favorites/accounts/${key}`, { method, headers: signInHeaders });
  const [account] = (
    await (await fetch(`${server.url}/crmRestApi/resources/latest/accounts`, { headers: signInHeaders })).json()
  ).items;
  await setFavorite('PUT', account.PartyId);
  await signIn();
  const findFavorites = async () =>
    (await fetchPage('accounts', LIST_VIEW)).getRows().filter((row) => row.isFavorite());
  const [favorite, ...others] = await findFavorites();
  if (!favorite) throw new Error('No favorite was found');
  // Compares the keys as strings, so that a number and a string with the same digits count as
  // equal. The empty rest shows that no other account on the page is marked.
  expect([String(favorite.getPrimaryKeyValue()), others]).toEqual([String(account.PartyId), []]);
  await store.dispatch(actions.fetchUserMarkedFavorites(key));
  expect(store.getState().favorites[key]?.data?.getRowCount()).toBe(1);

  const accounts = { objectName: 'accounts', query: { name: ['default'] }, type: 'list' };
  await store.dispatch(actions.toggleFavorite(key, accounts, favorite));
  // The account was marked, so toggling clears the mark, and a new fetch must no longer show it.
  expect(await findFavorites()).toEqual([]);
});
