/*
 * Checks how date converters format ISO texts, normalize them and report their patterns, through
 * the public modules. Most cases are tables of options or patterns, input and expected text. The
 * locale is global state, so a hook resets it to English after each test, and the tables rely on
 * that.
 */
import { afterEach, expect, test } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import {
  NativeDateTimeConverter,
  type NativeDateTimeOptions,
  PatternDateTimeConverter,
} from '../../ids/kxconverter-nativedatetime.ts';
import { ConverterError } from '../../ids/kxvalidation-error.ts';

/**
 * Resolves when `setLocale` calls back, so a test must await it before it formats anything.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
afterEach(() => switchTo('en'));

/**
 * Returns the result if nothing is thrown, so a missing error shows up as a failed comparison.
 * Errors of other types are returned unchanged.
 */
function messageOf(convert: () => unknown): unknown {
  try {
    return convert();
  } catch (error) {
    return error instanceof ConverterError ? error.getMessage() : error;
  }
}

const short = { dateStyle: 'short', timeStyle: 'short' } as const;
/**
 * `Intl` can put a narrow no-break space before AM or PM, depending on its locale data. The
 * pattern \s matches that too.
 */
const normalizeSpaces = (text: string) => text.replace(/\s/g, ' ');

// A text without an offset is a wall time of the converter's zone, so its hour stays the same.
// With an offset, it is converted: 12:00 at +05:30 is 6:30 in UTC, and 2:30 in New York in summer.
test.each<[NativeDateTimeOptions, string, string]>([
  [short, '2023-07-01T12:00:00', '7/1/23, 12:00 PM'],
  [short, '2023-05-01', '5/1/23, 12:00 AM'],
  [{ timeStyle: 'short' }, 'T10:30:00', '10:30 AM'],
  [{ timeStyle: 'short', timeZone: 'America/New_York' }, 'T10:30', '10:30 AM'],
  [{ ...short, timeZone: 'America/New_York' }, '2023-07-01T12:00:00', '7/1/23, 12:00 PM'],
  [{ ...short, timeZone: 'America/New_York' }, '2023-07-01T12:00:00Z', '7/1/23, 8:00 AM'],
  [{ ...short, timeZone: 'America/New_York' }, '2023-07-01T12:00:00+02', '7/1/23, 6:00 AM'],
  [{ ...short, timeZone: 'America/New_York' }, '2023-07-01T12:00:00.5+0530', '7/1/23, 2:30 AM'],
  [{ ...short, timeZone: 'Pacific/Kiritimati' }, '2023-07-01T12:00:00Z', '7/2/23, 2:00 AM'],
  [{ ...short, timeZone: 'Pacific/Pago_Pago' }, '2023-07-01T12:00:00', '7/1/23, 12:00 PM'],
  // The clocks skip midnight on this day, but the date must stay the same.
  [{ dateStyle: 'short', timeZone: 'America/Santiago' }, '2024-09-08', '9/8/24'],
  [{ dateStyle: 'short', timeZone: 'Europe/Amsterdam' }, '1930-05-01', '5/1/30'],
])('with %j, %s is shown as %s', (options, value, expected) => {
  expect(normalizeSpaces(new NativeDateTimeConverter(options).format(value))).toBe(expected);
});

// Fractions are cut off, not rounded: .125 with two digits is .12. Within quotes, two quotes give
// an apostrophe, and outside them a backslash does. At midnight, k shows 24 and K shows 0. The
// last row expects the text to end at Q.
test.each<[string, string, string]>([
  ['MM/dd/yy, hh:mm a', '2023-07-01T00:05:00', '07/01/23, 12:05 AM'],
  ['MM/dd/yy, hh:mm a', '2023-07-01T16:05:00Z', '07/01/23, 06:05 PM'],
  ["EEEE, d. MMMM y G 'at' H:mm:ss.SS", '2023-07-01T16:05:09.125', 'Saturday, 1. July 2023 AD at 16:05:09.12'],
  ["h 'o''clock' \\'K", '2023-07-01T12:05:00', "12 o'clock '0"],
  ['kk KK', '2023-07-01T00:00:00', '24 00'],
  ['HH:mm XXX XX X z VV', '2023-07-01T12:00:00', '12:00 +02:00 +0200 +02 GMT+2 Europe/Paris'],
  ['yyyy Q yyyy', '2023-07-01', '2023 '],
])('the pattern %s shows %s as %s', (pattern, value, expected) => {
  const converter = new PatternDateTimeConverter({ pattern, timeZone: 'Europe/Paris' });
  expect(converter.format(value)).toBe(expected);
  // The resolved pattern must be the given one, character for character.
  expect(converter.resolvedOptions()).toMatchObject({ patternFromOptions: pattern, calendar: 'gregory' });
});

