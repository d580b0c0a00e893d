/*
 * Tests the converter as an application uses it: the locale comes from the global configuration,
 * and errors carry texts for the user. Locale and logger are global, so both are reset after each
 * test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Config } from '../../ids/kxconfig.ts';
import { IntlNumberConverter, type NumberOptions } from '../../ids/kxconverter-number.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { ConverterError } from '../../ids/kxvalidation-error.ts';

/**
 * Resolves when the callback of the configuration runs. Tests have to await it, or they would
 * still see the previous locale.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
const loggerOptions = Logger.option();

/**
 * If nothing is thrown, the result itself is returned, so a comparison with a summary and detail
 * fails.
 */
function messageOf(convert: () => unknown): unknown {
  try {
    return convert();
  } catch (error) {
    return error instanceof ConverterError ? error.getMessage() : error;
  }
}

afterEach(async () => {
  Logger.option(loggerOptions);
  await switchTo('en');
});

test('a converter follows changes of the locale', async () => {
  const converter = new IntlNumberConverter({ style: 'currency', currency: 'EUR' });
  expect(converter.format(-1234.5)).toBe('-€1,234.50');
  await switchTo('de_DE');
  expect(converter.format(-1234.5)).toBe('-1.234,50\u00a0€');
  expect(converter.parse('1.234,5')).toBe(1234.5);
  await switchTo('ar-EG');
  // The formatted text has Arabic digits and symbols, so this shows that parsing reads what
  // formatting writes.
  expect(converter.parse(converter.format(-1234.5))).toBe(-1234.5);
  expect(converter.resolvedOptions()).toMatchObject({ locale: 'ar-EG', numberingSystem: 'arab' });
});

test('a missing number returns an empty text, and an invalid one returns "NaN" and is logged', () => {
  const error = vi.fn();
  Logger.option('writer', { error });
  const converter = new IntlNumberConverter();
  // NaN counts as a missing number here. Only a text that can't be converted gives "NaN".
  expect([null, undefined, ' ', Number.NaN].map((value) => converter.format(value))).toEqual(['', '', '', '']);
  expect([' ', null].map((text) => converter.parse(text))).toEqual([null, null]);
  expect(error).not.toHaveBeenCalled();
  expect(converter.format('abc')).toBe('NaN');
  expect(error).toHaveBeenCalledWith('abc isn’t a number. Only a number can be shown here.');
});

// The hint is "number" only if the text needs no group separators, abbreviations or custom
// separators.
test.each<[NumberOptions, object]>([
  [
    {},
    {
      style: 'decimal',
      useGrouping: true,
      numberingSystem: 'latn',
      minimumIntegerDigits: 1,
      minimumFractionDigits: 0,
      maximumFractionDigits: 3,
      lenientParse: 'full',
      virtualKeyboardHint: 'text',
    },
  ],
  [{ useGrouping: false }, { virtualKeyboardHint: 'number' }],
  [{ useGrouping: false, decimalFormat: 'short' }, { virtualKeyboardHint: 'text' }],
  [{ useGrouping: false, separators: { decimal: ',' } }, { virtualKeyboardHint: 'text' }],
  [{ pattern: '0.##' }, { virtualKeyboardHint: 'number', pattern: '0.##' }],
  [{ pattern: '#,##0' }, { virtualKeyboardHint: 'text' }],
  [{ pattern: '0%' }, { style: 'percent' }],
  [
    { style: 'currency', currency: 'JPY' },
    { currency: 'JPY', currencyDisplay: 'symbol', minimumFractionDigits: 0, maximumFractionDigits: 0 },
  ],
])('%j resolves to %j', (options, expected) => {
  expect(new IntlNumberConverter(options).resolvedOptions()).toMatchObject(expected);
});

// The example in the detail is formatted with the converter's own options, hence 25% for
// percentages. An error without a special text, as for the malformed pattern, has its message in
// both places.
test.each<[NumberOptions, string, string, string]>([
  [{}, 'abc', 'This isn’t a number.', 'Enter a value like this: 1,234.5'],
  [{ style: 'percent' }, 'abc', 'This isn’t a percentage.', 'Enter a value like this: 25%'],
  [{ decimalFormat: 'short' }, '1K', 'Abbreviated numbers aren’t supported.', 'Enter the full number.'],
  [
    { style: 'currency' },
    '5',
    'A value for currency is required when style is currency.',
    'Valid values: a three-letter ISO 4217 currency code',
  ],
  [{ pattern: '0.0.0' }, '5', 'The number pattern "0.0.0" is malformed.', 'The number pattern "0.0.0" is malformed.'],
])('with %j, parsing %s throws an error for the user', (options, text, summary, detail) => {
  // Creating a converter with bad options doesn't throw. They are first evaluated when it is used.
  const converter = new IntlNumberConverter(options);
  expect(messageOf(() => converter.parse(text))).toMatchObject({ summary, detail });
});
