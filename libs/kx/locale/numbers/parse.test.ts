/*
 * Checks which number the converter reads from a typed text, for several locales and options. A
 * small helper calls the converter with the bundle of the locale and returns what was thrown as a
 * value, so that successes and failures go through the same tables. The first table compares
 * numbers, the second compares the details of errors, and the last test limits the time for long
 * texts that contain no clear number.
 */
import { expect, test } from 'vitest';
import { CrvNumberConverter, type NumberOptions } from '../../ids/kxconverter-number.ts';
import { LocaleData } from '../../ids/kxlocaledata.ts';

/**
 * Returns the number, or else the errorInfo of the error. An error without errorInfo is returned
 * itself, so it can't pass for a number either.
 */
function parse(text: string | number, options?: NumberOptions, locale = 'en-US'): unknown {
  try {
    return CrvNumberConverter.getInstance().parse(text, LocaleData.__getBundle(locale), options, locale);
  } catch (error) {
    return error instanceof Error && 'errorInfo' in error ? error.errorInfo : error;
  }
}

/**
 * The constants keep literal types. Without them, style would be a plain string, which the options
 * don't accept.
 */
const usd = { style: 'currency', currency: 'USD' } as const;
const eur = { style: 'currency', currency: 'EUR' } as const;
const percent = { style: 'percent' } as const;
/**
 * Stands for a result that isn't a number. Its literal type makes a misspelled expectation in the
 * table a type error.
 */
const mismatch = 'mismatch';

