/*
 * Checks the locale data against real locales: regions and weeks, names of days and months, number
 * patterns, and which bundle wins when several are set. The tests share the global state of
 * `Config` and `LocaleData`, so they switch the locale first and the hook below resets it. Many
 * expected texts come from the platform's own `Intl` data, so they depend on the runtime that runs
 * the tests.
 */
import { afterEach, expect, test } from 'vitest';
import { TimeWriter } from '../charts/axis/timeTexts.ts';
import { CalendarUtils } from '../ids/kxcalendarutils.ts';
import { Config } from '../ids/kxconfig.ts';
import { IntlDateTimeConverter } from '../ids/kxconverter-datetime.ts';
import { IntlNumberConverter } from '../ids/kxconverter-number.ts';
import { CrvI18nUtils } from '../ids/kxconverterutils-i18n.ts';
import { LocaleData } from '../ids/kxlocaledata.ts';
import { TimezoneData } from '../ids/kxtimezonedata.ts';

/**
 * `setLocale` reports completion through a callback. Tests must await this promise before they
 * read data of the new locale.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

// Both bundles have to be cleared, because either one would hide the data of the locale in the
// next test. The locale of the words isn't reset here, so a test that sets it must do that itself.
afterEach(async () => {
  LocaleData.setBundle(undefined);
  LocaleData.__updateBundle(undefined);
  await switchTo('en');
});

const [sunday, monday, friday, saturday] = [0, 1, 5, 6];

// Tags without a region still need one: "ar" gives EG and "zh-Hant" gives TW. The weekend is given
// by its first and last day, so "fa", with Friday in both places, has a weekend of one day.
test.each([
  ['en', 'US', sunday, saturday, sunday],
  ['en_GB', 'GB', monday, saturday, sunday],
  ['es-419', '419', monday, saturday, sunday],
  ['zh-Hant', 'TW', sunday, saturday, sunday],
  ['zh-Hant-HK', 'HK', sunday, saturday, sunday],
  ['ar', 'EG', saturday, friday, saturday],
  ['ar-u-nu-latn', 'EG', saturday, friday, saturday],
  ['fa', 'IR', saturday, friday, friday],
])('the locale %s has the week of the region %s', async (locale, region, firstDay, weekendStart, weekendEnd) => {
  await switchTo(locale);
  expect(LocaleData._getRegion()).toBe(region);
  expect([LocaleData.getFirstDayOfWeek(), LocaleData.getWeekendStart(), LocaleData.getWeekendEnd()]).toEqual([
    firstDay,
    weekendStart,
    weekendEnd,
  ]);
});

test('week data is available even if the browser does not have it', () => {
  const { prototype } = Intl.Locale;
  const names = ['getWeekInfo', 'weekInfo'] as const;
  // The descriptors are saved before the deletion, so that the properties can be restored exactly.
  // A name that this runtime lacks has no descriptor and is skipped later.
  const descriptors = names.map((name) => [name, Object.getOwnPropertyDescriptor(prototype, name)] as const);
  for (const name of names) Reflect.deleteProperty(prototype, name);
  try {
    // The Philippines start the week on Sunday, unlike the world default "001", so a result that
    // had only the default would fail.
    expect(LocaleData.__getBundle('en-PH').supplemental.weekData.firstDay).toEqual({ '001': monday, PH: sunday });
  } finally {
    // Restoring in `finally` keeps a failed expectation from leaving `Intl.Locale` changed for
    // later tests.
    for (const [name, descriptor] of descriptors) if (descriptor) Object.defineProperty(prototype, name, descriptor);
  }
});

test('names start with Sunday and January, and are not abbreviated by default', async () => {
  // "short" isn't one of the known widths, so it falls back to "wide" like a missing width.
  expect(LocaleData.getDayNames('short')).toEqual(LocaleData.getDayNames('wide'));
  expect(LocaleData.getDayNames('narrow')).toEqual(['S', 'M', 'T', 'W', 'T', 'F', 'S']);
  await switchTo('pl');
  expect(LocaleData.getMonthNames().slice(0, 2)).toEqual(['styczeń', 'luty']);
  // Polish and Greek inflect the month inside a date: "styczeń" stands alone, but a date has
  // "stycznia". Mixing up the two sets would show here.
  expect(CalendarUtils.getCalendar('pl', 'gregory').months.format.wide[1]).toBe('stycznia');
  expect(LocaleData.isMonthPriorToYear()).toBe(true);
  await switchTo('el');
  expect(LocaleData.getMonthNames().slice(0, 2)).toEqual(['Ιανουάριος', 'Φεβρουάριος']);
  expect(CalendarUtils.getCalendar('el', 'gregory').months.format.wide[1]).toBe('Ιανουαρίου');
  await switchTo('ja');
  expect(LocaleData.getMonthNames('abbreviated').at(-1)).toBe('12月');
  expect(LocaleData.isMonthPriorToYear()).toBe(false);
});

test('names and compact numbers are in the language of the app, and the region defines all other formats', async () => {
  await switchTo('de');
  // This converter is created before the words change and is used again afterwards, which shows
  // that it doesn't keep the old words.
  const short = new IntlNumberConverter({ decimalFormat: 'short' });
  expect(short.format(1_200_000)).toBe('1,2\u00a0Mio.');
  Config.setWordsLocale(() => 'en-DE');
  try {
    expect([LocaleData.getMonthNames()[0], LocaleData.getDayNames('abbreviated')[2]]).toEqual(['January', 'Tue']);
    expect(LocaleData.getFirstDayOfWeek()).toBe(monday);
    // The two sources mix within one text: "1,2M" has the English abbreviation, but the decimal
    // comma of the German locale.
    expect([short.format(1_200_000), new IntlNumberConverter().format(1234.5)]).toEqual(['1,2M', '1.234,5']);
    // Months of `Date.UTC` start at 0, so 4 is May.
    const axis = new TimeWriter({ locale: 'de', isRightToLeft: false, isUpright: false, offset: () => 0 });
    expect(axis.write(Date.UTC(2026, 4, 1), undefined, 'months')).toEqual({ first: 'May', second: '2026' });
    // Parsing still accepts the German month name while the app's words are English.
    expect(new IntlDateTimeConverter({ dateStyle: 'long' }).parse('3. Mai 2026')).toBe('2026-05-03');
  } finally {
    // The hook after each test doesn't undo this setting, so without this line later tests would
    // get English names.
    Config.setWordsLocale(undefined);
  }
});

test('a bundle from setBundle overrides all others', async () => {
  const german = LocaleData.__getBundle('de');
  LocaleData.setBundle(german);
  LocaleData.__updateBundle(LocaleData.__getBundle('fr'));
  expect(LocaleData.__getBundle()).toBe(german);
  // The locale is still "en" here, so "Montag" can only come from the bundle that was set.
  expect(LocaleData.getDayNames()[1]).toBe('Montag');
});

test('time zone links are added to the data of each locale in use', async () => {
  await switchTo('uk');
  expect(LocaleData.__getBundle().links?.['Europe/Paris']).toBe('Africa/Ceuta');
  // XTS is the ISO 4217 code reserved for testing, so it doesn't collide with a real currency. The
  // merge must add it and keep existing entries such as JPY.
  TimezoneData.__mergeIntoLocaleElements({ supplemental: { currencyData: { fractions: { XTS: { _digits: '4' } } } } });
  expect(LocaleData.__getBundle().supplemental.currencyData.fractions).toMatchObject({
    XTS: { _digits: '4' },
    JPY: { _digits: '0' },
  });
});

/**
 * Makes invisible characters readable in the table below: direction marks become "|" and no-break
 * spaces become "_". A German amount pattern thus reads "#,##0.00_¤".
 */
