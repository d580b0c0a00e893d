/*
 * Checks the ISO text or the error message that the converter returns for typed and pasted texts.
 * Tables pair options with texts, and `read` turns both outcomes into a string or null, so
 * accepted and refused texts can stand in the same table. The first two tables cover the order and
 * the names of fields, the last two what a time zone does to the result. The tests share a global
 * locale and a faked clock, which the hooks set and restore. Results for incomplete texts depend
 * on that clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { type DateTimeOptions, IntlDateTimeConverter } from '../../ids/kxconverter-datetime.ts';
import { ConverterError } from '../../ids/kxvalidation-error.ts';

/**
 * Turns the callback into a promise, so that a test can wait until the locale has changed before
 * it reads a text.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

beforeEach(() => {
  // A leap day, so that the current day can be too large for another year: "2023" alone becomes
  // 2023-02-28, not a day in March. It's also in winter, which gives a time without a date the
  // offset +01:00 in Paris. Only `Date` is faked, so real timers still run while a locale is
  // loading.
  vi.useFakeTimers({ now: new Date(2024, 1, 29, 12), toFake: ['Date'] });
});
afterEach(async () => {
  vi.useRealTimers();
  // The locale is global, and the tables without a locale expect English names and messages.
  await switchTo('en');
});

/** Returns the ISO text, or the message for the user. */
function read(text: string, options: DateTimeOptions): string | null {
  try {
    // The converter is created inside the `try` as well, so an invalid pattern such as "MM/dd/yy
    // QQ" gives a message to compare, whether the constructor or `parse` rejects it.
    return new IntlDateTimeConverter(options).parse(text);
  } catch (error) {
    // Other errors, such as a TypeError, must fail the test and not be compared as if they were a
    // message for the user.
    if (!(error instanceof ConverterError)) throw error;
    const { summary, detail } = error.getMessage();
    // `\s` also matches no-break spaces, which locale data can put before PM, so the expected
    // messages can be written with plain spaces.
    return `${summary} ${detail}`.replace(/\s/g, ' ');
  }
}

/**
 * "local" returns the wall time as typed, without an offset. `as const` keeps it a literal type,
 * which the options require.
 */
const pattern = (text: string) => ({ pattern: text, isoStrFormat: 'local' }) as const;
/**
 * The order month, day, year decides only where the numbers leave a choice: 2/3/99 is February 3,
 * but in 15/03/20 the 15 can't be a month and becomes the day. In 13/13/20 one 13 is taken as the
 * day, and the other is refused as the month.
 */
const americanDate = pattern('MM/dd/yy');
const dateAndTime = pattern('MM/dd/yy hh:mm a');
const time = pattern('hh:mm a');
/**
 * The sample date in the message is November 29, 1998, written in the pattern of the field. That's
 * why the Japanese calendar shows it as H10/11/29.
 */
const invalidDateError = 'This isn’t a date. Enter a value like this: 11/29/98';

