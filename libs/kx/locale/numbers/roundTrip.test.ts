/*
 * Formats numbers in many locales and parses the results again, which must give the same values.
 * Leniency is off, because reading a number out of other text could hide a prefix, suffix or
 * separator that the two directions treat differently.
 */
import { expect, test } from 'vitest';
import { CrvNumberConverter, type NumberOptions } from '../../ids/kxconverter-number.ts';
import { LocaleData } from '../../ids/kxlocaledata.ts';

const locales = `ar ar-EG bg bs bs-Cyrl bs-Latn cs da de de-AT de-CH el en-IN en-US es et fa fi fr fr-CH he hi hr hu is it ja
  ko lt lv mr ms my nl no pl pt pt-PT ro ru sk sl sr sr-Cyrl sr-Latn sv th tr uk vi zh zh-Hant zh-Hant-HK zh-Hant-MO`;

/**
 * Includes values such as 5e-7 and 1e21, which JavaScript itself writes with an exponent.
 */
const numbers = [0, 0.1, 0.07, 1.005, 12, 999.99, 1234.5, 0.000001, 5e-7, 98765432.1, 123456789012.34, 1e15, 1e21];
/**
 * These have at most two decimals, so that formats such as "0.00" don't round them.
 */
const amounts = [0, 7, 1234, 98765432, 0.25, 1234.5];

const formats: readonly (readonly [NumberOptions, readonly number[]])[] = [
  [{ maximumFractionDigits: 20 }, numbers],
  [{ useGrouping: false, maximumFractionDigits: 20 }, numbers],
  [{ style: 'percent', maximumFractionDigits: 20 }, numbers],
  [{ pattern: '0.00;(0.00)' }, amounts],
  [{ pattern: '0.################E0' }, numbers],
  [{ pattern: '#,##0.####‰' }, amounts],
  ...['USD', 'EUR', 'GBP', 'INR', 'DKK', 'SAR', 'KWD', 'CHF', 'PEN'].flatMap((currency) =>
    (['symbol', 'code', 'name'] as const).map(
      (currencyDisplay) => [{ style: 'currency', currency, currencyDisplay }, amounts] as const,
    ),
  ),
];

test.each(locales.split(/\s+/))('the locale %s can read its own numbers without leniency', (locale) => {
  const bundle = LocaleData.__getBundle(locale);
  const engine = CrvNumberConverter.getInstance();
  const changed = formats.flatMap(([format, values]) => {
    const options = { ...format, lenientParse: 'none' };
    // Zero also gives -0 here. The strict comparison below treats both as equal, which it must, as
    // parsing returns 0.
    return values
      .flatMap((value) => [value, -value])
      .flatMap((value) => {
        const text = engine.format(value, bundle, options, locale);
        return engine.parse(text, bundle, options, locale) === value ? [] : [{ options, value, text }];
      });
  });
  expect(changed).toEqual([]);
});