const marked = (text = '') => text.replace(/[\u200e\u200f\u061c]/g, '|').replace(/[\u00a0\u202f]/g, '_');

// The third column joins the decimal separator, the group separator and the minus sign with
// spaces. The compact column is the pattern for thousands, where a plain "0" means that they
// aren't abbreviated. In "en-IN", "#,##,##0" groups the last three digits and then pairs.
test.each([
  ['en', 'latn', '. , -', '#,##0.###', '#,##0%', '¤#,##0.00', '0K', '$'],
  ['de', 'latn', ', . -', '#,##0.###', '#,##0_%', '#,##0.00_¤', '0', '$'],
  ['de-CH', 'latn', ". ' -", '#,##0.###', '#,##0%', '¤_#,##0.00;¤-#,##0.00', '0', '$'],
  ['sv', 'latn', ', _ −', '#,##0.###', '#,##0_%', '#,##0.00_¤', '0_tn', 'US$'],
  ['en-IN', 'latn', '. , -', '#,##,##0.###', '#,##,##0%', '¤#,##,##0.00', '0K', '$'],
  ['tr', 'latn', ', . -', '#,##0.###', '%#,##0', '¤#,##0.00', '0_B', '$'],
  ['ar-EG', 'arab', '٫ ٬ |-', '#,##0.###', '#,##0%', '|#,##0.00_¤', '0_ألف', 'US$'],
])(
  'the locale %s has its own number formats',
  (locale, system, symbols, decimal, percent, currency, compact, dollar) => {
    const { numbers } = CrvI18nUtils.getLocaleElementsMainNode(LocaleData.__getBundle(locale));
    // A missing number system gives undefined symbols, which fail the comparison below with a
    // readable difference instead of a TypeError.
    const { decimal: point, group, minusSign } = numbers[`symbols-numberSystem-${system}`] ?? {};
    // The compact pattern is read from the "latn" data for each row, even for "ar-EG", whose other
    // patterns come from "arab".
    expect({
      system: numbers.defaultNumberingSystem,
      symbols: marked([point, group, minusSign].join(' ')),
      patterns: [
        numbers[`decimalFormats-numberSystem-${system}`]?.standard,
        numbers[`percentFormats-numberSystem-${system}`]?.standard,
        numbers[`currencyFormats-numberSystem-${system}`]?.standard,
        numbers[`decimalFormats-numberSystem-latn`]?.short.decimalFormat['1000-count-other'],
      ].map(marked),
      dollar: numbers.currencies.USD?.symbol,
    }).toEqual({ system, symbols, patterns: [decimal, percent, currency, compact], dollar });
  },
);

