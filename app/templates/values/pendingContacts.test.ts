import { expect, test } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { showLastContact } from './pendingContacts.ts';

useOfflineApp();

test('a call that was logged offline is the last contact, unless nobody was reached', async () => {
  const logCall = async (AccountPartyId: number, outcome: string) => {
    const InteractionId = `((${AccountPartyId}))`;
    const call = { InteractionId, AccountPartyId, StartTime: '2026-12-31T10:00:00Z' };
    const wrapUp = { InteractionId, ResolutionCd: outcome };
    return Promise.all(
      Object.entries({ interactions: call, wrapUps: wrapUp }).map(async ([objectType, values], seqNo) => ({
        ...{ objectType, seqNo, primaryKey: InteractionId, type: 'c', transactionStatus: '' as const },
        row: await sampleRecord(objectType, values),
      })),
    );
  };
  const [callWithoutOutcome] = await logCall(4, 'REACHED');
  const data = [...(await logCall(1, 'REACHED')), ...(await logCall(2, 'NOT_REACHED')), callWithoutOutcome].flatMap(
    (write) => write ?? [],
  );
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  const before = '2026-11-20T10:00:00Z';
  expect([1, 2, 3, 4].map((account) => showLastContact(before, account))).toEqual([
    '2026-12-31T10:00:00Z',
    before,
    before,
    before,
  ]);
});