// Null stands for an empty text. With the usual century start of 1950, the year 49 first becomes
// 1949, which is too early, and so 2049, while 50 stays 1950. With a start of 2000, 99 becomes
// 2099.
test.each<[DateTimeOptions, readonly [string, string | null][]]>([
  [
    americanDate,
    [
      ['', null],
      [' ', null],
      ['03/15/49', '2049-03-15'],
      ['03/15/50', '1950-03-15'],
      ['03/15/2049', '2049-03-15'],
      [' 3/5/20 ', '2020-03-05'],
      ['０３／１５／２０', '2020-03-15'],
      ['٠٣/١٥/٢٠', '2020-03-15'],
      // In another order, or with other separators.
      ['15/03/20', '2020-03-15'],
      ['2020/15/03', '2020-03-15'],
      ['15.3.2020', '2020-03-15'],
      ['2020 3 5', '2020-03-05'],
      ['2/3/99', '1999-02-03'],
      ['99/2/3', '1999-02-03'],
      // A time after the date doesn't matter, but other numbers would be lost.
      ['3/15/20 10:30', '2020-03-15'],
      ['15.3.2020 klo 9.30', '2020-03-15'],
      ['March 15, 2020 at 9 PM', '2020-03-15'],
      ['3/15/20 9', invalidDateError],
      ['3/15/20 - 3/20/20', invalidDateError],
      ['15.03.20 - 20.03.20', invalidDateError],
      ['1 15 March 2020', invalidDateError],
      // With names.
      ['Mar 15 2020', '2020-03-15'],
      ['15 march 2020', '2020-03-15'],
      ['Sunday, 15 MAR. 20', '2020-03-15'],
      ['Sun 3/15/20', '2020-03-15'],
      ['5NOV2023', '2023-11-05'],
      ['Sept. 5, 2023', '2023-09-05'],
      // ISO texts don't change.
      ['2020-03-15', '2020-03-15'],
      ['2020-03-15T10:00', '2020-03-15T10:00:00'],
      // Invalid or unclear dates.
      ['Tue 3/15/20', 'Day 15 isn’t a Tuesday. Enter the weekday that matches the date.'],
      ['02/30/21', '30 isn’t a valid day. The day must be between 1 and 28.'],
      ['31/04/2021', '31 isn’t a valid day. The day must be between 1 and 30.'],
      ['13/13/20', '13 isn’t a valid month. The month must be between 1 and 12.'],
      ['3/15/202', invalidDateError],
      ['3/15', invalidDateError],
      ['Mar 15', invalidDateError],
      ['15 Market 2020', invalidDateError],
      ['031520', invalidDateError],
      ['soon', invalidDateError],
    ],
  ],
  [
    time,
    [
      ['12:30 AM', 'T00:30:00'],
      ['12:30 PM', 'T12:30:00'],
      ['12:30', 'T12:30:00'],
      ['1:5 pm', 'T13:05:00'],
      ['1:05 p.m.', 'T13:05:00'],
      ['1:05p', 'T13:05:00'],
      ['930', 'T09:30:00'],
      ['1030 PM', 'T22:30:00'],
      ['7', 'T07:00:00'],
      ['10:30:15.5', 'T10:30:15.5'],
      ['T22:30', 'T22:30:00'],
      ['13:00', '13 isn’t a valid hour. The hour must be between 1 and 12.'],
      ['10:61', '61 isn’t a valid minute. The minute must be between 0 and 59.'],
      ['12345', 'This isn’t a time. Enter a value like this: 03:45 PM'],
      ['3/15/2020 10:30', 'This isn’t a time. Enter a value like this: 03:45 PM'],
      ['02:05 PM 9', 'This isn’t a time. Enter a value like this: 03:45 PM'],
      ['2 PM 30', 'This isn’t a time. Enter a value like this: 03:45 PM'],
    ],
  ],
  [
    dateAndTime,
    [
      ['03/15/20 04:30 PM', '2020-03-15T16:30:00'],
      ['15 March 2020, 4:30pm', '2020-03-15T16:30:00'],
      ['4:30 pm 3/15/20', '2020-03-15T16:30:00'],
      ['3/15/20', '2020-03-15T00:00:00'],
      ['3/15/20 at 1030', '2020-03-15T10:30:00'],
      ['03/15/20 04:30 PM 9', 'This isn’t a date and time. Enter a value like this: 11/29/98 03:45 PM'],
      ['11 5 10:30', 'This isn’t a date and time. Enter a value like this: 11/29/98 03:45 PM'],
    ],
  ],
  // PM also works with a 24-hour clock.
  [
    pattern('HH:mm'),
    [
      ['4:30 PM', 'T16:30:00'],
      ['16:30', 'T16:30:00'],
      ['12:30 am', 'T00:30:00'],
    ],
  ],
  [pattern('kk:mm K'), [['24:30 0', 'T00:30:00']]],
  [
    pattern('yyyy-MM-dd'),
    [
      ['5/3/2020', '2020-03-05'],
      ['20/3/5', '2020-03-05'],
    ],
  ],
  // Missing fields come from today's date, but a month without a day means its first day.
  [pattern('MMMM'), [['May', '2024-05-01']]],
  [pattern('y'), [['2023', '2023-02-28']]],
  [pattern('d MMM y'), [['5 11 2023', '2023-11-05']]],
  [pattern('yyyyMMdd'), [['20231105', '2023-11-05']]],
  [pattern("d 'o''f' MMM, ''yy"), [["5 o'f Nov, '23", '2023-11-05']]],
  [
    { ...americanDate, lenientParse: 'none', 'two-digit-year-start': 2000 },
    [
      ['3/15/99', '2099-03-15'],
      ['15/03/20', '15 isn’t a valid month. The month must be between 1 and 12.'],
      ['3.15.20', invalidDateError],
    ],
  ],
  [
    pattern('MM/dd/yy QQ'),
    [['03/15/20', 'The value MM/dd/yy QQ isn’t valid for pattern. Example of a valid value: MM/dd/yy']],
  ],
])('reads texts with %j', (options, cases) => {
  // Each result is kept beside its text and the whole list is compared at once, so one failure
  // shows all wrong texts of a row.
  expect(cases.map(([text]) => [text, read(text, options)])).toEqual(cases);
});

