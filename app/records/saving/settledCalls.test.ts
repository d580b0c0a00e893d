import { expect, test, vi } from 'vitest';
import { services, webstore } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { Constants } from '../../vocabulary/index.ts';
import { markReportedCalls } from './settledCalls.ts';

const app = useOfflineApp();

test('a change that was sent just before its user signed out does not keep the next one’s calls from being settled', async () => {
  const readKept = vi.spyOn(services.LocalStoreUserPreferencesProvider.getInstance(), 'getPreference');
  app.runtime.forgetUser();
  markReportedCalls();
  await new Promise((resolve) => setTimeout(resolve));
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '5' });
  webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
  markReportedCalls();
  await vi.waitFor(() => expect(readKept).toHaveBeenCalledWith(`${Constants.SETTLED_CALLS}-5`));
});
