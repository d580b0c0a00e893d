/*
 * Tests how the cards of the home page are built from a setting and rows, without a server.
 * `cardOf` turns plain values into sample records, wraps them in a query page and passes them to
 * `buildCard`, while the news and report cards are built by calling their own functions. Before
 * each test the clock is set to 8:52 on a fixed day and the currency to euros, so the expected
 * days, ages and sums depend on both.
 */
import { observable } from 'kxs/kxobservable';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../../common/sampleRecord.testing.ts';
import type { Values } from '../../../templates/record.ts';
import { formatAmount } from './amounts.ts';
import { buildCard } from './buildCard.ts';
import type { CardData, CardPage, CardSetting } from './item.ts';
import { companyNewsCard, reportChartCard } from './otherCards.ts';

useOfflineApp();

const useCurrency = (currency: string) =>
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    ProfileOptions: currency && `QHT_COMMON_CORPORATE_CURRENCY:${currency}`,
  });

beforeEach(() => {
  // Fakes nothing but `Date`, so that real timers keep working while cards are built
  // asynchronously. Months count from 0, so 2 is March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 8, 52) });
  useCurrency('EUR');
});
// The fixed clock would otherwise stay in place for whatever runs next.
afterEach(() => vi.useRealTimers());

async function cardOf(
  cardSetting: CardSetting,
  records: readonly Values[],
  page: CardPage = {},
  otherData: CardData = {},
) {
  const { resource } = cardSetting;
  const rows = await Promise.all(records.map((values) => sampleRecord(resource, values)));
  // The spreads come last, so a case can override the defaults, for example with `querySuccessful:
  // false`.
  const data = { cardSetting, rows: { rows, querySuccessful: true, ...page }, ...otherData };
  // Knows just the code CALL, so an appointment of the type TOUR is shown with its bare code.
  const lovData = { ActivityTypeCode: [{ LookupCode: 'CALL', Meaning: 'Phone call' }] };
  return buildCard({ data }, { resourceName: resource, lovData });
}

const pipeline = {
  resource: 'opportunities',
  queryName: 'open',
  aggregationField: [{ id: 'PrimaryRevenue.RevnAmount', name: 'Revenue' }],
};
/** The second deal was changed to dollars offline. The last deal is new, so the server hasn't sent its rate yet. */
const deals = [
  { Revenue: 100, CrmConversionRate: 1.5 },
  { Revenue: 50, CurrencyCode: 'USD', CrmConversionRate: 1 },
  { Revenue: 30, CurrencyCode: 'EUR' },
];

// The sum of €180 is 100 × 1.5 = 150 plus the 30 euros of the new deal. The 50 dollars have no
// usable rate and add nothing, but still count as one of the 3 opportunities.
test.each<[string, string, CardSetting, CardPage, string | undefined, string]>([
  ['is added up at the conversion rates', 'EUR', pipeline, {}, '€180', '3 opportunities'],
  ['shows that there are more records', 'EUR', pipeline, { hasMore: true }, '€180+', '3+ opportunities'],
  ['has no amount without a currency', '', pipeline, {}, '', '3 opportunities'],
  ['stays 0 after a failed query', 'EUR', pipeline, { querySuccessful: false }, '0', '3 opportunities'],
  [
    'has no amount without the revenue field',
    'EUR',
    { ...pipeline, aggregationField: [] },
    {},
    undefined,
    '3 opportunities',
  ],
])('the pipeline %s', async (_, currency, setting, page, amount, count) => {
  // Has to come before the card is built, and replaces the euros set by `beforeEach`.
  useCurrency(currency);
  const card = await cardOf(setting, deals, page);
  // A card either brings a function that looks up its amount later or already has the amount in
  // `primary`. An empty text counts as a result here, since `??` passes over only null and
  // undefined.
  expect((await card?.lookUpAmount?.()) ?? card?.primary?.value).toBe(amount);
  expect(card).toMatchObject({
    header: 'Pipeline',
    title: '',
    label: `Opportunities Pipeline Card, ${count}`,
    primary: { label: 'Open pipeline', count },
  });
});

