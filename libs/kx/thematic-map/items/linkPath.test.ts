/*
 * Checks link curves for several directions and orders, and that a link's key doesn't depend on
 * its direction.
 */
import { expect, it } from 'vitest';
import { Point } from '../../plx/geom/point.ts';
import { createLinkPath, getLinkKey } from './linkPath.ts';

// On a map whose shorter side is 350, the second link between two ends curves 10 further than the first.
it.each([
  ['a first vertical link', [0, 0, 0, 100], 1, ['M', 0, 0, 'L', 0, 100]],
  ['a second vertical link', [0, 0, 0, 100], 2, ['M', 0, 0, 'C', 10, 30, 10, 70, 0, 100]],
  ['a third vertical link', [0, 100, 0, 0], 3, ['M', 0, 100, 'C', 20, 70, 20, 30, 0, 0]],
  ['a second horizontal link', [100, 0, 0, 0], 2, ['M', 100, 0, 'C', 70, -10, 30, -10, 0, 0]],
  ['a first diagonal link', [0, 0, 80, 60], 1, ['M', 0, 0, 'C', 39, -2, 71, 22, 80, 60]],
  ['a first diagonal link in the opposite direction', [80, 60, 0, 0], 1, ['M', 80, 60, 'C', 71, 22, 39, -2, 0, 0]],
  ['a second diagonal link', [0, 0, 80, 60], 2, ['M', 0, 0, 'C', 45, -10, 77, 14, 80, 60]],
] as const)('draws the path of %s', (_name, [x1, y1, x2, y2], order, expected) => {
  // For the first diagonal link, the length is 100 and the shift 25, which is split into (15,
  // -20). The first control point is therefore (24 + 15, 18 - 20) = (39, -2).
  const path = createLinkPath(new Point(x1, y1), new Point(x2, y2), order, 350);
  // Rounding can result in -0, which `toEqual` distinguishes from 0. Adding 0 turns it into 0.
  expect(path.map((part) => (typeof part === 'number' ? Math.round(part) + 0 : part))).toEqual(expected);
});

it('returns the same key for links between the same ends in opposite directions', () => {
  expect(getLinkKey(new Point(1, 2), new Point(3, 4))).toBe(getLinkKey(new Point(3, 4), new Point(1, 2)));
});
