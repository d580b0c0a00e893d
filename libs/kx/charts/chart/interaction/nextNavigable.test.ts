/*
 * Checks which item an arrow key leads to in line, polar, stacked bar and scatter charts. Each row
 * of the table gives the chart options, the item to start from, the key and the expected item,
 * with items written as "series/group". The rows share the same data, from which `newChart` builds
 * simple peers that have just a position and their indices. `findNextNavigable` then runs on these
 * peers, without anything being drawn.
 */
import { expect, it } from 'vitest';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { ChartOptions } from '../chartOptions.ts';
import type { ChartPeer } from '../contract.ts';
import { getVal } from '../data/items.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { findNextNavigable } from './nextNavigable.ts';

const keys = { left: 37, up: 38, right: 39, down: 40 } as const;

/** The groups are 10 apart, and items are as high as their values. A missing value is a gap. */
function newChart(options: ChartOptions): PlainChart {
  const chart = new PlainChart({ groups: ['a', 'b', 'c'], ...options });
  const hasHorizontalBars = options.orientation === 'horizontal';
  const series = [...(options.series ?? []).keys()];
  chart.peers = series.flatMap((index) =>
    [0, 1, 2].flatMap((group): ChartPeer[] => {
      const value = getVal(chart, index, group);
      // Without a peer, a gap can't be reached: series 1 of `lines` has peers for groups 0 and 2
      // only.
      if (value === undefined) return [];
      // Screen coordinates grow downwards, so values are negated to put higher ones further up: 5
      // is at y = -5, above 3 at y = -3. With horizontal bars, values run along x and groups go
      // down.
      const point = hasHorizontalBars ? { x: value, y: 10 * group } : { x: 10 * group, y: -value };
      return [
        {
          getSeriesIndex: () => index,
          getGroupIndex: () => group,
          getNestedDataItemIndex: () => -1,
          getSeries: () => index,
          getGroup: () => group,
          getDataItemId: () => undefined,
          isDrillable: () => false,
          isNavigable: () => true,
          getDataPosition: () => point,
          getKeyboardBoundingBox: () => new Rectangle(point.x, point.y, 1, 1),
        },
      ];
    }),
  );
  return chart;
}

/**
 * The first line crosses the others. In group 0 the series are at 1, 2 and 3, so series 2 is on
 * top, but in group 1 series 0 is on top with 5. Moving up from 2/1 therefore leads to 0/1, which
 * shows that position counts and not the order of the series.
 */
const lines = [{ items: [1, 5, 1] }, { items: [2, null, 2] }, { items: [3, 3, 3] }];

it.each<[string, ChartOptions, from: string, key: keyof typeof keys, to: string, isRightToLeft?: boolean]>([
  ['moves along a line to the next group', { type: 'line' }, '0/0', 'right', '0/1'],
  ['skips a gap in a line', { type: 'line' }, '1/0', 'right', '1/2'],
  ['stays at the end of a line', { type: 'line' }, '0/2', 'right', '0/2'],
  ['moves along a line in right-to-left languages', { type: 'line' }, '0/0', 'left', '0/1', true],
  ['moves up to the line above at the same group', { type: 'line' }, '2/1', 'up', '0/1'],
  ['moves down to the line below at the same group', { type: 'line' }, '2/0', 'down', '1/0'],
  [
    'moves from the end of a polar chart to its start',
    { type: 'line', coordinateSystem: 'polar' },
    '0/2',
    'right',
    '0/0',
  ],
  ['moves outwards in a polar chart', { type: 'line', coordinateSystem: 'polar' }, '0/0', 'up', '1/0'],
  [
    'moves down to the next group of horizontal stacks',
    { type: 'bar', stack: 'on', orientation: 'horizontal' },
    '0/0',
    'down',
    '0/1',
  ],
  [
    'moves right within a horizontal stack',
    { type: 'bar', stack: 'on', orientation: 'horizontal' },
    '0/0',
    'right',
    '1/0',
  ],
  ['moves from a point to the nearest one', { type: 'scatter' }, '0/1', 'down', '2/1'],
])('%s', (_what, options, from, key, to, isRightToLeft = false) => {
  const chart = newChart({ series: lines, ...options });
  // A missing peer becomes "undefined/undefined", which matches none of the expected names.
  const nameOf = (peer: ChartPeer | undefined) => `${peer?.getSeriesIndex()}/${peer?.getGroupIndex()}`;
  const current = chart.peers.find((peer) => nameOf(peer) === from);
  if (!current) throw new Error(`There is no item ${from}`);
  expect(nameOf(findNextNavigable(chart, current, { keyCode: keys[key] }, isRightToLeft))).toBe(to);
});
