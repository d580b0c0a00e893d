import { expect, test } from 'vitest';
import { compareStacking, type Stacked } from './stackingOrder.ts';

const plain = (index: number): Stacked => ({ position: 'static', opacity: 1, zIndex: 0, index });
const raised = (zIndex: number, index = 0): Stacked => ({ position: 'relative', opacity: 1, zIndex, index });
const faint = (index = 0): Stacked => ({ ...plain(index), opacity: 0.5 });

test.each<[string, Stacked[], Stacked[], number]>([
  ['itself', [plain(0), plain(1)], [plain(0), plain(1)], 0],
  ['one before it', [plain(0), plain(2)], [plain(0), plain(1)], 1],
  ['its own content', [plain(0)], [plain(0), plain(0)], -1],
  ['a later one that is not raised', [raised(5, 0)], [plain(3)], 1],
  ['a higher one', [raised(5, 9)], [raised(6, 0)], -1],
  ['one as high but before it', [raised(5, 2)], [raised(5, 1)], 1],
  ['a translucent one', [raised(2)], [faint(7)], 1],
  ['something raised inside one as high', [raised(5, 1), raised(9)], [raised(5, 1)], 1],
  ['one in a higher place', [raised(1), raised(99)], [raised(2), plain(0)], -1],
  ['one with a z-index but no position', [faint()], [{ ...plain(1), zIndex: 9 }], 1],
])('an element beside %s', (_case, first, second, expected) => {
  expect(compareStacking(first, second)).toBe(expected);
  expect(compareStacking(second, first)).toBe(expected === 0 ? 0 : -expected);
});
