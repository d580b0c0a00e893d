/*
 * Checks the sizes of bubbles, and whether a chain of pixel maps with the sizes 25, 5 and 1 knows
 * which areas are covered.
 */
import { describe, expect, it } from 'vitest';
import { LayoutUtils } from './layoutUtils.ts';
import { PixelMap } from './pixelMap.ts';

const { getBubbleSize } = LayoutUtils;

// Areas can differ by a factor of 16 (40² / 10²). Values from 10 to 100 need only 10, so areas
// stay proportional: 10 gives sqrt(10 / sqrt(1000) * 400) = 11.25. Values from 1 to 100 would need
// 100, so they are spread over the whole range instead.
it.each([
  [10, [10, 100], 11.25],
  [50, [10, 100], 25.15],
  [100, [10, 100], 35.57],
  [1, [1, 100], 10],
  [100, [1, 100], 40],
  [40, [40, 40], 20],
  [0, [1, 100], 0],
  [-3, [1, 100], 0],
])('a bubble for the value %i in the range %j has the size %d (of 10 to 40)', (value, [min = 0, max = 0], expected) => {
  expect(getBubbleSize(value, min, max, 10, 40)).toBeCloseTo(expected, 2);
});

it('a single bubble is visible even if there is only space for the smallest size', () => {
  expect(getBubbleSize(5, 5, 5, 8, 8)).toBe(8);
});

describe('PixelMap', () => {
  const newMap = () => new PixelMap(25, new PixelMap(5, new PixelMap(1)));

  it('adds up partial coverage', () => {
    const map = newMap();
    map.obscure(3, 3, 12, 7, 0.5);
    expect(map.isObscured(3, 3, 12, 7)).toBe(false);
    map.obscure(3, 3, 12, 7, 0.5);
    expect(map.isObscured(3, 3, 12, 7)).toBe(true);
    expect(map.isObscured(3, 3, 13, 7)).toBe(false);
  });

  it('recognizes fully covered cells without the finer map', () => {
    const finest = new PixelMap(1);
    const middle = new PixelMap(5, finest);
    const map = new PixelMap(25, middle);
    for (let x = 25; x < 50; x++) map.obscure(x, 0, x, 24, 1);
    // When both finer maps answer false, a true result has to come from the coarsest map itself.
    finest.isObscured = () => false;
    middle.isObscured = () => false;
    expect(map.isObscured(25, 0, 49, 24)).toBe(true);
    expect(map.isObscured(24, 0, 49, 24)).toBe(false);
  });

  it('grows with the drawing', () => {
    const map = newMap();
    expect(map.isObscured(1600, 1700, 1601, 1701)).toBe(false);
    map.obscure(1600, 1700, 1601, 9000, 1);
    expect(map.isObscured(1600, 1700, 1601, 9000)).toBe(true);
  });
});
