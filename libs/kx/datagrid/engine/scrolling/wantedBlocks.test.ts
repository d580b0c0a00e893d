import { expect, it } from 'vitest';
import { AxisWindow } from './axisWindow.ts';
import { findMissing, isStillWanted, type VisibleSpan } from './wantedBlocks.ts';

/**
 * Creates a view of 300 px, with drawn rows or columns of 30 px from `first` to `end`. `start` is where the first of them
 * begins.
 */
function spanOf(from: number, first: number, end: number, { count = 1000, start = first * 30 } = {}): VisibleSpan {
  const window = new AxisWindow(30);
  window.count = count;
  window.jump(first, start);
  window.append(Array.from({ length: end - first }, () => 30));
  window.isAtEnd = end === count;
  return { window, from, length: 300, goal: from + 300, limit: count, isStopped: false };
}

const filled = spanOf(0, 0, 20);

it.each([
  ['nothing if everything is drawn', spanOf(0, 0, 20), undefined],
  ['the next rows ahead of the user', spanOf(250, 0, 20), ['rowsAfter', 20, 10]],
  ['all rows up to the target of automatic scrolling', { ...spanOf(250, 0, 20), goal: 9000 }, ['rowsAfter', 20, 280]],
  ['the previous rows as soon as they are visible', spanOf(290, 10, 40), ['rowsBefore', 0, 10]],
  ['the place to which the user has jumped', spanOf(15_000, 0, 20), ['all', 500, 13]],
  ['the first rows, even if they are higher than estimated', spanOf(100, 30, 50, { start: 2000 }), ['all', 0, 13]],
  ['the last screen at the end of the data', spanOf(29_700, 0, 20), ['all', 990, 10]],
  ['nothing after the last row', spanOf(29_700, 980, 1000), undefined],
  ['nothing if fetching more has failed', { ...spanOf(250, 0, 20), isStopped: true }, undefined],
] as const)('requests %s', (_what, row, expected) => {
  const spans = { row, column: filled };
  const wanted = findMissing(spans, true);
  expect(wanted && [wanted.side, wanted.rows.start, wanted.rows.count]).toEqual(expected);
  // Otherwise the grid would drop the response and send the same request again, forever.
  expect(wanted && isStillWanted(wanted, spans)).toBe(expected && true);
});