// Each row has a locale, its options, and pairs of a text and its expected result. The size of the
// last group decides many cases: "12,50" fails with groups of three digits, but "12,34" is 1234
// with the pattern "#,##", whose groups have two. A scale is undone after reading: "50%" is 50
// moved by two places, 0.5. Rounding during parsing applies to this final value, so 12.345%
// becomes 0.12345 and then 0.12.
test.each<[string, NumberOptions, readonly [string | number, number | typeof mismatch][]]>([
  [
    'en-US',
    {},
    [
      [12.5, 12.5],
      ['1,234,567.5', 1234567.5],
      ['-1,234.5', -1234.5],
      ['12,34.5', 1234.5],
      ['1,2345', 12345],
      ['+5', 5],
      ['.5', 0.5],
      ['1.5e3', 1500],
      ['−5', -5],
      ['-0', 0],
      // Within other text, if only one number can be meant.
      ['abc -12', -12],
      ['about .5', 0.5],
      ['12.-', 12],
      // A word after the number can change its value.
      ['250k', 250000],
      ['-1.5 Million', -1500000],
      ['12abc', mismatch],
      ['.5 kg', mismatch],
      ['12x5', mismatch],
      ['1.2.3', mismatch],
      ['1.234,56', mismatch],
      // Meant as decimals, although the decimal separator is a point here.
      ['12,50', mismatch],
      [',5', mismatch],
      ['1,5 million', mismatch],
      ['10½', mismatch],
      ['12.50-', mismatch],
      ['(12.50)', mismatch],
      ['-', mismatch],
      ['abc', mismatch],
      // From other keyboards.
      ['１，２３４', 1234],
      ['١٬٢٣٤٫٥', 1234.5],
    ],
  ],
  [
    'en-US',
    { lenientParse: 'none' },
    [
      ['1,234.5', 1234.5],
      ['12abc', mismatch],
    ],
  ],
  [
    'en-US',
    usd,
    [
      ['$1,234.50', 1234.5],
      ['1,234.50', 1234.5],
      ['-$1,234.50', -1234.5],
      ['$ -5', -5],
      ['-US$5', -5],
      ['US-Dollar 5', 5],
      ['$.50', 0.5],
      ['$1.50M', 1500000],
      ['5 usd', 5],
      ['5 EUR', mismatch],
    ],
  ],
  [
    'en-US',
    { ...usd, currencyDisplay: 'code' },
    [
      ['USD 5', 5],
      ['-5', -5],
    ],
  ],
  [
    'en-US',
    { pattern: '0.00;(0.00)' },
    [
      ['(12.50)', -12.5],
      ['12.50', 12.5],
    ],
  ],
  ['en-US', { pattern: '#,##' }, [['12,34', 1234]]],
  [
    'en-US',
    percent,
    [
      ['50%', 0.5],
      ['50', 0.5],
      ['1.1%', 0.011],
    ],
  ],
  [
    'en-US',
    { ...percent, roundDuringParse: true, maximumFractionDigits: 2 },
    [
      ['12.345%', 0.12],
      ['-12.345%', -0.12],
    ],
  ],
  ['en-US', { roundDuringParse: true, maximumFractionDigits: 1, roundingMode: 'HALF_EVEN' }, [['1.25', 1.2]]],
  [
    'en-IN',
    { style: 'currency', currency: 'INR' },
    [
      ['Rs.500', 500],
      ['Rs. 1,50,000.50', 150000.5],
    ],
  ],
  [
    'de',
    eur,
    [
      ['1.234', 1234],
      ['1.234,50 €', 1234.5],
      ['1.234,50 EUR.', 1234.5],
      ['1,5 Mio. €', 1500000],
      ['12,– €', 12],
      ['12.50 €', mismatch],
      ['0.5', mismatch],
      ["1'234.50", mismatch],
    ],
  ],
  // Number pads only have a point, which isn't a group separator in this locale.
  [
    'fr',
    eur,
    [
      ['1 234,50 €', 1234.5],
      ['EUR 1 234,50', 1234.5],
      ['1 234,50 net', mismatch],
      ['12.50', 12.5],
      ['1.234', mismatch],
    ],
  ],
  // In this locale, amounts of money have a decimal point, and other numbers a comma.
  [
    'fr-CH',
    eur,
    [
      ['1 234.50 €', 1234.5],
      ['1 234,50', 1234.5],
      ['1,234', mismatch],
    ],
  ],
  [
    'de-CH',
    eur,
    [
      ["1'234.50", 1234.5],
      ['1’234.50', 1234.5],
      ['1,5', mismatch],
      [',50', mismatch],
    ],
  ],
  [
    'he',
    usd,
    [
      ['-5', -5],
      ['5 $', 5],
    ],
  ],
  [
    'ar-EG',
    {},
    [
      ['١٬٢٣٤٫٥', 1234.5],
      ['1234.5', 1234.5],
      ['-5', -5],
      [',50', mismatch],
      ['،50', mismatch],
    ],
  ],
])('reads numbers in the locale %s with %j', (locale, options, cases) => {
  // The texts stay next to their results, so that one failed comparison shows each wrong text of
  // the row.
  const read = cases.map(([text]) => {
    const result = parse(text, options, locale);
    return [text, typeof result === 'number' ? result : mismatch];
  });
  // This comparison tells 0 from -0, so the case "-0" also checks that the sign of zero is
  // dropped.
  expect(read).toEqual(cases);
});

// Expected errors list only the members that matter. "1K" is refused here because of the short
// format, while the default options above read "250k" as 250000.
test.each<[string, NumberOptions, object]>([
  ['abc', {}, { errorCode: 'decimalFormatMismatch', parameterMap: { value: 'abc', format: '#,##0.###' } }],
  ['abc', usd, { errorCode: 'currencyFormatMismatch' }],
  ['abc', percent, { errorCode: 'percentFormatMismatch' }],
  [
    '1K',
    { decimalFormat: 'short' },
    { errorCode: 'unsupportedParseFormat', parameterMap: { shortFormats: 'decimalFormat' } },
  ],
  ['$1K', { ...usd, currencyFormat: 'long' }, { errorCode: 'unsupportedParseFormat' }],
])('parsing %s with %j throws', (text, options, errorInfo) => {
  expect(parse(text, options)).toMatchObject(errorInfo);
});

// The end "x1" keeps a match from simply running to the end of the text. A search that started
// again at each of the 40,000 characters of the repeated "a." and ran to the end would take about
// 800 million steps.
test.each(['1', 'a.', 'a-', ' ', '1.'])('a long text of %j is parsed quickly', (piece) => {
  // Errors are returned by the helper, so unreadable texts are timed too.
  const started = performance.now();
  parse(`${piece.repeat(20_000)}x1`);
  expect(performance.now() - started).toBeLessThan(1000);
});
