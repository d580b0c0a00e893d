/*
 * Checks the arithmetic of popup placement with plain numbers, so no element has to be laid out.
 * Most cases are table rows that give a target's place and the expected corner of the popup, with
 * changes to a shared default area. Further tables cover the reported target side, alignments that
 * depend on the reading direction, the room a popup can grow into, and the visibility of an
 * element in a clipping list.
 */
import { expect, test } from 'vitest';
import { type Area, place, type Request } from './place.ts';
import { normalizeHorizontalAlignment } from './readingDirection.ts';
import { availableRoom } from './room.ts';
import { type Clipping, isVisibleIn } from './viewport.ts';

/**
 * Default area, unscrolled and without scroll bars. Rows spread their own values over it, so a row
 * names just the fields that matter to it.
 */
const phone: Area = {
  left: 0,
  top: 0,
  width: 400,
  height: 800,
  scrollLeft: 0,
  scrollTop: 0,
  verticalBar: 0,
  horizontalBar: 0,
};
const noMargins = { left: 0, top: 0, right: 0, bottom: 0 };
const below = { my: 'left top', at: 'left bottom' };

/** The popup has 200 x 100 pixels, its button 80 x 40. */
test.each<[string, Request, [x: number, y: number], Partial<Area>, [left: number, top: number]]>([
  ['opens below its button', below, [20, 100], {}, [20, 140]],
  ['keeps its offset', { my: 'left+5 top-6', at: 'left bottom+25%' }, [20, 100], {}, [25, 144]],
  ['is centered in directions that are not given', { my: 'top', at: 'right' }, [100, 100], {}, [80, 120]],
  ['moves above its button if there is no room below', below, [20, 740], {}, [20, 640]],
  ['keeps its offset when it moves above', { my: 'left top+10', at: 'left bottom' }, [20, 740], {}, [20, 630]],
  ['stays below if there is even less room above', below, [20, 60], { height: 190 }, [20, 100]],
  ['moves to the other end of its button', below, [300, 100], {}, [180, 140]],
  ['follows the scrolled page', below, [20, 1740], { top: 1000 }, [20, 1640]],
  ['is pushed into view', { ...below, collision: 'fit' }, [300, 740], {}, [200, 700]],
  ['never starts outside the page', { ...below, collision: 'fit' }, [-50, -90], {}, [0, 0]],
  ['shows its start if it is too large', { ...below, collision: 'fit' }, [90, 60], { height: 90 }, [90, 0]],
  [
    'is pushed into view if flipping it is not enough',
    { ...below, collision: 'flipfit' },
    [90, 20],
    { width: 220 },
    [0, 60],
  ],
  [
    'covers the middle of its button',
    { my: 'left top', at: 'right top', collision: 'flipcenter' },
    [160, 100],
    {},
    [100, 100],
  ],
  [
    'covers its button if it fits nowhere else',
    { ...below, collision: 'flipcenter' },
    [20, 60],
    { height: 160 },
    [20, 30],
  ],
  ['can have a rule for each direction', { ...below, collision: 'none fit' }, [300, 740], {}, [300, 700]],
])('a popup %s', (_case, request, [left, top], area, expected) => {
  const target = { left, top, width: 80, height: 40 };
  // The row for a button at 740 shows the effect of the default rule: below the button, the popup
  // would span 780 to 880 and leave the 800 pixels of the area, so it moves to 740 - 100 = 640.
  const placed = place(request, target, { width: 200, height: 100, margins: noMargins }, { ...phone, ...area });
  expect([placed.left, placed.top]).toEqual(expected);
});

// Across, the popup needs 200 + 5 + 5 pixels and 15 for the bar, 225 in all. Its margin box
// therefore starts at 400 - 225 = 175, and the popup itself 5 further, at 180. Down, there is no
// bar: 800 - 110 + 5 = 695.
test('a popup that must fit needs room for margins and scroll bars', () => {
  const margins = { left: 5, top: 5, right: 5, bottom: 5 };
  const target = { left: 390, top: 790, width: 0, height: 0 };
  const request = { my: 'left top', at: 'left top', collision: 'fit' };
  const area = { ...phone, verticalBar: 15 };
  expect(place(request, target, { width: 200, height: 100, margins }, area)).toMatchObject({ left: 180, top: 695 });
});

