/*
 * Runs navigation actions, outbound actions and links against the real router, with empty screens
 * in place of the app's own. The tests call the handlers and then compare the router's current
 * state and its stored parameters with what is expected. Some also look at the stack of records,
 * the navigation tracker and the application cache, which have to stay in step with the router.
 * The state changes at once, while screens load asynchronously, so tests that depend on loading
 * wait first.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { type model, services } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import type { NavigationParameters } from '../shell/navigationParameters.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { Constants, type NavigationAction } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { navigateToEntityViews } from './deepLinking.ts';
import { createNavigationTracker, getNavigationTracker } from './navigationTracker.ts';
import { handleOutBound } from './outboundHandler.ts';
import { getRowStack } from './rowStack.ts';

const app = useOfflineApp();
let router: VkRouter;
let account: model.Row;

beforeEach(async () => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  // Returning undefined tells the router that there is no such screen. One of the tests below
  // relies on this for "usage".
  app.runtime.provide(screenLoader, async (name) => (name === 'usage' ? undefined : emptyScreen));
  createNavigationTracker();
  router = VkRouter.getInstance();
  account = await sampleRecord('accounts', { PartyId: 7, OrganizationName: 'Ballymore Creamery' });
});

/**
 * Pairs the name of the current state with the parameters stored under its id. It has to be called
 * again after each navigation, since both change.
 */
const getScreen = () => [router.getCurrentStateName(), router.localStore.get(router.getCurrentStateId())];

/**
 * With the account from the setup, this pair turns PartyId 7 into the query parameter
 * AccountPartyId 7.
 */
const fieldMapping = [{ sourceKey: 'PartyId', targetKey: 'AccountPartyId' }];
const itemKey = { name: 'NoteId', value: 1 };
const parentRecordName = 'Ballymore Creamery';

// The state doesn't always follow from the action alone: the menu opens appointments in the
// calendar but accounts in a list, and editing an interaction opens the form of wrapUps.
it.each<[NavigationAction, string, NavigationParameters, string, object]>([
  [Constants.NAVIGATION_ACTION_MENU, 'appointments', {}, 'calendar', { objectName: 'appointments' }],
  [Constants.NAVIGATION_ACTION_MENU, 'accounts', {}, 'list', { objectName: 'accounts' }],
  [Constants.NAVIGATION_ACTION_CREATE, 'wrapUps', {}, 'interactionEdit', { objectName: 'wrapUps', type: 'create' }],
  [
    Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT,
    'interactions',
    { key: 5 },
    'interactionEdit',
    { objectName: 'wrapUps', contextParams: { action: 'logAnInteraction', interactionId: 5, view: 'edit' } },
  ],
  [
    Constants.NAVIGATION_ACTION_SELECTOR,
    'contacts',
    { relatedObject: { name: 'contacts', props: { fieldMapping } } },
    'summary',
    { objectName: 'contacts', queryParams: { AccountPartyId: 7 }, navigationType: 'selector' },
  ],
  [
    Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN,
    'accounts',
    { childObject: { name: 'Note', itemKey, botActionType: 'create' } },
    'note',
    { actionType: 'edit', botActionType: 'create', childName: 'Note', itemKey, parentRecordName },
  ],
  [
    Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN,
    'accounts',
    { childObject: { name: 'Address' } },
    'childDetail',
    { childObject: { name: 'Address', isAttachmentType: false }, parentRecordName },
  ],
])('%s of %s with %j opens the screen "%s"', (action, objectName, parameters, state, expected) => {
  handleNavigation(action, objectName, account, undefined, parameters);
  expect(getScreen()).toEqual([state, expect.objectContaining(expected)]);
});

it('keeps a stack of the records that the user came through, until they return to the home screen', async () => {
  handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  expect(getRowStack()).toEqual([]);
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'accounts');
  expect(getNavigationTracker().value).toBe('accounts');
  handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, 'accounts', account);
  // The menu action passed no record, so it left undefined in the stack. Entries therefore have to
  // be checked before use.
  expect([getRowStack(), getNavigationTracker().value]).toEqual([[undefined, account], '']);
  // Pausing stores the action and its record in the cache, but adds nothing to the stack. Going
  // back once therefore removes the account and leaves the entry of the list.
  handleNavigation(Constants.NAVIGATION_ACTION_APP_PAUSE, 'accounts', account, undefined, { actionType: 'CALL' });
  handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  expect([getRowStack(), router.getCurrentStateName()]).toEqual([[undefined], 'list']);
  const pause = Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION;
  expect(ApplicationCacheService.getInstance().get(pause)).toEqual({ actionType: 'CALL', row: account });
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'home');
  // Returning home discards the stack altogether, whereas going back with no screen open leaves an
  // empty one.
  expect(getRowStack()).toBeUndefined();
});

