/*
 * Checks the functions that read values, stacks, shares, types and selection from a chart's
 * options, each on a PlainChart built for the case. Most charts come from chartOf, whose generated
 * IDs "s0", "s1" and group names "Q1", "Q2" appear again in options and expected results. Series
 * and groups are otherwise addressed by their index.
 */
import { expect, it } from 'vitest';
import type { ChartOptions } from '../chartOptions.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { _getNestedGroups, getGroupLabel, getVal, getXVal, hasInvalidData } from './items.ts';
import { getInitialSelection, isDataSelected } from './selection.ts';
import { getSeriesStyleIdx, getSeriesType, isDataItemRendered, isRangeSeries } from './series.ts';
import { getOtherVal, getRenderedSeriesIndices, getTotalVal } from './shares.ts';
import { getCumulativeVal, getStackCategories, isOutermostBar } from './stacks.ts';

type Items = NonNullable<NonNullable<ChartOptions['series']>[number]['items']>;

/**
 * Each inner list is one series, and the first one determines the number of groups. The options
 * are spread last, so a test can replace the generated groups or series.
 */
const chartOf = (series: readonly Items[], options: ChartOptions = {}) =>
  new PlainChart({
    groups: series[0]?.map((_, index) => `Q${index + 1}`) ?? [],
    series: series.map((items, index) => ({ id: `s${index}`, items })),
    ...options,
  });

// Null falls through to the next field, but 0 is a value and stays. The field `close` counts only
// in a stock chart, so the same item gives 2 or 7.
it.each([
  { item: 5, value: 5 },
  { item: { value: 0 }, value: 0 },
  { item: { value: null, y: 3 }, value: 3 },
  { item: { close: 7, value: 2 }, value: 2 },
  { item: { close: 7, value: 2 }, type: 'stock', value: 7 },
  { item: null, value: undefined },
  { item: { value: Number.NaN }, value: undefined },
  { item: { value: Number.POSITIVE_INFINITY }, value: undefined },
] as const)('reads the value $value from the item $item', ({ item, value, ...options }) => {
  expect(getVal(chartOf([[item]], options), 0, 0)).toBe(value);
});

// Negative values stack downwards from zero on their own, so -2 neither becomes 1 nor lowers the
// last sum: 3 + 4 = 7. A missing value gets the sum of the series before it, here 3.
it.each([
  { what: 'bars upwards and downwards', values: [3, -2, 4], type: 'bar', sums: [3, -2, 7] },
  { what: 'nothing for a missing value', values: [3, null, 4], type: 'bar', sums: [3, 3, 7] },
  { what: 'areas as whole series', values: [3, -2, 4], type: 'area', sums: [3, -2, 7] },
] as const)('stacks $what, independent of the order of the calls', ({ values, type, sums }) => {
  const series = values.map((value) => [value]);
  const orders = [
    [0, 1, 2],
    [2, 1, 0],
    [1, 2, 0],
  ];
  for (const order of orders) {
    // A new chart for each order, so that sums kept from one order can't hide a mistake in
    // another.
    const chart = chartOf(series, { type, stack: 'on' });
    const sumsBySeries = new Map(order.map((index) => [index, getCumulativeVal(chart, index, 0)]));
    // The map restores the order of the series, because the sums were requested in a different
    // one.
    expect([0, 1, 2].map((index) => sumsBySeries.get(index))).toEqual(sums);
  }
});

// With "s1" hidden the stack is 1 + 4 = 5. The last argument brings the hidden 2 back, which makes
// 7.
it('leaves hidden series out of a stack, unless they are requested', () => {
  const chart = chartOf([[1], [2], [4]], { stack: 'on', hiddenCategories: ['s1'] });
  expect(getCumulativeVal(chart, 2, 0)).toBe(5);
  expect(getCumulativeVal(chart, 2, 0, true)).toBe(7);
  expect(isDataItemRendered(chart, 1, 0)).toBe(false);
});