test('screen readers hear which opportunities the pipeline contains', async () => {
  // The text of the footer's key ends the spoken label, after the number of records.
  const card = await cardOf({ ...pipeline, labelIds: { footer: 'home.CLOSING_SOON' } }, deals);
  expect(card?.label).toBe('Opportunities Pipeline Card, 3 opportunities, Closing within 30 days');
});

const leads = { resource: 'leads', id: 'leads', renderCount: true };
const budget = { ...leads, aggregationField: [{ id: 'Budget', name: 'Budget' }] };
/**
 * The last entry with a sum for the field wins. The final two have none for Budget, so the card
 * shows 123.45 and not 1.
 */
const sums = [{ Budget: { sum: 1 } }, { Budget: { sum: 123.45 } }, { Budget: {} }, { Other: { sum: 9 } }];

// `hasMore` may be a boolean or the text "true". No rows on this page doesn't mean no records: if
// the server has more, the count is "0+ leads" and `noRecords` stays false.
test.each<[CardSetting, number, CardPage, object]>([
  [leads, 25, { hasMore: 'true' }, { label: 'Leads, Waiting to hear from you, 25+ leads', noRecords: false }],
  [leads, 1, {}, { primary: { value: undefined, label: 'Total budget', count: '1 lead' } }],
  [leads, 0, { hasMore: true }, { primary: { count: '0+ leads' }, noRecords: false }],
  [leads, 0, { hasMore: false }, { primary: { count: '0 leads' }, noRecords: true }],
  [{ resource: 'leads', id: 'other' }, 2, {}, { header: 'Leads', title: '', primary: { label: '', count: '' } }],
  [
    { ...leads, labelIds: { header: 'home.TASK', footer: 'home.no' } },
    2,
    {},
    { header: 'Tasks', primary: { label: '' } },
  ],
  [budget, 2, { aggregations: sums }, { primary: { value: '123.45' } }],
  [budget, 2, {}, { primary: { value: '0' } }],
])('builds the custom card for the setting %j, %i rows and the page %j', async (setting, length, page, expected) => {
  // Empty records are enough, because the expected texts depend on the number of rows and on the
  // page, not on values in the rows.
  const records = Array.from({ length }, () => ({}));
  expect(await cardOf(setting, records, page)).toMatchObject(expected);
});

test('the pipeline of a saved search shows the search service’s sum', async () => {
  // Drops the name of the query. The card then takes 900 from the aggregations instead of adding
  // up the deals to 180, and shows no count.
  const { queryName: _, ...setting } = pipeline;
  const card = await cardOf(setting, deals, { aggregations: [{ Revenue: { sum: 900 } }] }, { savedSearchRun: true });
  expect(card).toMatchObject({ header: 'Pipeline', primary: { value: '900', count: '' } });
});

// Decimals are cut off, not rounded, unless the field is a currency. A currency field without a
// known currency is treated like a number, and an unknown field leaves the text as it is.
test.each([
  [undefined, 'EUR', '123.45'],
  [{ attributeType: 'Number' }, 'EUR', '123'],
  [{ attributeType: 'Currency' }, 'EUR', '€123.45'],
  [{ attributeType: 'Currency' }, undefined, '123'],
])('formats a sum of the field %j in the currency %s as %s', (field, currency, text) => {
  expect(formatAmount('123.45', field, currency)).toBe(text);
});

/**
 * The days are pasted into an ISO date, so they need two digits.
 */
const tasksDue = (...days: readonly number[]) => days.map((day) => ({ DueDate: `2026-03-${day}` }));

