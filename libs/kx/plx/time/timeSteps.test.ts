/*
 * Checks which distance between the labels of a time axis is chosen, and which data times then get
 * a label. Clock changes come from an `offset` function that is passed in, so results don't depend
 * on the machine's time zone. The expected hours are read back with the same function.
 */
import { expect, it } from 'vitest';
import { filterStepStarts, findRoundStep, getTypicalLength, type TimeUnit } from './timeSteps.ts';

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000];

// With 209 minutes per label, 3 hours (180 minutes) are too short, so 6 hours is the first step
// that fits. No step reaches infinity, which leaves the coarsest one.
it.each<[unit: TimeUnit, timePerLabel: number, expected: string]>([
  ['minutes', 4 * MINUTE, '5 minutes'],
  ['minutes', 209 * MINUTE, '6 hours'],
  ['minutes', 30 * HOUR, '2 days'],
  ['hours', HOUR, '1 hours'],
  ['seconds', 20 * DAY, '4 weeks'],
  ['weeks', 50 * DAY, '2 months'],
  ['quarters', 400 * DAY, '2 years'],
  ['years', 4000 * DAY, '20 years'],
  ['hours', Number.POSITIVE_INFINITY, '1000000 years'],
])('for data in %s, labels that need %d ms are %s apart', (unit, timePerLabel, expected) => {
  const step = findRoundStep(unit, (one) => getTypicalLength(one) >= timePerLabel);
  expect(`${step.count} ${step.unit}`).toBe(expected);
});

const utc = (text: string) => Date.parse(`${text}Z`);
/** Clocks that go forward at 2 AM on March 29, 2026, and back to 1 AM at 2 AM on October 25. */
const offset = (time: number) => (time >= utc('2026-03-29T02:00') && time < utc('2026-10-25T01:00') ? HOUR : 0);
/** Returns the hours that clocks show at these times. */
const readHours = (times: readonly number[]) =>
  times.map((time) => new Date(time + offset(time)).getUTCHours()).join(' ');

// At 02:00 UTC on March 29, clocks show 3. With a count of 2, that hour belongs to the step that
// starts at the skipped 2 AM, so it gets no label.
it.each<[name: string, from: string, interval: number, count: number, expected: string]>([
  ['all hours but the skipped one', '2026-03-29T00:00', HOUR, 1, '0 1 3 4 5 6 7 8 9 10 11 12'],
  ['even hours, without a replacement for the skipped one', '2026-03-29T00:00', HOUR, 2, '0 4 6 8 10 12'],
  ['the repeated hour once', '2026-10-24T23:00', HOUR, 1, '0 1 2 3 4 5 6 7 8 9 10'],
  ['even hours, before and after the repeated one', '2026-10-24T23:00', HOUR, 2, '0 2 4 6 8 10'],
  ['a time in each step if the data have no round ones', '2026-10-24T13:00', 3 * HOUR, 6, '14 20 1 7 13 19'],
])('finds %s', (_name, from, interval, count, expected) => {
  const times = Array.from({ length: 12 }, (_, index) => utc(from) + index * interval);
  // The time before the list is in an earlier step, so the first time counts as a step start.
  const start = utc(from);
  const chosen = filterStepStarts(
    times,
    { unit: 'hours', count },
    { origin: start, previous: start - interval, offset },
  );
  expect(readHours(chosen)).toBe(expected);
});

it('counts days and weeks from the start of the axis', () => {
  const days = Array.from({ length: 16 }, (_, index) => utc('2026-03-02T00:00') + index * DAY);
  // The origin is the second day, March 3. March 2 and the time before it are both in step -1, so
  // March 2 is left out.
  const [start = 0, origin = 0] = days;
  const find = (unit: TimeUnit, count: number) =>
    filterStepStarts(days, { unit, count }, { origin, previous: start - 1, offset }).map((day) =>
      new Date(day).getUTCDate(),
    );
  expect(find('days', 3)).toEqual([3, 6, 9, 12, 15]);
  expect(find('weeks', 1)).toEqual([3, 10, 17]);
});
