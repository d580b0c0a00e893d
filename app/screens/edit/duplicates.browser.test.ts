import { applicationDefinition } from 'definition';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { RecordForm } from '../../records/form/recordForm.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { PossibleDuplicates } from './duplicates.ts';
import { offerNewDetails } from './newDetails.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  visit = new ScreenVisit('edit-1');
});
afterEach(() => visit.end());

it.each([
  ['shows possible duplicates', false],
  ['shows names and places of possible duplicates if the company has no layout for cards', true],
])('%s', async (_, isWithoutCards) => {
  services.AccessControlProvider.getInstance().setUserAccess({
    privileges: applicationDefinition().connections.privileges,
  });
  const features = services.FeatureDefinitionProvider.getInstance();
  const feature = await features.getFeature('accounts');
  if (isWithoutCards && feature) vi.spyOn(features, 'getFeature').mockResolvedValue({ ...feature, views: [] });
  const found = { data: { result: [{ PartyId: 7, OrganizationName: 'Harbour Ice', City: 'Cobh', MatchScore: 90 }] } };
  state.store.dispatch(actions.fetchDuplicatesRemoteSuccess('accounts-edit-1', false, found));
  const row = await sampleRecord('accounts', { OrganizationName: 'Harbour Ice' });
  const duplicates = await PossibleDuplicates.show(visit, { objectName: 'accounts', type: 'create' }, row);
  const shown = duplicates?.matches
    .peek()
    .map(({ primaryItem, secondaryItem }) => [primaryItem?.value?.peek(), secondaryItem?.value?.peek()]);
  expect(shown).toEqual([['Harbour Ice', expect.stringContaining('Cobh')]]);
});

it('offers to add what the user has typed, and the existing record lacks', async () => {
  services.AccessControlProvider.getInstance().setUserAccess({
    privileges: applicationDefinition().connections.privileges,
  });
  const form = await RecordForm.load(visit, { request: { objectName: 'contacts' } });
  const [EmailAddress, WorkPhoneNumber] = ['Ann@quay.example', '(021) 555 1234'];
  const MobileNumber = '086 555 1234';
  form.edit(await sampleRecord('contacts', { PersonFirstName: 'Ann', EmailAddress, WorkPhoneNumber, MobileNumber }));
  const offerFor = async (values: Readonly<Record<string, unknown>>) => {
    const known = { PartyId: 7, PersonFirstName: 'Anne', EmailAddress: 'ann@quay.example', ...values };
    offerNewDetails(form, 'contacts', await sampleRecord('contacts', known));
    return PageMessages.getInstance()
      .shown.peek()
      .map(({ message, buttonLabel }) => `${message} ${buttonLabel}`);
  };
  expect(await offerFor({ WorkPhoneNumber: '+353215551234', MobileNumber: '+353 86 5551234' })).toEqual([]);
  expect(await offerFor({ WorkPhoneNumber: null })).toEqual([expect.stringMatching(/: Phone, Mobile Add$/)]);
  expect(await offerFor({ WorkPhoneNumber: '+353 21 555 9999' })).toEqual([
    expect.stringMatching(/: Phone \(021\) 555 1234 instead of \+353 21 555 9999, Mobile Replace$/),
  ]);
});
