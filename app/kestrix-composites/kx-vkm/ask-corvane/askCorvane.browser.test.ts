/*
 * Runs the search and navigation drawer in a real browser, with a mock in place of the search
 * through the phone's records. The phone's network is offline, so a test plays the server by
 * dispatching `SEARCH_OBJECTS_REMOTE_…` actions to the store, which the drawer turns into cards. A
 * typical test sets the mock's rows, types a text, polls the DOM until the cards appear, and then
 * dispatches a later answer to see what changes. The drawer and the mock are shared variables that
 * are set up anew before each test, so no test depends on the results of another.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { actions, model, services, state, webstore } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../../../common/defaultAppDefinitionProvider.ts';
import { sampleRecord } from '../../../common/sampleRecord.testing.ts';
import { showAlert } from '../../../dialogs/dialogUtils.ts';
import { createNavigationTracker } from '../../../navigation/navigationTracker.ts';
import { VkRouter } from '../../../shell/router.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { press, useElementPage } from '../packPage.testing.ts';
import type { AskCorvaneElement } from './index.ts';
import '../../../theme/layers.css';
import './index.ts';

const elementPage = useElementPage();
const longTimeout = { timeout: 20_000 };
/**
 * Must equal `currentStateId` in globalSearch.ts. The search reads only the store entry with this
 * key, so an answer dispatched under another key would change nothing on the screen.
 */
const key = 'ask-corvane';

let drawer: AskCorvaneElement;
const searchStored = vi.fn<services.DataManager['searchStoredRecords']>();

/**
 * Takes type names without the suffix: `allowReading('contacts')` sets the one privilege
 * `contacts.get`.
 */
const allowReading = (...types: readonly string[]) =>
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: types.map((name) => `${name}.get`) });
const keepRecordsOnPhone = (isKept: boolean) =>
  webstore.WebStoreFactory.getSessionStore().set('offline_readEnabled', isKept);

beforeEach(async () => {
  elementPage.phone().network.goOffline();
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  allowReading('accounts', 'contacts');
  keepRecordsOnPhone(true);
  createNavigationTracker();
  // `mockReset()` returns the mock itself, so this line both forgets the rows and calls of the
  // previous test and installs the mock. It has to come before the element is created and
  // searches.
  vi.spyOn(services.DataManager.prototype, 'searchStoredRecords').mockImplementation(searchStored.mockReset());
  drawer = await elementPage.show('kx-vkm-ask-corvane');
  await drawer.populateNavigationItems();
});

afterEach(() => {
  // Closes the drawer while the mocks are still in place, so that closing can't reach the real
  // implementations.
  drawer.hideSearchAndNavigation();
  vi.restoreAllMocks();
});

/**
 * The name also serves as the number, so records with different names are different records. Tests
 * about identity set the fields themselves.
 */
const account = (name: string) => sampleRecord('accounts', { PartyNumber: name, OrganizationName: name });
const contact = (name: string) => sampleRecord('contacts', { PartyNumber: name, ContactName: name });
/**
 * Leaves `totalResults` alone. A test that wants the server to report a total sets it on its own
 * collection.
 */
const pageOf = async (rows: readonly Promise<model.Row>[]) =>
  Object.assign(new model.CollectionOfRows(), { rows: await Promise.all(rows) });

/**
 * Returns a function rather than the texts, because `expect.poll` has to read the DOM again on
 * each attempt. For a single reading, call the result, as in `titles()`.
 */
const textsOf = (selector: string) => () =>
  [...drawer.querySelectorAll(selector)].map(({ textContent }) => textContent.trim());
const titles = textsOf('.ask-corvane-search-primary-item');
const loadingEnded = { isLoading: false, isRemoteLoading: false };
const getPanelType = () => drawer.querySelector('kx-vkm-error-info')?.type;
const gestures = () => elementPage.gestures().map(({ type }) => type);

