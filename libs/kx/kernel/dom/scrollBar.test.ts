/*
 * Checks the geometry of scroll bars with plain numbers, without a page. Each row overrides part
 * of a default layout.
 */
import { expect, test } from 'vitest';
import { isOnScrollBar, type ScrollBarLayout } from './scrollBar.ts';

const defaultLayout: ScrollBarLayout = {
  box: { left: 100, right: 300, bottom: 200 },
  verticalBarWidth: 15,
  horizontalBarHeight: 15,
  direction: 'ltr',
  isRoot: false,
  isSafari: false,
};

// By default, the vertical bar begins beyond x = 300 - 15 = 285, so 290 is on it and 280 isn't.
// The horizontal one begins beyond y = 185.
test.each<[number, number, Partial<ScrollBarLayout>, boolean]>([
  [290, 50, {}, true],
  [280, 50, {}, false],
  [290, 50, { verticalBarWidth: 0 }, false],
  [200, 190, {}, true],
  [200, 190, { horizontalBarHeight: 0 }, false],
  [110, 50, { direction: 'rtl' }, true],
  [290, 50, { direction: 'rtl' }, false],
  [290, 50, { direction: 'rtl', isRoot: true }, true],
  [290, 50, { direction: 'rtl', isRoot: true, isSafari: true }, false],
])('a pointer at %d, %d in an element with %o is on a scroll bar: %s', (x, y, layout, expected) => {
  expect(isOnScrollBar(x, y, { ...defaultLayout, ...layout })).toBe(expected);
});
