import { expect, it } from 'vitest';
import { AxisWindow } from './axisWindow.ts';

function make({ first = 0, sizes = [30, 40, 50], count = 1000 } = {}) {
  const window = new AxisWindow(30);
  window.count = count;
  window.jump(first);
  window.append(sizes);
  return window;
}

it('Finds places and indexes, inside by the real sizes and outside by the average', () => {
  const window = make({ first: 10 });
  expect([9, 10, 11, 13, 15].map((index) => window.placeOf(index))).toEqual([270, 300, 330, 420, 480]);
  expect([0, 299, 300, 329, 330, 419, 420, 480, 1e9].map((place) => window.indexAt(place))).toEqual([
    0, 9, 10, 10, 11, 12, 13, 15, 999,
  ]);
  expect(window.total).toBe(420 + 987 * 30);
});

it('Begins at 0 when the first row turns out to be lower or higher than the average', () => {
  const window = make({ first: 2 });
  expect(window.prepend([50, 20])).toBe(10);
  expect([window.first, window.startPixel, window.placeOf(2)]).toEqual([0, 0, 70]);
});

it('Forgets what goes out of sight', () => {
  const window = make();
  window.isAtEnd = true;
  window.dropStart(1);
  window.dropEnd(1);
  expect([window.first, window.end, window.startPixel, window.endPixel, window.isAtEnd]).toEqual([1, 2, 30, 70, false]);
});

it.each([
  { name: 'before', at: 2, by: 3, first: 13, places: [390, 420, 460, 510] },
  { name: 'among them', at: 11, by: 2, first: 10, places: [300, 330, 360, 390, 430, 480] },
  { name: 'behind', at: 13, by: 2, first: 10, places: [300, 330, 370, 420] },
  { name: 'gone before', at: 2, by: -3, first: 7, places: [210, 240, 280, 330] },
  { name: 'gone at the edge', at: 8, by: -3, first: 8, places: [240, 280, 330] },
  { name: 'all gone', at: 5, by: -20, first: 5, places: [150] },
])('Follows rows that come and go: $name', ({ at, by, first, places }) => {
  const window = make({ first: 10 });
  window.shift(at, by);
  expect([window.first, window.length]).toEqual([first, places.length - 1]);
  expect(places.map((_place, index) => window.placeOf(first + index))).toEqual(places);
});
