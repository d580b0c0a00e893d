/*
 * Tests the cube from its rows to the grid: aggregation into cells, the order of headers, pivoting
 * of levels, and the data source that serves headers and cells. Most expectations are small enough
 * to work out by hand from the deals below.
 */
import { expect, test, vi } from 'vitest';
import {
  Cube,
  CubeAggregation,
  CubeDataGridDataSource,
  type CubeDataValue,
  type CubeLevel,
  PivotType,
} from '../ids/kxcube.ts';

/**
 * The amounts are different powers of two, so a sum reveals its rows: 11 can only be 1 + 2 + 8.
 */
const deals = [
  { year: 2025, region: 'North', product: 'Pumps', amount: 1, units: 2 },
  { year: 2025, region: 'South', product: 'Pumps', amount: 2, units: 2 },
  { year: 2026, region: 'North', product: 'Pumps', amount: 4, units: 3 },
  { year: 2025, region: 'North', product: 'Fans', amount: 8, units: 5 },
];

const by = (...names: string[]): CubeLevel[] => names.map((attribute) => ({ attribute }));
/**
 * Asks for more than there is. The grid test expects the count to be cut to the 3 existing rows.
 */
const all = { start: 0, count: 9 };

const layout = () => [
  { axis: 0, levels: by('year') },
  { axis: 1, levels: by('region', 'product') },
];

test('aggregates rows in cells, and moves levels between axes', () => {
  const cube = new Cube(deals, layout(), [{ attribute: 'amount' }]);
  const [columns, rows] = cube.getAxes();
  expect([columns?.getExtent(), rows?.getExtent(), rows?.getHeader(1, 0)]).toEqual([
    2,
    3,
    { value: 'North', start: 0, extent: 2 },
  ]);
  // The outer list follows axis 0, the years. The inner one holds North Pumps, North Fans and
  // South Pumps. Cells without deals are undefined.
  expect(cube.getValues([{ count: 2 }, { count: 3 }])).toEqual([
    [1, 8, 2],
    [4, undefined, undefined],
  ]);
  // Moves the product to a page axis, whose pages are selected by their index.
  expect(cube.pivot(1, 1, 2, 0)).toBe(true);
  // Without a third index the first page counts, which is Pumps. Page 1 is Fans, sold only in the
  // North.
  expect([cube.getValues([0, { count: 2 }]), cube.getValues([0, { count: 2 }, 1])]).toEqual([
    [[1, 2]],
    [[8, undefined]],
  ]);
  expect(cube.pivot(7, 0, 0, 0)).toBe(false);
});

test('keeps the same order of values below each header', () => {
  // B2 precedes B1 here, but 1 came before 2 below A, and B has to follow that order.
  const rows = ['A1', 'A2', 'B2', 'B1'].map(([side, size]) => ({ side, size }));
  const [, axis] = new Cube(rows, [{ axis: 1, levels: by('side', 'size') }], []).getAxes();
  expect([0, 1, 2, 3].map((index) => axis?.getPath(index)?.join(''))).toEqual(['A1', 'A2', 'B1', 'B2']);
});

test('shows several data values side by side', () => {
  const levels: CubeLevel[] = [{ attribute: 'year' }, { dataValue: true }];
  const values: CubeDataValue[] = [{ attribute: 'amount' }, { attribute: 'units', aggregation: 'max' }];
  const cube = new Cube(deals, [{ axis: 0, levels }], values);
  // Each year has two columns, the summed amount and the largest number of units: 11 and 5 for
  // 2025, then 4 and 3 for 2026.
  expect(cube.getValues([{ count: 4 }, 0])).toEqual([[11], [5], [4], [3]]);
});

// Index 9 doesn't exist, so there is nothing to swap with and A goes to the end.
test.each([
  [PivotType.BEFORE, 2, 'BAC'],
  [PivotType.AFTER, 2, 'BCA'],
  [PivotType.SWAP, 2, 'CBA'],
  [PivotType.SWAP, 9, 'BCA'],
])('pivoting the first of the levels ABC with "%s" at index %i results in %s', (type, to, order) => {
  const cube = new Cube([], [{ axis: 0, levels: by('A', 'B', 'C') }], []);
  cube.pivot(0, 0, 0, to, type);
  expect(cube.layout[0]?.levels.map((level) => ('attribute' in level ? level.attribute : '')).join('')).toBe(order);
});

// For the variance of 2, 4 and 9 the mean is 5 and the squared differences add up to 9 + 1 + 16 =
// 26. Divided by 3 - 1, that gives 13.
test.each([
  [CubeAggregation.SUM, [1, 2, 'x'], Number.NaN],
  [CubeAggregation.COUNT, [1, null, 'x', 0], 3],
  [CubeAggregation.AVERAGE, [2, 4, 9], 5],
  [CubeAggregation.AVERAGE, [100, 'n/a', 200], Number.NaN],
  [CubeAggregation.VARIANCE, [2, 4, 9], 13],
  [CubeAggregation.STDDEV, [7], 0],
  [CubeAggregation.FIRST, [undefined, 'b', 'c'], 'b'],
  [CubeAggregation.MIN, [3, null, -1], -1],
  [CubeAggregation.NONE, [3], null],
])('calculates "%s" of %j', (aggregation, values, result) => {
  const cube = new Cube(
    values.map((amount) => ({ amount })),
    [],
    [{ attribute: 'amount', aggregation }],
  );
  // Without axes, the rows all fall into a single cell.
  expect(cube.getValues()).toEqual([[result]]);
});

test('provides the headers and cells of a grid', () => {
  const source = new CubeDataGridDataSource(new Cube(deals, layout(), [{ attribute: 'amount' }]));
  const success = vi.fn();
  // Nothing is awaited, so `success` has to be called before `fetchCells` returns.
  source.fetchCells([{ axis: 'row', ...all }], { success });
  const [[cells]] = success.mock.calls as [[{ getData(place: object): unknown; getCount(axis: string): number }]];
  // The data source gives null for a cell without deals, where `getValues` gives undefined.
  expect([cells.getCount('row'), cells.getData({ row: 1, column: 0 }), cells.getData({ row: 2, column: 1 })]).toEqual([
    3,
    8,
    null,
  ]);
  source.fetchHeaders({ axis: 'row', ...all }, { success });
  const headers = success.mock.calls[1]?.[0];
  // North spans rows 0 and 1, so index 1 finds it on level 0 as well.
  expect([headers.getLevelCount(), headers.getData(1, 0), headers.getExtent(0, 0), headers.getData(1, 1)]).toEqual([
    2,
    'North',
    2,
    'Fans',
  ]);
});
