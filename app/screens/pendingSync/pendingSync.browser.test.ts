/*
 * Checks how queued offline writes are turned into cards, actions and questions for the user. Some
 * tests pass one raw write to describeWaitingChange or findCodesInConflict and compare the
 * returned values. Others dispatch a whole queue to the store and read the cards from a connected
 * PendingSyncViewModel, then select actions as a user would. Expected texts are the final English
 * ones, so a changed translation fails here as well as changed logic. The store, the list of page
 * messages and the prototype of the processor are reached through shared objects, so tests that
 * touch them must leave them as they were.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import type { QueuedWrite } from './changeDetails.ts';
import { findCodesInConflict } from './queuedConflict.ts';
import PendingSyncViewModel from './viewModel.ts';
import { describeWaitingChange } from './waitingChange.ts';

useOfflineApp();
// The first test replaces a method on a shared prototype. Without this, later tests would call the
// replacement, too.
afterEach(() => vi.restoreAllMocks());

/**
 * The shortest write that can be described. Tests spread it first and their own properties after
 * it, so that theirs win. The const assertion keeps the literal types of values such as 'u', which
 * would otherwise widen to string.
 */
const accountUpdate = {
  seqNo: 1,
  type: 'u',
  objectType: 'accounts',
  primaryKey: 1,
  transactionStatus: 'pending',
} as const;

test('offers to edit, retry or discard a refused change, and retries all safe changes at once', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  // The sequence number doubles as the primary key, so writes belong to different records unless a
  // case overrides the key. Only the two writes with 'local_5_key' share one.
  const createWrite = (seqNo: number, transactionStatus: 'pending' | 'failed' | 'conflict'): QueuedWrite => ({
    seqNo,
    transactionStatus,
    type: 'u',
    objectType: 'accounts',
    primaryKey: seqNo,
    row,
  });
  // The server may already have this record, so retrying it together with others could create a duplicate.
  const unansweredCreation = { ...createWrite(10, 'failed'), type: 'c', tryCount: 1 };
  // Cards and retries are expected in the order of this array, not by sequence number: 18 comes
  // before 17 and 13. Any insertion therefore shifts the expected lists and the index that is used
  // for the labels below.
  const data = [
    createWrite(4, 'pending'),
    createWrite(7, 'failed'),
    createWrite(8, 'conflict'),
    createWrite(9, 'pending'),
    unansweredCreation,
    { ...createWrite(11, 'failed'), type: 'd' },
    // Another user has changed the record since.
    { ...createWrite(12, 'failed'), type: 'd', refusedStatus: 412 },
    // Another user has closed a record to which the new one refers.
    { ...createWrite(18, 'failed'), type: 'c', refusedStatus: 412 },
    // Another user has deleted the record.
    { ...createWrite(17, 'failed'), refusedStatus: 410 },
    { ...createWrite(13, 'pending'), modifiedPayload: { City: { change: 'updated', value: 'Cork', isUndo: true } } },
    // The server may already have these notes.
    { ...createWrite(14, 'failed'), delivery: 'possibly received' },
    // A discarded new record that the server may have. Only its deletion is shown.
    { ...createWrite(15, 'pending'), type: 'c', primaryKey: 'local_5_key' },
    { ...createWrite(16, 'pending'), type: 'd', primaryKey: 'local_5_key', modifiedPayload: { isUndo: true } },
  ];
  const screen = new PendingSyncViewModel();
  screen.connected();
  // The queue hasn't been read yet.
  expect(screen.isEmpty.value).toBe(false);
  // An empty result differs from no result: isEmpty was false before the first read and may turn
  // true only now. The view model doesn't have to react at once, hence the waiting after each
  // dispatch.
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [] });
  await vi.waitUntil(() => screen.isEmpty.value);
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  await vi.waitUntil(() => !screen.isEmpty.value);
  const actionNames = screen.ptqData.value.map(({ contextualActions }) => contextualActions.map(({ name }) => name));
  // Thirteen writes give twelve cards, because the discarded creation 15 is hidden and only its
  // deletion 16 remains, as the last entry. The pending writes 4 and 9 can only be discarded,
  // while the pending undo 13 and the deletion 16 offer nothing, since there is nothing left to
  // take back.
  expect(actionNames).toEqual([
    ['cancelSync'],
    ['edit', 'retrySync', 'cancelSync'],
    ['retrySync', 'cancelSync'],
    ['cancelSync'],
    ['edit', 'retrySync', 'cancelSync'],
    // A record that is being deleted has no form.
    ['retrySync', 'cancelSync'],
    ['retrySync', 'cancelSync'],
    ['edit', 'retrySync', 'cancelSync'],
    ['cancelSync'],
    // The change has already been discarded.
    [],
    ['edit', 'retrySync', 'cancelSync'],
    [],
  ]);
  // Index 6 is write 12, the deletion refused with status 412. It has the same action names as the
  // plain failed deletion 11, so only the labels show that the user would overrule somebody else's
  // change.
  expect(screen.ptqData.value[6]?.contextualActions.map(({ label }) => label)).toEqual([
    'Delete anyway',
    'Don’t delete',
  ]);

  const processor = services.PendingTransactionProcessor.prototype;
  // The mock keeps the test from sending anything, and its result of true leads to the message
  // that is expected below.
  const retry = vi.spyOn(processor, 'retryPTQEntry').mockResolvedValue(true);
  // The page's first action is the one that retries everything. If there were none, null would be
  // selected and the expected calls below would be missing.
  const [tryAll = null] = screen.pageContextualActions;
  screen.pageContextualActionSelection(tryAll);
  // Left out are 8, which is in conflict, 10 and 14, which the server may already have, 12 and 18,
  // which were refused with status 412, and the hidden creation 15. Write 17 is retried although
  // its own card only offers to discard it, and the undoing writes 13 and 16 are retried although
  // their cards have no actions.
  expect(retry.mock.calls).toEqual([[4], [7], [9], [11], [17], [13], [16]]);
  const messages = PageMessages.getInstance().shown;
  await vi.waitUntil(() => messages.peek().length > 0, { timeout: 5000 });
  // The array must match in length, so seven retries may produce only one message.
  expect(messages.peek()).toMatchObject([{ message: 'Your changes will sync as soon as the server responds.' }]);
  // These are writes 4, 7 and 8. Only the failed one gets a default explanation. The one in
  // conflict brings no exception of its own, so its text stays empty.
  expect(screen.ptqData.value.slice(0, 3).map(({ exception }) => exception)).toEqual([
    '',
    'The server didn’t accept this change.',
    '',
  ]);
  screen.disconnected();
});

