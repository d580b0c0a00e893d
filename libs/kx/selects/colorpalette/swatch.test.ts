/*
 * Checks how size, layout and label options combine into a look, and which name and text a swatch
 * gets with that look.
 */
import { expect, it } from 'vitest';
import { Color } from '../../locale/color/color.ts';
import { describeSwatch, toLook } from './swatch.ts';

const red = new Color({ h: 0, s: 100, l: 50 });
/**
 * An alpha of 0 makes the color transparent; the other components alone would describe black.
 */
const clear = new Color({ h: 0, s: 0, l: 0, a: 0 });

// Large swatches in a list have no labels even with 'auto', and 'xs' gives a grid even if a list
// is requested.
it.each([
  ['LG', 'Grid', 'auto', 'lg grid labels'],
  ['sm', 'list', 'auto', 'sm list labels'],
  ['sm', 'list', 'OFF', 'sm list'],
  ['lg', 'list', 'auto', 'lg list'],
  ['xs', 'list', 'auto', 'xs grid'],
  ['huge', null, null, 'lg grid labels'],
])('swatches with size %s, layout %s and labels %s are shown as %s', (swatchSize, layout, labelDisplay, expected) => {
  const look = toLook({ swatchSize, layout, labelDisplay });
  expect(`${look.size} ${look.layout}${look.showsLabels ? ' labels' : ''}`).toBe(expected);
});

// Without a label, the name keeps the lower case of the converter, and just the visible text is in
// upper case.
it.each([
  [{ color: red }, 'auto', { name: '#ff0000', text: '#FF0000', isNone: false }],
  [{ color: red, label: 'Red' }, 'auto', { name: 'Red', text: 'Red', isNone: false }],
  [{ color: red, label: 'Red' }, 'off', { name: 'Red', text: undefined, isNone: false }],
  [{ color: red, label: 'None' }, 'auto', { name: 'None', text: 'None', isNone: true }],
  [{ color: clear }, 'auto', { name: 'No colour', text: 'No colour', isNone: true }],
])('finds the name and text of %o with labels %s', (swatch, labelDisplay, expected) => {
  const look = toLook({ swatchSize: 'lg', layout: 'grid', labelDisplay });
  expect(describeSwatch(swatch, look, 'No colour')).toEqual(expected);
});