it('changes nothing if the screen does not exist', async () => {
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'accounts', account);
  // The first screen has to finish loading, or the values kept for the comparison could still
  // change.
  await router.settled;
  const before = [getRowStack(), ...getScreen()];
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'usage');
  // The router learns only after an asynchronous call that the screen is missing, so the tracker
  // is polled until it names the accounts.
  await vi.waitFor(() => expect(getNavigationTracker().value).toBe('accounts'));
  expect([getRowStack(), ...getScreen()]).toEqual(before);
});

it('wraps up an appointment as an interaction if the company has enabled that', () => {
  // Profile options are given as text, with a colon between the name and the value.
  const ProfileOptions = `${Constants.ENABLE_INTERACTIONS_CALL_WRAPUPS}:Y`;
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
  handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, 'callsToLog', account, undefined, { outbound: true });
  const contextParams = { action: 'logAnInteraction', source: 'appointments', logOutbound: true };
  expect(getScreen()).toMatchObject(['interactionEdit', { objectName: 'wrapUps', type: 'create', contextParams }]);
  // The account is in the stack although the form shows a new record, so the user's origin is
  // kept.
  expect(getRowStack()).toEqual([account]);
});

it.each([
  ['call', Constants.ACTION_CALL, { subject: 'Call with Ballymore Creamery' }],
  ['text message', Constants.ACTION_TEXT, { subject: 'Text message with Ballymore Creamery', channel: 'CRV_WQP_SMS' }],
])(
  'opens the form for logging a %s when the user returns to the app, if the company has enabled that',
  async (_name, actionType, params) => {
    const ProfileOptions = `${Constants.SERVER_LOG_CALLS_PROFILE_OPTION}:${Constants.LOG_CALLS_AUTOMATIC}`;
    services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, 'accounts', account);
    // No record is passed here. The organization's name in the expected subject comes from the
    // account whose summary was opened just before.
    handleOutBound({ actionType });
    const contextParams = { action: 'logAnInteraction', params, logOutbound: true };
    const form = ['interactionEdit', { objectName: 'wrapUps', type: 'create', contextParams }];
    await vi.waitFor(() => expect(getScreen()).toMatchObject(form));
  },
);

// A missing entity and the login are refused before any navigation, so the state stays undefined.
// The action "create" is looked at before the key, so the key 100 has no effect there.
it.each<[string, boolean, string | undefined, object]>([
  ['entity=accounts&key=100', true, 'summary', { objectName: 'accounts', queryParams: { $key: '100' } }],
  ['entity=accounts&key=100&action=edit', true, 'edit', { queryParams: { $key: '100' } }],
  ['entity=accounts&key=100&action=create', true, 'edit', { objectName: 'accounts', type: 'create' }],
  ['entity=appointments', true, 'calendar', {}],
  ['key=100', false, undefined, {}],
  ['entity=login', false, undefined, {}],
])('opens the link with %s: %s', (query, isOpened, state, parameters) => {
  expect(navigateToEntityViews(new URL(`vkm://?${query}`))).toBe(isOpened);
  expect(router.getCurrentStateName()).toBe(state);
  // A refused link leaves no parameters, and toMatchObject needs an object to compare.
  expect(getScreen()[1] ?? {}).toMatchObject(parameters);
});

it('opens a screen only once on a double tap', async () => {
  const open = (objectName: string) =>
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, objectName, account, Constants.CALENDAR_ITEM_ACTION);
  // These calls follow each other without waiting, so the second tap comes before the first screen
  // has loaded.
  for (const objectName of ['accounts', 'accounts', 'contacts']) open(objectName);
  await router.settled;
  open('contacts');
  // Four calls open two screens. The stack of records is counted separately and may be longer than
  // the router's depth.
  expect([router.depth, getRowStack()?.length]).toEqual([2, 3]);
});

it('reports a link to an unknown object type', async () => {
  const showAlert = vi.fn<(options: { readonly message?: string }) => void>();
  // The alert is shown by calling a method of this element, so it has to be in the document before
  // the links are opened.
  const box = document.createElement('kx-vkm-alert-box');
  box.className = 'kx-complete';
  Object.defineProperty(box, 'showAlert', { value: showAlert });
  document.body.append(box);
  // Only "gibberish" may lead to an alert. Types are looked up just for the states list, summary
  // and edit, since other screens don't depend on an object type.
  for (const entity of ['accounts', 'settings', 'gibberish']) navigateToEntityViews(new URL(`vkm://?entity=${entity}`));
  // The lookup loads its module on demand, so the alert comes some time after the links have been
  // handled.
  await vi.waitFor(() => expect(showAlert).toHaveBeenCalled());
  expect(showAlert.mock.calls).toEqual([[{ message: 'This app can’t open links to this type of record.' }]]);
  // Otherwise the element would stay in the document for later tests.
  box.remove();
});