test('describes updates by the changed fields, and phone calls by their subjects and customers', async () => {
  // The key is a number here but the string '7' in the change below, so items have to be found
  // regardless of the key's type. The change itself only sets Url, so the expected name can only
  // come from this title.
  const attachment = { AttachedDocumentId: 7, Title: 'Price list' };
  const account = await sampleRecord('accounts', {
    OrganizationName: 'Adare Creamery',
    Attachment: { items: [attachment] },
  });
  const call = await sampleRecord('interactions', { Subject: 'Call', AccountPartyUniqueName: 'Adare Creamery' });
  // The visit has no subject, so its customer and start are expected instead. The start is 13:00
  // UTC and the expected text says 1:00 PM, so this case relies on times being shown without an
  // offset from UTC.
  const visit = await sampleRecord('appointments', {
    AccountName: 'Adare Creamery',
    ActivityStartDate: '2027-01-21T13:00:00+00:00',
  });
  // Both names could describe the product. The expected text is the description, not the product
  // group.
  const product = { RevnId: 5, ProdGroupName: 'Cold rooms', Description: 'Freezer room' };
  const deal = await sampleRecord('opportunities', { OptyId: 8, ChildRevenue: { items: [product] } });
  const set = (value: unknown) => ({ change: 'updated', value });
  const items = (...children: object[]) => ({ type: 'child', children });
  // Each case pairs the differing properties of a write with its expected details. Fields with the
  // same label are named once, so OwnerPartyId and OwnerName give one "Owner". At most three names
  // appear before the rest is counted. Notes are Base64 with HTML inside and are shown as plain
  // text. A deleted note is no longer in the changes, so its text comes from base. Creations and
  // merges of accounts have no details, hence the empty strings.
  const cases: readonly (readonly [Partial<QueuedWrite>, string])[] = [
    [{ modifiedPayload: { OwnerPartyId: set(1), OwnerName: set('Maeve'), NextStep: set('Call') } }, 'Owner, Next step'],
    [
      { modifiedPayload: { URL: set(''), Type: set(''), NextStep: set(''), IndustryCode: set(''), City: set('') } },
      'Website, Type, Next step and 1 more',
    ],
    [
      {
        modifiedPayload: {
          Attachment: items({ type: 'created', primaryKey: '((1))', changes: { FileName: set('a.jpg') } }),
          Note: items({
            type: 'created',
            primaryKey: '((2))',
            changes: { NoteTxt: set(btoa('<p>Ask <b>her</b></p>')) },
          }),
        },
      },
      'Attachment: a.jpg, Note: Ask her',
    ],
    [
      { modifiedPayload: { Attachment: items({ type: 'updated', primaryKey: '7', changes: { Url: set(null) } }) } },
      'Attachment: Price list',
    ],
    [
      {
        modifiedPayload: { Note: items({ type: 'deleted', primaryKey: 3 }) },
        base: [{ Note: { items: [{ NoteId: 3, NoteTxt: btoa('Gate') }] } }],
      },
      'Note: Gate deleted',
    ],
    [
      {
        objectType: 'opportunities',
        row: deal,
        modifiedPayload: { ChildRevenue: items({ type: 'updated', primaryKey: 5, changes: { Quantity: set(3) } }) },
      },
      'Product: Freezer room',
    ],
    [{ type: 'f', modifiedPayload: { favoriteValue: 'y' } }, 'Added to favorites'],
    [{ type: 'c', modifiedPayload: { OrganizationName: set('Adare Creamery') } }, ''],
    [{ type: 'm', modifiedPayload: { method: 'merge', parameters: { with: 1 } } }, ''],
    [{ type: 'm', modifiedPayload: { method: 'convertLeadToOpty' } }, 'Convert to opportunity'],
    [{ type: 'c', objectType: 'interactions', row: call }, 'Call · Adare Creamery'],
    [{ type: 'd', objectType: 'appointments', row: visit }, 'Adare Creamery · Jan 21, 1:00 PM'],
  ];
  // The write is spread last, so a case can replace the account with a record of another type.
  const details = cases.map(([write]) => describeWaitingChange({ ...accountUpdate, row: account, ...write }).details);
  expect(details).toEqual(cases.map(([, expected]) => expected));
});