it('stacks each category and each value axis separately', () => {
  const series = [
    { items: [1], stackCategory: 'a' },
    { items: [2], stackCategory: 'b' },
    { items: [4], stackCategory: 'a', assignedToY2: 'on' },
    { items: [8], stackCategory: 'a' },
  ] as const;
  const chart = new PlainChart({ stack: 'on', groups: ['Q1'], series });
  // The last series stacks on the first: 1 + 8 = 9. The third has the same category "a" but
  // belongs to the y2 axis, so it starts from zero and stays at 4.
  expect(series.map((_, index) => getCumulativeVal(chart, index, 0))).toEqual([1, 2, 4, 9]);
  expect(getStackCategories(chart, 'bar')).toEqual({ y: ['a', 'b'], y2: ['a'] });
});

// A stack has one end for each sign. The first group has only positive values, so just the last
// bar is at an end. In the second, 2 is the upper end, and -3 lies beyond -1 at the lower end.
it('finds the bars at the outer ends of their stacks', () => {
  const chart = chartOf(
    [
      [1, -1],
      [null, 2],
      [2, -3],
    ],
    { stack: 'on' },
  );
  const endsOf = (group: number) => [0, 1, 2].filter((series) => isOutermostBar(chart, series, group));
  expect([endsOf(0), endsOf(1)]).toEqual([[2], [1, 2]]);
});

// A series type that the chart can't draw gives way to the chart's own: a candlestick in a line
// chart becomes a line. In a pie the series type has no effect, and the result is "auto".
it.each([
  { type: 'bar', seriesType: undefined, drawnAs: 'bar' },
  { type: 'bar', seriesType: 'line', drawnAs: 'line' },
  { type: 'line', seriesType: 'candlestick', drawnAs: 'line' },
  { type: 'stock', seriesType: 'auto', drawnAs: 'candlestick' },
  { type: 'pie', seriesType: 'bar', drawnAs: 'auto' },
] as const)('draws a series of type $seriesType in a $type chart as $drawnAs', ({ type, seriesType, drawnAs }) => {
  // Leaves the property out if the row has no series type, instead of setting it to undefined.
  const series = [{ items: [1], ...(seriesType && { type: seriesType }) }];
  expect(getSeriesType(new PlainChart({ type, groups: ['a'], series }), 0)).toBe(drawnAs);
});

it('treats only bars and areas as ranges', () => {
  const items = [{ low: 1, high: 3 }];
  // All three series share the same items, so only their type can make the difference.
  const series = (['line', 'area', 'bar'] as const).map((type) => ({ type, items }));
  const chart = new PlainChart({ type: 'combo', groups: ['a'], series });
  expect([0, 1, 2].map((index) => isRangeSeries(chart, index))).toEqual([false, true, true]);
});

it('finds the innermost groups in all notations', () => {
  const groups = [{ id: 'A', name: 'North', groups: [{ id: 1 }, 'a2'] }, 'B', { name: 'C', groups: [] }];
  // The empty list makes "C" an innermost group itself, and its name serves as its ID. The group
  // with ID 1 has no name, so its label below is the ID as text.
  expect(_getNestedGroups(groups).map(({ id }) => id)).toEqual([['A', 1], ['A', 'a2'], ['B'], ['C']]);
  const chart = new PlainChart({ groups, series: [{ items: [1, 2, 3, 4] }] });
  expect([0, 1, 2, 3].map((index) => getGroupLabel(chart, index))).toEqual(['1', 'a2', 'B', 'C']);
});

// The threshold is a share of the total: 10% of 100 is 10, so 8, 7 and 5 are combined into 20. The
// remaining slices are sorted by value, 50 before 30, which gives the indices 1 and 0.
it('combines the small slices of a pie, and sorts the others', () => {
  const series = [30, 50, 8, 7, 5].map((value) => [value]);
  const chart = chartOf(series, { type: 'pie', otherThreshold: 0.1, sorting: 'descending' });
  expect([getTotalVal(chart), getOtherVal(chart), getRenderedSeriesIndices(chart)]).toEqual([100, 20, [1, 0]]);
});

