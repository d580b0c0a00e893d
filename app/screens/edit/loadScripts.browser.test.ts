/*
 * Checks when a new opportunity's form becomes ready relative to an `onLoad` script that hides
 * `Comments`. The script comes from a fake provider, and the replaced `passTime` decides whether
 * the form's time limit ever runs out. Each case records the field's state at the moment of
 * readiness, and compares it once the script has taken effect.
 */
import { applicationDefinition } from 'definition';
import { beforeEach, expect, it, vi } from 'vitest';
import { passTime, scripting, services } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { Constants } from '../../vocabulary/index.ts';
import EditViewModel from './viewModel.ts';

const script = { scriptId: 'sample', active: true, isStandard: true };
const hideComments = {
  scripts: [{ scriptId: 'sample', content: `row.setColumnVisible('Comments', false);` }],
  events: [{ resource: 'opportunities', event: 'onLoad', scripts: [script] }],
};

const app = useOfflineApp();

beforeEach(() => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  const { privileges } = applicationDefinition().connections;
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider({ getAppScripts: async () => hideComments });
});

// A promise that never resolves means that the limit never expires, so the form waits and
// `Comments` is already hidden (`true`). One that resolves at once lets the form appear first,
// with `Comments` still visible (`false`).
it.each([
  ['after its scripts have run', () => new Promise<void>(() => {}), true],
  ['before its scripts have run, if they load slowly', async () => {}, false],
])('shows a form %s', async (_, waitForTimeout, isHiddenAtFirst) => {
  app.runtime.provide(passTime, waitForTimeout);
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, 'opportunities');
  const router = VkRouter.getInstance();
  const screen = new EditViewModel({ router, localStore: router.localStore });
  const isHidden = () => screen.form.peek()?.findField('Comments')?.hidden.peek();
  const hiddenWhenReady: unknown[] = [];
  // Subscribed before `connected()`, so that the first change to ready isn't missed. Values that
  // aren't ready add nothing.
  screen.isReady.subscribe((isReady) => isReady && hiddenWhenReady.push(isHidden()));
  screen.connected();
  await vi.waitFor(() => expect(isHidden()).toBe(true), 20_000);
  // The array has one entry, so becoming ready twice would fail too.
  expect(hiddenWhenReady).toEqual([isHiddenAtFirst]);
  screen.leave();
});
