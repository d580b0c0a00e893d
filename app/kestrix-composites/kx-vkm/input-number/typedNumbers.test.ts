/*
 * Checks how typed text becomes a number for the record, and how a stored number becomes text. The
 * tables pair a text with its result in one or more languages, and the kind of number decides how
 * a case like 12.500 is read. Refused text has to come back in a form that `Number` can't parse,
 * and still be shown as it was typed.
 */
import { expect, test } from 'vitest';
import { readNumber, writeNumber } from './typedNumbers.ts';

const refused = 'refused';

/**
 * Returns the number, or "refused". Blank text counts as accepted, because `Number('')` is 0. In
 * French, 12.500 is refused, as the point is neither of the separators: `readNumber` appends an
 * invisible character, so that `Number` returns NaN, and `writeNumber` removes it again.
 */
function read(locale: string, typed: string): string {
  const value = readNumber(typed, locale, ['EUR', '€']);
  // The form rejects text that isn't a number, and keeps showing it as it was typed.
  if (Number.isFinite(Number(value))) return value;
  expect(writeNumber(value, locale, false)).toBe(typed.trim());
  return refused;
}

// Without a kind, numbers are read as decimals: 12.500 is 12.5 in English, but 12500 in German,
// where the point separates groups. 0,500 isn't ambiguous, as its first group would be 0. Units
// only count in amounts, so 45k is refused here.
test.each([
  // Typed text, and the results in English, German and French.
  ['1250', '1250', '1250', '1250'],
  ['118,500.50', '118500.50', '118500.50', '118500.50'],
  ['34.500,50', '34500.50', '34500.50', '34500.50'],
  ['12,50', '12.50', '12.50', '12.50'],
  ['12.5', '12.5', '12.5', '12.5'],
  ['12.500', '12.5', '12500', refused],
  ['12,500', '12500', '12.5', '12.5'],
  ['0,500', '0.500', '0.500', '0.500'],
  ['1.234.567', '1234567', '1234567', '1234567'],
  ['12,34,567.5', '1234567.5', '1234567.5', '1234567.5'],
  ['118 500', '118500', '118500', '118500'],
  ['1\u202f118\u202f500,125', '1118500.125', '1118500.125', '1118500.125'],
  ['1’118’500.5', '1118500.5', '1118500.5', '1118500.5'],
  ['-5', '-5', '-5', '-5'],
  ['−1,234.5', '-1234.5', '-1234.5', '-1234.5'],
  [',5', '0.5', '0.5', '0.5'],
  ['12,', '12', '12', '12'],
  ['€118,500.50', '118500.50', '118500.50', '118500.50'],
  ['118.500,50\u00a0€', '118500.50', '118500.50', '118500.50'],
  ['١٢٬٥٠٠', '12500', '12500', '12500'],
  ['-۱۲۵۰۰٫۵', '-12500.5', '-12500.5', '-12500.5'],
  [' ', '', '', ''],
  ['1.2.3', refused, refused, refused],
  ['1,23,4.5', refused, refused, refused],
  ['12 50', refused, refused, refused],
  ['$5', refused, refused, refused],
  ['1e5', refused, refused, refused],
  ['45k', refused, refused, refused],
  ['5-', refused, refused, refused],
  ['-', refused, refused, refused],
])('reads %j as %s in English, %s in German and %s in French', (typed, ...values) => {
  expect(['en', 'de', 'fr'].map((locale) => read(locale, typed))).toEqual(values);
});

// The value with 22 digits is a string, since a JavaScript number would lose some of them.
test.each([
  ['en', 118000.5, '118,000.50', '118000.5'],
  ['de', '118000.50', '118.000,50', '118000,50'],
  ['fr', '-1234567', '-1\u202f234\u202f567', '-1234567'],
  ['ar-SA', '12500.5', '12,500.50', '12500.5'],
  ['en', '12345678901234567890.12', '12,345,678,901,234,567,890.12', '12345678901234567890.12'],
  ['en', null, '', ''],
])('in %s, shows the amount %s as %j, and as %j while the user types', (locale, value, shown, written) => {
  expect([false, true].map((isWriting) => writeNumber(value, locale, isWriting, 'amount'))).toEqual([shown, written]);
  // Both texts must be readable again. They are compared as numbers, so 118000.50 equals 118000.5,
  // and an empty text equals null, as both convert to 0.
  for (const text of [shown, written]) expect(Number(readNumber(text, locale))).toBe(Number(value));
});

test.each([
  ['112.500', '112500'],
  ['-1.250', '-1250'],
  // Either thousands or a price for a small unit.
  ['22.785', '22.785\u200b'],
  ['0.500', '0.500'],
  ['1,1800', '1,1800'],
  ['35,000.999', '35,000.999'],
  ['35000.999', '35000.999\u200b'],
  ['0.0125', '0.0125'],
  ['45k', '45000'],
  ['1.5 K', '1500'],
  ['1.2m', '1200000'],
  ['1.250m', '1250000'],
  ['2,5 Mio.', '2500000'],
  ['50 Tsd', '50000'],
  ['100.000,-', '100000.00'],
  ['€ 22.785,–', '22785.00'],
  ['100.000 Euro', '100000'],
  ['150 euros', '150'],
  ['1.000.-', '1.000.-'],
  ['12-', '12-'],
  ['95 t', '95 t'],
  // The Arabic decimal separator never separates groups.
  ['١٢٫٥٠٠', '12.5'],
  ['٢٫٢٥٠', '2.25'],
])('reads the amount %j as %s in English', (typed, amount) => {
  // Compares the raw result, which includes the invisible mark of a refused amount. The longest
  // matching currency name is removed: taking "EUR" out of "150 euros" would leave "150 os".
  expect(readNumber(typed, 'en', ['EUR', '€', 'euro', 'euros'], 'amount')).toBe(amount);
});

test.each([
  ['1.200', '1200'],
  ['1,200', '1200'],
  ['2.5', '2.5'],
])('reads %j as %s where only whole numbers make sense', (typed, number) => {
  // Three digits after the separator are a group here, whatever the language. 2.5 has only one, so
  // it stays a decimal.
  expect(['en', 'de', 'fr'].map((locale) => readNumber(typed, locale, [], 'whole'))).toEqual([number, number, number]);
});
