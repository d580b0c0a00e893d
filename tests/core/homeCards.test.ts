/*
 * Runs the app core against a sample CRM server and checks the rows that home page cards and lists
 * end up with, online and offline. The tests connect and sign in first, then dispatch fetch
 * actions and read the results from the shared store. A card's entry lies under `home` by its
 * object name, a list's under `list` by the key passed to the action. Loading continues after a
 * dispatch, so the tests wait for the store before they compare. What an offline step expects to
 * find must have been loaded or created beforehand.
 */
import { findNextAppointment } from 'app/kestrix-composites/kx-vkm/home-card/nextAppointment.ts';
import { localRequestFor } from 'app/records/list/listRequest.ts';
import { createSeed } from 'crm-server';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, type model, offline, screens, services, state } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, signIn } from './support.ts';

const { store } = state;

/**
 * Waits until the remote load has ended. The strict comparison with `false` keeps it waiting while
 * the entry or its flag doesn't exist yet. For a card, `data.rows` is itself a page, which is why
 * callers read `.rows` of the result once more.
 */
async function answerFor(resource: string) {
  const entry = () => store.getState().home[resource];
  await vi.waitUntil(() => entry()?.isRemoteLoading === false, { timeout: 20_000 });
  expect(entry()?.error).toBeUndefined();
  return entry()?.data?.rows;
}

