/*
 * Checks that lists, saved searches and keyword searches give the right records online, and that
 * the device finds the same ones offline. A test usually prepares records on the server, reads
 * them through a screen entry, goes offline and repeats the request. That order matters, since
 * offline the device can only use what it has received or created before. Changes made directly on
 * the server stand for those of other users, while commits go through the device and its own
 * bookkeeping. Where days matter, only the date is faked, so that polling and requests keep
 * running on real timers.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { actions, model, services, state, webstore } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const searchEndpoint = 'POST /searchApi/search';
const accountsEndpoint = 'GET /crmRestApi/resources/latest/accounts';

let signedIn: SignedInPhone;
/**
 * Isn't reset between tests, so each screen gets an entry of its own and its flags can't come from
 * an earlier request.
 */
let screens = 0;

beforeEach(async () => {
  signedIn = await connect();
  await signIn();
  await services.ElasticEntityHandler.getInstance().createEntitiesMap();
});

// Tests that fake the date leave the cleanup to this hook, which also runs after a failed test.
afterEach(() => void vi.useRealTimers());

type Request = Parameters<typeof actions.fetch>[1];

/** Returns what a new screen shows after the device and the server have answered. */
async function show<Slice extends 'list' | 'search' | 'savedSearch'>(
  slice: Slice,
  read: (key: string) => ReturnType<typeof actions.fetch>,
  key = `screen${screens++}`,
) {
  // The cast ties the entry to the requested slice, which indexing with a generic key doesn't do.
  // The entry is looked up on each call because the store replaces it.
  const entry = () => store.getState()[slice][key] as ReturnType<typeof store.getState>[Slice][string];
  await store.dispatch(read(key));
  const isOnline = services.DeviceInfoProvider.getInstance().isOnline();
  // Compares with false on purpose: for an entry that doesn't exist yet, the flags are undefined,
  // and that must not count as finished. Offline, only the device's part is awaited.
  await vi.waitUntil(() => entry()?.isLoading === false && (!isOnline || entry()?.isRemoteLoading === false));
  return entry();
}

const list = (request: Request) => show('list', (key) => actions.fetch(key, request));
/**
 * Without resource names, the search covers all types.
 */
const search = (searchText: string, ...resourceNames: string[]) =>
  show('search', (key) => actions.searchObjects(key, undefined, { searchText, resourceNames }));
/**
 * The offset counts records, not pages: with 50 records to a page, 50 is the start of the second
 * one. The given options are spread last and can therefore replace the query id.
 */
const myAccounts = (elastic: Request['elastic'] = {}, offset = 0) =>
  list({ objectName: 'accounts', offset, elastic: { queryId: 'my-accounts', ...elastic } });

/**
 * Takes anything with a `data` field, so a page that comes straight from a service can be passed
 * as `{ data: page }`.
 */
const namesOf = (
  entry: { readonly data?: model.CollectionOfRows | undefined } | undefined,
  name = 'OrganizationName',
) => entry?.data?.getRows().map((row) => row.get(name)) ?? [];

/** Creates a record that doesn't reach the server in this test. */
function createUnsent(resource: string, values: Readonly<Record<string, unknown>>): Promise<string> {
  // Limited to the business objects because searches are sent by POST as well and have to get
  // through. The rule stays for the rest of the test, so records meant to reach the server must be
  // posted before it.
  signedIn.server.fail({ on: 'POST /crmRestApi/*', drop: 'before the work', times: Number.POSITIVE_INFINITY });
  return createOffline(resource, values);
}

/**
 * Sends the change past the device's own storage, as if another user had made it: the device
 * learns of it only through a later answer. A refused request fails the test here, not at some
 * later check.
 */
async function callServer(method: string, path: string, body: object) {
  const { handler } = signedIn;
  const url = `${handler.getCrmRestApiUrl()}/${path}`;
  expect((await handler.doFetch(url, method, body, await handler.getRequestHeaders())).ok).toBe(true);
}

