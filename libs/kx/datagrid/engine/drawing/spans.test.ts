import { expect, it } from 'vitest';
import { shiftSpan } from './spans.ts';

// A merged cell in rows 4 to 6.
it.each([
  { at: 4, by: 2, left: [6, 3] },
  { at: 5, by: 2, left: [4, 5] },
  { at: 7, by: 2, left: [4, 3] },
  { at: 1, by: -2, left: [2, 3] },
  { at: 3, by: -2, left: [3, 2] },
  { at: 5, by: -1, left: [4, 2] },
  { at: 6, by: -4, left: [4, 2] },
  { at: 7, by: -1, left: [4, 3] },
  { at: 3, by: -9, left: undefined },
])('adjusts a merged cell to inserted and removed rows: $by at $at', ({ at, by, left }) => {
  const span = shiftSpan(4, 3, at, by);
  expect(span && [span.index, span.extent]).toEqual(left);
});
