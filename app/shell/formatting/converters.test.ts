/*
 * Checks that the converters of form fields write values that they can read again, and that they
 * understand dates and times as people type them in many languages. Tests set the locale and often
 * today's date, then create a converter whose callbacks supply the value of the field, the start
 * of its appointment and whether it's about the past. The locale and the app's texts must be set
 * before a converter is created, because its format is chosen at that moment. Many expected
 * results depend on today's date, since most typed texts contain no year.
 */
import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';
import { afterEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { getCurrencyConverter, getDateConverter, getDateTimeConverter } from './converters.ts';

useOfflineApp();

/**
 * Turns the callback of `setLocale` into a promise, so that tests create their converters only
 * after the locale has been set.
 */
const useLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

// The clock, the texts and the locale are shared by all tests here. Tests that set no locale rely
// on "en".
afterEach(async () => {
  vi.useRealTimers();
  Translations.setBundle(undefined);
  await useLocale('en');
});

const locales = ['en', 'en-GB', 'en-IN', 'en-ZA', 'es-MX', 'de', 'ar', 'ar-EG', 'hi', 'fr', 'ja'];

it.each(
  locales.flatMap((locale) => [
    [locale, 'Yes'],
    [locale, 'Ja'],
  ]),
)('converters parse their own output in the locale "%s" with texts in which "yes" is "%s"', async (locale, YES) => {
  // The text for `YES` decides whether the app's texts count as being in the user's language. The
  // two variants thus cover formats with and without month names.
  Translations.setBundle({ labels: { YES } });
  const ProfileOptions = 'QHT_COMMON_CORPORATE_CURRENCY:EUR';
  for (const TimeFormat of ['', 'HH:mm', 'h:mm a']) {
    services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', TimeFormat, ProfileOptions });
    await useLocale(locale);
    // Created anew in each round, since `getDateTimeConverter` reads the user's hour cycle when
    // it's called, and `getCurrencyConverter` the currency.
    const [date, dateTime, currency] = [getDateConverter(), getDateTimeConverter(), getCurrencyConverter()];
    expect(date.parse(date.format('2026-02-03'))).toBe('2026-02-03');
    // 11 October has a day and a month up to 12, so mixing them up would give another valid date
    // instead of an error. Half past midnight is written with the hour 12 in many 12-hour formats.
    for (const time of ['2026-02-03T14:05:00', '2026-10-11T00:30:00', '2026-10-11T02:30:00']) {
      expect(dateTime.parse(dateTime.format(time))).toBe(time);
    }
    // This amount needs both a thousands separator and a decimal one in many locales, so a parser
    // that confuses them returns another number.
    expect(currency.parse(currency.format(118_000.5))).toBe(118_000.5);
  }
});

it('parses numeric dates with day and month in the order of the locale', async () => {
  const read = (text: string) => getDateConverter().parse(text);
  // Only the second text settles the order by itself, as there is no month 31. The first would be
  // 2 March if the day came first.
  expect([read('2/3/2026'), read('12/31/26')]).toEqual(['2026-02-03', '2026-12-31']);
  await useLocale('de');
  expect([read('3.2.2026'), read('31.12.26')]).toEqual(['2026-02-03', '2026-12-31']);
});

it.each([
  ['en-GB', ['4 Jan', '4/1', '28 Dec', '28 December']],
  ['en-US', ['Jan 4', '1/4', 'Dec 28', '12/28']],
  ['de', ['4. Jan.', '4.1.', '28. Dez.', '28.12.']],
  ['fr', ['4 janv.', '04/01', '28 déc.', '28/12']],
])('reads dates without a year in the locale "%s": %j', async (locale, texts) => {
  // Only `Date` is faked. Real timers go on running, so that waiting for a locale can't get stuck.
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  await useLocale(locale);
  const isDecember = (text: string) => text.includes('28');
  // On 30 December 2026, 28 December is two days old, which is within the 60 days for reports, so
  // it stays in 2026. 4 January 2026 is 360 days old and therefore moves to 2027.
  const expected = texts.map((text) => (isDecember(text) ? '2026-12-28' : '2027-01-04'));
  expect(texts.map((text) => getDateConverter().parse(text))).toEqual(expected);
  // None of these gives a complete day, so `parse` passes on a text that no format matches, which
  // throws. A leftover such as the "x" makes the whole text unclear rather than being ignored.
  for (const text of ['4', '31/31', 'soon', '4 Jan x']) expect(() => getDateConverter().parse(text)).toThrow();
  const time = locale === 'en-US' ? '2:05 PM' : '14:05';
  const times = texts.map((text) => getDateTimeConverter().parse(`${text}, ${time}`));
  expect(times).toEqual(expected.map((date) => `${date}T14:05:00`));
  // After New Year, the same rule has to look back: 28 December 2027 is far ahead, but that of
  // 2026 was only five days ago.
  vi.setSystemTime(new Date('2027-01-02T12:00:00Z'));
  expect(getDateTimeConverter().parse(`${texts[2]}, ${time}`)).toBe('2026-12-28T14:05:00');
});

// Each key is the expected result for the texts below it, and `error` stands for texts that must
// be rejected. "Sat, Jan 5 2pm" fails because 5 January 2027 is a Tuesday, and "31.4. 9 Uhr"
// because April has 30 days. "7/15 8" moves to 2027, as July 2026 is more than 60 days ago, but a
// typed year is kept. Thai years are 543 ahead, so 2570 is 2027.
it.each([
  [
    'en-US',
    {
      '2027-01-05T14:00:00': [
        ...['Jan 5, 2 PM', '1/5 2pm', 'Jan 5 at 2pm', '1/5 @ 2 p.m.', 'Jan 5th 2pm', '5 Jan 2pm', '2pm Jan 5'],
        ...['1/5 14', '1/5 1400', 'Jan 5, 14:00', '1/5/27 2pm', 'Jan 5 27, 2:00 PM'],
        ...['5jan 14', 'Tue Jan 5 2pm', 'Tuesday, January 5, 2 PM', '1-5 2pm', '1-5 14', '5.1. 14:00'],
      ],
      '2027-01-05T09:00:00': ['1/5 9', 'Jan 5, 9', '1/5 9:00', '1/5 900'],
      '2028-01-05T14:30:00': ['1/5/2028 2:30pm', 'Jan 5, 2028, 2:30 PM', 'Jan 5th 2028 at 2:30 PM'],
      '2027-07-15T08:00:00': ['7/15 8'],
      '2026-07-15T08:00:00': ['2026-07-15T08:00', 'Wednesday, July 15, 2026, 8:00 AM'],
      error: [
        'Jan 5 2030',
        'Jan 5 2-3pm',
        'Jan 5 10-11',
        'Jan 5 half past 2',
        'Jan 5 in 2 weeks',
        'Jan 5 24',
        ...['1.5 14', '1.5.27 14:00', '9.30 2', '10-11', '1.5', '5th', '5th 10', 'Jan 5 9-11'],
        'Sat, Jan 5 2pm',
        '12/31 to 1/5/27',
      ],
    },
  ],
  [
    'en-GB',
    {
      '2027-01-05T14:00:00': [
        ...['5 Jan 2pm', 'Jan 5 2pm', '5/1 14', '5 Jan 27 14:00', '5th January at 14.00'],
        ...[
          '5.1. 14 Uhr',
          '5.1., 14:00',
          '05.01. 1400',
          '5.1.2027 14.00',
          '5 Jan 14',
          '5.1 14',
          '5-1 2pm',
          '5. Januar 14 Uhr',
        ],
      ],
      '2027-09-05T09:00:00': ['5 sep 9', '5 sept 9', '5 Sep kl. 9'],
    },
  ],
  [
    'de',
    {
      '2027-01-05T14:00:00': [
        'Di, 5. Jan., 14 Uhr',
        '5. Jan. um 14 Uhr',
        '5.1. 14 Uhr',
        '5. Januar 14:00',
        '5.1.27 14:00',
        ...['5.1 14', '5/1 14.00'],
      ],
      '2027-05-13T09:00:00': ['13.5.27 9 Uhr', '5/13/27 9 Uhr'],
      error: ['5.13.27 9 Uhr', '5.13.2027 9:00', '31.4. 9 Uhr'],
    },
  ],
  ['th', { '2027-01-05T14:00:00': ['5/1/70 14:00', '5/1/2570 14:00', '5/1 14:00'] }],
  [
    'fr',
    {
      '2027-01-05T14:30:00': [
        '5 janv. à 14h30',
        '05/01 14h30',
        '5 jan 14h30',
        'mar 5 jan 1430',
        '5 january 2027 14:30',
      ],
      '2027-01-01T09:00:00': ['1er janvier 9h'],
    },
  ],
])('reads times in the locale "%s", but never an hour as a year', async (locale, textsByTime) => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  await useLocale(locale);
  // Returns rejected texts as a value that equals the key `error` in the table. One comparison can
  // then show all wrong results of a locale instead of stopping at the first exception.
  const read = (text: string) => {
    try {
      return getDateTimeConverter().parse(text);
    } catch {
      return 'error';
    }
  };
  const expected = Object.entries(textsByTime).flatMap(([time, texts]) => texts.map((text) => [text, time]));
  expect(expected.map(([text = '']) => [text, read(text)])).toEqual(expected);
});