describe('saved searches', () => {
  test('belong to a type, include a default, and are available offline', async () => {
    const namesFor = async (objectName: string) => {
      const entry = await show('savedSearch', (key) => actions.fetchSavedSearches(key, { objectName }));
      // Marks the default search, so that "My open tasks!" checks both the name and the flag.
      return entry?.data?.map(({ name, default: isDefault }) => (isDefault ? `${name}!` : name));
    };
    const ofTasks = ['My open tasks!', 'My overdue tasks', 'My completed tasks'];
    expect(await namesFor('tasks')).toEqual(ofTasks);
    expect(await namesFor('salesSuggestions')).toEqual([]);
    expect(await services.DataBroker.getInstance().getSavedsearchMatchedList(undefined, 'hot lead')).toMatchObject([
      { id: 'hot-leads' },
    ]);
    signedIn.phone.network.goOffline();
    expect(await namesFor('tasks')).toEqual(ofTasks);
    // Appointments were not asked for while online. Their saved searches are still known, so what
    // is stored can't be limited to the types that were read.
    expect(await namesFor('appointments')).toContain('My calls to log');
  });

  test('canceled tasks are neither open nor overdue', async () => {
    // This test runs on the real date, so the due date has to lie before the day of the run.
    const task = { ActivityFunctionCode: 'TASK', DueDate: '2026-01-02' };
    await callServer('POST', 'activities', { ...task, Subject: 'Rook', StatusCode: 'CANCELED' });
    // Has no status at all, and must still count as open.
    await callServer('POST', 'activities', { ...task, Subject: 'Wren' });
    for (const queryId of ['open-tasks', 'overdue-tasks']) {
      const subjects = namesOf(await list({ objectName: 'tasks', elastic: { queryId } }), 'Subject');
      expect(subjects).toContain('Wren');
      expect(subjects).not.toContain('Rook');
    }
  });

  test("use the days of the user's time zone, and are available offline on later days", async () => {
    // At 22:00 the local day and the UTC day differ in many time zones: at UTC-5 it is already
    // 03:00 on the 13th in UTC. A day taken from the UTC date would then be sent as 2027-01-13.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 12, 22) });
    const open = (objectName: string, queryId: string) => list({ objectName, elastic: { queryId } });
    // The start of the local day as a moment in UTC, written with "+0000" instead of "Z" as the
    // request has it. Appointments are compared with such a moment, whereas due and effective
    // dates are plain days.
    const midnight = new Date(2027, 0, 12).toISOString().replace('Z', '+0000');
    for (const [type, id, criterion] of [
      ['tasks', 'overdue-tasks', { attribute: 'DueDate', value: '2027-01-12' }],
      ['opportunities', 'closing-soon', { attribute: 'EffectiveDate', value: '2027-02-12' }],
      ['appointments', 'upcoming-appointments', { attribute: 'ActivityEndDate', value: midnight }],
    ] as const) {
      await open(type, id);
      const sent = signedIn.server.requests.to(searchEndpoint).at(-1)?.body;
      expect(sent).toMatchObject({ q: { criteria: expect.arrayContaining([expect.objectContaining(criterion)]) } });
    }
    const count = (await open('tasks', 'overdue-tasks'))?.data?.rows.length;
    // From this day on, the request would contain 2027-01-13 instead of 2027-01-12. The stored
    // answer has to be found nevertheless, so it can't depend on the exact day in the criteria.
    vi.setSystemTime(new Date(2027, 0, 13, 8));
    signedIn.phone.network.goOffline();
    expect((await open('tasks', 'overdue-tasks'))?.data?.rows).toHaveLength(count ?? 0);
  });

  test('list tasks as overdue offline from the day after they were due', async () => {
    const now = new Date(2027, 0, 12, 9);
    vi.useFakeTimers({ toFake: ['Date'], now });
    const task = { ActivityFunctionCode: 'TASK', DueDate: '2027-01-12' };
    for (const Subject of ['Wren', 'Rook']) await callServer('POST', 'activities', { ...task, Subject });
    const read = async (queryId: string) => {
      const subjects = namesOf(await list({ objectName: 'tasks', elastic: { queryId } }), 'Subject');
      // Keeps only the two tasks of this test, since the lists also contain others from the
      // server's data.
      return subjects.filter((subject) => ['Wren', 'Rook'].includes(String(subject)));
    };
    // On the 12th, a task due on the 12th is open but not yet overdue. These reads also bring the
    // tasks to the device, which has to move them to the other list by itself the next day.
    expect([await read('open-tasks'), await read('overdue-tasks')]).toEqual([['Wren', 'Rook'], []]);
    signedIn.phone.network.goOffline();
    vi.setSystemTime(new Date(2027, 0, 13, 9));
    expect(await read('overdue-tasks')).toEqual(['Wren', 'Rook']);
  });

  test('list customers offline as soon as their last contact was a month ago', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 12, 9) });
    // On January 12 a month ago is December 12, so a contact on December 13 is too recent; on
    // January 13 it qualifies. Days count here, not hours: at 9:00 in UTC, the contact at 10:00 is
    // an hour short of a full month and has to be listed anyway.
    const LastContactDate = '2026-12-13T10:00:00+00:00';
    await callServer('POST', 'accounts', { OrganizationName: 'A wren', LastContactDate });
    const isListed = async (queryId: string) =>
      namesOf(await list({ objectName: 'accounts', limit: 500, elastic: { queryId } }), 'OrganizationName').includes(
        'A wren',
      );
    expect([await isListed('my-accounts'), await isListed('silent-accounts')]).toEqual([true, false]);
    signedIn.phone.network.goOffline();
    vi.setSystemTime(new Date(2027, 0, 13, 9));
    expect(await isListed('silent-accounts')).toBe(true);
  });

  // The offsets are minutes as `getTimezoneOffset` returns them, positive to the west of UTC. In
  // Los Angeles it is 16:30 on Tuesday the 12th: the visit is over, but Tuesday's fair is not,
  // although 23:59:59 UTC has passed. In Auckland it is 8:00 on Wednesday the 13th: Tuesday's fair
  // is past, although 23:59:59 UTC is still to come, and the visit starts in three hours.
  test.each([
    {
      ...{ place: 'Los Angeles', offset: 480, now: '2027-01-13T00:30Z', past: ['Visit', 'Fair on Monday'] },
      day: '2027-01-12T08:00:00+0000::2027-01-13T07:59:59+0000',
      found: ['Fair on Tuesday', 'Visit'],
    },
    {
      ...{ place: 'Auckland', offset: -780, now: '2027-01-12T19:00Z', past: ['Fair on Tuesday', 'Fair on Monday'] },
      day: '2027-01-11T11:00:00+0000::2027-01-12T10:59:59+0000',
      found: ['Fair on Tuesday'],
    },
  ])('find all-day appointments on their day in $place, and list them as past from the next day on', async (given) => {
    const { offset, now, past, day, found } = given;
    const create = (Subject: string, ActivityStartDate: string, ActivityEndDate: string) => {
      const times = { ActivityStartDate, ActivityEndDate };
      return callServer('POST', 'activities', { ActivityFunctionCode: 'APPOINTMENT', Subject, ...times });
    };
    // An all-day appointment runs from 00:00:00 to 23:59:59 in UTC, whatever the user's zone is.
    // The visit below has real times and has to be converted.
    await create('Fair on Monday', '2027-01-11T00:00:00+00:00', '2027-01-11T23:59:59+00:00');
    await create('Fair on Tuesday', '2027-01-12T00:00:00+00:00', '2027-01-12T23:59:59+00:00');
    await create('Visit', '2027-01-12T22:00:00+00:00', '2027-01-12T23:00:00+00:00');
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) });
    // Replaces nothing but the offset. Methods such as `getHours` still use the zone of the
    // machine that runs the test.
    const zone = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(offset);
    // The hook after each test restores only the timers, so the spy needs its own cleanup, also if
    // an expectation fails.
    onTestFinished(() => zone.mockRestore());
    const isOwn = (subject: unknown) => /^(Fair on|Visit$)/.test(String(subject));
    const findOwn = async (queryId: string) =>
      namesOf(await list({ objectName: 'appointments', elastic: { queryId } }), 'Subject').filter(isOwn);
    expect(await findOwn('past-appointments')).toEqual(past);
    // The calls to log include upcoming ones, which the app hides until they are over.
    expect(await findOwn('42d890ae-60d9-4a39-8f60-2afe5039a1c1')).toEqual(expect.arrayContaining(past));
    // The range is the user's Tuesday in UTC. In Los Angeles it begins at 08:00, after the fair's
    // 00:00, yet the fair has to be found because it belongs to that day. In Auckland it ends at
    // 10:59:59, so the visit at 22:00 is already Wednesday's.
    const query = { name: ['default'], dynamicParams: [{ id: 'ActivityStartDate', operator: 'between', value: day }] };
    const ofDay = namesOf(await list({ objectName: 'appointments', query, useElastic: true }), 'Subject');
    expect(ofDay.filter(isOwn).toSorted()).toEqual(found);
  });

  test("offline, yesterday's appointments are past, and no longer upcoming", async () => {
    const times = { ActivityStartDate: new Date(2027, 0, 12, 20), ActivityEndDate: new Date(2027, 0, 12, 21) };
    await callServer('POST', 'activities', { ActivityFunctionCode: 'APPOINTMENT', Subject: 'Visit', ...times });
    // Sets the clock before it reads both lists, so each call shows them as of the given moment.
    const findVisit = async (now: Date) => {
      vi.useFakeTimers({ toFake: ['Date'], now });
      const isListed = async (queryId: string) =>
        namesOf(await list({ objectName: 'appointments', elastic: { queryId } }), 'Subject').includes('Visit');
      return { isUpcoming: await isListed('upcoming-appointments'), isPast: await isListed('past-appointments') };
    };
    expect(await findVisit(new Date(2027, 0, 12, 12))).toEqual({ isUpcoming: true, isPast: false });
    signedIn.phone.network.goOffline();
    // The visit ended at 21:00, so at 22:00 it is past. It is still among the upcoming ones
    // because that list starts at midnight of the current day, not at the current time; it leaves
    // it on the 13th.
    expect(await findVisit(new Date(2027, 0, 12, 22))).toEqual({ isUpcoming: true, isPast: true });
    expect(await findVisit(new Date(2027, 0, 13, 8))).toEqual({ isUpcoming: false, isPast: true });
  });

  test('an id takes precedence over everything else in a request', async () => {
    // The named query and `useElastic: false` both contradict the id. Only won opportunities in
    // the answer show that they were ignored.
    const request = Object.assign(new services.DataBrokerRequest(), {
      resourceName: 'opportunities',
      savedSearchQueryId: 'won-opportunities',
      queryNames: ['openPipeline'],
      useElastic: false,
    });
    const page = await services.DataBroker.getInstance().fetchObjects(request);
    expect(new Set(namesOf({ data: page }, 'StatusCode'))).toEqual(new Set(['WON']));
    // The request names no order, so this one has to come with the saved search.
    expect(page.getSort()).toEqual([{ attribute: 'EffectiveDate', direction: 'descending' }]);
  });

  test('list an opportunity offline as soon as the user has won it', async () => {
    const read = (queryId: string) => list({ objectName: 'opportunities', elastic: { queryId } });
    // The list is loaded before the change, so the device knows it offline and has to add the new
    // record to a stored answer.
    await read('won-opportunities');
    const [open] = (await read('open-opportunities'))?.data?.rows ?? [];
    if (!open) throw new Error('There is no open opportunity');
    signedIn.phone.network.goOffline();
    open.put('StatusCode', 'WON');
    await store.dispatch(actions.commitRow('won', { objectName: 'opportunities' }, open));
    expect((await read('won-opportunities'))?.data?.hasRow(open)).toBe(true);
  });

  test('contain tasks offline as the user has completed them', async () => {
    const read = async (queryId: string) => (await list({ objectName: 'tasks', elastic: { queryId } }))?.data;
    const ids = ['open-tasks', 'overdue-tasks', 'completed-tasks'];
    // All three lists must have been loaded online, since the change has to remove the task from
    // two of them and add it to the third.
    for (const id of ids) await read(id);
    const [task] = (await read('overdue-tasks'))?.rows ?? [];
    if (!task) throw new Error('There is no overdue task');
    signedIn.phone.network.goOffline();
    task.put('StatusCode', 'COMPLETE');
    await store.dispatch(actions.commitRow('done', { objectName: 'tasks' }, task));
    expect(await Promise.all(ids.map(async (id) => (await read(id))?.hasRow(task)))).toEqual([false, false, true]);
  });

  test('list an appointment as a call to log as soon as the user has moved it to the past offline', async () => {
    const queryId = '42d890ae-60d9-4a39-8f60-2afe5039a1c1';
    // Keys are compared as strings, because an id may be a number in one place and text in
    // another.
    const readCalls = async () =>
      namesOf(await list({ objectName: 'callsToLog', elastic: { queryId } }), 'ActivityId').map(String);
    await readCalls();
    const elastic = { queryId: 'upcoming-appointments' };
    const visit = (await list({ objectName: 'appointments', elastic }))?.data?.rows.at(-1);
    if (!visit) throw new Error('There is no upcoming appointment');
    const key = String(visit.getPrimaryKeyValue());
    signedIn.phone.network.goOffline();
    expect(await readCalls()).not.toContain(key);
    // Puts the start three hours and the end two hours before now, so the appointment is clearly
    // over.
    const [start, end] = [3, 2].map((hours) => new Date(Date.now() - hours * 3_600_000).toISOString());
    Object.assign(visit.currentValues, { ActivityStartDate: start, ActivityEndDate: end });
    // The change is saved as an appointment but has to appear among the calls to log, which are
    // another type for the same records.
    await store.dispatch(actions.commitRow('moved', { objectName: 'appointments' }, visit));
    expect(await readCalls()).toContain(key);
  });

  test('are sorted offline among all matching records on the device, not just the loaded pages', async () => {
    const read = (sort?: Request['elastic']) =>
      list({ objectName: 'opportunities', limit: 10, elastic: { queryId: 'open-opportunities', ...sort } });
    // Brings far more records to the device than the pages of 10 that the saved search loads.
    await list({ objectName: 'opportunities', limit: 500 });
    await read();
    const byRevenue = { sort: [{ attribute: 'Revenue', direction: 'descending' }] };
    // Records that the device has received since belong to later pages.
    const first = namesOf(await read(), 'Name');
    await list({ objectName: 'opportunities', limit: 500 });
    signedIn.phone.network.goOffline();
    expect(namesOf(await read(), 'Name')).toEqual(first);
    // This order wasn't requested online before, so the device has to work it out itself. Sorting
    // just the loaded page of 10 would miss higher revenues on later pages.
    const offline = (await read(byRevenue))?.data;
    signedIn.phone.network.goOnline();
    const online = (await read(byRevenue))?.data;
    // The offline answer may be longer than a page, hence the slice. Revenues are compared instead
    // of names, because records with equal revenue may come in either order.
    expect(namesOf({ data: offline }, 'Revenue').slice(0, 10)).toEqual(namesOf({ data: online }, 'Revenue'));
  });

  test('list the favorites offline as the user has marked them', async () => {
    const favorites = () => list({ objectName: 'accounts', elastic: { queryId: 'favourite-accounts' } });
    const rows = (await myAccounts())?.data?.rows ?? [];
    // Sorted by name, because the favorites are expected in that order, however they were marked.
    const [first, second, third] = rows.toSorted((one, other) =>
      String(one.get('OrganizationName')).localeCompare(String(other.get('OrganizationName'))),
    );
    // Flips the current mark, so a second call for the same row removes it.
    const toggle = (row = first) =>
      row && store.dispatch(actions.toggleFavorite('accounts', { objectName: 'accounts' }, row));
    await toggle(second);
    const newAccount = await new services.DataManager().createRow('accounts', 'edit');
    newAccount.put('OrganizationName', 'Alpha Creamery');
    await new services.DataManager().commitRow(newAccount);
    // The account just created is the user's own, and such records are added to lists. It isn't a
    // favorite, so it must stay out of this one.
    expect(namesOf(await favorites())).toEqual([second?.get('OrganizationName')]);
    signedIn.phone.network.goOffline();
    // Marked in the order third, first, but expected as first, second, third. The account created
    // offline below is no favorite either.
    for (const row of [third, first]) await toggle(row);
    await createOffline('accounts', { OrganizationName: 'Zeta Creamery' });
    expect(namesOf(await favorites())).toEqual([first, second, third].map((row) => row?.get('OrganizationName')));
    // Both are marked by now, so this removes the marks and leaves only the third.
    for (const row of [first, second]) await toggle(row);
    expect(namesOf(await favorites())).toEqual([third?.get('OrganizationName')]);
  });

  test('offline, a text is searched among all records on the device that can match the saved search', async () => {
    const objectName = 'opportunities';
    const statusesIn = async (elastic: Request['elastic']) =>
      namesOf(await list({ objectName, elastic }), 'StatusCode');
    const all = await statusesIn({ queryId: 'all-opportunities', searchText: 'doors' });
    const accounts = (await myAccounts())?.data?.rows ?? [];
    // Marks the accounts at index 0 and 1. The checks below use index 1 as a favorite and index 2
    // as one that isn't.
    for (const row of accounts.slice(0, 2))
      await store.dispatch(actions.toggleFavorite('accounts', { objectName: 'accounts' }, row));
    signedIn.phone.network.goOffline();
    const search = async (type: string, filterId: string, searchText: string) =>
      list({ objectName: type, useElastic: false, local: true, elastic: { filterId, searchText } });
    // With a single status among the hits, the check below would also pass if the saved search
    // were ignored.
    expect(new Set(all).size).toBeGreaterThan(1);
    expect(namesOf(await search(objectName, 'open-opportunities', 'doors'), 'StatusCode')).toEqual(
      all.filter((status) => status === 'OPEN'),
    );
    // An id that no saved search has must not hide anything: the text alone decides.
    expect(namesOf(await search(objectName, 'removed-search', 'doors'))).toHaveLength(all.length);
    const [favorite, other] = [accounts[1], accounts[2]].map((row) => String(row?.get('OrganizationName')));
    expect(namesOf(await search('accounts', 'favourite-accounts', favorite ?? ''))).toEqual([favorite]);
    expect(namesOf(await search('accounts', 'favourite-accounts', other ?? ''))).toEqual([]);
  });

  test("offline, a list that was never loaded isn't reported as empty", async () => {
    const sort = [{ attribute: 'City', direction: 'descending' }];
    // Loads two pages in the usual order, but only the first one sorted by city.
    await Promise.all([myAccounts(), myAccounts({}, 50), myAccounts({ sort })]);
    signedIn.phone.network.goOffline();
    const neverLoaded = await list({ objectName: 'accounts', elastic: { queryId: 'customers' } });
    // An empty result alone would look like a list without records. `querySuccessful: false` tells
    // the screen that the answer isn't known.
    expect(neverLoaded?.data).toMatchObject({ rows: [], querySuccessful: false });
    // This page was not loaded in this order, so it is filled with other records from the device.
    // `hasMore` stays true because the device can't know where the server's list ends.
    const laterRows = (await myAccounts({ sort }, 50))?.data;
    expect(laterRows?.rows.length).toBeGreaterThan(100);
    expect(laterRows?.hasMore).toBe(true);
  });

  test('offline, new records are listed even if the fields of the search service were deleted', async () => {
    await services.ElasticDataProvider.getInstance().flushElasticCache(['accounts']);
    signedIn.phone.network.goOffline();
    await createOffline('accounts', { OrganizationName: 'Zeta Creamery' });
    expect(namesOf(await myAccounts())).toEqual(['Zeta Creamery']);
    // The new record is added to lists, but a text that it doesn't contain still has to exclude
    // it.
    expect(namesOf(await myAccounts({ searchText: 'Ballymore' }))).toEqual([]);
  });

  test("a list that isn't stored on the device reports an error offline", async () => {
    // With reading offline switched off, a missing connection has to show as an error instead of
    // an empty list.
    webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
    signedIn.phone.network.goOffline();
    expect((await myAccounts())?.error).toMatch(/no connection/);
  });

  test('a list loaded online keeps its order offline, and can be searched and sorted there', async () => {
    const pages = [namesOf(await myAccounts()), namesOf(await myAccounts({}, 50))];
    // 100 different names from two pages of 50 mean that the pages neither overlap nor repeat a
    // record.
    expect(new Set(pages.flat()).size).toBe(100);
    await createUnsent('accounts', { OrganizationName: 'Zeta Creamery' });
    const online = namesOf(await myAccounts());
    // A record that the server doesn't know yet stands above the server's first page, whatever its
    // place in the alphabet would be.
    expect(online).toEqual(['Zeta Creamery', ...(pages[0] ?? [])]);

    signedIn.phone.network.goOffline();
    expect(namesOf(await myAccounts())).toEqual(online);
    // Screens store the order of a list, and then request it explicitly.
    expect(namesOf(await myAccounts({ sort: [{ attribute: 'OrganizationName', direction: 'ascending' }] }))).toEqual(
      online,
    );
    expect(namesOf(await myAccounts({}, 50))).toEqual(pages[1]);
    const creameries = pages.flat().filter((name) => /creamery/i.test(String(name)));
    // Makes sure that the last match is on the second page; otherwise the search below could pass
    // by looking at the first one only.
    expect(pages[1]).toContain(creameries.at(-1));
    expect(namesOf(await myAccounts({ searchText: 'CREAMERY' }))).toEqual(['Zeta Creamery', ...creameries]);
    const backwards = await myAccounts({ sort: [{ attribute: 'OrganizationName', direction: 'descending' }] });
    // The unsent record stays on top in descending order as it did in ascending order; only the
    // server's records are reversed.
    expect(namesOf(backwards)).toEqual(['Zeta Creamery', ...pages.flat().reverse()]);
  });

  test('a list applies a text, an order and criteria, and values from the server replace those on the device', async () => {
    await createUnsent('accounts', { OrganizationName: 'Zeta Boats' });
    const sort = [{ attribute: 'AccountScore', direction: 'descending' }];
    const found = await myAccounts({
      searchText: 'adare',
      sort,
      queryCriteria: [{ id: 'Type', op: '$eq', value: 'CUSTOMER' }],
    });
    // The saved search's own criterion comes first, and the one from the request follows with its
    // `id` turned into `attribute`. Arrays have to match in length here, so a third criterion
    // would fail.
    expect(signedIn.server.requests.to(searchEndpoint).at(-1)?.body).toMatchObject({
      q: { criteria: [{ attribute: '_userRelevantItems' }, { attribute: 'Type', op: '$eq', value: 'CUSTOMER' }] },
      sort,
      keywords: 'adare',
      offset: 0,
    });
    // Unsent records are put on top of lists only if they match. This one doesn't contain "adare".
    expect(namesOf(found)).not.toContain('Zeta Boats');

    const [row] = found?.data?.getRows() ?? [];
    // Uses 0 and null because merging code that takes them for missing values would keep the old
    // ones from the device.
    await callServer('PATCH', `accounts/${row?.getPrimaryKeyValue()}`, { AccountScore: 0, PhoneNumber: null });
    const reloaded = (await myAccounts({ searchText: String(row?.get('PartyNumber')) }))?.data?.getRows()[0];
    expect(reloaded?.getCurrentValues()).toMatchObject({ AccountScore: 0, PhoneNumber: null });
  });

  test("a chart's own criteria are sent unchanged, and its answer isn't stored if the request says so", async () => {
    // The lower bound belongs to the range and the upper one doesn't: 10,000 would be accepted
    // below, 50,000 not. Unlike the criteria of a list, these already name an `attribute` and are
    // passed on as they are.
    const queryCriteria = [{ attribute: 'Revenue', op: '$wi', value1: 10_000, value2: 50_000 }];
    const elastic = { queryId: 'open-opportunities', queryCriteria, processQparams: false, doNotStoreResponse: true };
    const found = await list({ objectName: 'opportunities', elastic });
    expect(new Set(namesOf(found, 'StatusCode'))).toEqual(new Set(['OPEN']));
    expect(namesOf(found, 'Revenue').filter((sum) => Number(sum) < 10_000 || Number(sum) >= 50_000)).toEqual([]);
    signedIn.phone.network.goOffline();
    // The same request finds nothing offline, since its answer was not to be stored.
    expect(namesOf(await list({ objectName: 'opportunities', elastic }))).toEqual([]);
  });

  test.for([
    { case: "it isn't listed", status: 200, body: { items: [] } },
    { case: 'the list is unavailable', status: 404 },
  ])('a saved search is run by its id if $case', async ({ status, body }) => {
    signedIn.server.fail({ on: 'GET /searchApi/savedSearches', status, ...(body && { body }), times: Infinity });
    const names = namesOf(await myAccounts());
    // 50 names are a full page, and the search endpoint got no request, so the records came by the
    // other route that takes the id.
    expect([names.length, signedIn.server.requests.to(searchEndpoint)]).toEqual([50, []]);
    signedIn.phone.network.goOffline();
    expect(namesOf(await myAccounts())).toEqual(names);
  });
});

