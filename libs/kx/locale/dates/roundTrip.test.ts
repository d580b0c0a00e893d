/*
 * Checks that `IntlDateTimeConverter` can read the texts that it writes. The first test formats
 * and parses wall times in many locales and compares the result with the original value. The
 * second formats moments near clock changes, parses the texts and formats them again. Both collect
 * the mismatches and expect an empty list, so one failure shows all affected cases. The locale is
 * global, so it has to be loaded before a converter is used, and is reset at the end.
 */
import { afterAll, expect, test } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { type DateTimeOptions, IntlDateTimeConverter } from '../../ids/kxconverter-datetime.ts';

const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
afterAll(() => switchTo('en'));

const locales = `am ar ar-EG bg bs bs-Cyrl bs-Latn cs da de de-AT de-CH el en-CA en-GB en-IN en-US es es-MX et fa fi fr fr-CA
  fr-CH he hi hr hu id is it ja kk ko lt lv mr ms my nl no pl pt pt-PT ro ru sk sl sq sr sr-Cyrl sr-Latn sv ta te th tr uk vi
  zh zh-Hant zh-Hant-HK zh-Hant-MO`;

const formats: readonly DateTimeOptions[] = [
  { dateStyle: 'short', timeStyle: 'short' },
  { dateStyle: 'medium', timeStyle: 'medium' },
  { dateStyle: 'long', timeStyle: 'long' },
  { dateStyle: 'full' },
  { year: 'numeric', month: '2-digit', day: '2-digit', hour: 'numeric', minute: 'numeric', hour12: true },
  { year: 'numeric', month: 'short', day: 'numeric', weekday: 'short' },
  { timeStyle: 'short', hour12: true },
  { pattern: 'EEE d MMM y K:mm a' },
];

/**
 * One moment per month, from January 29 at 00:07 to December 7 at 22:07. The days go down by 2 and
 * the hours up by 2, so both halves of the day occur, and the last three days (11, 9 and 7) could
 * be mistaken for months.
 */
const moments = Array.from({ length: 12 }, (_, month) => new Date(Date.UTC(2024, month, 29 - month * 2, month * 2, 7)));
const texts = moments.map((moment) => moment.toISOString().slice(0, 'yyyy-mm-ddThh:mm:ss'.length));

test.each(locales.split(/\s+/))('the locale %s can read its own dates and times without leniency', async (locale) => {
  await switchTo(locale);
  const changed = formats.flatMap((format) => {
    const converter = new IntlDateTimeConverter({ ...format, isoStrFormat: 'local', lenientParse: 'none' });
    return texts.flatMap((value) => {
      const text = converter.format(value);
      // Nothing read becomes an empty text, which counts as a mismatch below.
      const read = converter.parse(text) ?? '';
      const [date = '', time = ''] = read.split('T');
      // Some formats show only a date or only a time. The half that is absent from the result is
      // empty and matches any value, so only the other half is compared.
      return read && value.startsWith(date) && value.endsWith(time) ? [] : [{ format, value, text, read }];
    });
  });
  expect(changed).toEqual([]);
});

test('texts of moments around clock changes stay the same after parsing', () => {
  const zones = `America/New_York America/St_Johns America/Santiago America/Havana Europe/London Europe/Dublin Europe/Berlin
    Africa/Cairo Africa/Casablanca Asia/Beirut Asia/Tehran Asia/Kolkata Asia/Tokyo Australia/Lord_Howe Australia/Sydney
    Pacific/Auckland Pacific/Chatham Pacific/Apia Antarctica/Troll UTC`;
  // 2024 is a leap year. `Date.UTC` carries days above 31 over into the following months.
  const days = Array.from({ length: 366 }, (_, day) => Date.UTC(2024, 0, 1 + day));
  const changed = zones.split(/\s+/).flatMap((timeZone) => {
    const clock = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
    const offsetAt = (moment: number) => clock.format(moment).split('GMT')[1];
    // Keeps the days whose offset differs 24 hours later. A zone without clock changes, such as
    // UTC, adds no moments.
    const changingDays = days.filter((day) => offsetAt(day) !== offsetAt(day + 86_400_000));
    // Covers each change in steps of 15 minutes, from 3 hours before the start of the UTC day to
    // 26 hours and 45 minutes after it.
    const quarterHours = changingDays.flatMap((day) =>
      Array.from({ length: 120 }, (_, index) => new Date(day + (index - 12) * 900_000).toISOString()),
    );
    const options = { dateStyle: 'short', timeStyle: 'short', timeZone, isoStrFormat: 'zulu' } as const;
    const converter = new IntlDateTimeConverter(options);
    // Compares texts, not moments: in an hour that occurs twice, two moments have the same text,
    // and parsing can return only one of them.
    return quarterHours
      .map((moment) => ({ timeZone, moment, text: converter.format(moment) }))
      .filter(({ text }) => converter.format(converter.parse(text)) !== text);
  });
  expect(changed).toEqual([]);
});
