/*
 * Checks the overview's position, stretch and scale with numbers that are easy to follow by hand.
 */
import { expect, it } from 'vitest';
import { getOverviewPosition, getScale, getStretch, NO_STRETCH } from './fitting.ts';

const node = (x: number, y: number) => ({ x, y, w: 20, h: 20 });

// At the end and bottom, 400 - 100 = 300 and 300 - 50 = 250. From right to left, 'end' is the left
// side, so x is the padding.
it.each([
  [
    { halign: 'end', valign: 'bottom' },
    { x: 300, y: 250 },
  ],
  [
    { halign: 'end', valign: 'middle', isRightToLeft: true },
    { x: 0, y: 125 },
  ],
  [
    { halign: 'center', padding: 5 },
    { x: 150, y: 5 },
  ],
])('positions the overview as its options say: %o', (place, expected) => {
  const settings = { padding: 0, isRightToLeft: false, ...place };
  expect(getOverviewPosition({ w: 400, h: 300 }, { w: 100, h: 50 }, settings)).toEqual(expected);
});

it('spreads the nodes over the width of the overview, unless they are in a column', () => {
  const [content, overview] = [
    { w: 100, h: 100 },
    { w: 200, h: 100 },
  ];
  // The centers move from 10 and 90 to 10 and 190.
  expect(getStretch(content, overview, [node(0, 0), node(80, 80)])).toEqual({ x: 2.25, y: 1, offset: { x: 10, y: 0 } });
  // Both centers have x = 10, so there is no distance to stretch.
  expect(getStretch(content, overview, [node(0, 0), node(0, 80)])).toBe(NO_STRETCH);
  // The width decides: (120 - 2 * 10) / 200 = 0.5, while the height would allow 1.
  expect(getScale({ w: 200, h: 100 }, { w: 120, h: 120 }, 10)).toBe(0.5);
});