describe('lists by queries', () => {
  // The high limit in these cases keeps both answers on one page, so a difference can't come from
  // where a page ends.
  test.for([
    { objectName: 'opportunities', name: 'closingSoon', key: 'OptyId' },
    { objectName: 'tasks', name: 'dueSoon', key: 'ActivityId' },
    { objectName: 'leads', name: 'toFollow', key: 'LeadId' },
    { objectName: 'accounts', name: 'silent', key: 'PartyId' },
  ])(
    '$objectName, $name: has the same records as the business objects, also offline',
    async ({ objectName, name, key }) => {
      const request = { objectName, query: { name: [name] }, limit: 500 };
      const keys = namesOf(await list({ ...request, useElastic: true }), key);
      // Proves that the first answer came from the search service. Without this check, both reads
      // could have used the business objects and would agree trivially.
      expect(signedIn.server.requests.to(searchEndpoint)).toHaveLength(1);
      expect(keys).not.toEqual([]);
      // Compares arrays, so the order has to be the same as well, not just the records.
      expect(keys).toEqual(namesOf(await list(request), key));
      signedIn.phone.network.goOffline();
      expect(namesOf(await list({ ...request, useElastic: true }), key)).toEqual(keys);
    },
  );

  test.for([
    { objectName: 'accounts', name: 'OrganizationName', elastic: { searchText: 'creamery zeta' } },
    { objectName: 'tasks', name: 'Subject', query: { name: ['open'] } },
  ])('searching the server also finds $objectName that the device has already shown', async ({ name, ...request }) => {
    // One record serves both types, with the name under the attribute of the given case. The null
    // status has to count as open for the tasks.
    const record = { [name]: 'Zeta Creamery', ActivityFunctionCode: 'TASK', StatusCode: null };
    await callServer('POST', request.objectName.replace('tasks', 'activities'), record);
    // Puts the record on the device first. The following request must go to the server regardless,
    // and must not lose the record because it is already known.
    await list({ objectName: request.objectName, limit: 500 });
    const found = await list({ ...request, limit: 500 });
    expect(found?.isFromServer).toBe(true);
    expect(namesOf(found, name)).toContain('Zeta Creamery');
  });

  test("a search text doesn't replace the list's own conditions, even on attributes that are searched", async () => {
    // Only "Zeta Boats" meets both conditions: "Zeta Cheese" has the right city but not the text,
    // "Omega Boats" the text but not the city.
    for (const [OrganizationName, City] of [
      ['Zeta Boats', 'Kinsale'],
      ['Zeta Cheese', 'Kinsale'],
      ['Omega Boats', 'Cobh'],
    ]) {
      await callServer('POST', 'accounts', { OrganizationName, City });
    }
    // The device adds its user's own new records to lists, because the search service finds them later.
    const newAccount = await new services.DataManager().createRow('accounts', 'edit');
    // Has the right city but not the text "boats", so adding the user's own records without
    // checking the text would show it.
    newAccount.setCurrentValues({ ...newAccount.getCurrentValues(), OrganizationName: 'Zeta Bikes', City: 'Kinsale' });
    await new services.DataManager().commitRow(newAccount);
    const params = [{ id: 'City', operator: 'equals', value: 'Kinsale' }] as const;
    const shape = (await services.MetadataProvider.getInstance()).findShape('accounts', 'list');
    // Registers a query whose condition is on the city, an attribute that the text search covers
    // too. The text must narrow this condition, not take its place.
    shape?.queries.set('inKinsale', new model.Query({ id: 'inKinsale', type: 'qbe', params }));
    const find = async (useElastic: boolean) => {
      const request = { objectName: 'accounts', query: { name: ['inKinsale'] }, elastic: { searchText: 'boats' } };
      return namesOf(await list({ ...request, useElastic }));
    };
    await list({ objectName: 'accounts', limit: 500 });
    // The two reads take the two routes online, through the search service and through the
    // business objects. With the direct call to the provider and both routes offline, five answers
    // have to agree.
    const online = [await find(true), await find(false)];
    const provider = services.ElasticDataProvider.getInstance();
    const page = [['inKinsale'], {}, undefined, 0, 10, undefined, undefined] as const;
    const data = await provider.fetchElasticObjects('accounts', ...page, 'boats');
    signedIn.phone.network.goOffline();
    const found = [...online, namesOf({ data }), await find(true), await find(false)];
    expect(found).toEqual(Array(5).fill(['Zeta Boats']));
  });

  test('a list that was never loaded is searched offline among the stored records', async () => {
    await myAccounts();
    signedIn.phone.network.goOffline();
    // This request has no query id, so it isn't the list loaded above, but the records of that
    // list are enough to search in.
    const found = await list({ objectName: 'accounts', useElastic: true, elastic: { searchText: 'adare meats' } });
    expect(namesOf(found)).toEqual(['Adare Meats']);
    expect(namesOf(await list({ objectName: 'accounts', useElastic: true }))).toHaveLength(50);
  });
});

