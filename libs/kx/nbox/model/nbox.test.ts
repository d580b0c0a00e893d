/*
 * Tests the calculations behind the grid without rendering anything: cells, grouping, the look of
 * groups, the order of nodes and the placement of bubbles. Most tests build an NBoxModel from the
 * shared options and compare its results with values worked out by hand. The layout functions are
 * called directly with plain numbers.
 */
import { expect, test } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { NBoxNodeOptions, NBoxOptions } from '../nboxOptions.ts';
import { layoutGroups } from './forceLayout.ts';
import { type Grid, getCellDims } from './grid.ts';
import { getGroupLook } from './groups.ts';
import { NBoxModel } from './nboxModel.ts';
import { spreadOut } from './spreadOut.ts';

const band = (...ids: readonly string[]) => ids.map((id) => ({ id }));
/**
 * By default a node lies in the cell with index 0; the extra properties come last and can override
 * that.
 */
const node = (id: string, more: Partial<NBoxNodeOptions> = {}): NBoxNodeOptions => ({
  id,
  row: 'low',
  column: 'a',
  ...more,
});
/**
 * Two rows and three columns make six cells, numbered row by row: row "high" and column "b" have
 * the index 1 * 3 + 1 = 4.
 */
const options: NBoxOptions = { rows: band('low', 'high'), columns: band('a', 'b', 'c') };

test('has a cell for each row and column, with its latest description', () => {
  const cell = (row: string, column: string, label: string) => ({ row, column, label });
  // The second description of the same cell replaces the first, and the one for an unknown row is
  // dropped.
  const cells = [cell('high', 'a', 'old'), cell('high', 'a', 'new'), cell('none', 'a', 'lost')];
  const model = new NBoxModel({ ...options, cells });
  expect(model.cells.map(({ label }) => label)).toEqual([undefined, undefined, undefined, 'new', undefined, undefined]);
  expect([model.getCellIndex('high', 'b'), model.getCellIndex('none', 'b')]).toEqual([4, undefined]);
});

test('shrinks the cells beside a maximized one, and ignores unknown rows and columns to maximize', () => {
  const model = new NBoxModel({ ...options, maximizedRow: 'high', maximizedColumn: 'b' });
  expect(model.cells.map((_, index) => model.isMaximized(index))).toEqual([false, false, false, false, true, false]);
  expect(model.isMinimized(3)).toBe(true);
  // Column "b" exists, but one unknown name is enough to ignore both, so no cell is minimized.
  const wrong = new NBoxModel({ ...options, maximizedRow: 'none', maximizedColumn: 'b' });
  expect([wrong.hasInvalidMaximum, wrong.maximizedColumn, wrong.isMinimized(0)]).toEqual([true, undefined, false]);
});

/**
 * In an area of 400 by 600, the preferred 40 stays below the limits of 600 / 9 and 400 / 3, so
 * it's used as it is. That leaves 600 - 3 * 40 = 480 for the large row and 400 - 40 = 360 for the
 * large column.
 */
const grid: Grid = { rows: 4, columns: 2, maximizedRow: 1, maximizedColumn: 1, reducedSize: 40, isRightToLeft: false };
test.each<[string, Partial<Grid>, row: number, column: number, expected: number[]]>([
  ['below the large one', {}, 0, 0, [0, 560, 200, 40]],
  ['the large one', {}, 1, 1, [40, 80, 360, 480]],
  ['above it', {}, 3, 1, [200, 0, 200, 40]],
  ['from right to left', { isRightToLeft: true }, 1, 0, [360, 80, 40, 480]],
  ['in a plain grid', { maximizedRow: undefined, maximizedColumn: undefined }, 0, 1, [200, 450, 200, 150]],
])('places the cells: %s', (_name, settings, row, column, expected) => {
  // Rows are counted from the bottom while y grows downward, so row 0 with a height of 40 starts
  // at y = 560. Outside the large row, both columns are 200 wide.
  const { x, y, w, h } = getCellDims({ ...grid, ...settings }, row, column, new Rectangle(0, 0, 400, 600));
  expect([x, y, w, h]).toEqual(expected);
});

