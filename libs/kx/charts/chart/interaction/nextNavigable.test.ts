import { expect, it } from 'vitest';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { ChartOptions } from '../chartOptions.ts';
import type { ChartPeer } from '../contract.ts';
import { getVal } from '../data/items.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { findNextNavigable } from './nextNavigable.ts';

const keys = { left: 37, up: 38, right: 39, down: 40 } as const;

/** Items stand 10 apart, group by group, and as high as their value. A missing value leaves a gap. */
function newChart(options: ChartOptions): PlainChart {
  const chart = new PlainChart({ groups: ['a', 'b', 'c'], ...options });
  const isFlat = options.orientation === 'horizontal';
  const series = [...(options.series ?? []).keys()];
  chart.peers = series.flatMap((index) =>
    [0, 1, 2].flatMap((group): ChartPeer[] => {
      const value = getVal(chart, index, group);
      if (value === undefined) return [];
      const point = isFlat ? { x: value, y: 10 * group } : { x: 10 * group, y: -value };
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

const lines = [{ items: [1, 5, 1] }, { items: [2, null, 2] }, { items: [3, 3, 3] }];

it.each<[string, ChartOptions, from: string, key: keyof typeof keys, to: string, isRightToLeft?: boolean]>([
  ['a line goes on to the next group', { type: 'line' }, '0/0', 'right', '0/1'],
  ['a line leaves out a gap', { type: 'line' }, '1/0', 'right', '1/2'],
  ['a line ends', { type: 'line' }, '0/2', 'right', '0/2'],
  ['a line read to the left', { type: 'line' }, '0/0', 'left', '0/1', true],
  ['up is the line that lies higher there', { type: 'line' }, '2/1', 'up', '0/1'],
  ['down is the line that lies lower there', { type: 'line' }, '2/0', 'down', '1/0'],
  ['a circle has no end', { type: 'line', coordinateSystem: 'polar' }, '0/2', 'right', '0/0'],
  ['outwards on a circle', { type: 'line', coordinateSystem: 'polar' }, '0/0', 'up', '1/0'],
  [
    'lying stacks go down to the next group',
    { type: 'bar', stack: 'on', orientation: 'horizontal' },
    '0/0',
    'down',
    '0/1',
  ],
  ['lying stacks grow to the right', { type: 'bar', stack: 'on', orientation: 'horizontal' }, '0/0', 'right', '1/0'],
  ['a point leads to the nearest one', { type: 'scatter' }, '0/1', 'down', '2/1'],
])('%s', (_what, options, from, key, to, isRightToLeft = false) => {
  const chart = newChart({ series: lines, ...options });
  const nameOf = (peer: ChartPeer | undefined) => `${peer?.getSeriesIndex()}/${peer?.getGroupIndex()}`;
  const current = chart.peers.find((peer) => nameOf(peer) === from);
  if (!current) throw new Error(`There is no item ${from}`);
  expect(nameOf(findNextNavigable(chart, current, { keyCode: keys[key] }, isRightToLeft))).toBe(to);
});
