/*
 * Checks where Tab wraps around in a popup that keeps the focus, including one with a single stop.
 */
import { expect, test } from 'vitest';
import { nextTabStop } from './tabStops.ts';

test.each([
  ['abc', 'c', false, 'a'],
  ['abc', 'a', true, 'c'],
  ['abc', 'popup', true, 'c'],
  ['abc', 'b', false, undefined],
  ['abc', 'popup', false, undefined],
  ['a', 'a', false, 'popup'],
  ['a', 'a', true, 'popup'],
  ['a', 'popup', true, 'a'],
])('among the stops %s, Tab on %s (backwards: %s) moves to %s', (stops, active, isBackwards, expected) => {
  // Spreading splits 'abc' into the stops a, b and c.
  expect(nextTabStop([...stops], active, isBackwards)).toBe(expected);
});
