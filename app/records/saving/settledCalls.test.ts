/*
 * Checks that a round of marking that starts while nobody is signed in leaves the chain of tasks
 * intact, so that a later round still reads the next user's calls.
 */
import { expect, test, vi } from 'vitest';
import { services, webstore } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { Constants } from '../../vocabulary/index.ts';
import { markReportedCalls } from './settledCalls.ts';

const app = useOfflineApp();

test('continues to flag reported calls after another user has signed in', async () => {
  const getPreference = vi.spyOn(services.LocalStoreUserPreferencesProvider.getInstance(), 'getPreference');
  app.runtime.forgetUser();
  markReportedCalls();
  // `markReportedCalls` only chains its work to a promise, so this lets it run before the next
  // sign-in.
  await new Promise((resolve) => setTimeout(resolve));
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '5' });
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  markReportedCalls();
  await vi.waitFor(() => expect(getPreference).toHaveBeenCalledWith(`${Constants.SETTLED_CALLS}-5`));
});
