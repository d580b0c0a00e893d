/*
 * Covers typing, pasting and deleting against a limit of five code units.
 */
import { expect, test } from 'vitest';
import { limitTypedText } from './limitTypedText.ts';

// For the partial paste, 'a' and 'bc' are kept, which leaves two of five units, so 'xyz' shrinks
// to 'xy'.
test.each([
  ['typing at the end', 'abcde', 'abcdef', 'abcde'],
  ['typing in the middle', 'abcde', 'abxcde', 'abcde'],
  ['a paste that fits partly', 'abc', 'axyzbc', 'axybc'],
  ['a paste that replaces text', 'abcde', 'axyzwde', 'axyde'],
  ['one emoji too many', 'ab😀c', 'ab😀😁c', 'ab😀c'],
  ['deleting', 'abcde', 'abde', 'abde'],
  ['typing in a text that is already too long', 'abcdefg', 'abcdefgh', 'abcde'],
])('keeps a text within its maximum length: %s', (_name, previous, proposed, expected) => {
  expect(limitTypedText(previous, proposed, 5, 'codeUnit')).toBe(expected);
});
