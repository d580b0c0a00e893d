/*
 * Runs the app's form scripts on demo data, with the real store, forms and commit processor, but
 * offline. The tests share one runtime, so records that one test saves or deletes can affect later
 * ones. Typically a test loads a row with find() or newDeal(), puts a value into it as a form
 * field would, and reports the change to the store. The scripts then alter the row or send updates
 * for the form, which change() returns. Other tests send page events or save the row, because some
 * rules apply only at that point.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { actions, type model, offline, type Runtime, scripting, services, state, util } from 'vkcore';
import { findStartValues } from '../screens/interactionEdit/startValues.ts';
import { AppLayoutProvider } from './appLayoutProvider.ts';
import { AppScriptsProvider } from './appScriptsProvider.ts';
import { DemoDataProvider } from './demoDataProvider.ts';
import { startOffline } from './offlineApp.testing.ts';

const { store } = state;
const deals = { objectName: 'opportunities' };

let runtime: Runtime;

beforeAll(async () => {
  runtime = await startOffline();
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider(AppScriptsProvider);
  await offline.DemoSessionManager.init(DemoDataProvider);
});

// Removes the updates of the previous test, which change() would otherwise mix into its result.
// `void` keeps the hook from returning anything, because Vitest would call a returned function as
// cleanup.
beforeEach(() => void store.dispatch(actions.resetScriptState()));

afterAll(() => runtime.end());

const newDeal = () => store.dispatch(actions.fetchNewRow('form', deals));

/**
 * Loads the first record whose attributes strictly equal `values` into the form, and returns the
 * form's row rather than the one from the search. Empty `values` match the first record.
 */
async function find(objectName: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const page = await new services.DataManager().searchLocal('', [objectName]);
  const found = page.getRows().find((row) => Object.entries(values).every(([name, value]) => row.get(name) === value));
  await store.dispatch(actions.fetchDetail('form', { objectName, row: found?.getCurrentValues() }));
  const row = store.getState().detail.form?.data?.getRows()[0];
  // Tests `found` as well, because the form may still hold the row of an earlier call. Stopping
  // here makes a change in the demo data easy to recognize.
  if (!found || !row) throw new Error(`There are no such ${objectName}`);
  return row;
}

/** Returns the updates that the scripts send to the form. */
async function change(row: model.Row, attribute: string, value: unknown) {
  // The action receives the attribute's name but not its value, so the row must hold the value
  // before the dispatch.
  row.put(attribute, value);
  await store.dispatch(actions.fieldValueChange('form', deals, attribute, row));
  const { fieldUpdates, actionUpdates } = store.getState().scripts;
  // Merges the updates for the changed field with those for the whole object. The latter win for
  // the same attribute, and missing ones add nothing. The keys are fixed to opportunities, so
  // changes in other forms are dispatched directly and checked in the row.
  return { ...fieldUpdates?.[`opportunities_${attribute}`]?.data?.fields, ...actionUpdates?.opportunities };
}

test("the form's layout marks fields that have scripts", async () => {
  const layout = JSON.stringify(await AppLayoutProvider.getLayout('opportunities', 'Mobile.Edit'));
  // The number covers the whole layout, so it changes when a field gains or loses its scripts.
  expect(layout.match(/"hasScripts":true/g)).toHaveLength(6);
  const callLayout = JSON.stringify(await AppLayoutProvider.getLayout('wrapUps', 'Mobile.Edit'));
  expect(callLayout.match(/"hasScripts":true/g)).toHaveLength(4);
});

test('a new opportunity closes in a month and has the probability of its stage', async () => {
  const row = await newDeal();
  // Noon without a time zone is read as local time, so the result stays close to whole days. At
  // 18:00, a date 30 days ahead gives 29.75, which is within the tolerance of one day.
  const days = (Date.parse(`${row.get('EffectiveDate')}T12:00`) - Date.now()) / (24 * 60 * 60 * 1000);
  expect(Math.abs(days - 30)).toBeLessThan(1);
  expect(row.get('WinProb')).toBe(20);
  expect(await change(row, 'SalesStage', 'PROPOSAL')).toMatchObject({ WinProb: { value: 60 } });
  // 65 differs from the 60 that belongs to the proposal stage, so it stands for the user's own
  // estimate. The next stage must leave it alone.
  row.put('WinProb', 65);
  await change(row, 'SalesStage', 'NEGOTIATION');
  expect(row.get('WinProb')).toBe(65);
});

test.each([
  ['appointment', 'appointments', 'NOT_STARTED'],
  ['call report', 'callReports', 'COMPLETE'],
])('a new %s lasts an hour, and only call reports have already ended', async (_, objectName, status) => {
  const row = await store.dispatch(actions.fetchNewRow('form', { objectName }));
  const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row.get(name))));
  // Compares two facts at once: whether the end has passed, and the length, which is 3,600,000 ms.
  // A call report must give true for the first, an appointment false.
  expect([Number(end) <= Date.now(), Number(end) - Number(start)]).toEqual([status === 'COMPLETE', 60 * 60 * 1000]);
  expect(row.get('StatusCode')).toBe(status);
});

