/*
 * Checks with tables of numbers that moving by steps and aligning to steps stay within the limits
 * and return decimals without rounding errors.
 */
import { expect, it } from 'vitest';
import { alignToSteps, moveBySteps } from './steps.ts';

it.each([
  [5, 1, { step: 5 }, 10],
  [0.2, 1, { step: 0.1 }, 0.3],
  [7, 1, { step: 5, max: 10 }, 10],
  [7, -1, {}, 6],
  [0, 1, { min: 3, max: 9 }, 3],
])('moves from %s by %s steps of %j to %s', (value, count, steps, expected) => {
  expect(moveBySteps(value, count, steps)).toBe(expected);
});

// Steps count from the minimum: 1, 5 and 9 for the step 4. 200 rounds to 210, then the maximum
// gives 100.
it.each([
  [33, { min: 0, max: 100, step: 5 }, 35],
  [32.4, { min: 0, max: 100, step: 5 }, 30],
  [0.7, { min: 0, max: 1, step: 0.1 }, 0.7],
  [6, { min: 1, max: 10, step: 4 }, 5],
  [10, { min: 1, max: 10, step: 4 }, 9],
  [200, { min: 0, max: 100, step: 30 }, 100],
  [2.5, { min: 0, max: 9, step: 0 }, 3],
])('%s with the steps %j is aligned to %s', (value, steps, expected) => {
  expect(alignToSteps(value, steps)).toBe(expected);
});
