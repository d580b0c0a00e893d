/*
 * Fills detail pages, forms, lists and search results with sample records and checks what the
 * layout's fields then show or offer. Filling writes into the layout objects themselves, so many
 * tests fill the same field or section several times to see what is kept, replaced or removed.
 * Lists of values are often left out at first and delivered by a separate refresh, as happens when
 * they load later than the record.
 */
import { observable, observableArray, unwrap } from 'kxs/kxobservable';
import { beforeEach, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { ChildSection, CollectionSection } from '../../layout/layoutTemplate.ts';
import { getLovFieldsForSummary } from '../findItems.ts';
import { isValues } from '../record.ts';
import { isTemplateItem, type TemplateItem } from '../templateItem.ts';
import { updateListAfterSync, updateRelatedObjectDataforMM } from './afterSync.ts';
import { populateRowDataIntoDetailTemplates } from './fillDetail.ts';
import { populateRowDataIntoEditTemplates } from './fillForm.ts';
import { populateRowDataIntoListTemplate } from './fillList.ts';
import { populateRowDataIntoSearchTemplate } from './fillSearch.ts';
import { populateLovDataIntoDetailTemplate, populateLovDataIntoEditTemplate } from './refreshLovs.ts';

useOfflineApp();

beforeEach(() => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions: '' });
});
const field = (name: string, properties: Partial<LayoutField> = {}): LayoutField => ({
  name,
  rawDisplayType: 'text',
  showLabel: true,
  hidden: false,
  ...properties,
});
const section = (...items: LayoutField[]): CollectionSection => ({
  kind: 'collection',
  templateType: undefined,
  items,
});
/**
 * The meaning "is A" differs from the code "A", so a test can tell whether a code has been
 * replaced. The parent code only repeats the entry's own code.
 */
const listOf = (...codes: readonly string[]) => ({
  data: codes.map((LookupCode) => ({ LookupCode, Meaning: `is ${LookupCode}`, ParentLookupCode: LookupCode })),
});
const textOf = (shown: LayoutField | undefined) => unwrap(shown?.value);

/**
 * The section starts without cards and without a count. Both appear on `items` and `child.count`
 * when a detail page is filled, so tests read them only afterwards.
 */
const notes = (template: ChildSection['template']): ChildSection => ({
  kind: 'child',
  templateType: undefined,
  child: {
    name: 'Note',
    label: 'Notes',
    labelSingular: 'Note',
    isChild: true,
    isAttachmentType: false,
    props: {},
    hidden: observable(false),
  },
  template,
});

it('shows a record and its child items, and replaces a code with its meaning as soon as its list arrives', async () => {
  const type = field('Type', { isLov: true });
  const child = notes({ primaryItem: field('NoteTxt'), itemKey: { name: 'NoteId' } });
  const sections = [section(type), child];
  // Fills the same sections on each call and returns the count followed by the text of each card,
  // so that one comparison covers both.
  const showAccount = async (...texts: readonly string[]) => {
    const items = texts.map((NoteTxt, NoteId) => ({ NoteId, NoteTxt }));
    const row = await sampleRecord('accounts', { Type: 'A', Note: { items } });
    populateRowDataIntoDetailTemplates(sections, row, {}, 'accounts');
    const cards = child.items?.value.filter(isTemplateItem) ?? [];
    return [child.child.count?.value, ...cards.map(({ primaryItem }) => textOf(primaryItem))];
  };
  expect(await showAccount('One', 'Two')).toEqual([2, 'One', 'Two']);
  // The two notes of the previous call must disappear, and the count must be 0 instead of keeping
  // the old 2.
  expect(await showAccount()).toEqual([0]);
  expect(textOf(type)).toBe('A');
  // The field is still reported as needing its list, because the record was filled without any
  // lists.
  expect(getLovFieldsForSummary(sections)).toEqual([type]);
  // The record isn't passed again, so the refresh depends on the code "A" still being available
  // although the field already shows a text.
  populateLovDataIntoDetailTemplate(sections, type, { Type: listOf('A') }, {});
  expect(textOf(type)).toBe('is A');
});

