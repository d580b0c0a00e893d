/*
 * Checks which contact and subject a logged call, email or interaction starts with, both for child
 * items and for whole records. The same input goes through the functions for calls and for
 * interactions, whose results may differ in the email address and in the child collections they
 * know.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { Constants } from '../vocabulary/index.ts';
import {
  getInteractionParams,
  getInteractionParamsOfChild,
  getLogCallParams,
  getLogCallParamsOfChild,
} from './contactParams.ts';

useOfflineApp();

it.each([
  [
    'contacts',
    { PartyId: 1, ContactName: 'Aoife' },
    { contactId: 1, contactName: 'Aoife', contactEmail: '' },
    'Call with Aoife',
  ],
  ['contacts', { PartyId: 1 }, { contactId: 1, contactName: '', contactEmail: '' }, undefined],
  [
    'ActivityContact',
    { ContactId: 2, ContactEmail: 'a@b.test' },
    { contactId: 2, contactEmail: 'a@b.test' },
    undefined,
  ],
  ['Note', { NoteId: 3 }, {}, undefined],
])('reads the contact from an item of %s with the values %j: %j', (child, item, contact, subject) => {
  // No action type is passed, so the subject takes the wording of a call.
  const params = getLogCallParamsOfChild(item, child);
  expect(params).toMatchObject(contact);
  expect(params.subject).toBe(subject);
  const { contactEmail, ...paramsWithoutEmail } = params;
  expect(getInteractionParamsOfChild(item, child)).toEqual(paramsWithoutEmail);
});

it('reads the contact from an item of an opportunity when logging a call, but not for an interaction', () => {
  const item = { PERPartyId: 4, PartyName: 'Tomasz' };
  expect(getLogCallParamsOfChild(item, 'OpportunityContact').contactId).toBe(4);
  expect(getInteractionParamsOfChild(item, 'OpportunityContact')).toEqual({});
});

const account = { PartyId: 7, OrganizationName: 'Ballymore', PrimaryContactPartyId: 8, PrimaryContactName: 'Aoife' };

// A ContactName marks an account as a person, so the second row expects the account's own PartyId
// 7 instead of the primary contact's 8. A lead without a contact name uses its Name for the
// subject, but the contact name stays empty.
it.each([
  ['accounts', account, { contactId: 8, contactName: 'Aoife', subject: 'Email with Ballymore' }],
  ['accounts', { ...account, ContactName: 'Tomasz' }, { contactId: 7, contactName: 'Tomasz' }],
  ['leads', { PrimaryContactPartyName: 'Aoife', Name: 'Cold room' }, { subject: 'Email with Aoife' }],
  ['leads', { Name: 'Cold room' }, { contactName: '', subject: 'Email with Cold room' }],
  ['appointments', { AccountName: 'Ballymore' }, { contactName: '', subject: 'Email with Ballymore' }],
  ['products', { PartyId: 10 }, {}],
])('reads the contact from a record of %s with the values %j: %j', async (type, values, contact) => {
  const row = await sampleRecord(type, values);
  expect(getLogCallParams(row, Constants.ACTION_EMAIL)).toMatchObject(contact);
  // Interactions drop the email address, so the rows above can't expect one.
  expect(getInteractionParams(row, Constants.ACTION_EMAIL)).toMatchObject(contact);
});
