/*
 * Follows one list through measuring and resizing, each step building on the last, and checks the
 * default rendered range.
 */
import { expect, it } from 'vitest';
import { getDefaultRangeExtractor } from './range.ts';
import { RowPositions } from './rowPositions.ts';

it('estimates the positions of rows, and corrects them with measured heights', () => {
  const positions = new RowPositions(50);
  positions.count = 10_000;
  expect([positions.totalHeight, positions.indexAt(-5), positions.indexAt(149), positions.indexAt(1e9)]).toEqual([
    500_000, 0, 2, 9999,
  ]);
  // The first measured height replaces the estimate of 50 for all rows, so 10,000 rows now take
  // 400,000 pixels.
  expect([positions.measure(0, 40), positions.totalHeight]).toEqual([true, 400_000]);
  expect([positions.measure(1, 40), positions.measure(2, 100), positions.measure(2, 100)]).toEqual([
    false,
    true,
    false,
  ]);
  expect([positions.edgeOf(3), positions.indexAt(179), positions.indexAt(180), positions.totalHeight]).toEqual([
    180, 2, 3, 400_060,
  ]);
  positions.count = 2;
  expect([positions.totalHeight, positions.indexAt(1000)]).toEqual([80, 1]);
  // Shrinking to 2 rows discarded the height of 100 for row 2, so it counts as 40 again, and 4
  // rows take 160.
  positions.count = 4;
  expect(positions.totalHeight).toBe(160);
});

it.each([
  [
    { start: 0, end: 7 },
    { start: 0, end: 16 },
  ],
  [
    { start: 41, end: 48 },
    { start: 32, end: 56 },
  ],
  [
    { start: 43, end: 48 },
    { start: 32, end: 56 },
  ],
  [
    { start: 95, end: 100 },
    { start: 84, end: 100 },
  ],
])('renders additional rows beyond the edges of %j', (visible, drawn) => {
  // The overscan is 8 and the step 4, so a start of 43 gives 35, rounded down to 32.
  expect(getDefaultRangeExtractor()(visible, 100)).toEqual(drawn);
});