it('reads dates without a year as the next such day, except recent ones', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  const read = (text: string) => getDateConverter().parse(text);
  // The day of the week is checked after the year has been chosen: 5 January is a Tuesday in 2027,
  // but a Monday in 2026.
  expect(read('Tue 5 Jan')).toBe('2027-01-05');
  // 1 December is 29 days old and stays in 2026, while 30 June is 183 days old and moves to 2027.
  // The 27 in "Jan 5 27" is a year here, since a date field has no time.
  expect(['7/15', 'June 30', 'Dec 1', 'Jan 5th', 'Jan 5 27', '2026-07-15'].map(read)).toEqual([
    '2027-07-15',
    '2027-06-30',
    '2026-12-01',
    '2027-01-05',
    '2027-01-05',
    '2026-07-15',
  ]);
  // A date field rejects a text with a time instead of dropping the time silently.
  for (const text of ['Jan 5 2pm', 'Jan 5 at 2', '1/5 1400']) expect(() => read(text)).toThrow();
  expect(() => getDateConverter(() => null).parse('1-5 10')).toThrow();
  // For past events, a date of this year stays unless it's more than one day ahead. That is why 31
  // December, which is tomorrow, isn't moved to 2025. A typed year is kept even if the date is in
  // the future.
  const readPast = (text: string) => getDateConverter(undefined, () => true).parse(text);
  expect(['Jan 5', 'Dec 31', 'Jan 5 2027'].map(readPast)).toEqual(['2026-01-05', '2026-12-31', '2027-01-05']);
});