test('closing an opportunity asks for a reason and sets the date, and reopening it restores stage, date and probability', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN', SalesStage: 'PROPOSAL' });
  // Kept from before the closing, because reopening has to bring back exactly these values.
  const [date, chance] = [row.get('EffectiveDate'), row.get('WinProb')];
  // The Swedish locale writes year, month and day in the order in which the app stores them. It
  // also uses the local day, whereas toISOString() would return the UTC day, which can differ
  // around midnight.
  const today = new Date().toLocaleDateString('sv');
  // The status sets the stage here, and locks it. Further down, the stage sets the status, so the
  // scripts have to work in both directions without undoing each other.
  expect(await change(row, 'StatusCode', 'WON')).toMatchObject({
    EffectiveDate: { value: today },
    SalesStage: { value: 'WON', updatable: false },
    WinProb: { value: 100, visible: false },
    ReasonWonLostCode: { visible: true, mandatory: true },
  });
  await change(row, 'ReasonWonLostCode', 'TRUST');
  expect(await change(row, 'StatusCode', 'OPEN')).toMatchObject({
    EffectiveDate: { value: date },
    SalesStage: { value: 'PROPOSAL', updatable: true },
    WinProb: { value: chance, visible: true },
    ReasonWonLostCode: { visible: false, mandatory: false },
  });
  // Closes the deal through its stage this time. The status has to follow, and the probability
  // drops to 0 instead of rising to 100.
  expect(await change(row, 'SalesStage', 'LOST')).toMatchObject({
    StatusCode: { value: 'LOST' },
    WinProb: { value: 0, visible: false },
    ReasonWonLostCode: { visible: true, mandatory: true },
  });
});

test('closing an opportunity whose date was typed without a year uses the last such day', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  const lastWeek = new Date(Date.now() - 7 * 24 * 60 * 60 * 1000).toLocaleDateString('sv');
  // Takes the day and month of last week but the following year, as when a day without a year is
  // completed to a future one. Closing has to move it back by that year, instead of using today.
  row.put('EffectiveDate', `${Number(lastWeek.slice(0, 4)) + 1}${lastWeek.slice(4)}`);
  expect(await change(row, 'StatusCode', 'WON')).toMatchObject({ EffectiveDate: { value: lastWeek } });
});

test('an opportunity that is reopened after it was closed gets a new date, unless it stays closed', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  const yesterday = new Date(Date.now() - 24 * 60 * 60 * 1000).toLocaleDateString('sv');
  const closed = { StatusCode: 'WON', SalesStage: 'WON', EffectiveDate: yesterday };
  // Makes the saved version a deal that was won yesterday. The next line copies it into the
  // current values, so the row starts without unsaved changes.
  row.setSnapshots([{ ...row.getCurrentValues(), ...closed }]);
  Object.assign(row.currentValues, row.getSnapshot());
  await change(row, 'StatusCode', 'OPEN');
  // A plain day is parsed as midnight UTC, so the new date has to be a later day than today.
  expect(Date.parse(String(row.get('EffectiveDate')))).toBeGreaterThan(Date.now());
  await change(row, 'StatusCode', 'WON');
  // Closing again returns to the saved closing date instead of today's, because the saved deal was
  // already closed.
  expect(row.get('EffectiveDate')).toBe(yesterday);
});

test('an opportunity that was closed by mistake is opened again as it was', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN', SalesStage: 'PROPOSAL' });
  const { SalesStage, WinProb, EffectiveDate } = row.currentValues;
  await change(row, 'StatusCode', 'LOST');
  // Makes the closed values the saved ones, as after a save. The snapshot now says "LOST", so
  // reopening can't take the former stage, probability and date from it.
  row.createSnapshot(true);
  await change(row, 'StatusCode', 'OPEN');
  expect(row.currentValues).toMatchObject({ SalesStage, WinProb, EffectiveDate });
});

// The nearest whole numbers outside the range. The row accepts them, and the check takes place
// when it is saved.
test.each([-1, 101])('rejects a win probability of %i %', async (chance) => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  row.put('WinProb', chance);
  const saving = scripting.CommitProcessor.getInstance().commitRow('opportunities', row);
  await expect(saving).rejects.toThrow('Enter a win probability from 0 to 100.');
});

test('rejects a save that closes an opportunity without a reason', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  const save = () => scripting.CommitProcessor.getInstance().commitRow('opportunities', row);
  // Reads the writes that wait for the server. Offline, a successful save adds one.
  const queue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
  row.put('StatusCode', 'LOST');
  await expect(save()).rejects.toThrow('Choose a reason');
  // A rejected save must not leave a write behind. The exact counts rely on no earlier test having
  // saved a record, so a test that saves one belongs after this one.
  expect(await queue()).toHaveLength(0);
  row.put('ReasonWonLostCode', 'RIVAL');
  await save();
  expect(await queue()).toHaveLength(1);
});

test("calculates a product's revenue from quantity and price, and doesn't convert typed prices", async () => {
  const row = await newDeal();
  const index = row.addNewChildRow('ChildRevenue');
  // Fills the product's row and then reports a single attribute with the row's index, as the form
  // does for a field within a list. Returns the revenue that the scripts have calculated.
  const revenueAfter = async (values: object, attribute = 'Quantity') => {
    Object.assign(row.getChildRow('ChildRevenue', index) ?? {}, values);
    await store.dispatch(actions.fieldValueChange('form', deals, `ChildRevenue.${attribute}`, row, index));
    return row.getChildRow('ChildRevenue', index)?.RevnAmount;
  };
  // Without a price, the revenue stays empty instead of becoming 0.
  expect(await revenueAfter({ Quantity: 3 })).toBeNull();
  // In floating point, 3 × 1.1 is 3.3000000000000003, so the exact comparison shows that the
  // amount is rounded.
  expect(await revenueAfter({ UnitPrice: 1.1 })).toBe(3.3);
  row.put('CurrencyCode', 'GBP');
  // A price that arrives together with the product already counts as pounds. The revenue is
  // therefore 3 × 23 = 69, without conversion.
  expect(await revenueAfter({ UnitPrice: 23, InventoryItemId: 7 }, 'ProdGroupName')).toBe(69);
});

