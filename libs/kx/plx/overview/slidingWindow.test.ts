/*
 * Checks the window geometry on a track where 2000 time units cover 1000 pixels, so one pixel is
 * worth two units. The same numbers serve the normal and the mirrored direction.
 */
import { expect, it } from 'vitest';
import { moveEdge, moveTo, type Track, toRange, toSpan } from './slidingWindow.ts';

const track: Track = { range: [0, 2000], length: 1000, isMirrored: false, from: 0, to: 1000, minSize: 10 };
const mirrored: Track = { ...track, isMirrored: true };
const span = { start: 200, size: 100 };

// In the mirrored enlargement, 1600 and 1602 lie at 200 and 199 pixels. The right edge stays at
// 200 and the size grows to 10, so the window starts at 190.
it.each([
  ['over a range', track, [400, 600], span],
  ['mirrored from right to left', mirrored, [1400, 1600], span],
  ['enlarged from its start', track, [400, 402], { start: 200, size: 10 }],
  ['enlarged from its start, which is on the right', mirrored, [1600, 1602], { start: 190, size: 10 }],
  ['enlarged, but not beyond the end', track, [1999, 2000], { start: 990, size: 10 }],
  ['without the part outside the range', track, [-500, 600], { start: 0, size: 300 }],
  ['inside the margins', { ...track, from: 50, to: 900 }, [0, 2000], { start: 50, size: 850 }],
  ['nowhere for a range that ends before it begins', track, [600, 400], undefined],
] as const)('places the window %s', (_what, testedTrack, range, expected) => {
  expect(toSpan(testedTrack, range)).toEqual(expected);
});

it('returns the times that a window shows', () => {
  expect([toRange(track, span), toRange(mirrored, span)]).toEqual([
    [400, 600],
    [1400, 1600],
  ]);
});

// At 980, the window of 100 pixels would end at 1080, so its start is limited to 1000 - 100 = 900.
it.each([
  [450, 450],
  [-30, 0],
  [980, 900],
])('moves the window to %d, or as close as the track allows: it then starts at %d', (place, start) => {
  expect(moveTo(track, span, place)).toEqual({ start, size: 100 });
});

// The other edge stays fixed at 200 or 300. Moving the first edge by 95 would give 295, but the
// minimum size stops it at 290.
it.each([
  ['first', 20, { start: 220, size: 80 }],
  ['last', 20, { start: 200, size: 120 }],
  ['first', -210, { start: 0, size: 300 }],
  ['last', 750, { start: 200, size: 800 }],
  ['first', 95, { start: 290, size: 10 }],
  ['last', -95, { start: 200, size: 10 }],
] as const)('moves the %s edge by %d, within its limits', (edge, step, expected) => {
  expect(moveEdge(track, span, edge, step)).toEqual(expected);
});
