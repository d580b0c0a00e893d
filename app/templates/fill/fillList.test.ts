/*
 * Checks the texts, icons and states of list cards that are filled from sample records without a
 * server. Most cases go through `fillOne`, which hands one record and one slot to `fill` and turns
 * the observables of the resulting card into plain values. Tests that need the row itself, cached
 * search values or several slots call `populateRowDataIntoListTemplate` directly. The user's name
 * and currency are set before each test, and the locale is global, so a test that changes it has
 * to set it back.
 */
import { Config } from 'kxs/kxconfig';
import { observableArray, unwrap } from 'kxs/kxobservable';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { Values } from '../record.ts';
import type { TemplateItem } from '../templateItem.ts';
import type { LovSlices } from '../values/listsOfValues.ts';
import { populateRowDataIntoListTemplate } from './fillList.ts';
import { populateLovDataIntoListTemplate } from './refreshLovs.ts';

useOfflineApp();

// The owner cases below depend on this name: a task of Ann names its owner, while one of Kim stays
// blank because Kim is the user.
beforeEach(() => {
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    PartyName: 'Kim',
    ProfileOptions: 'QHT_COMMON_CORPORATE_CURRENCY:EUR',
  });
});
afterEach(() => vi.useRealTimers());
/**
 * `setLocale` reports through a callback when the locale is ready. The promise lets a test wait
 * for that, so that no card is filled with the formats of the previous locale.
 */
const useLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

/**
 * The given properties are spread last, so they win over the defaults, `showLabel` and `hidden`
 * included.
 */
const field = (name: string, rawDisplayType = 'text', properties: Partial<LayoutField> = {}): LayoutField => ({
  name,
  rawDisplayType,
  showLabel: false,
  hidden: false,
  ...properties,
});

interface Fill {
  readonly records: readonly Values[];
  /** Field that the card's first slot shows. */
  readonly slot?: LayoutField;
  readonly objectType?: string;
  readonly slices?: LovSlices;
  readonly actions?: readonly ContextualAction[];
  /**
   * Cards of an earlier call. Passing them in again shows what a second fill reuses, adds or
   * removes; without them, the list starts empty.
   */
  readonly items?: ReturnType<typeof observableArray<TemplateItem>>;
}

/**
 * Creates the records at the same time, but `Promise.all` keeps their order, so the first card
 * belongs to `records[0]`. The returned collection is the one passed as `items`, if any, changed
 * in place.
 */
async function fill({ records, slot, objectType = 'contacts', slices, actions, items }: Fill) {
  const cards = items ?? observableArray<TemplateItem>();
  const rows = await Promise.all(records.map((values) => sampleRecord(objectType, values)));
  const template = { primaryItem: slot ?? field('Name'), itemKey: { name: 'Id' } };
  populateRowDataIntoListTemplate(rows, template, slices, cards, actions, [], objectType);
  return cards;
}

/**
 * `records` and `slot` come after the other options, so those can't replace them. A property that
 * the card lacks comes back as undefined, which is why callers compare only the properties they
 * name.
 */
async function fillOne(slot: LayoutField, values: Values, otherOptions: Partial<Fill> = {}) {
  const [card] = (await fill({ ...otherOptions, records: [values], slot })).value;
  const { value, displayType, icon, dncFlag, ariaRole } = card?.primaryItem ?? {};
  return {
    value: unwrap(value),
    displayType: unwrap(displayType),
    icon: unwrap(icon),
    dncFlag: unwrap(dncFlag),
    role: unwrap(ariaRole),
  };
}

/**
 * Number and time formats put no-break spaces (U+00A0) or narrow ones (U+202F) before a currency
 * sign, a percent sign or "AM". They look like ordinary spaces but would fail a comparison with
 * typed text. Other invisible characters stay, so the Arabic row has to spell out its direction
 * marks.
 */
const withPlainSpaces = (text: unknown) => String(text).replaceAll(/[\u00a0\u202f]/g, ' ');