test('the form of a deal with products shows their total instead of the revenue, which nobody can change then', async () => {
  const row = await newDeal();
  // Typed before there are products. The total replaces it, and it must not reappear after the
  // last product is gone.
  row.put('Revenue', 20);
  const add = async (UnitPrice: number) => {
    const index = row.addNewChildRow('ChildRevenue');
    Object.assign(row.getChildRow('ChildRevenue', index) ?? {}, { Description: 'Door', Quantity: 2, UnitPrice });
    await store.dispatch(actions.fieldValueChange('form', deals, 'ChildRevenue.UnitPrice', row, index));
  };
  const withProducts = (value: number) => ({ ProductTotal: { value, visible: true }, Revenue: { visible: false } });
  await add(0.1);
  expect(await change(row, 'ChildRevenue', row.get('ChildRevenue'))).toMatchObject(withProducts(0.2));
  await add(0.05);
  // The products amount to 2 × 0.1 and 2 × 0.05. Their plain sum would be 0.30000000000000004, so
  // the total has to be rounded too.
  expect(await change(row, 'ChildRevenue', row.get('ChildRevenue'))).toMatchObject(withProducts(0.3));
  const { getScriptProcessor } = scripting.ScriptProcessorFactory;
  // `as const` makes this a tuple, so it can be spread into the parameters. The same request is
  // used twice: it fails while there are products, and succeeds after they have been removed.
  const request = ['form', row, 'onFieldValueChange', 'opportunities', 'Revenue', -1, undefined, deals] as const;
  await expect(getScriptProcessor(...request).process()).rejects.toThrow('the total of the products');
  // Offline, the device may know the total of the other products, but not these products.
  row.setSnapshots([{ ProductTotal: 5 }]);
  // Adds the saved total of 5, whose products the row doesn't contain, to the 0.3 of the new ones.
  expect(await change(row, 'ChildRevenue', row.get('ChildRevenue'))).toMatchObject(withProducts(5.3));
  // Without a saved total, an empty list means that the deal has no products, so the revenue can
  // be edited again.
  row.setSnapshots([{}]);
  expect(await change(row, 'ChildRevenue', { items: [] })).toMatchObject({
    ProductTotal: { visible: false },
    Revenue: { visible: true },
  });
  expect(row.get('Revenue')).toBeNull();
  await getScriptProcessor(...request).process();
});

test("copies the account's address to a contact once, and removes only that copy", async () => {
  const account = await find('accounts', { OrganizationName: 'Ballymore Creamery' });
  const row = await store.dispatch(actions.fetchNewRow('form', { objectName: 'contacts' }));
  // Sends a page event to the scripts, and lists the towns of the contact's addresses in their
  // order.
  const townsAfter = async (event: string) => {
    await store.dispatch(actions.onPageEvent('contacts', event, { objectName: 'contacts', row }));
    return Array.from({ length: row.getChildRowCount('Address') }, (_, at) => row.getChildRow('Address', at)?.City);
  };
  row.insertChildRow('Address', { City: 'Tralee', PrimaryFlag: true });
  // The contact has no account yet, so there is nothing to copy. The removal after it must spare
  // the typed address.
  expect(await townsAfter('copyAccountAddress')).toEqual(['Tralee']);
  expect(await townsAfter('removeCopiedAccountAddress')).toEqual(['Tralee']);
  row.put('AccountPartyId', account.getPrimaryKeyValue());
  await townsAfter('copyAccountAddress');
  // The event has now run twice for the same account, yet its town appears once.
  expect(await townsAfter('copyAccountAddress')).toEqual(['Tralee', 'Mallow']);
  // The copy becomes the main address, although the typed one carried the flag before.
  expect(row.getChildRow('Address', 1)?.PrimaryFlag).toBe(true);
  expect(await townsAfter('removeCopiedAccountAddress')).toEqual(['Tralee']);
  // The contact moves from another company to this one.
  row.setSnapshots([{ ...row.getCurrentValues(), AccountPartyId: 7 }]);
  // Key 7 is the account in the saved version, so the contact has changed companies. The copy must
  // be flagged as the main address in this case too.
  await townsAfter('copyAccountAddress');
  expect(row.getChildRow('Address', 1)?.PrimaryFlag).toBe(true);
});