it('reads dates without a year as the next such day if the field is about the future', () => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  const read = (value: unknown, text: string) => getDateConverter(() => value).parse(text);
  // An empty field or one with a future value allows no days in the past, so 15 December becomes
  // that of 2027. With today's date as its value, the field isn't ahead, and the 60 days for
  // reports apply again.
  expect([null, '2027-01-29', '2026-12-30'].map((value) => read(value, 'Dec 15'))).toEqual([
    '2027-12-15',
    '2027-12-15',
    // A deal that is being closed.
    '2026-12-15',
  ]);
  // Today is zero days old, so it's still accepted where past days aren't.
  expect(read(null, 'Dec 30')).toBe('2026-12-30');
  // An open deal that should have been closed.
  const isPlanned = () => true;
  // The value is in the past here, so only `isPlanned` keeps the new date from being read as 15
  // December 2026.
  expect(getDateConverter(() => '2026-12-18', undefined, isPlanned).parse('Dec 15')).toBe('2027-12-15');
  // The start of a new appointment is in the next hour, also if the user enters a visit of the last weeks.
  const readStart = (text: string) => getDateTimeConverter(() => '2026-12-30T13:00:00').parse(text);
  // Fields with a time use the 60 days even if their value is ahead. 10 December is 20 days old
  // and stays, but 10 October is 81 days old and moves to 2027.
  expect(['Dec 10, 2 PM', 'Oct 10, 2 PM'].map(readStart)).toEqual(['2026-12-10T14:00:00', '2027-10-10T14:00:00']);
});

/** Ways to write 8 January 2027, and to write 14:30, by locale. */
const spellings = {
  'en-US': [
    ['1/8', '1-8', '01/08/27', '1-8-2027', 'Jan 8', '8jan', 'January 8th, 2027', 'Friday, Jan 8'],
    ['2:30 PM', '230pm', 'at 2:30 p.m.'],
  ],
  'en-GB': [
    ['8/1', '8-1', '8.1', '8.1.', '08/01/27', '8th Jan', '8 January 27', 'fri 8/1'],
    ['14:30', '1430', '@ 14.30', '2.30pm'],
  ],
  'de-DE': [
    ['8.1.', '8.1', '8/1', '08.01.27', '8. Jan.', 'Fr, 8. Januar 2027', 'am 8.1.'],
    ['14:30', '14.30 Uhr', 'um 14 Uhr 30', '1430'],
  ],
  'fr-FR': [
    ['8/1', '08/01/2027', '8.1.27', '8 janv.', 'ven. 8 janvier', '8 jan 2027'],
    ['14h30', 'à 14:30', '14 h 30'],
  ],
  'ar-EG': [
    ['٨/١', '8/1', '٨/١/٢٠٢٧', '٨ يناير', 'الجمعة ٨ يناير'],
    ['١٤:٣٠', '٢:٣٠ م', '14:30'],
  ],
  // Dates with a year begin with it, but not dates without one.
  'sv-SE': [
    ['8/1', '8/1/27', '8/1/2027', '27-01-08', '2027-01-08', '8 jan.', 'fredag 8 januari'],
    ['14:30', '14.30', 'kl. 14.30'],
  ],
  'hu-HU': [
    ['1. 8.', '01.08.', '1/8', '2027. 01. 08.', '27.01.08.', 'jan. 8.'],
    ['14:30', '14.30'],
  ],
  'ko-KR': [
    ['1. 8.', '1/8', '2027. 1. 8.', '1월 8일', '2027년 1월 8일'],
    ['14:30', '14시 30분'],
  ],
} as const;

