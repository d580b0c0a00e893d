import { describe, expect, it } from 'vitest';
import { getNextNavigable } from './pictoChartKeyboardHandler.ts';
import { countPictograms, getDirections, layoutPictograms } from './pictoLayout.ts';

const [LEFT, RIGHT, DOWN] = [37, 39, 40];

describe('pictograms', () => {
  // Size 32 and gap ratio 0.25 make cells of 40 pixels. Two lines need 40 + 32 = 72, just the
  // height, while three in a row would need 112 of 110.
  const sizes = { width: 110, height: 72, size: 32, gapRatio: 0.25 };
  it.each([
    [
      'rows',
      getDirections('horizontal', 'topStart'),
      [
        [16, 16],
        [56, 16],
        [16, 56],
      ],
    ],
    [
      'rows from the lower right',
      getDirections('horizontal', 'bottomEnd'),
      [
        [94, 56],
        [54, 56],
        [94, 16],
      ],
    ],
    [
      'columns in right-to-left languages',
      getDirections('vertical', 'topStart', true),
      [
        [94, 16],
        [94, 56],
        [54, 16],
      ],
    ],
  ])('fill %s', (_, directions, expected) => {
    const { centers } = layoutPictograms(3, sizes, directions);
    expect(centers.map(({ x, y }) => [x, y])).toEqual(expected);
  });

  it('shrink until all of them fit', () => {
    const { size, centers } = layoutPictograms(50, sizes, getDirections('horizontal'));
    expect(size).toBeLessThan(15);
    for (const { x, y } of centers) {
      // A center plus half the size is the outer edge. The tiny tolerance absorbs floating-point
      // rounding.
      expect(x + size / 2).toBeLessThanOrEqual(sizes.width + 1e-9);
      expect(y + size / 2).toBeLessThanOrEqual(sizes.height + 1e-9);
    }
  });

  it("represent several units each if there are too many, and don't appear for an invalid count", () => {
    expect(countPictograms([3, 2.6, -4, Number.NaN])).toEqual([3, 3, 0, 0]);
    // The total of 12001 is over the limit of 1000, so one pictogram stands for 13 units. Rounding
    // up keeps the item with a single unit visible.
    expect(countPictograms([9000, 3000, 1])).toEqual([693, 231, 1]);
  });
});

describe('arrow keys', () => {
  // Turns each character into one item, where "_" is empty space.
  const itemsOf = (shapes: string) =>
    [...shapes].map((shape) => ({ getShape: () => (shape === '_' ? 'none' : shape) }));

  // The last case alone uses an arrow across the line, which takes the path through
  // KeyboardHandler.
  it.each([
    ['move to the next item', 'abc', 0, RIGHT, false, 1],
    ['skip empty space', 'a__b', 0, RIGHT, false, 3],
    ['stay if only empty space follows', 'ab_', 1, RIGHT, false, 1],
    ['stay on the last item', 'ab', 1, RIGHT, false, 1],
    ['move back with the right arrow in right-to-left languages', 'abc', 1, RIGHT, true, 0],
    ['move forward with the left arrow in right-to-left languages', 'abc', 1, LEFT, true, 2],
    ['stay if no item is below', 'a', 0, DOWN, false, 0],
  ])('%s', (_, shapes, from, keyCode, isRightToLeft, expected) => {
    const items = itemsOf(shapes);
    const chart = {
      getItems: () => items,
      getDirections: () => getDirections('horizontal', 'topStart', isRightToLeft),
    };
    const start = items[from];
    expect(start && items.indexOf(getNextNavigable(chart, start, { keyCode }))).toBe(expected);
  });
});
