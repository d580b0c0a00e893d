import { expect, it } from 'vitest';
import type { ChartOptions } from '../chartOptions.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { getRefObjTipRows, getTipRows } from './tipRows.ts';

const won = { name: 'Won', items: [{ value: 140_000, targetValue: 150_000 }] };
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

it.each(samples)('lists the values of %s', (_what, options, expected) => {
  const rows = getTipRows(new PlainChart({ groups: ['Jan'], _locale: 'en-US', ...options }), 0, 0);
  expect(rows.map(({ name, value }) => `${name}: ${value}`).join('; ')).toBe(expected);
});

it('lists the values of a reference line', () => {
  const rows = getRefObjTipRows(new PlainChart({}), { text: 'Goal', value: 5000 }, 'yAxis');
  expect(rows.map(({ value }) => value)).toEqual(['Goal', '5,000']);
});