// Combines each date with each time of a locale, because a separator or number that is clear alone
// can become ambiguous next to another one.
it.each(Object.entries(spellings))(
  'reads each date with each time in the locale "%s", but no ranges',
  async (locale, [dates, times]) => {
    vi.useFakeTimers({ now: new Date('2026-12-31T16:00:00'), toFake: ['Date'] });
    await useLocale(locale);
    // The field has another day and time than the expected result, so a text of which only one
    // half was understood can't pass by chance.
    const converter = getDateTimeConverter(() => '2027-01-04T09:00:00');
    const read = (text: string) => {
      try {
        return converter.parse(text);
      } catch {
        return 'error';
      }
    };
    // The time may also come first, as in "2:30 PM 1/8".
    const texts = dates.flatMap((date) =>
      times.flatMap((time) => [`${date} ${time}`, `${date}, ${time}`, `${time} ${date}`]),
    );
    // Keeps only the texts that were misread, so that a failure lists exactly these.
    expect(texts.filter((text) => read(text) !== '2027-01-08T14:30:00')).toEqual([]);
    // A range or a choice names two moments. Taking the first would store something that the user
    // didn't mean, so all of these have to be rejected.
    const ranges = dates.flatMap((date) => [
      `${date} 9-11`,
      `${date} ${times[0]}-${times[0]}`,
      `${date} - ${date}`,
      `${date} 9 or 10`,
    ]);
    expect(ranges.filter((text) => read(text) !== 'error')).toEqual([]);
  },
);

// Where people use 12-hour times, "6.30" after a start at 17:45 means 18:30. In German, it stays
// 6:30, even though that is before the start. An end such as "1.30" after a start at 22:00 falls
// on the next day in German, too.
it.each([
  ['en-IE', '17:45', '6.30', '31T18:30'],
  ['en-IE', '17:45', 'today 6.30', '31T18:30'],
  ['en-IE', '16:00', '4', '31T16:00'],
  ['en-IE', '09:00', '4', '31T16:00'],
  ['en-US', '22:00', '1', '01T01:00'],
  ['en-US', '17:45', '6:30 am', '31T06:30'],
  ['de', '17:45', '6.30', '31T06:30'],
  ['de', '22:00', '1.30', '01T01:30'],
  ['de', '17:45', 'heute 18.30', '31T18:30'],
])(
  'in the locale "%s", an appointment that starts at %s and ends at "%s" ends at %s',
  async (locale, start, text, end) => {
    vi.useFakeTimers({ now: new Date('2026-12-31T08:00:00'), toFake: ['Date'] });
    await useLocale(locale);
    // The third callback makes this field the end of an appointment. Without a start, typed times
    // would just keep the day of the current value.
    const converter = getDateTimeConverter(
      () => '2026-12-31T23:00:00',
      undefined,
      () => `2026-12-31T${start}:00`,
    );
    // Cuts the day, hour and minute out of the ISO text: "2026-12-31T18:30:00" becomes "31T18:30".
    expect(converter.parse(text)?.slice(8, 16)).toBe(end);
  },
);

// Without a typed day, the end is found from the start and not from the day of the current end:
// "23:50" is on 2 February, though the field shows 3 February. No date is faked, since the year of
// "3 feb" comes from the start, too.
it('reads the end of an appointment that takes place at night', () => {
  const converter = getDateTimeConverter(
    () => '2027-02-03T00:15:00',
    undefined,
    () => '2027-02-02T23:15:00',
  );
  const ends = ['23:50', '1.30', '17:00', '3 feb 1:30', '3 feb 12:00'];
  expect(ends.map((text) => converter.parse(text)?.slice(8, 16))).toEqual([
    '02T23:50',
    '03T01:30',
    '02T17:00',
    '03T01:30',
    '03T12:00',
  ]);
});

const everywhere = ['en-IE', 'en-US', 'de'];
/**
 * In these locales, an hour without "am" or "pm" can be in the afternoon. If the start is at 9:00,
 * "15 Jan 5" is 17:00 here, but 5:00 in German.
 */
