/*
 * Checks which settings decide a chart's look, and that labeling, grouping and merging the rows in
 * turn yields the slices of a pie.
 */
import { expect, test } from 'vitest';
import { groupSlices, labelRows, mergeSlices, setUpChart } from './chartSetup.ts';

const withUserSettings = (effects: object) => ({
  BiReportUserPref: { items: [{ VisualEffects: JSON.stringify(effects) }] },
});
const verticalAndStacked = { orientation: { paramValue: 'vertical' }, stacked: { paramValue: 'on' } };

// User settings that can be parsed replace the company's even when they are empty, so the third
// case gets the defaults. The broken JSON in the fourth counts as no settings, and the company's
// apply.
test.each([
  ['CRV_BAR', {}, {}, { orientation: 'horizontal', stacked: 'off' }],
  ['CRV_BAR', verticalAndStacked, {}, { orientation: 'vertical', stacked: 'on' }],
  ['CRV_BAR', verticalAndStacked, withUserSettings({}), { orientation: 'horizontal', stacked: 'off' }],
  [
    'CRV_BAR',
    verticalAndStacked,
    { BiReportUserPref: { items: [{ VisualEffects: '{' }] } },
    { orientation: 'vertical' },
  ],
  ['CRV_FUNNEL', {}, {}, { orientation: 'vertical' }],
  ['CRV_DONUT', { innerRadius: { paramValue: '0.3' } }, {}, { innerRadius: 0.3 }],
])('%s with %j uses the user’s settings, or otherwise the company’s', (ChartType, config, preference, effects) => {
  const values = { ChartType, ChartConfigData: JSON.stringify(config), ...preference };
  expect(setUpChart(values, undefined)?.effects).toMatchObject(effects);
});

test('an unfiltered pie has one slice for each series, and a slice "None" for rows without a series', () => {
  const rows = [
    { series: 'Hot', value: 4, reportFilter: 'Website' },
    { value: 1, reportFilter: 'Website' },
    { series: 'Hot', value: 5, reportFilter: 'Partner' },
    { series: '', value: 2 },
  ];
  const seriesOf = labelRows(rows, 'series');
  const slices = groupSlices(rows, seriesOf).flatMap(mergeSlices);
  // A merged slice keeps the other fields of its first row, so `seriesOf` can still label it.
  // "Hot" adds 4 and 5, while the missing and the empty series share "None" with 1 and 2.
  expect(slices.map((slice) => [seriesOf(slice), slice.value])).toEqual([
    ['Hot', 9],
    ['None', 3],
  ]);
});