// An offset of 6 is worded as 7 days, while 0 stays 0. Without an offset, or without the
// parameter, the group is simply "due later".
test.each([
  ['[$sysdate+6]', 'next 7 days'],
  ['[$sysdate+0]', 'next 0 days'],
  ['[$sysdate]', 'due later'],
  [undefined, 'due later'],
])('tasks up to %s are counted as "%s", and screen readers skip empty groups', async (value, later) => {
  // Spreading undefined adds nothing, so the last case has no `dynamicParams` at all.
  const setting = { resource: 'tasks', ...(value && { dynamicParams: [{ id: 'DueDate', value }] }) };
  const card = await cardOf(setting, tasksDue(10, 11, 12, 13));
  // The clock stands on the 10th: one task is due today, the 11th to the 13th are later, and none
  // is overdue. The empty group keeps its place among the counts, but is left out of the spoken
  // label.
  expect(card?.counts?.map(({ value, label }) => `${value} ${label}`)).toEqual([
    '1 due today',
    '0 overdue',
    `3 ${later}`,
  ]);
  expect(card?.label).toBe(`Tasks card, Some tasks need your attention, 1 Task due today, 3 Tasks ${later}`);
});

test('completed tasks are not counted, and the count of overdue tasks can be hidden', async () => {
  const done = await cardOf({ resource: 'tasks' }, [{ DueDate: '2026-03-10', StatusCode: 'COMPLETE' }]);
  // The query did return a row, yet a card with nothing but completed tasks counts as one without
  // records.
  expect(done).toMatchObject({ title: 'No tasks due', counts: [], noRecords: true });
  const card = await cardOf({ resource: 'tasks', renderDuePast: false }, tasksDue(11));
  expect(card?.title).toBe('Nothing due today');
  expect(card?.counts?.map(({ label }) => label)).toEqual(['due today', 'due later']);
});

test('counting a task does not change it, so that a later save sends nothing', async () => {
  const row = await sampleRecord('tasks', { DueDate: '2026-03-10T15:00:00' });
  // Changes are measured against this snapshot, so it has to exist before the card is built. Any
  // value that counting wrote to the row would then show up in `getChanges`.
  row.createSnapshot();
  const data = { cardSetting: { resource: 'tasks' }, rows: { rows: [row] } };
  expect((await buildCard({ data }, { resourceName: 'tasks' }))?.counts?.[0]?.value).toBe(1);
  expect(row.getChanges()).toEqual({});
  expect(row.get('DueDate')).toBe('2026-03-10T15:00:00');
});

// Type and place are joined by a dot, and a missing part leaves no dot behind. `day` is empty for
// an appointment today, so only another day is named.
test.each([
  [
    { ActivityTypeCode: 'CALL', Location: 'Cork' },
    { details: 'Phone call · Cork', typeIcon: 'phone' },
  ],
  [{ ActivityTypeCode: 'TOUR' }, { details: 'TOUR', typeIcon: undefined }],
  [
    { Subject: 'Walk', Location: null },
    { subject: 'Walk', details: '', start: '', day: '' },
  ],
  [{ ActivityStartDate: '2026-03-10T09:30:00' }, { start: expect.stringContaining('9:30'), day: '' }],
  [{ ActivityStartDate: '2026-03-11T09:30:00' }, { day: 'Tomorrow' }],
])('shows the first appointment %j', async (values, appointment) => {
  // The second record must not show up, as the card presents a single appointment.
  const card = await cardOf({ resource: 'appointments' }, [values, { Subject: 'Later' }]);
  expect(card).toMatchObject({ appointment, noRecords: false, link: 'Show all appointments' });
});

/**
 * Lasts from midnight to the last second of the day, with an explicit zero offset. The helpers
 * below give times without an offset.
 */
const allDay = (day: string) => ({
  Subject: day,
  ActivityStartDate: `2026-03-${day}T00:00:00+00:00`,
  ActivityEndDate: `2026-03-${day}T23:59:59+00:00`,
});
/**
 * One appointment that spans several days, from 9:00 on the first to 16:00 on the last.
 */
const days = (first: string, last: string) => ({
  ActivityStartDate: `2026-03-${first}T09:00:00`,
  ActivityEndDate: `2026-03-${last}T16:00:00`,
});
const meeting = (from: string, to: string) => ({
  Subject: `Meeting at ${from}`,
  ActivityStartDate: `2026-03-10T${from}:00`,
  ActivityEndDate: `2026-03-10T${to}:00`,
});

