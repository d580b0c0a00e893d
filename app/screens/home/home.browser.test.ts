import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, security, services, state, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { isAppReady } from '../../navigation/arrival.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { Constants } from '../../vocabulary/index.ts';
import HomeViewModel from './viewModel.ts';

const app = useOfflineApp();
let router: VkRouter;

const link = 'vkm://?entity=accounts&key=100';
const getPendingLink = () => ApplicationCacheService.getInstance().get(Constants.DEEPLINK_KEY);

beforeEach(async () => {
  app.runtime.provide(screenLoader, async (name) => (name === 'summary' ? undefined : emptyScreen));
  createNavigationTracker();
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyName: 'Kim Lee' });
  router = VkRouter.getInstance();
  await router.navigate('home');
  ApplicationCacheService.getInstance().set(Constants.DEEPLINK_KEY, link);
});

afterEach(() => vi.restoreAllMocks());

function start() {
  const home = new HomeViewModel({ router, localStore: router.localStore });
  home.connected();
  app.runtime.ended.addEventListener('abort', () => home.disconnected());
  return home;
}

const spyOnBootstrap = () => vi.spyOn(security.AuthenticationManager.prototype, 'bootstrap');

it('opens the record of a link, drops a pending notification, and opens neither at the next sign-in', async () => {
  spyOnBootstrap().mockResolvedValue(true);
  app.runtime.provide(screenLoader, async () => emptyScreen);
  ApplicationCacheService.getInstance().set(Constants.NOTIFICATION_KEY, { resource: 'contacts', primaryKey: '7' });
  const navigate = vi.spyOn(router, 'navigate');
  const first = start();
  await vi.waitFor(() => expect(router.getCurrentStateName()).toBe('summary'));
  expect(first.loading.value).toBe(true);
  first.disconnected();

  webstore.WebStoreFactory.getSessionStore().delete(Constants.BOOTSTRAP_COMPLETE_FLAG);
  await router.navigate('home');
  const second = start();
  await vi.waitFor(() => expect(second.loading.value).toBe(false));
  const parameters = { objectName: 'accounts', navigationType: 'primaryKey', queryParams: { $key: '100' } };
  expect(navigate.mock.calls).toEqual([['summary', parameters], ['home']]);
});

it('greets the user when there is no screen for the link', async () => {
  spyOnBootstrap().mockResolvedValue(true);
  const home = start();
  await vi.waitFor(() => expect(home.loading.value).toBe(false));
  expect([home.username.value, router.getCurrentStateName()]).toEqual(['Kim Lee', 'home']);
  expect(home.greeting.value).toMatch(/, Kim$/);
});

it("shows an error when the core can't start, and keeps the link", async () => {
  spyOnBootstrap().mockRejectedValueOnce(new Error('No answer')).mockResolvedValue(true);
  const home = start();
  await vi.waitFor(() => expect(home.showNotAllowedMessage.value).not.toBe(''));
  expect([home.loading.value, getPendingLink()]).toEqual([false, link]);
  home.tryAgain();
  // Waits until the page is ready, because the app must not end while it's still starting.
  await vi.waitFor(() => expect([home.username.value, home.loading.value]).toEqual(['Kim Lee', false]));
});

it("doesn't treat users who leave during the start as signed in", async () => {
  let finish = (_: true) => {};
  spyOnBootstrap().mockReturnValue(
    new Promise((resolve) => {
      finish = resolve;
    }),
  );
  const home = new HomeViewModel({ router, localStore: router.localStore });
  const starting = home._bootstrapApp();
  await router.navigate('login');
  finish(true);
  await starting;
  expect([isAppReady(), getPendingLink(), router.getCurrentStateName()]).toEqual([false, link, 'login']);
});

it('shows the new date after midnight if the page stays open', async () => {
  spyOnBootstrap().mockResolvedValue(true);
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: new Date(2026, 11, 31, 23, 58) });
  try {
    const home = start();
    await vi.waitFor(() => expect(home.loading.value).toBe(false));
    expect(home.today.value).toContain('December 31');
    vi.advanceTimersByTime(2 * 60_000);
    expect(home.today.value).toContain('January 1');
    home.disconnected();
  } finally {
    vi.useRealTimers();
  }
});

it("shows the name from the user's own record as soon as it is loaded", async () => {
  spyOnBootstrap().mockResolvedValue(true);
  const home = start();
  await vi.waitFor(() => expect(home.loading.value).toBe(false));
  const loadUser = async (values: Readonly<Record<string, string>>) => {
    const details = new model.CollectionOfRows();
    details.setRows([await sampleRecord('resources', values)]);
    state.store.dispatch(actions.fetchDetailSuccess('userdetails', details));
    return home.username.value;
  };
  expect(await loadUser({ PersonFirstName: 'Kim', PersonLastName: 'Novak', PartyName: 'K. Novak' })).toBe('Kim Novak');
  expect(await loadUser({ PersonFirstName: 'Kim', PartyName: 'K. Novak' })).toBe('K. Novak');
  home.disconnected();
  expect(await loadUser({ PartyName: 'Nobody' })).toBe('K. Novak');
});