// The times lie five minutes after midnight, at noon and ten minutes before midnight, so a day
// boundary that is off by an hour would select another appointment.
test.for([
  { now: new Date(2026, 2, 10, 0, 5), next: 'Freezer retrofit, site walk' },
  { now: new Date(2026, 2, 13, 12, 0), next: 'Compressor quote review' },
  { now: new Date(2026, 2, 15, 23, 50), next: 'Reference visit' },
])('at $now, the server has data for every card of the sample salesperson', async ({ now, next }) => {
  // Only `Date` is faked, so real timers still drive the requests and the polling.
  vi.useFakeTimers({ toFake: ['Date'], now, shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  await connect(createSeed({ today: now }));
  await signIn();
  for (const resource of ['appointments', 'opportunities', 'salesSuggestions', 'leads']) {
    await screens.HomePageCardsLoader.getInstance().getHomePageCards('home', resource);
  }

  expect(findNextAppointment((await answerFor('appointments'))?.rows ?? [])?.get('Subject')).toBe(next);
  const pipeline = await answerFor('opportunities');
  expect(pipeline).toMatchObject({ hasMore: false, querySuccessful: true });
  expect(pipeline?.rows.length).toBeGreaterThan(10);
  // A row with a revenue or a conversion rate of 0 would fail here too, because `every` tests for
  // truthy values.
  expect(pipeline?.rows.every((row) => row.get('Revenue') && row.get('CrmConversionRate'))).toBe(true);
  expect((await answerFor('salesSuggestions'))?.rows.length).toBeGreaterThan(0);
  expect((await answerFor('leads'))?.rows.length).toBeGreaterThan(0);

  // The home page adds the setting's own conditions.
  const settings = await services.AppSettingsProvider.getInstance().getHomePageSettings();
  const setting = settings?.find(({ resource }) => resource === 'tasks');
  const query = { name: [setting?.queryName], dynamicParams: setting?.dynamicParams };
  await store.dispatch(actions.fetchHomePageCard('home', { objectName: 'tasks', query, useElastic: true }, setting));
  // Among the tasks are overdue ones, with negative numbers.
  const daysFromToday = (await answerFor('tasks'))?.rows.map(
    (row) => Number(String(row.get('DueDate')).slice(8)) - now.getDate(),
  );
  // The offsets are differences between days of the month: at 10 March, a task due on 2026-03-08
  // gives 8 - 10 = -2. This works because no date leaves March: the latest is 15 + 6 = 21. The
  // comparison also fixes the order of the tasks.
  expect(daysFromToday).toEqual([-2, 0, 0, 0, 1, 1, 2, 2, 4, 5, 6]);
});

test('the search service adds up the budgets of leads, and identifies them as currency values', async () => {
  await connect();
  await signIn();
  const settings = await services.AppSettingsProvider.getInstance().getHomePageSettings();
  const setting = settings?.find(({ resource }) => resource === 'leads');
  const elastic = { queryId: setting?.savedSearchQuuid, aggregations: setting?.aggregationField };
  await store.dispatch(actions.fetchHomePageCard('home', { objectName: 'leads', elastic, useElastic: true }, setting));
  expect((await answerFor('leads'))?.aggregations).toMatchObject([{ BudgetAmount: { sum: expect.any(Number) } }]);
  const field = await services.ElasticEntityHandler.getInstance().getElasticFieldDefinition('leads', 'BudgetAmount');
  expect(field?.attributeType).toBe('Currency');
});

test('offline, cards and lists leave out the records of colleagues', async () => {
  const { phone, handler } = await connect();
  await signIn();
  const due = { ActivityFunctionCode: 'TASK', DueDate: new Date().toISOString().slice(0, 10) };
  for (const values of [{ Subject: 'Own' }, { Subject: 'Theirs', OwnerId: 300_800_000_000_003 }]) {
    const url = `${handler.getCrmRestApiUrl()}/activities`;
    await handler.doFetch(url, 'POST', { ...due, ...values }, await handler.getRequestHeaders());
  }
  await store.dispatch(actions.fetch('list', { objectName: 'tasks', query: { name: ['default'] }, limit: 100 }));
  const subjectsIn = (page?: model.CollectionOfRows) => page?.rows.map((row) => row.get('Subject'));
  // The colleague's task must have reached the app while online. Otherwise, its absence offline
  // would prove nothing.
  await vi.waitUntil(() => subjectsIn(store.getState().list.list?.data)?.includes('Theirs'));
  phone.network.goOffline();
  await createOffline('tasks', { Subject: 'New', DueDate: due.DueDate });

  const settings = await services.AppSettingsProvider.getInstance().getHomePageSettings();
  const setting = settings?.find(({ resource }) => resource === 'tasks');
  const query = { name: [setting?.queryName], dynamicParams: setting?.dynamicParams };
  await store.dispatch(actions.fetchHomePageCard('home', { objectName: 'tasks', query, useElastic: true }, setting));
  await store.dispatch(actions.fetch('stored', localRequestFor('tasks', {})));
  await vi.waitUntil(() => store.getState().list.stored?.data);
  const { home, list } = store.getState();
  // The card keeps its page in `data.rows`, the list directly in `data`.
  for (const page of [home.tasks?.data?.rows, list.stored?.data]) {
    expect(subjectsIn(page)).toEqual(expect.arrayContaining(['Own', 'New']));
    expect(subjectsIn(page)).not.toContain('Theirs');
  }
});

test('offline, the opportunity of a converted lead is listed, and the lead no longer is', async () => {
  const { phone } = await connect();
  await signIn();
  const manager = new services.DataManager();
  // The key contains the online state, such as `open-leads-true` and `open-leads-false`. Without
  // it, an offline check could pass on rows left from the online query. The fetch isn't awaited,
  // because the returned poll does the waiting.
  const expectNamesIn = (objectName: string, queryId: string) => {
    const key = `${queryId}-${phone.network.state.online}`;
    void store.dispatch(actions.fetch(key, { objectName, elastic: { queryId }, limit: 100 }));
    return expect.poll(() => store.getState().list[key]?.data?.rows.map((row) => row.get('Name')));
  };
  const lead = await manager.createRow('leads', 'edit');
  lead.put('Name', 'Cold room at the pier');
  const saved = await manager.commitRow(lead);
  await expectNamesIn('leads', 'open-leads').toContain('Cold room at the pier');
  await expectNamesIn('opportunities', 'open-opportunities').not.toHaveLength(0);
  const request = { objectName: 'leads', method: 'convertLeadToOpty', autoRefresh: true };
  const params = [{ leadId: saved.getPrimaryKeyValue() }];
  await store.dispatch(actions.invokeCustomMethod('lead', { ...request, params }, saved));
  const database = await offline.PersistenceManager.getInstance();
  // The phone goes offline only after the database has two created records, with the opportunity
  // first. `{}` accepts any second record.
  await expect.poll(() => database.getCreatedRecords()).toMatchObject([{ objectType: 'opportunities' }, {}]);
  phone.network.goOffline();
  await expectNamesIn('opportunities', 'open-opportunities').toContain('Cold room at the pier');
  await expectNamesIn('leads', 'open-leads').not.toContain('Cold room at the pier');
});