/** Types letter by letter, without pauses. */
async function type(text: string): Promise<void> {
  const field = await vi.waitUntil(() => drawer.querySelector<HTMLInputElement>('.kx-complete input'), longTimeout);
  // Sends one event for each letter, for example "a" and then "ad". The loop doesn't wait in
  // between, so the debounced search sees only the complete text.
  for (let end = 1; end <= text.length; end += 1) {
    field.value = text.slice(0, end);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
}

async function search(text: string, ...rows: readonly Promise<model.Row>[]): Promise<void> {
  // The rows must be set before typing, as the search starts by itself once typing stops.
  searchStored.mockResolvedValue(await pageOf(rows));
  await press('Search everything');
  await type(text);
}

it('searches when the user stops typing, highlights a match without treating it as HTML, and opens the record', async () => {
  const navigate = vi.spyOn(VkRouter.prototype, 'navigate').mockResolvedValue(true);
  await search('<b>', account('A<B>c<b>'));
  // Only the first match is marked, and in the record's own spelling: the text "<b>" marks "<B>"
  // and leaves the later "<b>" alone.
  await expect.poll(textsOf('mark')).toEqual(['<B>']);
  // If the name were inserted as HTML, its "<b>" would become an element and the second value
  // wouldn't be null.
  expect([titles(), drawer.querySelector('b')]).toEqual([['A<B>c<b>'], null]);
  // Three letters were typed, but there is just one search.
  expect(searchStored.mock.calls.map(([query]) => query.searchText)).toEqual(['<b>']);

  await page.getByRole('button', { name: /A.*<B>/ }).click();
  expect(navigate.mock.calls.map(([name]) => name)).toEqual(['summary']);
  expect(gestures()).toContain('global_search_item_selection');
  expect(String(webstore.WebStoreFactory.getLocalStore().get(Constants.RECENT_SEARCHED_ITEMS))).toContain('accounts');
  expect(document.querySelector('#overlay, .expanded, .ask-corvane-covers')).toBeNull();
});

it('searches for a text that is typed before the field has the focus', async () => {
  searchStored.mockResolvedValue(await pageOf([account('Acme')]));
  await press('Search everything');
  // Sends keys to whatever has the focus. The helper `type` wouldn't do here, since it waits for
  // the field and then writes into it directly.
  await userEvent.keyboard('acme');
  await expect.poll(() => searchStored.mock.calls.map(([query]) => query.searchText), longTimeout).toEqual(['acme']);
});

// The cases lie on both sides of the limit of 50 hits. 48 accounts and 2 contacts make 50, so all
// get a card. 49 and 2 make 51, so the count becomes "50+" and each type shows at most 5 cards: 5
// accounts and 2 contacts are 7.
it.each([
  { accounts: 48, count: '50 results', cards: 50 },
  { accounts: 49, count: '50+ results', cards: 7 },
])('reports $count and shows $cards cards for $accounts accounts and two contacts', async (expected) => {
  const { accounts, count, cards } = expected;
  const many = Array.from({ length: accounts }, (_, number) => account(`Dairy ${number}`));
  await search('dairy', contact('Ada'), ...many, contact('Bo'));
  await expect.poll(textsOf('.ask-corvane-summary p')).toEqual([count]);
  // Accounts come first although a contact is the first hit, because the most important types have
  // fixed places.
  await expect.poll(textsOf('h2')).toEqual(['Accounts', 'Contacts']);
  expect(titles()).toHaveLength(cards);
  if (cards === 50) return;
  await press('Show all: Accounts');
  await expect
    .poll(() => searchStored.mock.lastCall?.[0])
    .toMatchObject({ searchText: 'dairy', resources: ['accounts'] });
  // A search through one type is never shortened, so there is a card for each of the 51 rows. The
  // contacts are among them because the mock returns the same rows whatever type is requested.
  await expect.poll(titles).toHaveLength(51);
});

it('adds the server’s results without moving existing cards, under one heading for each type', async () => {
  const [cork, ada, mayo, bo, lead] = await Promise.all([
    account('Cork'),
    contact('Ada of Cork'),
    account('Cork Dairies'),
    contact('Bo'),
    sampleRecord('leads', { LeadId: 5, Name: 'Cork plant' }),
  ]);
  // Bo's name doesn't contain the searched text, only the city does. The card therefore has to
  // state the reason for the match, which is checked below.
  bo.put('City', 'Cork');
  allowReading('accounts', 'contacts', 'leads');
  await search('cork', Promise.resolve(cork), Promise.resolve(ada));
  await expect.poll(titles).toEqual(['Cork', 'Ada of Cork']);
  const cards = [...drawer.querySelectorAll('.ask-corvane-result')];
  const now = performance.now();
  // Moves the clock 1000 ms ahead, beyond the 500 ms of `reactionTime` in which cards may still
  // move. The real time has to be read before the mock replaces it.
  vi.spyOn(performance, 'now').mockReturnValue(now + 1000);
  const data = Object.assign(new model.CollectionOfRows(), { rows: [cork, ada, mayo, lead, bo], totalResults: 5 });
  state.store.dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, data, ...loadingEnded } as const, { stage: 'final' }),
  );
  // "Cork Dairies" is missing because a second account would push the contact down. It is held
  // back behind "Show all", but still counts as one of the 5 results.
  await expect.poll(titles).toEqual(['Cork', 'Ada of Cork', 'Bo', 'Cork plant']);
  expect([...drawer.querySelectorAll('.ask-corvane-result')].slice(0, 2)).toEqual(cards);
  expect(textsOf('h2')()).toEqual(['Accounts', 'Contacts', 'Leads']);
  expect(textsOf('.ask-corvane-group > button')()).toEqual(['Show all']);
  expect(textsOf('.ask-corvane-reason')()).toEqual(['Cork']);
  expect(textsOf('.ask-corvane-summary p')()).toEqual(['5 results']);

  // Other users have deleted the missing records.
  const others = Object.assign(new model.CollectionOfRows(), { rows: [bo, lead] });
  state.store.dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, data: others, ...loadingEnded } as const, {
      stage: 'final',
    }),
  );
  await expect.poll(textsOf('h2')).toEqual(['Contacts', 'Leads']);
  const takesTaps = () => getComputedStyle(drawer.querySelector('.ask-corvane-result') ?? drawer).pointerEvents;
  // Bo's card has just moved up to where another card was, and a tap meant for that one would open
  // the wrong record. Cards therefore ignore taps for a moment. This is read without polling, as
  // the state ends by itself.
  expect(takesTaps()).toBe('none');
  expect([titles(), textsOf('.ask-corvane-summary p')()]).toEqual([['Bo', 'Cork plant'], ['2 results']]);
  await expect.poll(takesTaps).toBe('auto');
});

