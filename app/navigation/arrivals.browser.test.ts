/*
 * Checks what happens to links and notification taps that reach the app before and after a user is
 * signed in. The tests send them through the phone of the offline app and move a fake clock by the
 * start delay. They then read the two cache entries where early arrivals wait, and the state or
 * parameters of the router's current screen.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { Constants } from '../vocabulary/index.ts';
import { receiveLinks } from './deepLinking.ts';
import { createNavigationTracker } from './navigationTracker.ts';
import { setNotificationHandlers } from './notificationUtils.ts';

const app = useOfflineApp();

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  vi.useFakeTimers();
  receiveLinks(app.runtime);
  setNotificationHandlers(app.runtime);
});

afterEach(() => {
  // Ending the runtime cancels a start delay that is still running, so no timer may be left. The
  // count has to be taken before the real timers return.
  app.runtime.end();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

const link = 'vkm://?entity=accounts&key=100';
const notification = { data: { resource: 'contacts', primaryKey: '7' } };
const getStoredArrivals = () => {
  const cache = ApplicationCacheService.getInstance();
  return [cache.get(Constants.DEEPLINK_KEY), cache.get(Constants.NOTIFICATION_KEY)];
};

it('stores links and notifications until a user is signed in', async () => {
  app.phone.appLife.openUrl(link);
  app.phone.push.tap(notification);
  await vi.advanceTimersByTimeAsync(500);
  expect(VkRouter.getInstance().getCurrentStateName()).toBeUndefined();
  expect(getStoredArrivals()).toEqual([link, expect.objectContaining({ resource: 'contacts' })]);
});

it('opens links and notifications directly when a user is signed in, and stores nothing', async () => {
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  const router = VkRouter.getInstance();
  const parameters = () => router.localStore.get(router.getCurrentStateId());
  app.phone.appLife.openUrl(link);
  await vi.advanceTimersByTimeAsync(500);
  expect(parameters()).toMatchObject({ objectName: 'accounts', queryParams: { $key: '100' } });
  // The screen is expected to get the plain key 7, without the text around it.
  app.phone.push.tap({ data: { resource: 'contacts', primaryKey: 'local_7_key' } });
  // This data is text and names no resource, so the tap must not navigate: the contact with key 7
  // stays on the screen.
  app.phone.push.tap({ data: 'Lunch' });
  await vi.advanceTimersByTimeAsync(500);
  expect(parameters()).toMatchObject({ objectName: 'contacts', queryParams: { $key: '7' } });
  expect(getStoredArrivals()).toEqual([undefined, undefined]);
});
