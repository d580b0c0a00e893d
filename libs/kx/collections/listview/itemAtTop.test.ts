import { expect, test } from 'vitest';
import { findItemAt } from './itemAtTop.ts';

const rows = [0, 50, 100, 150];
const cards = [0, 0, 0, 90, 90, 90, 180];

test.each([
  ['one that begins there', rows, 100, 2],
  ['one that is partly scrolled out', rows, 140, 2],
  ['the first one above the top', rows, -20, 0],
  ['the last one below the end', rows, 900, 3],
  ['the first card of a row', cards, 120, 3],
  ['none', [], 10, undefined],
])('finds %s', (_, tops, line, expected) => {
  const items = tops.map((top, index) => ({ top, index }));
  expect(findItemAt(items, ({ top }) => top, line)?.index).toBe(expected);
});
