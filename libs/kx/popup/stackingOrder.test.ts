/*
 * Checks the stacking order on plain data, without a DOM. Each case lists two chains from the root
 * down and the expected order of the first relative to the second. For example, `raised(2)` gives
 * the levels 2, 0 and `faint(7)` gives 1, 7, so the first is above despite its lower index.
 */
import { expect, test } from 'vitest';
import { compareStacking, type Stacked } from './stackingOrder.ts';

const plain = (index: number): Stacked => ({ position: 'static', opacity: 1, zIndex: 0, index });
const raised = (zIndex: number, index = 0): Stacked => ({ position: 'relative', opacity: 1, zIndex, index });
const faint = (index = 0): Stacked => ({ ...plain(index), opacity: 0.5 });

test.each<[string, Stacked[], Stacked[], number]>([
  ['itself', [plain(0), plain(1)], [plain(0), plain(1)], 0],
  ['an earlier sibling', [plain(0), plain(2)], [plain(0), plain(1)], 1],
  ['its own content', [plain(0)], [plain(0), plain(0)], -1],
  ['a later sibling without a z-index', [raised(5, 0)], [plain(3)], 1],
  ['an element with a higher z-index', [raised(5, 9)], [raised(6, 0)], -1],
  ['an earlier sibling with the same z-index', [raised(5, 2)], [raised(5, 1)], 1],
  ['a translucent element', [raised(2)], [faint(7)], 1],
  ['its parent with a z-index', [raised(5, 1), raised(9)], [raised(5, 1)], 1],
  ['content of an element with a higher z-index', [raised(1), raised(99)], [raised(2), plain(0)], -1],
  ['an element with a z-index but no position', [faint()], [{ ...plain(1), zIndex: 9 }], 1],
])('compares an element with %s', (_case, first, second, expected) => {
  expect(compareStacking(first, second)).toBe(expected);
  // Swapping the chains must reverse the result. Zero is handled separately, because `toBe` tells
  // -0 from 0.
  expect(compareStacking(second, first)).toBe(expected === 0 ? 0 : -expected);
});
