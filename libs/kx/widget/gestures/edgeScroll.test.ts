import { expect, it } from 'vitest';
import { getEdgeStep } from './edgeScroll.ts';

it.each([
  [100, -14],
  [124, -7],
  [200, 0],
  [376, 7],
  [420, 14],
])('a finger at %i between edges at 100 and 400 scrolls by %i', (y, step) => {
  expect(getEdgeStep(y, 100, 400) + 0).toBe(step);
});
