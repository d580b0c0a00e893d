import { expect, it } from 'vitest';
import { getDefaultRangeExtractor } from './range.ts';
import { RowPositions } from './rowPositions.ts';

it('estimates the positions of rows, and corrects them with measured heights', () => {
  const places = new RowPositions(50);
  places.count = 10_000;
  expect([places.end, places.indexAt(-5), places.indexAt(149), places.indexAt(1e9)]).toEqual([500_000, 0, 2, 9999]);
  expect([places.measure(0, 40), places.end]).toEqual([true, 400_000]);
  expect([places.measure(1, 40), places.measure(2, 100), places.measure(2, 100)]).toEqual([false, true, false]);
  expect([places.edgeOf(3), places.indexAt(179), places.indexAt(180), places.end]).toEqual([180, 2, 3, 400_060]);
  places.count = 2;
  expect([places.end, places.indexAt(1000)]).toEqual([80, 1]);
  places.count = 4;
  expect(places.end).toBe(160);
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
  expect(getDefaultRangeExtractor()(visible, 100)).toEqual(drawn);
});
