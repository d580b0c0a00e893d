import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, services, state, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { CompanyTexts } from '../../i18n/companyTexts.ts';
import { Personalisation } from '../../kestrix-composites/kx-vkm/arranged-cards/personalisation.ts';
import { readList, storeList } from '../../kestrix-composites/kx-vkm/arranged-cards/storedLists.ts';
import type { CardActionDetail, CardSetting } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { getCurrentRow } from '../../navigation/rowStack.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import type { Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { openCard } from './cardTaps.ts';
import { newsQuery } from './companyNews.ts';
import HomeViewModel from './viewModel.ts';

const app = useOfflineApp();
let router: VkRouter;

async function openHome(): Promise<void> {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  CompanyTexts.getInstance().use({ 'home.accounts': 'Your {0}', 'home.tasks': 'Your {0}' });
  const user = { UserName: 'kim', PartyName: 'Kim Lee', UserRoles: 'OTHER,CRV_WQF_SALES_REPRESENTATIVE_JOB' };
  services.UserSettingsProvider.getInstance().setUserSettings(user);
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  router = VkRouter.getInstance();
  await router.navigate('home');
}

beforeEach(openHome);

afterEach(() => vi.restoreAllMocks());

const spyOnSettings = () => vi.spyOn(services.AppSettingsProvider.prototype, 'getHomePageSettings');
const createSettings = (...resources: readonly string[]) => resources.map((resource) => ({ resource }));
const keysOf = (cards: readonly CardEntry[]) => cards.map(({ key }) => key);

async function show(settings?: readonly CardSetting[]) {
  if (settings) spyOnSettings().mockResolvedValue(settings);
  const home = new HomeViewModel({ router, localStore: router.localStore });
  home.connected();
  app.runtime.ended.addEventListener('abort', () => home.disconnected());
  await vi.waitFor(() => expect(home.cardsLoading.value).toBe(false));
  return home;
}

async function createPage(type: string, records: readonly Values[]) {
  const page = new model.CollectionOfRows();
  page.setRows(await Promise.all(records.map((values) => sampleRecord(type, values))));
  return page;
}

it('keeps the stored order after a restart, and adds new cards at the end', async () => {
  storeList('reorderedList', ['tasks', 'gone', 'opportunities']);
  const home = await show(createSettings('opportunities', 'tasks', 'appointments'));
  expect(keysOf(home.shownCards.value)).toEqual(['tasks', 'opportunities', 'appointments']);

  await app.restart();
  await openHome();
  const { shownCards, personalise } = await show();
  expect(keysOf(shownCards.value)).toEqual(['tasks', 'opportunities', 'appointments']);
  personalise.open();
  personalise.confirmUserPersonalization();
  expect(readList('reorderedList')).toEqual(['tasks', 'gone', 'opportunities', 'appointments']);
});

it('lets the user continue arranging cards after the company has changed them', async () => {
  const home = await show(createSettings('tasks', 'aroundMe'));
  const [tasks] = home.cards.value;
  home.personalise.open();
  if (tasks) home.choices.toggle(tasks);
  spyOnSettings().mockResolvedValue(createSettings('tasks', 'leads'));
  await home._populateHomePage();
  expect([keysOf(home.cards.value), home.choices.hiddenCards.value]).toEqual([['tasks', 'leads'], ['tasks']]);
  home.choices.revert();
  expect(home.choices.hiddenCards.value).toEqual([]);
});

it('offers only cards that are meant for the user and that the app can show', async () => {
  const { cards } = await show([
    { resource: 'tasks' },
    { resource: 'tasks', queryName: 'open' },
    { resource: 'leads', assignedRoles: [] },
    { resource: 'contacts', assignedRoles: ['BOSS'] },
    { resource: 'aroundMe', assignedRoles: ['BOSS', 'OTHER'] },
    { resource: 'dataVisualizationConfigs', type: 'visualization', id: '7' },
    { resource: 'unknownThings' },
    { resource: 'accounts', type: 'list' },
    { resource: 'resources', type: 'list' },
  ]);
  expect(cards.value.map(({ head }) => head.header)).toEqual(['Tasks', 'Nearby', 'Reports', 'Your Accounts']);
});