test('merges small groups, and leaves out hidden nodes except when it calculates the threshold', () => {
  const groupCategories = ['x', 'x', 'x', 'x', 'x', 'x', 'y', 'z'];
  const nodes = groupCategories.map((groupCategory, index) =>
    node(String(index), { groupCategory, categories: [String(index)] }),
  );
  // Each node has its own index as its category, so hiding "0" removes exactly one node, and group
  // x keeps five of its six.
  const grouped: NBoxOptions = { ...options, nodes, groupBehavior: 'withinCell', hiddenCategories: ['0'] };
  const groupsOf = (otherThreshold: number) =>
    new NBoxModel({ ...grouped, otherThreshold }).groups.map(({ id, members }) => [id, members.length]);
  // The threshold is a share of all eight nodes: 0.125 * 8 = 1 merges nothing, whereas 0.25 * 8 =
  // 2 merges y and z, which have one member each.
  expect(groupsOf(0.125)).toEqual([
    ['0:x', 5],
    ['0:y', 1],
    ['0:z', 1],
  ]);
  expect(groupsOf(0.25)).toEqual([
    ['0:x', 5],
    ['0:other', 2],
  ]);
  // The id of a group stands for its members, here node 6. That node is also given directly but
  // appears once in the result.
  expect(new NBoxModel(grouped).toNodeIds(['0:y', '3', '6'])).toEqual(['3', '6']);
});

test('gives a group the appearance that all its members have in common', () => {
  const look = { groupAttributes: undefined, color: 'grey', indicatorColor: undefined, otherColor: 'black', icon: {} };
  const group = { id: 'x', category: 'x', cell: undefined, members: [], isOther: false };
  const colors = (...all: readonly string[]) => all.map((color) => node(color, { color }));
  expect(getGroupLook(group, colors('red', 'red'), look).color).toBe('red');
  expect(getGroupLook(group, colors('red', 'blue'), look).color).toBe('grey');
  // The group of merged ones gets its own color even if all members agree on another.
  expect(getGroupLook({ ...group, isOther: true }, colors('red', 'red'), look).color).toBe('black');
  const icons = ['red', 'blue'].map((color) =>
    node(color, { indicatorIcon: { color, shape: 'star', source: `${color}.png`, width: 9 } }),
  );
  // The shape is common to both. The colors differ and there's no default color, so none is set.
  // The size comes from the first icon, and the image is left out.
  expect(getGroupLook(group, icons, look).icon).toEqual({ shape: 'star', width: 9 });
});

test('shows the highlighted and selected nodes of a cell first', () => {
  const nodes = ['a', 'b', 'c', 'd'].map((id) => node(id, { categories: id === 'c' || id === 'd' ? ['key'] : [] }));
  const model = new NBoxModel({ ...options, nodes, highlightedCategories: ['key'], selection: ['b', 'd'] });
  // Node d is highlighted and selected, c only highlighted, b only selected and a neither.
  // Highlighting thus counts more than selection.
  expect(model.getNodesByCell().get(0)).toEqual([3, 2, 1, 0]);
  expect([model.getCount(0), model.getHighlightedCount(0)]).toEqual([4, 2]);
});

test('places bubbles side by side in a wide cell, and separates bubbles at the same point', () => {
  const { positions, scale } = layoutGroups(
    [
      { id: 'x', size: 4 },
      { id: 'y', size: 1 },
    ],
    200,
    100,
  );
  const [x, y] = [positions.get('x'), positions.get('y')];
  // The sides are the square roots of the sizes, 2 and 1, so the squares touch at a distance of (2
  // + 1) / 2 = 1.5.
  expect([Math.abs((x?.x ?? 0) - (y?.x ?? 0)), (x?.y ?? 0) - (y?.y ?? 0)]).toEqual([
    expect.closeTo(1.5, 1),
    expect.closeTo(0, 1),
  ]);
  // Side by side they are about 3 wide and 2 high. The height is the limit: 100 / 2 = 50 is less
  // than 200 / 3.
  expect(scale).toBeCloseTo(50, -1);
  const same = layoutGroups(
    Array.from({ length: 3 }, (_, index) => ({ id: String(index), size: 1 })),
    100,
    100,
  );
  // A distance of zero would lead to a division by zero and to coordinates that aren't numbers.
  // The sum is finite only if both coordinates are.
  expect([...same.positions.values()].every((place) => Number.isFinite(place.x + place.y))).toBe(true);
});

test('moves overlapping bubbles apart, and leaves the others where they are', () => {
  const grid = new Rectangle(0, 0, 300, 210);
  const alone = { x: 40, y: 40, side: 20 };
  // Eight squares lie almost on top of each other, far from the single one, which therefore has no
  // reason to move.
  const crowd = Array.from({ length: 8 }, (_, index) => ({ x: 200 + index * 1e-9, y: 190, side: 30 }));
  const places = spreadOut([alone, ...crowd], grid);
  expect(places[0]).toEqual(alone);
  for (const [index, { x, y, side }] of places.entries()) {
    for (const other of places.slice(index + 1)) {
      // Two squares are apart if the larger of their distances along the axes exceeds half the sum
      // of their sides, which is 30 within the crowd.
      expect(Math.max(Math.abs(other.x - x), Math.abs(other.y - y))).toBeGreaterThan((side + other.side) / 2);
    }
  }
});
