import { describe, expect, it } from 'vitest';
import type { DragKind } from './dragKind.ts';
import { DragStep } from './dragStep.ts';
import { isStepAllowed } from './stepLimits.ts';

const range = { start: 0, end: 100 };

describe('an arrow takes an item', () => {
  it.each<[string, DragKind, 'next' | 'previous', number, number, boolean]>([
    ['to where it just begins in the range', 'move', 'next', 100, 140, true],
    ['not beyond it', 'move', 'next', 101, 141, false],
    ['not before it', 'move', 'previous', -41, -1, false],
    ['back from where it stands out', 'move', 'previous', 90, 130, true],
    ['no farther than to its own end', 'start', 'next', 41, 40, false],
    ['to no length at all', 'end', 'previous', 40, 40, true],
    ['into the range from before it', 'start', 'next', -10, 40, true],
    ['into the range from after it', 'end', 'previous', 40, 110, true],
    ['not longer than the range', 'end', 'next', 40, 101, false],
  ])('%s', (_, kind, direction, start, end, isAllowed) => {
    expect(isStepAllowed(kind, direction, { start, end }, range)).toBe(isAllowed);
  });

  it('leaves as much as can be seen', () => {
    expect(isStepAllowed('end', 'previous', { start: 40, end: 44 }, range, 5)).toBe(false);
  });
});

it('steps by the intervals of the axis until the user chooses others, of which there are only so many', () => {
  const step = new DragStep({ name: 'shifts', formatter: (date) => date });
  const press = (keyCode: number, times = 1) => {
    for (let time = 0; time < times; time += 1) step.handleKey({ keyCode });
    return step.getScale();
  };
  const [pageUp, pageDown] = [33, 34];
  expect([
    step.getScale(),
    press(pageUp),
    press(pageUp),
    press(pageUp, 20),
    press(pageDown),
    press(pageDown, 20),
  ]).toEqual([undefined, 'seconds', 'minutes', 'years', 'quarters', 'seconds']);
});
