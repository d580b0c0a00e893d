import { expect, it } from 'vitest';
import { getRowsToRender, getVirtualRowsToRender } from './listScrollHelper.ts';

const rows = Array.from({ length: 40 }, (_, index) => index);

it.each([
  [undefined, undefined, 15],
  [4, undefined, 19],
  [36, undefined, 40],
  [4, 0, 19],
  [4, 8, 12],
])('from row %s with %s more, %s rows get a card', (topIndex, count, expected) => {
  expect(getRowsToRender(rows, topIndex, count)).toEqual(rows.slice(0, expected));
});

it('can leave out the rows above too', () => {
  expect(getVirtualRowsToRender(rows)).toEqual(rows.slice(0, 15));
  expect(getVirtualRowsToRender(rows, 30)).toEqual(rows.slice(30));
});
