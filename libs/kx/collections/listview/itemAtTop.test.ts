/*
 * Checks the search for the item at a horizontal line against sorted tops, where equal tops stand
 * for cards side by side.
 */
import { expect, test } from 'vitest';
import { findItemAt } from './itemAtTop.ts';

const rows = [0, 50, 100, 150];
const cards = [0, 0, 0, 90, 90, 90, 180];

test.each([
  ['the item that begins at the line', rows, 100, 2],
  ['the item that the line crosses', rows, 140, 2],
  ['the first item if the line is above the list', rows, -20, 0],
  ['the last item if the line is below the list', rows, 900, 3],
  ['the first card in a row of cards', cards, 120, 3],
  ['nothing in an empty list', [], 10, undefined],
])('finds %s', (_, tops, line, expected) => {
  const items = tops.map((top, index) => ({ top, index }));
  expect(findItemAt(items, ({ top }) => top, line)?.index).toBe(expected);
});
