/*
 * Checks the counters at the head of a record's page, mostly through the call that fills all of
 * the page's sections. `count` builds a record with related rows, puts each collection's page into
 * the store and returns what ends up in the section's `items`. The rows reach the counters as an
 * argument, while the store tells whether the server has more of them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { FieldDefinition } from '../../layout/definition.ts';
import type { CountersSection } from '../../layout/layoutTemplate.ts';
import type { Values } from '../record.ts';
import { fillCounters } from './fillCounters.ts';
import { populateRowDataIntoDetailTemplates } from './fillDetail.ts';

useOfflineApp();

beforeEach(() => {
  // Months count from 0, so this is 10 March 2026, 08:52 local time. Faking nothing but `Date`
  // leaves real timers running for the awaited setup.
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 8, 52), toFake: ['Date'] });
  // The fallback for amounts without a currency of their own: 900 from the search service becomes
  // €900, while the orders stay in pounds.
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    ProfileOptions: 'QHT_COMMON_CORPORATE_CURRENCY:EUR',
  });
});

afterEach(() => vi.useRealTimers());

interface Page {
  readonly objectType?: string;
  readonly fields: readonly FieldDefinition[];
  readonly values?: Values;
  /** Totals from the search service. */
  readonly searchTotals?: Values;
  readonly related?: Readonly<Record<string, readonly Values[]>>;
  readonly hasMore?: boolean;
}

/** Returns the counters at the head of a record's page. */
async function count({ objectType = 'accounts', fields, values = {}, searchTotals, related = {}, hasMore }: Page) {
  const row = await sampleRecord(objectType, values);
  row.setElasticValues(searchTotals ? { ...searchTotals } : null);
  const relatedRows: Record<string, readonly model.Row[]> = {};
  for (const [name, records] of Object.entries(related)) {
    // Related rows borrow the main record's definition, which is enough because the counters read
    // just their `currentValues`. The copy is needed since `repeat` returns the same object many
    // times.
    const rows = records.map((record) => new model.Row(row.getDefinition(), { ...record }));
    const page = Object.assign(new model.CollectionOfRows(), { rows, hasMore: hasMore === true });
    // The key must be the state id, a hyphen and the object type, because `hasMore` is looked up
    // under that name.
    state.store.dispatch(actions.fetchRelatedObjectsSuccess('s1', `s1-${name}`, page));
    relatedRows[name] = rows;
  }
  const section: CountersSection = { kind: 'counters', aggregation: true, templateType: undefined, fields };
  const entities = [{ entity: { name: 'assets', label: 'Assets' } }];
  populateRowDataIntoDetailTemplates([section], row, {}, objectType, undefined, entities, relatedRows, 's1');
  return section.items?.value;
}

const related = (targetEntity: string): FieldDefinition => ({ name: 'n', aggregationType: 'related', targetEntity });
const repeat = (times: number, values: Values) => Array.from({ length: times }, () => values);

/**
 * Open are 22 + 3 = 25. Tasks due today aren't overdue yet, and the 4 completed ones don't count
 * despite their past date, which leaves 3 overdue.
 */
const tasks = [
  ...repeat(22, { StatusCode: 'NOT_STARTED', DueDate: '2026-03-10' }),
  ...repeat(3, { StatusCode: 'IN_PROGRESS', DueDate: '2026-03-09' }),
  ...repeat(4, { StatusCode: 'COMPLETE', DueDate: '2026-03-01' }),
];
const orders = [
  { OrderTotal: 100, CurrencyCode: 'GBP' },
  { OrderTotal: 250, CurrencyCode: 'GBP' },
];
/**
 * At 08:52 the first has begun and the second is still ahead, so the count is 1.
 */
const appointments = [{ ActivityStartDate: '2026-03-10T08:00:00' }, { ActivityStartDate: '2026-03-10T09:00:00' }];
const deal = { LookupCategory: 'OPEN', CrmConversionRate: 2, Revenue: 50, CrmCurrencyCode: 'USD' };
/**
 * The won deal is left out. The open ones add up to 50 × 2 + 10 × 2 = 120, in the currency of the
 * last open deal.
 */
const deals = [deal, { ...deal, Revenue: 10 }, { ...deal, LookupCategory: 'WON' }];
const dealField: FieldDefinition = { name: 'n', aggregationType: 'elastic', restResourceName: 'opportunities' };

it.each<[string, Page, string, string | number]>([
  [
    'tasks when the server has more',
    { fields: [related('tasks')], related: { tasks }, hasMore: true },
    'Open tasks: 25+',
    '3+ overdue',
  ],
  ['all tasks', { fields: [related('tasks')], related: { tasks } }, 'Open tasks: 25', '3 overdue'],
  ['no tasks', { fields: [related('tasks')], related: { tasks: [] }, hasMore: true }, 'Open tasks: 0', '0 overdue'],
  [
    'orders',
    { fields: [related('salesOrders')], related: { salesOrders: orders }, hasMore: true },
    'Open quotes: 2',
    '£350+',
  ],
  ['appointments', { fields: [related('appointments')], related: { appointments } }, 'Upcoming appointments', 1],
  ['other records', { fields: [related('assets')], related: { assets: [{}] }, hasMore: true }, 'Assets', '1+'],
  [
    'child items',
    { fields: [{ name: 'n', aggregationType: 'child', childName: 'Note' }], values: { Note: { items: [{}, {}] } } },
    'Notes',
    2,
  ],
  [
    'deals that have arrived',
    { fields: [dealField], related: { opportunities: deals }, hasMore: true },
    'Open opportunities: 2+',
    '$120+',
  ],
  [
    'deals by the totals of the search service',
    { fields: [dealField], searchTotals: { NumberOfOpenOpportunities: 7, SumOfOpenOpportunitiesRevenue: 900 } },
    'Open opportunities: 7',
    '€900',
  ],
])('counts %s', async (_what, page, label, value) => {
  expect(await count(page)).toEqual([expect.objectContaining({ label, value })]);
});

it('reserves the space of counters that are still loading', async () => {
  const row = await sampleRecord('accounts', {});
  // One field for each state: deals are awaited and get a placeholder, tasks have arrived as an
  // empty list and count 0, and assets are neither, so they disappear.
  const fields = [dealField, related('tasks'), related('assets')];
  const section: CountersSection = { kind: 'counters', aggregation: true, templateType: undefined, fields };
  const relatedRows = { tasks: [] };
  // Called directly because `populateRowDataIntoDetailTemplates` doesn't pass `isAwaited`, without
  // which nothing counts as loading.
  fillCounters(section, row, [section], { relatedRows, isAwaited: (objectType) => objectType === 'opportunities' });
  expect(section.items?.value).toEqual([
    { name: 'opportunitiesCount', isAwaited: true },
    expect.objectContaining({ label: 'Open tasks: 0' }),
  ]);
});

it('shows that a task is overdue, and leaves out counters without data', async () => {
  const [status, ...others] =
    (await count({ objectType: 'tasks', fields: [related('leads')], values: { DueDate: '2026-03-09' } })) ?? [];
  // The status comes before the counters. The leads have neither arrived nor are awaited, so
  // nothing follows it.
  expect(status).toMatchObject({ name: 'taskStatus', isTaskOverdue: { value: true } });
  expect(others).toEqual([]);
});
