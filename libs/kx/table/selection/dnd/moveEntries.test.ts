import { expect, it } from 'vitest';
import { moveEntries } from './moveEntries.ts';

it.each<[string, number, readonly number[], number, string]>([
  ['one forward', 4, [1], 3, '0213'],
  ['one back', 4, [3], 0, '3012'],
  ['two to the end', 5, [0, 1], 5, '23401'],
  ['two that were apart', 5, [0, 4], 2, '10423'],
  ['one to where it is', 3, [1], 2, '012'],
])('Moves %s', (_name, count, moved, to, order) => {
  expect(moveEntries([...Array(count).keys()], moved, to).join('')).toBe(order);
});
