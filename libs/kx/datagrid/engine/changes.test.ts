/*
 * Checks that updates are reported at the row positions that hold after the whole list of changes,
 * so only insertions and deletions later in the list move them.
 */
import { expect, it } from 'vitest';
import type { GridChange } from '../../providers/gridContract.ts';
import { updatesOf } from './changes.ts';

const source = {};
/** The column -1 stands for the whole row. */
const place = (row: number) => ({ row, column: -1 });
const updateOf = (row: number): GridChange => ({ source, operation: 'update', indexes: place(row) });
const insertionAt = (row: number): GridChange => ({ source, operation: 'insert', indexes: place(row) });
const deletionOf = (...rows: readonly number[]): GridChange => ({
  source,
  operation: 'delete',
  indexes: rows.map(place),
});

// Deletions apply from the highest index down: without rows 3 and 1, row 5 becomes 4, then 3. An
// update listed after a deletion, such as that of row 9, keeps its index.
it.each<[expected: readonly number[], ...changes: GridChange[]]>([
  [[5], insertionAt(1), updateOf(5)],
  [[6], updateOf(5), insertionAt(1)],
  [[4, 9], updateOf(5), deletionOf(1), updateOf(9)],
  [[3], updateOf(5), deletionOf(1, 3), insertionAt(8)],
  [[], updateOf(5), deletionOf(5)],
])(
  'returns the final positions %j of changed rows when other rows are inserted or removed at the same time',
  (expected, ...changes) => {
    expect(updatesOf(changes).flatMap(({ ranges }) => ranges.map(({ rowOffset }) => rowOffset))).toEqual(expected);
  },
);