const withHalfDays = ['en-IE', 'en-US'];

// All moments are in January 2027. Unless given, the current end is an hour after the start.
it.each<[locales: readonly string[], start: string, ends: Readonly<Record<string, string>>, currentEnd?: string]>([
  [
    everywhere,
    '14T20:30',
    {
      ...{ '15 Jan 6:30': '15T06:30', '6:30': '15T06:30', '15 Jan 8': '15T08:00', '15 Jan 18:30': '15T18:30' },
      ...{ '15 Jan 12:00': '15T12:00', '15 Jan 0:00': '15T00:00', '14 Jan 0:00': '15T00:00', '0:30': '15T00:30' },
      ...{ '14 Jan 12 am': '15T00:00', '15 Jan 6:30 pm': '15T18:30', '23:30': '14T23:30', '11:30 pm': '14T23:30' },
    },
  ],
  [withHalfDays, '14T20:30', { '15 Jan 5': '15T05:00', '14 Jan 12': '15T00:00', '9': '14T21:00', '12:30': '15T00:30' }],
  [everywhere, '14T09:00', { '15 Jan 6:30': '15T06:30', '16 Jan 7': '16T07:00', '15 Jan 12:00': '15T12:00' }],
  [withHalfDays, '14T09:00', { '15 Jan 5': '15T17:00', '5': '14T17:00', '14 Jan 6:30': '14T18:30' }],
  [['de'], '14T09:00', { '15 Jan 5': '15T05:00' }],
  [
    everywhere,
    '14T00:00',
    {
      ...{ '12:00': '14T12:00', '12': '14T12:00', '12 pm': '14T12:00', '14 Jan 12:00': '14T12:00', '6': '14T06:00' },
      ...{ '0:00': '14T00:00', '12 am': '14T00:00', '15 Jan 0:00': '15T00:00', '15 Jan 12:00': '15T12:00' },
    },
  ],
  [
    everywhere,
    '14T12:00',
    {
      ...{ '12:00': '14T12:00', '12 pm': '14T12:00', '0:00': '15T00:00', '00:00': '15T00:00', '12 am': '15T00:00' },
      ...{ '14 Jan 0:00': '15T00:00', '15 Jan 0:00': '15T00:00', '15 Jan 12:00': '15T12:00' },
    },
  ],
  // Ends before the start are mistakes, which the form reports.
  [withHalfDays, '14T11:30', { '11': '14T11:00', '14 Jan 11': '14T11:00' }],
  // The user may be going to change the start, too.
  [withHalfDays, '14T13:20', { '12:00': '14T12:00', '10:00': '14T10:00', '6': '14T18:00' }],
  [withHalfDays, '14T10:00', { '14 Jan 2027, 9:00': '14T09:00' }],
  // The end has been read wrongly, or the appointment has become shorter.
  [everywhere, '14T20:30', { '6:30': '15T06:30', '15 Jan 6:30': '15T06:30' }, '15T18:30'],
  [everywhere, '14T12:00', { '17:00': '14T17:00' }, '15T00:00'],
])(
  'in the locales %j, an appointment that starts at %s has these ends: %j',
  async (locales, start, ends, currentEnd) => {
    vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00'), toFake: ['Date'] });
    const read = (text: string) => {
      // Adds an hour to the start: "14T09:00" is split into "14T", "09" and ":00" and becomes
      // "14T10:00". The day isn't carried over, so a start in this table has to be before 23:00.
      const hourLater = `${start.slice(0, 3)}${String(Number(start.slice(3, 5)) + 1).padStart(2, '0')}${start.slice(5)}`;
      // A row can replace the current end, since an appointment of more than 12 hours is read
      // differently when only a time is typed.
      const [value, from] = [currentEnd ?? hourLater, start].map((time) => `2027-01-${time}:00`);
      return getDateTimeConverter(
        () => value,
        undefined,
        () => from,
      ).parse(text);
    };
    for (const locale of locales) {
      await useLocale(locale);
      const found = Object.keys(ends).map((text) => [text, read(text)?.slice(8, 16)]);
      // The locale is part of both objects, so that a failure tells in which of them a text was
      // misread.
      expect({ locale, ...Object.fromEntries(found) }).toEqual({ locale, ...ends });
    }
  },
);

