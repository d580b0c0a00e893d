/*
 * Checks the widths and offsets of bars against a chart whose x axis is faked, so that the
 * expected pixels can be worked out by hand. The helper sets up the axis, and each case varies
 * only the series and a few options. The table compares one width and both offset maps for the
 * second group, and the last test covers groups whose bars differ in size.
 */
import { expect, it } from 'vitest';
import type { ChartOptions } from '../chartOptions.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { getBarCategoryOffsetMap, getBarWidth } from './bars.ts';

/**
 * Stands in for the axis methods that the bar code has no need of. If a change makes it call one
 * of them, the test fails at once instead of computing with a made-up value.
 */
const unused = () => {
  throw new Error('Bars must not call this');
};

/** Each group is 100 pixels wide, and its bars take up 60 of them. */
function chartOf(options: ChartOptions): PlainChart {
  // The cap of 1000 pixels is far above any width here, so it never decides a result.
  const chart = new PlainChart({ styleDefaults: { barGapRatio: 0.4, maxBarWidth: 1000 }, ...options });
  const count = options.groups?.length ?? 1;
  chart.xAxis = {
    Options: {},
    isGroupAxis: () => true,
    // With two groups, the axis is 200 pixels long and spans 2 units, from -0.5 to 1.5. That gives
    // 200 * 1 * (1 - 0.4) / 2 = 60 pixels for bars.
    getLength: () => 100 * count,
    getLinearViewportMin: () => -0.5,
    getLinearViewportMax: () => count - 0.5,
    getLinearGlobalMin: () => -0.5,
    getLinearGlobalMax: () => count - 0.5,
    getPosition: unused,
    isFullViewport: unused,
    getCoordAt: unused,
    getBoundedCoordAt: unused,
    getUnboundedCoordAt: unused,
    getValAt: unused,
    getUnboundedValAt: unused,
    getUnboundedLinearValAt: unused,
    actualToLinear: unused,
    linearToActual: unused,
    getBaselineCoord: unused,
    getMajorTickCoords: unused,
    getMinorTickCoords: unused,
    getGlobalMin: unused,
    getGlobalMax: unused,
    getViewportMin: unused,
    getViewportMax: unused,
    getDataMin: unused,
    getDataMax: unused,
    getMajorIncrement: unused,
    getMinExtent: unused,
    getMinCoord: unused,
    getMaxCoord: unused,
    getLeftOverflow: unused,
    getRightOverflow: unused,
  };
  return chart;
}

const y2 = { assignedToY2: 'on' } as const;

it.each([
  { what: 'side by side', series: [{}, {}, y2], width: 20, y: [-30, -10], y2: [10] },
  { what: 'one stack', series: [{}, {}], stack: 'on', width: 60, y: [-30], y2: [] },
  { what: 'a stack for each axis', series: [{}, {}, y2], stack: 'on', width: 30, y: [-30], y2: [0] },
  { what: 'in separate parts', series: [{}, {}, y2], splitDualY: 'on', width: 30, y: [-30, 0], y2: [-15] },
  { what: 'without hidden series', series: [{}, { visibility: 'hidden' }, {}], width: 30, y: [-30, 0], y2: [] },
] as const)('places the bars of a group: $what', ({ series, width, y, y2: second, what: _, ...options }) => {
  const chart = chartOf({
    groups: ['a', 'b'],
    series: series.map((seriesOptions) => ({ items: [1, 2], ...seriesOptions })),
    ...options,
  });
  expect(getBarWidth(chart, 0, 1)).toBeCloseTo(width);
  const offsets = getBarCategoryOffsetMap(chart, 1);
  expect([...offsets.y.values()].map(Math.round)).toEqual(y);
  expect([...offsets.y2.values()].map(Math.round)).toEqual(second);
});

it('makes bars as wide as their items request', () => {
  const items = [
    { value: 1, z: 1 },
    { value: 1, z: 3 },
  ];
  // The expected widths are 1/2 and 3/2 of the usual 60 pixels, in proportion to z.
  const chart = chartOf({ groups: ['a', 'b'], series: [{ items }] });
  expect([0, 1].map((group) => Math.round(getBarWidth(chart, 0, group)))).toEqual([30, 90]);
});
