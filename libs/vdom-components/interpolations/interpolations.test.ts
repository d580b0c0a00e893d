/*
 * Checks the way from props to an element: sizes become CSS, interpolations turn props into one
 * fragment, and propsOf splits that into class, style and attributes. The tests share one merged
 * interpolation, which keeps no state between calls.
 */
import { expect, test } from 'vitest';
import { px, sizeToCSS } from '../utils/index.ts';
import {
  ariaInterpolations,
  boxAlignmentInterpolations,
  colorInterpolations,
  dimensionInterpolations,
  flexboxInterpolations,
  flexitemInterpolations,
  mergeInterpolations,
  paddingInterpolations,
  propsOf,
  textInterpolations,
} from './index.ts';

const unit = 'var(--kx-c-PRIVATE-DO-NOT-USE-core-spacing-1x)';
const times = (factor: number) => `calc(${factor} * ${unit})`;

// A factor of 1 needs no calc, and "2.50x" loses its last zero. Zeros in any unit and values that
// aren't sizes, even "12px", become the number 0, not a string.
test.each<readonly [unknown, unknown]>([
  ['1x', unit],
  ['4x', times(4)],
  ['2.50x', times(2.5)],
  ['-1x', times(-1)],
  ['50%', '50%'],
  ['--field-gap', 'var(--field-gap)'],
  ...[0, '0', '0x', '0%', '0.0x', '12px', 'auto', 'x', 12, null].map((size): [unknown, unknown] => [size, 0]),
])('sizeToCSS converts %s to %s', (size, expected) => {
  expect(sizeToCSS(size)).toBe(expected);
});

// Unlike sizeToCSS, px keeps texts such as "1.5em" and "auto". Zero gets no unit and stays a
// number or a string, as it was.
test.each([
  [12, '12px'],
  ['12', '12px'],
  ['1.5em', '1.5em'],
  ['auto', 'auto'],
  ['', ''],
  [0, 0],
  ['0', '0'],
])('px converts %s to %s', (value, expected) => {
  expect(px(value)).toBe(expected);
});

/**
 * This order also decides the order of the classes, whatever the order of the props. That's why
 * the expected direction and wrap come before justify.
 */
const box = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  ...Object.values(flexboxInterpolations),
  ...Object.values(flexitemInterpolations),
  ...Object.values(boxAlignmentInterpolations),
  ...Object.values(colorInterpolations),
  ...Object.values(paddingInterpolations),
  ...Object.values(textInterpolations),
  ...Object.values(ariaInterpolations),
]);

// With three paddings, the left side repeats the right one: 1x, 2x, 3x become 1x, 2x, 3x, 2x.
test.each<[Parameters<typeof box>[0], object]>([
  [{}, {}],
  [
    { direction: 'column', wrap: 'wrap', justify: 'between' },
    { class: 'kx-direction-column kx-wrap-wrap kx-justify-between' },
  ],
  [
    { gap: '2x', width: '100%', maxWidth: 0 },
    { gap: `${times(2)} ${times(2)}`, width: '100%', maxWidth: '0' },
  ],
  [{ gap: ['1x', 0] }, { gap: `${unit} 0` }],
  [{ padding: '1x' }, { padding: `${unit} ${unit} ${unit} ${unit}` }],
  [{ padding: ['1x', '2x'] }, { padding: `${unit} ${times(2)} ${unit} ${times(2)}` }],
  [{ padding: ['1x', '2x', '3x'] }, { padding: `${unit} ${times(2)} ${times(3)} ${times(2)}` }],
  [
    { flex: '1 1 0', color: 'red' },
    { flex: '1 1 0', color: 'red' },
  ],
])('interpolates %j as %j', (props, expected) => {
  expect(box(props)).toEqual(expected);
});

// JSON.parse gets the values past the type check. Plain objects inherit "constructor", so without
// the hasOwn test in classOf, a function would be taken for a class.
test('ignores values without a class, and uses null to clear a style', () => {
  const values: Parameters<typeof box>[0] = JSON.parse(
    '{ "textAlign": "center", "align": "constructor", "color": null }',
  );
  expect(box(values)).toEqual({ color: null });
});

// Objects are merged key by key, so x stays 1 while y becomes 2.
test('joins classes, and uses the later of two values for the same style property', () => {
  const merged = mergeInterpolations([
    () => ({ class: 'a', flex: 1, inner: { x: 1, y: 1 } }),
    () => ({ class: 'b', flex: 2, inner: { y: 2 } }),
  ]);
  expect(merged({})).toEqual({ class: 'a b', flex: 2, inner: { x: 1, y: 2 } });
});

// The label must not end up in the style, where it would have no effect.
test('propsOf separates classes, styles and attributes', () => {
  const fragment = box({ wrap: 'wrap', order: 2, 'aria-label': 'Customers' });
  expect(propsOf('box', fragment)).toEqual({
    class: 'box kx-wrap-wrap',
    style: { order: 2 },
    'aria-label': 'Customers',
  });
});
