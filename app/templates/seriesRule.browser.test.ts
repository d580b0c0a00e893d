/*
 * Checks the rules in both directions: findEndDate turns a number of appointments into the time of
 * the last one, and countOccurrences must get the same number back from that time. The browser's
 * time zone is Dublin during the tests, so dates without a zone are local there. Clocks change on
 * 29 March and 25 October 2026, which two of the cases cross.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { countOccurrences, findEndDate } from './seriesRule.ts';

// Runs in Chromium, since the worker threads of Node tests can't change their time zone.
const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
beforeAll(() => travelTo('Europe/Dublin'));
afterAll(() => travelTo(''));

const createValues = (type: string, values: object = {}) => ({ RecurTypeCode: type, ...values });
/**
 * Without days no flag is set, and findEndDate then returns the start.
 */
const weekly = (...days: readonly string[]) =>
  createValues('WEEKLY', Object.fromEntries(days.map((day) => [`Recur${day}Flag`, true])));
const secondTuesday = createValues('MONTHLY', { RecurPattern: 'SECOND', RecurWeekday: 'TUESDAY' });
const leapDay = createValues('YEARLY', { RecurDay: 29, RecurMonth: 'February' });

const twoDigits = (part: number) => String(part).padStart(2, '0');
/**
 * Reads the local parts, because toISOString would give UTC, an hour less in summer.
 */
const toText = (date: Date | undefined) =>
  date &&
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())} ${twoDigits(date.getHours())}:00`;

// Every second week from Monday 5 January gives the 5th, the 7th and, after a skipped week, the
// 19th. The second Tuesday of February 2026 is the 10th, before a start on the 20th, so the three
// appointments fall on 10 March, 14 April and 12 May.
test.each<[name: string, start: string, values: object, count: number, every: number, last: string]>([
  ['every third day', '2026-02-27', createValues('DAILY', { RecurEveryOptionFlag: true }), 3, 3, '2026-03-05'],
  [
    'weekdays from a Saturday',
    '2026-01-03',
    createValues('DAILY', { RecurEveryOptionFlag: false }),
    6,
    1,
    '2026-01-12',
  ],
  ['weekly on two days', '2026-01-05', weekly('Mon', 'Wed'), 3, 1, '2026-01-12'],
  ['every second week', '2026-01-05', weekly('Mon', 'Wed'), 3, 2, '2026-01-19'],
  ['weekly, when summer time begins', '2026-03-22', weekly('Sun'), 2, 1, '2026-03-29'],
  [
    'every day, when summer time ends',
    '2026-10-24',
    createValues('DAILY', { RecurEveryOptionFlag: true }),
    3,
    1,
    '2026-10-26',
  ],
  ['weekly without a weekday', '2026-01-05', weekly(), 3, 1, '2026-01-05'],
  ['on the second Tuesday, which is before the start', '2026-02-20', secondTuesday, 3, 1, '2026-05-12'],
  ['on the second Tuesday, which is after the start', '2026-02-05', secondTuesday, 3, 1, '2026-04-14'],
  ['on the second Tuesday, starting on the 31st', '2026-01-31', secondTuesday, 1, 1, '2026-02-10'],
  ['on the 31st, in shorter months', '2026-01-31', createValues('MONTHLY', { RecurDay: 31 }), 2, 1, '2026-02-28'],
  ['on a leap day, starting after it', '2024-03-01', leapDay, 1, 1, '2025-02-28'],
  ['on leap days', '2024-02-29', leapDay, 5, 1, '2028-02-29'],
  [
    'on the last day of the month',
    '2026-02-01',
    createValues('MONTHLY', { RecurPattern: 'LAST', RecurWeekday: 'DAY' }),
    1,
    1,
    '2026-02-28',
  ],
])('finds the last appointment of a series: %s', (_name, start, values, count, frequency, last) => {
  const rule = { values: { ...values }, start: new Date(`${start}T10:00`), frequency };
  const end = findEndDate(rule, count);
  expect(toText(end)).toBe(`${last} 10:00`);
  // A weekly rule without a weekday ends at its start and would count 0 appointments instead of 3,
  // so it isn't counted back.
  if (end && end > rule.start) expect(countOccurrences(rule, end)).toBe(count);
});

test("doesn't count the weeks that a series skips", () => {
  const rule = { values: weekly('Mon'), start: new Date('2025-01-06T09:00'), frequency: 2 };
  // 13 January falls in the skipped week, so only the 6th counts; the 20th is the second
  // appointment.
  expect(countOccurrences(rule, new Date('2025-01-13T12:00'))).toBe(1);
  expect(countOccurrences(rule, new Date('2025-01-20T12:00'))).toBe(2);
});
