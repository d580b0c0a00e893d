import { describe, expect, it } from 'vitest';
import { getDurationLevels } from './durationLevels.ts';
import { type ItemExtent, placeItem } from './itemPlaces.ts';
import { Pages } from './pages.ts';
import { stack } from './stacking.ts';

describe('bubbles', () => {
  const at = (from: number, to: number, size = 20) => ({ from, to, size });

  it.each([
    ['at the same place, one above the other', [at(0, 50), at(0, 50), at(0, 50)], [10, 35, 60]],
    ['that only touch', [at(0, 50), at(50, 90)], [10, 35]],
    ['beside each other', [at(0, 50), at(51, 90)], [10, 10]],
    ['in a gap that is high enough', [at(0, 30), at(0, 90), at(40, 60)], [10, 35, 10]],
    ['never over one that begins above them', [at(0, 30), at(0, 90), at(40, 60, 30)], [10, 35, 60]],
  ])('are stacked %s', (_, bubbles, places) => {
    expect(stack(bubbles, 10, 5)).toEqual(places);
  });

  const event: ItemExtent = { from: 100, to: 100, isSpan: false, width: 60, height: 32 };
  const span: ItemExtent = { from: 100, to: 140, isSpan: true, width: 60, height: 32 };
  const long: ItemExtent = { ...span, to: 200 };
  it.each<[string, ItemExtent, object, Parameters<typeof placeItem>[3]?]>([
    ['over its date', event, { location: 100, along: 84, length: 60 }],
    ['inside the range at its end', { ...event, from: 395, to: 395 }, { location: 395, along: 340 }],
    ['with its line in its bar', { ...event, to: 300 }, { location: 110 }],
    ['with its line in the middle of a short bar', { ...event, to: 106 }, { location: 103 }],
    ['with a text that has room in its span', long, { along: 100, length: 100, contentAt: 0 }],
    ['with a text behind its span', span, { along: 100, length: 104, cardLength: 40, contentAt: 44 }],
    [
      'with a text before its span at the end',
      { ...span, from: 350, to: 390 },
      { along: 286, cardAt: 64, contentAt: 0 },
    ],
    ['with a text before its span where it would leave the view', span, { along: 36 }, { from: 30, to: 190 }],
    [
      'with a text behind its span where the view has room on neither side',
      span,
      { along: 100 },
      { from: 50, to: 190 },
    ],
    [
      'with a text behind a span that ends on the page',
      long,
      { along: 100, contentAt: 104 },
      { from: 150, to: 300, isPage: true },
    ],
    [
      'with a text before a span that begins on the page',
      long,
      { along: 36, cardAt: 64, contentAt: 0 },
      { from: 0, to: 150, isPage: true },
    ],
    [
      'with a text in a span that has enough of it on the page',
      long,
      { along: 100, length: 100 },
      { from: 130, to: 300, isPage: true },
    ],
    [
      'with a text in a span where the page has no room beside it',
      long,
      { along: 100, length: 100 },
      { from: 80, to: 150, isPage: true },
    ],
    ['as long as it can be seen', { ...span, to: 101, width: 5 }, { length: 12 }],
  ])('stand %s', (_, item, place, view) => {
    expect(placeItem(item, 400, false, view)).toMatchObject(place);
  });
});

it('bars that overlap have different levels, and the lowest that is free', () => {
  const spans = [
    { start: 0, end: 10 },
    { start: 2, end: 20 },
    { start: 5, end: 8 },
    { start: 10, end: 12 },
    { start: 13, end: 15 },
  ];
  expect(getDurationLevels(spans)).toEqual([1, 2, 3, 3, 1]);
});

it('pages are turned from one end of the range to the other, begin at intervals, and leave out nothing', () => {
  const getNeighbours = (time: number) => [Math.floor(time / 10) * 10, Math.floor(time / 10) * 10 + 10] as const;
  const pages = new Pages({ start: 0, end: 100 }, { start: 36, end: 56 }, getNeighbours);
  const turn = (step: () => void) => {
    step();
    return [pages.getStart(), pages.canGoBack(), pages.canGoOn()];
  };
  expect(turn(() => pages.goOn())).toEqual([50, true, true]);
  expect(turn(() => pages.goOn())).toEqual([70, true, true]);
  expect(turn(() => pages.goOn())).toEqual([80, true, false]);
  expect(turn(() => pages.goOn())).toEqual([80, true, false]);
  expect(turn(() => pages.goTo(25))).toEqual([20, true, true]);
  expect(turn(() => pages.goTo(3))).toEqual([0, false, true]);
  expect(turn(() => pages.goTo(45))).toEqual([36, true, true]);
});