// Digits, separators and the position of the sign follow the locale, but month names stay English:
// German expects "1.284.500 €" next to "27 Mar 2024". For "ar-EG", amounts and percentages use
// Arabic digits, while the date keeps Latin ones.
it.each([
  ['en', '€1,284,500', 'Mar 27, 2024', '7%'],
  ['de', '1.284.500 €', '27 Mar 2024', '7 %'],
  ['ar-EG', '\u200f١٬٢٨٤٬٥٠٠ €', '27 Mar 2024', '٧٪\u061c'],
])(
  'formats currency, dates and percentages for the locale "%s" with English texts',
  async (locale, amount, day, share) => {
    await useLocale(locale);
    const values = { CurrencyCode: 'EUR', Revenue: 1_284_500, Day: '2024-03-27', Share: 7 };
    // The currency comes from the record's `CurrencyCode`, which the field refers to by name, and
    // not from the locale.
    const money = await fillOne(field('Revenue', 'currency', { currencyField: 'CurrencyCode' }), values);
    expect(withPlainSpaces(money.value)).toBe(amount);
    expect(await fillOne(field('Day', 'date'), values)).toMatchObject({ value: day, icon: 'calendar' });
    expect(withPlainSpaces((await fillOne(field('Share', 'percentInt'), values)).value)).toBe(share);
    // Phone numbers are dialed as written, whatever the language.
    const phone = await fillOne(field('Mobile', 'mobileNumber'), { Mobile: '861234567', MobileCountryCode: '353' });
    expect(phone).toMatchObject({ value: '+353 861234567', displayType: 'mobile' });
    // Later tests expect English formats such as "£2,750" and "9:30 AM", so the locale mustn't
    // stay on the last one tried.
    await useLocale('en');
  },
);

/**
 * Tells a field which columns of a list entry hold the code and the text. The names have to match
 * the keys of the entries in `slices`.
 */
const lov = { isLov: true, lookupAttribute: 'LookupCode', meaningAttribute: 'Meaning' };
/**
 * A list is found by the field's name. If it depends on another field, that field's value is
 * appended: `Town` with the parent `Land` and the value "IE" reads `Town_IE`. Code A therefore
 * means "Athlone" there, but "Advises" for `Role`.
 */
const slices = {
  Role: {
    data: [
      { LookupCode: 'A', Meaning: 'Advises' },
      { LookupCode: 'B', Meaning: 'Buys' },
    ],
  },
  Town_IE: { data: [{ LookupCode: 'A', Meaning: 'Athlone' }] },
};

// Each row has a title, the slot, the record's values and the part of the result that matters. In
// the first one, "A,B,C" is split into codes: A and B become "Advises" and "Buys", and C stays as
// it is because the list has no such entry. "Daly,Sons" contains no known code, so it has to stay
// whole, without a space after the comma.
it.each<[string, LayoutField, Values, object]>([
  ['the meanings of codes', field('Role', 'text', lov), { Role: 'A,B,C' }, { value: 'Advises, Buys, C' }],
  ['nothing for a removed choice', field('Role', 'text', lov), { Role: '(none)' }, { value: '' }],
  ['a name with a comma', field('Role', 'text', lov), { Role: 'Daly,Sons' }, { value: 'Daly,Sons' }],
  [
    'the meaning of a code from a list that depends on another field',
    field('Town', 'text', { ...lov, parentLovName: 'Land' }),
    { Town: 'A', Land: 'IE' },
    { value: 'Athlone' },
  ],
  ['a document', field('Type', 'fileType'), { Type: 'application/vnd.ms-excel' }, { value: 'document' }],
  ['a photo', field('Type', 'fileType'), { Type: 'image/png' }, { value: 'photo', role: 'img' }],
  ['a recording', field('Type', 'fileType'), { Type: 'audio/x-m4a' }, { value: 'audio' }],
  ['an unknown type as a file', field('Type', 'fileType'), {}, { value: 'file' }],
  ['a link', field('Type', 'fileType'), { DatatypeCode: 'WEB_PAGE' }, { value: 'link' }],
  ['a missing age as 0 days', field('Age', 'ageInDays'), {}, { value: '0 days ago' }],
  ['an age of one day', field('Age', 'ageInDays'), { Age: 1 }, { value: '1 day ago' }],
  ['a canceled appointment', field('StatusCode', 'canceled'), { StatusCode: 'CANCELED' }, { value: 'Canceled' }],
  ['a reported visit', field('StatusCode', 'canceled'), { StatusCode: 'COMPLETE' }, { value: 'Completed' }],
  ['a planned appointment', field('StatusCode', 'canceled'), { StatusCode: 'NOT_STARTED' }, { value: '' }],
  ["another user's task", field('OwnerName', 'otherOwner'), { OwnerName: 'Ann' }, { value: 'Owner: Ann' }],
  ["the user's own task", field('OwnerName', 'otherOwner'), { OwnerName: 'Kim' }, { value: '' }],
  ['a staff of one', field('Staff', 'staff'), { Staff: 1 }, { value: '1 employee' }],
  ['a quantity', field('Quantity', 'quantity'), { Quantity: 4 }, { value: 'Quantity: 4' }],
  [
    'a quantity and its price',
    field('Quantity', 'quantity'),
    { Quantity: 4, UnitPrice: 2750, CurrencyCode: 'GBP' },
    { value: '4 × £2,750' },
  ],
  ['a web address as a link', field('Site'), { Site: 'https://example.com/a' }, { displayType: 'url' }],
  ['a script URL as text', field('Site'), { Site: 'javascript://example.com/%0aalert(1)' }, { displayType: 'text' }],
  ['an icon for a flag that is on', field('Main', 'primary'), { Main: 'Y' }, { icon: 'flag' }],
  ['no icon for a flag that is off', field('Main', 'primary'), { Main: 'N' }, { icon: '' }],
  [
    'another attribute for an empty value',
    field('Name', 'text', { alternateFieldName: 'Other' }),
    { Other: 'Kim' },
    { value: 'Kim' },
  ],
  [
    'that a person refuses calls',
    field('Phone', 'phone'),
    { Phone: '1', DoNotCallFlag: true },
    { value: '1', dncFlag: true },
  ],
  [
    'that a person refuses emails, whatever their phone numbers say',
    field('ContactEmail', 'email'),
    { ContactEmail: 'a@b.ie', DoNotEmailFlag: true, ContactPoint: { items: [{ FormattedPhoneNumber: '1' }] } },
    { dncFlag: true },
  ],
  [
    'no icon for an email address',
    field('Mail', 'email', { icon: 'email' }),
    { Mail: 'a@b.ie' },
    { value: 'a@b.ie', icon: '' },
  ],
  ['an invalid amount unchanged', field('Revenue', 'currency'), { Revenue: 'much' }, { value: 'much' }],
])('shows %s', async (_what, slot, values, expected) => {
  expect(await fillOne(slot, values, { slices })).toMatchObject(expected);
});

