/*
 * Tests the cards for possible duplicates and the offer to add newly entered details to an
 * existing record. The first group puts a server answer into the store and reads the cards made
 * from it. The second fills in a form, compares it with an existing record and checks the message,
 * its button and the navigation that follows. The last test makes sure that values entered only by
 * scripts aren't offered. All of them work on a visit that is created anew for each test.
 */
import { applicationDefinition } from 'definition';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, type model, scripting, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { RecordForm } from '../../records/form/recordForm.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import type { NavigationParameters } from '../../shell/navigationParameters.ts';
import { VkRouter } from '../../shell/router.ts';
import { PossibleDuplicates } from './duplicates.ts';
import { offerNewDetails } from './newDetails.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  createNavigationTracker();
  // This state ID is part of the key under which the store keeps the answer, so it has to agree
  // with 'accounts-edit-1' below.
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
  // Without views there is no card layout for pickers, so findCard goes on to the layout of the
  // global search.
  if (isWithoutCards && feature) vi.spyOn(features, 'getFeature').mockResolvedValue({ ...feature, views: [] });
  const found = { data: { result: [{ PartyId: 7, OrganizationName: 'Harbour Ice', City: 'Cobh', MatchScore: 90 }] } };
  // Puts the answer where show looks for it, which takes the place of the request that find would
  // send.
  state.store.dispatch(actions.fetchDuplicatesRemoteSuccess('accounts-edit-1', false, found));
  const row = await sampleRecord('accounts', { OrganizationName: 'Harbour Ice' });
  const duplicates = await PossibleDuplicates.show(visit, { objectName: 'accounts', type: 'create' }, row);
  const shown = duplicates?.matches
    .peek()
    .map(({ primaryItem, secondaryItem }) => [primaryItem?.value?.peek(), secondaryItem?.value?.peek()]);
  // The second text only has to contain the city, because the two layouts may put other details
  // next to it.
  expect(shown).toEqual([['Harbour Ice', expect.stringContaining('Cobh')]]);
});

type Values = Readonly<Record<string, unknown>>;

/**
 * These addresses have no AddressId, like those that a user has just entered. Cases add an ID
 * where the address belongs to the existing record.
 */
const mallow = { Address1: '3 Fair Street', City: 'Mallow', FormattedAddress: '3 Fair Street, Mallow' };
const kanturk = { Address1: '12 Strand Street', City: 'Kanturk', FormattedAddress: '12 Strand Street, Kanturk' };
const addressList = (...items: readonly Values[]) => ({ Address: { items, count: items.length } });

// The pattern is matched against the message, a space and the button label, so a final Add or
// Replace is the button. Without a pattern, no message may appear: in the first case, '086 555
// 1234' and '+353 86 5551234' count as the same number. Cases without added values don't check the
// navigation.
it.each<
  [
    title: string,
    objectName: string,
    entered: Values & { readonly addresses?: readonly Values[] },
    existing: Values,
    message: RegExp | undefined,
    /** Values in the record's form after the user has pressed the button. */
    added?: Pick<NavigationParameters, 'enteredItems' | 'enteredValues'>,
  ]