it('shows a new record once if the server has given it another key in the meantime', async () => {
  const named = (PartyNumber: string) => sampleRecord('accounts', { PartyNumber, OrganizationName: 'Cork' });
  await search('cork', named('new'));
  await expect.poll(titles).toEqual(['Cork']);
  // The first account has the number "new" on the phone and "7" on the server, with the same name.
  // If they weren't matched, "Cork" would be listed twice.
  const data = await pageOf([named('7'), account('Cork Dairies')]);
  state.store.dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, data, ...loadingEnded } as const, { stage: 'final' }),
  );
  await expect.poll(titles).toEqual(['Cork', 'Cork Dairies']);
});

it('updates a record in its place if another user has changed it on the server', async () => {
  const named = (OrganizationName: string) => sampleRecord('accounts', { PartyId: 7, OrganizationName });
  await search('cork', named('Cork'), account('Cork Dairies'));
  await expect.poll(titles).toEqual(['Cork', 'Cork Dairies']);
  // The server lists the changed record second and under a new name. It still has to stay first,
  // since its `PartyId` is the same.
  const data = await pageOf([account('Cork Dairies'), named('Cork Harbor')]);
  state.store.dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, data, ...loadingEnded } as const, { stage: 'final' }),
  );
  await expect.poll(titles).toEqual(['Cork Harbor', 'Cork Dairies']);
});

