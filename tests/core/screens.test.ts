/*
 * Dispatches the actions that screens use and checks the entries they produce in the store, above
 * all when answers come late, fail or don't come at all. Before each test a phone is connected and
 * its user signed in; the test then tells the server how to misbehave or takes the phone offline.
 * Requests mostly go to one entry key, so a later request meets the rows, flags and errors that an
 * earlier one left. A dispatch may resolve before the server has answered, which is why the tests
 * poll the store before they compare anything.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, state } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const accountsEndpoint = 'GET /crmRestApi/resources/latest/accounts';
const key = 'screen';

/**
 * Replaced before each test, so helpers have to read it when they are called and must not keep a
 * copy.
 */
let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect();
  await signIn();
});

/** Creates a record that doesn't reach the server in this test. */
function createUnsent(resource: string, values: Readonly<Record<string, unknown>>): Promise<string> {
  // The rule has to be in place before the record is saved. It matches every POST and doesn't
  // expire, so searches sent by POST later in the same test are dropped as well.
  signedIn.server.fail({ on: 'POST *', drop: 'before the work', times: Number.POSITIVE_INFINITY });
  return createOffline(resource, values);
}

/**
 * The part that the entries of all slices have in common, so that one set of helpers can wait for,
 * watch and read any of them.
 */
interface ScreenEntry {
  readonly isLoading?: boolean;
  readonly isRemoteLoading?: boolean;
  readonly data?: { getRows(): readonly { get(name: string): unknown }[] } | undefined;
  readonly error?: string | undefined;
}

/**
 * These are functions because the store replaces entries: each call reads the current one. Related
 * records live inside the entry of their parent record, so `related` yields undefined until that
 * entry exists. The names double as the `slice` values of the parameterized test below.
 */
const shownEntry = {
  list: () => store.getState().list[key],
  search: () => store.getState().search[key],
  related: () => store.getState().detail[key]?.related?.[`${key}-contacts`],
  record: () => store.getState().detail[key],
};

/**
 * Gives an empty array both for an entry without data and for data without rows, so an empty
 * result alone doesn't prove that an answer came.
 */
const namesOf = (entry: ScreenEntry | undefined, attribute = 'OrganizationName') =>
  entry?.data?.getRows().map((row) => row.get(attribute)) ?? [];

/** Waits until the server has answered the last request. */
const waitForAnswer = (entryOf: () => ScreenEntry | undefined) =>
  vi.waitUntil(() => entryOf()?.isRemoteLoading === false && !entryOf()?.isLoading);

/** Records the states that screens see of an entry: its progress, its number of rows, and whether it failed. */
function watch(entryOf: () => ScreenEntry | undefined): readonly string[] {
  // The caller gets this same array, which keeps growing after `watch` has returned.
  const progress: string[] = [];
  let lastEntry: ScreenEntry | undefined;
  store.subscribe(() => {
    const entry = entryOf();
    // Subscribers are called after changes anywhere in the store. Comparing identities skips those
    // that left this entry alone, but an entry replaced by an equal one is recorded again.
    if (entry === lastEntry || !entry) return;
    lastEntry = entry;
    // `isLoading` wins over `isRemoteLoading`, so "asking the server" means that the device's part
    // is finished and only the server's answer is open.
    const state = entry.isLoading ? 'loading' : entry.isRemoteLoading ? 'asking the server' : 'done';
    progress.push(
      [state, entry.data && `${entry.data.getRows().length} rows`, entry.error && 'failed'].filter(Boolean).join(', '),
    );
  });
  return progress;
}

const accounts = { objectName: 'accounts', query: { name: ['default'] }, limit: 20 };

test('a stored list is shown at once, and stays while the server fails or is unreachable', async () => {
  await store.dispatch(actions.fetchObjects(key, accounts));
  await waitForAnswer(shownEntry.list);
  const names = namesOf(shownEntry.list());
  expect(names).toHaveLength(20);

  // Watching starts after the first load, so the recorded states belong to the two later requests
  // alone.
  const progress = watch(shownEntry.list);
  signedIn.server.fail({ on: accountsEndpoint, status: 500 });
  await store.dispatch(actions.fetchObjects(key, accounts));
  await vi.waitUntil(() => shownEntry.list()?.error);
  signedIn.phone.network.goOffline();
  await store.dispatch(actions.fetchObjects(key, accounts));
  await vi.waitUntil(() => !shownEntry.list()?.error);
  expect(namesOf(shownEntry.list())).toEqual(names);
  // The first four states come from the request that gets the 500, the last two from the one made
  // offline. The 20 rows are there throughout. The old error stays visible while the next request
  // loads and goes away when it is done, and offline there is no "asking the server" at all.
  expect(progress).toEqual([
    'loading, 20 rows',
    'done, 20 rows',
    'asking the server, 20 rows',
    'done, 20 rows, failed',
    'loading, 20 rows, failed',
    'done, 20 rows',
  ]);
});

