/*
 * Checks, with worked pixel widths, how labels share a bar and how many tabs stay beside the
 * overflow button.
 */
import { expect, it } from 'vitest';
import { countFitting, shareBar, shareWidth } from './fitting.ts';

it.each([
  ['gives unused width of short labels to long ones', [40, 60, 200], 300, [40, 60, 140]],
  ['divides unused width in proportion to the length of labels', [40, 100, 300], 300, [40, 90, 110]],
  ['leaves labels that fit unchanged', [40, 50, 60], 300, [40, 50, 60]],
  ['keeps the minimum width of labels', [100, 100, 100], 90, [25, 25, 25]],
])('%s', (_, labels, width, expected) => {
  expect(shareWidth(labels, { width, besideLabel: 20, minimum: 25 })).toEqual(expected);
});

// At 299 px, the button leaves 259: two tabs take 200, and the third would need 41 more.
it.each([
  [300, 3],
  [299, 2],
  [239, 1],
  [139, 0],
])('with three tabs of 100 px and a button of 40 px, %i px fit %i tabs', (width, count) => {
  expect(countFitting([100, 100, 100], width, 40)).toBe(count);
});

it.each([
  ['all tabs fit', 600, undefined],
  ['labels shrink', 400, [50, 115, 115]],
  ['the last tab overflows', 300, [50, 120, 95]],
])('with labels of 50, 200 and 200 px in tabs that are 40 px wider, %s in %i px', (_, width, expected) => {
  const tabs = [50, 200, 200].map((label) => ({ label, width: label + 40 }));
  // At 300 px, two tabs share the 250 beside the button: 125 - 40 = 85, plus the 35 that the short
  // label leaves, is 120.
  expect(shareBar(tabs, width, 50)?.map(Math.round)).toEqual(expected);
});
