/*
 * Runs openPendingTarget in an offline app with a real router, and checks which screen opens and
 * with which parameters. The helper puts targets where the app keeps them, starts from the home
 * screen and reads the router afterwards. The rows combine several targets to pin down their
 * order: link, shared files, message, the record that needs a file, reminder.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { log, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import {
  DEEPLINK_KEY,
  LOCAL_NOTIFICATION_KEY,
  NOTIFICATION_KEY,
  REDIRECT_TO_ATTACHMENT,
  SHARELIST_FILES,
} from '../../vocabulary/constants.ts';
import { openPendingTarget } from './pendingTargets.ts';

const app = useOfflineApp();

// An empty screen stands in for each real one, so only the navigation itself is tested.
beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
});

// Puts the real logger method back, so that the spy of one test doesn't reach the next.
afterEach(() => vi.restoreAllMocks());

/** Returns the screen that opens, and its parameters. */
async function open(targets: Readonly<Record<string, unknown>>, redirect = '') {
  for (const [key, value] of Object.entries(targets)) ApplicationCacheService.getInstance().set(key, value);
  // Written on each call, so a record remembered by an earlier call doesn't leak into this one.
  webstore.WebStoreFactory.getLocalStore().set(REDIRECT_TO_ATTACHMENT, redirect);
  const router = VkRouter.getInstance();
  await router.navigate('home');
  await openPendingTarget();
  // openPendingTarget doesn't wait for the navigation that it starts, so the state is read only
  // once the router has settled.
  await router.settled;
  return [router.getCurrentStateName(), router.localStore.get(router.getCurrentStateId())];
}

const link = (query: string) => ({ [DEEPLINK_KEY]: `vkm://?${query}` });
const files = { [SHARELIST_FILES]: [{ name: 'offer.pdf', path: '/offer.pdf', from: 'share' }] };
const notification = { [NOTIFICATION_KEY]: { resource: 'contacts', primaryKey: '7' } };
const reminder = { [LOCAL_NOTIFICATION_KEY]: { extra: { id: 9 } } };
const summary = (objectName: string, key: unknown) => ({
  objectName,
  navigationType: 'primaryKey',
  queryParams: { $key: key },
});

// A target that can't be opened passes the turn on: the link with only a key names no entity, so
// the files open, and the empty message leaves the reminder. A remembered record is split at its
// first equals sign, so 'leads=a=4' gives the key 'a=4'.
it.each<[string, Readonly<Record<string, unknown>>, string, string, object]>([
  [
    'the record of a link',
    { ...link('entity=accounts&key=100'), ...notification },
    '',
    'summary',
    summary('accounts', '100'),
  ],
  ['a new record', link('entity=accounts&action=create'), '', 'edit', { objectName: 'accounts', type: 'create' }],
  ['the calendar', link('entity=appointments'), '', 'calendar', { objectName: 'appointments' }],
  [
    'shared files',
    { ...link('key=1'), ...files, ...notification },
    '',
    'shareList',
    { fileUrls: files[SHARELIST_FILES] },
  ],
  ['the record of a message', { ...notification, ...reminder }, 'leads=4', 'summary', summary('contacts', '7')],
  ['the record that needs a file', reminder, 'leads=a=4', 'summary', summary('leads', 'a=4')],
  ['the new record that needs a file', reminder, 'leads=undefined', 'edit', { objectName: 'leads', type: 'create' }],
  ['the appointment of a reminder', { [NOTIFICATION_KEY]: {}, ...reminder }, '', 'summary', summary('appointments', 9)],
])('opens %s', async (_, targets, redirect, state, parameters) => {
  expect(await open(targets, redirect)).toEqual([state, expect.objectContaining(parameters)]);
  // Nothing new is put into the cache here, so staying on the home screen shows that the first
  // call also removed the targets that it didn't open.
  expect(await open({})).toEqual(['home', {}]);
});

it('logs an invalid link, and opens the next target', async () => {
  const error = vi.spyOn(log.VKCoreLogger.getLogger(), 'error');
  // The URL constructor throws on this address. The error is caught and logged, and the message
  // gets its turn.
  expect(await open({ [DEEPLINK_KEY]: 'http://[', ...notification })).toEqual(['summary', summary('contacts', '7')]);
  expect(error).toHaveBeenCalledOnce();
});

// Shared files end the function before it reads and deletes the remembered record.
it('remembers the record that needs a file while something else opens', async () => {
  await open(files, 'leads=4');
  expect(webstore.WebStoreFactory.getLocalStore().get(REDIRECT_TO_ATTACHMENT)).toBe('leads=4');
});