test("replacing a lead's contact removes the previous contact's details, but not those that the user has typed", async () => {
  const row = await find('leads', { StatusCode: 'UNQUALIFIED' });
  const {
    PrimaryContactId: contact,
    PrimaryContactPartyName: name,
    PrimaryContactEmailAddress: email,
    PrimaryContactCity: town,
    CustomerPartyName: company,
  } = row.getCurrentValues();
  // Sets key and name together, as a choice in the form does. A key of null stands for a name that
  // was typed and belongs to no record. Returns the email address and the town.
  const detailsAfter = async (field: 'PrimaryContact' | 'Customer', key: unknown, title: unknown) => {
    row.put(`${field}Id`, key);
    row.put(`${field}PartyName`, title);
    await store.dispatch(actions.fieldValueChange('form', { objectName: 'leads' }, `${field}PartyName`, row));
    return [row.get('PrimaryContactEmailAddress'), row.get('PrimaryContactCity')];
  };
  // The email address belongs to the person and is removed. The town stays, because the company is
  // the same.
  expect(await detailsAfter('PrimaryContact', 7, 'Petra'), 'a colleague').toEqual([null, town]);
  expect(await detailsAfter('PrimaryContact', null, 'Tadhg'), 'a colleague who isn’t a contact').toEqual([null, town]);
  expect(await detailsAfter('PrimaryContact', contact, name)).toEqual([email, town]);
  // The longer name contains the previous one, so it counts as a correction and the details stay.
  expect(await detailsAfter('PrimaryContact', null, `${name} Jr`), 'another spelling').toEqual([email, town]);
  // Brings back the lead's own contact, so that the next check starts from the original details.
  await detailsAfter('PrimaryContact', contact, name);
  expect(await detailsAfter('Customer', null, `${company} Ltd`), 'another spelling').toEqual([email, town]);
  expect(row.get('PrimaryContactId')).toBe(contact);
  row.put('PrimaryContactEmailAddress', 'petra@example.com');
  // A different company removes the contact and the town. The email address stays, because it was
  // typed and isn't the previous contact's.
  expect(await detailsAfter('Customer', null, 'Harbour Ice')).toEqual(['petra@example.com', null]);
  expect(row.get('PrimaryContactId')).toBeNull();
  // The lead of a person who isn't a contact yet.
  const typed = { PrimaryContactPartyName: 'Tadhg', PrimaryContactEmailAddress: 't@example.com' };
  row.setSnapshots([{ ...row.getCurrentValues(), ...typed }]);
  row.put('PrimaryContactEmailAddress', 't@example.com');
  // The chosen contact has the same name as the person who was typed, so the saved email address
  // remains valid. Another name removes it.
  expect((await detailsAfter('PrimaryContact', 7, 'Tadhg'))[0]).toBe('t@example.com');
  expect((await detailsAfter('PrimaryContact', 7, 'Petra'))[0]).toBeNull();
});

test('a new lead has the details of its main contact, but keeps a typed email address', async () => {
  const { rows: people } = await new services.DataManager().searchLocal('', ['contacts']);
  // Both details are required, since a missing one would turn the comparisons below into undefined
  // against undefined.
  const person = people.find((each) => each.get('WorkPhoneNumber') && each.get('EmailAddress'));
  const detailsWith = async (typed?: string) => {
    const row = await store.dispatch(actions.fetchNewRow('form', { objectName: 'leads' }));
    // Sets the key alone. The scripts have to look up phone number and email address on the device
    // before the save.
    Object.assign(row.currentValues, { PrimaryContactId: person?.getPrimaryKeyValue() });
    row.put('PrimaryContactEmailAddress', typed);
    await store.dispatch(actions.onPageEvent('form', 'beforeSave', { objectName: 'leads', row }));
    return ['FormattedPhoneNumber', 'PhoneNumber', 'EmailAddress'].map((name) => row.get(`PrimaryContact${name}`));
  };
  const phone = person?.get('WorkPhoneNumber');
  // The work number goes into two attributes, the formatted number and the plain one.
  expect(await detailsWith()).toEqual([phone, phone, person?.get('EmailAddress')]);
  expect(await detailsWith('typed@example.com')).toEqual([phone, phone, 'typed@example.com']);
});

test('moving an opportunity to another account replaces its contacts', async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  const { TargetPartyId: account, PrimaryContactId: contact } = row.getCurrentValues();
  const { rows: people } = await new services.DataManager().searchLocal('', ['contacts']);
  const { rows: accounts } = await new services.DataManager().searchLocal('', ['accounts']);
  // Someone from a different account, whose account serves as the destination of the moves.
  const colleague = people.find((person) => person.get('AccountPartyId') !== account);
  const findAccount = (key: unknown) => accounts.find((each) => each.getPrimaryKeyValue() === key);
  // Moves the deal as a choice in the form would, and returns the main contact that results. A
  // null key clears the account.
  const moveTo = async (key: unknown) => {
    row.put('TargetPartyId', key);
    await change(row, 'TargetPartyName', findAccount(key)?.get('OrganizationName'));
    return row.get('PrimaryContactId');
  };
  const listContacts = () =>
    Array.from({ length: row.getChildRowCount('OpportunityContact') }, (_, index) => {
      const { PERPartyId, PrimaryFlag } = row.getChildRow('OpportunityContact', index) ?? {};
      // The comparison turns a missing flag into false, so rows without the attribute can be
      // compared too.
      return [PERPartyId, PrimaryFlag === true];
    });
  const otherAccount = colleague?.get('AccountPartyId');
  const proposed = findAccount(otherAccount)?.get('PrimaryContactPartyId');
  expect(listContacts()).toEqual([[contact, true]]);
  // The main contact of the new account takes over, and the previous contact also leaves the list
  // of the deal's contacts.
  expect([await moveTo(otherAccount), listContacts()]).toEqual([proposed, []]);
  row.put('PrimaryContactId', colleague?.getPrimaryKeyValue());
  // The user has chosen this contact within the same account, so reporting the account once more
  // must not replace it with the proposed one.
  expect(await moveTo(otherAccount)).toBe(colleague?.getPrimaryKeyValue());
  // Returning to the saved account restores its contact and the list entry.
  expect([await moveTo(account), listContacts()]).toEqual([contact, [[contact, true]]]);
  // A person from neither account. The user adds them by hand, so they must stay in the list when
  // the account changes.
  const partner = people.find((person) => ![account, otherAccount].includes(person.get('AccountPartyId')));
  row.insertChildRow('OpportunityContact', { PERPartyId: partner?.getPrimaryKeyValue() });
  await moveTo(otherAccount);
  expect(listContacts()).toEqual([[partner?.getPrimaryKeyValue(), false]]);
  expect(await moveTo(account)).toBe(contact);
  const device = await offline.PersistenceManager.getInstance();
  // From here on, the device can't look up which account the contact belongs to. The scripts have
  // to rely on what the deal itself says.
  await device.deleteObject({ objectType: 'contacts', primaryKey: String(contact) });
  // Clearing the account keeps the contact. Choosing another account afterwards still has to
  // replace it, although the field was empty in between.
  expect([await moveTo(null), await moveTo(otherAccount)], 'cleared first, contact not on the device').toEqual([
    contact,
    proposed,
  ]);
  await moveTo(account);
  Object.assign(row.currentValues, { TargetPartyId: null, TargetPartyName: null });
  // Now the saved deal has a contact but no account, so the snapshot can't tell whose contact it
  // is either.
  row.createSnapshot(true);
  expect([await moveTo(otherAccount), listContacts()], 'saved without an account').toEqual([
    proposed,
    [[partner?.getPrimaryKeyValue(), false]],
  ]);
});

