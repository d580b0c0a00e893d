/*
 * Checks the numbers behind the chart layout: the space beside the groups, the initial zoom, the
 * room for labels and the range of the value axis. Charts are built from small generated data, and
 * text measurement is replaced by a function that returns 10, so the expected results can be
 * worked out by hand and don't depend on fonts.
 */
import { expect, it } from 'vitest';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import type { ChartOptions } from '../chartOptions.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { getMinMaxVal } from './dataRange.ts';
import { adjustForLabels } from './labelRoom.ts';
import { applyInitialZooming, getXAxisViewportMinMax } from './xAxisRange.ts';
import { getAxisOffset } from './xAxisViewport.ts';

const groupsOf = (count: number) => Array.from({ length: count }, (_, index) => `g${index}`);

function chartOf(count: number, options: ChartOptions): PlainChart {
  // Item values are 1, 2, 3 and so on. The options are spread last, so a test can replace the
  // groups or series.
  const items = groupsOf(count).map((_, index) => index + 1);
  return new PlainChart({ groups: groupsOf(count), series: [{ id: 'one', items }], ...options });
}

it.each([
  { what: 'lines over 4 groups', count: 4, type: 'line', offset: 0.25 },
  { what: 'lines over 100 groups', count: 100, type: 'line', offset: 0.45 },
  { what: 'horizontal lines', count: 4, type: 'line', orientation: 'horizontal', offset: 0.1 },
  { what: 'bars', count: 4, type: 'bar', offset: 0.5 },
  { what: 'a single point', count: 1, type: 'line', offset: 0.5 },
  { what: 'steps centered on their groups', count: 4, type: 'line', lineType: 'centeredStepped', offset: 0.5 },
  { what: 'scrolling lines', count: 4, type: 'line', zoomAndScroll: 'live', offset: 0 },
] as const)('adds $offset groups of space beside $what', ({ count, offset, what: _, ...sample }) => {
  // The line type belongs in the style defaults, not in the chart options, so it is separated
  // here. A sample without one gets straight lines.
  const { lineType, ...options } = { lineType: 'straight' as const, ...sample };
  expect(getAxisOffset(chartOf(count, { ...options, styleDefaults: { lineType } }))).toBeCloseTo(offset, 10);
});

// Zooming to the last groups starts at 99 - 20.5 = 78.5, and a given end of 50 moves that to 29.5.
// A given start is kept and leaves the end open. Group g7 has index 7, and its bar starts half a
// group earlier, at 6.5.
it.each([
  // 400 px have room for 400 / (2 * 10) = 20 labels. With the offset of 0.5, 20.5 of the 99 steps between groups are
  // visible.
  { initialZooming: 'last', range: {}, min: 78.5, max: undefined },
  { initialZooming: 'first', range: {}, min: undefined, max: 20.5 },
  { initialZooming: 'last', range: { viewportMax: 50 }, min: 29.5, max: 50 },
  { initialZooming: 'last', range: { viewportMin: 5 }, min: 5, max: undefined },
  { initialZooming: 'last', range: { viewportStartGroup: 'g7' }, min: 6.5, max: undefined },
  { initialZooming: 'none', range: {}, min: undefined, max: undefined },
] as const)(
  'with initialZooming "$initialZooming" and the range $range, shows groups from $min to $max',
  ({ initialZooming, range, min, max }) => {
    const chart = chartOf(100, { type: 'bar', zoomAndScroll: 'live', initialZooming, xAxis: { ...range } });
    applyInitialZooming(chart, { w: 400, h: 200 }, () => 10);
    expect(getXAxisViewportMinMax(chart, false)).toEqual({ min, max });
  },
);

it('recalculates the initial zoom for each size, until the user zooms', () => {
  const chart = chartOf(100, { type: 'bar', zoomAndScroll: 'live', initialZooming: 'last' });
  applyInitialZooming(chart, { w: 400, h: 200 }, () => 10);
  applyInitialZooming(chart, { w: 800, h: 200 }, () => 10);
  // Twice the width has room for 40 labels, so 40.5 steps are visible and the range starts at 99 -
  // 40.5.
  expect(chart.getOptions().xAxis?.viewportMin).toBe(58.5);
  // There is room for 200 labels, more than the 100 groups, so the earlier zoom must be removed
  // and not just kept.
  applyInitialZooming(chart, { w: 4000, h: 200 }, () => 10);
  expect(chart.getOptions().xAxis?.viewportMin).toBeUndefined();

  // Imitates a zoom by the user: a viewport is set, and it is no longer marked as the initial one.
  // The next call must leave it alone.
  Object.assign(chart.getOptions(), { xAxis: { viewportMin: 3, viewportMax: 9 }, _initialZoomed: false });
  applyInitialZooming(chart, { w: 400, h: 200 }, () => 10);
  expect(getXAxisViewportMinMax(chart, false)).toEqual({ min: 3, max: 9 });
});

