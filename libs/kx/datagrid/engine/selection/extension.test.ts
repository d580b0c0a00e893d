/*
 * Checks extendByStep on a small grid with two merged areas. A helper feeds each result into the
 * next step, so anchor, frontier and range carry over between key presses. Table cases compare
 * exact ranges, and the last test walks from every cell to the edge in all four directions.
 */
import { expect, it } from 'vitest';
import {
  type CellRange,
  everything,
  growAround,
  isInRange,
  isSameRange,
  rangeBetween,
  wholeLines,
} from '../cellRanges.ts';
import { extendByStep } from './extension.ts';

type Pair = readonly [row: number, column: number];

const at = ([row, column]: Pair) => ({ row, column });
const range = (from: Pair, to: Pair): CellRange => ({ start: at(from), end: at(to) });
const steps = {
  up: ['row', -1],
  down: ['row', 1],
  left: ['column', -1],
  right: ['column', 1],
} as const;

/** In row 5, columns 2 to 4 are merged. In column 1, rows 7 and 8 are merged. The grid has 10 rows and 8 columns. */
const merged = [range([5, 2], [5, 4]), range([7, 1], [8, 1])];
const surroundings = { counts: { row: 10, column: 8 }, widen: (each: CellRange) => growAround(each, merged) };

function extend(
  anchor: Pair,
  directions: string,
  first: CellRange = growAround(range(anchor, anchor), merged),
): string {
  // The frontier starts at the anchor even inside a merged cell. From 5,2 a step right tries
  // columns 3 and 4, which leave the range unchanged, and stops at 5.
  let extended = { anchor: at(anchor), frontier: at(anchor), range: first };
  for (const key of directions.split(' ')) {
    const [axis, step] = steps[key as keyof typeof steps];
    // At the edge the step yields undefined and the range stays: from row 8, the second and third
    // "down" change nothing.
    extended = extendByStep(extended, axis, step, surroundings) ?? extended;
  }
  const { start, end } = extended.range;
  return [start.row, start.column, end.row, end.column].join();
}

it.each([
  ['out and back to the other side', [3, 3], 'right left left', '3,2,3,3'],
  ['over a merged cell in one step', [5, 1], 'right', '5,1,5,4'],
  ['beyond a merged cell', [5, 1], 'right right', '5,1,5,5'],
  ['back over a merged cell in one step', [5, 1], 'right left', '5,1,5,1'],
  ['from a merged cell to both sides', [5, 2], 'right left left', '5,1,5,4'],
  ['around a merged cell in the next row', [4, 3], 'down', '4,2,5,4'],
  ['no further than the last row', [8, 0], 'down down down', '8,0,9,0'],
] as const)('extends a range %s', (_name, anchor, directions, expected) => {
  expect(extend(anchor, directions)).toBe(expected);
});

it('extends a selection of whole columns by whole columns', () => {
  // Rows are whole here, so "right" adds column 4 and "down" has no effect.
  const column = wholeLines('column', 3, 3);
  expect(extend([4, 3], 'right down', column)).toBe('0,3,Infinity,4');
  expect(extend([4, 3], 'right down', everything)).toBe('0,0,Infinity,Infinity');
});

it('changes the range with each key press until it reaches the edge, and always includes the first cell', () => {
  const failures: unknown[] = [];
  for (const key of ['up', 'down', 'left', 'right'] as const) {
    const [axis, step] = steps[key];
    // Visits 10 rows by 8 columns: place 23 is row 3, column 2.
    for (let place = 0; place < 80; place++) {
      const anchor = { row: place % 10, column: Math.floor(place / 10) };
      const cell = growAround(rangeBetween(anchor, anchor), merged);
      let last = { anchor, frontier: anchor, range: cell };
      // Ends when a step returns undefined, so the body has to advance `next`.
      for (let next = extendByStep(last, axis, step, surroundings); next; ) {
        if (isSameRange(next.range, last.range) || !isInRange(anchor, next.range))
          failures.push([key, anchor, next.range]);
        last = next;
        next = extendByStep(last, axis, step, surroundings);
      }
      const { start, end } = last.range;
      // Lines left before the edge; 9 and 7 are the last row and column indexes.
      const remaining = { up: start.row, left: start.column, down: 9 - end.row, right: 7 - end.column }[key];
      if (remaining !== 0) failures.push([key, anchor, last.range]);
    }
  }
  expect(failures).toEqual([]);
});
