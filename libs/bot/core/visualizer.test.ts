import { expect, it } from 'vitest';
import { barHeights } from './visualizer.ts';

it('shows silence as a flat line, and the lowest frequencies in the middle', () => {
  expect(barHeights(new Uint8Array(128), 40)).toEqual(Array(31).fill(1));
  const low = Uint8Array.from({ length: 128 }, (_, index) => (index < 8 ? 10 : 0));
  // The level is 10² = 100. Half of 100 * 40 / 255 is 7.8, rounded up to 8, plus 1.
  expect(barHeights(low, 40)).toEqual([...Array(15).fill(1), 9, ...Array(15).fill(1)]);
});
