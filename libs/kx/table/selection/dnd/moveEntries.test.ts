/*
 * Checks the order that `moveEntries` returns, written as a string of the original indexes.
 */
import { expect, it } from 'vitest';
import { moveEntries } from './moveEntries.ts';

// `to` refers to the old order: moving 1 before 3 in 0123 gives 0213.
it.each<[string, number, readonly number[], number, string]>([
  ['one entry forward', 4, [1], 3, '0213'],
  ['one entry back', 4, [3], 0, '3012'],
  ['two entries to the end', 5, [0, 1], 5, '23401'],
  ['two separate entries to the same place', 5, [0, 4], 2, '10423'],
  ['one entry to its own place', 3, [1], 2, '012'],
])('moves %s', (_name, count, moved, to, order) => {
  expect(moveEntries([...Array(count).keys()], moved, to).join('')).toBe(order);
});