describe('keywords', () => {
  test('a search over everything omits second views of the same records, such as calls to log', async () => {
    // Loading them puts the records on the device under this second type, where a search over
    // everything could find them twice.
    const calls = await list({ objectName: 'callsToLog' });
    const [subject] = namesOf(calls, 'Subject');
    signedIn.phone.network.goOffline();
    const found = (await search(String(subject)))?.data?.getRows().map((row) => row._getResourceName());
    expect(found).not.toContain('callsToLog');
  });

  test('a search over everything finds records of all types, and a search over some types only those', async () => {
    const typesOf = async (...resources: string[]) =>
      new Set((await search('Ballymore', ...resources))?.data?.getRows().map((row) => row._getResourceName()));
    // Other types may be found too, so this only asks for these four. The search over named types
    // below must give exactly those.
    expect([...(await typesOf())]).toEqual(expect.arrayContaining(['accounts', 'contacts', 'appointments', 'tasks']));
    expect(await typesOf('accounts', 'tasks')).toEqual(new Set(['accounts', 'tasks']));
  });

  test.for([[], ['accounts']])(
    'a record created offline is found first, online and offline (types: %j)',
    async (types) => {
      await createUnsent('accounts', { OrganizationName: 'Zeta of Ballymore' });
      const online = namesOf(await search('ballymore', ...types));
      // Exactly one search, answered with 200: the online result isn't a fallback.
      expect(signedIn.server.requests.to(searchEndpoint)).toMatchObject([{ status: 200 }]);
      signedIn.phone.network.goOffline();
      const offline = namesOf(await search('ballymore', ...types));
      expect([online[0], offline[0]]).toEqual(['Zeta of Ballymore', 'Zeta of Ballymore']);
      expect(offline.length).toBeGreaterThan(1);
      // Apart from the new record at the top, the device may rank the hits differently, so both
      // sides are sorted before they are compared.
      expect(offline.toSorted()).toEqual(online.toSorted());
    },
  );

  // The texts contain quotes, the end of a JSON structure, a line break, wildcards of database
  // patterns and something that looks like a variable. Each has to be sent and matched as plain
  // text.
  test.for(['O\'Neill "& Sons"', '{"op":"$or"}]}', 'two\nlines', '100%_\\', '[$sysdate]'])(
    'special characters never change the rest of the request: %j',
    async (text) => {
      await callServer('POST', 'accounts', { OrganizationName: `Odd ${text}` });
      const found = () => Promise.all([search(text), search(text, 'accounts'), myAccounts({ searchText: text })]);
      // Has to run before the searches with the special text: its body is the first one and serves
      // as the pattern for the others.
      await myAccounts({ searchText: 'plain' });
      expect((await found()).map((entry) => namesOf(entry))).toEqual(Array(3).fill([`Odd ${text}`]));
      const [plain, ...bodies] = signedIn.server.requests.to(searchEndpoint).map(({ body }) => body);
      // The body has to equal that of the plain search in everything but the keywords. The
      // searches run at the same time, so the position of the matching one isn't fixed.
      expect(bodies).toContainEqual({ ...Object(plain), keywords: text });
      signedIn.phone.network.goOffline();
      expect(namesOf(await search(text))).toEqual([`Odd ${text}`]);
    },
  );

  test.for([
    ['several words in any order', 'creamery, ÖREBRO'],
    ['words without their accents', 'orebro'],
    ['umlauts in their other spelling', 'oerebro'],
    ['a company with its legal form', 'Йогурт & A_B Ltd.'],
    ['a copied sender', '"Creamery, Örebro" <öreb>'],
    ['characters with a meaning in databases', '100%'],
    ['characters with a meaning in databases', 'a_b'],
    ['letters of another script', 'йогурт'],
    ['a phone number', '+353 22 77 65432'],
    ['a phone number without spaces', '227765432'],
    ['a phone number without the code of its country', '(022) 77-65432'],
    ['a phone number with Arabic digits', '٢٢٧٧٦٥٤٣٢'],
    ['the number of a caller from the same country', '+353 87 111 2233'],
    ['the number of a caller from the same country', '00353871112233'],
  ] as const)('%s find the same records offline: %j', async ([, text]) => {
    // The names come in pairs to catch loose matching. In SQL patterns "_" stands for any
    // character, so "a_b" would also find "AxB"; and if "%" were dropped, "100%" would also find
    // "Creamery 100 of Mallow".
    for (const name of ['Örebro Creamery', 'Creamery 100 of Mallow', 'A_B Йогурт 100%', 'AxB']) {
      await callServer('POST', 'accounts', { OrganizationName: name });
    }
    // Without its punctuation and the "(0)", this number is 353227765432, which contains
    // 227765432. The search for "(022) 77-65432" has to drop the leading 0 to match it.
    await callServer('POST', 'accounts', { OrganizationName: 'Zeta', PhoneNumber: '+353 (0)22 77654-32' });
    // Stored without a country code, while the callers' numbers come with +353 or 00353. Both have
    // to be matched with the leading 0 of the number here.
    await callServer('POST', 'accounts', { OrganizationName: 'Eta', PhoneNumber: '087 111 2233' });
    await list({ objectName: 'accounts', limit: 500 });
    const online = [namesOf(await search(text)), namesOf(await search(text, 'accounts'))];
    // Exactly one hit for each search, of whatever name. The offline results are then compared
    // with these.
    expect(online).toEqual([[expect.anything()], [expect.anything()]]);
    signedIn.phone.network.goOffline();
    const listed = await list({ objectName: 'accounts', useElastic: true, elastic: { searchText: text } });
    expect([namesOf(await search(text)), namesOf(listed)]).toEqual(online);
  });

  test('results from the server are added below those from the device, and all hits are counted', async () => {
    const find = (key: string) =>
      show('search', (screenKey) => actions.searchObjects(screenKey, undefined, { searchText: 'er', limit: 20 }), key);
    await list({ objectName: 'accounts', limit: 500 });
    // Ends up with the last rows shown while the server's answer was still open, which are those
    // from the device.
    let keysFromDevice: unknown[] = [];
    const unsubscribe = store.subscribe(() => {
      const { data, isRemoteLoading } = store.getState().search.sheet ?? {};
      if (data && isRemoteLoading) keysFromDevice = data.getRows().map((row) => row.getUniqueKey());
    });
    const found = (await find('sheet'))?.data;
    unsubscribe();
    const keys = found?.getRows().map((row) => row.getUniqueKey()) ?? [];
    expect(keysFromDevice.length).toBeGreaterThan(1);
    // The device's rows keep their places at the top, so nothing moves under the user's finger
    // when the server's hits arrive.
    expect(keys.slice(0, keysFromDevice.length)).toEqual(keysFromDevice);
    expect(new Set(keys).size).toBe(keys.length);
    // The total counts all hits, not just the rows that were returned.
    expect(found?.getTotalResults()).toBeGreaterThan(keys.length);

    signedIn.phone.network.goOffline();
    const offline = (await find('offline'))?.data;
    expect(offline?.getRowCount()).toBe(20);
    expect(offline?.getTotalResults()).toBeGreaterThanOrEqual(keys.length);
  });

  test("a record from a search can be saved, and knows whether it's a favorite", async () => {
    const find = async () => (await search('Adare Meats', 'accounts'))?.data?.getRows()[0];
    const row = await find();
    if (!row) throw new Error('Nothing was found');
    expect(row.isFavorite()).toBe(false);
    row.put('PhoneNumber', '021 555');
    await new services.DataManager().commitRow(row);
    // The base address ends with three path segments, as in `/crmRestApi/resources/latest`. The
    // three steps up lead to the root, from where the path of the favorites starts.
    await callServer('PUT', `../../../mobileRestApi/favorites/accounts/${row.getPrimaryKeyValue()}`, {});
    const reloaded = await find();
    // The mark was set on the server only, so the new search has to replace what the device knew
    // from the first one, which was not a favorite.
    expect([reloaded?.get('PhoneNumber'), reloaded?.isFavorite()]).toEqual(['021 555', true]);
  });
});

