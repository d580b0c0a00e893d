/*
 * Checks the two decisions behind a drag by keys: whether the times after a step are allowed, and
 * which scale sets the length of the step. The first depends only on its arguments, so each table
 * row passes the times after the step, not before it. The second keeps state, so the presses in
 * the last test build on each other.
 */
import { describe, expect, it } from 'vitest';
import type { DragKind } from './dragKind.ts';
import { DragStep } from './dragStep.ts';
import { isStepAllowed } from './stepLimits.ts';

const range = { start: 0, end: 100 };

describe('an arrow key', () => {
  it.each<[string, DragKind, 'next' | 'previous', number, number, boolean]>([
    ['moves an item to the end of the range', 'move', 'next', 100, 140, true],
    ['never moves an item beyond the end', 'move', 'next', 101, 141, false],
    ['never moves an item before the start', 'move', 'previous', -41, -1, false],
    ['moves an item back into the range', 'move', 'previous', 90, 130, true],
    ['never moves the start past the end', 'start', 'next', 41, 40, false],
    ['shortens an item to no duration', 'end', 'previous', 40, 40, true],
    ['moves a start outside the range back toward the range', 'start', 'next', -10, 40, true],
    ['moves an end outside the range back toward the range', 'end', 'previous', 40, 110, true],
    ['never moves the end beyond the range', 'end', 'next', 40, 101, false],
  ])('%s', (_, kind, direction, start, end, isAllowed) => {
    expect(isStepAllowed(kind, direction, { start, end }, range)).toBe(isAllowed);
  });

  it('keeps the minimum duration of an item', () => {
    // An end that moves earlier is checked only against the minimum duration: 44 - 40 = 4 is less
    // than 5.
    expect(isStepAllowed('end', 'previous', { start: 40, end: 44 }, range, 5)).toBe(false);
  });
});

it('steps by the scale of the axis until the user selects another one, from seconds to years', () => {
  const step = new DragStep({ name: 'shifts', formatter: (date) => date });
  const press = (keyCode: number, times = 1) => {
    for (let time = 0; time < times; time += 1) step.handleKey({ keyCode });
    return step.getScale();
  };
  const [pageUp, pageDown] = [33, 34];
  // The custom scale has index -1, hence undefined, and the first Page Up raises that to 0, the
  // seconds. Twenty more presses stop at the last scale instead of running past it.
  expect([
    step.getScale(),
    press(pageUp),
    press(pageUp),
    press(pageUp, 20),
    press(pageDown),
    press(pageDown, 20),
  ]).toEqual([undefined, 'seconds', 'minutes', 'years', 'quarters', 'seconds']);
});
