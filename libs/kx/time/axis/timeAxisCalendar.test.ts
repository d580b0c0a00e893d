/*
 * Checks the calendar's arithmetic in local time: where an interval starts, where a step of one
 * interval lands, and which starts cover a range. Times are written as local text, which `at`
 * parses and `textOf` prints, so no expectation names a time zone. Two custom scales exercise
 * `getInterval`, one with valid half days and one with intervals that the calendar has to reject.
 */
import { expect, test } from 'vitest';
import type { TimeScale } from '../scales.ts';
import { TimeAxisCalendar } from './timeAxisCalendar.ts';

const textOf = (date: Date | number) => {
  const local = new Date(date);
  // `toISOString` prints UTC, so the time is first shifted by the offset. Two hours ahead of UTC,
  // the offset is -120, and 13:00 UTC becomes 15:00, the local time.
  return new Date(local.getTime() - local.getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ');
};
/**
 * Text with a T and no zone is parsed as local time.
 */
const at = (text: string) => new Date(text.replace(' ', 'T'));

/** Two shifts a day. */
const shifts: TimeScale = {
  name: 'shifts',
  formatter: () => '',
  getInterval(time) {
    const half = new Date(time).getHours() < 12 ? 0 : 12;
    // In the afternoon, `half + 12` is 24, which `setHours` carries over to the next midnight.
    return [new Date(time).setHours(half, 0, 0, 0), new Date(time).setHours(half + 12, 0, 0, 0)];
  },
};
/**
 * An interval must end after the time it contains. These don't, so the calendar falls back to
 * days.
 */
const emptyIntervals: TimeScale = { name: 'emptyIntervals', formatter: () => '', getInterval: (time) => [time, time] };

test.each<[TimeScale, string, string]>([
  ['seconds', '2024-08-14 15:16:17', '2024-08-14 15:16:17'],
  ['minutes', '2024-08-14 15:16:17', '2024-08-14 15:16:00'],
  ['hours', '2024-08-14 15:16:17', '2024-08-14 15:00:00'],
  ['days', '2024-08-14 15:16:17', '2024-08-14 00:00:00'],
  ['weeks', '2024-03-10 15:16:17', '2024-03-04 00:00:00'],
  ['weeks', '2024-03-11 00:00:00', '2024-03-11 00:00:00'],
  ['months', '2024-08-14 15:16:17', '2024-08-01 00:00:00'],
  ['quarters', '2024-08-31 15:16:17', '2024-07-01 00:00:00'],
  ['years', '2024-08-14 15:16:17', '2024-01-01 00:00:00'],
  [shifts, '2024-08-14 15:16:17', '2024-08-14 12:00:00'],
  [emptyIntervals, '2024-08-14 15:16:17', '2024-08-14 00:00:00'],
])('with weeks that start on Monday, the interval of %s that contains %s starts at %s', (scale, time, start) => {
  const calendar = new TimeAxisCalendar();
  // March 10, 2024 is a Sunday, so its week began six days earlier, on March 4.
  calendar.setFirstDayOfWeek(1);
  expect(textOf(calendar.adjustDate(at(time), scale))).toBe(start);
});

test('starts weeks on Sunday by default', () => {
  expect(textOf(new TimeAxisCalendar().adjustDate(at('2024-03-10 15:00:00'), 'weeks'))).toBe('2024-03-10 00:00:00');
});

// Days that the target month lacks are cut to its last one: January 31 leads to February 29. Steps
// between shifts keep the distance from the start, so 09:30 becomes 21:30.
test.each<[TimeScale, string, previous: string, next: string]>([
  ['minutes', '2024-01-31 09:30:10', '2024-01-31 09:29:10', '2024-01-31 09:31:10'],
  ['weeks', '2024-01-31 09:30:00', '2024-01-24 09:30:00', '2024-02-07 09:30:00'],
  ['months', '2024-01-31 09:30:00', '2023-12-31 09:30:00', '2024-02-29 09:30:00'],
  ['quarters', '2024-05-31 09:30:00', '2024-02-29 09:30:00', '2024-08-31 09:30:00'],
  ['years', '2024-02-29 09:30:00', '2023-02-28 09:30:00', '2025-02-28 09:30:00'],
  [shifts, '2024-01-31 09:30:00', '2024-01-30 21:30:00', '2024-01-31 21:30:00'],
])('steps by %s from %s: back to %s, forward to %s', (scale, time, previous, next) => {
  const calendar = new TimeAxisCalendar();
  const ends = (['previous', 'next'] as const).map((direction) =>
    textOf(calendar.getAdjacentDate(at(time), scale, direction)),
  );
  expect(ends).toEqual([previous, next]);
});

test('covers a range with intervals, and ignores empty ones of a custom scale', () => {
  const calendar = new TimeAxisCalendar();
  const startsOf = (scale: TimeScale, from: string, to: string) =>
    calendar.getStarts(at(from).getTime(), at(to).getTime(), scale).map((time) => textOf(time).slice(0, 10));
  // The first start may precede the range, and the last entry is the end of February's interval.
  expect(startsOf('months', '2024-01-15 00:00:00', '2024-03-01 00:00:00')).toEqual([
    '2024-01-01',
    '2024-02-01',
    '2024-03-01',
  ]);
  expect(startsOf(emptyIntervals, '2024-01-15 00:00:00', '2024-01-16 00:00:00')).toEqual(['2024-01-15', '2024-01-16']);
});
