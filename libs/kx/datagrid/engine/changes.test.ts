import { expect, it } from 'vitest';
import type { GridChange } from '../../providers/gridContract.ts';
import { updatesOf } from './changes.ts';

const source = {};
const place = (row: number) => ({ row, column: -1 });
const changed = (row: number): GridChange => ({ source, operation: 'update', indexes: place(row) });
const came = (row: number): GridChange => ({ source, operation: 'insert', indexes: place(row) });
const went = (...rows: readonly number[]): GridChange => ({ source, operation: 'delete', indexes: rows.map(place) });

it.each<[expected: readonly number[], ...changes: GridChange[]]>([
  [[5], came(1), changed(5)],
  [[6], changed(5), came(1)],
  [[4, 9], changed(5), went(1), changed(9)],
  [[3], changed(5), went(1, 3), came(8)],
  [[], changed(5), went(5)],
])(
  'returns the final positions %j of changed rows when others are inserted or removed at the same time',
  (expected, ...changes) => {
    expect(updatesOf(changes).flatMap(({ ranges }) => ranges.map(({ rowOffset }) => rowOffset))).toEqual(expected);
  },
);
