/*
 * Dispatches actions for lists, records, preferences, downloads and favorites, and checks what
 * they leave in the store. The tests script the surroundings through the core: the server's
 * answers, the network, failing file writes and the services that the runtime provides. Some
 * results reach the store in stages, first from the device and then from the server, so the tests
 * wait for a state of the store and not just for the dispatch.
 */
import { DatabaseError, FileError } from 'platform';
import { beforeEach, expect, test, vi } from 'vitest';
import { DataManager } from '../data/manager/dataManager.ts';
import { searchRecords } from '../data/recordServices.ts';
import { registerData } from '../data/register.ts';
import { runScripts } from '../data/scripts.ts';
import { SmartAccessDataProvider } from '../data/smartLists/smartAccessDataProvider.ts';
import { setLoadedDefinition } from '../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../definition/server.testing.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { sampleShape } from '../model/library.testing.ts';
import { Row } from '../model/row.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { urlDownload } from './downloads/urlDownload.ts';
import { fetchCalendarInRange } from './lists/fetchCalendarInRange.ts';
import { fetchElasticObjectsRemote, fetchRecords } from './lists/fetchObjects.ts';
import { fetchShareList, fetchUserMarkedFavorites } from './lists/ownLists.ts';
import { getUserPreference, storeUserPreference } from './preferences.ts';
import { fetchDetail } from './records/fetchDetail.ts';
import { simpleFetchDirect } from './records/simpleFetch.ts';

/**
 * Names the entry that an action fills in its part of the store, such as list.screen.
 */
const key = 'screen';
const deals = { objectName: 'deals' };
const boat = { DealId: 1, Name: 'Boat', Status: 'OPEN' };
const crane = { DealId: 2, Name: 'Crane', Status: 'OPEN' };

const core = useCore();

beforeEach(() => {
  registerData(core.runtime);
  setLoadedDefinition(sampleDefinition('1'));
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  // By default the server knows only the boat, so another name in a result comes from a test's own
  // data.
  core.phone.answers.deals = { data: { items: [boat], hasMore: false } };
});

/**
 * Copies the records, so that writing to a row can't change the constants above.
 */
const pageOf = (...records: readonly object[]) =>
  Object.assign(new CollectionOfRows(), { rows: records.map((values) => new Row(sampleShape(), { ...values })) });
/**
 * Undefined until there is a page, which lets the waits below call it early.
 */
const namesOf = (page: CollectionOfRows | undefined) => page?.getRows().map((row) => row.get('Name'));

test('a list falls back to the business objects when the search service fails', async () => {
  const fetchObjects = vi.fn(async () => pageOf(crane));
  // One mock stands behind all three lookups, so the test doesn't depend on which of them the
  // action calls.
  core.runtime.provide(searchRecords, {
    canAnswer: async () => true,
    fetchObjects,
    search: fetchObjects,
    getSavedSearchResult: fetchObjects,
    removeMismatches: async () => undefined,
    getSavedSearches: async () => [],
    getSortableAttributes: async () => [],
  });
  // A function, not a value, so that each call reads the state of that moment.
  const shown = () => store.getState().list[key];
  const request = { ...deals, useElastic: true };
  await store.dispatch(fetchRecords(key, request));
  await vi.waitUntil(() => shown()?.isRemoteLoading === false);
  expect(namesOf(shown()?.data)).toEqual(['Crane']);

  fetchObjects.mockRejectedValue(new Error('The index is being built'));
  await store.dispatch(fetchRecords(key, request));
  // The mock never returns Boat, so this name shows that the fallback has supplied the list.
  await vi.waitUntil(() => namesOf(shown()?.data)?.includes('Boat'));
  // Called directly, the search rejects, but the list that is already shown stays and gets no
  // error.
  await expect(store.dispatch(fetchElasticObjectsRemote(key, request))).rejects.toThrow('The index is being built');
  expect([namesOf(shown()?.data), shown()?.error]).toEqual([['Boat'], undefined]);
});

