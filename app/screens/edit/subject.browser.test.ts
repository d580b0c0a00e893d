/*
 * Runs findSubject against an offline app and checks the row that a form starts with. New records
 * take their values from the record on the row stack, while existing ones come from the stack or
 * from what the assistant handed over, with entered input applied on top. The tests share
 * singletons for settings, access, messages and the assistant's form, so each one sets up its
 * user, then its source record or handover, and only then calls findSubject.
 */
import { applicationDefinition } from 'definition';
import { expect, test } from 'vitest';
import { model, services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { setRowStack } from '../../navigation/rowStack.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { VkRouter } from '../../shell/router.ts';
import { assistantForm } from '../../templates/suggestions/assistantHandover.ts';
import { findSubject } from './subject.ts';

useOfflineApp();

/**
 * Sets a user and the privileges from the app's own definition, which have to be in place before
 * findSubject runs. The caller owns the returned visit and has to end it.
 */
function openForm(): ScreenVisit {
  const { privileges } = applicationDefinition().connections;
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    UserRoles: 'REP',
    ProfileOptions: '',
  });
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  return new ScreenVisit('edit-1');
}

test.each([
  ['contacts', 'AccountPartyId', 'AccountName'],
  ['opportunities', 'TargetPartyId', 'TargetPartyName'],
  ['tasks', 'AccountId', 'AccountName'],
])("fills in the account's name in new %s of an account", async (objectName, targetKey, name) => {
  const visit = openForm();
  setRowStack([await sampleRecord('accounts', { PartyId: 7, OrganizationName: 'Harbour Ice' })]);
  const relatedObject = { name: objectName, props: { fieldMapping: [{ sourceKey: 'PartyId', targetKey }] } };
  const subject = await findSubject(visit, { objectName, type: 'create', relatedObject });
  // The mapping supplies only the key 7. The name isn't mapped, so it shows that the form's own
  // fields were used to look it up in the account.
  expect(subject?.row.currentValues).toMatchObject({ [targetKey]: 7, [name]: 'Harbour Ice' });
  visit.end();
});

test('copies the name of an account or contact only together with its key', async () => {
  const visit = openForm();
  // The lead has a CustomerPartyName but no CustomerId, so its account is only free text. Its
  // contact has both a key and a name.
  const lead = { LeadId: 4, CustomerPartyName: 'Dingle Ice', PrimaryContactId: 8, PrimaryContactPartyName: 'Orla' };
  setRowStack([await sampleRecord('leads', lead)]);
  const fieldMapping = [
    { sourceKey: 'LeadId', targetKey: 'LeadId' },
    { sourceKey: 'CustomerId', targetKey: 'AccountId' },
    { sourceKey: 'CustomerPartyName', targetKey: 'AccountName' },
    { sourceKey: 'PrimaryContactId', targetKey: 'PrimaryContactId' },
    { sourceKey: 'PrimaryContactPartyName', targetKey: 'PrimaryContactName' },
  ];
  const relatedObject = { name: 'tasks', props: { fieldMapping } };
  const subject = await findSubject(visit, { objectName: 'tasks', type: 'create', relatedObject });
  expect(subject?.row.currentValues).toMatchObject({ LeadId: 4, PrimaryContactId: 8, PrimaryContactName: 'Orla' });
  // The mapping does list AccountName, but AccountId stays empty, and a name without its key
  // wouldn't be saved with the task.
  expect(subject?.row.get('AccountName')).toBeUndefined();
  // The form's scripts may replace the lead's contact, but not the lead.
  expect([subject?.row.get('ProposedPrimaryContactId'), subject?.row.get('ProposedLeadId')]).toEqual([8, undefined]);
  visit.end();
});

