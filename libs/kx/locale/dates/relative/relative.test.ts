/*
 * Checks the texts that `formatRelative` returns against a known current time: with an automatic
 * unit, a fixed unit, the calendar format, a time zone, and input that it rejects. Each test
 * starts at noon on May 15, 2024, in the machine's own time zone, and can move the clock with
 * `nowIs`. The locale is state shared by all tests, so a test that switches it has to wait for the
 * switch, and "en" is restored after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Config } from '../../../ids/kxconfig.ts';
import { CrvDateTimeConverter, type RelativeOptions } from '../../../ids/kxconverter-datetime.ts';

const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

/**
 * A text with a time but no offset is read as local time. Most values below are written the same
 * way, so the distances don't depend on the machine's time zone.
 */
const nowIs = (now: string) => vi.setSystemTime(new Date(now));

beforeEach(() => {
  // Only `Date` is replaced. Timers stay real, so asynchronous work such as a locale change needs
  // no manual advance.
  vi.useFakeTimers({ toFake: ['Date'] });
  nowIs('2024-05-15T12:00:00');
});
afterEach(async () => {
  vi.useRealTimers();
  await switchTo('en');
});

/**
 * `Intl` can put special spaces into its texts, for example before "PM". They become normal spaces
 * here, so that the expected texts can be typed as usual. An undefined result stays undefined.
 */
const relative = (value: unknown, options?: RelativeOptions) =>
  CrvDateTimeConverter.getInstance().formatRelative(value, options)?.replace(/\s/g, ' ');

// It's noon on Wednesday, May 15, 2024.
test.each<[string, string, string]>([
  ['2024-05-15T12:00:00', 'now', 'now'],
  ['2024-05-15T12:00:45', 'in 45 seconds', '45 seconds ago'],
  ['2024-05-15T12:00:46', 'in 1 minute', '1 minute ago'],
  ['2024-05-15T10:00:00', '2 hours ago', 'in 2 hours'],
  ['2024-05-14T06:00:00', 'yesterday', 'tomorrow'],
  ['2024-05-13', '2 days ago', 'in 2 days'],
  ['2024-05-22T12:00:00', 'next week', 'last week'],
  ['2024-06-20', 'next month', 'last month'],
  ['2025-05-15', 'next year', 'last year'],
  ['2014-05-15', '10 years ago', 'in 10 years'],
])('%s is %s, and %s with "toNow"', (value, fromNow, toNow) => {
  // The rows with 45 and 46 seconds lie on both sides of a limit: 46 seconds are 0.77 minutes,
  // which rounds to 1 minute.
  expect([relative(value), relative(value, { relativeTime: 'toNow' })]).toEqual([fromNow, toNow]);
});

test('a word such as "tomorrow" is only used if it is true', () => {
  // 23:45 is 23.25 hours away, which is too far for hours but still the same date, so the text is
  // "today". May 13 at 19:00 is only 29.5 hours ago, but two dates back.
  nowIs('2024-05-15T00:30:00');
  expect(['2024-05-15T23:45:00', '2024-05-13T19:00:00'].map((value) => relative(value))).toEqual([
    'today',
    '2 days ago',
  ]);
  // January 31 is 30 days away, which rounds to 1 month, but no new month starts before it, so
  // "next month" would be wrong. The same goes for December 27, 361 days away in the same year.
  nowIs('2024-01-01T09:00:00');
  expect(['2024-01-31T09:00:00', '2024-12-27T09:00:00'].map((value) => relative(value))).toEqual([
    'in 1 month',
    'in 1 year',
  ]);
});

