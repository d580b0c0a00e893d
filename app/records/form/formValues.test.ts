/*
 * Checks that toRecordValue returns the attribute's type, following the flag texts already stored.
 */
import { expect, test } from 'vitest';
import { toRecordValue } from './formValues.ts';

test.each([
  [true, 'boolean', false, true],
  [true, 'string', 'N', 'Y'],
  [false, 'string', 'Y', 'N'],
  [true, 'string', undefined, 'Y'],
  [false, 'string', 'true', 'false'],
  ['07.50', 'number', 7, 7.5],
  ['300100000000000123', 'integer', undefined, '300100000000000123'],
])('the input value %j changes a %s from %j to %j', (input, type, recordValue, expected) => {
  // `toBe` tells 7.5 from '7.5'. The long id exceeds 2^53, so it stays text.
  expect(toRecordValue(input, type, recordValue)).toBe(expected);
});