it("doesn't count the contacts while only the server knows that the new main contact is one of them", async () => {
  // Takes the sample section apart to give its child another name and a target entity. The mapping
  // says that `PERPartyId` of an item corresponds to `PartyId` of a contact.
  const { child, ...section } = notes({ primaryItem: field('PartyName') });
  const fieldMapping = [{ sourceKey: 'PERPartyId', targetKey: 'PartyId' }];
  const contacts = {
    ...section,
    child: { ...child, name: 'People', props: { targetEntity: 'contacts', fieldMapping } },
  };
  const countContacts = async (saved: unknown, ...keys: readonly number[]) => {
    const items = keys.map((PERPartyId) => ({ PERPartyId }));
    const row = await sampleRecord('opportunities', { PrimaryContactId: 7, People: { items } });
    // The snapshot holds the main contact as last saved, while the record itself has 7. If the two
    // differ, the main contact has just been changed.
    row.setSnapshots([{ PrimaryContactId: saved }]);
    populateRowDataIntoDetailTemplates([contacts], row, {}, 'opportunities');
    return contacts.child.count?.value;
  };
  // First, the contact changes from 6 to 7 but 7 isn't among the items, so the count is unknown.
  // Second, 7 is among them, so the count is 1. Third, the saved "7" equals the number 7, so
  // nothing has changed and an empty list really means 0.
  expect([await countContacts(6), await countContacts(6, 7), await countContacts('7')]).toEqual([undefined, 1, 0]);
});

it("shows amounts of child items in the record's currency, unless the items have their own", async () => {
  // Makes a new field for each use, because filling stores the text and the currency on the field,
  // and one result could otherwise hide another.
  const makeAmount = () => field('Amount', { rawDisplayType: 'currency', currencyField: 'CurrencyCode' });
  const child = notes({ primaryItem: makeAmount(), itemKey: { name: 'NoteId' } });
  const items = [
    { NoteId: 1, Amount: 5 },
    { NoteId: 2, Amount: 5, CurrencyCode: 'GBP' },
  ];
  // The first item has no currency and falls back to the account's USD, while the second keeps its
  // own GBP. Cards, detail pages of an item and forms reach the account's row in different ways,
  // so each is checked.
  const row = await sampleRecord('accounts', { CurrencyCode: 'USD', Note: { items } });
  populateRowDataIntoDetailTemplates([child], row, {}, 'accounts');
  const cards = child.items?.value.filter(isTemplateItem) ?? [];
  expect(cards.map(({ primaryItem }) => textOf(primaryItem))).toEqual(['$5', '£5']);
  const pages = items.map((values) => {
    const amount = makeAmount();
    populateRowDataIntoDetailTemplates([section(amount)], row, {}, 'accounts', { childName: 'Note', values });
    return textOf(amount);
  });
  expect(pages).toEqual(['$5', '£5']);
  // These records are plain values without a row of their own. `parent` supplies the row from
  // which `fillFormField` reads the currency that the item lacks.
  const forms = items.map((currentValues) => {
    const amount = makeAmount();
    populateRowDataIntoEditTemplates([section(amount)], { currentValues, parent: row }, {}, 'accounts', 'Note');
    return amount.currency;
  });
  expect(forms, 'forms accept the sign of this currency').toEqual(['USD', 'GBP']);
});

it('fills the remaining sections when one of them fails', async () => {
  const name = field('Name');
  // Reading `isLov` throws, which stands for any error while a section is filled. The broken
  // section comes first, so the name appears only if the error is confined to its section.
  const broken = section(Object.defineProperty(field('Name'), 'isLov', { get: () => expect.fail() }));
  populateRowDataIntoDetailTemplates(
    [broken, section(name)],
    await sampleRecord('accounts', { Name: 'Ada' }),
    {},
    'accounts',
  );
  expect(textOf(name)).toBe('Ada');
});

it('keeps typed values when a form is filled again', async () => {
  const name = field('Name');
  // `mandatory` is a plain boolean here, and the form has to turn it into an observable without
  // losing its value.
  const meetingDate = field('Met', { type: 'datetime', mandatory: true });
  const showContact = async (Name: string) => {
    const row = await sampleRecord('contacts', { Name, Met: '2026-03-10T08:00:00' });
    populateRowDataIntoEditTemplates([section(name, meetingDate)], row, {}, 'contacts');
    return textOf(name);
  };
  expect(await showContact('Ada')).toBe('Ada');
  // The time has no offset, so it counts as local time and comes back unchanged in whatever time
  // zone the test runs.
  expect([textOf(meetingDate), unwrap(meetingDate.mandatory)]).toEqual(['2026-03-10T08:00:00', true]);
  // The field has been filled before but not touched, so the new record's name replaces "Ada".
  expect(await showContact('Bo')).toBe('Bo');
  // Stands in for typing. `touched` exists only once a form has filled the field, so this can't
  // come before the first call. From here on, `fillFormField` returns before it writes the value,
  // and "Cy" never arrives.
  if (name.props?.touched) name.props.touched.value = true;
  expect(await showContact('Cy')).toBe('Bo');
});

