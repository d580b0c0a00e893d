import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { services } from 'vkcore';
import { sampleRecord, startOffline } from '../navigation/sampleRecord.ts';
import { Constants } from '../vocabulary/index.ts';
import { ptqProcessedSubscription, rememberMessage } from './conversationUtils.ts';

it('remembers what a logged e-mail is about after a sign-out, when the device knows none of its records', async () => {
  const phone = new SimulatedPhone();
  const runtime = await startOffline(phone);
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '5' });
  const message = await sampleRecord('conversationMessages', { AccountPartyId: 7 });
  const MessageId = 'local_12_key';
  await rememberMessage(message, MessageId);
  phone.network.goOnline();
  await ptqProcessedSubscription();
  const kept = await services.UserPreferencesProvider.getInstance().getPreference(`${Constants.LOGGED_MESSAGES}-5`);
  expect(kept).toMatchObject([{ MessageId }]);
  runtime.end();
});
