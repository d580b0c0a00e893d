/*
 * Pins down the behavior of the converter helpers and of the message classes next to them, through
 * the modules in `ids`. Option reading, text search, initials, digits, converter lookup and
 * severities are each checked with small inputs. The tests share only the logger's options, which
 * one of them changes.
 */
import { afterEach, expect, test } from 'vitest';
import { ConverterUtils } from '../../ids/kxconverterutils.ts';
import { CrvI18nUtils, IntlConverterUtils } from '../../ids/kxconverterutils-i18n.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { ComponentMessage, Message } from '../../ids/kxmessaging.ts';

const options = Logger.option();
// The converter lookup test replaces the log writer, so the options read at the start are put back
// after each test.
afterEach(() => Logger.option(options));

test('options are converted and checked, or get their default', () => {
  // All values are strings on purpose: `toBe` fails unless "5" really becomes the number 5, and
  // "false" has to become false although a string with characters is truthy.
  const getOption = CrvI18nUtils.getGetOption({ size: '5', bold: 'false', usage: 'SORT' }, 'Reader.read');
  expect(getOption('size', 'number', null, 1)).toBe(5);
  expect(getOption('bold', 'boolean', null, true)).toBe(false);
  expect(getOption('missing', 'string', ['a', 'b'], 'b')).toBe('b');
  const message =
    "The value 'SORT' is out of range for 'Reader.read' options property 'usage'. Valid values: sort,search";
  const errorInfo = { errorCode: 'optionOutOfRange', parameterMap: { propertyName: 'usage', caller: 'Reader.read' } };
  // The list is compared with regard to case, so "SORT" doesn't match "sort". The second check
  // looks at the error code that travels with the same error.
  expect(() => getOption('usage', 'string', ['sort', 'search'], 'sort')).toThrow(message);
  expect(() => getOption('usage', 'string', ['sort', 'search'], 'sort')).toThrow(
    expect.objectContaining({ errorInfo: expect.objectContaining({ errorCode: errorInfo.errorCode }) }),
  );
  // Missing options are reported when the reader is created, before any option is read.
  expect(() => CrvI18nUtils.getGetOption(undefined, 'Reader.read')).toThrow(
    'Internal Reader.read error. Default options missing.',
  );
  const { summary } = IntlConverterUtils.__getConverterOptionError('optionOutOfRange', {
    propertyName: 'usage',
    propertyValue: 'SORT',
    propertyValueValid: ['sort', 'search'],
  }).getMessage();
  expect(summary).toBe('The value SORT isn’t possible for usage.');
});

// The expected pair holds the first and the last index in the original text, both inclusive.
// "Straße" spans 4 to 9 although the search text has one letter more, because "ß" matches "ss".
test.each([
  ['Résumé', 'resume', 'en', [0, 5]],
  ['Die Straße', 'strasse', 'de', [4, 9]],
  ['Paris', 'x', 'fr', null],
  ['', 'a', 'en', null],
  ['abc', '', 'en', null],
])('searching %j for %j in the locale %s finds %j', (text, search, locale, expected) => {
  expect(CrvI18nUtils.matchString(text, search, locale)).toEqual(expected);
});

// An emoji has to stay whole, not be cut into half of a surrogate pair. The other rows show that
// the result depends on the script: it can be the whole first name, the last name, a single letter
// or nothing.
test.each([
  ['john', 'smith', 'JS'],
  ['Ann', null, 'A'],
  [undefined, '😀x', '😀'],
  ['민준', '김', '민준'],
  ['John', '王', '王'],
  ['محمد', 'Ali', ''],
  ['अमित', 'Shah', 'अ'],
])('%s %s has the initials %s', (firstName, lastName, expected) => {
  expect(IntlConverterUtils.getInitials(firstName, lastName)).toBe(expected);
});

test('digits of other scripts are converted to Latin ones', () => {
  // Only digits of the named system change: "۵" belongs to a different set than "٢", so it stays,
  // as does the Latin 3.
  expect(CrvI18nUtils.getLatnDigits('٢٠٢٤-۵ 3', 'arab')).toBe('2024-۵ 3');
  expect(CrvI18nUtils.getLatnDigits('12', 'latn')).toBe('12');
});

test('an object is a converter if it formats or parses, and an unknown type is logged', () => {
  const errors: unknown[] = [];
  Logger.option('writer', { error: (message) => errors.push(message) });
  const converter = { format: () => 'text' };
  // Five inputs give two log entries: only the two that name the type "none" get as far as the
  // factory lookup. `{}` and null give null silently.
  const converters = [converter, { type: 'none' }, 'none', {}, null].map(ConverterUtils.getConverterInstance);
  expect(converters).toEqual([converter, null, null, null, null]);
  expect(errors).toEqual(Array(2).fill(expect.stringContaining('kx.Validation.converterFactory is not available')));
});

test('severities can be names or numbers, and only errors make messages invalid', () => {
  const { WARNING, ERROR } = Message.SEVERITY_LEVEL;
  expect(Message.getMaxSeverity([{ severity: 'info' }, { severity: WARNING }])).toBe(WARNING);
  // A message without a severity counts as an error.
  expect(Message.getMaxSeverity([{ summary: 'without one' }])).toBe(ERROR);
  expect([[], [{ severity: 'warning' as const }], [{ severity: ERROR }]].map(Message.isValid)).toEqual([
    true,
    true,
    false,
  ]);
  const hidden = new ComponentMessage('Required', '', 'error', { display: ComponentMessage.DISPLAY.HIDDEN });
  expect([hidden.canDisplay(), new ComponentMessage('Required').canDisplay()]).toEqual([false, true]);
});
