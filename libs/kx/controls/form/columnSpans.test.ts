/*
 * Checks span fitting as a table: without wrapping, spans of 2, 2 and 3 in three columns become 2,
 * 1 and 3.
 */
import { expect, test } from 'vitest';
import { fitSpans } from './columnSpans.ts';

test.each([
  [[1, 2, 1, 1], 2, true, [1, 2, 1, 1]],
  [[1, 2, 1, 1], 2, false, [1, 1, 1, 1]],
  [[2, 2, 3], 3, true, [2, 2, 3]],
  [[2, 2, 3], 3, false, [2, 1, 3]],
  [[3, 1], 1, true, [1, 1]],
])('fitSpans: fields that want %j of %i columns (wrapping: %s) get %j', (wanted, columns, isWrapping, expected) => {
  expect(fitSpans(wanted, columns, isWrapping)).toEqual(expected);
});
