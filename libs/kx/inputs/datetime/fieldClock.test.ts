/*
 * Checks with tables of cases that editing one part of a stored value keeps the rest: its format,
 * its time zone notation and the parts that aren't edited. The cases cover picking a day, picking
 * a time and typing.
 */
import { expect, test } from 'vitest';
import { type DateTimeOptions, IntlDateTimeConverter } from '../../locale/dates/intlDateTimeConverter.ts';
import { toWallTime } from '../../locale/dates/wallTime.ts';
import { readDay } from './day.ts';
import { mergeWithValue, toValueFormat, withDay, withMinutes } from './fieldClock.ts';

// Each row is converted to a wall time, back without a change, and back with another day. In
// Tokyo, nine hours ahead, 08:30 on March 12 becomes 23:30Z on March 11.
test.each<[value: string, timeZone: string, shown: string, day: string, changed: string]>([
  // A text without a time zone is shown as it is, in any time zone.
  ['2026-03-10', 'Pacific/Kiritimati', '2026-03-10', '2024-02-29', '2024-02-29'],
  ['2026-03-10T23:30:15', 'Asia/Tokyo', '2026-03-10T23:30:15', '2026-03-11', '2026-03-11T23:30:15'],
  ['2026-03-10T23:30:15.250', 'UTC', '2026-03-10T23:30:15.250', '2026-03-11', '2026-03-11T23:30:15.250'],
  // The displayed day is not the day in the text.
  ['2026-03-10T23:30:00Z', 'Asia/Tokyo', '2026-03-11T08:30:00', '2026-03-12', '2026-03-11T23:30:00Z'],
  ['2026-03-10T02:30:00Z', 'America/New_York', '2026-03-09T22:30:00', '2026-03-10', '2026-03-11T02:30:00Z'],
  // The time stays the same across a change to or from daylight saving time.
  ['2026-03-28T09:00:00Z', 'Europe/Dublin', '2026-03-28T09:00:00', '2026-03-30', '2026-03-30T08:00:00Z'],
  ['2026-10-25T01:30:00Z', 'Europe/Dublin', '2026-10-25T01:30:00', '2026-10-26', '2026-10-26T01:30:00Z'],
  ['2026-10-24T08:00:00+01:00', 'Europe/Dublin', '2026-10-24T08:00:00', '2026-10-26', '2026-10-26T08:00:00+00:00'],
])('%s in %s is shown as %s, and picking %s changes it to %s', (value, timeZone, shown, day, changed) => {
  const wallTime = toWallTime(value, timeZone);
  expect(wallTime).toBe(shown);
  // Matters most for 01:30 on October 25 in Dublin, which occurs at both 00:30Z and 01:30Z. The
  // wall time alone can't tell which one was stored.
  expect(toValueFormat(wallTime, value, timeZone)).toBe(value);
  expect(toValueFormat(withDay(wallTime, readDay(day)), value, timeZone)).toBe(changed);
});

// Minute 570 is 9:30, so the first row keeps its 15 seconds, while 575 resets them. A day without
// a time gets one even for minute 0.
test.each([
  ['2026-03-10T09:30:15', 570, '2026-03-10T09:30:15'],
  ['2026-03-10T09:30:15', 575, '2026-03-10T09:35:00'],
  ['2026-03-10', 0, '2026-03-10T00:00:00'],
  ['', 570, 'T09:30:00'],
])('%s changed to minute %i of the day is %s', (wallTime, minutes, expected) => {
  expect(withMinutes(wallTime, minutes)).toBe(expected);
});

const date: DateTimeOptions = { dateStyle: 'short' };
const time: DateTimeOptions = { timeStyle: 'short' };
const dateAndTime: DateTimeOptions = { dateStyle: 'short', timeStyle: 'short' };

// With a time-only field in Tokyo, 23:30Z is 08:30 on March 11. Typing 10:45 keeps that day, which
// gives 01:45Z. Typing an unchanged 9:30 keeps the hidden seconds.
test.each<[typed: string, value: string, timeZone: string, shown: DateTimeOptions, changed: string]>([
  ['3/12/26', '2026-03-10', 'UTC', date, '2026-03-12'],
  ['3/12/26', '2026-03-10T09:30:15', 'UTC', date, '2026-03-12T09:30:15'],
  ['3/12/26', '2026-03-10T23:30:00Z', 'Asia/Tokyo', date, '2026-03-11T23:30:00Z'],
  ['10:45 AM', 'T09:30:00', 'Asia/Tokyo', time, 'T10:45:00'],
  ['10:45 AM', '2026-03-10T09:30:15', 'UTC', time, '2026-03-10T10:45:00'],
  ['10:45 AM', '2026-03-10T23:30:00Z', 'Asia/Tokyo', time, '2026-03-11T01:45:00Z'],
  ['3/12/26, 9:30 AM', '2026-03-10T09:30:15', 'UTC', dateAndTime, '2026-03-12T09:30:15'],
  ['3/12/26, 8:00 AM', '2026-03-10T09:30:15Z', 'Asia/Tokyo', dateAndTime, '2026-03-11T23:00:00Z'],
  ['3/12/26, 8:00 AM', '2026-03-10', 'Asia/Tokyo', dateAndTime, '2026-03-12T08:00:00'],
])('typing %s over %s in %s keeps the parts that the field does not show', (typed, value, timeZone, shown, changed) => {
  // Parsing, formatting and merging must share one time zone, or the typed day could shift.
  const converter = new IntlDateTimeConverter({ ...shown, timeZone });
  const format = (text: string) => converter.format(text);
  expect(mergeWithValue(converter.parse(typed) ?? '', value, { timeZone, format })).toBe(changed);
});
