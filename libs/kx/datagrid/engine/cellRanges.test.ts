/*
 * Checks the arithmetic on cell ranges whose corners are both included: ordering, subtracting,
 * shifting and counting.
 */
import { expect, it } from 'vitest';
import { type CellRange, countCells, rangeBetween, shiftRange, subtract } from './cellRanges.ts';

const range = (top: number, left: number, bottom = top, right = left): CellRange => ({
  start: { row: top, column: left },
  end: { row: bottom, column: right },
});

/**
 * With an infinite end, `subtract` must drop the part below the hole, which would start at
 * infinity.
 */
const end = Number.POSITIVE_INFINITY;

it('orders the corners of a range', () => {
  expect(rangeBetween({ row: 5, column: 1 }, { row: 2, column: 4 })).toEqual(range(2, 1, 5, 4));
});

it.each([
  ['the middle', range(2, 2, 4, 4), range(3, 3), [range(2, 2, 2, 4), range(4, 2, 4, 4), range(3, 2), range(3, 4)]],
  ['a corner', range(2, 2, 4, 4), range(0, 0, 2, 2), [range(3, 2, 4, 4), range(2, 3, 2, 4)]],
  ['columns', range(0, 0, end, end), range(0, 0, end, 2), [range(0, 3, end, end)]],
  ['all of it', range(2, 2, 4, 4), range(0, 0, 9, 9), []],
  ['nothing', range(2, 2, 4, 4), range(5, 5), [range(2, 2, 4, 4)]],
])('subtracts from a range: %s', (_name, from, hole, remaining) => {
  // The order of the parts matters: above, below, before, after.
  expect(subtract(from, hole)).toEqual(remaining);
});

it.each([
  ['rows inserted above', 1, 2, range(4, 0, 6, 3)],
  ['rows inserted inside', 3, 1, range(2, 0, 5, 3)],
  ['rows inserted below', 5, 3, range(2, 0, 4, 3)],
  ['rows removed above', 0, -1, range(1, 0, 3, 3)],
  ['rows removed inside', 3, -5, range(2, 0, 2, 3)],
  ['the removal of all its rows', 1, -5, undefined],
])('adjusts a range to %s', (_name, at, by, expected) => {
  // Rows 2 to 4 are shifted. Removing five rows at 3 pulls the end back to 2; removing them at 1
  // gives start 1 and end 0, so nothing is left.
  expect(shiftRange(range(2, 0, 4, 3), 'row', at, by)).toEqual(expected);
});

it('counts cells in overlapping ranges only once', () => {
  // 9 cells, plus 4 minus the shared one, plus 5 in row 9, where the row count cuts off the
  // infinite end.
  expect(countCells([range(0, 0, 2, 2), range(2, 2, 3, 3), range(9, 0, end, end)], { row: 10, column: 5 })).toBe(17);
});