// The two sources disagree on purpose. The record's flag is on, but the phone list flags only
// number 2, while the slot shows number 1. The result is false only if the list takes precedence
// and its flag is applied to the matching number alone.
it('prefers "do not call" flags in the phone list of the search service over those of the record', async () => {
  const row = await sampleRecord('contacts', { Phone: '1', DoNotCallFlag: true });
  row.setElasticValues({ ListOfPhones: [{ FormattedPhone: '2', DoNotCall: true }] });
  const items = observableArray<TemplateItem>();
  populateRowDataIntoListTemplate([row], { primaryItem: field('Phone', 'phone') }, {}, items, [], [], 'contacts');
  expect(items.value[0]?.primaryItem?.dncFlag?.value).toBe(false);
});

// The code is missing from the list both before and after the list arrives, as `slices` knows only
// A and B for `Role`. The refresh must not replace the readable text "Decided" with the bare code
// "OLD".
it("keeps the search service's text for a code that is no longer in the list of values", async () => {
  const row = await sampleRecord('contacts', { Role: 'OLD' });
  row.setElasticValues({ Role_localizedValue: 'Decided' });
  const items = observableArray<TemplateItem>();
  const role = field('Role', 'text', lov);
  populateRowDataIntoListTemplate([row], { primaryItem: role }, {}, items, [], [], 'contacts');
  const getRoleText = () => items.value[0]?.primaryItem?.value?.value;
  expect(getRoleText()).toBe('Decided');
  populateLovDataIntoListTemplate(items, role, slices);
  expect(getRoleText()).toBe('Decided');
});

it('reuses cards by position, and has one card per record', async () => {
  const items = await fill({ records: [{ Id: 1, Name: 'Ada' }, { Id: 2 }] });
  const [first, second] = items.value;
  // The second record has no name, so its card is labeled with its key, the number 2.
  expect([first?.ariaLabel?.value, second?.ariaLabel?.value]).toEqual(['Ada', 2]);
  // Record 1 moves from the first card to the second. The cards keep their places and only their
  // contents change, so the keys read 3, 1, 4, and a third card is added for the last record.
  await fill({ records: [{ Id: 3, Name: 'Bo' }, { Id: 1 }, { Id: 4 }], items });
  expect(items.value.slice(0, 2)).toEqual([first, second]);
  expect(items.value.map(({ itemKey }) => itemKey?.value?.value)).toEqual([3, 1, 4]);
  // With a single record left, the surplus cards go and the first one stays.
  await fill({ records: [{ Id: 3 }], items });
  expect(items.value).toEqual([first]);
});