test("a list comes from the server when the device can't answer, and shows an error if neither can", async () => {
  // Without its database the device can't answer, so Boat has to come from the server.
  const databaseInUse = new DatabaseError('in-use', 'Another tab has it');
  vi.spyOn(core.runtime.platform.databases, 'open').mockRejectedValue(databaseInUse);
  const shown = () => store.getState().list[key];
  const open = async () => {
    // Set again each time, so that both openings start with the same flag.
    WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
    await store.dispatch(fetchRecords(key, deals));
    // Either stage ends the wait, because this helper serves both the successful and the failing
    // case.
    await vi.waitUntil(() => shown()?.stage === 'final' || shown()?.stage === 'failed');
  };
  await open();
  expect([namesOf(shown()?.data), shown()?.error]).toEqual([['Boat'], undefined]);
  // Takes away the second source too, which leaves only the error.
  core.phone.network.goOffline();
  await open();
  expect(shown()).toMatchObject({ isLoading: false, error: expect.any(String) });
});

test("a record is shown with the changes of the company's scripts, or unchanged if they fail", async () => {
  const shown = () => store.getState().detail[key];
  const open = async () => {
    await store.dispatch(fetchDetail(key, { ...deals, row: boat }));
    await vi.waitUntil(() => shown()?.isRemoteLoading === false);
    return namesOf(shown()?.data);
  };
  // Appends the name of the event, so the result shows both that the script ran and for which
  // event.
  core.runtime.provide(runScripts, async ({ row, event }) => {
    row.put('Name', `${row.get('Name')} ${event}`);
    return row;
  });
  expect(await open()).toEqual(['Boat onFetch']);
  // Replaces the script above. A script that throws loses only its own changes: the record still
  // appears, without an error.
  core.runtime.provide(runScripts, async () => {
    throw new Error('Boat is undefined');
  });
  expect([await open(), shown()?.error]).toEqual([['Boat'], undefined]);
});

test('a simple fetch returns and shows records, and returns undefined when offline', async () => {
  const shown = () => store.getState().simpleFetch[key];
  expect(namesOf(await simpleFetchDirect(key, { ...deals, row: boat }))).toEqual(['Boat']);
  expect(namesOf(shown()?.data)).toEqual(['Boat']);
  core.phone.answers.deals = { status: 500 };
  // A failed request is reported twice: to the caller as a rejection, and in the store as a
  // message.
  await expect(simpleFetchDirect(key, deals)).rejects.toThrow();
  expect([shown()?.isRemoteLoading, shown()?.error]).toEqual([false, expect.any(String)]);
  const before = shown();
  core.phone.network.goOffline();
  expect(await simpleFetchDirect(key, deals)).toBeUndefined();
  // Compares identity: when offline, the entry isn't even replaced, so the message of the failed
  // request remains.
  expect(shown()).toBe(before);
});

test("demo mode lists the user's own records first, and sends no requests", async () => {
  WebStoreFactory.getLocalStore().set('in_demo_mode', 'true');
  // Crane is second in the stored result, so its first place in the list shows that its local id
  // moved it up.
  const found = pageOf(boat, { ...crane, DealId: 'local_1_key' });
  const search = vi.spyOn(DataManager.prototype, 'searchStoredRecords').mockResolvedValue(found);
  await store.dispatch(fetchRecords(key, deals));
  // The spy sits on the prototype, which all instances share, so it's removed as soon as the list
  // is there.
  search.mockRestore();
  expect([namesOf(store.getState().list[key]?.data), core.phone.requestedNames]).toEqual([['Crane', 'Boat'], []]);
});

test('a preference is shown after the device has stored it', async () => {
  const shown = () => store.getState().common.user?.preferences?.colour;
  await store.dispatch(storeUserPreference('colour', 'blue'));
  // Reads the value back, so that the state shows what the device has kept.
  await store.dispatch(getUserPreference('colour'));
  expect(shown()).toEqual({ status: 'success', value: 'blue' });

  core.phone.fail('files.write', new FileError('no-room', 'The device is full'));
  await store.dispatch(storeUserPreference('colour', 'red'));
  expect(shown()?.status).toBe('error');

  // After false has been stored, reading the key reports a missing preference, not the value
  // false.
  await store.dispatch(storeUserPreference('colour', false));
  await store.dispatch(getUserPreference('colour'));
  expect(shown()).toEqual({ status: 'error', error: 'No Preference for key: colour' });
});