// Two-digit years are expanded in the calendar of the locale. In the Thai case, 1950 is the
// Buddhist year 2493; 66 gives 2466, which is before it, and so 2566, the Gregorian 2023. The
// length of a month also follows the calendar: month 12 of the Persian year 1402 has 29 days.
test.each<[string, DateTimeOptions, readonly [string, string][]]>([
  [
    'es',
    { dateStyle: 'short' },
    [
      // "mar" is March, but also Tuesday.
      ['5 mar 2024', '2024-03-05'],
      ['mar 5 mar 2024', '2024-03-05'],
      ['mar 2 ene 2024', '2024-01-02'],
      ['martes 2 ene 2024', '2024-01-02'],
      ['15 de marzo de 2024', '2024-03-15'],
    ],
  ],
  // "mar" is the abbreviation of Tuesday, although the name of March starts with it.
  ['fr', { dateStyle: 'short' }, [['mar. 5/3/24', '2024-03-05']]],
  // Cumartesi contains Mart, and Pazartesi contains Pazar.
  [
    'tr',
    { dateStyle: 'short' },
    [
      ['Cumartesi 6 Ocak 2024', '2024-01-06'],
      ['8 Ocak 2024 Pazartesi', '2024-01-08'],
    ],
  ],
  [
    'ja',
    { dateStyle: 'short' },
    [
      ['2023年11月5日', '2023-11-05'],
      ['2023年1月5日(木)', '2023-01-05'],
      ['2023年11月5日日曜日', '2023-11-05'],
    ],
  ],
  ['he', { dateStyle: 'short' }, [['5 בנובמבר 2023', '2023-11-05']]],
  [
    'de',
    { dateStyle: 'medium', timeStyle: 'short', isoStrFormat: 'local' },
    [['5. Mai 23 um 9:30 Uhr', '2023-05-05T09:30:00']],
  ],
  [
    'vi',
    { dateStyle: 'short', timeStyle: 'short', isoStrFormat: 'local' },
    [['16:7:30 5/11/2023', '2023-11-05T16:07:30']],
  ],
  ['es', { timeStyle: 'short', hour12: true }, [['4:30 pm', 'T16:30:00']]],
  [
    'zh-Hant',
    { timeStyle: 'short' },
    [
      ['晚上 8:30', 'T20:30:00'],
      ['凌晨12:30', 'T00:30:00'],
      ['下午8時30分', 'T20:30:00'],
    ],
  ],
  // These languages write dates in digits in another order than dates with the name of a month.
  ['lv', { dateStyle: 'medium' }, [['05.03.2026', '2026-03-05']]],
  [
    'en-CA',
    { dateStyle: 'medium' },
    [
      ['26-03-05', '2026-03-05'],
      ['Mar 5, 26', '2026-03-05'],
    ],
  ],
  // The years and months of these calendars aren't Gregorian.
  [
    'th',
    { dateStyle: 'short' },
    [
      ['5/11/66', '2023-11-05'],
      ['5 พ.ย. 2566', '2023-11-05'],
    ],
  ],
  [
    'fa',
    { dateStyle: 'short' },
    [
      ['۱۴۰۲/۸/۱۴', '2023-11-05'],
      ['۱۴۰۲/۱۲/۳۰', '30 isn’t a valid day. The day must be between 1 and 29.'],
    ],
  ],
  [
    'ja',
    { dateStyle: 'short', calendar: 'japanese' },
    [['R5/11/5', 'This isn’t a date. Enter a value like this: H10/11/29']],
  ],
])('reads texts in the locale %s with %j', async (locale, options, cases) => {
  // Must be finished before the first `read`, since names, digits and the calendar come from the
  // locale.
  await switchTo(locale);
  expect(cases.map(([text]) => [text, read(text, options)])).toEqual(cases);
});

const inParis = { ...dateAndTime, timeZone: 'Europe/Paris' };
/**
 * In 2023, New York skips the hour from 2:00 to 3:00 on March 12, and has the hour from 1:00 to
 * 2:00 twice on November 5. The cases below use both days.
 */
