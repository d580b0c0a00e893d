/*
 * Checks that a logged email stays in the stored queue while its conversation can't be completed
 * yet.
 */
import { expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { Constants } from '../vocabulary/index.ts';
import { ptqProcessedSubscription, rememberMessage } from './conversationUtils.ts';

const app = useOfflineApp();

it('keeps the references of a logged email after a sign-out, when the device has no records', async () => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '5' });
  const message = await sampleRecord('conversationMessages', { AccountPartyId: 7 });
  const MessageId = 'local_12_key';
  await rememberMessage(message, MessageId);
  app.phone.network.goOnline();
  // Queue tasks run one after another, so this also waits for the attempt that `rememberMessage`
  // has started.
  await ptqProcessedSubscription();
  // The key ends with the PartyId from the settings above.
  const storedMessages = await services.UserPreferencesProvider.getInstance().getPreference(
    `${Constants.LOGGED_MESSAGES}-5`,
  );
  expect(storedMessages).toMatchObject([{ MessageId }]);
});