test('shows the texts of a refused change, since they may exist nowhere else', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  const text = 'Three quotes by Friday, one of them for the old compressor hall behind the dairy';
  // A new item has no key in this case. Its text must still be found inside the child changes,
  // decoded from Base64.
  const note = { type: 'created', changes: { NoteTxt: { change: 'created', value: btoa(text) } } };
  const description = { change: 'updated', value: 'Ask Una first' };
  // A text with a placeholder is not expected among the free texts below, although it was changed
  // like the next step.
  const ofScript = { change: 'updated', value: 'Call with {ContactName}' };
  const modifiedPayload = {
    NextStep: description,
    SubjectTemplate: ofScript,
    Note: { type: 'child', children: [note] },
  };
  const write = { ...accountUpdate, row, modifiedPayload };
  // The expected note is complete. Unlike details, which shorten a list of changes, these texts
  // must not lose anything.
  expect(describeWaitingChange({ ...write, transactionStatus: 'failed' }).freeTexts).toEqual(['Ask Una first', text]);
  // The same write while pending shows no texts. The status alone makes the difference.
  expect(describeWaitingChange(write).freeTexts).toEqual([]);
  // The card's title contains the name of a new record.
  const created = { type: 'c', modifiedPayload: { OrganizationName: { change: 'created', value: 'Adare Creamery' } } };
  // The spread is shallow, so the payload of the creation replaces the whole earlier one,
  // including its note. Only the name is left, and it must not be repeated.
  expect(describeWaitingChange({ ...write, ...created, transactionStatus: 'failed' }).freeTexts).toEqual([]);
});

