/*
 * Checks the validators, the length filter and the asynchronous adapter by the values they accept
 * and the texts they produce. Many tests are tables of options, values and expected results, and
 * `errorOf` turns a rejection into plain strings that such a table can hold. The expected texts,
 * such as "1,200" and "3/30/2024", are in US English, so they depend on the locale of the test
 * run.
 */
import { expect, test } from 'vitest';
import { AsyncValidatorAdapter } from '../../ids/kxasyncvalidator-adapter.ts';
import { IntlDateTimeConverter } from '../../ids/kxconverter-datetime.ts';
import { LengthFilter, type LengthFilterOptions } from '../../ids/kxfilter-length.ts';
import { ConverterError, ValidatorError } from '../../ids/kxvalidation-error.ts';
import type { ValidatorLike } from '../../ids/kxvalidator.ts';
import { type CalendarDay, DateRestrictionValidator } from '../../ids/kxvalidator-daterestriction.ts';
import { DateTimeRangeValidator, type DateTimeRangeValidatorOptions } from '../../ids/kxvalidator-datetimerange.ts';
import { LengthValidator } from '../../ids/kxvalidator-length.ts';
import { NumberRangeValidator } from '../../ids/kxvalidator-numberrange.ts';
import { RegExpValidator } from '../../ids/kxvalidator-regexp.ts';
import { RequiredValidator } from '../../ids/kxvalidator-required.ts';

/**
 * Returns the summary and detail of a rejection, or undefined for a valid value. It only sees
 * errors that are thrown synchronously: a promise that rejects would count as valid here.
 */
function errorOf(validator: ValidatorLike, value: unknown): readonly string[] | undefined {
  try {
    validator.validate(value);
    return undefined;
  } catch (error) {
    // Any other error is passed on, so that a crash in a validator fails the test instead of
    // looking like a rejection.
    if (!(error instanceof ValidatorError)) throw error;
    const { summary, detail } = error.getMessage();
    return [summary, detail];
  }
}

test('the message of an error is its detail, or its summary if it has none', () => {
  const messages = [new ValidatorError('Short', 'Longer'), new ConverterError('Short')].map(({ message }) => message);
  expect(messages).toEqual(['Longer', 'Short']);
});

test('a required value must not be empty', () => {
  // There's no `messageDetail` here, so the detail falls back to `message`.
  const validator = new RequiredValidator({ label: 'Name', messageSummary: '{label} is needed', message: 'Why?' });
  // The first three values become an empty text through `value ?? ''`. The array and the set are
  // caught by their length and size.
  for (const value of [null, undefined, '', [], new Set()]) {
    expect(errorOf(validator, value)).toEqual(['Name is needed', 'Why?']);
    expect(errorOf(new RequiredValidator(), value)).toEqual(['Required', 'Enter a value.']);
  }
  // A space, 0, false and an object without members count as values, so a check for falsy values
  // would be too strict.
  expect([' ', 0, false, {}].map((value) => errorOf(validator, value))).toEqual(Array(4).fill(undefined));
  // The hint is a translation key here, and the result is its text.
  expect(new RequiredValidator({ hint: 'kx-validator.required.detail' }).getHint()).toBe('Enter a value.');
});

// The pattern is wrapped as `^(…)$`. Without the group, `^a|b$` would accept "ab", because each
// anchor would belong to one alternative only. Without a pattern, `^()$` matches nothing but the
// empty text, so "a" is rejected. Empty texts and null return before the pattern is tested.
test.each([
  ['[0-9]+', [123, '123', '', null], ['12a', 'a12', '1\n2']],
  ['a|b', ['a', 'b'], ['ab']],
  [undefined, [''], ['a']],
])('the pattern %s has to match the whole value', (pattern, valid, invalid) => {
  // Leaves the option out altogether if the pattern is undefined, because spreading undefined adds
  // nothing.
  const validator = new RegExpValidator({ ...(pattern && { pattern }), messageDetail: '{value}, not {pattern}' });
  expect(valid.map((value) => errorOf(validator, value))).toEqual(valid.map(() => undefined));
  expect(invalid.map((value) => errorOf(validator, value)?.[1])).toEqual(
    invalid.map((value) => `${value}, not ${pattern ?? ''}`),
  );
});