describe('a search service that fails', () => {
  const countSearches = () => signedIn.server.requests.to(searchEndpoint).length;

  // Each case is something that ends the pause: time, or an action by the user.
  test.for([
    { after: 'some minutes have passed', wait: async () => void vi.setSystemTime(Date.now() + 5 * 60_000) },
    { after: 'the user has signed in again', wait: signIn },
    { after: 'the user has opened a list', wait: () => list({ objectName: 'accounts' }) },
    { after: 'the user has searched', wait: () => search('Ballymore') },
  ])('gets no automatic searches after a 503, until $after', async ({ wait }) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    signedIn.server.fail({ on: searchEndpoint, status: 503 });
    // The search by the user still succeeds after the 503, because the accounts are then requested
    // from the business objects.
    expect(namesOf(await search('Adare Meats', 'accounts'))).toEqual(['Adare Meats']);
    const searchDefinition = { searchText: 'Adare' };
    // Calls the broker directly with nothing but a text, without the action that a user's search
    // goes through. That makes it an automatic search, which is held back during the pause.
    const searchAutomatically = () =>
      services.DataBroker.getInstance().searchObjects(
        Object.assign(new services.DataBrokerRequest(), { searchDefinition }),
      );
    await expect(searchAutomatically()).rejects.toThrow('Elastic Server unavailable');
    // The counts are still those of the user's search, one request to each service: the automatic
    // search was rejected on the device without asking the server.
    expect([countSearches(), signedIn.server.requests.to(accountsEndpoint).length]).toEqual([1, 1]);

    await wait();
    expect((await searchAutomatically()).getRowCount()).toBeGreaterThan(0);
  });

  test('is used again right after it has refused a search', async () => {
    signedIn.server.fail({ on: searchEndpoint, status: 404 });
    expect(namesOf(await search('Adare Meats', 'accounts'))).toEqual(['Adare Meats']);
    await search('Adare');
    // A 404 concerns one request and starts no pause, so the second search goes to the service
    // again. After a 503, an automatic search would not.
    expect(countSearches()).toBe(2);
  });
});