it.each([
  [{ CustomerPartyName: 'Rook GmbH' }, 'text'],
  [{ CustomerPartyName: 'Rook GmbH', CustomerId: 7 }, 'selector'],
])('links a name only if there is a record of that name', async (values, displayType) => {
  // The link needs the key `CustomerId`. Without it there is no record to open, so the name is
  // shown as plain text although the layout asks for a selector.
  const props = { fieldMapping: [{ sourceKey: 'CustomerId', targetKey: 'PartyId' }] };
  const account = field('CustomerPartyName', { rawDisplayType: 'selector', props });
  populateRowDataIntoDetailTemplates([section(account)], await sampleRecord('leads', values), {}, 'leads');
  expect(account.displayType?.value).toBe(displayType);
});

// Items of a child collection prefer `Description`, with or without a product key, and an item
// without a description falls back to the group "Cold rooms". Service requests have no child
// collection here and read `ProductItemDescription` instead.
it.each([
  ['opportunities', 'ChildRevenue', 'ProdGroupName', { InventoryItemId: 7, Description: 'Freezer' }, 'Freezer'],
  ['opportunities', 'ChildRevenue', 'ProdGroupName', { Description: 'Freezer' }, 'Freezer'],
  ['opportunities', 'ChildRevenue', 'ProdGroupName', {}, 'Cold rooms'],
  ['leads', 'WqjProdAssoc1', 'ProductGroupName', { InventoryItemId: 7, Description: 'Freezer' }, 'Freezer'],
  ['serviceRequests', undefined, 'ProdGroupName', { ProductItemDescription: 'Freezer' }, 'Freezer'],
])(
  'forms of %s show the product instead of its group if the product is known',
  (objectType, childName, name, product, shown) => {
    const group = field(name, { rawDisplayType: 'selector' });
    const currentValues = { [name]: 'Cold rooms', ...product };
    // The child's name, or the object type if there is none, decides which field counts as the
    // product group: `ProductGroupName` for `WqjProdAssoc1`, but `ProdGroupName` for the other
    // two.
    populateRowDataIntoEditTemplates([section(group)], { currentValues }, {}, objectType, childName);
    expect(textOf(group)).toBe(shown);
  },
);

// Five choices still fit as tags, and a sixth turns the field into a dropdown. In the last row one
// code isn't permitted for service requests, so only one of the two choices remains.
it.each([
  [['A', 'B', 'C', 'D', 'E'], 5, 'selectTag'],
  [['A', 'B', 'C', 'D', 'E', 'F'], 6, 'selectOne'],
  [['A', 'CRV_WQP_CLOSED'], 1, 'selectTag'],
])('offers only the permitted values of %s in a form', async (codes, count, displayType) => {
  const status = field('StatusCd', { isLov: true, rawDisplayType: 'selectTag' });
  const sections = [section(status)];
  // The list is missing in this first fill, so the field gets an empty collection that the refresh
  // below can fill. The object type in the last argument decides which values are permitted, not
  // the type of the sample record.
  populateRowDataIntoEditTemplates(sections, await sampleRecord('contacts', {}), {}, 'serviceRequests');
  expect(status.lovData?.value).toEqual([]);
  populateLovDataIntoEditTemplate(sections, status, { StatusCd: listOf(...codes) }, {}, 'serviceRequests');
  expect([status.lovData?.value.length, status.displayType?.value]).toEqual([count, displayType]);
});

it('offers the current value in a form even if it is no longer permitted', () => {
  const status = field('StatusCd', { isLov: true, rawDisplayType: 'selectOne' });
  // Opens the form on the same field each time, so choices added for an earlier value would show
  // up if they weren't removed.
  const openForm = (StatusCd: string) => {
    const slices = { serviceRequests: { StatusCd: listOf('A', 'CRV_WQP_CLOSED') } };
    populateRowDataIntoEditTemplates([section(status)], { currentValues: { StatusCd } }, slices, 'serviceRequests');
    return status.lovData?.value.map((entry) => isValues(entry) && entry.Meaning);
  };
  // The closed status is in the list but not permitted, so its entry is put in front with its
  // proper meaning. "GONE" has no entry anywhere, so the code serves as its own text. "A" is
  // permitted already, and nothing is added.
  expect(openForm('CRV_WQP_CLOSED')).toEqual(['is CRV_WQP_CLOSED', 'is A']);
  expect(openForm('GONE')).toEqual(['GONE', 'is A']);
  expect(openForm('A')).toEqual(['is A']);
});