it('shows all appointments of a series, also if the server finds them right after the phone has found one', async () => {
  allowReading('activities', 'contacts');
  const times = { ActivityStartDate: '2026-01-01T09:00:00Z', ActivityEndDate: '2026-01-01T10:00:00Z' };
  const series = { Subject: 'Team call', RecurRecType: 'I', RecurSeriesId: 1, ...times };
  const calls = await Promise.all(
    [2, 3, 4].map((ActivityId) => sampleRecord('appointments', { ActivityId, ...series })),
  );
  const ada = await contact('Ada, call center');
  const [first = ada] = calls;
  // Stops the clock at the current time, so the server's answer counts as arriving 0 ms after the
  // first cards, however slow the machine is. New cards may then be inserted, and none is held
  // back behind "Show all".
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await search('call', Promise.resolve(first), Promise.resolve(ada));
  await expect.poll(titles).toHaveLength(2);
  const data = Object.assign(new model.CollectionOfRows(), { rows: [...calls, ada] });
  state.store.dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, data, ...loadingEnded } as const, { stage: 'final' }),
  );
  await expect.poll(titles).toEqual(['Ada, call center', 'Team call', 'Team call', 'Team call']);
  expect(textsOf('.ask-corvane-group > button')()).toEqual([]);
  clock.mockRestore();
});

it('keeps the filter in place during another search, and stays open when Escape closes a dialog', async () => {
  await search('a', account('Acme'));
  await expect.poll(titles).toEqual(['Acme']);
  const filter = drawer.querySelector('.ask-corvane-summary > button');
  searchStored.mockResolvedValue(await pageOf([contact('Ada')]));
  await type('ad');
  await expect.poll(titles).toEqual(['Ada']);
  // The button was looked up before the second search. Had it been rendered anew, this old element
  // would no longer be in the document, and a user's focus on it would be lost.
  expect(filter?.isConnected).toBe(true);

  showAlert({ message: 'A change was refused' });
  // Key presses go to the focused element, so Escape has to wait until the dialog has the focus.
  await vi.waitUntil(() => document.activeElement?.closest('.vkm-modal'), longTimeout);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('A change was refused'), longTimeout).not.toBeInTheDocument();
  expect(titles()).toEqual(['Ada']);
});

it('shows the stage of a deal as soon as its list of values has arrived, and never the code', async () => {
  allowReading('opportunities');
  await search('plan', sampleRecord('opportunities', { OptyId: 5, Name: 'Service plan', SalesStage: 'SITE_SURVEY' }));
  await expect.poll(titles).toEqual(['Service plan']);
  const footer = textsOf('.selector-card-footer-item');
  // Joining the texts accepts both a missing footer and empty ones, but no code.
  expect(footer().join('')).toBe('');
  const stages = [{ LookupCode: 'SITE_SURVEY', Meaning: 'Site survey' }];
  state.store.dispatch(actions.fetchLovSuccess('opportunities', 'SalesStage', stages, '', '', { objectName: '' }));
  await expect.poll(footer).toEqual(['Site survey']);
});

it('leaves out record types that the user may not read', async () => {
  allowReading('contacts');
  await search('a', account('Acme'), contact('Ada'));
  await expect.poll(titles).toEqual(['Ada']);
});

it('finds nothing if the only result is a series whose appointments were all deleted', async () => {
  allowReading('appointments');
  const values = { ActivityId: 1, Subject: 'Round', RecurRecType: 'S', CreationDate: '2026-01-01T09:00:00Z' };
  const series = await sampleRecord('appointments', values);
  series.createSnapshot(true);
  await search('round', Promise.resolve(series));
  // The series is dropped before the check for readable records. If it were dropped by that check,
  // the search would report a failure instead of an empty result.
  await expect.poll(getPanelType).toBe('nosearchresults');
});