test('records that other users have deleted or renamed are no longer found, also offline', async () => {
  await myAccounts();
  // Reads only what the device has stored, and so shows whether a record was removed there or just
  // left out of an answer.
  const findOnDevice = async (searchText: string) => {
    const request = { objectName: 'accounts', local: true };
    await store.dispatch(actions.searchObjects('device', request, { searchText, resourceNames: ['accounts'] }));
    return namesOf(store.getState().search.device);
  };
  // Searches over everything and over accounts only, so that the record is known from both kinds
  // of search before it is deleted.
  for (const types of [[], ['accounts']]) expect(namesOf(await search('Ballymore', ...types))).not.toEqual([]);
  await callServer('POST', 'accounts', { OrganizationName: 'Zeta' });
  const [account] = (await search('Zeta', 'accounts'))?.data?.rows ?? [];
  await callServer('DELETE', 'accounts/300100000000001', {});
  await callServer('PATCH', `accounts/${account?.getPrimaryKeyValue()}`, { OrganizationName: 'Eta' });
  // The device can't know of the deletion yet. This also proves that the record was stored,
  // without which the later empty results would mean nothing.
  expect(await findOnDevice('Ballymore')).toEqual(['Ballymore Creamery']);
  expect(namesOf(await search('Ballymore'))).not.toContain('Ballymore Creamery');
  expect(namesOf(await search('Zeta', 'accounts'))).toEqual([]);
  // Polls because the device may still be removing the record when the search already shows its
  // result.
  await expect.poll(() => findOnDevice('Ballymore')).toEqual([]);
  await expect.poll(() => findOnDevice('Zeta')).toEqual([]);
});

