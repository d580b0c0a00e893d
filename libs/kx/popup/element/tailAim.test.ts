import { expect, test } from 'vitest';
import { aimTail } from './tailAim.ts';

/** The popup extends from 100 to 300. The tail's center stays 18 pixels away from the popup's corners. */
test.each([
  ['in the middle of the popup', 180, 40, 200, 0],
  ['at the start of the popup', 100, 40, 120, 0],
  ['that extends beyond the end of the popup', 290, 40, 282, 17],
  ['that ends where the popup starts', 20, 80, 118, -27],
  ['that is much wider than the popup', 0, 900, 282, 0],
])('aims the tail at a target %s', (_case, start, size, at, move) => {
  expect(aimTail({ start, size }, { start: 100, size: 200 })).toEqual({ tailCenter: at - 100, popupShift: move });
});
