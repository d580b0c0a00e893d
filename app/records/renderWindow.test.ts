/*
 * Steps a render window from several top indexes up to 180 and collects the indexes at which a
 * page is due.
 */
import { expect, it } from 'vitest';
import { RenderWindow } from './renderWindow.ts';

function dueAt(window: RenderWindow, lastIndex: number): readonly number[] {
  const indexes: number[] = [];
  while (window.currentTopItemIndex < lastIndex) if (window.step()) indexes.push(window.currentTopItemIndex);
  return indexes;
}

// From 140, the multiplier starts at 4, so 144 is the first index above 4 * 35.
it.each([
  [0, [36, 72, 108, 144, 176]],
  [32, [36, 72, 108, 144, 176]],
  [36, [72, 108, 144, 176]],
  [140, [144, 176]],
])('from the top index %i, each further page is due once', (topIndex, indexes) => {
  expect(dueAt(new RenderWindow(topIndex), 180)).toEqual(indexes);
});
