import { expect, it } from 'vitest';
import { AxisWindow } from '../scrolling/axisWindow.ts';
import { findRowSlot, findShift } from './rowSlot.ts';

/** Five rows. The third one has a height of 80 px, the others have 40 px. */
const rows = new AxisWindow(40);
rows.count = 5;
rows.append([40, 40, 80, 40, 40]);

it.each([
  // The row stays in its place if it is dragged by less than half of its height.
  [1, 10, 1, 2, 40, [0, 0, 0, 0, 0]],
  [1, 30, 2, 3, 120, [0, 0, -40, 0, 0]],
  [1, 500, 4, 5, 200, [0, 0, -40, -40, -40]],
  [2, -50, 1, 1, 40, [0, 80, 0, 0, 0]],
  [2, -500, 0, 0, 0, [80, 80, 0, 0, 0]],
])('drops row %i, dragged by %i pixels, into slot %i', (row, distance, index, before, position, shifts) => {
  const slot = findRowSlot(rows, row, distance, 4);
  expect(slot).toEqual({ index, before, position });
  expect([0, 1, 2, 3, 4].map((other) => findShift(other, row, slot, rows.sizeOf(row)) + 0)).toEqual(shifts);
});
