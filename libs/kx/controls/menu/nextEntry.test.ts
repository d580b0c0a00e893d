/*
 * Checks where the arrow keys, Home and End lead among entries given as single letters, including
 * the wrap at both ends, an unrelated key and an empty list.
 */
import { expect, test } from 'vitest';
import { nextEntry } from './nextEntry.ts';

test.each([
  ['abc', undefined, 'ArrowDown', 'a'],
  ['abc', undefined, 'ArrowUp', 'c'],
  ['abc', 'c', 'ArrowDown', 'a'],
  ['abc', 'a', 'ArrowUp', 'c'],
  ['abc', 'b', 'Home', 'a'],
  ['abc', 'b', 'End', 'c'],
  ['abc', 'b', 'Enter', undefined],
  ['', undefined, 'ArrowDown', undefined],
])('among the entries "%s", from %s, the key %s leads to %s', (entries, current, key, expected) => {
  expect(nextEntry([...entries], current, key)).toBe(expected);
});
