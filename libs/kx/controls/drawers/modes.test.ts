/*
 * Checks both sides of the 1024 pixel limit, and that an explicit display follows the window only
 * from 'overlay' to 'full-overlay'.
 */
import { expect, test } from 'vitest';
import { getViewportMode, resolveMode } from './modes.ts';

test.each([
  ['auto', 1024, 'reflow'],
  ['auto', 1023, 'overlay'],
  ['auto', 599, 'full-overlay'],
  ['reflow', 360, 'reflow'],
  ['overlay', 1200, 'overlay'],
  ['overlay', 360, 'full-overlay'],
] as const)('resolveMode: %s in a window of %i pixels becomes %s', (display, width, expected) => {
  expect(resolveMode(display, getViewportMode(width))).toBe(expected);
});