it('lists everything that the user is allowed to open if there are no cards for them', async () => {
  vi.spyOn(services.AppSettingsProvider.prototype, 'getFeatureSettings').mockResolvedValue({ enabled: false });
  const home = await show(createSettings('salesSuggestions'));
  const accounts = home.shownCards.value.find(({ key }) => key === 'accounts');
  expect(home.showCards.value).toBe(false);
  expect(home.shownCards.value.map(({ head }) => head.header)).toEqual(
    expect.arrayContaining(['Accounts', 'Your Tasks']),
  );
  const tap = new CustomEvent('cardAction', { detail: { type: 'accounts', header: '' } });
  if (accounts) home.selectCard(tap, { data: accounts });
  expect(router.getCurrentStateName()).toBe('list');
  expect(router.localStore.get(router.getCurrentStateId())).toEqual({ objectName: 'accounts' });
});

it('shows a count of zero only if the server has confirmed it, and remembers that for the next visit', async () => {
  const home = await show(createSettings('tasks'));
  const [tasks] = home.cards.value;
  expect(tasks?.problem.value).toBe('notKept');
  const data = { rows: Object.assign(await createPage('tasks', []), { querySuccessful: true }), totalCount: 0 };
  const loadingState = { isLoading: false, isRemoteLoading: false };
  state.store.dispatch({ type: 'FETCH_HOME_PAGE_CARD_REMOTE_LOADING', key: 'tasks', isRemoteLoading: true });
  state.store.dispatch({ type: 'FETCH_HOME_PAGE_CARD_REMOTE_SUCCESS', key: 'tasks', ...loadingState, data });
  expect([tasks?.problem.value, tasks?.item.value.data?.totalCount]).toEqual([undefined, 0]);
  home.disconnected();
  expect((await show()).cards.value[0]?.problem.value).toBeUndefined();
});

it('counts the records on the device only after the server has sent all of them', async () => {
  const home = await show(createSettings('leads'));
  const [leads] = home.cards.value;
  const rows = Object.assign(await createPage('leads', [{}]), { querySuccessful: true });
  const answer = { key: 'leads', isLoading: false, isRemoteLoading: false, data: { rows, totalCount: 1 } };
  const answerFromDevice = () => {
    const deviceAnswer = { ...answer, stage: 'device' };
    state.store.dispatch({ type: 'FETCH_HOME_PAGE_CARD_SUCCESS', ...deviceAnswer });
  };
  answerFromDevice();
  expect(leads?.isReady).toBe(false);
  state.store.dispatch({ type: 'FETCH_HOME_PAGE_CARD_REMOTE_SUCCESS', ...answer });
  expect(leads?.isReady).toBe(true);
  home.disconnected();
  state.store.dispatch({ type: 'FETCH_HOME_PAGE_CARD_LOADING', key: 'leads', isLoading: true });
  const [leadsLater] = (await show()).cards.value;
  answerFromDevice();
  expect(leadsLater?.isReady).toBe(true);
});

it("shows an error when the settings can't be read, and tries again", async () => {
  spyOnSettings().mockRejectedValueOnce(new Error('Broken')).mockResolvedValue(createSettings('aroundMe'));
  const home = await show();
  expect(home.showNotAllowedMessage.value).not.toBe('');
  home.tryAgain();
  await vi.waitFor(() => expect(keysOf(home.cards.value)).toEqual(['aroundMe']));
});

