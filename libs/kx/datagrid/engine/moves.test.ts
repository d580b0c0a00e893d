/*
 * Checks where arrow keys lead from cells, headers and labels. Each row of the table gives a
 * start, a direction and the expected target, and one test body passes them to `moveItem` with the
 * same small grid. That grid consists of plain numbers and functions, so no elements have to be
 * drawn.
 */
import { expect, it } from 'vitest';
import { type Direction, type GridShape, moveItem } from './moves.ts';
import type { ActiveItem } from './parts.ts';

/**
 * Four rows and six columns. The columns have headers for months and quarters. The cell at (1, 1) spans two rows and
 * two columns.
 */
const shape: GridShape = {
  counts: { row: 4, column: 6 },
  last: { row: 3, column: 5 },
  // Without headers at the end edges, a step past the last row or column leads nowhere.
  levels: (axis) => ({ row: 1, column: 2, rowEnd: 0, columnEnd: 0 })[axis],
  hasLabel: (axis, level) => axis === 'row' || level === 0,
  // All four merged places return the start (1, 1), so a step down goes to row 1 + 2 = 3.
  cellAt: ({ row, column }) =>
    row >= 1 && row <= 2 && column >= 1 && column <= 2
      ? { row: 1, column: 1, rowExtent: 2, columnExtent: 2 }
      : { row, column, rowExtent: 1, columnExtent: 1 },
  // Column 4 belongs to the quarter that starts at floor(4 / 3) * 3 = 3.
  headerAt: (axis, index, level) =>
    axis === 'column' && level === 0
      ? { index: Math.floor(index / 3) * 3, extent: 3, level, depth: 1 }
      : { index, extent: 1, level, depth: 1 },
};

const cell = (row: number, column: number): ActiveItem => ({ type: 'cell', row, column });
const label = (axis: 'row' | 'column', level = 0): ActiveItem => ({ type: 'label', axis, level });
const header = (axis: 'row' | 'column', index: number, level = 0): ActiveItem => ({
  type: 'header',
  axis,
  index,
  level,
});

// Moves between header levels keep the user's column: up from month 4 gives index 4, not the
// quarter's start 3, so that down leads back to month 4.
it.each<[string, ActiveItem, Direction, ActiveItem | undefined]>([
  ['to the next cell', cell(0, 0), 'forward', cell(0, 1)],
  ['over a merged cell', cell(1, 1), 'down', cell(3, 1)],
  ['up into the months', cell(0, 4), 'up', header('column', 4, 1)],
  ['from a month to its quarter', header('column', 4, 1), 'up', header('column', 4)],
  ['from quarter to quarter', header('column', 0), 'forward', header('column', 3)],
  ['down into a quarter', header('column', 3), 'down', header('column', 3, 1)],
  ['from a quarter to the month that the user came from', header('column', 4), 'down', header('column', 4, 1)],
  ['back into the cells', header('column', 3, 1), 'down', cell(0, 3)],
  ['into the row headers', cell(2, 0), 'back', header('row', 2)],
  ['to a label before the first header', header('row', 0), 'up', label('row')],
  ['nowhere if there is no label', header('column', 0, 1), 'back', undefined],
  ['from the label of row headers to the label of column headers', label('row'), 'up', label('column')],
  ['past a level without a label', label('column'), 'down', label('row')],
  ['no further than the last cell', cell(3, 5), 'down', undefined],
])('moves %s', (_name, from, direction, to) => {
  expect(moveItem(from, direction, shape)).toEqual(to);
});