it('distinguishes a failure from an empty result, and keeps the phone’s results when the server fails', async () => {
  await search('nothing');
  await expect.poll(getPanelType).toBe('nosearchresults');
  await expect.element(page.getByText('Only this device was searched'), longTimeout).toBeVisible();

  // Fails a single search. The rows set afterwards answer the retry.
  searchStored.mockRejectedValueOnce(new Error('The database is locked'));
  await type('acme');
  await expect.poll(getPanelType).toBe('erroroffline');

  searchStored.mockResolvedValue(await pageOf([account('Acme')]));
  await press('Try again');
  await expect.poll(titles).toEqual(['Acme']);
  expect(document.activeElement?.id).toBe('ask-corvane-container');
  const { dispatch } = state.store;
  dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_LOADING', key, isRemoteLoading: true } as const, { stage: 'device' }),
  );
  await expect.poll(textsOf('.ask-corvane-summary p')).toEqual(['1 result so far']);
  dispatch(
    Object.assign({ type: 'SEARCH_OBJECTS_REMOTE_ERROR', key, ...loadingEnded, error: 'Down' } as const, {
      stage: 'failed',
    }),
  );
  await expect.element(page.getByText('These results are from this device'), longTimeout).toBeVisible();
  // A failed server search leaves the cards in place, and a panel only appears when there are
  // none. The note below the cards reports the failure instead.
  expect([titles(), getPanelType()]).toEqual([['Acme'], undefined]);

  keepRecordsOnPhone(false);
  await type('nobody answers');
  await expect.poll(getPanelType).toBe('erroroffline');
});

it.each([
  { way: 'its button', close: () => press('Navigation Pane Close'), logged: ['navigator_close'] },
  { way: 'Escape', close: () => userEvent.keyboard('{Escape}'), logged: ['navigator_close'] },
  {
    way: 'the overlay',
    // The overlay logs a gesture of its own before the one for closing, hence two entries.
    close: () => document.getElementById('overlay')?.click(),
    logged: ['global_search_close_overlay', 'navigator_close'],
  },
  { way: 'an entry', close: () => press('Accounts'), logged: ['navigator_item_action'] },
  { way: 'a sign-out', close: () => drawer.remove(), logged: [] },
])('uncovers the page when the menu is closed by $way', async ({ close, logged }) => {
  await press('Menu');
  expect(document.activeElement?.id).toBe('Home');
  await close();
  // Searches the whole document, because the last case removes the drawer itself and the page must
  // be uncovered even then.
  await expect.poll(() => document.querySelector('#overlay, .slideRightOpen, .ask-corvane-covers')).toBeNull();
  expect(gestures()).toEqual(['navigator_open', ...logged]);
});

it('lists the map in the menu if the user has hidden its card on the home page', async () => {
  // Replaces the whole list, so `hide()` without arguments makes all cards visible again.
  const hide = (...cards: readonly string[]) =>
    services.LocalStoreUserPreferencesProvider.getInstance().setPreference('hiddenCards', cards);
  const lastEntries = () => textsOf('.navigation-item > :last-child')().slice(-2);
  hide('aroundMe');
  await press('Menu');
  await expect.poll(lastEntries).toEqual(['Nearby', 'Settings']);
  await press('Navigation Pane Close');
  hide();
  await press('Menu');
  await expect.poll(lastEntries).not.toContain('Nearby');
});

it('fills the menu only after the user’s permissions are known', async () => {
  const read = vi.spyOn(services.FeatureDefinitionProvider.prototype, 'getAllActiveFeatures');
  // A promise that never settles is enough, since only the call itself is of interest.
  read.mockReturnValue(new Promise(() => {}));
  // The drawer from `beforeEach` has already loaded its menu, so the test needs a new one that is
  // created after the spy.
  drawer.remove();
  drawer = await elementPage.show('kx-vkm-ask-corvane');
  await press('Menu');
  expect(read).not.toHaveBeenCalled();
  await press('Navigation Pane Close');
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  await press('Menu');
  expect(read).toHaveBeenCalled();
});

it('loads the menu again when it opens, if no object types could be loaded before', async () => {
  const entries = textsOf('.navigation-item > :last-child');
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  vi.spyOn(services.AppSettingsProvider.prototype, 'getFeatureSettings').mockResolvedValue({ enabled: true });
  // Only the first attempt fails. Opening the menu then makes a second one, which reaches the real
  // method.
  vi.spyOn(services.FeatureDefinitionProvider.prototype, 'getAllActiveFeatures').mockRejectedValueOnce(new Error());
  await drawer.populateNavigationItems();
  // There are also recommendations, but not offline.
  await expect.poll(entries).toEqual(['Home', 'Settings']);
  await press('Menu');
  await expect.poll(entries).toContain('Accounts');
});