test('a deleted record also disappears if the server finds more records than it returns', async () => {
  await list({ objectName: 'accounts', limit: 500 });
  // Uses a fixed key, so the second search runs in the entry that still shows the deleted record.
  const find = () =>
    show('search', (key) => actions.searchObjects(key, undefined, { searchText: 'er', limit: 20 }), 'many');
  const [first] = (await find())?.data?.rows ?? [];
  await callServer('DELETE', `accounts/${first?.getPrimaryKeyValue()}`, {});
  const found = await find();
  const keys = () => store.getState().search.many?.data?.rows.map((row) => row.getUniqueKey());
  // The record has to be an account, since the deletion above used that path. With `hasMore`, its
  // absence from the answer doesn't prove a deletion, because it could be on a later page; the
  // device has to find out in another way.
  expect([first?._getResourceName(), found?.data?.hasMore]).toEqual(['accounts', true]);
  await expect.poll(keys).not.toContain(first?.getUniqueKey());
});

test('recently opened records are shown as other users have changed them, without deleted ones', async () => {
  const createAccount = async (OrganizationName: string) => {
    await callServer('POST', 'accounts', { OrganizationName });
    const [row] = (await search(OrganizationName, 'accounts'))?.data?.rows ?? [];
    await store.dispatch(actions.logRecentItem('accounts', String(row?.getPrimaryKeyValue())));
    return `accounts/${row?.getPrimaryKeyValue()}`;
  };
  // The elements are awaited in order, so "Wren" is opened last and has to be listed first.
  const [renamed, deleted] = [await createAccount('Rook'), await createAccount('Wren')];
  const readRecents = () => store.dispatch(actions.recentSearchObjects('recents', null));
  const shown = () => namesOf(store.getState().search.recents);
  await expect.poll(() => readRecents().then(shown)).toEqual(['Wren', 'Rook']);
  await callServer('PATCH', renamed, { OrganizationName: 'Crow' });
  await callServer('DELETE', deleted, {});
  await readRecents();
  // Reads the store without dispatching again: the one request above has to bring in the new name
  // and remove the deleted account by itself.
  await expect.poll(shown).toEqual(['Crow']);
});

