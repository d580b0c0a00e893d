/*
 * Checks the formatted text of numbers for options, patterns, rounding modes and locales, and the
 * errors for options that can't be used. Nearly all tests are tables whose rows go through one
 * helper, which loads the bundle of the locale and passes the same locale to the engine. The
 * logger is the only shared state that a test changes, and it is restored after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CrvNumberConverter, type NumberOptions } from '../../ids/kxconverter-number.ts';
import { LocaleData } from '../../ids/kxlocaledata.ts';
import { Logger } from '../../ids/kxlogger.ts';

const loggerOptions = Logger.option();

afterEach(() => Logger.option(loggerOptions));

/**
 * The bundle and the locale have to match: the bundle supplies symbols and patterns, while the
 * locale can select the digits.
 */
const format = (value: number | string, options?: NumberOptions, locale = 'en-US') =>
  CrvNumberConverter.getInstance().format(value, LocaleData.__getBundle(locale), options, locale);

/** Replaces non-breaking spaces with normal ones, and removes direction marks. */
const visible = (text: string) => text.replace(/\s/g, ' ').replace(/\p{Cf}/gu, '');

const usd = { style: 'currency', currency: 'USD' } as const;
const eur = { style: 'currency', currency: 'EUR' } as const;

// Rows with "short" and "unit" cover rounding that reaches the next step: 999,999 is 999.999K,
// which one fraction digit would round to 1000K, so 1M is expected. Units have steps of 1024: 1536
// bytes are 1.5kB, and 1023 bytes stay as they are. JPY keeps its own zero fraction digits despite
// a maximum of 2, while USD follows a maximum of 0.
test.each<[number | string, NumberOptions | undefined, string]>([
  [1234567.891, undefined, '1,234,567.891'],
  ['12.5', {}, '12.5'],
  [1234567.5, { useGrouping: false }, '1234567.5'],
  [1234.5, { separators: { decimal: ',', group: '' } }, '1234,5'],
  [7, { minimumIntegerDigits: 3, minimumFractionDigits: 1 }, '007.0'],
  [2.345, { maximumFractionDigits: 2.7 }, '2.35'],
  [123456789012345.67, { maximumFractionDigits: 20 }, '123,456,789,012,345.67'],
  [1e21, {}, '1,000,000,000,000,000,000,000'],
  [0.00000015, { maximumFractionDigits: 10 }, '0.00000015'],
  [-0.0001, { minimumFractionDigits: 2, maximumFractionDigits: 2 }, '0.00'],
  [1234567.891, usd, '$1,234,567.89'],
  [-5, usd, '-$5.00'],
  [1234.5, { ...usd, maximumFractionDigits: 0 }, '$1,235'],
  [1234.5, { ...usd, currencyDisplay: 'code' }, 'USD 1,234.50'],
  [-5, { ...usd, currencyDisplay: 'name' }, '-5.00 US Dollar'],
  [1234.5, { style: 'currency', currency: 'JPY', maximumFractionDigits: 2 }, '¥1,235'],
  [1.5, { style: 'currency', currency: 'KWD' }, 'KWD1.500'],
  [1500, { ...usd, currencyFormat: 'short' }, '$1.50K'],
  [0.256, { style: 'percent' }, '26%'],
  [0.256, { style: 'percent', maximumFractionDigits: 2 }, '25.6%'],
  [0.25, { style: 'percent', minimumFractionDigits: 2, maximumFractionDigits: 2 }, '25.00%'],
  [1.005, { style: 'percent', maximumFractionDigits: 20 }, '100.5%'],
  [0.0125, { pattern: '0.#‰' }, '12.5‰'],
  [12.5, { style: 'perMill' }, '12.5'],
  [1536, { style: 'unit', unit: 'byte' }, '1.5kB'],
  [1023, { style: 'unit', unit: 'byte' }, '1,023B'],
  [-1048576, { style: 'unit', unit: 'bit' }, '-1Mb'],
  [1048575.9, { style: 'unit', unit: 'byte', maximumFractionDigits: 0 }, '1MB'],
  [999, { decimalFormat: 'short' }, '999'],
  [999.6, { decimalFormat: 'short', maximumFractionDigits: 0 }, '1K'],
  [999_999, { decimalFormat: 'short', maximumFractionDigits: 1 }, '1M'],
  [99_999, { decimalFormat: 'short', maximumFractionDigits: 0 }, '100K'],
  [1500, { decimalFormat: 'short' }, '1.5K'],
  [25000, { decimalFormat: 'short' }, '25K'],
  [-1234567, { decimalFormat: 'long', maximumFractionDigits: 1 }, '-1.2 million'],
  [2e15, { decimalFormat: 'short' }, '2,000T'],
  [Number.POSITIVE_INFINITY, { style: 'percent' }, '∞'],
  [Number.NEGATIVE_INFINITY, {}, '-∞'],
  ['abc', {}, 'NaN'],
])('%s with %j is formatted as %s', (value, options, expected) => {
  // Without this cleaning, a row would fail because of a non-breaking space that looks like the
  // normal space in the expected text.
  expect(visible(format(value, options))).toBe(expected);
});

