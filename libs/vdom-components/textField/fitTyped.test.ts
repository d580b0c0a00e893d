/*
 * Checks with a limit of five code units that only the added text is cut and the old end survives,
 * unless the previous text was already too long.
 */
import { expect, test } from 'vitest';
import { fitTyped } from './fitTyped.ts';

test.each([
  ['typing at the end', 'abcde', 'abcdef', 'abcde'],
  ['typing in the middle', 'abcde', 'abxcde', 'abcde'],
  ['a paste that fits in part', 'abc', 'axyzbc', 'axybc'],
  ['a paste in place of something', 'abcde', 'axyzwde', 'axyde'],
  ['one emoji too many', 'ab😀c', 'ab😀😁c', 'ab😀c'],
  ['deleting', 'abcde', 'abde', 'abde'],
  ['typing where there was too much already', 'abcdefg', 'abcdefgh', 'abcde'],
])('%s', (_name, previous, proposed, expected) => {
  expect(fitTyped(previous, proposed, 5, 'codeUnit')).toBe(expected);
});
