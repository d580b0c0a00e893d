/*
 * Checks that marks, copied contact values and the formatted phone number change on the local
 * record at once. The tests prepare a sample record, call one function and read the same record
 * again.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { updateLeadPhone } from './contactName.ts';
import { applyMark } from './markedItems.ts';

useOfflineApp();

test('an address that is saved as the main one replaces the previous one, without waiting for the server', async () => {
  // Two items are marked at the start, as when a form has just set a mark and the previous one is
  // still there.
  const items = [true, false, true].map((PrimaryFlag, index) => ({ AddressId: index, PrimaryFlag }));
  const account = await sampleRecord('accounts', { Address: { items } });
  const marked = () => [0, 1, 2].map((index) => account.getChildRow('Address', index)?.PrimaryFlag);
  // Item 1 has no mark, so applyMark returns early and leaves both others alone.
  applyMark('accounts', account, 'Address', 1);
  expect(marked()).toEqual([true, false, true]);
  applyMark('accounts', account, 'Address', 2);
  expect(marked()).toEqual([false, false, true]);
});

test('a contact who is marked in the form becomes the main contact of the deal', async () => {
  const items = [
    { PERPartyId: 1, PartyName: 'Gerard', PrimaryFlag: true },
    { PERPartyId: 2, PartyName: 'Ana', PrimaryFlag: true },
  ];
  // Both contacts are marked, so the index decides: Ana at index 1 wins, and PrimaryContactId
  // changes from 1 to her PERPartyId, 2.
  const deal = await sampleRecord('opportunities', { PrimaryContactId: 1, OpportunityContact: { items } });
  applyMark('opportunities', deal, 'OpportunityContact', 1);
  expect(deal.getCurrentValues()).toMatchObject({ PrimaryContactId: 2, PrimaryContactPartyName: 'Ana' });
  expect(deal.getChildRow('OpportunityContact', 0)?.PrimaryFlag).toBe(false);
});

test('a lead shows the phone number that the user has typed, without waiting for the server', async () => {
  const lead = await sampleRecord('leads', {});
  lead.put('PrimaryContactPhoneCountryCode', '353');
  lead.put('PrimaryContactPhoneNumber', '87 123 4567');
  updateLeadPhone(lead);
  expect(lead.get('PrimaryContactFormattedPhoneNumber')).toBe('+353 87 123 4567');
  // A number that starts with "+" is shown as typed, without the 353 that the record still
  // contains.
  lead.put('PrimaryContactPhoneNumber', '+49 5141 7');
  updateLeadPhone(lead);
  expect(lead.get('PrimaryContactFormattedPhoneNumber')).toBe('+49 5141 7');
});
