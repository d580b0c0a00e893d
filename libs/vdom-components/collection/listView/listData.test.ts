/*
 * Checks which rows a list requests for a drawn range, depending on the rows it holds and whether
 * their total is exact.
 */
import { expect, it } from 'vitest';
import { findMissingRange, type ListData } from './listData.ts';

const list = (offset: number, count: number, totalSize: number, sizePrecision: ListData['sizePrecision']) => ({
  offset,
  data: Array.from({ length: count }, (_each, index) => ({ data: {}, metadata: { key: offset + index } })),
  totalSize,
  sizePrecision,
});

// In the second case, the 25 known rows count as 26, which caps the end, and 8 - 25 is raised to
// 0. The fourth runs from 60 - 25 to 84 + 25, so 74 rows.
it.each([
  ['none if all are loaded', list(0, 25, 25, 'atLeast'), { start: 0, end: 16 }, undefined],
  ['one more than the known rows', list(0, 25, 25, 'atLeast'), { start: 8, end: 28 }, { offset: 0, count: 26 }],
  ['none after the last row', list(0, 25, 25, 'exact'), { start: 8, end: 28 }, undefined],
  ['rows below the loaded ones', list(0, 25, 200, 'exact'), { start: 60, end: 84 }, { offset: 35, count: 74 }],
  ['rows above the loaded ones', list(100, 50, 200, 'exact'), { start: 96, end: 120 }, { offset: 71, count: 74 }],
  ['none for an empty list', list(0, 0, 0, 'exact'), { start: 0, end: 0 }, undefined],
])('finds the rows to request: %s', (_name, data, drawn, request) => {
  expect(findMissingRange(data, drawn)).toEqual(request);
});
