/*
 * Checks that a queued change of a contact shows up in the copies of its data which another record
 * holds. The queue has a new number for contact 7, and two items refer to contacts 7 and 8, so the
 * second one must stay as it is.
 */
import { expect, test } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { showPendingCopies } from './pendingCopies.ts';

useOfflineApp();

test('the contacts of a record have the phone numbers that the user has entered offline', async () => {
  const row = await sampleRecord('contacts', { PartyId: 7, MobileNumber: '085 222 0099' });
  const write = { objectType: 'contacts', primaryKey: '7', seqNo: 1, type: 'u', transactionStatus: '' as const, row };
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [write] });
  const items = [7, 8].map((ContactId) => ({ ContactId, ContactName: 'Gerard', Mobile: '087 677 3642' }));
  // The first mapping links an item to its contact, and the others name the values to copy.
  const fieldMapping = [
    { sourceKey: 'ContactId', targetKey: 'PartyId' },
    { sourceKey: 'ContactName', targetKey: 'ContactName' },
    { sourceKey: 'Mobile', targetKey: 'MobileNumber' },
  ];
  const shown = showPendingCopies(items, { targetEntity: 'contacts', fieldMapping });
  expect(shown.map(({ ContactName, Mobile }) => [ContactName, Mobile])).toEqual([
    ['Gerard', '085 222 0099'],
    ['Gerard', '087 677 3642'],
  ]);
});
