/*
 * Checks the font sizes and both layouts of the tag cloud by pure calculation, without rendering
 * anything. The layouts get the same 30 sizes, and have to return places that stay inside the
 * space and don't overlap.
 */
import { expect, it } from 'vitest';
import { cloudLayout, getFontSizeFunc, rectangleLayout } from './tagCloudLayout.ts';

const space = { w: 300, h: 150 };
/**
 * Varied but repeatable sizes: 30 x 14, 67 x 19, 104 x 24, and so on. Together they cover more
 * area than the space, so both layouts have to shrink them.
 */
const sizes = Array.from({ length: 30 }, (_, index) => ({ w: 30 + ((index * 37) % 90), h: 14 + ((index * 5) % 22) }));

it('makes the largest word three times as large as the smallest', () => {
  const sizeOf = getFontSizeFunc(10, 30, 3);
  expect([10, 20, 30].map(sizeOf)).toEqual([12, 24, 36]);
  // With equal values there is no range to divide by, so the middle size applies: 12 * (1 + 3) / 2
  // = 24.
  expect(getFontSizeFunc(5, 5, 3)(5)).toBe(24);
});

it.each([
  ['rows', rectangleLayout(space, sizes, false)],
  ['rows from right to left', rectangleLayout(space, sizes, true)],
  ['a cloud', cloudLayout(space, sizes)],
])('keeps all words of %s inside the space, without overlaps', (_, { scale, places }) => {
  const boxes = places.map(({ x, y }, index) => {
    const { w = 0, h = 0 } = sizes[index] ?? {};
    return {
      left: x - (w * scale) / 2,
      right: x + (w * scale) / 2,
      top: y - (h * scale) / 2,
      bottom: y + (h * scale) / 2,
    };
  });
  expect(boxes).toHaveLength(sizes.length);
  boxes.forEach((one, index) => {
    // The tolerance of 0.01 absorbs rounding errors of the calculation.
    expect(Math.min(one.left, one.top)).toBeGreaterThan(-0.01);
    expect(one.right).toBeLessThan(space.w + 0.01);
    expect(one.bottom).toBeLessThan(space.h + 0.01);
    // Boxes overlap only if they do so in both directions, hence the two filters. Looking only at
    // later boxes checks each pair once.
    const touching = boxes
      .slice(index + 1)
      .filter((other) => one.left < other.right - 0.01 && other.left < one.right - 0.01)
      .filter((other) => one.top < other.bottom - 0.01 && other.top < one.bottom - 0.01);
    expect(touching).toEqual([]);
  });
});