// One real edit is enough to make it an ordinary update, whether it is a field of the record or an
// item within it. The flag therefore has to be checked on each field, on deleted items and on the
// fields of updated items.
test('says that an update only undoes a discarded change', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  const undo = { change: 'updated', value: '1', isUndo: true };
  const edit = { change: 'updated', value: '2' };
  const items = (...children: object[]) => ({ type: 'child', children });
  const createdNote = { type: 'deleted', primaryKey: 3, isUndo: true };
  const editedNote = { type: 'updated', primaryKey: 4, changes: { NoteTxt: undo } };
  const describe = (modifiedPayload: object) => describeWaitingChange({ ...accountUpdate, row, modifiedPayload }).type;
  expect(describe({ City: undo, Note: items(createdNote, editedNote) })).toBe('Undoing your change');
  expect(describe({ City: undo, NextStep: edit })).toBe('Account updated');
  // The deleted note has no isUndo flag, so the user deleted it themselves. Compared with the
  // first case, only this flag is missing.
  expect(describe({ City: undo, Note: items({ type: 'deleted', primaryKey: 3 }) })).toBe('Account updated');
});

test('shows a name, but no "edit" action, for records whose type the company has removed', () => {
  // There is no row in these writes. The name has to come from valuesWithoutType and the labels of
  // fields from editableFields.
  const describe = (write: Partial<QueuedWrite>) => {
    const { primaryValue, type, details, contextualActions } = describeWaitingChange({
      seqNo: 1,
      type: 'u',
      objectType: 'assets',
      primaryKey: 17,
      transactionStatus: 'failed',
      modifiedPayload: { NextServiceDate: { change: 'updated', value: '2027-01-04' } },
      editableFields: { NextServiceDate: 'Next service' },
      ...write,
    });
    return [primaryValue, type, details, contextualActions.map(({ name }) => name)];
  };
  const values = { AssetNumber: 'A-17', Description: 'Blast chiller', CustomerName: 'Adare Creamery' };
  const rest = ['Updated', 'Next service', ['retrySync', 'cancelSync']];
  // The description wins over the number and the customer's name. With a number alone, the title
  // falls back to the object type and key, "assets 17".
  expect(describe({ valuesWithoutType: values })).toEqual(['Blast chiller', ...rest]);
  expect(describe({ valuesWithoutType: { AssetNumber: 'A-17' } })).toEqual(['assets 17', ...rest]);
});

test('shows both values of a conflicting field, but no keys or unknown codes', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  const set = (value: unknown) => ({ change: 'updated', value });
  // Keys are numbers in the user's changes and strings in the conflict, so 7 has to match '7'. Two
  // conflict entries share the _id '10', and their fields have to be merged into one address.
  const { conflictingFields } = describeWaitingChange({
    seqNo: 1,
    type: 'u',
    objectType: 'accounts',
    primaryKey: 1,
    transactionStatus: 'conflict',
    row,
    modifiedPayload: {
      NextStep: set('Call'),
      EmployeesTotal: set(1250),
      City: set('Cork'),
      Type: set('CUSTOMER'),
      OwnerPartyId: set(1),
      Note: {
        type: 'child',
        children: [
          { type: 'updated', primaryKey: 7, changes: { NoteTxt: set(btoa('Gate 2')) } },
          { type: 'deleted', primaryKey: 8 },
        ],
      },
      Address: {
        type: 'child',
        children: [
          {
            type: 'updated',
            primaryKey: 9,
            changes: { City: set('Cork'), FormattedAddress: set('Cork'), FormattedMultilineAddress: set('Cork<BR>IE') },
          },
          // The server gets all parts of an address.
          {
            type: 'updated',
            primaryKey: 10,
            changes: { Address1: set('Unit 15'), Address2: set(null), City: set('Cork'), PostalCode: set('T45 T926') },
          },
        ],
      },
    },
    base: [{ Address: { items: [{ AddressId: 10, Address1: 'Unit 14', City: 'Cork', PostalCode: 'T45 T926' }] } }],
    conflictPayload: {
      values: {
        NextStep: 'Visit',
        EmployeesTotal: 900,
        City: 'Cobh',
        Type: 'PROSPECT',
        OwnerPartyId: 2,
        Note: [
          { _id: '7', NoteTxt: btoa('<p>Gate 7</p>') },
          { _id: '8', NoteTxt: btoa('<p>Gate 8</p>') },
        ],
        Address: [
          { _id: '9', City: 'Cobh', FormattedAddress: 'Cobh', FormattedMultilineAddress: 'Cobh<BR>IE' },
          { _id: '10', Address1: 'Unit 14' },
          { _id: '10', PostalCode: 'T45 XY12' },
        ],
      },
    },
  });
  // Type is missing because no list of values explains its codes, and OwnerPartyId because it is a
  // key. The three changed fields of address 9 give a single row. For address 10, the other user's
  // version starts from base: Address1 stays Unit 14, City stays Cork, and only the postal code
  // becomes T45 XY12. The empty Address2 leaves no gap in the user's own version.
  expect(conflictingFields).toEqual([
    { label: 'Next step', ownValue: 'Call', otherValue: 'Visit' },
    { label: 'Employees', ownValue: '1,250', otherValue: '900' },
    { label: 'Note', ownValue: 'Gate 2', otherValue: 'Gate 7' },
    { label: 'Note', ownValue: 'Deleted', otherValue: 'Gate 8' },
    { label: 'Address', ownValue: 'Cork', otherValue: 'Cobh' },
    // The parts of an address are replaced together, so each user's address is shown completely.
    { label: 'Address', ownValue: 'Unit 15, Cork, T45 T926', otherValue: 'Unit 14, Cork, T45 XY12' },
  ]);
});