test('downloading a document again replaces its file', async () => {
  const shown = () => store.getState().urlDownload[key];
  const download = () =>
    store.dispatch(urlDownload(key, { urlDownloadQuery: { url: 'https://crm.test/orders/order.pdf' } }));
  // The sizes tell the two downloads apart: "Boat" has 4 bytes and "Boat and crane" has 14.
  const contentOf = (text: string) => ({ data: new Blob([text], { type: 'application/pdf' }) });
  core.phone.answers['order.pdf'] = contentOf('Boat');
  await download();
  const first = shown()?.data;
  core.phone.answers['order.pdf'] = contentOf('Boat and crane');
  await download();
  // Apart from the size, everything must equal the first result, so the second download can't have
  // created another entry.
  expect(shown()?.data).toEqual({ ...first, size: 14 });
  core.phone.network.goOffline();
  await download();
  // The dispatch itself resolves, and the failure shows only in the store.
  expect(shown()).toMatchObject({ isLoading: false, error: 'Remote url download request while offline' });
});

test('favorites are limited, and the share list falls back to recently opened records', async () => {
  const recentRecords = pageOf(boat, crane);
  const lists = SmartAccessDataProvider.getInstance();
  vi.spyOn(lists, 'getUserMarkedFavorites').mockResolvedValue(pageOf(boat, crane));
  vi.spyOn(lists, 'getRecents').mockResolvedValue(recentRecords);
  // Reverses the rows that it's given, so Crane before Boat proves that the recent records went
  // through the smart list. The clone leaves recentRecords in its order.
  vi.spyOn(lists, 'getSmartList').mockImplementation(async (rows) =>
    Object.assign(rows.clone(), { rows: rows.getRows().toReversed() }),
  );
  // Two favorites are available, but the limit of 1 keeps only Boat.
  await store.dispatch(fetchUserMarkedFavorites(key, 'deals', 1));
  await store.dispatch(fetchShareList(key));
  const { favorites, shareList } = store.getState();
  expect([namesOf(favorites[key]?.data), namesOf(shareList[key]?.data)]).toEqual([['Boat'], ['Crane', 'Boat']]);
});

// With "append", the device's Boat goes after Crane, and then the server's Dock takes Boat's
// place. With "prepend", the same happens before Crane.
test.for([
  { mode: 'append', device: ['Crane', 'Boat'], server: ['Crane', 'Dock'] },
  { mode: 'prepend', device: ['Boat', 'Crane'], server: ['Dock', 'Crane'] },
] as const)(
  "a range of days is added to the list, and the server's answer replaces the device's answer: %j",
  async ({ mode, device, server }) => {
    const shown = () => store.getState().list[key];
    core.phone.answers.deals = { data: { items: [crane], hasMore: false } };
    // With null, the answer replaces the list instead of joining it. The filter by name makes the
    // device find just one record.
    const fetchRange = (to: typeof mode | null, Name: string) => {
      const query = { name: ['default'], dynamicParams: [{ id: 'Name', operator: 'equals', value: Name }] };
      return store.dispatch(fetchCalendarInRange(key, { ...deals, query }, '', '', 'day', to));
    };
    const setAnswer = (...items: readonly object[]) => {
      core.phone.answers.deals = { data: { items, hasMore: false } };
    };
    const waitForServer = () => vi.waitUntil(() => shown()?.stage === 'final');
    // The first round leaves Boat on the device, where the last fetch finds it again. The second
    // leaves only Crane in the list.
    setAnswer(boat);
    await fetchRange(null, 'Boat');
    await waitForServer();
    setAnswer(crane);
    await fetchRange(null, 'Crane');
    await waitForServer();
    // The server now answers the request for Boat with Dock, so the two sources can be told apart.
    setAnswer({ ...boat, DealId: 3, Name: 'Dock' });
    await fetchRange(mode, 'Boat');
    // Has to be checked before the wait, since the device's answer is shown only until the
    // server's arrives.
    expect(namesOf(shown()?.data)).toEqual(device);
    await waitForServer();
    expect(namesOf(shown()?.data)).toEqual(server);
  },
);