// The year comes from the start if the day is at most 60 days after it: from 31 December 2027, "1
// Jan" is one day away in 2028. In the last row, 30 December 2027 would be 363 days after the
// start, so the usual rule applies and picks the one two days ago.
it.each([
  ['2027-12-31T22:00', '1 Jan 2:00', '2028-01-01T02:00'],
  ['2027-12-30T10:00', '30 Dec 12:00', '2027-12-30T12:00'],
  ['2025-07-01T10:00', '1 Jul 12:00', '2025-07-01T12:00'],
  // The user has entered the end of a past visit before its start.
  ['2027-01-01T10:00', '30 Dec 12:00', '2026-12-30T12:00'],
])('an appointment that starts at %s and ends at "%s" ends at %s', (start, text, end) => {
  vi.useFakeTimers({ now: new Date('2027-01-01T08:00:00'), toFake: ['Date'] });
  const converter = getDateTimeConverter(
    () => start,
    undefined,
    () => start,
  );
  expect(converter.parse(text)).toBe(`${end}:00`);
});

// This appointment lasts 51 hours. As that is more than 12, a time without a day stays on the last
// day, 4 February. "6" is before 8:00 and thus becomes 18:00, whereas "11" stays in the morning.
// With a typed day, as in "4 feb 6", the hour is kept.
it('reads the end of the last day of a longer appointment', () => {
  const converter = getDateTimeConverter(
    () => '2027-02-04T17:00:00',
    undefined,
    () => '2027-02-02T14:00:00',
  );
  const ends = ['6', '6.30', '11', '4 feb 6', '5 feb 7', '3 feb 12:00', '3 feb 0:30'];
  expect(ends.map((text) => converter.parse(text)?.slice(8, 16))).toEqual([
    '04T18:00',
    '04T18:30',
    '04T11:00',
    '04T06:00',
    '05T07:00',
    '03T12:00',
    '03T00:30',
  ]);
});

it('reads names of days', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  const read = (...texts: readonly string[]) => texts.map((text) => getDateConverter().parse(text));
  expect(read('Today', 'tomorrow', 'Yesterday')).toEqual(['2026-12-30', '2026-12-31', '2026-12-29']);
  // Today is a Wednesday, but a date field that isn't about the past never takes today for the
  // name of a day. "Wed" is therefore a week away.
  expect(read('Wed', 'Tuesday')).toEqual(['2027-01-06', '2027-01-05']);
  // For past events, the search goes backwards: the last Tuesday was yesterday.
  expect(getDateConverter(undefined, () => true).parse('Tuesday')).toBe('2026-12-29');
  // A task that is due in two weeks.
  expect(getDateConverter(() => '2027-01-13').parse('Monday')).toBe('2027-01-04');
  const readTime = (...texts: readonly string[]) => texts.map((text) => getDateTimeConverter().parse(text));
  expect(readTime('tomorrow at 2 pm', 'Mon 9:30')).toEqual(['2026-12-31T14:00:00', '2027-01-04T09:30:00']);
  // For a logged call, "Jan 5" stays in 2026, and "1:35" is in the morning because the afternoon
  // hour is still ahead.
  const called = getDateTimeConverter(undefined, () => true);
  expect(['Tuesday 9:30', 'Jan 5, 9:30', 'today 1:35', 'today 11:59'].map((text) => called.parse(text))).toEqual([
    ...['2026-12-29T09:30:00', '2026-01-05T09:30:00', '2026-12-30T01:35:00', '2026-12-30T11:59:00'],
  ]);
  await useLocale('de');
  expect(read('morgen', 'Montag')).toEqual(['2026-12-31', '2027-01-04']);
  await useLocale('ar-EG');
  // The second spelling lacks the vowel sign, as people often type it.
  expect(read('غدًا', 'غدا')).toEqual(['2026-12-31', '2026-12-31']);
  await useLocale('pt-BR');
  // "amanha" lacks its accent and is still understood. The last text means the day after tomorrow,
  // so the "amanhã" in it mustn't be read alone.
  expect(read('amanha', 'segunda-feira', 'depois de amanhã')).toEqual(['2026-12-31', '2027-01-04', '2027-01-01']);
  expect(readTime('segunda-feira 9:30')).toEqual(['2027-01-04T09:30:00']);
});