test('a lead that was saved without an account gets the contact of the chosen one, if the device lacks its own', async () => {
  const row = await find('leads', { StatusCode: 'UNQUALIFIED' });
  const { rows: accounts } = await new services.DataManager().searchLocal('', ['accounts']);
  // The account needs a main contact, because that is the value expected at the end.
  const account = accounts.find((each) => each.get('PrimaryContactPartyId'));
  // The lead has a contact whose key the device doesn't know, and no account. Nothing shows that
  // this contact works for the chosen account, so the account's own contact has to replace it.
  Object.assign(row.currentValues, { PrimaryContactId: 7, CustomerId: null, CustomerPartyName: null });
  row.createSnapshot(true);
  row.put('CustomerId', account?.getPrimaryKeyValue());
  row.put('CustomerPartyName', account?.get('OrganizationName'));
  await store.dispatch(actions.fieldValueChange('form', { objectName: 'leads' }, 'CustomerPartyName', row));
  expect(row.get('PrimaryContactId')).toBe(account?.get('PrimaryContactPartyId'));
});

test('the town of accounts and contacts follows their main address', async () => {
  for (const objectName of ['accounts', 'contacts']) {
    const row = await find(objectName, {});
    // The main address comes second, so a script that simply took the first one would fail.
    const items = ['Kinsale', 'Cobh'].map((City) => ({ City, PrimaryFlag: City === 'Cobh' }));
    row.put('Address', { items });
    // The town follows when the form is about to be saved, so no change of a field is reported
    // here.
    await store.dispatch(actions.onPageEvent('form', 'beforeSave', { objectName, row }));
    expect(row.get('City')).toBe('Cobh');
  }
});

/**
 * Returns a catalog product that has both a price and a key, because the scripts need them to
 * recognize a catalog price. Without such a product the result is empty, and the tests that use it
 * fail at their amounts.
 */
async function findProduct(): Promise<Readonly<Record<string, unknown>>> {
  const catalog = { resource: 'catalogProductItems', viewType: 'list', source: util.Constants.DATA_FETCH_SOURCE_LOCAL };
  const { rows } = await new services.DataManager().fetchPage(catalog);
  return rows.find((each) => each.get('ListPrice') && each.get('InventoryItemId'))?.getCurrentValues() ?? {};
}

test('a new deal has the currency of its account, unless the user has chosen another one', async () => {
  // Creates a customer that pays in dollars, to compare with the first account of the demo data,
  // which pays in euros.
  const american = await store.dispatch(actions.fetchNewRow('form', { objectName: 'accounts' }));
  american.put('OrganizationName', 'Boston Ice');
  american.put('CurrencyCode', 'USD');
  const { rows } = await new services.DataManager().searchLocal('', ['accounts']);
  // Index 0 is the account in euros and index 1 the one in dollars. currencyAt() takes these
  // indexes.
  const accounts = [rows[0], await scripting.CommitProcessor.getInstance().commitRow('accounts', american)];
  const row = await newDeal();
  const currencyAt = async (account: number) => {
    row.put('TargetPartyId', accounts[account]?.getPrimaryKeyValue());
    await change(row, 'TargetPartyName', accounts[account]?.get('OrganizationName'));
    return row.get('CurrencyCode');
  };
  // The currency came from the account and not from the user, so it follows the account in both
  // directions.
  expect([await currencyAt(1), await currencyAt(0)]).toEqual(['USD', 'EUR']);
  const { InventoryItemId, ListPrice: UnitPrice } = await findProduct();
  row.insertChildRow('ChildRevenue', { InventoryItemId, UnitPrice, Quantity: 1 });
  expect(await currencyAt(1)).toBe('USD');
  // The same catalog price is a larger number in dollars. Back in euros it must be exactly the
  // original, without a rounding error from converting twice.
  expect(row.getChildRow('ChildRevenue', 0)?.UnitPrice).toBeGreaterThan(Number(UnitPrice));
  expect(await currencyAt(0)).toBe('EUR');
  expect(row.getChildRow('ChildRevenue', 0)?.UnitPrice).toBe(UnitPrice);
  row.put('Revenue', 12_000);
  // A typed amount fixes the currency, because 12,000 euros must not turn into 12,000 dollars.
  // Clearing the amount lets the currency follow the account again.
  expect(await currencyAt(1), 'an amount that was typed in euros').toBe('EUR');
  row.put('Revenue', null);
  // The loop begins with the currency that the deal already has. Choosing it still counts as the
  // user's decision, so the account must not change it afterwards.
  for (const currency of ['EUR', 'GBP']) {
    await change(row, 'CurrencyCode', currency);
    expect([await currencyAt(1), await currencyAt(0)]).toEqual([currency, currency]);
  }
  const saved = await scripting.CommitProcessor.getInstance().commitRow('opportunities', row);
  // The deal was last set to pounds, so this is the rate from pounds to euros.
  expect(saved.get('CrmConversionRate'), 'offline, the pipeline needs a rate').toBe(1.15);
});

