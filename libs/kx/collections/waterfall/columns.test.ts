import { expect, it } from 'vitest';
import { findCardAtTop, fitColumns, placeCards } from './columns.ts';

it.each([
  [360, 2, 156],
  [171, 1, 139],
  [800, 5, 140.8],
])('a width of %i results in %i columns, with cards that are %d wide', (width, count, cardWidth) => {
  expect(fitColumns(width, 140, 16)).toEqual({ count, cardWidth });
});

it('each card is placed in the shortest column', () => {
  const { places, bottoms } = placeCards([100, 40, 50, 30], { count: 2, cardWidth: 150 }, 10);
  expect(places).toEqual([
    { column: 0, start: 10, top: 10 },
    { column: 1, start: 170, top: 10 },
    { column: 1, start: 170, top: 60 },
    { column: 0, start: 10, top: 120 },
  ]);
  expect(bottoms).toEqual([120, 120, 120, 160]);
});

it('a held card stays in its column, unless there are fewer columns now', () => {
  const placeIn = (count: number) =>
    placeCards([100, 40, 50], { count, cardWidth: 150 }, 10, { index: 2, column: 0 }).places[2];
  expect([placeIn(2), placeIn(3)]).toMatchObject([
    { column: 0, top: 120 },
    { column: 0, top: 120 },
  ]);
  const { places } = placeCards([100, 40], { count: 1, cardWidth: 150 }, 10, { index: 1, column: 2 });
  expect(places[1]).toMatchObject({ column: 0, top: 120 });
});

it.each([
  [0, 0],
  [100, 0],
  [200, 0],
  [300, 2],
])('at a scroll position of %i pixels, card %i is at the top', (y, index) => {
  const tops = [0, 0, 250, 180];
  expect(findCardAtTop(tops.length, (at) => tops[at] ?? 0, y)).toBe(index);
});
