/*
 * Checks how the two row helpers cut a list of 40 rows at the top row.
 */
import { expect, it } from 'vitest';
import { getRowsToRender, getVirtualRowsToRender } from './listScrollHelper.ts';

const rows = Array.from({ length: 40 }, (_, index) => index);

// A count of 0 falls back to the page size, so 4 + 15 = 19. The end 36 + 15 = 51 is cut to 40.
it.each([
  [undefined, undefined, 15],
  [4, undefined, 19],
  [36, undefined, 40],
  [4, 0, 19],
  [4, 8, 12],
])('with the top row %s and the count %s, renders %s rows', (topIndex, count, expected) => {
  expect(getRowsToRender(rows, topIndex, count)).toEqual(rows.slice(0, expected));
});

it('getVirtualRowsToRender leaves out the rows above the top row', () => {
  expect(getVirtualRowsToRender(rows)).toEqual(rows.slice(0, 15));
  expect(getVirtualRowsToRender(rows, 30)).toEqual(rows.slice(30));
});