// At 8:52, the meeting from 7:00 to 8:00 is over, but the one from 8:30 to 9:00 is still running
// and comes before the one at 9:00. A meeting with times today wins over a fair or an all-day
// appointment, even if those come first in the list. On its last day a fair shows when it ends,
// and on the days between it counts as all day.
test.each([
  ['an all-day one, shown without times', [allDay('10')], { subject: '10', start: 'All day', end: '', day: '' }],
  ['today’s, not one that lasts all day tomorrow', [allDay('11'), meeting('17:00', '18:00')], { day: '' }],
  ['none that is over', [meeting('07:00', '08:00'), allDay('09'), allDay('11')], { subject: '11', day: 'Tomorrow' }],
  [
    'none that is completed, canceled or declined',
    [
      { ...meeting('09:00', '10:00'), StatusCode: 'CANCELED' },
      { ...meeting('09:00', '10:00'), StatusCode: 'COMPLETE' },
      { ...meeting('10:00', '11:00'), ResponseCode: 'REJECT' },
      meeting('11:00', '12:00'),
    ],
    { subject: 'Meeting at 11:00' },
  ],
  ['a fair that lasts all day today', [days('08', '12')], { start: 'All day', end: '', day: '' }],
  [
    'a meeting during a fair',
    [days('08', '12'), allDay('10'), meeting('11:00', '12:00')],
    { subject: 'Meeting at 11:00', start: expect.stringContaining('11:00') },
  ],
  ['a fair that ends today', [days('08', '10')], { start: 'Until', end: expect.stringContaining('4:00'), day: '' }],
  [
    'a fair that begins tomorrow',
    [days('11', '13')],
    { start: expect.stringContaining('9:00'), end: '', day: 'Tomorrow' },
  ],
  ['one that has begun', [meeting('08:30', '09:00'), meeting('09:00', '10:00')], { subject: 'Meeting at 08:30' }],
])('the next appointment is %s', async (_, records, appointment) => {
  expect(await cardOf({ resource: 'appointments' }, records)).toMatchObject({ appointment });
});

// The age is counted from the clock's day, the 10th, so the 9th is 1 day ago. The web addresses
// are kept in normalized form, with a lowercase scheme and a closing slash after a bare host.
// Other schemes, and an address without one, give no `url`, but the item is still shown.
test.each([
  ['https://news.example/a?b=1', 9, 'https://news.example/a?b=1', '1 day ago'],
  ['HTTP://news.example', 8, 'http://news.example/', '2 days ago'],
  [' javascript:alert(1)', 8, undefined, '2 days ago'],
  ['data:text/html,hello', 8, undefined, '2 days ago'],
  ['tel:112', 8, undefined, '2 days ago'],
  ['//news.example', 8, undefined, '2 days ago'],
])('a news item with the address "%s" opens a web page or nothing', (address, day, url, age) => {
  const entries = [{ url: address, date: `2026-03-0${day}`, sources: [{ object_type: 'news' }] }];
  const card = companyNewsCard(
    { homeObject: { data: { entries } }, accountScore: 78, accountTier: 'A' },
    undefined,
    false,
  );
  // Score and tier of the account are joined into one text, here "78 - A".
  expect(card).toMatchObject({ link: 'Show all (1)', news: { url, age, standing: '78 - A' } });
});

const report = { id: 7, chartConfiguration: observable({ ReportConfigName: 'Stages', ChartType: 'CRV_BAR' }) };

// Offline, a report with a configuration keeps its title and promises to load, while one without
// it just says that the user is offline. Online, `showHideView` decides between the chart and the
// note that there are no results.
test.each([
  [
    report,
    false,
    false,
    { header: 'Bar Chart', title: 'Stages', subtitle: expect.stringContaining('Stages will load') },
  ],
  [{ id: 7 }, false, false, { header: '', title: 'You’re offline', label: '' }],
  [report, true, true, { icon: 'chart_bar', title: 'Stages', label: 'Chart of Stages' }],
  [report, true, false, { subtitle: 'This report has no results.' }],
])('shows a report without its chart (case %#)', (item, isOnline, showHideView, expected) => {
  expect(reportChartCard(item, isOnline, showHideView)).toMatchObject(expected);
});