it.each<[string, readonly string[], readonly string[], boolean]>([
  ['all offered cards, and a removed one', ['tasks', 'leads'], ['tasks', 'leads', 'gone'], true],
  ['the same number of cards, but not all offered ones', ['tasks', 'leads'], ['tasks', 'gone'], false],
  ['all except recommendations', ['salesSuggestions', 'tasks'], ['tasks'], true],
  ['none, and recommendations are the only card', ['salesSuggestions'], [], false],
])('detects whether the user has hidden all cards: %s', (_, offered, hidden, isAll) => {
  storeList('hiddenCards', hidden);
  expect(new Personalisation().hidesAll(offered.map((key) => ({ key })))).toBe(isAll);
});

const card = { resource: 'leads' };

it.each<[Omit<CardActionDetail, 'header'>, string, object]>([
  [{ type: 'appointments', renderList: true }, 'calendar', {}],
  [{ type: 'appointments' }, 'summary', { objectName: 'appointments' }],
  [{ type: 'aroundMe' }, 'aroundMe', {}],
  [{ type: 'dataVisualizationConfigs' }, 'biReportList', {}],
  [{ type: 'salesSuggestions' }, 'home', {}],
  [{ type: 'leads', card }, 'childList', { homeObject: { name: 'leads', homecard: card }, parentRecordName: 'Head' }],
  [
    { type: 'lumafact', card },
    'childList',
    { lumafactObject: { props: { homepage: true, cardSetting: card, stateId: 'home-1' } } },
  ],
])('a tap on the card %j opens the screen "%s"', async (detail, screen, parameters) => {
  state.store.dispatch(
    actions.fetchHomePageCardDataSuccess('appointments', await createPage('appointments', [{ ActivityId: 1 }])),
  );
  openCard({ ...detail, header: 'Head' }, 'home-1');
  expect(router.getCurrentStateName()).toBe(screen);
  expect(router.localStore.get(router.getCurrentStateId())).toMatchObject(parameters);
});

it('opens the appointment that the card shows, even if it has ended since', async () => {
  const appointments = [10, 11].map((hour) => ({
    ActivityId: hour,
    ActivityStartDate: new Date(2026, 0, 12, hour).toISOString(),
    ActivityEndDate: new Date(2026, 0, 12, hour, 30).toISOString(),
  }));
  const page = await createPage('appointments', appointments);
  state.store.dispatch(actions.fetchHomePageCardDataSuccess('appointments', page));
  openCard({ type: 'appointments', header: 'Head' }, 'home-1', undefined, new Date(2026, 0, 12, 10, 29));
  expect(getCurrentRow()?.get('ActivityId')).toBe(10);
});

it('requests news about ten companies, and shows the first one with its account', async () => {
  const setting = { resource: 'lumafact', daysInPast: 30 };
  const ids = [null, 1, 1, ...Array.from({ length: 14 }, (_, index) => index + 2)];
  const accounts = await createPage(
    'accounts',
    ids.map((id) => ({ LumafactCompanyId: id, OrganizationName: `Firm ${id}` })),
  );
  expect(newsQuery(setting, accounts.rows)).toEqual({
    companyId: '1,2,3,4,5,6,7,8,9,10',
    offset: 0,
    daysInPast: 29,
    limit: 20,
  });

  const [news] = (await show([setting])).cards.value;
  const key = `${router.getCurrentStateId()}-lumafact`;
  expect([news?.item.value, news?.isLoading.value]).toEqual([{ cardSetting: setting }, false]);
  state.store.dispatch(actions.fetchObjectsSuccess(key, accounts, { objectName: 'accounts' }));
  const entries = [
    { company: { id: 2 }, sources: [{ object_type: 'job' }] },
    { company: { id: '3' }, sources: [{ object_type: 'news' }] },
  ];
  state.store.dispatch({ type: 'FETCH_LUMAFACT_REMOTE_SUCCESS', key: 'homepage', data: { entries } });
  expect(news?.item.value).toMatchObject({ OrganizationName: 'Firm 3', homeObject: { data: { entries } } });
});