test('the offset of UTC is Z, and half hours are never omitted', () => {
  const format = (timeZone: string) =>
    new PatternDateTimeConverter({ pattern: 'X XX XXX', timeZone }).format('2023-07-01');
  // X shortens whole hours, as in +02 for Paris above, but has to keep the minutes of +05:30.
  expect([format('UTC'), format('Asia/Kolkata')]).toEqual(['Z Z Z', '+05:30 +0530 +05:30']);
});

test('normalizing a value adds a missing date, time and time zone offset', () => {
  const inNewYork = new NativeDateTimeConverter({ timeZone: 'America/New_York' });
  // The offset depends on the date: July has -04:00, while a time alone is placed on 2021-01-10,
  // in winter, and gets -05:00. An offset in the text is kept, whatever the converter's zone.
  expect(['2023-07-01', 'T08:00', '2023-07-01T08:00:00-03'].map((text) => inNewYork.normalizeIsoString(text))).toEqual([
    '2023-07-01T00:00:00-04:00',
    '2021-01-10T08:00:00-05:00',
    '2023-07-01T08:00:00-03:00',
  ]);
  // Without the option `timeZone`, no offset is added, although formatting would use the zone of
  // the device.
  expect(new NativeDateTimeConverter().normalizeIsoString('2023-07-01')).toBe('2023-07-01T00:00:00');
  // The zone in the argument counts, not that of the converter: 5 × 60 + 30 = 330 minutes east of
  // UTC.
  expect(inNewYork.getTimeZoneOffset('2023-07-01T08:00:00', 'Asia/Kolkata')).toBe(330);
  // The clocks in New York haven't changed yet, although it's past 2:00 in UTC.
  expect(inNewYork.getTimeZoneOffset('2023-03-12T06:30:00Z', 'America/New_York', true)).toBe('-05:00');
});

// The messages quote the text as `readIso` completes it: a date gets T00:00:00 at its end, and a Z
// is removed.
test.each([
  ['soon', 'soon isn’t a valid date.'],
  ['2023-02-30', '30 isn’t a valid day in 2023-02-30T00:00:00.'],
  ['2023-02-20T10:61Z', '61 isn’t a valid minute in 2023-02-20T10:61.'],
])('formatting %s throws', (value, summary) => {
  expect(messageOf(() => new NativeDateTimeConverter().format(value))).toMatchObject({ summary });
});

test('noon and midnight have the usual hours in every locale', async () => {
  for (const locale of ['en', 'de', 'ko']) {
    await switchTo(locale);
    // Takes only the digits, since the text for AM or PM differs by language and can come before
    // the time.
    const getClockTime = (time: string, hour12: boolean) =>
      /\d+:\d+/.exec(new NativeDateTimeConverter({ timeStyle: 'short', hour12 }).format(time))?.[0];
    expect([getClockTime('T12:30', true), getClockTime('T00:30', true), getClockTime('T00:30', false)]).toEqual([
      '12:30',
      '12:30',
      '00:30',
    ]);
  }
});

test.each<[NativeDateTimeOptions, string]>([
  [{ dateStyle: 'short' }, 'M/d/yy'],
  [{ dateStyle: 'full', timeStyle: 'medium' }, "EEEE, MMMM d, y 'at' h:mm:ss a"],
  [{ year: 'numeric', month: '2-digit', day: '2-digit', hour: 'numeric', hour12: false }, 'MM/dd/y, HH'],
])('the options %j have the pattern %s', (options, pattern) => {
  // One zone is ahead of UTC and the other behind it. The pattern must not depend on that.
  for (const timeZone of ['Asia/Tokyo', 'America/Los_Angeles']) {
    expect(
      normalizeSpaces(new NativeDateTimeConverter({ ...options, timeZone }).resolvedOptions().patternFromOptions),
    ).toBe(pattern);
  }
});
