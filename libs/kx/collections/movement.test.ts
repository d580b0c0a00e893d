/*
 * Checks the arrow-key moves in lists and card layouts, and the column count that those moves
 * depend on, as plain calculations without a page.
 */
import { expect, it } from 'vitest';
import { countColumns, moveByKey } from './movement.ts';

const list = { count: 3 };
// 0 1 2
// 3 4 5
// 6
const cards = { count: 7, columns: 3 };
const cardsFromRight = { ...cards, direction: 'rtl' } as const;

it.each([
  ['ArrowDown', 0, list, 1, 0],
  ['ArrowDown', 2, list, 'after', 0],
  ['ArrowUp', 0, list, 'before', 0],
  ['ArrowLeft', 1, list, undefined, undefined],
  ['ArrowRight', 2, cards, 3, 0],
  ['ArrowLeft', 0, cards, 'before', 0],
  ['ArrowRight', 2, cardsFromRight, 1, 0],
  ['ArrowLeft', 2, cardsFromRight, 3, 0],
  ['ArrowDown', 1, cards, 4, 2],
  ['ArrowDown', 4, cards, 6, 1],
  ['ArrowDown', 6, cards, 'after', 0],
  ['ArrowUp', 6, cards, 3, 2],
  ['ArrowUp', 1, cards, 'before', 1],
  ['Enter', 1, cards, undefined, undefined],
] as const)('%s moves from item %s of %o to %s, and skips %s items', (key, from, layout, to, skipped) => {
  const move = moveByKey(key, from, layout);
  // An undefined move becomes two undefined values here, so ignored keys fit the same table.
  expect([move?.to, move?.skipped]).toEqual([to, skipped]);
});

it('counts the columns by the top edges of the cards', () => {
  // In the last case, the first different top edge is 25 at index 2, hence two columns.
  expect([[], [5], [5, 5], [5, 5, 25, 25, 45]].map(countColumns)).toEqual([0, 1, 2, 2]);
});