>([
  [
    'nothing that is only spelled differently',
    'contacts',
    { PersonFirstName: 'Ann', EmailAddress: 'Ann@quay.example', MobileNumber: '086 555 1234', addresses: [mallow] },
    {
      PersonFirstName: 'Anne',
      EmailAddress: 'ann@quay.example',
      MobileNumber: '+353 86 5551234',
      ...addressList({ AddressId: 1, ...mallow, City: 'mallow ' }),
    },
    undefined,
  ],
  [
    'missing texts, numbers, choices, flags and items',
    'accounts',
    {
      URL: 'reilly.example',
      EmployeesTotal: '1200',
      CreditLimit: '25000',
      IndustryCode: 'DAIRY',
      Certificates: 'HACCP,ORGANIC',
      addresses: [mallow, kanturk],
    },
    { CurrencyCode: 'EUR', Certificates: 'HACCP', ...addressList({ AddressId: 1, Address1: 'Quay', City: 'Cobh' }) },
    /: Industry, Employees, Certificates, Website, Credit limit, Addresses Add$/,
    {
      enteredValues: {
        URL: 'reilly.example',
        EmployeesTotal: 1200,
        CreditLimit: 25000,
        IndustryCode: 'DAIRY',
        Certificates: 'HACCP,ORGANIC',
      },
      enteredItems: [mallow, kanturk].map((values) => ({ collection: 'Address', values })),
    },
  ],
  [
    'both values where one would replace the other',
    'accounts',
    {
      URL: 'reilly.example',
      EmployeesTotal: '1200',
      CreditLimit: '25000',
      addresses: [{ ...mallow, PrimaryFlag: true }],
    },
    {
      URL: 'https://www.reilly.example/',
      EmployeesTotal: 900,
      CreditLimit: 10000,
      CurrencyCode: 'EUR',
      ...addressList({ AddressId: 1, ...kanturk, PrimaryFlag: true }),
    },
    /: Employees 1,200 instead of 900, Credit limit €25,000\S* instead of €10,000\S*, Main address 3 Fair Street instead of 12 Strand Street Replace$/,
  ],
  [
    'the mark of the main address, also if the record already has this address',
    'accounts',
    { addresses: [{ ...mallow, PrimaryFlag: true }] },
    addressList({ AddressId: 1, ...kanturk, PrimaryFlag: true }, { AddressId: 2, ...mallow, PrimaryFlag: false }),
    /: Main address 3 Fair Street instead of 12 Strand Street Replace$/,
    { enteredItems: [{ collection: 'Address', values: { AddressId: 2, PrimaryFlag: true } }] },
  ],
  [
    'the part in which a main address differs',
    'accounts',
    {
      addresses: [{ ...mallow, PostalCode: 'P51', FormattedAddress: '3 Fair Street, Mallow, P51', PrimaryFlag: true }],
    },
    addressList({ AddressId: 1, ...mallow, FormattedAddress: '3 Fair Street, Mallow, P52', PrimaryFlag: true }),
    /: Main address P51 instead of P52 Replace$/,
  ],
  [
    'a changed phone number',
    'contacts',
    { WorkPhoneNumber: '(021) 555 1234', MobileNumber: '086 555 1234', DoNotContactFlag: true },
    { WorkPhoneNumber: '+353 21 555 9999', DoNotContactFlag: false },
    /: Phone \(021\) 555 1234 instead of \+353 21 555 9999, Mobile, Do not contact Replace$/,
  ],
  [
    'what can be added, and names an amount in another currency',
    'accounts',
    { CreditLimit: '25000', EmployeesTotal: '1200' },
    { CurrencyCode: 'USD' },
    /: Employees\. Can’t be added to Reilly Dairy: Credit limit Add$/,
    { enteredValues: { EmployeesTotal: 1200 }, enteredItems: [] },
  ],
  [
    'nothing if the user may not change the record, but names the details',
    'accounts',
    { EmployeesTotal: '1200' },
    { UpdateFlag: false, EmployeesTotal: 900 },
    /^Can’t be added to Reilly Dairy: Employees undefined$/,
  ],
])(
  'offers for an existing record: %s',
  async (_, objectName, { addresses = [], ...entered }, existing, message, added) => {
    services.AccessControlProvider.getInstance().setUserAccess({
      privileges: applicationDefinition().connections.privileges,
    });
    const form = await RecordForm.load(visit, { request: { objectName } });
    // Defaults aren't the user's input.
    form.edit(await sampleRecord(objectName, { Type: 'PROSPECT', CurrencyCode: 'EUR', NextStep: 'Call them' }));
    // Goes through form.change, so the values count as the user's input. Numbers are entered as
    // text: '1200' is expected as 1200 in enteredValues.
    for (const [name, value] of Object.entries(entered)) form.change({ name, value });
    for (const address of addresses) {
      form.edits.begin(form.row);
      // addNewChildRow returns what getChildRow needs to find the new row. The address is then
      // written straight into that row instead of through form.change.
      Object.assign(form.row.getChildRow('Address', form.row.addNewChildRow('Address')) ?? {}, address);
    }
    // The values of the case come last, so they can replace the defaults. Both names are given
    // because the same record serves for accounts and contacts.
    const known = { PartyId: 7, OrganizationName: 'Reilly Dairy', ContactName: 'Anne Quay', ...existing };
    offerNewDetails(visit.stateId, form, objectName, await sampleRecord(objectName, known));
    const [shown] = PageMessages.getInstance().shown.peek();
    // A message without a button ends in the word undefined, which the last case expects. If there
    // is no message at all, the whole expression is undefined.
    expect(shown && `${shown.message} ${shown.buttonLabel}`).toEqual(
      message ? expect.stringMatching(message) : undefined,
    );
    // Replaced before the button is pressed, so that the callback doesn't leave the page and its
    // arguments can be read.
    const opened = vi.spyOn(VkRouter.getInstance(), 'navigate').mockResolvedValue(true);
    shown?.callback?.();
    // Other properties may be present, but arrays have to agree in length, so an empty
    // enteredItems means that no item is passed on.
    if (added) expect(opened.mock.lastCall?.[1]).toMatchObject({ props: added });
  },
);

it("doesn't offer what only scripts have entered, even after a visit to a picker", async () => {
  services.AccessControlProvider.getInstance().setUserAccess({
    privileges: applicationDefinition().connections.privileges,
  });
  // The script sets NextStep, which the user never touches, and URL, which the user has filled in
  // before.
  const content = `row.setColumn('NextStep', 'Call them'); row.setColumn('URL', 'https://reilly.example');`;
  const scripts = [{ scriptId: 'sample', active: true, isStandard: true }];
  // The event refers to the script by its scriptId, and the content is found under the same ID.
  const getAppScripts = async () => ({
    scripts: [{ scriptId: 'sample', content }],
    events: [{ resource: 'accounts', event: 'onEdit', scripts }],
  });
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider({ getAppScripts });
  // Called twice: for the first form, and for the one that takes over its row after the picker.
  const open = async (row: model.Row) => {
    const form = await RecordForm.load(visit, { request: { objectName: 'accounts' } });
    form.edit(row);
    return form;
  };
  const form = await open(await sampleRecord('accounts', {}));
  form.change({ name: 'URL', value: 'reilly.example' });
  await form.runPageScripts('onEdit');
  // Proves that the script has run. Otherwise the test would also pass if NextStep had never been
  // set.
  expect(form.row.get('NextStep')).toBe('Call them');
  form.park();
  // The second form gets the row with the values of both the user and the script, so it has to
  // tell them apart by what the first form left behind when it was parked. The existing record has
  // neither value, so both could be offered.
  offerNewDetails(visit.stateId, await open(form.row), 'accounts', await sampleRecord('accounts', { PartyId: 7 }));
  // Exactly one message is expected. It ends with Website, so NextStep isn't named, while URL
  // still counts as entered by the user although the script has changed it since.
  expect(PageMessages.getInstance().shown.peek()).toMatchObject([{ message: expect.stringMatching(/: Website$/) }]);
});