test('fills in the time, the other participants and the completed objectives of a call in its report', async () => {
  const visit = openForm();
  // Has to follow openForm, which also sets the user settings. The user's key is text here but a
  // number in AssigneeId, so leaving the user out of the report depends on a comparison that
  // treats '1' and 1 as the same key.
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '1' });
  // The start has to be in the past: a report on a call that hasn't started yet keeps its own
  // times, and the comparison with these values would fail.
  const call = {
    Subject: 'Site walk',
    ActivityStartDate: '2026-03-10T09:00:00+00:00',
    ActivityEndDate: '2026-03-10T10:00:00+00:00',
    AccountId: 7,
    AccountName: 'Harbour Ice',
  };
  // One contact and one colleague should remain. Contact 8 is the main contact and colleague 1 is
  // the user, both of whom the server adds itself, and colleague 3 has declined. That leaves
  // contact 9 and colleague 2.
  const participants = {
    PrimaryContactId: 8,
    ActivityContact: { items: [{ ContactId: 8 }, { ContactId: 9, ContactName: 'Aoife' }] },
    ActivityAssignee: {
      items: [{ AssigneeId: 1 }, { AssigneeId: 2, AssigneeName: 'Marek' }, { AssigneeId: 3, ResponseCode: 'REJECT' }],
    },
  };
  const ActivityObjectives = {
    items: [{ ObjectiveCode: 'MEASURE', CompletedFlag: true }, { ObjectiveCode: 'BUDGET' }],
  };
  const appointment = {
    ...call,
    ...participants,
    ActivityObjectives,
    ActivityId: 3,
    ActivityFunctionCode: 'APPOINTMENT',
  };
  setRowStack([await sampleRecord('callsToLog', appointment)]);
  const subject = await findSubject(visit, { objectName: 'callReports', type: 'create' });
  expect(subject?.row.currentValues).toMatchObject(call);
  expect(subject?.row.getChildRowCount('ActivityContact')).toBe(1);
  expect(subject?.row.getChildRow('ActivityContact', 0)).toMatchObject({ ContactId: 9, ContactName: 'Aoife' });
  expect(subject?.row.getChildRowCount('ActivityAssignee')).toBe(1);
  expect(subject?.row.getChildRow('ActivityAssignee', 0)).toMatchObject({ AssigneeId: 2, AssigneeName: 'Marek' });
  expect(subject?.row.getChildRowCount('ActivityObjectives')).toBe(1);
  expect(subject?.row.getChildRow('ActivityObjectives', 0)?.ObjectiveCode).toBe('MEASURE');
  // The report is a record of its own. If it took over the appointment's key or function code, it
  // would pass for the appointment.
  expect(subject?.row.get('ActivityId')).not.toBe(3);
  expect(subject?.row.get('ActivityFunctionCode')).not.toBe('APPOINTMENT');
  visit.end();
});

test('editing a record ignores the values of a form that the assistant started earlier', async () => {
  const visit = openForm();
  const rows = Object.assign(new model.CollectionOfRows(), {
    rows: [await sampleRecord('tasks', { Subject: 'Call' })],
  });
  // Unlike the later tests, this passes no state ID, so the handed-over task doesn't belong to the
  // current page. If loadRecord used it anyway, the form would contain the subject 'Call' instead
  // of the account from the row stack.
  assistantForm.put({ type: 'create', resource: 'tasks', rows });
  setRowStack([await sampleRecord('accounts', { PartyId: 7 })]);
  expect((await findSubject(visit, { objectName: 'accounts' }))?.row.get('Subject')).toBeUndefined();
  visit.end();
});

test('the form that the assistant opens says why', async () => {
  const visit = openForm();
  const message = 'This isn’t saved yet.';
  const stateId = VkRouter.getInstance().getCurrentStateId();
  assistantForm.put({ type: 'create', resource: 'tasks', notice: message }, stateId);
  // The subject itself doesn't matter here, because findSubject shows the notice before it creates
  // the record.
  await findSubject(visit, { objectName: 'tasks', type: 'create' });
  // The arrays must have the same length to match, so this also fails if a second message appears.
  expect(PageMessages.getInstance().shown.peek()).toMatchObject([{ message, severity: 'info' }]);
  visit.end();
});

test('puts input for an existing record into its form', async () => {
  const visit = openForm();
  const addresses = [
    { AddressId: 1, City: 'Cobh', PrimaryFlag: true },
    { AddressId: 2, City: 'Mallow', PrimaryFlag: false },
  ];
  const record = await sampleRecord('accounts', { PartyId: 7, Address: { items: addresses, count: 2 } });
  const rows = Object.assign(new model.CollectionOfRows(), { rows: [record] });
  // The row stack isn't set in this test. The current state ID ties the record to this page, so
  // that findPreparedRow returns it and loadRecord doesn't go on to look for a current row.
  assistantForm.put({ type: 'create', rows }, VkRouter.getInstance().getCurrentStateId());
  // Covers the three outcomes of applyItem. Key 2 matches the address at index 1, which is
  // changed. Key 3 matches nothing, so it counts as deleted and is skipped with -1. The last item
  // has no key and is added at index 2.
  const enteredItems = [
    { AddressId: 2, PrimaryFlag: true },
    { AddressId: 3, PrimaryFlag: true },
    { City: 'Kanturk' },
  ].map((values) => ({ collection: 'Address', values }));
  const subject = await findSubject(visit, {
    objectName: 'accounts',
    props: { enteredValues: { URL: 'ice.example' }, enteredItems },
  });
  // Cobh loses its flag although no input mentions it, because marking Mallow as primary clears
  // the previous mark. Three items in total prove that the address with key 3 wasn't added.
  expect(subject?.row.currentValues).toMatchObject({
    URL: 'ice.example',
    Address: {
      items: [{ City: 'Cobh', PrimaryFlag: false }, { City: 'Mallow', PrimaryFlag: true }, { City: 'Kanturk' }],
    },
  });
  // The form uses this to run the scripts for the input. An index is a position in the record's
  // collection, not in the input, so the first item has index 1. The skipped item has no entry,
  // since there is no row its scripts could run on.
  expect(subject?.entered).toEqual({
    names: ['URL'],
    items: [
      { childName: 'Address', index: 1, editedFields: ['AddressId', 'PrimaryFlag'] },
      { childName: 'Address', index: 2, editedFields: ['City'] },
    ],
  });
  visit.end();
});
