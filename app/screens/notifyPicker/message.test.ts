/*
 * Checks who can be told that the user is late, and how the message to them is encoded. Sample
 * records and plain appointment values go straight into the functions, so no screen has to be
 * opened.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { findContacts, findOtherAssignees, findParticipantName, isReachable, writeMessage } from './message.ts';

useOfflineApp();
/**
 * The numbers differ so that the results show which field was read.
 */
const [mobile, phone] = ['+353 87 1', '+353 22 2'];

// Each case states one expectation, and the other defaults to false. In the third case, the number
// was emptied in the form, so the formatted number that is still in the record must not count.
it.for([
  { type: 'contacts', values: { FormattedMobileNumber: mobile }, byText: true },
  { type: 'contacts', values: { FormattedPhoneNumber: phone }, byText: false },
  { type: 'contacts', values: { FormattedMobileNumber: mobile, MobileNumber: null }, byText: false },
  { type: 'resources', values: { FormattedPhoneNumber: phone }, byText: true },
  { type: 'contacts', values: { FormattedMobileNumber: mobile, DoNotCallFlag: true }, byText: false },
  { type: 'contacts', values: { EmailAddress: 'a@b.example' }, byEmail: true },
  { type: 'contacts', values: { EmailAddress: 'a@b.example', DoNotContactFlag: true }, byEmail: false },
])('detects who can be reached: %j', async ({ type, values, byText = false, byEmail = false }) => {
  const row = await sampleRecord(type, values);
  expect([isReachable(row, 'TEXT'), isReachable(row, 'EMAIL')]).toEqual([byText, byEmail]);
});

it.each([
  ['7', [8, 9]],
  ['8', [7, 9]],
  // Assignee 7 is the organizer.
  [undefined, [8, 9]],
])('user %s notifies the assignees %j', (user, keys) => {
  // Only assignee 7 has the primary flag. User 8 is left out by key, which keeps 7 and 9; without
  // a user, the flag decides and 8 and 9 remain.
  const items = [7, 8, 9].map((AssigneeId) => ({
    AssigneeId,
    PrimaryAssigneeFlag: AssigneeId === 7 ? 'Y' : 'N',
  }));
  expect(findOtherAssignees({ ActivityAssignee: { items } }, user)).toEqual(keys);
});

it.each([
  ['created offline', [], ['7']],
  ['known to the server', [7, 8], ['7', '8']],
])('notifies the main contact of an appointment that is %s', (_, contacts, keys) => {
  // In the second case, contact 7 is both the main contact and a participant, but must be returned
  // once.
  const items = contacts.map((ContactId) => ({ ContactId }));
  expect(findContacts({ PrimaryContactId: 7, ActivityContact: { items } })).toEqual(keys);
});

it('finds the names of participants in the appointment', () => {
  const appointment = {
    PrimaryContactId: 7,
    PrimaryContactName: 'Una Power',
    ActivityContact: { items: [{ ContactId: 8, ContactName: 'Liam Barry' }] },
    ActivityAssignee: { items: [{ AssigneeId: 9, AssigneeName: 'Orla Fitzgerald' }] },
  };
  // The first three keys are found as main contact, contact and assignee. Nobody has key 10, so
  // its name is undefined.
  const names = ['7', '8', '9', '10'].map((key) => findParticipantName(appointment, key));
  expect(names).toEqual(['Una Power', 'Liam Barry', 'Orla Fitzgerald', undefined]);
});

it.for([
  {
    action: 'EMAIL',
    addresses: 'a@b.example;c@d.example',
    starts: '?subject=Running%20late%3A%20Q%26A%3Fbcc%3D&body=',
  },
  {
    action: 'TEXT',
    addresses: '+353 87 1,+353 86 5',
    starts: '?&body=I%E2%80%99m%20running%20late%20for%20%E2%80%9CQ%26A',
  },
  { action: 'TEXT', isIOS: true, addresses: '+353 87 1,+353 86 5', starts: '&body=I%E2%80%99m' },
])("encodes the message, so that it can't add recipients: %j", async ({ action, isIOS = false, addresses, starts }) => {
  // The first contact has no `MobileNumber`, so the formatted one is used. The second has a
  // different `MobileNumber`, which must win over the formatted one. The phone number is ignored
  // for contacts.
  const recipients = [
    await sampleRecord('contacts', {
      EmailAddress: 'a@b.example',
      FormattedPhoneNumber: phone,
      FormattedMobileNumber: mobile,
    }),
    await sampleRecord('contacts', {
      EmailAddress: 'c@d.example',
      MobileNumber: '+353 86 5',
      FormattedMobileNumber: mobile,
    }),
  ];
  // Unencoded, the subject would end at its `&`, and the rest could be read as another field of
  // the URL. Encoded, `Q&A?bcc=` becomes `Q%26A%3Fbcc%3D`.
  const message = writeMessage(recipients, action, { subject: 'Q&A?bcc=', userName: 'Niamh Doyle', isIOS });
  expect([message.addresses, message.suffix.slice(0, starts.length)]).toEqual([addresses, starts]);
});