// The negative part of a pattern supplies only the text around the number: "#,##0.00;(#)" still
// writes two fraction digits and groups. If both parts have the same surroundings, a minus is
// added, as otherwise -1.5 would look positive. Within quotes, # is plain text, and two
// apostrophes stand for one.
test.each<[string, number, string]>([
  ['#,##0.###', 1234567.125, '1,234,567.125'],
  ['#,##0.###', 0.5, '0.5'],
  ['#,##,##0.###', 123456789, '12,34,56,789'],
  ['#.##', 0.5, '0.5'],
  ['0.00;(0.00)', -1.5, '(1.50)'],
  ['#,##0.00;(#)', -1234.5, '(1,234.50)'],
  ['#,##0.00;#,##0.00', -1.5, '-1.50'],
  ["0 'o''clock #'", 7, "7 o'clock #"],
  ['0.###E0', 12345, '1.235E4'],
  ['0.###E0', 12000, '1.200E4'],
  ['0.###E0', 10, '1.0E1'],
  ['0.###E0', 99999, '1.000E5'],
  ['0.###E0', 0.00123, '1.23E-3'],
  ['0.###E0', -12345, '-1.235E4'],
  ['00.0E00', 1.5e-7, '15.0E-08'],
])('the pattern %s formats %d as %s, and overrides minimumFractionDigits', (pattern, value, expected) => {
  // The option asks for five fraction digits, but 0.5 with "#.##" stays "0.5", so the counts of
  // the pattern win.
  expect(format(value, { pattern, minimumFractionDigits: 5 })).toBe(expected);
});

// Each pattern breaks another rule: an optional digit after a required one, two decimal points, a
// group separator right before the point, an open quote, two scaling signs, an exponent without
// digits, and a third part.
test.each(['#0#.00', '0.0.0', '#,##0,.00', "0 'kg", '0%‰', '##0.#E', '0;0;0'])(
  'the pattern %s is malformed',
  (pattern) => {
    // A string argument only has to occur in the message, so this checks that the message quotes
    // the pattern.
    expect(() => format(1, { pattern })).toThrow(`"${pattern}"`);
  },
);

// Without a mode, halves go up towards positive infinity, so 1.25 and -1.25 give 1.3 and -1.2.
// HALF_UP goes away from zero and gives -1.3. The value 1.005 separates the two ways of
// calculating: its binary value is slightly below the half and gives 1, but its decimal digits are
// exactly halfway and give 1.01 with HALF_UP.
test.each<[NumberOptions['roundingMode'], readonly [number, number, string][]]>([
  [
    undefined,
    [
      [1.25, 1, '1.3'],
      [-1.25, 1, '-1.2'],
      [2.5, 0, '3'],
      [1.005, 2, '1'],
    ],
  ],
  [
    'HALF_EVEN',
    [
      [1.25, 1, '1.2'],
      [1.35, 1, '1.4'],
      [1.251, 1, '1.3'],
      [2.5, 0, '2'],
      [1.005, 2, '1'],
    ],
  ],
  [
    'HALF_UP',
    [
      [1.005, 2, '1.01'],
      [-1.25, 1, '-1.3'],
      [1.249, 1, '1.2'],
    ],
  ],
  [
    'HALF_DOWN',
    [
      [1.25, 1, '1.2'],
      [1.251, 1, '1.3'],
    ],
  ],
  [
    'UP',
    [
      [-1.21, 1, '-1.3'],
      [1.2, 1, '1.2'],
    ],
  ],
  [
    'DOWN',
    [
      [-1.29, 1, '-1.2'],
      [123456789012345.67, 1, '123,456,789,012,345.6'],
    ],
  ],
  [
    'FLOOR',
    [
      [-1.21, 1, '-1.3'],
      [1.29, 1, '1.2'],
    ],
  ],
  [
    'CEILING',
    [
      [-1.29, 1, '-1.2'],
      [1.21, 1, '1.3'],
    ],
  ],
])('numbers are rounded with the mode %s', (roundingMode, cases) => {
  const options = roundingMode ? { roundingMode } : {};
  // Only a maximum is set, so zeros at the end are dropped: 1.005 with two digits gives "1", not
  // "1.00".
  const rounded = cases.map(([value, digits]) => format(value, { ...options, maximumFractionDigits: digits }));
  expect(rounded).toEqual(cases.map(([, , text]) => text));
});

