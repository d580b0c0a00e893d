/*
 * Checks that a contact, opportunity or task created from an account starts with both the
 * account's key and its name. Each case starts its own offline runtime, sets the user and
 * privileges before findSubject builds the row, and ends the visit before the runtime.
 */
import { applicationDefinition } from 'definition';
import { expect, test } from 'vitest';
import { services } from 'vkcore';
import { setRowStack } from '../../navigation/rowStack.ts';
import { sampleRecord, startOffline } from '../../navigation/sampleRecord.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { findSubject } from './startFlows.ts';

test.each([
  ['contacts', 'AccountPartyId', 'AccountName'],
  ['opportunities', 'TargetPartyId', 'TargetPartyName'],
  ['tasks', 'AccountId', 'AccountName'],
])('new %s of an account have its name in their form', async (objectName, targetKey, name) => {
  const runtime = await startOffline();
  const { privileges } = applicationDefinition().connections;
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    UserRoles: 'REP',
    ProfileOptions: '',
  });
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  const visit = new ScreenVisit('edit-1');
  setRowStack([await sampleRecord('accounts', { PartyId: 7, OrganizationName: 'Harbour Ice' })]);
  // The mapping covers only the key. The name has to come from copyRelatedNames, which looks for a
  // form field that refers to accounts and whose key, here 7, equals the source's.
  const relatedObject = { name: objectName, props: { fieldMapping: [{ sourceKey: 'PartyId', targetKey }] } };
  const subject = await findSubject(visit, { objectName, type: 'create', relatedObject });
  expect(subject?.row.currentValues).toMatchObject({ [targetKey]: 7, [name]: 'Harbour Ice' });
  visit.end();
  runtime.end();
});