test("another currency of a saved deal converts the catalog's prices, but not those that users have typed", async () => {
  const row = await find('opportunities', { StatusCode: 'OPEN' });
  const { InventoryItemId, ListPrice } = await findProduct();
  const price = Number(ListPrice);
  // One dollar counts as 0.86 euros here, and the result is rounded to cents. A catalog price of
  // 100 euros becomes 116.28 dollars.
  const inDollars = Math.round((price / 0.86) * 100) / 100;
  // The deal is in dollars, so just the first price matches the catalog. The second is the euro
  // amount used as dollars, and the third is arbitrary. Both count as typed and must survive each
  // change of currency.
  const products = [inDollars, price, 5].map((UnitPrice, at) => ({
    RevnId: at + 1,
    InventoryItemId,
    UnitPrice,
    Quantity: 2,
  }));
  const withAmounts = products.map((product) => ({ ...product, RevnAmount: 2 * product.UnitPrice }));
  Object.assign(row.currentValues, { CurrencyCode: 'USD', ChildRevenue: { items: withAmounts } });
  row.createSnapshot(true);
  const pricesIn = async (currency: string) => {
    // Empties the currency before the next choice, so the conversion must work without a previous
    // value in the field.
    await change(row, 'CurrencyCode', null);
    await change(row, 'CurrencyCode', currency);
    return products.map((_, index) => row.getChildRow('ChildRevenue', index)?.UnitPrice);
  };
  // Converts from the catalog's price in euros and not from the rounded dollars. 100 euros become
  // 86.96 pounds.
  expect(await pricesIn('GBP')).toEqual([Math.round((price / 1.15) * 100) / 100, price, 5]);
  expect(await pricesIn('EUR')).toEqual([price, price, 5]);
  // The revenue follows the converted price: two pieces at the catalog price.
  expect(row.getChildRow('ChildRevenue', 0)?.RevnAmount).toBe(2 * price);
  // Back in the saved currency, the saved price returns instead of a newly calculated one.
  expect(await pricesIn('USD'), 'as saved').toEqual([inDollars, price, 5]);
  await pricesIn('EUR');
  // A colleague saves the deal in pounds. Only the price of a product that the user has added is converted.
  row.setSnapshots([{ ...row.getSnapshot(), CurrencyCode: 'GBP' }]);
  // The fourth product has no `RevnId`, which marks it as not yet saved. Its price is still the
  // one in euros.
  row.put('ChildRevenue', { items: [...products, { InventoryItemId, UnitPrice: price, Quantity: 1 }] });
  // The saved version is in pounds now, so its prices already count as pounds and stay as they
  // are.
  expect(await pricesIn('GBP')).toEqual([inDollars, price, 5]);
  expect(row.getChildRow('ChildRevenue', 3)?.UnitPrice).toBe(Math.round((price / 1.15) * 100) / 100);
});

test('moving a visit to another account removes the opportunity of the previous account', async () => {
  const objectName = 'appointments';
  const { rows: deals } = await new services.DataManager().searchLocal('', ['opportunities']);
  const deal = deals.find((each) => each.get('TargetPartyId'));
  const account = deal?.get('TargetPartyId');
  const row = await find(objectName, { AccountId: account });
  const moveTo = async (key: unknown) => {
    row.put('AccountId', key);
    await store.dispatch(actions.fieldValueChange('form', { objectName }, 'AccountName', row));
    return row.get('OpportunityId');
  };
  const opportunity = row.get('OpportunityId');
  // Makes sure that the visit has an opportunity at all. Otherwise, removing and restoring it
  // would prove nothing.
  expect(opportunity).toBeTruthy();
  expect(await moveTo(deals.find((each) => each.get('TargetPartyId') !== account)?.get('TargetPartyId'))).toBeNull();
  // Returning to the saved account brings back the saved opportunity.
  expect(await moveTo(account)).toBe(opportunity);
});

/** Attributes that refer to other records, by form. */
const references = {
  opportunities: { account: 'TargetPartyId TargetPartyName', contact: 'PrimaryContactId PrimaryContactPartyName' },
  leads: { account: 'CustomerId CustomerPartyName', contact: 'PrimaryContactId PrimaryContactPartyName' },
  tasks: {
    account: 'AccountId AccountName',
    contact: 'PrimaryContactId PrimaryContactName',
    deal: 'OpportunityId OpportunityName',
  },
  callReports: {
    account: 'AccountId AccountName',
    contact: 'PrimaryContactId PrimaryContactName',
    deal: 'OpportunityId OpportunityName',
  },
  interactions: {
    account: 'AccountPartyId AccountPartyUniqueName',
    contact: 'ContactPartyId ContactPartyUniqueName',
    deal: 'OpportunityId OpportunityName',
  },
  conversationMessages: {
    account: 'AccountPartyId AccountPartyUniqueName',
    deal: 'OpportunityId OpportunityName',
  },
};

type Reference = 'account' | 'contact' | 'deal';

