import { expect, it } from 'vitest';
import { findFillRange } from './fillRange.ts';

const source = { start: { row: 2, column: 1 }, end: { row: 4, column: 2 } };

it.each([
  // Expected: first row, first column, last row and last column of the filled range.
  [7, 5, [5, 1, 7, 2]],
  [3, 6, [2, 3, 4, 6]],
  [0, 0, [0, 1, 1, 2]],
  [4, 0, [2, 0, 4, 0]],
  [3, 1, undefined],
])('fills the cells between the source and row %i, column %i', (row, column, filled) => {
  const { start, end } = findFillRange(source, { row, column }) ?? {};
  expect(start && end && [start.row, start.column, end.row, end.column]).toEqual(filled);
});
