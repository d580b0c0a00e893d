/*
 * Checks how CSS times become milliseconds, and when the last animation or transition of an
 * element ends.
 */
import { expect, test } from 'vitest';
import { timeOfStyles, toMilliseconds } from './times.ts';

test.each([
  ['150ms', 150],
  ['0.2s', 200],
  ['2s', 2000],
  ['none', 0],
])('converts %s to %d milliseconds', (time, expected) => {
  expect(toMilliseconds(time)).toBe(expected);
});

// In the last row the single delay is repeated, so the transitions end at 150, 350 and 250. A
// delay without a duration counts as 0.
test.each([
  ['0s', '0s', '0s', '0s', 0],
  ['0s', '100ms', '50ms', '0.2s', 250],
  ['1s', '0s', '0s', '0s', 0],
  ['0s', '0s', '0s, 100ms', '200ms', 300],
  ['0s', '0s', '50ms', '100ms, 300ms, 200ms', 350],
])('animations (delay %s, duration %s) and transitions (delay %s, duration %s) take %d milliseconds', (...given) => {
  const [animationDelay, animationDuration, transitionDelay, transitionDuration, expected] = given;
  expect(timeOfStyles({ animationDelay, animationDuration, transitionDelay, transitionDuration })).toBe(expected);
});
