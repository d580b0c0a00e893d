/*
 * Starts one offline core for the whole file, gives it the demo data and reads that back through
 * the core's store, access control and data manager. The tests share this session and its store,
 * so each runs on top of what the earlier ones have fetched. The test that deletes a lead
 * therefore comes last and starts the demonstration anew.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { actions, type model, offline, type Runtime, services, state, util } from 'vkcore';
import { DemoDataProvider } from './demoDataProvider.ts';
import { startOffline } from './offlineApp.testing.ts';

const { store } = state;
const day = 24 * 60 * 60 * 1000;

let runtime: Runtime;

beforeAll(async () => {
  runtime = await startOffline();
  await offline.DemoSessionManager.init(DemoDataProvider);
});

afterAll(() => runtime.end());

/**
 * Fetches into the store under the object's own name and reads the rows from that same key. If the
 * store has no data there afterwards, the result is an empty list, so the caller's expectation
 * fails and not this function.
 */
async function list(objectName: string): Promise<readonly model.Row[]> {
  await store.dispatch(actions.fetch(objectName, { objectName }));
  return store.getState().list[objectName]?.data?.getRows() ?? [];
}

const findByName = (rows: readonly model.Row[], name: string) =>
  rows.find((row) => row.getPrimaryDisplayAttributeName() === name);

test.for(['accounts', 'contacts', 'opportunities', 'leads', 'tasks', 'appointments', 'callReports', 'assets'])(
  'lists all %s of the demo data, with a single saved search',
  async (objectName) => {
    const packaged = (await DemoDataProvider.getData()).find(({ urlDescrip }) => urlDescrip.objectType === objectName);
    // Without this check, an empty sample would pass the next one, because zero listed records
    // match zero packaged ones.
    expect(packaged?.response.items).not.toHaveLength(0);
    // No list has the length -1, so the test also fails if the demo data lacks this type
    // altogether.
    expect(await list(objectName)).toHaveLength(packaged?.response.items.length ?? -1);
    await store.dispatch(actions.fetchSavedSearches(objectName, { objectName }));
    expect(store.getState().savedSearch[objectName]?.data).toMatchObject([{ id: `all-${objectName}` }]);
  },
);

test('opens a record with its child items and related records', async () => {
  const row = findByName(await list('accounts'), 'Ballymore Creamery')?.getCurrentValues();
  await store.dispatch(actions.fetchDetail('page', { objectName: 'accounts', row }));
  expect(store.getState().detail.page?.data?.getRows()[0]?.getChildRow('Address', 0)?.City).toBe('Mallow');

  const request = { objectName: 'contacts', query: { name: ['accounts'] }, row: { AccountPartyId: row?.PartyId } };
  await store.dispatch(actions.fetchRelatedObjects('page', 'contacts', request));
  const contacts = store.getState().detail.page?.related?.contacts?.data?.getRows() ?? [];
  // The set keeps each account name once. A contact of another account would add a second name,
  // and a missing result would leave the array empty, so both cases fail.
  expect([...new Set(contacts.map((contact) => contact.get('AccountName')))]).toEqual(['Ballymore Creamery']);
});

test("schedules the user's appointments around today", async () => {
  const start = findByName(await list('appointments'), 'Compressor quote review')?.get('ActivityStartDate');
  // Passes only within 24 hours before or after now, so dates fixed in the sample would soon fail.
  // An unreadable date gives NaN, which fails too.
  expect(Math.abs(Date.parse(String(start)) - Date.now())).toBeLessThan(day);
});

test('provides lists of values, including dependent ones', async () => {
  const request = { objectName: 'opportunities' };
  const row = await new services.DataManager().createRow('opportunities', 'edit');
  // The reasons depend on the status, so this comes before the fetch. The store keeps such a list
  // under the field's name and the value it depends on, here "ReasonWonLostCode_NO_SALE".
  row.put('StatusCode', 'NO_SALE');
  const codesOf = (path: string) => store.getState().lov.opportunities?.[path]?.data?.map((item) => item.LookupCode);
  await expect
    .poll(async () => {
      await store.dispatch(actions.fetchLov(request, 'ReasonWonLostCode', row));
      return [codesOf('StatusCode'), codesOf('ReasonWonLostCode_NO_SALE')];
    })
    .toEqual([
      ['OPEN', 'WON', 'LOST', 'NO_SALE'],
      ['POSTPONED', 'CANCELED'],
    ]);
});

test("fetches the texts for the codes on a list's cards", async () => {
  await list('tasks');
  // Nothing here asks for the values of StatusCode: fetching the list has to be enough. They can
  // arrive after the records, hence the polling.
  await expect
    .poll(() => store.getState().lov.tasks?.StatusCode?.data)
    .toContainEqual(expect.objectContaining({ LookupCode: 'NOT_STARTED', Meaning: 'Not started' }));
});

test('restores deleted records in the next demonstration', async () => {
  expect(services.AccessControlProvider.getInstance().hasAccess('resources', 'delete')).toBe(false);
  expect(services.AccessControlProvider.getInstance().hasAccess('leads', 'delete')).toBe(true);
  const [row] = await list('leads');
  if (!row) throw new Error('There are no leads');
  await new services.DataManager().deleteRow(row);
  expect((await list('leads')).map((lead) => lead.getUniqueKey())).not.toContain(row.getUniqueKey());
  // Only a new session can show that the deletion was not kept, so the demonstration ends and
  // starts again before the leads are listed once more.
  await util.Utility.exitDemoMode();
  await offline.DemoSessionManager.init(DemoDataProvider);
  expect((await list('leads')).map((lead) => lead.getUniqueKey())).toContain(row.getUniqueKey());
});
