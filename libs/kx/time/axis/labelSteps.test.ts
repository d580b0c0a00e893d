/*
 * Checks which step is chosen when each label needs a given time, and which starts keep their
 * label at a given step.
 */
import { expect, it } from 'vitest';
import type { TimeScaleName } from '../scales.ts';
import { chooseLabelStep, filterLabelled } from './labelSteps.ts';

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000];

// 209 minutes exceed 30, the largest stride of minutes. In hours, 209 / 60 calls for at least 4,
// and the next round stride is 6.
it.each<[scale: TimeScaleName, timePerLabel: number, expected: string, distinctTime?: number]>([
  ['minutes', 4 * MINUTE, '5 minutes'],
  ['minutes', 209 * MINUTE, '6 hours'],
  ['minutes', 30 * HOUR, '2 days'],
  ['minutes', 5 * HOUR, '6 hours', DAY],
  ['minutes', 5 * HOUR, '1 days', 2 * DAY],
  ['hours', HOUR, '1 hours', 2 * DAY],
  ['seconds', 100_000, '2 minutes'],
  ['seconds', 20 * DAY, '4 weeks'],
  ['weeks', 7 * DAY, '1 weeks'],
  ['weeks', 50 * DAY, '2 months'],
  ['quarters', 400 * DAY, '2 years'],
  ['years', 4000 * DAY, '20 years'],
])('labels %s that need %d ms at the next round step: %s', (scale, timePerPixel, expected, distinctTime = 0) => {
  const step = chooseLabelStep(scale, { getNeeded: () => 1, timePerPixel, distinctTime });
  expect(`${step.stride} ${step.scale}`).toBe(expected);
});

it('counts hours from midnight, and days from the start of the axis', () => {
  const start = new Date(2026, 2, 2).getTime();
  const hours = [5, 6, 7, 11, 12].map((hour) => start + hour * HOUR);
  // The origin is 1 AM here. Counting from it would label 7 AM, so the expected 6 and 12 show that
  // hours ignore it.
  expect(filterLabelled(hours, { scale: 'hours', stride: 6 }, start + HOUR)).toEqual([hours[1], hours[4]]);
  const days = [0, 1, 2, 3, 4].map((day) => new Date(2026, 2, 2 + day).getTime());
  expect(filterLabelled(days, { scale: 'days', stride: 3 }, days[1] ?? 0)).toEqual([days[1], days[4]]);
});