// The rows cover what differs between locales: position of the currency sign, separators, group
// sizes, digits and plural forms. In "fr-CH", amounts of money have another decimal separator than
// plain numbers. Digits come from the locale, from its "nu" extension or from the option "nu",
// which has priority. Japanese abbreviates in steps of 10,000, so 12345678 becomes 1,234.568万.
test.each<[string, NumberOptions, number, string]>([
  ['de', eur, -1234.5, '-1.234,50 €'],
  ['fr', eur, 1234.5, '1 234,50 €'],
  ['de-AT', eur, 1234.5, '€ 1.234,50'],
  ['fr-CH', eur, 1234.5, '1 234.50 €'],
  ['fr-CH', {}, 1234.5, '1 234,5'],
  ['de-CH', { style: 'currency', currency: 'CHF' }, -1234.5, 'CHF-1’234.50'],
  ['en-IN', { style: 'currency', currency: 'INR' }, 12345678, '₹1,23,45,678.00'],
  ['ar-EG', { style: 'currency', currency: 'EGP' }, -1234.5, '١٬٢٣٤٫٥٠ ج.م.-'],
  ['ar-EG', { nu: 'latn' }, 1234.5, '1,234.5'],
  ['en-u-nu-thai', { pattern: '0.0E0' }, 1200, '๑.๒E๓'],
  ['tr', { style: 'percent' }, 0.5, '%50'],
  ['ja', { decimalFormat: 'short' }, 12345678, '1,234.568万'],
  ['pl', { decimalFormat: 'long' }, 5e6, '5 milionów'],
  ['fr', { decimalFormat: 'long' }, 1500, '1,5 mille'],
])('the locale %s with %j formats %d as %s', (locale, options, value, expected) => {
  // Both forms of the apostrophe are accepted as group separator. Only the first one is replaced,
  // which is enough for a number with one group.
  expect(visible(format(value, options, locale)).replace("'", '’')).toBe(expected);
});

test('minimumFractionDigits overrides a smaller maximum, and this is logged', () => {
  const info = vi.fn();
  // The level has to include infos, or the writer wouldn't be called. The hook above resets both
  // settings.
  Logger.option({ level: Logger.LEVEL_INFO, writer: { info } });
  expect(format(1, { minimumFractionDigits: 3, maximumFractionDigits: 1 })).toBe('1.000');
  expect(info).toHaveBeenCalledOnce();
});

// A currency is required by the style, but also by a currency sign in a pattern without any style.
test.each<[object, string, string]>([
  [{ minimumIntegerDigits: 0 }, 'numberOptionOutOfRange', '0 is out of range.  Enter a value between 1 and 21'],
  [{ maximumFractionDigits: 21 }, 'numberOptionOutOfRange', '21 is out of range.  Enter a value between 0 and 20'],
  [{ style: 'money' }, 'optionOutOfRange', "'CrvNumberConverter.format' options property 'style'"],
  [{ roundingMode: 'half' }, 'optionOutOfRange', "'roundingMode'"],
  [{ style: 'currency' }, 'optionTypesMismatch', 'a three-letter ISO 4217 currency code.'],
  [{ pattern: '¤0' }, 'optionTypesMismatch', 'a three-letter ISO 4217 currency code.'],
  [{ style: 'unit' }, 'optionTypesMismatch', 'An accepted value is "byte" or "bit".'],
])('the options %j throw %s', (options, errorCode, message) => {
  // Callers choose their message by the error code, so the code is compared exactly and the text
  // only in part.
  expect(() => format(1, options)).toThrow(
    expect.objectContaining({
      message: expect.stringContaining(message),
      errorInfo: expect.objectContaining({ errorCode }),
    }),
  );
});
