/*
 * Checks the geometry of resizing and moving on plain objects, without a DOM.
 */
import { expect, test } from 'vitest';
import { moveBox, type ResizeDirection, resizeBox } from './resizeBox.ts';

const box = { left: 100, top: 100, width: 200, height: 100 };
const limits = { minWidth: 50, minHeight: 40, maxWidth: 250, maxHeight: Infinity };
const area = { left: 0, top: 0, width: 1000, height: 300 };

// The box spans 100 to 300 across and 100 to 200 down. Pulling "w" by 500 asks for a width of
// -300, so the minimum of 50 applies and left becomes 300 - 50 = 250.
test.each<[ResizeDirection, x: number, y: number, [left: number, top: number, width: number, height: number]]>([
  ['e', 30, 99, [100, 100, 230, 100]],
  ['e', 90, 0, [100, 100, 250, 100]],
  ['w', 30, 0, [130, 100, 170, 100]],
  ['w', 500, 0, [250, 100, 50, 100]],
  ['n', 0, -500, [100, 0, 200, 200]],
  ['se', -10, 500, [100, 100, 190, 200]],
  ['nw', -20, 20, [80, 120, 220, 80]],
])('resizeBox returns the new box when %s is pulled by %i, %i', (direction, x, y, [left, top, width, height]) => {
  expect(resizeBox(box, direction, { x, y }, limits, area)).toEqual({ left, top, width, height });
});

test('moveBox keeps a box in its area, and aligns a box that is too tall with the top', () => {
  expect(moveBox(box, { x: -500, y: 500 }, area)).toMatchObject({ left: 0, top: 200 });
  // The last fitting top would be 300 - 400 = -100, which the area's start raises to 0.
  expect(moveBox({ ...box, height: 400 }, { x: 5, y: 5 }, area)).toMatchObject({ left: 105, top: 0 });
});