/** Creates an account with a contact and a deal. */
async function createCompany(name: string): Promise<Record<Reference, readonly [key: unknown, name: string]>> {
  // Fills a new record directly and saves it. No field change is reported, so the scripts that
  // react to choices don't alter the values given here. Returns the key, which the next record
  // needs to refer to this one.
  const create = async (objectName: string, values: object) => {
    const row = await store.dispatch(actions.fetchNewRow('form', { objectName }));
    Object.assign(row.currentValues, values);
    return (await scripting.CommitProcessor.getInstance().commitRow(objectName, row)).getPrimaryKeyValue();
  };
  const [title, contactName, dealName] = [`${name} Ltd`, `${name} Byrne`, `${name} deal`];
  const account = await create('accounts', { OrganizationName: title });
  const contact = await create('contacts', {
    ...{ FirstName: name, LastName: 'Byrne', ContactName: contactName },
    ...{ AccountPartyId: account, AccountName: title },
  });
  // Created last, because it refers to both the account and the contact.
  const deal = await create('opportunities', {
    ...{ Name: dealName, TargetPartyId: account, TargetPartyName: title },
    ...{ PrimaryContactId: contact, PrimaryContactPartyName: contactName },
  });
  return { account: [account, title], contact: [contact, contactName], deal: [deal, dealName] };
}

/** Choices in a form, such as "contact Ann". "-" clears the field, and a text in quotes is typed. */
type Choices = readonly `${Reference} ${string}`[];

// The expected text lists the fields in the order of `references`, followed by the subject for
// interactions. Values that the scripts have filled in give way to a later choice, while the
// user's own choices tend to stay. After "contact Ann, contact Bob" the account becomes Bob's,
// since it had merely followed the contact. After "account Ann, contact Bob" it remains Ann's,
// since the user had chosen it.
test.each<[form: keyof typeof references, proposed: readonly Reference[], Choices, expected: string]>([
  ['tasks', [], ['contact Ann', 'contact Bob'], 'Bob Ltd, Bob Byrne, -'],
  ['callReports', [], ['contact Ann', 'account Bob'], 'Bob Ltd, -, -'],
  ['opportunities', [], ['contact Ann', 'contact Bob'], 'Bob Ltd, Bob Byrne'],
  ['tasks', [], ['account Ann', 'contact Bob'], 'Ann Ltd, Bob Byrne, -'],
  ['tasks', [], ['contact Ann', 'account Bob'], 'Bob Ltd, Bob Byrne, -'],
  ['tasks', [], ['contact Ann', 'account Bob', 'account Ann'], 'Ann Ltd, Ann Byrne, -'],
  ['tasks', [], ['contact Ann', 'account -'], '-, Ann Byrne, -'],
  ['tasks', [], ['contact Ann', 'account -', 'deal Bob'], 'Bob Ltd, Bob Byrne, Bob deal'],
  ['tasks', [], ['deal Ann', 'account -', 'contact Bob'], 'Bob Ltd, Bob Byrne, -'],
  ['tasks', [], ['contact Ann', 'contact -'], 'Ann Ltd, -, -'],
  ['leads', [], ['contact Ann', 'contact "Petra"'], '-, "Petra"'],
  ['leads', [], ['contact Ann', 'contact "Ann Byrnes"'], 'Ann Ltd, "Ann Byrnes"'],
  ['leads', [], ['contact Ann', 'account "Anne Ltd"'], '"Anne Ltd", Ann Byrne'],
  ['leads', [], ['account "Harbour Ice"', 'contact Ann'], '"Harbour Ice", Ann Byrne'],
  // Calls and emails that are logged for a contact or a deal.
  ['interactions', ['account'], ['contact Bob'], 'Bob Ltd, Bob Byrne, -, Called Bob Byrne'],
  ['interactions', ['account'], ['account Bob'], 'Bob Ltd, Bob Byrne, -, Called Bob Byrne'],
  ['interactions', ['account', 'contact'], ['deal Bob'], 'Bob Ltd, Bob Byrne, Bob deal, Called Bob Byrne'],
  [
    'interactions',
    ['account', 'contact'],
    ['deal Ann', 'contact Bob'],
    'Ann Ltd, Bob Byrne, Ann deal, Called Bob Byrne',
  ],
  ['conversationMessages', ['account'], ['deal Bob'], 'Bob Ltd, Bob deal'],
  ['conversationMessages', ['account'], ['deal Ann', 'account Bob'], 'Bob Ltd, -'],
])('in new %s with a proposed %j, the choices %j lead to %j', async (objectName, proposed, choices, expected) => {
  const companies = { Ann: await createCompany('Ann'), Bob: await createCompany('Bob') };
  const row = await store.dispatch(actions.fetchNewRow('form', { objectName }));
  // Splits each pair of names, so "AccountId AccountName" becomes the field followed by its key
  // attribute and its name attribute.
  const fields = Object.entries(references[objectName]).map(([field, names]) => [field, ...names.split(' ')] as const);
  // Writes key and name of a reference into the row, and returns the names of both attributes, so
  // the caller can report the change.
  const fill = (field: string, [value, title]: readonly unknown[]) => {
    const [, key = '', name = ''] = fields.find(([each]) => each === field) ?? [];
    row.put(key, value);
    row.put(name, title);
    return { key, name };
  };
  // A logged call starts with a contact. The subject equals the proposed one, which shows that the
  // user hasn't edited it. The template tells the scripts where the contact's name belongs.
  if (proposed.length > 0 && objectName === 'interactions') {
    fill('contact', companies.Ann.contact);
    const subject = { Subject: 'Called Ann Byrne', ProposedSubject: 'Called Ann Byrne' };
    Object.assign(row.currentValues, subject, { SubjectTemplate: 'Called {ContactPartyUniqueName}' });
  }
  for (const field of proposed) {
    const { key } = fill(field, companies.Ann[field]);
    // Keeps a copy of the proposed key. While the field still has this value, it can be recognized
    // as a suggestion rather than the user's choice.
    row.put(`Proposed${key}`, row.get(key));
  }
  for (const choice of choices) {
    // Splits at the first space, so a typed name may contain spaces. The quotes stay part of the
    // value and therefore appear in the expected text as well.
    const [, field = '', value = ''] = /^(\w+) (.*)$/.exec(choice) ?? [];
    const company = value === 'Ann' || value === 'Bob' ? companies[value] : undefined;
    // Typed text has a name but no key. "-" clears both.
    const typed = [null, value === '-' ? null : value];
    const { name } = fill(field, company?.[field === 'deal' || field === 'contact' ? field : 'account'] ?? typed);
    // In the form of a call, account and contact report their changes as fields of `wrapUps`, but
    // the deal as a field of the interaction. Under the wrong object name, the matching scripts
    // wouldn't run.
    const owner = objectName === 'interactions' && field !== 'deal' ? 'wrapUps' : objectName;
    await store.dispatch(actions.fieldValueChange('form', { objectName: owner }, name, row));
  }
  const shown = [...fields.map(([, , name = '']) => name), ...(objectName === 'interactions' ? ['Subject'] : [])];
  expect(shown.map((name) => row.get(name) ?? '-').join(', ')).toBe(expected);
});