// A text without a time zone is read as local time, so it equals the local noon of the Date. The
// text with an offset keeps its own instant, so the test holds in every time zone. Month 2 is
// March.
it('reads points in time from ISO texts and numbers', () => {
  const noon = new Date(2026, 2, 29, 12);
  const withZone = '2026-03-29T12:00:00.000+05:00';
  const groups = ['2026-03-29T12:00', noon.getTime(), withZone];
  const chart = chartOf([[1, 2, 3]], { groups, timeAxisType: 'enabled' });
  const times = groups.map((_, group) => getXVal(chart, 0, group));
  expect(times).toEqual([noon.getTime(), noon.getTime(), Date.parse(withZone)]);
});

it('reads the first visible group as a date on a time axis, and as a name otherwise', () => {
  const xAxis = { viewportStartGroup: '2026-03-01' };
  const readBy = (timeAxisType: 'enabled' | 'disabled') =>
    chartOf([[1, 2]], { groups: ['2026-03-01', '2026-03-02'], timeAxisType, xAxis }).getOptions().xAxis;
  // The date becomes the milliseconds of local midnight. Without a time axis, the same text stays
  // unchanged, because it's only the name of a group.
  expect(readBy('enabled')).toMatchObject({ viewportStartGroup: new Date(2026, 2, 1).getTime() });
  expect(readBy('disabled')).toMatchObject(xAxis);
});

// One drawable value is enough, even in a hidden series. On a time axis, one group with a valid
// date is enough too.
it.each([
  { what: 'no series', options: { series: [] }, isInvalid: true },
  { what: 'no value at all', options: { series: [{ items: [null, {}] }] }, isInvalid: true },
  { what: 'one value', options: { series: [{ items: [null, 1] }] }, isInvalid: false },
  { what: 'hidden series', options: { series: [{ items: [1], visibility: 'hidden' }] }, isInvalid: false },
  {
    what: 'groups that are not dates',
    options: { series: [{ items: [1] }], timeAxisType: 'enabled' },
    isInvalid: true,
  },
  {
    what: 'one group that is not a date',
    options: { groups: ['soon', '2026-03-01'], series: [{ items: [1, 2] }], timeAxisType: 'enabled' },
    isInvalid: false,
  },
] as const)('reports whether a chart with $what has nothing to draw: $isInvalid', ({ options, isInvalid }) => {
  // The default groups "a" and "b" aren't dates, which the row about invalid dates relies on. Rows
  // with their own groups replace them.
  expect(hasInvalidData(new PlainChart({ groups: ['a', 'b'], ...options }))).toBe(isInvalid);
});

it('finds selected items by their IDs, or by series and group', () => {
  const selection = [{ series: 's1', group: 'Q1' }, 'k1'];
  const chart = chartOf(
    [
      [{ id: 'k0' }, { id: 'k1' }],
      [3, 4],
    ],
    { selection },
  );
  // One row for each series. The items of the first have IDs, so "k1" finds its second item. The
  // second series has plain numbers, found by series and group.
  const selected = [0, 1].map((series) => [0, 1].map((group) => isDataSelected(chart, series, group)));
  expect(selected).toEqual([
    [false, true],
    [true, false],
  ]);
  // A plain ID comes back as an object, and the order of the option is kept.
  expect(getInitialSelection(chart)).toEqual([{ series: 's1', group: 'Q1' }, { id: 'k1' }]);
});

it('finds a selected item on a time axis by its date', () => {
  const options = { groups: ['2026-03-01', '2026-03-02'], timeAxisType: 'enabled' } as const;
  const chart = chartOf([[3, 4]], { ...options, selection: [{ series: 's0', group: '2026-03-02' }] });
  expect([0, 1].map((group) => isDataSelected(chart, 0, group))).toEqual([false, true]);
  // The group comes back as a time in milliseconds, although the option gave it as text.
  expect(getInitialSelection(chart)).toMatchObject([{ group: new Date(2026, 2, 2).getTime() }]);
});

it('keeps the default style of a series when others are removed', () => {
  const chart = new PlainChart({ groups: ['a'], series: [{ id: 'won', items: [1] }] });
  // The only series is second in this list, so it must get index 1 and not its current position 0.
  chart.SeriesStyleArray = ['open', 'won'];
  // Drops whatever was derived from the earlier list of IDs.
  chart.getOptionsCache().clearCache();
  expect(getSeriesStyleIdx(chart, 0)).toBe(1);
});
