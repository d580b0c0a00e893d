/*
 * Covers a sign-out followed by another user's sign-in within one runtime: the round of marking in
 * between must not block the round after it.
 */
import { expect, test, vi } from 'vitest';
import { services, webstore } from 'vkcore';
import { startOffline } from '../navigation/sampleRecord.ts';
import { Constants } from '../vocabulary/index.ts';
import { markReportedCalls } from './settledCalls.ts';

test('a change that was sent just before its user signed out does not keep the next one’s calls from being settled', async () => {
  const runtime = await startOffline();
  const readKept = vi.spyOn(services.LocalStoreUserPreferencesProvider.getInstance(), 'getPreference');
  try {
    runtime.forgetUser();
    markReportedCalls();
    // Gives the first round time to run while no user is there.
    await new Promise((resolve) => setTimeout(resolve));
    services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '5' });
    webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
    markReportedCalls();
    // The key ends with the new user's `PartyId`, so this read can't stem from the earlier user.
    await vi.waitFor(() => expect(readKept).toHaveBeenCalledWith(`${Constants.SETTLED_CALLS}-5`));
  } finally {
    runtime.end();
  }
});