test.each([
  [below, { horizontal: 'left', vertical: 'top', important: 'vertical' }],
  [
    { my: 'right center', at: 'left center' },
    { horizontal: 'right', vertical: 'middle', important: 'horizontal' },
  ],
  [
    { my: 'center bottom', at: 'center top' },
    { horizontal: 'center', vertical: 'bottom', important: 'vertical' },
  ],
])('a popup placed by %o reports on which side its target is', (request, expected) => {
  // Far enough from the edges of the area that none of the three popups collides, so the sides
  // follow from the requested alignment alone.
  const target = { left: 250, top: 300, width: 20, height: 40 };
  const popup = { width: 100, height: 100, margins: noMargins };
  expect(place(request, target, popup, phone)).toMatchObject(expected);
});

// Signs written as > and < mirror together with the words, so an offset keeps pointing towards the
// same end of the line.
test.each([
  ['start bottom', 'left bottom', 'right bottom'],
  ['start>40 center', 'left+40 center', 'right-40 center'],
  ['end<5 top', 'right-5 top', 'left+5 top'],
])('"%s" depends on the reading direction', (text, ltr, rtl) => {
  // Uses the object form for one member and the text form for the other, to cover both.
  const position = { my: { horizontal: text }, at: text };
  expect(normalizeHorizontalAlignment(position, false)).toEqual({ my: { horizontal: ltr }, at: ltr });
  expect(normalizeHorizontalAlignment(position, true)).toEqual({ my: { horizontal: rtl }, at: rtl });
  // The nested object must keep its text, because callers may use the same position again.
  expect(position.my.horizontal).toBe(text);
});

/** The window extends from 0 to 100, the target from 40 to 60. */
test.each([
  [10, 40, 40, 40],
  [30, 60, 60, 60],
  [30, 70, 100, 100],
  [40, 70, 60, 60],
  [50, 60, 20, 20],
  [50, 70, 60, 60],
  [60, 90, 40, 40],
])(
  'a popup from %d to %d can grow to %d horizontally and %d vertically',
  (start, end, availableWidth, availableHeight) => {
    // The constant tuple lets the spans be spread into the three separate parameters: popup,
    // target, area.
    const spans = [
      { start, end },
      { start: 40, end: 60 },
      { start: 0, end: 100 },
    ] as const;
    // The target has 40 pixels free on both sides, so the two directions agree even in the row
    // where popup and target start together.
    expect([availableRoom(...spans, false), availableRoom(...spans, true)]).toEqual([availableWidth, availableHeight]);
  },
);

/** Has a scroll bar of 15 pixels. Elements up to 1 pixel above the list still count as visible. */
const list: Clipping = {
  edges: { left: 0, right: 100, top: 0, bottom: 100 },
  clipsHorizontally: true,
  clipsVertically: true,
  verticalBar: 15,
  horizontalBar: 0,
  isRtl: false,
};

// An element that starts exactly at the bottom edge, at 100, is hidden. A horizontal bar moves
// that edge up to 85, which hides an element at 95. The vertical bar covers 85 to 100, or 0 to 15
// in right-to-left lists, hence the opposite results for x = 90.
test.each<[x: number, y: number, Partial<Clipping>, boolean]>([
  [50, 95, {}, true],
  [50, 100, {}, false],
  [50, 100, { clipsVertically: false }, true],
  [50, 95, { horizontalBar: 15 }, false],
  [50, -21, {}, true],
  [50, -22, {}, false],
  [90, 50, {}, false],
  [90, 50, { isRtl: true }, true],
  [-10, 50, { isRtl: true }, false],
])('an element of 20 x 20 at %d, %d in a list with %o is visible: %s', (left, top, clipping, expected) => {
  expect(isVisibleIn({ left, right: left + 20, top, bottom: top + 20 }, { ...list, ...clipping })).toBe(expected);
});
