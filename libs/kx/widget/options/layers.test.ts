/*
 * Checks how layers of defaults and written values combine, first with the plain functions and
 * then through an option whose defaults change between reads.
 */
import { expect, it } from 'vitest';
import { ComputedOption } from './computedOption.ts';
import { mergeLayers, readLayers } from './layers.ts';

// Later layers win. Undefined leaves the earlier value, but null replaces it. Text between two
// records discards the first one, and arrays are replaced as a whole.
it.each([
  [[{ a: 1, b: 2 }, { b: 3 }], { a: 1, b: 3 }],
  [[{ a: { x: 1 } }, { a: { y: 2 } }, undefined], { a: { x: 1, y: 2 } }],
  [[{ a: { x: 1 } }, { a: undefined, b: null }], { a: { x: 1 }, b: null }],
  [[{ a: 1 }, null], null],
  [[{ a: 1 }, 'text', { b: 2 }], { b: 2 }],
  [[{ a: [1, 2] }, { a: [3] }], { a: [3] }],
  [[undefined], undefined],
])('merges %o to %o', (layers, expected) => {
  expect(mergeLayers(layers)).toEqual(expected);
});

it('reads the same value at a path as from the merged record', () => {
  const layers = [{ hint: { low: 'few', high: 'many' } }, { hint: 'none' }, { hint: { low: 'too few' } }];
  expect(readLayers(layers, ['hint', 'low'])).toBe('too few');
  // The text 'none' hides the whole first record, so 'many' doesn't show through.
  expect(readLayers(layers, ['hint', 'high'])).toBe(undefined);
  expect(readLayers(layers, ['hint', 'low', 'length'])).toBe(undefined);
});

it('a computed option follows its defaults, except for members that were written', () => {
  let density = 'compact';
  const option = new ComputedOption({ edge: 'inside' }, () => [{ density, space: { x: 1, y: 1 } }], { help: true });
  expect(option.read()).toEqual({ edge: 'inside', density: 'compact', space: { x: 1, y: 1 }, help: true });
  // Only `space.x` stops following the default, so `y` still comes from there.
  option.write({ help: true, space: { x: 5 } }, 'space.x');
  density = 'reflow';
  expect(option.read()).toEqual({ edge: 'inside', density: 'reflow', space: { x: 5, y: 1 }, help: true });
  // A member that was written as undefined doesn't follow the default, either.
  option.write({ help: true }, 'space.x');
  expect(option.read(['space'])).toEqual({ y: 1 });
  // Without a subkey, the written value replaces all defaults.
  option.write({ edge: 'none' });
  expect(option.read()).toEqual({ edge: 'none' });
});
