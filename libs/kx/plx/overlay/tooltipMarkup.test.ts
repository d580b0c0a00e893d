/*
 * Checks the pure helpers behind tooltips: the conversion of text to markup, and the arithmetic
 * that places a box.
 */
import { expect, it } from 'vitest';
import { Rectangle } from '../geom/rectangle.ts';
import { offsetOfTip, placeInside } from './placeTip.ts';
import { tooltipMarkup } from './tooltipMarkup.ts';

// `<body` stays escaped although it starts with `b`, since a tag name must be followed by a space,
// a slash or the closing bracket.
it.each([
  ['a < b', 'a &lt; b'],
  ['<b style="x">Sum</b>: 5', '<b>Sum</b>: 5'],
  ['one\ntwo\\nthree<br/>four', 'one<br>two<br>three<br>four'],
  ['<script>x</script>', '&lt;script&gt;x&lt;/script&gt;'],
  ['<body onload=x>', '&lt;body onload=x&gt;'],
  ['R&D <i>now</i>', 'R&amp;D <i>now</i>'],
])('converts %j to safe markup', (text, markup) => {
  expect(tooltipMarkup(text)).toBe(markup);
});

it.each([
  ['tooltip', false, [0, 22]],
  ['tooltip', true, [-40, 22]],
  ['datatip', false, [8, -28]],
  ['datatip', true, [-48, -28]],
  ['touch', true, [-20, -50]],
] as const)('places a %s beside the pointer, right to left: %s', (kind, isRtl, expected) => {
  // For a datatip from right to left, x is -8 - 40 and y is -8 - 20.
  const { x, y } = offsetOfTip(kind, { w: 40, h: 20 }, isRtl);
  expect([x, y]).toEqual(expected);
});

it('keeps a tooltip inside the available room, with the top of a tall one visible', () => {
  // x is limited to 15 + 970 - 100 = 885. The bottom limit for y is 15 + 700 - 800 = -85, so the
  // top limit of 15 wins.
  const { x, y } = placeInside(new Rectangle(15, 15, 970, 700), new Rectangle(980, 300, 100, 800));
  expect([x, y]).toEqual([885, 15]);
});