it.each([
  ['callReports', 'March 27, 2024', 'All day'],
  ['appointments', 'Mar 27, 2024', undefined],
])('shows all-day records of type %s without times, and leaves them unchanged', async (type, day, hours) => {
  // Midnight to one second before the next midnight covers the whole day, which is what makes
  // these records count as all-day.
  const values = {
    ActivityStartDate: '2024-03-27T00:00:00+0000',
    ActivityEndDate: '2024-03-27T23:59:59+0000',
  };
  const row = await sampleRecord(type, values);
  // The second slot exists only in the row that expects a text for it. For appointments `hours` is
  // undefined, and spreading undefined adds nothing.
  const template = {
    primaryItem: field('ActivityStartDate', 'datetime'),
    ...(hours && { secondaryItem: field('ActivityEndDate') }),
  };
  const items = observableArray<TemplateItem>();
  populateRowDataIntoListTemplate([row], template, {}, items, [], [], type);
  const [card] = items.value;
  expect([card?.primaryItem?.value?.value, card?.secondaryItem?.value?.value]).toEqual([day, hours]);
  // Compares with a fresh record of the same values instead of an empty set of changes, so the
  // check holds whatever `sampleRecord` itself registers as a change. Adjusting the dates for
  // display must not write to the row.
  expect(row.getChanges()).toEqual((await sampleRecord(type, values)).getChanges());
});

it('shows an invalid date of a phone call unchanged, and formats the other phone calls as usual', async () => {
  const call = (ActivityStartDate: string) =>
    sampleRecord('callsToLog', { ActivityStartDate, ActivityEndDate: '2024-03-27T09:30:00' });
  const template = { primaryItem: field('ActivityStartDate'), secondaryItem: field('ActivityEndDate') };
  const items = observableArray<TemplateItem>();
  // The invalid date comes first, so an error that ended the filling early would leave the second
  // card without its texts.
  const rows = [await call('soon'), await call('2024-03-27T09:00:00')];
  populateRowDataIntoListTemplate(rows, template, {}, items, [], [], 'callsToLog');
  const texts = items.value.map((card) => [
    card.primaryItem?.value?.value,
    withPlainSpaces(card.secondaryItem?.value?.value),
  ]);
  // The second slot is bound to the end date but shows the range from start to end. A start that
  // can't be read appears as typed in that range too.
  expect(texts).toEqual([
    ['soon', 'soon–9:30 AM'],
    ['March 27, 2024', '9:00 AM–9:30 AM'],
  ]);
});

it('offers the actions that a record allows, and marks pending and failed changes', async () => {
  const action = (name: string): ContextualAction => ({ name, icon: '', label: '', value: '', type: 'regular' });
  const actions = ['edit', 'apptRecurEdit', 'delete', 'apptRecurDelete', 'share'].map(action);
  // `UpdateFlag: false` takes away both edit actions and `DeleteFlag: false` both delete actions,
  // for single and recurring appointments alike. "share" depends on neither flag and stays on each
  // card.
  const rows = await Promise.all(
    [{ Id: 1 }, { Id: 2, UpdateFlag: false }, { Id: 3, DeleteFlag: false }].map((values) =>
      sampleRecord('contacts', values),
    ),
  );
  // Record 1 has a failed and a pending write, and the failed one wins although it comes first.
  // The write for key 2 belongs to a lead, so the contact with the same key stays unmarked. A
  // write in progress counts as pending.
  const queuedWrites = [
    { objectType: 'contacts', primaryKey: 1, transactionStatus: 'failed' },
    { objectType: 'contacts', primaryKey: 1, transactionStatus: 'pending' },
    { objectType: 'leads', primaryKey: 2, transactionStatus: 'pending' },
    { objectType: 'contacts', primaryKey: 3, transactionStatus: 'in_progress' },
  ];
  const items = observableArray<TemplateItem>();
  // The template needs `itemKey` here, because a card's status is looked up by its key.
  populateRowDataIntoListTemplate(rows, { itemKey: { name: 'Id' } }, {}, items, actions, queuedWrites, 'contacts');
  expect(
    items.value.map((card) => [card.syncStatus.value, ...card.contextualActions.value.map(({ name }) => name)]),
  ).toEqual([
    ['failed', 'edit', 'apptRecurEdit', 'delete', 'apptRecurDelete', 'share'],
    ['', 'delete', 'apptRecurDelete', 'share'],
    ['pending', 'edit', 'apptRecurEdit', 'share'],
  ]);
});