const inNewYork = { ...dateAndTime, timeZone: 'America/New_York' };
/**
 * Expected only for forms that name a moment. "local" and "invariant" return 02:30 unchanged,
 * because a wall time needs no offset.
 */
const skippedTimeError =
  'This time doesn’t exist because the clocks change. Enter a value like this: 11/29/98 03:45 PM';

// The `Record` type requires a result for every ISO format, so a new format doesn't compile until
// it has been added here. 10:00 in Paris is 08:00Z on a day in July, but 09:00Z without a date,
// because the faked today is in February. A date alone never gets an offset.
test.each<[DateTimeOptions, string, Record<NonNullable<DateTimeOptions['isoStrFormat']>, string>]>([
  [
    inParis,
    '07/01/23 10:00 AM',
    {
      auto: '2023-07-01T10:00:00+02:00',
      offset: '2023-07-01T10:00:00+02:00',
      zulu: '2023-07-01T08:00:00Z',
      local: '2023-07-01T10:00:00',
      invariant: '2023-07-01T10:00:00',
    },
  ],
  [
    { ...time, timeZone: 'Europe/Paris' },
    '10:00 AM',
    { auto: 'T10:00:00', offset: 'T10:00:00+01:00', zulu: 'T09:00:00Z', local: 'T10:00:00', invariant: 'T10:00:00' },
  ],
  [
    { ...americanDate, timeZone: 'Europe/Paris' },
    '07/01/23',
    { auto: '2023-07-01', offset: '2023-07-01', zulu: '2023-07-01', local: '2023-07-01', invariant: '2023-07-01' },
  ],
  // A text with an offset keeps its moment, even in the hour that occurs twice.
  [
    inNewYork,
    '2023-11-05T05:30:00Z',
    {
      auto: '2023-11-05T01:30:00-04:00',
      offset: '2023-11-05T01:30:00-04:00',
      zulu: '2023-11-05T05:30:00Z',
      local: '2023-11-05T01:30:00',
      invariant: '2023-11-05T01:30:00',
    },
  ],
  [
    inNewYork,
    '03/12/23 02:30 AM',
    {
      auto: skippedTimeError,
      offset: skippedTimeError,
      zulu: skippedTimeError,
      local: '2023-03-12T02:30:00',
      invariant: '2023-03-12T02:30:00',
    },
  ],
])('with %j, %s is returned in each ISO format', (options, text, forms) => {
  // The keys of the expected object are also the formats to read with. `Object.keys` returns plain
  // strings, hence the cast.
  const results = Object.keys(forms).map((form) => [
    form,
    read(text, { ...options, isoStrFormat: form as keyof typeof forms }),
  ]);
  expect(Object.fromEntries(results)).toEqual(forms);
});

// Without `dst`, 01:30 in the repeated hour is the later one, in standard time (-05:00). A skipped
// time in an ISO text moves on by an hour instead of being refused. A zone in the text decides the
// moment, and the option only how it's written: 23:30 at -03:00 is 02:30Z on the next day, which
// is 04:30 in Paris.
test.each([
  [{ ...inNewYork, isoStrFormat: 'auto' }, '11/05/23 01:30 AM', '2023-11-05T01:30:00-05:00'],
  [{ ...inNewYork, isoStrFormat: 'auto', dst: true }, '11/05/23 01:30 AM', '2023-11-05T01:30:00-04:00'],
  [{ ...inNewYork, isoStrFormat: 'auto' }, '2023-03-12T02:30', '2023-03-12T03:30:00-04:00'],
  // The text contains its own time zone.
  [
    { pattern: 'yyyy/MM/dd HH:mm XXX', timeZone: 'Europe/Paris' },
    '2023/07/01 23:30 -03:00',
    '2023-07-02T04:30:00+02:00',
  ],
  [{ pattern: 'yyyy/MM/dd HH:mm X', timeZone: 'Europe/Paris' }, '2023/07/01 23:30 z', '2023-07-02T01:30:00+02:00'],
  [
    { pattern: 'yyyy/MM/dd HH:mm VV', timeZone: 'Europe/Paris' },
    '2023/07/01 10:00 Asia/Tokyo',
    '2023-07-01T03:00:00+02:00',
  ],
] as const)('with %j, %s is read as %s', (options, text, expected) => {
  // If a text is refused, `read` returns the message, so a failure shows the reason.
  expect(read(text, options)).toBe(expected);
});