test.each<[RelativeOptions['dateField'], string, string]>([
  ['day', '2024-05-12T12:00:00', '3 days ago'],
  ['day', '2024-05-14T23:00:00', 'yesterday'],
  ['day', '2024-05-15T23:00:00', 'today'],
  ['day', '2024-05-17T00:30:00', 'in 2 days'],
  ['week', '2024-05-12T12:00:00', 'this week'],
  ['week', '2024-05-11T12:00:00', 'last week'],
  ['week', '2024-05-19T12:00:00', 'next week'],
  ['week', '2024-05-29T12:00:00', 'in 2 weeks'],
  ['month', '2024-06-30T12:00:00', 'next month'],
  ['month', '2024-07-15T12:00:00', 'in 2 months'],
  ['year', '2023-12-31T12:00:00', 'last year'],
  ['year', '2020-05-15T12:00:00', '4 years ago'],
  ['hour', '2024-05-16T12:00:00', 'in 24 hours'],
])('in the unit %s, %s is %s', (dateField, value, expected) => {
  // The type of `dateField` includes undefined, which this condition rules out. Every row has a
  // unit, so none is skipped.
  if (dateField) expect(relative(value, { dateField })).toBe(expected);
});

// May 12, 2024 is a Sunday. It belongs to "this week" in the table above, where weeks start on
// Sunday, but to the previous week in Great Britain, where they start on Monday.
test('weeks start on the usual day of the region', async () => {
  await switchTo('en-GB');
  expect(relative('2024-05-12T12:00:00', { dateField: 'week' })).toBe('last week');
});

test.each<[string, string, string]>([
  ['2024-05-15T15:00:00', 'today at 3:00 PM', 'today'],
  ['2024-05-14T15:00:00', 'yesterday at 3:00 PM', 'yesterday'],
  ['2024-05-19T15:00:00', 'Sunday at 3:00 PM', 'Sunday'],
  ['2024-05-25T15:00:00', '5/25/2024', '5/25/2024'],
  ['2024-05-13T15:00:00', '5/13/2024', '5/13/2024'],
])('in the calendar format, %s is %s', (value, expected, dateOnly) => {
  const options = { formatUsing: 'calendar' } as const;
  expect([relative(value, options), relative(value, { ...options, dateOnly: true })]).toEqual([expected, dateOnly]);
});

test('the first day of the next month can be tomorrow, in every language', async () => {
  // The value is only 10 hours away, but the month changes and the day of the month drops from 31
  // to 1, so comparing these numbers alone wouldn't find "tomorrow".
  nowIs('2024-05-31T23:00:00');
  const texts: Record<string, string | undefined> = {};
  for (const locale of ['ja', 'vi', 'de']) {
    await switchTo(locale);
    texts[locale] = relative('2024-06-01T09:00:00', { formatUsing: 'calendar' });
  }
  expect(texts).toEqual({ ja: '明日 9:00', vi: 'Ngày mai 9:00', de: 'morgen um 09:00' });
});

test('a value without an offset belongs to the time zone in the options', () => {
  const now = Date.now();
  expect(relative(now + 180_000)).toBe('in 3 minutes');
  // Tokyo is 9 hours ahead of UTC all year, so the UTC text of the shifted moment shows Tokyo's
  // clock. Cutting off the seconds and the "Z" loses nothing, because the faked time is a full
  // minute.
  const inTokyo = new Date(now + 9 * 3_600_000).toISOString().slice(0, 'yyyy-mm-ddThh:mm'.length);
  expect(relative(inTokyo, { timeZone: 'Asia/Tokyo' })).toBe('now');
  // The offset in the text takes precedence over the time zone in the options.
  expect(relative(`${inTokyo}+09:00`, { timeZone: 'Europe/Paris' })).toBe('now');
});

test('a value that is not a moment returns nothing, and an invalid option throws', () => {
  expect(['', ' ', {}, true, null, Number.NaN].map((value) => relative(value))).toEqual(Array(6).fill(undefined));
  expect(() => relative('soon')).toThrow('soon is not a valid ISO');
  // The type `object` lets a unit that `DateField` doesn't include get past the compiler.
  const options: object = { dateField: 'decade' };
  expect(() => relative('T10:00', options)).toThrow(
    "'CrvDateTimeConverter.formatRelative' options property 'dateField'",
  );
});