it('removes choices that belong to the previous value of another field', () => {
  const reason = field('Reason', { isLov: true, rawDisplayType: 'selectOne', parentLovName: 'Status' });
  const countFor = (Status: string) => {
    // Only the list for the status "WON" exists. For "LOST" the lookup finds nothing, and because
    // the field has a parent, its two old choices are removed. Choices of an independent field
    // would stay until a new list arrives.
    const slices = { opportunities: { Reason_WON: listOf('A', 'B') } };
    populateRowDataIntoEditTemplates([section(reason)], { currentValues: { Status } }, slices, 'opportunities');
    return reason.lovData?.value.length;
  };
  expect([countFor('WON'), countFor('LOST')]).toEqual([2, 0]);
});

it('shows search results of several types, each with its own layout', async () => {
  const items = observableArray<TemplateItem>();
  // Only the layout for accounts names an icon. Contacts have none in theirs, so they get the
  // default icon of their type, "person".
  const layouts = {
    accounts: [{ kind: 'card' as const, templateType: 'a', primaryItem: field('OrganizationName'), iconItem: 'flag' }],
    contacts: [{ kind: 'card' as const, templateType: 'c', primaryItem: field('ContactName') }],
  };
  const account = await sampleRecord('accounts', { OrganizationName: 'Acme' });
  const contact = await sampleRecord('contacts', { ContactName: 'Ada' });
  const showResults = (...rows: readonly (typeof account)[]) => {
    populateRowDataIntoSearchTemplate(rows, layouts, items);
    return items.value.map(({ entity, primaryItem }) => [entity?.icon, textOf(primaryItem)]);
  };
  expect(await showResults(account, contact)).toEqual([
    ['flag', 'Acme'],
    ['person', 'Ada'],
  ]);
  // The first position held an account before. Its card must not keep the account's layout or icon
  // when a contact takes that place.
  expect(await showResults(contact)).toEqual([['person', 'Ada']]);
});

it('updates the rows and cards of a list with the results of queued writes', async () => {
  const items = observableArray<TemplateItem>();
  const template = { primaryItem: field('Name'), itemKey: { name: 'PartyId' } };
  const makeContact = (PartyId: string, Name: string) => sampleRecord('contacts', { PartyId, Name });
  const rows = [await makeContact('local', 'Old'), await makeContact('2', 'Same')];
  populateRowDataIntoListTemplate(rows, template, {}, items, [], [], 'contacts');
  const saved = await makeContact('1', 'New');
  // The results are listed under the keys that the records had before the sync, so "local" finds
  // the first card even though the saved record has the key "1". The key "gone" matches no card
  // and yields -1.
  const cardIndexes = updateListAfterSync(items, { local: { row: saved }, gone: { row: saved } }, 'contacts', rows);
  expect(cardIndexes).toEqual({ local: 0, gone: -1 });
  expect(items.value.map(({ primaryItem }) => textOf(primaryItem))).toEqual(['New', 'Same']);
  // The array of rows is changed in place too, so that row and card at the same position stay in
  // step.
  expect(rows[0]).toBe(saved);
});

it('shows the related records on cards of many-to-many links', async () => {
  const props = { targetEntity: 'products', sourceKey: 'ProductId', targetKey: 'Id' };
  const child = notes({
    primaryItem: field('Name', { props, isM2MRelatedObjectField: true }),
    itemKey: { name: 'LinkId' },
  });
  // The first link refers to product 7 as a number, while the product's own key is the text "7",
  // and they still have to match. The second link names no product, so its card stays empty.
  const parent = await sampleRecord('tasks', { Note: { items: [{ LinkId: 1, ProductId: 7 }, { LinkId: 2 }] } });
  populateRowDataIntoDetailTemplates([child], parent, {}, 'tasks');
  // A separate collection, but with the same card objects as the section. What a later fill of the
  // section does to a card is therefore visible here as well.
  const items = observableArray(child.items?.value.filter(isTemplateItem));
  const product = await sampleRecord('contacts', { Id: '7', Name: 'Chiller' });
  updateRelatedObjectDataforMM([product], {}, items, 'products', parent, 'Note');
  expect(items.value.map(({ primaryItem }) => textOf(primaryItem))).toEqual(['Chiller', undefined]);
  expect(items.value[0]?.ariaLabel?.value).toBe('Chiller');
  // The link is removed, so the card now belongs to the next one, whose product hasn't arrived yet.
  parent.removeChildRow('Note', 0);
  populateRowDataIntoDetailTemplates([child], parent, {}, 'tasks');
  expect(textOf(items.value[0]?.primaryItem)).toBeUndefined();
});
