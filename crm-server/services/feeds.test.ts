/*
 * Checks the feeds through requests to a server that each test starts with its own seed. The tests
 * add records and then compare `totalResults` for a keyword from the added subject or title, so
 * that the other entries of the seed don't matter.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from '../index.ts';
import { recordsPath, startForTest } from '../server.testing.ts';

test('the feed of a contact includes the emails that this person has sent', async () => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const { items } = (await call('GET', `${recordsPath}/contacts?limit=2`)).body;
  // The second contact serves as a counterexample: the email must not appear in its feed.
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

test.each([
  ['reported', { CallReportId: 'report' }],
  ['completed', { StatusCode: 'COMPLETE' }],
])('a visit that was %s before its planned time is no longer pending', async (_, changes) => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const [{ PartyId: AccountId }] = (await call('GET', `${recordsPath}/accounts?limit=1`)).body.items;
  // Times are relative to the present because the feeds use the server's clock if a request
  // contains no `now`.
  const inHours = (count: number) => new Date(Date.now() + count * 3_600_000).toISOString();
  const add = async (ActivityFunctionCode: string, hours: number, others = {}) => {
    const times = { ActivityStartDate: inHours(hours), ActivityEndDate: inHours(hours + 1) };
    const activity = { ActivityFunctionCode, Subject: 'Early visit', AccountId, ...times, ...others };
    return (await call('POST', `${recordsPath}/activities`, activity)).body.ActivityId;
  };
  // The text "report" only marks the case. The ID of the added report replaces it below, where the
  // later spread wins.
  const CallReportId = 'CallReportId' in changes ? await add('CALLREPORT', -1) : undefined;
  await add('APPOINTMENT', 2, { ...changes, ...(CallReportId && { CallReportId }) });
  const countIn = async (feed: string) =>
    (await call('GET', `/feedsApi/accounts/${AccountId}/${feed}?keyword='early visit'`)).body.totalResults;
  expect([await countIn('todo'), await countIn('history')]).toEqual([0, 1]);
});
