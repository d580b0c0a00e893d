/*
 * Reads range options with readRange and compares the corners as text, in the order first row,
 * first column, last row, last column. Keys are looked up in a short fixed list.
 */
import { expect, it } from 'vitest';
import { readRange } from './rangeOption.ts';

const keys: readonly unknown[] = ['a', 'b', 'c', 'd'];
/**
 * Turns the -1 of indexOf into undefined, which is how readRange recognises an unknown key; 'c'
 * gives 2 and 'x' gives undefined.
 */
const find = (_axis: string, key: unknown) => (keys.includes(key) ? keys.indexOf(key) : undefined);

it.each([
  ['one cell', { startIndex: { row: 1, column: 2 } }, '1,2,1,2'],
  ['corners in any order', { startIndex: { row: 3, column: 2 }, endIndex: { row: 1, column: 4 } }, '1,2,3,4'],
  ['a range up to the end', { startIndex: { row: 1, column: 0 }, endIndex: { row: -1, column: 2 } }, '1,0,Infinity,2'],
  ['rows without columns', { startIndex: { row: 1 }, endIndex: { row: 2 } }, '1,0,2,Infinity'],
  ['one row', { startKey: { row: 'c' } }, '2,0,2,Infinity'],
  ['columns without rows', { startKey: { column: 'b' }, endKey: { column: 'c' } }, '0,1,Infinity,2'],
  ['keys', { startKey: { row: 'a', column: 'b' }, endKey: { row: 'c', column: 'd' } }, '0,1,2,3'],
  [
    'keys in the form that the grid writes',
    { startKey: { row: 'a', column: 'b' }, endKey: { row: null, column: 'b' } },
    '0,1,Infinity,1',
  ],
  [
    'indexes, even if there are keys',
    { startIndex: { row: 3, column: 0 }, startKey: { row: 'a', column: 'a' } },
    '3,0,3,0',
  ],
  ['nothing if a key is unknown', { startKey: { row: 'a', column: 'a' }, endKey: { row: 'x', column: 'a' } }, ''],
])('reads %s', (_name, option, expected) => {
  // Without a range, all four values are undefined and get filtered out, which leaves the empty
  // text expected for an unknown key.
  const { start, end } = readRange(option, find) ?? {};
  expect([start?.row, start?.column, end?.row, end?.column].filter((each) => each !== undefined).join()).toBe(expected);
});
