/*
 * Dispatches an action that disables saving for accounts, then opens the form for a new account
 * and checks that its header still shows the secondary action. The view model is driven by hand,
 * from `connected` to `leave`, after a navigation has set up the router.
 */
import { applicationDefinition } from 'definition';
import { expect, it, vi } from 'vitest';
import { actions, services, state } from 'vkcore';
import { emptyScreen, useOfflineApp } from '../../common/offlineApp.testing.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { Constants } from '../../vocabulary/index.ts';
import EditViewModel from './viewModel.ts';

const app = useOfflineApp();

it('lets the user save a new record even if scripts have disabled saving for another record', async () => {
  // The test creates the view model itself, so the router gets an empty screen to load.
  app.runtime.provide(screenLoader, async () => emptyScreen);
  createNavigationTracker();
  const { privileges } = applicationDefinition().connections;
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  state.store.dispatch(actions.actionUpdateDisableAction('accounts', 'accounts', 'Save', true));
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, 'accounts');
  const router = VkRouter.getInstance();
  const screen = new EditViewModel({ router, localStore: router.localStore });
  screen.connected();
  // The form isn't there yet when `connected` returns, and the header is checked only once it is.
  await vi.waitFor(() => expect(screen.form.value).toBeDefined(), 5000);
  expect(screen.slimHeaderProps.secondaryAction.hidden.value).toBe(false);
  screen.leave();
});
