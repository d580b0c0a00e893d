/*
 * Checks, with a maximum of 5, how positions and directions become values, including at and beyond
 * the ends.
 */
import { expect, it } from 'vitest';
import { valueAt, valueBeside } from './scale.ts';

// At 0.45 with steps of 0.5, 2.25 is 4.5 steps, rounded up to 5, which gives 2.5.
it.each([
  [0, 1, 0],
  [0.01, 1, 1],
  [0.2, 1, 1],
  [0.21, 1, 2],
  [0.45, 0.5, 2.5],
  [1.2, 1, 5],
  [-0.2, 1, 0],
])('finds the value at %d of the width, in steps of %d', (share, step, value) => {
  expect(valueAt(share, { max: 5, step })).toBe(value);
});

it.each([
  [2, 1, 1, 3],
  [2, -1, 1, 1],
  [2.4, 1, 1, 3],
  [2.4, -1, 1, 2],
  [0.2, 1, 0.1, 0.3],
  [5, 1, 1, 5],
  [0, -1, 1, 0],
  // The last step may be shorter.
  [4, 1, 2, 5],
  [5, -1, 2, 4],
] as const)('the next value from %d in direction %d by steps of %d is %d', (value, direction, step, next) => {
  expect(valueBeside(value, direction, { max: 5, step })).toBe(next);
});