test('finds the lists of values that explain codes in conflict, also those of addresses', async () => {
  const codes = findCodesInConflict({
    ...{ seqNo: 1, type: 'u', objectType: 'accounts', primaryKey: 1, transactionStatus: 'conflict' },
    row: await sampleRecord('accounts', {}),
    conflictPayload: { values: { Type: 'PROSPECT', NextStep: 'Visit', Address: [{ _id: '9', City: 'Cobh' }] } },
  });
  // NextStep is free text and needs no list. The address conflict is only about City, yet both
  // coded fields of addresses are returned, since an address is shown as a whole.
  expect(codes).toEqual(['Type', 'Address.Country', 'Address.AddressType']);
});

test('shows both reasons if two users have closed a deal in the same way', async () => {
  const reasons = [
    { LookupCode: 'TRUST', Meaning: 'Long-standing relationship' },
    { LookupCode: 'PRICE_WON', Meaning: 'Price' },
  ];
  // The parent value equals the StatusCode of the row below, because the reasons depend on how the
  // deal ended. The list must be in the store before the change is described, as the description
  // is returned at once.
  const list = { resource: 'opportunities', path: 'ReasonWonLostCode', parentValue: 'WON', data: reasons };
  state.store.dispatch({ type: 'FETCH_LOV_SUCCESS', ...list });
  const { conflictingFields } = describeWaitingChange({
    ...{ seqNo: 1, type: 'u', objectType: 'opportunities', primaryKey: 1, transactionStatus: 'conflict' },
    row: await sampleRecord('opportunities', { StatusCode: 'WON' }),
    modifiedPayload: { ReasonWonLostCode: { change: 'updated', value: 'TRUST' } },
    conflictPayload: { values: { ReasonWonLostCode: 'PRICE_WON' } },
  });
  expect(conflictingFields).toEqual([{ label: 'Reason', ownValue: 'Long-standing relationship', otherValue: 'Price' }]);
});