/**
 * Asks for the contacts whose `AccountPartyId` equals the `PartyId` of the given row. The key may
 * also be the string key of a record that exists only on the device.
 */
const contactsOf = (PartyId: number | string) =>
  actions.fetchRelatedObjects(key, `${key}-contacts`, {
    objectName: 'contacts',
    query: { fieldMapping: { AccountPartyId: 'PartyId' } },
    context: { parentState: { objectName: 'accounts' } },
    row: { PartyId },
  });

const searchFor = (searchText: string) =>
  actions.searchObjects(key, undefined, { searchText, resourceNames: ['accounts'] });

// Both requests of a case write to the same entry but have different answers, so a late older
// answer would be noticed. The actions are created while tests are collected, before there is a
// connection, and do their work when dispatched.
test.for([
  { slice: 'list', older: actions.fetchObjects(key, accounts), newer: actions.fetch(key, { ...accounts, offset: 20 }) },
  { slice: 'search', older: searchFor('e'), newer: searchFor('Ballymore') },
  { slice: 'related', older: contactsOf(300100000000001), newer: contactsOf(300100000000002) },
] as const)('$slice: an answer older than the visible one changes nothing', async ({ slice, older, newer }) => {
  const { server } = signedIn;
  // Related contacts are fetched through the search service too; only the list case uses the
  // endpoint for accounts.
  const route = slice === 'list' ? accountsEndpoint : 'POST /searchApi/search';
  server.fail({ on: route, delay: 300 });
  await store.dispatch(older);
  // The newer request may start only when the older one has reached the server, or their order
  // there would be left to chance.
  await vi.waitUntil(() => server.requests.to(route).length === 1);
  await store.dispatch(newer);
  await waitForAnswer(shownEntry[slice]);
  const entry = shownEntry[slice]();
  expect(entry?.data?.getRowCount()).toBeGreaterThan(0);
  // A request has a status once it is answered, so this waits for the delayed answer too. The 50
  // ms after it give the store time to react wrongly.
  await vi.waitUntil(() => server.requests.to(route).every(({ status }) => status));
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Compares identity: even replacing the entry by an equal copy would fail.
  expect(shownEntry[slice]()).toBe(entry);
});

test('a new request for stored data ends the wait for an older answer', async () => {
  await store.dispatch(actions.fetchObjects(key, accounts));
  await waitForAnswer(shownEntry.list);
  signedIn.server.fail({ on: accountsEndpoint, delay: 300 });
  await store.dispatch(actions.fetchObjects(key, accounts));
  await vi.waitUntil(() => shownEntry.list()?.isRemoteLoading);
  // This request takes over the entry while the older answer is still 300 ms away. As that answer
  // no longer counts, nothing but the new request can reset `isRemoteLoading`; if it stayed true,
  // the wait below would time out.
  await store.dispatch(actions.fetchObjects(key, { ...accounts, local: true }));
  await waitForAnswer(shownEntry.list);
});

test('further pages continue a list without gaps, even if it starts with records from the device', async () => {
  await createUnsent('accounts', { OrganizationName: 'Aaron & Aaron' });
  await store.dispatch(actions.fetchObjects(key, accounts));
  await waitForAnswer(shownEntry.list);
  const more = { objectName: 'accounts', elastic: { queryId: undefined } };
  // Each call has to add one page of 20: 1 unsent record + 20 become 41, then 61. If the next page
  // were requested from offset 21, the number of visible rows, the server's record at offset 20
  // would be missing.
  const fetchMore = async (count: number) => {
    await store.dispatch(actions.fetchNext(key, more));
    await vi.waitUntil(() => namesOf(shownEntry.list()).length === count);
  };
  await fetchMore(41);
  await fetchMore(61);
  const all = namesOf(shownEntry.list());
  const { handler } = signedIn;
  const query = 'orderBy=lower(OrganizationName):asc&limit=60&fields=OrganizationName';
  const { data } = await handler.get(`${handler.getCrmRestApiUrl()}/accounts?${query}`);
  const { items } = data as { items: { OrganizationName: string }[] };
  expect(all).toEqual(['Aaron & Aaron', ...items.map(({ OrganizationName }) => OrganizationName)]);

  signedIn.phone.network.goOffline();
  await store.dispatch(actions.fetchObjects(key, accounts));
  // The entry still has 61 rows from before. Waiting for 21 makes sure that the new first page has
  // replaced them before more is fetched.
  await vi.waitUntil(() => namesOf(shownEntry.list()).length === 21);
  await fetchMore(41);
  await fetchMore(61);
  expect(namesOf(shownEntry.list())).toEqual(all);
});