// The room is 10 values in vertical charts and 20 in horizontal ones. A bar up to 95 leaves 5 and
// is extended, one up to 80 leaves 20 and isn't. The horizontal bar leaves 15, which is less than
// 20. The negative bar leaves 2 below it, so its limit moves from -48 to -58, while the upper
// limit stays.
it.each([
  // With 100 values on 200 pixels, a label of 10 pixels takes up 5 values.
  { what: 'a bar that ends near the top', data: [0, 95], orientation: 'vertical', expected: [0, 105] },
  { what: 'a bar that ends far below the top', data: [0, 80], orientation: 'vertical', expected: [0, 80] },
  { what: 'a horizontal bar', data: [0, 85], orientation: 'horizontal', expected: [0, 105] },
  { what: 'negative bars', data: [-48, -10], orientation: 'vertical', global: [-50, 50], expected: [-58, -10] },
] as const)('makes enough room for the label of $what', ({ data, orientation, expected, global = [0, 100] }) => {
  const chart = chartOf(2, { type: 'bar', orientation, dataLabel: () => 'label' });
  // Without a scale in the options the axis is linear, so the two coordinate lookups aren't used
  // and can return undefined.
  const axis = {
    Options: {},
    getGlobalMin: () => global[0],
    getGlobalMax: () => global[1],
    getViewportMin: () => global[0],
    getViewportMax: () => global[1],
    getUnboundedCoordAt: () => undefined,
    getUnboundedValAt: () => undefined,
  };
  const options: AxisOptions = { dataMin: data[0], dataMax: data[1] };
  adjustForLabels(chart, axis, options, { type: 'y', length: 200 }, () => 10);
  expect([options.dataMin, options.dataMax]).toEqual(expected);
});

/**
 * Series b has both the smallest and the largest value, so hiding it changes both limits.
 */
const twoSeries = [
  { id: 'a', items: [1, 5, 2, 9] },
  { id: 'b', items: [2, -3, 40, 1] },
];

// Stacking gives 2 + 40 = 42 in the third group, while -3 is stacked apart from the positive 5.
// For the visible bars, half a group is added on each side, giving -1 to 1.9, which leaves out the
// third group at 2. The line goes from 2 to 9 between groups 2 and 3, so it leaves the range at
// 2.5 with a value of 5.5.
it.each<{ what: string; options: ChartOptions; range: readonly [number, number] }>([
  { what: 'all series', options: {}, range: [-3, 40] },
  { what: 'only visible series', options: { hiddenCategories: ['b'] }, range: [1, 9] },
  {
    what: 'hidden series if the axes do not rescale',
    options: { hiddenCategories: ['b'], hideAndShowBehavior: 'withoutRescale' },
    range: [-3, 40],
  },
  { what: 'all series if all are hidden', options: { hiddenCategories: ['a', 'b'] }, range: [-3, 40] },
  { what: 'stacks', options: { stack: 'on' }, range: [-3, 42] },
  {
    what: 'the visible bars',
    options: { zoomAndScroll: 'live', xAxis: { viewportMin: -0.5, viewportMax: 1.4 } },
    range: [-3, 5],
  },
  {
    what: 'lines up to the point where they leave the visible range',
    options: {
      type: 'line',
      zoomAndScroll: 'live',
      hiddenCategories: ['b'],
      xAxis: { viewportMin: 0, viewportMax: 2.5 },
    },
    range: [1, 5.5],
  },
  { what: 'a reference line', options: { yAxis: { referenceObjects: [{ value: 60 }] } }, range: [-3, 60] },
])('the range of a value axis includes $what', ({ options, range: [min, max] }) => {
  const chart = new PlainChart({ type: 'bar', groups: groupsOf(4), series: twoSeries, ...options });
  expect(getMinMaxVal(chart, 'y')).toEqual({ min, max });
});
