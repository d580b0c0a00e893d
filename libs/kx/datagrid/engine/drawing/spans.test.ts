import { expect, it } from 'vitest';
import { shiftSpan } from './spans.ts';

// A merged cell in rows 4 to 6. `expected` contains its first row and number of rows after the change.
it.each([
  { at: 4, by: 2, expected: [6, 3] },
  { at: 5, by: 2, expected: [4, 5] },
  { at: 7, by: 2, expected: [4, 3] },
  { at: 1, by: -2, expected: [2, 3] },
  { at: 3, by: -2, expected: [3, 2] },
  { at: 5, by: -1, expected: [4, 2] },
  { at: 6, by: -4, expected: [4, 2] },
  { at: 7, by: -1, expected: [4, 3] },
  { at: 3, by: -9, expected: undefined },
])('adjusts a merged cell when the number of rows changes by $by at row $at', ({ at, by, expected }) => {
  const span = shiftSpan(4, 3, at, by);
  expect(span && [span.index, span.extent]).toEqual(expected);
});