test('units and compact numbers have a pattern for every plural category', () => {
  const { numbers, units } = CrvI18nUtils.getLocaleElementsMainNode(LocaleData.__getBundle('ru'));
  expect(numbers['decimalFormats-numberSystem-latn']?.long.decimalFormat).toMatchObject({
    '1000-count-one': '0 тысяча',
    '1000-count-few': '0 тысячи',
    '1000000-count-many': '0 миллионов',
  });
  // Comparing the sorted keys finds both missing and surplus plural categories, while
  // `toMatchObject` above checks just the listed patterns.
  expect(Object.keys(units.narrow['digital-kilobyte'] ?? {}).sort()).toEqual(
    ['few', 'many', 'one', 'other'].map((category) => `unitPattern-count-${category}`),
  );
});

test('every language has names for months and days, instead of numbers', () => {
  const locales =
    'ar bg bs bs-Cyrl cs da de el en-US es et fi fr he hr hu is it ja ko lt lv ms nl no pl pt pt-PT ro ru sk sl sr sr-Latn sv th tr uk vi zh-Hans zh-Hant zh-Hant-HK';
  // Fewer than 12 different wide names means that some are missing or repeated. An abbreviated
  // name fails if it is empty or consists only of digits, so the Japanese "12月" passes.
  const hasMissingNames = (locale: string) => {
    const { months, days } = CalendarUtils.getCalendar(locale, 'gregory');
    return (
      [months.format, months['stand-alone']].some(
        ({ wide, abbreviated }) =>
          new Set(Object.values(wide)).size !== 12 || Object.values(abbreviated).some((name) => /^\p{N}*$/u.test(name)),
      ) || new Set(Object.values(days.format.abbreviated)).size !== 7
    );
  };
  // Filtering leaves the failing locales, so the test output names them.
  expect(locales.split(' ').filter(hasMissingNames)).toEqual([]);
});
