import { expect, it } from 'vitest';
import { AxisWindow } from './axisWindow.ts';
import { findMissing, type VisibleSpan } from './wantedBlocks.ts';

/** A view of 300 px, with rows and columns of 30 px from `first` to `end` drawn. */
function sightOf(from: number, first: number, end: number, count = 1000): VisibleSpan {
  const window = new AxisWindow(30);
  window.count = count;
  window.jump(first);
  window.append(Array.from({ length: end - first }, () => 30));
  window.isAtEnd = end === count;
  return { window, from, length: 300, goal: from + 300, limit: count, isStopped: false };
}

const filled = sightOf(0, 0, 20);

it.each([
  ['nothing while all is there', sightOf(0, 0, 20), undefined],
  ['the next rows ahead of the user', sightOf(250, 0, 20), ['rowsAfter', 20, 10]],
  ['all rows up to where the grid goes by itself', { ...sightOf(250, 0, 20), goal: 9000 }, ['rowsAfter', 20, 280]],
  ['the rows before as soon as they are seen', sightOf(290, 10, 40), ['rowsBefore', 0, 10]],
  ['the place to which the user has jumped', sightOf(15_000, 0, 20), ['all', 500, 13]],
  ['the last screen at the end of the data', sightOf(29_700, 0, 20), ['all', 990, 10]],
  ['nothing behind the last row', sightOf(29_700, 980, 1000), undefined],
  ['nothing where fetching on has failed', { ...sightOf(250, 0, 20), isStopped: true }, undefined],
] as const)('Asks for %s', (_what, row, expected) => {
  const wanted = findMissing({ row, column: filled }, true);
  expect(wanted && [wanted.side, wanted.rows.start, wanted.rows.count]).toEqual(expected);
});
