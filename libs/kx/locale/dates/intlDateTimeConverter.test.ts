/*
 * Checks the converter that accepts both older and native options, follows the global locale and
 * applies user preferences. The tests go through the public modules and compare formatted texts,
 * parsed values and converted options. Locale and preferences are shared by all converters, so a
 * hook resets both after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { type DateTimeOptions, IntlDateTimeConverter } from '../../ids/kxconverter-datetime.ts';
import { getPreferencesMergedWithConverterOptions } from '../../ids/kxconverter-nativedatetime.ts';
import { setDateTimePreferences } from '../../ids/kxconverter-preferences.ts';

const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

afterEach(async () => {
  setDateTimePreferences({});
  await switchTo('en');
});

test('a converter follows changes of the locale', async () => {
  // This one converter is used throughout the test, which shows that it resolves the locale at
  // each call and not just in its constructor.
  const converter = new IntlDateTimeConverter({ dateStyle: 'medium', isoStrFormat: 'local' });
  expect(converter.format('2023-07-01')).toBe('Jul 1, 2023');
  await switchTo('de_AT');
  expect(converter.format('2023-07-01')).toBe('01.07.2023');
  // The text lacks the leading zeros that formatting writes, and must be readable nonetheless.
  expect(converter.parse('2.7.2023')).toBe('2023-07-02');
  await switchTo('ar-EG');
  expect(converter.parse(converter.format('2023-07-01'))).toBe('2023-07-01');
  // The invisible characters keep the parts of the Arabic date in order within the English hint.
  expect(converter.getHint()).toBe(`Enter a value like this: \u2068${converter.format('1998-11-29')}\u2069`);
});

test('a converter returns an empty text without a value, and also formats Date objects', () => {
  const converter = new IntlDateTimeConverter();
  expect([null, undefined, ''].map((value) => converter.format(value))).toEqual(['', '', '']);
  // Month 6 is July. The date is local midnight, and goes through UTC text and back to the
  // device's zone, so the day stays the same.
  expect(converter.format(new Date(2023, 6, 1))).toBe('7/1/2023');
  expect(converter.getHint()).toBe('Enter a value like this: 11/29/1998');
});

// A `formatType` with a time but no `timeFormat` gets the short style, and a `dateFormat` alone
// implies a date. In the last row, `timeStyle` marks the options as native, so they are copied and
// `formatType` adds no `dateStyle`.
test.each<[DateTimeOptions, object]>([
  [
    { formatType: 'time', timeFormat: 'short' },
    { timeFormat: 'short', timeStyle: 'short' },
  ],
  [
    { formatType: 'datetime', dateFormat: 'long' },
    { dateFormat: 'long', dateStyle: 'long', timeStyle: 'short' },
  ],
  [{ dateFormat: 'medium' }, { dateFormat: 'medium', dateStyle: 'medium' }],
  [
    { second: 'numeric', millisecond: 'numeric', 'two-digit-year-start': 2000 },
    { second: 'numeric', fractionalSecondDigits: 3, twoDigitYearStart: 2000 },
  ],
  [
    { timeStyle: 'short', formatType: 'date' },
    { timeStyle: 'short', formatType: 'date' },
  ],
])('%j is converted to the native options %j', (options, expected) => {
  expect(IntlDateTimeConverter.mapOptions(options)).toEqual(expected);
});

test('resolved options have the older names, and create an equal converter', () => {
  const converter = new IntlDateTimeConverter({ dateStyle: 'short', timeStyle: 'medium' });
  const resolved = converter.resolvedOptions();
  expect(resolved).toMatchObject({
    formatType: 'datetime',
    dateFormat: 'short',
    timeFormat: 'medium',
    isoStrFormat: 'auto',
    lenientParse: 'full',
    'two-digit-year-start': 1950,
  });
  // `Intl.DateTimeFormat` throws if a style is combined with a field such as `hour`, so the
  // resolved options couldn't be used again with one.
  expect(Object.keys(resolved)).not.toEqual(expect.arrayContaining(['hour']));
  expect(new IntlDateTimeConverter(resolved).format('2023-07-01T10:00')).toBe(converter.format('2023-07-01T10:00'));
});

test("when values are compared, a time without a date is on today's date, and a date without a time is at midnight", () => {
  // The method is called without its object here, so it must not use `this`.
  const { compareISODates } = new IntlDateTimeConverter();
  // The difference is in milliseconds, so one hour earlier is -3,600,000.
  expect(compareISODates('T09:00:00', 'T10:00:00')).toBe(-3_600_000);
  expect(compareISODates('2024-01-01', '2024-01-01T00:00:00')).toBe(0);
});

test('user preferences are added to the options', () => {
  const options = { dateStyle: 'short', timeStyle: 'long' } as const;
  // Without preferences, the options come back unchanged.
  expect(getPreferencesMergedWithConverterOptions(options)).toEqual(options);
  // Only the short styles get a pattern. The long time in `options` therefore adds nothing to the
  // merged pattern.
  setDateTimePreferences({
    dateStyle: { short: 'yyyy/MM/dd' },
    timeStyle: { short: "HH'h'mm" },
    timeZone: 'Asia/Tokyo',
  });
  expect(getPreferencesMergedWithConverterOptions(options)).toEqual({
    ...options,
    pattern: 'yyyy/MM/dd',
    timeZone: 'Asia/Tokyo',
  });
  // This is 5:00 on the next day in Tokyo, nine hours ahead, so the expected date is July 2.
  const value = '2023-07-01T20:00:00Z';
  expect(new IntlDateTimeConverter().format(value)).toBe('2023/07/02');
  // Both styles default to short here, and their two preferred patterns are joined with a space.
  expect(new IntlDateTimeConverter({ formatType: 'datetime' }).format(value)).toBe('2023/07/02 05h00');
  // The full style has no preferred pattern, and the converter's own time zone takes precedence
  // over the preferred one, so the date is July 1 again.
  expect(new IntlDateTimeConverter({ dateStyle: 'full', timeZone: 'UTC' }).format(value)).toBe(
    'Saturday, July 1, 2023',
  );
});
