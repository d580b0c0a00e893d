/*
 * Checks the calculations behind the slider without a browser: keys, the choice of a thumb and
 * positions.
 */
import { expect, it } from 'vitest';
import { closestThumb, fractionOf, valueForKey } from './sliderModel.ts';

const scale = { min: 0, max: 100, step: 5 };

// A value between two steps lands on a step: 33 becomes 40, not 38. Only horizontal arrow keys are
// mirrored.
it.each([
  ['ArrowRight', 0, false, 5],
  ['ArrowRight', 50, true, 45],
  ['ArrowUp', 50, true, 55],
  ['ArrowUp', 33, false, 40],
  ['ArrowUp', 100, false, 100],
  ['PageDown', 50, false, 40],
  ['End', 50, false, 100],
  ['a', 50, false, undefined],
])('%s changes %s (mirrored: %s) to %s', (key, value, isMirrored, expected) => {
  expect(valueForKey(key, value, scale, isMirrored)).toBe(expected);
});

// At equal distance, the last moved thumb wins, unless the other one blocks it.
it.each([
  [[20, 60], 30, 1, 0],
  [[20, 60], 55, 0, 1],
  [[20, 60], 40, 0, 0],
  [[20, 60], 40, 1, 1],
  [[0, 0], 10, 0, 1],
])('with thumbs at %j, a press at %s after moving thumb %s moves thumb %s', (values, pressed, last, expected) => {
  expect(closestThumb(values, pressed, last, scale)).toBe(expected);
});

it('returns the fraction 0 if the minimum equals the maximum', () => {
  expect(fractionOf(5, { min: 5, max: 5 })).toBe(0);
});
