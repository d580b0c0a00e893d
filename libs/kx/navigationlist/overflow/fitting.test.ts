import { expect, it } from 'vitest';
import { countFitting, shareBar, shareWidth } from './fitting.ts';

it.each([
  ['short labels lend room to long ones', [40, 60, 200], 300, [40, 60, 140]],
  ['long ones share it by their length', [40, 100, 300], 300, [40, 90, 110]],
  ['labels that fit stay as they are', [40, 50, 60], 300, [40, 50, 60]],
  ['none is cut too short', [100, 100, 100], 90, [25, 25, 25]],
])('%s', (_, labels, width, expected) => {
  expect(shareWidth(labels, { width, besideLabel: 20, minimum: 25 })).toEqual(expected);
});

it.each([
  [300, 3],
  [299, 2],
  [239, 1],
  [139, 0],
])('of three tabs of 100 px, in %i px with a button of 40 px, %i fit', (width, count) => {
  expect(countFitting([100, 100, 100], width, 40)).toBe(count);
});

it.each([
  ['all fit', 600, undefined],
  ['labels shrink', 400, [50, 115, 115]],
  ['the last one goes', 300, [50, 120, 95]],
])('of tabs with 50, 200 and 200 px of text: %s in %i px', (_, width, expected) => {
  const tabs = [50, 200, 200].map((label) => ({ label, width: label + 40 }));
  expect(shareBar(tabs, width, 50)?.map(Math.round)).toEqual(expected);
});
