import { expect, test } from 'vitest';
import { aimTail } from './tailAim.ts';

/** A popup from 100 to 300. */
test.each([
  ['in its middle', 180, 40, 200, 0],
  ['at its beginning', 100, 40, 120, 0],
  ['pushed from under it', 290, 40, 282, 17],
  ['that ends where it begins', 20, 80, 118, -27],
  ['much wider than it', 0, 900, 282, 0],
])('a tail points to a target %s', (_case, start, size, at, move) => {
  expect(aimTail({ start, size }, { start: 100, size: 200 })).toEqual({ at: at - 100, move });
});
