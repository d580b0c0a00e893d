/*
 * Checks how `updateRange` shifts a range when rows are added or removed. Each case applies one
 * event to the same range: rows a, b and c at indexes 10 to 12.
 */
import type { MutationDetail } from 'kxs/kxdataprovider';
import { expect, it } from 'vitest';
import { type RenderedRange, updateRange } from './renderedRange.ts';

const isDone = { done: true };
const add = (keys: readonly string[], places: object) => ({ add: { keys: new Set(keys), ...places } });
/**
 * Gives no indexes, so only shown rows can be found: of a, c and z, two count, and the growth is
 * -2.
 */
const remove = (...keys: readonly string[]) => ({ remove: { keys: new Set(keys) } });

// An index below the range still counts as growth: 45 leaves `endIndex` at 13. A row before the
// unknown key z has no place, so growth is 0 and `done` becomes false.
it.each<[name: string, detail: MutationDetail<string>, expected: Partial<RenderedRange<string>>, growth: number]>([
  ['a row was added above it', add(['x'], { indexes: [3] }), { startIndex: 11, endIndex: 14 }, 1],
  ['a row was added inside it', add(['x'], { indexes: [11] }), { startIndex: 10, endIndex: 14 }, 1],
  ['a row was added far below it', add(['x'], { indexes: [45] }), { startIndex: 10, endIndex: 13 }, 1],
  [
    'a row was added before a shown one',
    add(['x'], { addBeforeKeys: ['b'] }),
    { endIndex: 14, keys: ['a', 'x', 'b', 'c'], end: undefined },
    1,
  ],
  [
    'two rows were added that refer to each other',
    add(['x', 'y'], { addBeforeKeys: ['y', 'c'] }),
    { keys: ['a', 'b', 'x', 'y', 'c'] },
    2,
  ],
  [
    'a row was added before a hidden one',
    add(['x'], { addBeforeKeys: ['z'] }),
    { endIndex: 13, end: 90, done: false },
    0,
  ],
  ['rows were removed', remove('a', 'c', 'z'), { startIndex: 10, endIndex: 11, keys: ['b'], end: undefined }, -2],
])('updates the range when %s', (_name, detail, expected, growth) => {
  const range = {
    startIndex: 10,
    endIndex: 13,
    start: 0,
    end: 90,
    maxCountLimit: false,
    ...isDone,
    keys: ['a', 'b', 'c'],
  };
  const updated = updateRange(range, detail);
  // Compares only the fields that a case lists.
  expect(updated.range).toMatchObject(expected);
  expect(updated.growth).toBe(growth);
});
