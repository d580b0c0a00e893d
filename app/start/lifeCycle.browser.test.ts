/*
 * Drives the app with life cycle events and the back button, and reads the outcome from the
 * controller's module, its messages and the session store. `manageLifeCycle` has to run before
 * `start()`, which triggers an event that the manager must already be listening for. Screens are
 * replaced with an empty one, so the tests follow view names instead of content.
 */
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { services, webstore } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import { showAlert, showMessage } from '../dialogs/dialogUtils.ts';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import { screenLoader } from '../shell/screens.ts';
import { Constants } from '../vocabulary/index.ts';
import { AppController } from './appController.ts';
import { manageLifeCycle } from './lifeCycleManager.ts';

const app = useOfflineApp();
let host: HTMLElement;
let controller: AppController;

beforeEach(() => {
  host = document.createElement('div');
  host.id = 'globalBody';
  host.innerHTML = '<div id="pageContent"></div>';
  document.body.append(host);
  app.runtime.provide(screenLoader, async () => emptyScreen);
  manageLifeCycle(app.runtime);
  controller = new AppController();
});

afterEach(() => {
  host.remove();
  vi.restoreAllMocks();
});

const isShown = (name: string) =>
  vi.waitFor(() => expect(controller.moduleConfig.value.currentViewName).toBe(name), 10_000);

it("shows the login even if the core can't be initialized", async () => {
  // `initialize` calls this method, so it rejects. The manager logs the error and still loads the
  // first screen.
  vi.spyOn(services.MetadataProviderFactory, 'setDefaultAppDefinitionProvider').mockImplementation(() => {
    throw new Error('No definition');
  });
  controller.start();
  await isShown('login');
});

it('navigates from the sign-in through the app and back, and then leaves the app', async () => {
  controller.start();
  await isShown('login');
  const session = webstore.WebStoreFactory.getSessionStore();
  // Set here so that the check after the login proves that beginning a session deletes it.
  session.set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  triggerEvent(EVENTS.LOGIN_COMPLETE);
  await isShown('home');
  expect(session.get(Constants.BOOTSTRAP_COMPLETE_FLAG)).toBe('');
  triggerEvent(EVENTS.SHOW_PENDING_SYNC);
  await isShown('pendingSync');
  triggerEvent(EVENTS.NAVIGATION_SELECT, { name: 'accounts' });
  await isShown('list');

  showAlert({ message: 'Read this' });
  // An open popup takes the back button before the router does. A press before the dialog is ready
  // could leave the list instead.
  await vi.waitFor(() => expect(document.activeElement?.closest('.vkm-modal')).toBeTruthy(), 20_000);
  app.phone.appLife.pressBack();
  await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false), 10_000);
  expect(controller.moduleConfig.value.currentViewName).toBe('list');
  // With no popup open, each press goes back one screen: from the list to `pendingSync`, then to
  // `home`. There the router's depth is 0, so the next press leaves the app.
  app.phone.appLife.pressBack();
  await isShown('pendingSync');
  app.phone.appLife.pressBack();
  await isShown('home');
  expect(app.phone.appLife.active).toBe(true);
  app.phone.appLife.pressBack();
  await vi.waitFor(() => expect(app.phone.appLife.active).toBe(false));

  // Gives the sign-out something to remove, since an empty key list would otherwise prove little.
  session.set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  triggerEvent(EVENTS.LOGOUT_COMPLETE);
  await isShown('login');
  expect(session.keys()).toEqual([]);
});

it('hides messages that open a record until the user has signed in', async () => {
  controller.start();
  await isShown('login');
  // This message has a callback, so the controller filters it out while the login is shown. It
  // stays in the underlying list and appears once `home` is open.
  showMessage({ message: 'Ballymore was not saved', isToastBanner: true, buttonLabel: 'Review', callback: () => {} });
  showMessage({ message: 'The server does not answer', doNotClearMessages: true });
  const texts = () => controller.messages.value.map(({ message }) => message);
  expect(texts()).toEqual(['The server does not answer']);
  triggerEvent(EVENTS.LOGIN_COMPLETE);
  await isShown('home');
  expect(texts()).toContain('Ballymore was not saved');
});