// Each row is read twice. At 17:00 on Friday, "fri 18:30" is still ahead, so a logged call was a
// week ago, while an appointment is today. A plain "fri" takes 12:00 from the field. That has
// passed, which suits a call today, but an appointment moves to the next Friday.
it.each([
  // A Friday. Calls are logged on the last such day whose time has passed, and appointments planned on the next one.
  ['2027-01-01T17:00', 'fri 9', '2027-01-01T09:00', '2027-01-08T09:00'],
  ['2027-01-01T17:00', 'fri 18:30', '2026-12-25T18:30', '2027-01-01T18:30'],
  ['2027-01-01T17:00', 'fri', '2027-01-01T12:00', '2027-01-08T12:00'],
  ['2027-01-01T08:00', 'fri 9', '2026-12-25T09:00', '2027-01-01T09:00'],
  ['2027-01-01T08:00', 'thu 5', '2026-12-31T17:00', '2027-01-07T17:00'],
  ['2027-01-01T00:20', 'thu 23:30', '2026-12-31T23:30', '2027-01-07T23:30'],
  ['2027-01-01T23:50', 'fri 23:55', '2026-12-25T23:55', '2027-01-01T23:55'],
])('at %s, "%s" is %s in a logged call, and %s in a new appointment', async (now, text, logged, planned) => {
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
  await useLocale('en-IE');
  const read = (value: string, isInPast: boolean) =>
    getDateTimeConverter(
      () => value,
      () => isInPast,
    )
      .parse(text)
      ?.slice(0, 16);
  // The values are on a Wednesday and a Saturday. If a field already had the typed day of the
  // week, a text with a time could keep its date, and the search for the day wouldn't be tested.
  expect([read('2026-12-30T12:00:00', true), read('2027-01-02T12:00:00', false)]).toEqual([logged, planned]);
});

// At 0:20, "23:30" is still ahead today, but was 50 minutes ago yesterday, which is within the six
// hours allowed for the last evening. With "today", the day is fixed and the time stays ahead. At
// 16:00, "5" can't be 17:00, so it moves 12 hours back.
it.each([
  ['2027-01-01T00:20', '23:30', '2026-12-31T23:30'],
  ['2027-01-01T00:20', '11.30', '2026-12-31T23:30'],
  ['2027-01-01T00:20', 'today 23:30', '2027-01-01T23:30'],
  ['2027-01-01T08:00', '9', '2027-01-01T09:00'],
  ['2027-01-01T16:00', '5', '2027-01-01T05:00'],
])('a call that is logged at %s with the time "%s" was at %s', async (now, text, logged) => {
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
  await useLocale('en-IE');
  const converter = getDateTimeConverter(
    () => now,
    () => true,
  );
  expect(converter.parse(text)?.slice(0, 16)).toBe(logged);
});

// 10 January 2027 is a Sunday. It ends the week in Ireland, so Monday is six days earlier. In the
// United States it begins the week, and in Egypt the week begins on Saturday, so Monday is the
// next day.
it.each([
  ['en-IE', '2027-01-04'],
  ['en-US', '2027-01-11'],
  ['ar-EG', '2027-01-11'],
])('"Monday" is in the same week as an appointment on a Sunday: %s', async (locale, expected) => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  await useLocale(locale);
  expect(
    getDateTimeConverter(() => '2027-01-10T10:00:00')
      .parse('Monday')
      ?.slice(0, 10),
  ).toBe(expected);
});

it.each([
  [
    'en-US',
    ['Jan 8', '1/8', '1/8/27', 'Jan 8 27', 'January 8, 2027', 'Friday', 'Fri, Jan 8', '2027-01-08'],
    '1/8/27 12 AM',
  ],
  ['en-GB', ['8 Jan', '8/1', '8/1/27', '8.1.', '8 Jan 27', '8 January 2027', 'fri'], '8 Jan 2027 0:00'],
  ['de', ['8. Jan.', '8.1.', '8.1.27', '08.01.2027', '8. Januar 2027', 'Freitag', 'Fr, 8.1.'], '8.1.27, 0 Uhr'],
  ['fr', ['8 janv.', '8/1', '08/01/27', '8 janvier 2027', 'vendredi', 'ven. 8 janvier'], '8/1/27 à 0h00'],
  ['ar-EG', ['٨ يناير', '٨/١', '٨/١/٢٠٢٧', '8/1/2027', 'الجمعة'], '٨/١/٢٠٢٧ ٠:٠٠'],
])('a date without a time keeps the time of the field in the locale "%s"', async (locale, texts, midnight) => {
  vi.useFakeTimers({ now: new Date('2027-01-02T12:20:00'), toFake: ['Date'] });
  await useLocale(locale);
  // The time isn't a full hour, so it can't be confused with the default for empty fields.
  const converter = getDateTimeConverter(() => '2027-01-04T09:45:00');
  expect(texts.map((text) => [text, converter.parse(text)])).toEqual(
    texts.map((text) => [text, '2027-01-08T09:45:00']),
  );
  // A typed midnight counts as a time and mustn't be replaced with the 9:45 of the field.
  expect(converter.parse(midnight)).toBe('2027-01-08T00:00:00');
  // An empty field has no time to keep. At 12:20, the default is the next full hour, 13:00.
  expect(getDateTimeConverter(() => null).parse(texts[1])).toBe('2027-01-08T13:00:00');
  // For past events, the default is the last full hour, 12:00. The text has a year because 8
  // January is still ahead and would otherwise move to 2026.
  expect(
    getDateTimeConverter(
      () => null,
      () => true,
    ).parse(texts[2]),
  ).toBe('2027-01-08T12:00:00');
});