test("a record that the server doesn't know is shown without requests, and so are its related records", async () => {
  const PartyId = await createUnsent('accounts', { OrganizationName: 'Zest & Peel' });
  await createUnsent('contacts', { PersonLastName: 'Doyle', AccountPartyId: PartyId });
  const progress = watch(shownEntry.record);
  await store.dispatch(actions.fetchDetail(key, { objectName: 'accounts', query: { params: { $key: PartyId } } }));
  await store.dispatch(contactsOf(PartyId));
  expect(namesOf(shownEntry.record())).toEqual(['Zest & Peel']);
  expect(namesOf(shownEntry.related(), 'PersonLastName')).toEqual(['Doyle']);
  // Leaves time for a request that should not happen, because the checks below look for the
  // absence of requests.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // A set, because the same state may be recorded repeatedly. What matters is that "asking the
  // server" doesn't occur.
  expect(new Set(progress)).toEqual(new Set(['loading', 'done, 1 rows']));
  expect(signedIn.server.requests.all.filter(({ query }) => query.q?.includes(PartyId))).toEqual([]);
  expect(signedIn.server.requests.to('POST /searchApi/search')).toEqual([]);
});

/**
 * Here the keys of the contacts come from the child items of the row, not from a field of it: `[5,
 * 7]` becomes `[{ PERPartyId: 5 }, { PERPartyId: 7 }]`.
 */
const contactsOfDeal = (contacts: readonly unknown[]) =>
  actions.fetchRelatedObjects(key, `${key}-contacts`, {
    objectName: 'contacts',
    type: 'm2m',
    query: { name: ['relatedSearch'] },
    context: { parentState: { objectName: 'opportunities' } },
    row: { OptyId: 1, OpportunityContact: { items: contacts.map((PERPartyId) => ({ PERPartyId })) } },
  });

test('finds related records by the keys in child items, and ignores local keys', async () => {
  await store.dispatch(actions.fetchObjects(key, { objectName: 'contacts', limit: 2 }));
  await waitForAnswer(shownEntry.list);
  const known = shownEntry.list()?.data?.getRows() ?? [];
  await store.dispatch(contactsOfDeal(known.map((row) => row.getPrimaryKeyValue())));
  await waitForAnswer(shownEntry.related);
  expect(namesOf(shownEntry.related(), 'ContactName')).toEqual(namesOf(shownEntry.list(), 'ContactName'));
  // With the local key ignored, no key is left. That has to give zero rows, neither the two of the
  // previous answer nor contacts without any condition.
  await store.dispatch(contactsOfDeal(['local_1_key']));
  await vi.waitUntil(() => shownEntry.related()?.data?.getRowCount() === 0);
});

test('an empty field has no related records', async () => {
  await store.dispatch(contactsOf(''));
  await waitForAnswer(shownEntry.related);
  expect(namesOf(shownEntry.related(), 'PersonLastName')).toEqual([]);
});

test('offline, related records are known to be missing if the server had none', async () => {
  await store.dispatch(contactsOf(7));
  await waitForAnswer(shownEntry.related);
  signedIn.phone.network.goOffline();
  const isKnown = async (PartyId: number) => {
    await store.dispatch(contactsOf(PartyId));
    await waitForAnswer(shownEntry.related);
    return shownEntry.related()?.data?.isCachedAnswer;
  };
  // The elements are awaited one after the other, which matters because both calls use the same
  // entry. 7 was asked for online and had no contacts, so its empty answer is known; 8 was never
  // asked for.
  expect([await isKnown(7), await isKnown(8)]).toEqual([true, false]);
  await createUnsent('contacts', { PersonLastName: 'Doyle', AccountPartyId: 7 });
  expect(await isKnown(7)).toBe(true);
  expect(namesOf(shownEntry.related(), 'PersonLastName')).toEqual(['Doyle']);
});

test('suggestions are found for a record by its values alone', async () => {
  await store.dispatch(actions.fetchObjects(key, { objectName: 'salesSuggestions' }));
  await waitForAnswer(shownEntry.list);
  const [suggestion] = shownEntry.list()?.data?.getRows() ?? [];
  const about = { objectName: 'accounts', query: { params: { $key: suggestion?.get('ParentObjectId') } } };
  await store.dispatch(actions.fetchDetail(key, about));
  await waitForAnswer(shownEntry.record);
  // Hands over plain values instead of the row object, so the suggestions have to be found without
  // its methods.
  const row = shownEntry.record()?.data?.getRows()[0]?.getCurrentValues();
  await store.dispatch(actions.fetchSuggestions(key, { objectName: 'salesSuggestions', row }));
  const suggestions = () => shownEntry.record()?.suggestions;
  await waitForAnswer(suggestions);
  // Expects exactly one suggestion, so the account must not have a second one in the server's
  // data.
  expect(namesOf(suggestions(), 'SalesSuggestionId')).toEqual([suggestion?.getPrimaryKeyValue()]);
});
