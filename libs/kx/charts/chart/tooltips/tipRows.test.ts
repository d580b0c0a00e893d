/*
 * Checks the names, values and order of tooltip rows, for items as well as for reference objects.
 * Most tests join the rows to a single text, so a missing, additional or misplaced row makes them
 * fail.
 */
import { expect, it } from 'vitest';
import type { ChartOptions } from '../chartOptions.ts';
import { findRefObjItem } from '../data/referenceObjects.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { getRefObjTipRows, getTipRows } from './tipRows.ts';

/**
 * Has a name and a target, so it yields a series row and a target row, which the unnamed series in
 * the samples lack.
 */
const won = { name: 'Won', items: [{ value: 140_000, targetValue: 150_000 }] };
/**
 * The samples also cover rows that are left out: the series row of a single unnamed series, the
 * group row of a pie, and a target that the application hides.
 */
const samples: readonly (readonly [what: string, options: ChartOptions, expected: string])[] = [
  ['a single series', { series: [{ items: [396_000] }] }, 'Group: Jan; Value: 396,000'],
  ['an item with a target', { series: [won] }, 'Group: Jan; Series: Won; Value: 140,000; Target: 150,000'],
  [
    'a series with labels from the application',
    { series: [won], valueFormats: { value: { tooltipLabel: 'Amount' }, targetValue: { tooltipDisplay: 'off' } } },
    'Group: Jan; Series: Won; Amount: 140,000',
  ],
  ['a slice', { type: 'pie', series: [won, won] }, 'Series: Won; Value: 140,000; Target: 150,000'],
  [
    'a bubble',
    { type: 'bubble', series: [{ items: [{ x: 0, y: 0.123_45, z: 3 }] }] },
    'Group: Jan; X: 0; Y: 0.12345; Z: 3',
  ],
  ['a range', { series: [{ items: [{ low: 1, high: 3 }] }] }, 'Group: Jan; High: 3; Low: 1'],
  [
    'a date',
    { type: 'line', timeAxisType: 'enabled', groups: ['2026-03-29'], series: [{ items: [1] }] },
    'Date: Mar 29, 2026; Value: 1',
  ],
];

// The locale is fixed, because separators and date formats depend on it. The options come last, so
// a sample can replace the groups.
it.each(samples)('lists the values of %s', (_what, options, expected) => {
  const rows = getTipRows(new PlainChart({ groups: ['Jan'], _locale: 'en-US', ...options }), 0, 0);
  expect(rows.map(({ name, value }) => `${name}: ${value}`).join('; ')).toBe(expected);
});

// The text of the line comes before its value.
it('lists the values of a reference line', () => {
  const rows = getRefObjTipRows(new PlainChart({}), { text: 'Goal', value: 5000 }, 'yAxis');
  expect(rows.map(({ value }) => value)).toEqual(['Goal', '5,000']);
});

// Group positions count from 0. At 1.6, a straight line shows the nearest group, Q3 at 2, but a
// stepped line is still on the step of Q2 at 1. In the polar chart, 2.6 is nearest to 3, which is
// Q1 again after a full turn. On the time axis, 6:00 on January 2 is nearest to that day's item.
it.each<[what: string, options: ChartOptions, lineType: string, x: number, expected: string]>([
  ['groups', {}, 'straight', 1.6, 'Group: Q3; Value: 300'],
  ['steps', {}, 'stepped', 1.6, 'Group: Q2; Value: 20'],
  ['a polar chart', { coordinateSystem: 'polar' }, 'straight', 2.6, 'Group: Q1; Value: 1'],
  [
    'dates',
    { timeAxisType: 'enabled', groups: ['2026-01-01', '2026-01-02', '2026-01-03'] },
    'straight',
    new Date(2026, 0, 2, 6).getTime(),
    'Date: Jan 2, 2026; Value: 20',
  ],
])('shows the value of a reference line at the pointer: %s', (_what, options, lineType, x, expected) => {
  const chart = new PlainChart({ type: 'line', groups: ['Q1', 'Q2', 'Q3'], _locale: 'en-US', ...options });
  const refObj = { lineType, items: [{ value: 1 }, { value: 20 }, { value: 300 }] };
  // The index found for the pointer selects the item whose place and value the rows show.
  const rows = getRefObjTipRows(chart, refObj, 'yAxis', findRefObjItem(chart, refObj, x));
  expect(rows.map(({ name, value }) => `${name}: ${value}`).join('; ')).toBe(expected);
});