// The text could also be 14 October, but a time is more likely in a field that already has a day,
// so only the time changes.
it.each(['da', 'de', 'en-GB'])('reads "14.10" as a time in the locale "%s"', async (locale) => {
  await useLocale(locale);
  expect(getDateTimeConverter(() => '2027-01-04T09:45:00').parse('14.10')).toBe('2027-01-04T14:10:00');
});

it('reads days of the week as upcoming ones, counted from the date of the field', async () => {
  // A Thursday.
  vi.useFakeTimers({ now: new Date('2026-12-31T16:37:00'), toFake: ['Date'] });
  await useLocale('en-GB');
  // The results leave out the year and the seconds: "01-07T15:00" is 7 January at 15:00.
  const read = (value: string, texts: readonly string[]) =>
    texts.map((text) => {
      try {
        return getDateTimeConverter(() => value)
          .parse(text)
          ?.slice(5, 16);
      } catch {
        return 'error';
      }
    });
  // It's Thursday, 16:37. "thu 3pm" has passed and moves a week ahead, "thu 6pm" is still possible
  // today, and "thu" without a time isn't taken as today.
  expect(read('2026-12-31T17:00:00', ['thu 3pm', 'thu 6pm', 'thu', 'wed 9', 'mon'])).toEqual([
    ...['01-07T15:00', '12-31T18:00', '01-07T17:00', '01-06T09:00', '01-04T17:00'],
  ]);
  // The field has Tuesday, 19 January, and names of days stay in its week. "mon" is thus the day
  // before, not the Monday after.
  expect(read('2027-01-19T13:00:00', ['thu 15', 'thu', 'tue 11', 'mon', 'wed noon'])).toEqual([
    ...['01-21T15:00', '01-21T13:00', '01-19T11:00', '01-18T13:00', '01-20T12:00'],
  ]);
  // The end of an appointment can't move to a day before its start. "mon 9" is therefore 25
  // January and not 18 January, although the latter is in the same week. "thu midnight" is the end
  // of that Thursday, so its date is already Friday.
  const readEnd = getDateTimeConverter(
    () => '2027-01-21T15:00:00',
    undefined,
    () => '2027-01-21T14:00:00',
  );
  expect(['fri 9', 'mon 9', 'thu midnight'].map((text) => readEnd.parse(text)?.slice(5, 16))).toEqual([
    ...['01-22T09:00', '01-25T09:00', '01-22T00:00'],
  ]);
  // A text with the name of a day gets its own message, since the usual one about the format
  // wouldn't explain what is wrong.
  expect(() => readEnd.parse('next monday')).toThrow('The day isn’t clear');
  // "2.30" and "5" are in the afternoon, but a leading zero or "am" keeps the morning, and so does
  // "6".
  const hours = ['2.30', '5', 'tomorrow 3', '02:30', '2 am', '6', '230', 'noon', 'midnight'];
  expect(read('2027-01-04T09:00:00', hours).map((time) => time?.slice(-5))).toEqual([
    ...['14:30', '17:00', '15:00', '02:30', '02:00', '06:00', '14:30', '12:00', '00:00'],
  ]);
  // These numbers could be a day of the month, an hour or a duration. 8 January is a Friday, so
  // "fri 8" could be that date or eight o'clock.
  const unclear = ['1h', 'fri 8 10', 'fri 8', 'mon 11 10', 'fri 8 9am', 'mon 9 10h', 'fri 8. 10'];
  expect(read('2026-12-31T17:00:00', unclear)).toEqual(unclear.map(() => 'error'));
});

it("formats dates without month names if the app's texts aren't in the language of the locale", async () => {
  await useLocale('de');
  const write = () => [getDateConverter().format('2026-02-03'), getDateTimeConverter().format('2026-02-03T14:05:00')];
  // Without German texts, the month is a number, so that no German word appears next to labels in
  // another language.
  expect(write()).toEqual(['03.02.2026', '03.02.2026, 14:05']);
  // Reading doesn't depend on the format: German month names are understood even while the field
  // writes numbers.
  expect(getDateConverter().parse('3. Februar 2026')).toBe('2026-02-03');
  Translations.setBundle({ labels: { YES: 'Ja' } });
  // Only the date changes, because the medium style for dates with a time is numeric in German
  // anyway.
  expect(write()).toEqual(['3. Februar 2026', '03.02.2026, 14:05']);
});
