/*
 * Steps a window through a list and checks at which top indexes the next page falls due.
 */
import { expect, it } from 'vitest';
import { RenderWindow } from './renderWindow.ts';

function findPageRequests(window: RenderWindow, lastIndex: number): readonly number[] {
  const indexes: number[] = [];
  while (window.currentTopItemIndex < lastIndex) if (window.step()) indexes.push(window.currentTopItemIndex);
  return indexes;
}

// Starting at 36 gives a multiplier of ceil(36 / 35) = 2, so the next limit is 70, first passed at
// 72.
it.each([
  [0, [36, 72, 108, 144, 176]],
  [32, [36, 72, 108, 144, 176]],
  [36, [72, 108, 144, 176]],
  [140, [144, 176]],
])('starting at the top index %i, requests further pages at the indexes %j', (topIndex, indexes) => {
  expect(findPageRequests(new RenderWindow(topIndex), 180)).toEqual(indexes);
});

it('requests the next page of a picker every 30 rows', () => {
  // Rows before the first step count too, so 15 + 15 already exceeds 29.
  const sizes = { rowHeight: 75, rowsPerStep: 15, rowsPerRequest: 29, rowsBefore: 15 };
  expect(findPageRequests(new RenderWindow(0, sizes), 75)).toEqual([15, 45, 75]);
});
