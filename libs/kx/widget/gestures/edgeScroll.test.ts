import { expect, it } from 'vitest';
import { getEdgeStep } from './edgeScroll.ts';

it.each([
  [100, -14],
  [124, -7],
  [200, 0],
  [376, 7],
  [420, 14],
  // Scrolls only beyond the edges, because the margin is 0.
  [399, 0, 0],
  [401, 14, 0],
])('a pointer at %i between edges at 100 and 400 scrolls by %i', (at, step, margin?: number) => {
  expect(getEdgeStep(at, 100, 400, margin)).toBe(step);
});