test('records that the server could not search, or does not know yet, are still found', async () => {
  // Stores the leads on the device, their only source once both of the server's routes to them
  // fail below.
  await list({ objectName: 'leads', limit: 500 });
  const account = await new services.DataManager().createRow('accounts', 'edit');
  account.put('OrganizationName', 'Zeta Boats');
  await new services.DataManager().commitRow(account);
  // Stands for a search service that hasn't taken in the new account yet. It answers successfully
  // but finds nothing, so the device has to add the record.
  const noResults = { status: 200, body: { items: [], hasMore: false, totalResults: 0 }, times: 1 };
  signedIn.server.fail({ on: searchEndpoint, ...noResults });
  expect(namesOf(await search('Zeta Boats'))).toEqual(['Zeta Boats']);

  signedIn.server.fail({ on: '* /searchApi/*', status: 404, times: Number.POSITIVE_INFINITY });
  signedIn.server.fail({ on: 'GET /crmRestApi/resources/latest/leads', status: 500, times: Number.POSITIVE_INFINITY });
  // Without the stored entities, the search can't rely on what an earlier answer of the service
  // said, and the service now refuses to repeat it.
  await services.ElasticEntityHandler.getInstance().deleteCachedEntities();
  const found = (await search('Creamery'))?.data?.rows.map((row) => row._getResourceName());
  // The two types take different ways: the accounts can still be read from the business objects,
  // while the leads have to come from the device.
  expect([...new Set(found)]).toEqual(expect.arrayContaining(['accounts', 'leads']));
});

test('appointments are counted by date range', async () => {
  // `now/d` is the current time rounded down to the day, so the two ranges meet at the start of
  // today and each reaches 3,000 days away from it.
  const ranges = [
    { key: 'past', from: 'now/d-3000d', to: 'now/d' },
    { key: 'to come', from: 'now/d', to: 'now/d+3000d' },
  ];
  const counting = {
    queryCriteria: { ActivityFunctionCode: ['APPOINTMENT', '$eq'], RecordSet: ['RECORDS_RESOURCE', '$eq'] },
    aggregationType: 'range',
    aggregationAttributes: { aggregationAttribute: 'ActivityStartDate', ranges },
  } as const;
  await store.dispatch(actions.aggregationSummary('calendar', { objectName: 'appointments' }, counting));
  // The counts depend on the day of the run, so they only have to be above zero. The buckets must
  // come back in the order of the ranges and with their keys.
  const buckets = ranges.map(({ key }) => ({ key, count: expect.toSatisfy((count) => count > 0) }));
  expect(store.getState().detail.calendar?.aggregationSummary?.ActivityStartDate?.data).toMatchObject({
    aggregations: [{ ActivityStartDate: { buckets } }],
  });
});
