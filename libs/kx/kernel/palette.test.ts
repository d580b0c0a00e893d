/*
 * Checks the colors computed along a palette and the errors for unusable arguments.
 */
import { expect, test } from 'vitest';
import { getColorValuesFromPalette } from '../ids/kxpalette.ts';

test('spreads colors evenly along a palette', () => {
  // The middle color is halfway between both ends: 221 and 28 give 124.5, rounded to 125.
  expect(getColorValuesFromPalette('done', 3)).toEqual(['rgb(221,241,230)', 'rgb(125,172,150)', 'rgb(28,102,70)']);
  // Zero counts as no number, so the palette's own five colors are returned.
  expect(getColorValuesFromPalette('ink', 0)).toHaveLength(5);
  // Position 0.5 falls exactly on the second of three colors.
  expect(getColorValuesFromPalette('failToDone', 2, { range: [0.5, 1] })).toEqual([
    'rgb(255,238,203)',
    'rgb(28,102,70)',
  ]);
});

test.each<[number, [number, number], string]>([
  [1, [0, 1], 'Bins size too small'],
  [2, [-1, 1], 'Range is outside of [0,1]'],
  [2, [0.6, 0.4], 'Start range is greater'],
])('rejects %d colors in the range %j: %s', (bins, range, message) => {
  expect(() => getColorValuesFromPalette('ink', bins, { range })).toThrow(message);
});