test('the hint of a regular expression can contain the pattern', () => {
  expect(new RegExpValidator({ pattern: '[0-9]+', hint: 'Use {pattern}' }).getHint()).toBe('Use [0-9]+');
  expect(new RegExpValidator({ pattern: '[0-9]+' }).getHint()).toBeNull();
});

// A text that isn't a number is out of range as soon as there is a limit: "abc" counts as too high
// with only a maximum, but is valid without limits. An empty text is valid even with a minimum.
// The error names the limit that was crossed, while the hint names both. A custom summary for
// `rangeUnderflow` leaves the detail at its default.
test.each([
  [{ min: 1, max: 1200 }, 0, ['Too low', 'Enter 1 or more.'], 'Enter a number between 1 and 1,200.'],
  [{ min: 1, max: 1200 }, '1201', ['Too high', 'Enter 1,200 or less.'], 'Enter a number between 1 and 1,200.'],
  [{ max: 5 }, 'abc', ['Too high', 'Enter 5 or less.'], 'Enter 5 or less.'],
  [{ min: 1, messageSummary: { rangeUnderflow: '{value}?' } }, 0.5, ['0.5?', 'Enter 1 or more.'], 'Enter 1 or more.'],
  [{ min: 1, max: 5 }, '5', undefined, 'Enter a number between 1 and 5.'],
  [{ min: 1 }, '', undefined, 'Enter 1 or more.'],
  [{}, 'abc', undefined, null],
])('with the range %j, the error for %j is %j', (options, value, expected, hint) => {
  const validator = new NumberRangeValidator(options);
  expect(errorOf(validator, value)).toEqual(expected);
  expect(validator.getHint()).toBe(hint);
});

// One emoji has two UTF-16 code units. Counted that way, a single one would reach the minimum of
// 2, and three would have 6 units and exceed the maximum of 3. The empty text is valid in spite of
// the minimum.
test('a text can be too short or too long, and an emoji is one character', () => {
  const validator = new LengthValidator({ min: 2, max: 3 });
  expect(['', '😀', '😀😀😀', 'abcd'].map((text) => errorOf(validator, text)?.[0])).toEqual([
    undefined,
    'Too short',
    undefined,
    'Too long',
  ]);
});

test.each<[LengthFilterOptions, string, string, string]>([
  [{ max: 5 }, 'hello', 'hello!', 'hello'],
  [{ max: 5 }, 'hello', 'hi', 'hi'],
  // A text that is already too long only loses characters that the user deletes.
  [{ max: 5 }, 'abcdefg', 'abcdefgh', 'abcdefg'],
  [{ max: 5 }, 'abcdefg', 'abcdeg', 'abcdeg'],
  [{ max: 2 }, '😀😀', '😀😀!', '😀😀'],
  [{ max: 3, countBy: 'codeUnit' }, '😀', '😀😀', '😀'],
])('with %j, the change from %s to %s results in %s', (options, previous, proposed, expected) => {
  expect(new LengthFilter(options).filter(previous, proposed)).toBe(expected);
});

// `NaN < 1` is false, so a plain comparison with 1 would let NaN through. The last case is NaN
// too, as the result of a failed conversion.
test.each([0, -1, Number.NaN, Number('abc')])('a maximum length of %d throws', (max) => {
  const message = `length filter's max option cannot be less than 1. max option is ${max}`;
  expect(() => new LengthFilter({ max })).toThrow(message);
});

// The first load fails and the second succeeds. If the adapter kept the rejected promise, the
// second `validate` would fail with "offline" again. The count of 2 at the end shows that the
// third call and the hint reuse the loaded validator.
test('an asynchronous validator tries to load again after a failure, and then loads only once', async () => {
  let loads = 0;
  class AsyncRequired extends AsyncValidatorAdapter<unknown, object> {
    protected override async _InitLoadingPromise() {
      loads++;
      if (loads === 1) throw new Error('offline');
      return RequiredValidator;
    }
  }
  const validator = new AsyncRequired({ hint: 'Help' });
  await expect(validator.validate('a')).rejects.toThrow('offline');
  await expect(validator.validate('a')).resolves.toBeNull();
  await expect(validator.validate('')).rejects.toBeInstanceOf(ValidatorError);
  expect([await validator.hint, loads]).toEqual(['Help', 2]);
});

