import { expect, test } from 'vitest';
import { isOnScrollBar, type ScrollBarPlace } from './scrollBar.ts';

const block: ScrollBarPlace = {
  box: { left: 100, right: 300, bottom: 200 },
  sideBar: 15,
  footBar: 15,
  direction: 'ltr',
  isRoot: false,
  isSafari: false,
};

test.each<[number, number, Partial<ScrollBarPlace>, boolean]>([
  [290, 50, {}, true],
  [280, 50, {}, false],
  [290, 50, { sideBar: 0 }, false],
  [200, 190, {}, true],
  [200, 190, { footBar: 0 }, false],
  [110, 50, { direction: 'rtl' }, true],
  [290, 50, { direction: 'rtl' }, false],
  [290, 50, { direction: 'rtl', isRoot: true }, true],
  [290, 50, { direction: 'rtl', isRoot: true, isSafari: true }, false],
])('a pointer at %d, %d in an element with %o is on a scroll bar: %s', (x, y, place, expected) => {
  expect(isOnScrollBar(x, y, { ...block, ...place })).toBe(expected);
});