test('choosing an account proposes its main contact, and keeps the contact that the user has chosen', async () => {
  const { rows: accounts } = await new services.DataManager().searchLocal('', ['accounts']);
  const { rows: people } = await new services.DataManager().searchLocal('', ['contacts']);
  const mainContactOf = (account: model.Row | undefined) => account?.get('PrimaryContactPartyId');
  // Finds someone who works for the account but isn't its main contact, so a user's choice can be
  // told apart from the proposal.
  const colleagueIn = (account: model.Row) =>
    people.find((each) => {
      const isMainContact = each.getPrimaryKeyValue() === mainContactOf(account);
      return each.get('AccountPartyId') === account.getPrimaryKeyValue() && !isMainContact;
    });
  // The first account needs a main contact and a colleague, the second just a main contact.
  const first = accounts.find((each) => mainContactOf(each) && colleagueIn(each));
  const second = accounts.find((each) => mainContactOf(each) && each !== first);
  const colleague = first && colleagueIn(first)?.getPrimaryKeyValue();
  const row = await newDeal();
  const choose = async (field: 'TargetParty' | 'PrimaryContact', key: unknown) => {
    row.put(`${field}Id`, key);
    // The name is made up from the key. It changes with every different choice, which is enough
    // for the scripts to notice it.
    await change(row, field === 'TargetParty' ? 'TargetPartyName' : 'PrimaryContactPartyName', `Record ${key}`);
    return row.get('PrimaryContactId');
  };
  const [here, there] = [first?.getPrimaryKeyValue(), second?.getPrimaryKeyValue()];
  expect(await choose('TargetParty', here)).toBe(mainContactOf(first));
  expect(row.get('PrimaryContactPartyName')).toBe(first?.get('PrimaryContactName'));
  expect(await choose('TargetParty', there)).toBe(mainContactOf(second));
  await choose('TargetParty', here);
  await choose('PrimaryContact', colleague);
  // The colleague doesn't work for the second account, so that account's main contact takes over.
  expect(await choose('TargetParty', there)).toBe(mainContactOf(second));
  // The user's earlier choice for this account wins over the proposal of its main contact.
  expect(await choose('TargetParty', here), 'chosen before').toBe(colleague);
  await choose('TargetParty', there);
  const device = await offline.PersistenceManager.getInstance();
  // The deal now shows a contact whose record is gone. Returning to the first account must restore
  // the colleague without looking that contact up.
  await device.deleteObject({ objectType: 'contacts', primaryKey: String(mainContactOf(second)) });
  expect(await choose('TargetParty', here), 'from a contact that the device no longer has').toBe(colleague);
});

test('the subject of a call mentions whom the user has chosen, until the user types another one', async () => {
  const [contact, account] = ['ContactPartyUniqueName', 'AccountPartyUniqueName'];
  const logCall = async (subject: string) => {
    const row = await store.dispatch(actions.fetchNewRow('form', { objectName: 'interactions' }));
    const record = { PartyId: 7, ContactName: 'Ann', AccountPartyId: 8, AccountName: 'Harbour Ice' };
    // Builds the values with which the app opens the form for a logged call, so the test uses the
    // same link between subject and names as the app.
    const start = findStartValues('contacts', record, { contactId: 7, contactName: 'Ann', subject });
    Object.assign(row.currentValues, start);
    // Returns a function that changes one field of this call and reads the subject afterwards.
    // Without a value, it clears the field.
    return async (name = '', value: string | null = null) => {
      row.put(name, value);
      await store.dispatch(actions.fieldValueChange('form', { objectName: 'wrapUps' }, name, row));
      return row.get('Subject');
    };
  };
  const withContact = await logCall('Call with Ann');
  expect(await withContact(contact, 'Bob')).toBe('Call with Bob');
  // Without a contact, the subject falls back to the account.
  expect(await withContact(contact)).toBe('Call with Harbour Ice');
  const withAccount = await logCall('Call with Harbour Ice');
  // The reverse case: the subject mentioned the account, which is now cleared, so the contact
  // takes its place.
  expect(await withAccount(account)).toBe('Call with Ann');
  expect(await withAccount('Subject', 'Typed')).toBe('Typed');
  // The subject no longer matches what the scripts wrote, so a new contact must not overwrite it.
  expect(await withAccount(contact, 'Bob')).toBe('Typed');
});