test('names the products whose values are in conflict, and says which ones another user has deleted', async () => {
  const products = ['Door sensor set', 'Remote alarm'].map((Description, index) => ({
    RevnId: index + 1,
    Description,
  }));
  const edits = products.map(({ RevnId }) => ({
    ...{ type: 'updated', primaryKey: RevnId },
    changes: { Quantity: { change: 'updated', value: 20 } },
  }));
  // Both products have the same field in conflict, so the label alone would be ambiguous and the
  // product's name is added. The second one has a quantity of null and is listed in deletedItems,
  // which makes it "Deleted" instead of an empty value.
  const { conflictingFields, contextualActions } = describeWaitingChange({
    ...{ seqNo: 1, type: 'u', objectType: 'opportunities', primaryKey: 1, transactionStatus: 'conflict' },
    row: await sampleRecord('opportunities', { ChildRevenue: { items: products } }),
    modifiedPayload: { ChildRevenue: { type: 'child', children: edits } },
    conflictPayload: {
      values: {
        ChildRevenue: [
          { _id: '1', Quantity: 15 },
          { _id: '2', Quantity: null },
        ],
      },
      deletedItems: ['2'],
    },
  });
  expect(conflictingFields).toEqual([
    { label: 'Quantity (Door sensor set)', ownValue: '20', otherValue: '15' },
    { label: 'Quantity (Remote alarm)', ownValue: '20', otherValue: 'Deleted' },
  ]);
  // The user's own list has 57 characters and stays complete. The other one would have 62 and is
  // cut after 60, followed by an ellipsis.
  expect(contextualActions.map(({ label }) => label)).toEqual([
    'Keep my changes: Quantity (Door sensor set) 20, Quantity (Remote alarm) 20',
    'Keep the other user’s changes: Quantity (Door sensor set) 15, Quantity (Remote alarm) Delet…',
  ]);
});

// The conflict only contains keys, so the name is taken from the item with the same key in the
// row. There is no ownValue, as the user entered nothing that could be compared. Questions about
// conflicts only write "instead of" for fields that have both values.
test('names the people whom another user has added to a record that the user is deleting', async () => {
  const items = [{ ActivityAssigneeId: 2, AssigneeName: 'Marek Nowak' }];
  const { conflictingFields } = describeWaitingChange({
    ...{ seqNo: 1, type: 'd', objectType: 'appointments', primaryKey: 1 },
    ...{ transactionStatus: 'failed', refusedStatus: 412 },
    row: await sampleRecord('appointments', { ActivityAssignee: { items } }),
    conflictPayload: { values: { ActivityAssignee: [{ _id: 2, AssigneeId: 3 }] } },
  });
  expect(conflictingFields).toEqual([{ label: 'Colleague', otherValue: 'Marek Nowak' }]);
});

test('shows on which newer values a change relies, and offers to make it anyway', async () => {
  const set = (value: unknown) => ({ change: 'updated', value });
  // Returns the conflicting fields first and the labels of the actions second, so that cases can
  // check either one by its index. dependentNames lists the user's own fields that rely on what
  // the other user has changed.
  const describe = async (
    objectType: string,
    write: Partial<QueuedWrite>,
    values: object,
    dependentNames: string[],
  ) => {
    const { conflictingFields, contextualActions } = describeWaitingChange({
      ...{ seqNo: 1, type: 'u', objectType, primaryKey: 1, transactionStatus: 'conflict' },
      row: await sampleRecord(objectType, {}),
      ...write,
      conflictPayload: { values, dependentNames },
    });
    return [conflictingFields, contextualActions.map(({ label }) => label)];
  };
  // No field was changed by both users. Description has only the other user's value and Subject
  // only the user's own, so the labels ask about saving rather than about whose changes to keep.
  const task = { modifiedPayload: { Subject: set('Order white panels') } };
  expect(await describe('tasks', task, { ActivityDescription: 'By Friday' }, ['Subject'])).toEqual([
    [
      { label: 'Description', otherValue: 'By Friday' },
      { label: 'Subject', ownValue: 'Order white panels' },
    ],
    ['Save anyway', 'Don’t save'],
  ]);
  const call = { type: 'm', modifiedPayload: { method: 'convertLeadToOpty', parameters: [] } };
  // Only the digits are compared, because the row has no currency that would determine the rest of
  // the text.
  expect(await describe('leads', call, { BudgetAmount: 210_000 }, [])).toEqual([
    [{ label: 'Budget', otherValue: expect.stringContaining('210') }],
    ['Convert to opportunity anyway', 'Discard this change'],
  ]);
  // The lead has already been converted, so converting it anyway is no longer offered. The same
  // holds below for retiring it.
  expect((await describe('leads', call, { StatusCode: 'CONVERTED' }, []))[1]).toEqual(['Discard this change']);
  const retired = { modifiedPayload: { StatusCode: set('RETIRED') } };
  expect((await describe('leads', retired, { StatusCode: 'CONVERTED' }, []))[1]).toEqual([
    'Keep the other user’s changes',
  ]);
  const currencies = [
    { LookupCode: 'EUR', Meaning: 'Euro' },
    { LookupCode: 'GBP', Meaning: 'British pound' },
  ];
  const list = { resource: 'opportunities', path: 'CurrencyCode', data: currencies };
  state.store.dispatch({ type: 'FETCH_LOV_SUCCESS', ...list });
  // The other user changed only the currency, so their revenue is still the 42,000 of base, but
  // now in pounds. The user's payload contains the euro as well, so their 45,000 stays in euros.
  const base = [{ CurrencyCode: 'EUR', Revenue: 42_000 }];
  const revenue = { base, modifiedPayload: { CurrencyCode: set('EUR'), Revenue: set(45_000) } };
  expect((await describe('opportunities', revenue, { CurrencyCode: 'GBP' }, ['Revenue']))[0]).toEqual([
    { label: 'Currency', ownValue: 'Euro', otherValue: 'British pound' },
    { label: 'Revenue', ownValue: '€45,000', otherValue: '£42,000' },
  ]);
  const prices = { UnitPrice: set(45_000), RevnAmount: set(90_000) };
  const children = [{ type: 'updated', primaryKey: 7, changes: prices }];
  // Here the user didn't send a currency, so their prices would be saved in the other user's.
  // That's why 45,000 is expected in pounds although base has euros. The revenue has no value on
  // the other side, neither in the conflict nor in base.
  const product = { base: [{ CurrencyCode: 'EUR' }], modifiedPayload: { ChildRevenue: { type: 'child', children } } };
  const theirs = { CurrencyCode: 'GBP', ChildRevenue: [{ _id: 7, UnitPrice: 38_000 }] };
  expect((await describe('opportunities', product, theirs, ['ChildRevenue']))[0]).toEqual([
    { label: 'Currency', otherValue: 'British pound' },
    { label: 'Price', ownValue: '£45,000', otherValue: '£38,000' },
    { label: 'Revenue', ownValue: '£90,000' },
  ]);
});

