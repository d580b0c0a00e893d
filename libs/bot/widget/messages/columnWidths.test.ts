/*
 * Checks the scaling, the sharing of free space and the fallback to equal widths.
 */
import { expect, test } from 'vitest';
import { columnWidths } from './columnWidths.ts';

test.for([
  [
    [30, undefined, undefined],
    [30, 35, 35],
  ],
  [
    [50, 70],
    [41.67, 58.33],
  ],
  [
    [50, 50],
    [50, 50],
  ],
  [
    [120, undefined],
    [50, 50],
  ],
  [
    [0, 40],
    [60, 40],
  ],
  [
    [60, 40, undefined],
    [33.33, 33.33, 33.33],
  ],
] as const)('column widths of %j percent become %j, which add up to 100', ([requestedWidths, widths]) => {
  // Rounds to two decimals, because 50 * 100 / 120 gives 41.666… and not exactly 41.67.
  expect(columnWidths(requestedWidths).map((width) => Math.round(width * 100) / 100)).toEqual(widths);
});
