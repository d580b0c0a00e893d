/*
 * Checks the scroll arithmetic of steps.ts with plain numbers, so no DOM is needed. `row` builds
 * adjoining spans and `view` a belt of 300 px, and the tables pair a scroll position with the
 * expected target.
 */
import { describe, expect, it } from 'vitest';
import { scrollToShow, stepBack, stepForward } from './steps.ts';

const row = (...lengths: readonly number[]) => {
  let end = 0;
  return lengths.map((length) => {
    const start = end;
    end += length;
    return { start, end };
  });
};

/** Ten items of 100 px. A belt of 300 px shows three of them, or two between its arrows. */
const items = row(...Array.from({ length: 10 }, () => 100));
const view = (scroll: number, arrow = 40) => ({ scroll, length: 300, arrow });

describe('a step', () => {
  // From 160 with arrows of 40, the visible part ends at 160 + 300 - 40 = 420. The item from 400
  // to 500 is cut off, so it moves behind the arrow: 400 - 40 = 360.
  it.each([
    [0, 0, 300],
    [300, 0, 600],
    [600, 0, 700],
    [0, 40, 160],
    [160, 40, 360],
    [640, 40, 700],
  ])('forward from %i px with arrows of %i px leads to %i px', (scroll, arrow, expected) => {
    expect(stepForward(items, view(scroll, arrow))).toBe(expected);
  });

  it.each([
    [700, 0, 400],
    [400, 0, 100],
    [100, 0, 0],
    [700, 40, 560],
    [160, 40, 0],
  ])('back from %i px with arrows of %i px leads to %i px', (scroll, arrow, expected) => {
    expect(stepBack(items, view(scroll, arrow))).toBe(expected);
  });

  it('scrolls through an item that is longer than the view', () => {
    // The middle item can't fit, so steps within it advance by 300 - 2 * 40 = 220.
    const long = row(100, 900, 100);
    const forward = [0];
    const back = [800];
    // The limit of 20 ends the loop if a step makes no progress.
    while (forward.length < 20 && (forward.at(-1) ?? 0) < 800)
      forward.push(stepForward(long, view(forward.at(-1) ?? 0)));
    while (back.length < 20 && (back.at(-1) ?? 0) > 0) back.push(stepBack(long, view(back.at(-1) ?? 0)));
    expect([forward, back]).toEqual([
      [0, 60, 280, 500, 720, 800],
      [800, 580, 360, 140, 0],
    ]);
  });
});

it.each([
  ['already visible', 1, 0, undefined],
  ['beyond the end', 5, 0, 460],
  ['covered by the arrow', 2, 200, 160],
  ['the first one', 0, 200, 0],
])('finds the scroll position that shows an item that is %s', (_, index, scroll, expected) => {
  const item = items[index];
  expect(item && scrollToShow(item, view(scroll))).toBe(expected);
});
