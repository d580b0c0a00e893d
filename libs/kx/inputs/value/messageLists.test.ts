/*
 * Checks how thrown errors become messages, how message lists are compared, and which values count
 * as empty. The error cases go through `messagesOfError` and are joined to one string of summary,
 * detail and severity, so that a table row can state the whole result. In these strings a missing
 * severity appears as 4, while a given one stays as it was written.
 */
import { expect, test } from 'vitest';
import { ValidatorError } from '../../ids/kxvalidation-error.ts';
import { isEmptyValue } from './emptyValue.ts';
import { areSameMessages, messagesOfError } from './messageLists.ts';

/**
 * Shows that a subclass can lower the severity: `messagesOfError` takes the record from
 * `getMessage`, so the override reaches the message.
 */
class Hint extends ValidatorError {
  override getMessage() {
    return { ...super.getMessage(), severity: 'warning' as const };
  }
}

test.each<[string, unknown, readonly string[]]>([
  ['an error of a validator', new ValidatorError('Too long', 'Enter 5 letters.'), ['Too long, Enter 5 letters., 4']],
  ['a warning of a validator', new Hint('Long', 'This is long.'), ['Long, This is long., warning']],
  ['a record', { summary: 'Wrong' }, ['Wrong, Enter a valid value., 4']],
  [
    'several records',
    { messages: [{ detail: 'a' }, { detail: 'b', severity: 'info' }] },
    ['Error, a, 4', 'Error, b, info'],
  ],
  ['any other error', new Error('No network'), ['Error, No network, 4']],
  ['undefined', undefined, ['Error, Enter a valid value., 4']],
])('creates messages from %s', (_, error, expected) => {
  const messages = messagesOfError(error);
  expect(messages.map(({ summary, detail, severity }) => [summary, detail, severity].join(', '))).toEqual(expected);
});

test('message lists are equal if they contain the same messages equally often, in any order', () => {
  const [a, b] = [{ summary: 'a' }, { summary: 'b', severity: 'error' as const }];
  // A message without severity equals one with "error", because levels are compared.
  expect(areSameMessages([a, b], [{ summary: 'b' }, a])).toBe(true);
  // The lengths are equal, so only counting the duplicates tells these lists apart.
  expect(areSameMessages([a, a, b], [a, b, b])).toBe(false);
});

// A list with one null counts as empty, but not a list with two, nor one with an empty text.
test.each([
  [true, [undefined, null, '', ' \n', Number.NaN, [], [null], [undefined]]],
  [false, [0, false, 'a', [0], [''], [null, null], {}]],
])('isEmptyValue returns %s for each value in %j', (isEmpty, values) => {
  expect(values.map(isEmptyValue)).toEqual(values.map(() => isEmpty));
});
