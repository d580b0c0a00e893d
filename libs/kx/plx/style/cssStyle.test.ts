/*
 * Checks `CSSStyle` from the outside: the cases feed it CSS text or objects of properties, then
 * compare the text from `toString` or the results of the getters. The tables cover single
 * declarations, paddings and times, and the other tests cover merging, removal and gradients.
 * Expected texts list the properties in the order in which the style stores them, so a change of
 * that order fails here too.
 */
import { describe, expect, it } from 'vitest';
import { CSSLinearGradient } from './cssGradient.ts';
import { CSSStyle } from './cssStyle.ts';

describe('CSSStyle', () => {
  // An empty expected text means that nothing was stored, as for "rgb(1, 2", whose bracket never
  // closes. Where a color is set twice, the second declaration shows its effect on the first:
  // "inherit" leaves the blue in place, while "border" removes the red of the top side.
  it.each([
    ['color: Red; font-size: large', 'color:#ff0000; font-size:18px; '],
    ['color: blue; color: inherit', 'color:#0000ff; '],
    ['color: var(--accent, rgb(1, 2, 3))', 'color:var(--accent, rgb(1, 2, 3)); '],
    ['font-size: huge', 'font-size:12px; '],
    ['border-top-color: red; border: 1px solid #ccc', 'border-width:1px; border-color:#ccc; '],
    ['border: none', 'border-width:0; '],
    ['border-top: thin solid rgb(1, 2, 3)', 'border-top-width:2; border-top-color:rgb(1,2,3); '],
    ['border-color: red', 'border-color:#ff0000; '],
    ['border-color: foo', 'border-color:#000000; '],
    ['border-color: rgb(1, 2', ''],
    ['margin: auto', 'margin:8; '],
    ['border-radius: 4px 8px / 2px', 'border-radius:4px 2px; '],
    ['background-repeat: repeat no-repeat', 'background-repeat:repeat-x; '],
    ['background-image: url(data:image/png;base64,AA=)', 'background-image:url(data:image/png;base64,AA=); '],
    [
      'background-image: data:image/png;base64,AA=; width: 3px',
      'background-image:data:image/png;base64,AA=; width:3px; ',
    ],
    [': red; color; color:; ;', ''],
  ])('reads "%s"', (text, expected) => {
    expect(new CSSStyle(text).toString()).toBe(expected);
  });

  it.each([
    ['1px 2px', [1, 2, 1, 2]],
    ['1px  2px 3px', [1, 2, 3, 2]],
    ['1px 2px 3px 4px', [1, 2, 3, 4]],
    ['1px 2px 3px 4px 5px', [9, 9, 9, 9]],
    ['5px', [5, 5, 5, 5]],
  ])('applies the padding "%s" to the sides, unless it has more than four values', (padding, expected) => {
    // Starts with 9 both for all sides and for the left one. "5px" has to remove the separate left
    // value, or the left side would still read 9. Five values have to leave both entries alone.
    const style = new CSSStyle({ padding: 9, 'padding-left': 9 }).setStyle('padding', padding);
    const sides = ['top', 'right', 'bottom', 'left'];
    expect(sides.map((side) => style.getPadding(`padding-${side}`))).toEqual(expected);
  });

  it('accepts the property names of inline styles, and merges styles', () => {
    const style = new CSSStyle({ fontSize: '14px', backgroundColor: 'white', color: undefined });
    const other = new CSSStyle('font-size: 1.2em; color: red');
    // The clone takes the changes, so `style` is still in its first state when the next line
    // merges the same two styles the other way round.
    expect(style.clone().merge(other).toString()).toBe('font-size:1.2em; background-color:#ffffff; color:#ff0000; ');
    expect(style.mergeUnder(other).toString()).toBe('font-size:14px; background-color:#ffffff; color:#ff0000; ');
    expect(style.setStyle('color').getStyle('color')).toBeUndefined();
  });

  it('lets a shorthand override single sides of the style below it', () => {
    const defaults = new CSSStyle('padding: 1px 5px; border-radius: 3px; margin-top: 2px');
    const own = new CSSStyle('padding: 7px; margin-left: 4px');
    // Both ways of combining have to agree: the own "padding: 7px" hides the 5px that the defaults
    // hold for the left side, while the own left margin leaves the top margin of 2 alone.
    for (const merged of [defaults.clone().merge(own), own.clone().mergeUnder(defaults)]) {
      expect(merged.getPadding('padding-left')).toBe(7);
      expect([merged.getMargin('margin-top'), merged.getMargin('margin-left')]).toEqual([2, 4]);
      expect(merged.getBorderRadius()).toBe(3);
    }
  });

  it('stores a gradient as color stops', () => {
    const style = new CSSStyle('background-image: linear-gradient(to right, rgba(255,0,0,0.5), blue)');
    expect(style.getStyle('background-image')).toBeInstanceOf(CSSLinearGradient);
    expect(style.toString()).toBe('background-image:linear-gradient(90deg, rgba(255,0,0,0.5) 0%, #0000ff 100%); ');
  });

  // "1.5ms" gives 1 because only a digit directly before the "s" selects seconds. Other texts are
  // read as whole numbers, which drops the fraction.
  it.each([
    ['0.5s', 500],
    ['250ms', 250],
    ['1.5ms', 1],
    ['250', 250],
    [300, 300],
    [undefined, undefined],
  ])('reads the time %s', (time, milliseconds) => {
    expect(CSSStyle.getTimeMilliseconds(time)).toBe(milliseconds);
  });
});
