/*
 * Checks that labels thinned out for lack of space stand at round times, one round stride apart.
 */
import { expect, it } from 'vitest';
import type { TimeScaleName } from '../scales.ts';
import { getLabelledIntervals } from './labelledIntervals.ts';

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000];
const start = new Date(2026, 2, 2).getTime();

it.each<[scale: TimeScaleName, length: number, minimum: number, expected: number]>([
  ['minutes', MINUTE, 4 * MINUTE, 5 * MINUTE],
  ['minutes', MINUTE, 209 * MINUTE, 6 * HOUR],
  ['minutes', MINUTE, 30 * HOUR, 2 * DAY],
  ['seconds', 1000, 100_000, 2 * MINUTE],
  ['hours', HOUR, 3 * DAY, 7 * DAY],
])('labels %s at round times, however little space there is: %d, %d', (scale, length, minimum, expected) => {
  // Spans three expected steps, so that at least two labels fall into it: 16 starts for steps of 5
  // minutes.
  const starts = Array.from({ length: (15 * expected) / length / 5 + 1 }, (_, index) => start + index * length);
  const labelled = getLabelledIntervals(starts, scale, {
    needed: 1,
    timePerPixel: minimum,
    origin: start + 7 * length,
  });
  const [first = 0, second = 0] = labelled.map(([from]) => from);
  expect(second - first).toBe(expected);
  // Counting from the origin, 7 intervals after the start, would put the first label of the first
  // case at minute 2.
  expect(new Date(first).getMinutes()).toBe(0);
});
