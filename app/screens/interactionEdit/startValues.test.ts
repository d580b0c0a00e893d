/*
 * Checks how a new record gets its first values from the record that it is logged for. Plain
 * objects stand for records, so neither a form nor the store is involved. Each table lists inputs
 * with the expected result, and one test body passes them to the function under test.
 */
import { expect, it } from 'vitest';
import { findStartValues, inheritAccount, lacksNames } from './startValues.ts';

/**
 * Passed in place of the clock. Starts up to this moment are kept, such as 09:10 on the same day,
 * while a record without a start gets exactly this time.
 */
const now = new Date('2026-12-27T09:30:00Z');

// The lead has a customer name but no CustomerId, so the name is dropped. The fair lasts from
// 00:00:00 to 23:59:59 and therefore starts at local midnight, which the expected value computes
// in the time zone of the test run. For the appointment, the chosen contact 9 replaces the main
// contact 8, but the record's own subject wins over the proposed one.
it.each([
  [
    'accounts',
    { PartyId: 7, OrganizationName: 'Harbour Ice' },
    { contactId: 8, contactName: 'Orla', subject: 'Call with Harbour Ice' },
    {
      Subject: 'Call with Harbour Ice',
      ProposedSubject: 'Call with Harbour Ice',
      SubjectTemplate: 'Call with {AccountPartyUniqueName}',
      StartTime: '2026-12-27T09:30:00.000Z',
      AccountPartyId: 7,
      AccountPartyUniqueName: 'Harbour Ice',
      ContactPartyId: 8,
      ContactPartyUniqueName: 'Orla',
    },
  ],
  [
    'activities',
    { Subject: 'Site walk', ActivityStartDate: '2026-12-24T10:00:00+00:00', AccountId: null, OpportunityId: 3 },
    { contactId: undefined, contactName: '', subject: 'Call with ' },
    { Subject: 'Site walk', StartTime: '2026-12-24T10:00:00+00:00', OpportunityId: 3 },
  ],
  [
    'leads',
    { LeadId: 4, Name: 'Ice rink', CustomerId: null, CustomerPartyName: 'Typed, not chosen' },
    { subject: 'Call' },
    { Subject: 'Call', StartTime: '2026-12-27T09:30:00.000Z', LeadId: 4, LeadName: 'Ice rink' },
  ],
  [
    'callsToLog',
    {
      Subject: 'Fair',
      ActivityStartDate: '2026-12-24T00:00:00+00:00',
      ActivityEndDate: '2026-12-24T23:59:59+00:00',
    },
    {},
    { Subject: 'Fair', StartTime: new Date(2026, 11, 24).toISOString() },
  ],
  [
    'opportunities',
    { OptyId: 3, Name: 'Cold room', PrimaryContactId: 8, PrimaryContactPartyName: 'Orla' },
    { startTime: '2026-12-27T09:10:00.000Z' },
    {
      ...{
        Subject: 'Call with Orla',
        ProposedSubject: 'Call with Orla',
        SubjectTemplate: 'Call with {ContactPartyUniqueName}',
        StartTime: '2026-12-27T09:10:00.000Z',
        OpportunityId: 3,
        OpportunityName: 'Cold room',
      },
      ...{ ContactPartyId: 8, ProposedContactPartyId: 8, ContactPartyUniqueName: 'Orla' },
    },
  ],
  [
    'appointments',
    { Subject: 'Fair', ActivityStartDate: '2026-12-24T10:00:00Z', PrimaryContactId: 8, PrimaryContactName: 'Orla' },
    { contactId: 9, contactName: 'Tomasz', subject: 'Called Tomasz', channel: 'CRV_WQP_SMS' },
    {
      Subject: 'Fair',
      ChannelTypeCd: 'CRV_WQP_SMS',
      StartTime: '2026-12-24T10:00:00Z',
      ContactPartyId: 9,
      ContactPartyUniqueName: 'Tomasz',
    },
  ],
])('fills in a new interaction with values from %s', (resource, record, params, expected) => {
  expect(findStartValues(resource, record, params, now)).toEqual(expected);
});

// Keys go through the interaction's field names: an activity's AccountId 7 is read as
// AccountPartyId, then written to a lead as CustomerId. The last two rows expect nothing, since
// one record has no account key and a new account takes none.
it.each([
  [
    'contacts',
    'opportunities',
    { TargetPartyId: 7, TargetPartyName: 'Harbour Ice' },
    ['AccountPartyId', 'AccountName'],
  ],
  ['leads', 'activities', { AccountId: 7, AccountName: 'Harbour Ice' }, ['CustomerId', 'CustomerPartyName']],
  ['contacts', 'tasks', { AccountId: 7, AccountName: 'Harbour Ice' }, ['AccountPartyId', 'AccountName']],
  ['contacts', 'callReports', { AccountId: 7, AccountName: 'Harbour Ice' }, ['AccountPartyId', 'AccountName']],
  [
    'opportunities',
    'interactions',
    { AccountPartyId: 7, AccountPartyUniqueName: 'Harbour Ice' },
    ['TargetPartyId', 'TargetPartyName'],
  ],
  ['contacts', 'opportunities', { TargetPartyId: null }, []],
  ['accounts', 'opportunities', { TargetPartyId: 7, TargetPartyName: 'Harbour Ice' }, []],
])('copies the account into new %s from existing %s', (type, resource, record, [id, name]) => {
  // An empty list of names leaves both undefined, which stands for an empty result.
  const expected = id && name ? { [id]: 7, [name]: 'Harbour Ice' } : {};
  expect(inheritAccount(type, resource, record)).toEqual(expected);
});

// Opportunity 3 without a name counts as incomplete. With a null key there is no name to look for.
it.each([
  [{ AccountId: 7, AccountName: 'Harbour Ice', OpportunityId: 3 }, true],
  [{ AccountId: 7, AccountName: 'Harbour Ice', OpportunityId: null }, false],
  [{ AccountId: 7, AccountName: 'Harbour Ice', OpportunityId: 3, OpportunityName: 'Cold room' }, false],
])('detects whether the listed call %j lacks the name of a record that it refers to: %s', (call, isIncomplete) => {
  expect(lacksNames('callsToLog', call)).toBe(isIncomplete);
});
