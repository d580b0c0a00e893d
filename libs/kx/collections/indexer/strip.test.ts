/*
 * Checks fillStrip by writing its items as text, with the sections behind a separator in
 * parentheses, so that A(BC)DE means B and C were left out.
 */
import { expect, it } from 'vitest';
import { fillStrip } from './strip.ts';

/**
 * Gives a case at most 28 sections.
 */
const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ12';

it.each([
  [26, 27, 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'],
  [26, 10, 'A(BCD)E(FGH)I(JKL)M(NOP)Q(RST)U(VWX)YZ'],
  [28, 10, 'A(BCD)E(FGH)I(JKL)M(NOP)Q(RST)U(VWX)Y(Z1)2'],
  [5, 5, 'A(BC)DE'],
  [3, 0, 'A(B)C'],
  [1, 1, 'A'],
  [0, 10, ''],
])('fits %i sections into a strip with room for %i items', (count, capacity, expected) => {
  const shown = fillStrip([...letters].slice(0, count), capacity).map((item) =>
    item.kind === 'section' ? item.section : `(${item.sections.join('')})`,
  );
  expect(shown.join('')).toBe(expected);
});
