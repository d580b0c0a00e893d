/*
 * Checks `pack` by drawing its result as text, in which rows are separated by spaces.
 */
import { expect, it } from 'vitest';
import { pack } from './packing.ts';

/** Draws the grid: each tile as its index, and free cells as dots. */
function draw(sizes: string, columnCount: number): string {
  // Reads the characters at 0 and 2, so sizes such as `2x1` need single digits.
  const spans = sizes.split(' ').map((size) => ({ columns: Number(size[0]), rows: Number(size[2]) }));
  const { cells, rowCount } = pack(spans, columnCount);
  const grid = Array.from({ length: rowCount }, () => Array.from({ length: columnCount }, () => '.'));
  spans.forEach(({ columns, rows }, index) => {
    const { column, row } = cells[index] ?? { column: 0, row: 0 };
    // `fill` stops at the edge, so a tile wider than the grid is drawn cut off.
    for (const line of grid.slice(row, row + rows)) line.fill(String(index), column, column + columns);
  });
  return grid.map((line) => line.join('')).join(' ');
}

// In the fifth case, tile 1 is narrowed to two columns and starts a new row, and tile 2 fills the
// gap above it.
it.each([
  ['1x1 1x1 1x1', 2, '01 2.'],
  ['2x1 2x1 1x1', 3, '002 11.'],
  ['1x1 2x2 1x1 1x1', 3, '011 211 3..'],
  ['2x2 1x1 1x3 1x1', 3, '001 002 3.2 ..2'],
  ['1x1 3x1 1x1', 2, '02 11'],
  ['2x2 1x1', 1, '0 0 1'],
])('packs %s into %i columns', (sizes, columnCount, expected) => {
  expect(draw(sizes, columnCount)).toBe(expected);
});
