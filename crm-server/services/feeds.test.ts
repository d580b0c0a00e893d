import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from '../index.ts';
import { recordsPath, startForTest } from '../server.testing.ts';

test('the feed of a contact includes the emails that this person has sent', async () => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const { items } = (await call('GET', `${recordsPath}/contacts?limit=2`)).body;
  const [sender, other] = items;
  await call('POST', `${recordsPath}/conversationMessages`, {
    MessageTypeCd: 'CRV_WQP_INBOUND',
    MessageTitle: 'Please call me',
    SenderPartyName: sender.ContactName,
    AccountPartyId: sender.AccountPartyId,
  });
  const countIn = async ({ PartyId }: { readonly PartyId: number }) =>
    (await call('GET', `/feedsApi/contacts/${PartyId}/history?keyword='please call me'`)).body.totalResults;
  expect([await countIn(sender), await countIn(other)]).toEqual([1, 0]);
});
