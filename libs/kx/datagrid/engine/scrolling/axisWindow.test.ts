/*
 * Checks the pixel arithmetic of `AxisWindow` without a grid: each test builds a small window of
 * known sizes, changes it, and compares indexes and positions.
 */
import { expect, it } from 'vitest';
import { AxisWindow } from './axisWindow.ts';

function make({ first = 0, sizes = [30, 40, 50], count = 1000 } = {}) {
  const window = new AxisWindow(30);
  window.count = count;
  // Has to come before `append`, since a jump forgets all sizes. It puts the start at `first *
  // 30`.
  window.jump(first);
  window.append(sizes);
  return window;
}

it('finds positions and indexes, by real sizes inside the window and by the average outside', () => {
  const window = make({ first: 10 });
  expect([9, 10, 11, 13, 15].map((index) => window.positionOf(index))).toEqual([270, 300, 330, 420, 480]);
  expect([0, 299, 300, 329, 330, 419, 420, 480, 1e9].map((place) => window.indexAt(place))).toEqual([
    0, 9, 10, 10, 11, 12, 13, 15, 999,
  ]);
  // The drawn part ends at 300 + 120 = 420, and the 987 rows from 13 on count 30 each.
  expect(window.total).toBe(420 + 987 * 30);
});

it('keeps the start of the data at 0 if the first rows are smaller or larger than the average', () => {
  const window = make({ first: 2 });
  // Only 60 pixels were estimated for 70 pixels of rows, so the start would be -10 and everything
  // moves by 10.
  expect(window.prepend([50, 20])).toBe(10);
  expect([window.first, window.startPixel, window.positionOf(2)]).toEqual([0, 0, 70]);
});

it('forgets rows that are dropped at the start and at the end', () => {
  const window = make();
  window.isAtEnd = true;
  window.dropStart(1);
  window.dropEnd(1);
  expect([window.first, window.end, window.startPixel, window.endPixel, window.isAtEnd]).toEqual([1, 2, 30, 70, false]);
});

// At the edge, removing 8 to 10 drops one drawn row and moves the others by two averages, from 300
// to 240.
it.each([
  { name: 'inserted before', at: 2, by: 3, first: 13, places: [390, 420, 460, 510] },
  { name: 'inserted among them', at: 11, by: 2, first: 10, places: [300, 330, 360, 390, 430, 480] },
  { name: 'inserted after', at: 13, by: 2, first: 10, places: [300, 330, 370, 420] },
  { name: 'removed before', at: 2, by: -3, first: 7, places: [210, 240, 280, 330] },
  { name: 'removed at the edge', at: 8, by: -3, first: 8, places: [240, 280, 330] },
  { name: 'all removed', at: 5, by: -20, first: 5, places: [150] },
])('adjusts to rows that are inserted or removed: $name', ({ at, by, first, places }) => {
  const window = make({ first: 10 });
  window.shift(at, by);
  // The last place is the end of the window, hence one less.
  expect([window.first, window.length]).toEqual([first, places.length - 1]);
  expect(places.map((_place, index) => window.positionOf(first + index))).toEqual(places);
});