test('asks before discarding a change, and says what will happen to the record', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  const set = (value: unknown) => ({ change: 'updated', value });
  const titles: string[] = [];
  const questions: string[] = [];
  // Keeps the callback of the latest question, so that the test can answer it after the queue has
  // changed.
  let answerLast = (_answer: { id: string }) => {};
  const showConfirm = ({
    title,
    message,
    callback,
  }: {
    title: string;
    message: string;
    callback: typeof answerLast;
  }) => {
    titles.push(title);
    questions.push(message);
    answerLast = callback;
  };
  const box = Object.assign(document.createElement('kx-vkm-alert-box'), { className: 'kx-complete' });
  // Defines the method on this element itself, where it takes precedence over an inherited one,
  // even if that is read-only.
  Object.defineProperty(box, 'showConfirm', { value: showConfirm });
  document.body.append(box);
  const base = { objectType: 'accounts', primaryKey: 1, transactionStatus: 'pending', row } as const;
  // Each write stands for one branch of the questions, and the expected questions follow this
  // order. Write 21 refers to the new record of 20 through AccountId, so discarding 20 also names
  // 21. Write 10 is listed as a dependent of 1 and is discarded with it. A tryCount or delivery
  // means that the server may have the change, which makes the wording more careful.
  const data: readonly QueuedWrite[] = [
    { ...base, seqNo: 20, type: 'c', primaryKey: 'local_5_key' },
    { ...base, seqNo: 21, type: 'u', modifiedPayload: { AccountId: { change: 'updated', value: 'local_5_key' } } },
    { ...base, seqNo: 1, type: 'c', dependentSeqNos: [10] },
    { ...base, seqNo: 2, type: 'c', tryCount: 1 },
    { ...base, seqNo: 9, type: 'c', tryCount: 5, transactionStatus: 'failed' },
    { ...base, seqNo: 3, type: 'u', tryCount: 1 },
    {
      ...base,
      seqNo: 10,
      type: 'u',
      tryCount: 1,
      modifiedPayload: { Note: { type: 'child', children: [{ type: 'deleted', primaryKey: 7 }] } },
    },
    { ...base, seqNo: 8, type: 'u', transactionStatus: 'failed' },
    { ...base, seqNo: 4, type: 'd', primaryKey: 2, delivery: 'possibly received' },
    { ...base, seqNo: 5, type: 'u', tryCount: 1, row: null, valuesWithoutType: {} },
    {
      ...base,
      seqNo: 6,
      type: 'u',
      transactionStatus: 'conflict',
      exception: 'Another user has changed Next step.',
      conflictPayload: { values: { NextStep: 'Visit' }, dependentNames: ['URL'] },
      // Forms add values that the server doesn't have.
      modifiedPayload: { NextStep: set('Call'), URL: set('own.test'), isDetailShown: set(true) },
    },
    { ...base, seqNo: 7, type: 'u', transactionStatus: 'conflict', conflictPayload: { isDeletion: true } },
    { ...base, seqNo: 12, type: 'u', transactionStatus: 'conflict', conflictPayload: { deletedItems: ['7'] } },
    {
      ...base,
      seqNo: 11,
      type: 'u',
      transactionStatus: 'conflict',
      conflictPayload: { isDeletion: true, values: { PrimaryAddress: [{}] } },
      modifiedPayload: {
        PrimaryAddress: { type: 'child', children: [] },
        URL: { change: 'updated', value: 'own.test' },
      },
    },
  ];
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  const screen = new PendingSyncViewModel();
  screen.connected();
  // The last action discards a change, or keeps the other user's version. Questions are compared
  // right after the loop, so each selection has to ask without a delay.
  for (const { seqNo, contextualActions } of screen.ptqData.value) {
    // "Keep my changes" also discards some if another user has deleted an item.
    const action = contextualActions.at(seqNo === 12 ? 0 : -1);
    if (action) screen.cardContextualActionSelection(action);
  }
  expect(questions).toEqual([
    'Adare Creamery is only on this device and will be deleted. This will be saved without it: Adare Creamery',
    'This change to Adare Creamery will be undone.',
    'Adare Creamery is only on this device and will be deleted. This will be discarded, too: Adare Creamery · Note deleted',
    'Adare Creamery will be deleted from this device, and from the server unless another user has changed it.',
    'Adare Creamery and your later changes to it will be removed from this device. If it’s already on the server, it stays there.',
    'This change to Adare Creamery will be undone. Anything another user has changed since then stays as it is.',
    'Adare Creamery · Note deleted\n\nThis change to Adare Creamery will be undone. Anything another user has changed since then stays as it is. Anything the server has already deleted can’t be restored.',
    'The values you entered will be lost. Nothing changes on the server.',
    'Adare Creamery will be restored on this device, unless the server has already deleted it.',
    'This change will be removed from this device. If the server already has it, it stays there.',
    'Another user has changed Next step.\n\nThe other user’s values will replace yours. Your changes to Website will be discarded.\n\nNext step: Visit instead of Call',
    'Your changes to it will be discarded.',
    '\n\nYour changes to it will be discarded. Your other changes will still sync.',
    'Your changes to it will be discarded. Your other changes will still sync.',
  ]);
  // These belong to writes 6, 7, 12 and 11. A plain conflict asks whose version to keep, and a
  // change that has become pointless is simply discarded. If only items were deleted and other
  // values remain, the question is about syncing the rest.
  expect(titles.slice(-4)).toEqual([
    'Keep the other user’s changes?',
    'Discard this change?',
    'Sync your other changes?',
    'Sync your other changes?',
  ]);
  expect(screen.ptqData.value.at(-1)?.contextualActions).toMatchObject([{ name: 'cancelSync' }]);
  // Empties the queue while the last question is still open, as if the change had been synced
  // before the user answered. Discarding it then must report this instead of failing silently.
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [] });
  answerLast({ id: 'discard' });
  expect(PageMessages.getInstance().shown.value).toMatchObject([{ message: 'Already synced' }]);
  screen.disconnected();
  box.remove();
});

test("shows a type's icon from the application definition", async () => {
  const row = await sampleRecord('interactions', {});
  const { icon } = describeWaitingChange({
    seqNo: 1,
    type: 'u',
    objectType: 'interactions',
    primaryKey: 1,
    transactionStatus: 'pending',
    row,
  });
  // The icon isn't known yet when the description is returned, so the expectation is repeated
  // until it holds.
  await vi.waitFor(() => expect(icon.peek()).toBe('phone'));
});