test('days that cannot be selected are rejected', () => {
  // Months of a `CalendarDay` start at 1, but those of `Date` start at 0.
  const isWeekend = ({ fullYear, month, date }: CalendarDay) =>
    [0, 6].includes(new Date(fullYear, month - 1, date).getDay());
  // March 30, 2024 is a Saturday, and April 1 is a Monday.
  const validator = new DateRestrictionValidator({ dayFormatter: (day) => ({ disabled: isWeekend(day) }) });
  expect(errorOf(validator, '2024-03-30T10:00:00')).toEqual([
    'Not available',
    '3/30/2024 isn’t available. Choose another day.',
  ]);
  // Calls `validate` directly, because it returns the accepted value and `errorOf` would drop it.
  expect(['2024-04-01', '', null].map((value) => validator.validate(value))).toEqual(['2024-04-01', '', null]);
  expect([errorOf(new DateRestrictionValidator(), '2024-03-30'), validator.getHint()]).toEqual([undefined, null]);
});

// With "date", the time of day is ignored, so 23:00 on the last day is still in range. With
// "time", the day is ignored, even if the limit contains one. Texts with offsets are compared as
// instants: 09:30+02:00 is 07:30 UTC, which is before the maximum of 08:00 UTC, although its clock
// time is later.
test.each<[DateTimeRangeValidatorOptions, string, string | undefined]>([
  [{ min: '2024-01-05', max: '2024-01-09', translationKey: 'date' }, '2024-01-09T23:00:00', undefined],
  [{ min: '2024-01-05', translationKey: 'date' }, '2024-01-04', 'Enter 1/5/24 or later.'],
  [{ min: 'T08:00', max: 'T17:30', translationKey: 'time' }, '2024-01-04T08:00:00', undefined],
  [{ min: 'T08:00', max: 'T17:30', translationKey: 'time' }, 'T17:31:00', 'Enter 5:30 PM or earlier.'],
  [{ min: '2024-01-05T08:00:00', translationKey: 'time' }, 'T07:00:00', 'Enter 8:00 AM or later.'],
  [{ max: '2024-01-05T08:00:00Z' }, '2024-01-05T09:30:00+02:00', undefined],
  [{ max: '2024-01-05T08:00:00' }, '2024-01-05T08:01:00', 'Enter 1/5/24, 8:00 AM or earlier.'],
])('with the date range %j, the error for %s is %s', (options, value, expected) => {
  const detail = errorOf(new DateTimeRangeValidator(options), value)?.[1];
  // `Intl` can put a narrow no-break space before "PM", so every kind of space is turned into a
  // plain one before the comparison.
  expect(detail?.replace(/\s/g, ' ')).toBe(expected);
  expect(() => new DateTimeRangeValidator(options).validate('soon')).toThrow('soon is not a valid');
});

test.each(['local', 'zulu', 'offset'] as const)(
  'dates are compared as the field shows them, even with values in %s time',
  (isoStrFormat) => {
    // The three values below are the same instant, 22:30 UTC. Paris is two hours ahead on that
    // date, which gives 00:30 on April 1. A validator that read the day from the text would see
    // March 31 in the first and third value.
    const converter = new IntlDateTimeConverter({ dateStyle: 'short', timeZone: 'Europe/Paris', isoStrFormat });
    const days = new DateRestrictionValidator({ converter, dayFormatter: ({ date }) => ({ disabled: date !== 1 }) });
    const range = new DateTimeRangeValidator({
      converter,
      min: '2024-04-01',
      max: '2024-04-01',
      translationKey: 'date',
    });
    // In Paris, this is the first hour of April 1. In the other time zones, it's still March 31.
    for (const value of ['2024-03-31T22:30:00Z', '2024-04-01T00:30:00+02:00', '2024-03-31T18:30:00-04:00']) {
      expect([errorOf(days, value), errorOf(range, value)]).toEqual([undefined, undefined]);
    }
  },
);
