/*
 * Checks the layout arithmetic for bubbles, duration bars and pages with plain numbers, without
 * rendering anything. The bubble cases are tables whose rows feed stack or placeItem and compare
 * the result with literal positions. The page test instead drives one Pages object through a
 * sequence, so its expectations hold only in the order written.
 */
import { describe, expect, it } from 'vitest';
import { getDurationLevels } from './durationLevels.ts';
import { type ItemExtent, placeItem } from './itemPlaces.ts';
import { Pages } from './pages.ts';
import { stack } from './stacking.ts';

describe('bubbles', () => {
  const at = (from: number, to: number, size = 20) => ({ from, to, size });

  // With a nearest distance of 10 and a gap of 5, a bubble of size 20 pushes the next to 10 + 20 +
  // 5 = 35. In the fourth case the first bubble has ended, and 10 + 20 + 5 just reaches the one at
  // 35, so 10 is free again; size 30 would need 45 and goes to 55 + 5 = 60.
  it.each([
    ['at the same position', [at(0, 50), at(0, 50), at(0, 50)], [10, 35, 60]],
    ['next to each other, touching', [at(0, 50), at(50, 90)], [10, 35]],
    ['next to each other, with space between them', [at(0, 50), at(51, 90)], [10, 10]],
    ['with a gap that is high enough', [at(0, 30), at(0, 90), at(40, 60)], [10, 35, 10]],
    ['with a gap that is too low', [at(0, 30), at(0, 90), at(40, 60, 30)], [10, 35, 60]],
  ])('have the smallest possible distance from the axis: %s', (_, bubbles, places) => {
    expect(stack(bubbles, 10, 5)).toEqual(places);
  });

  const event: ItemExtent = { from: 100, to: 100, isSpan: false, width: 60, height: 32 };
  // The text of 60 doesn't fit into this span of 40, but does fit into the 100 of the long one.
  const span: ItemExtent = { from: 100, to: 140, isSpan: true, width: 60, height: 32 };
  const long: ItemExtent = { ...span, to: 200 };
  it.each<[string, ItemExtent, object, Parameters<typeof placeItem>[3]?]>([
    ['over their date', event, { location: 100, along: 84, length: 60 }],
    ['inside the range, even at its end', { ...event, from: 395, to: 395 }, { location: 395, along: 340 }],
    ['with their connecting line in their duration bar', { ...event, to: 300 }, { location: 110 }],
    ['with their connecting line in the middle of a short duration bar', { ...event, to: 106 }, { location: 103 }],
    ['with the text inside a long span', long, { along: 100, length: 100, contentAt: 0 }],
    ['with the text after a short span', span, { along: 100, length: 104, cardLength: 40, contentAt: 44 }],
    [
      'with the text before a span at the end of the range',
      { ...span, from: 350, to: 390 },
      { along: 286, cardAt: 64, contentAt: 0 },
    ],
    ['with the text before a span if it would be out of view after it', span, { along: 36 }, { from: 30, to: 190 }],
    ['with the text after a span if the view has no room on either side', span, { along: 100 }, { from: 50, to: 190 }],
    [
      'with the text after a span that ends on the page',
      long,
      { along: 100, contentAt: 104 },
      { from: 150, to: 300, isPage: true },
    ],
    [
      'with the text before a span that starts on the page',
      long,
      { along: 36, cardAt: 64, contentAt: 0 },
      { from: 0, to: 150, isPage: true },
    ],
    [
      'with the text inside a span if it fits into the part on the page',
      long,
      { along: 100, length: 100 },
      { from: 130, to: 300, isPage: true },
    ],
    [
      'with the text inside a span if the page has no room next to it',
      long,
      { along: 100, length: 100 },
      { from: 80, to: 150, isPage: true },
    ],
    ['with a minimum length for very short spans', { ...span, to: 101, width: 5 }, { length: 12 }],
  ])('are placed %s', (_, item, place, view) => {
    // Only the listed properties are compared. The content is 400 long, which is why a bubble of
    // 60 at 395 is held at 340.
    expect(placeItem(item, 400, false, view)).toMatchObject(place);
  });
});

it('gives each overlapping bar the lowest free level', () => {
  // The bar from 10 gets level 3: the first still counts because it ends at exactly 10, while the
  // third ended at 8.
  const spans = [
    { start: 0, end: 10 },
    { start: 2, end: 20 },
    { start: 5, end: 8 },
    { start: 10, end: 12 },
    { start: 13, end: 15 },
  ];
  expect(getDurationLevels(spans)).toEqual([1, 2, 3, 3, 1]);
});

it('starts pages at the start of an interval, without gaps between the pages', () => {
  const getInterval = (time: number) => [Math.floor(time / 10) * 10, Math.floor(time / 10) * 10 + 10] as const;
  const pages = new Pages({ start: 0, end: 100 }, { start: 36, end: 56 }, getInterval);
  const turn = (step: () => void) => {
    step();
    return [pages.getStart(), pages.canGoBack(), pages.canGoToNext()];
  };
  // The ideal start is 36 + 20 = 56, which snaps back to 50 so that no gap opens.
  expect(turn(() => pages.goToNext())).toEqual([50, true, true]);
  expect(turn(() => pages.goToNext())).toEqual([70, true, true]);
  // 90 is limited to 80, the last start at which a page of 20 fits.
  expect(turn(() => pages.goToNext())).toEqual([80, true, false]);
  expect(turn(() => pages.goToNext())).toEqual([80, true, false]);
  expect(turn(() => pages.goTo(25))).toEqual([20, true, true]);
  expect(turn(() => pages.goTo(3))).toEqual([0, false, true]);
  // Going forward reuses the stored starts 20 and 36 instead of computing new ones.
  expect(turn(() => pages.goTo(45))).toEqual([36, true, true]);
});
