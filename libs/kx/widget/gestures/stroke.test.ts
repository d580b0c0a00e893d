/*
 * Checks how pointer movements are classified by direction and speed, and which touch gestures
 * remain with the browser.
 */
import { expect, it } from 'vitest';
import { getTouchAction, isFlick, matchesDirection, strokeBetween } from './stroke.ts';

const start = { clientX: 100, clientY: 100, timeStamp: 0 };

// Equal distances on both axes count as horizontal. The limit for a flick grows with time: 90
// pixels in 301 ms miss the required 90.3, and 9 pixels stay below the tolerance, however fast.
it.each([
  [-60, 20, 100, 'left horizontal any', true],
  [60, 60, 100, 'right horizontal any', true],
  [-20, -90, 300, 'up vertical any', true],
  [0, 90, 301, 'down vertical any', false],
  [9, 0, 1, 'right horizontal any', false],
])('a move by %i, %i in %i ms matches the directions %s, and is a flick: %s', (x, y, time, expected, isFast) => {
  const stroke = strokeBetween(start, { clientX: 100 + x, clientY: 100 + y, timeStamp: time });
  const filters = ['left', 'right', 'up', 'down', 'horizontal', 'vertical', 'any'] as const;
  expect(filters.filter((filter) => matchesDirection(stroke, filter)).join(' ')).toBe(expected);
  expect(isFlick(stroke)).toBe(isFast);
});

// A single direction claims its whole axis.
it.each([
  [[], ''],
  [['left'], 'pinch-zoom pan-y'],
  [['vertical'], 'pinch-zoom pan-x'],
  [['up', 'horizontal'], 'pinch-zoom'],
] as const)("leaves gestures to the browser that don't conflict with the directions %o", (filters, expected) => {
  expect(getTouchAction(filters)).toBe(expected);
});
