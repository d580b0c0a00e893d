/*
 * Checks how CSS gradient texts become an angle, colors, opacities and positions, and which texts
 * the parser leaves alone by returning undefined.
 */
import { expect, it } from 'vitest';
import { GradientParser } from './gradientParser.ts';

// "to right" ends at the right, so it gives the same angle as a start at the left: (180 + 180) %
// 360 = 0. In the last row, the third stop has no position and lands midway between 0.2 and 0.6.
it.each([
  ['linear-gradient(to right, #ff0000, #0000ff)', 0, ['#ff0000', '#0000ff'], [1, 1], [0, 1]],
  ['linear-gradient(top, red 10%, blue 90%)', 270, ['#ff0000', '#0000ff'], [1, 1], [0.1, 0.9]],
  ['linear-gradient(0.25turn, red, green, blue)', 90, ['#ff0000', '#008000', '#0000ff'], [1, 1, 1], [0, 0.5, 1]],
  ['linear-gradient(100grad, red)', 90, ['#ff0000'], [1], [0]],
  ['linear-gradient(to BOTTOM left, var(--a, red), blue)', 225, ['var(--a, red)', '#0000ff'], [1, 1], [0, 1]],
  ['linear-gradient(left, rgba(0,0,0,0.5), nothing)', 0, ['rgb(0,0,0)', '#000000'], [0.5, 1], [0, 1]],
  [
    'linear-gradient(left, red, red 20%, red, red 60%, red)',
    0,
    Array(5).fill('#ff0000'),
    Array(5).fill(1),
    [0, 0.2, 0.4, 0.6, 1],
  ],
])('reads %s', (text, angle, colors, alphas, ratios) => {
  const gradient = GradientParser.parseCSSGradient(text);
  // Unit conversion uses fractions such as 0.9 degrees per grad, so the angle is only compared
  // approximately.
  expect(gradient?.getAngle()).toBeCloseTo(angle);
  expect(gradient?.getColors()).toEqual(colors);
  expect(gradient?.getAlphas()).toEqual(alphas);
  expect(gradient?.getRatios()).toEqual(ratios);
});

it.each([undefined, 'linear-gradient(red, blue)', 'linear-gradient(left, red, blue', '-x-linear-gradient(left, red)'])(
  'leaves %s to the browser',
  (text) => {
    expect(GradientParser.parseCSSGradient(text)).toBeUndefined();
  },
);
