/*
 * Pins down how color texts are read, changed and written, using tables of inputs and exact output
 * texts. The same kinds of input recur throughout: hex notations, names, rgb() texts, and colors
 * such as custom properties whose channels can't be read. The last kind has to come back
 * unchanged, as a color-mix() for the browser, or as undefined where an answer needs the channels.
 */
import { describe, expect, it } from 'vitest';
import { ColorUtils } from './colorUtils.ts';

describe('ColorUtils', () => {
  it.each([
    ['#237bb1', [35, 123, 177, 1], 'rgb(35,123,177)', 'rgba(35,123,177,1)'],
    ['#33ff0000', [255, 0, 0, 0.2], 'rgb(255,0,0)', 'rgba(255,0,0,0.2)'],
    ['#abc', [170, 187, 204, 1], 'rgb(170,187,204)', 'rgba(170,187,204,1)'],
    ['#ff00', [255, 0, 0, 1], 'rgb(255,0,0)', 'rgba(255,0,0,1)'],
    ['Red', [255, 0, 0, 1], 'rgb(255,0,0)', 'rgba(255,0,0,1)'],
    ['transparent', [255, 255, 255, 0], 'rgb(255,255,255)', 'rgba(255,255,255,0)'],
    ['rgb(1,2,3)', [1, 2, 3, 1], 'rgb(1,2,3)', 'rgba(1,2,3,1)'],
    ['rgba(10, 20, 30, 0.5)', [10, 20, 30, 0.5], 'rgb(10, 20, 30)', 'rgba(10, 20, 30, 0.5)'],
    ['rgb(25 26 37 / 40%)', [25, 26, 37, 0.4], 'rgb(25,26,37)', 'rgb(25 26 37 / 40%)'],
    ['lightgrey', [211, 211, 211, 1], 'rgb(211,211,211)', 'rgba(211,211,211,1)'],
    ['currentColor', [Number.NaN, Number.NaN, Number.NaN, 1], 'currentColor', 'currentColor'],
    ['none', [Number.NaN, Number.NaN, Number.NaN, 0], 'none', 'none'],
    ['var(--accent)', [Number.NaN, Number.NaN, Number.NaN, 1], 'var(--accent)', 'var(--accent)'],
  ])('reads %s', (color, channels, rgb, rgba) => {
    // The functions are taken off ColorUtils and called on their own, so they must not depend on
    // "this". In the table, "#33ff0000" has its opacity in front: 0x33 / 255 = 51 / 255 = 0.2.
    // "#ff00" holds just two pairs, so blue becomes 0.
    const { getRed, getGreen, getBlue, getAlpha } = ColorUtils;
    expect([getRed, getGreen, getBlue, getAlpha].map((read) => read(color))).toEqual(channels);
    expect(ColorUtils.getRGB(color)).toBe(rgb);
    expect(ColorUtils.getRGBA(color)).toBe(rgba);
  });

  it.each([
    ['#237bb1', 'rgba(35,123,177,0.2)'],
    ['rgb(1,2,3)', 'rgba(1,2,3,0.2)'],
    ['rgba(1,2,3,0.9)', 'rgba(1,2,3,0.2)'],
    ['none', 'none'],
    ['var(--accent)', 'color-mix(in srgb, transparent, var(--accent) 20%)'],
  ])('changes the opacity of %s', (color, changed) => {
    // The new opacity replaces the old one and isn't multiplied with it: 0.9 becomes 0.2, not
    // 0.18.
    expect(ColorUtils.setAlpha(color, 0.2)).toBe(changed);
  });

  it('shifts hue, saturation and lightness within their ranges, and keeps colors that it cannot read', () => {
    expect(ColorUtils.adjustHSL('#237bb1', 0, 0, 0)).toBe('#237bb1');
    expect(ColorUtils.adjustHSL('#800000', 120, 0, 0)).toBe('#008000');
    // Hue stops at the end of its range and doesn't wrap around: blue at 240 plus 200 is limited
    // to 360, which is red. Wrapping would give 80, a yellowish green.
    expect(ColorUtils.adjustHSL('#0000ff', 200, 0, 0)).toBe('#ff0000');
    expect(ColorUtils.adjustHSL('rgba(255,0,0,0.5)', 0, 0, 2)).toBe('rgba(255,255,255,0.5)');
    expect(ColorUtils.adjustHSL('var(--accent)', 0, 0, 0.15)).toBe('var(--accent)');
  });

  it('mixes colors', () => {
    expect(ColorUtils.interpolateColor('#000000', '#ffffff', 0.5)).toBe('rgba(128,128,128,1)');
    // "none" has no channels to mix, so the result takes those of white, and only the opacity is
    // halfway between 0 and 1.
    expect(ColorUtils.interpolateColor('none', 'white', 0.5)).toBe('rgba(255,255,255,0.5)');
    expect(ColorUtils.interpolateColor('red', 'var(--accent)', 0.25)).toBe(
      'color-mix(in srgb, red, var(--accent) 25%)',
    );
    // Each channel moves halfway to 255 and is rounded: 32 becomes 143.5, then 144, which is 90 in
    // hex.
    expect(ColorUtils.getBrighter('#204060', 0.5)).toBe('#90a0b0');
    expect(ColorUtils.getDarker('rgba(32,64,96,0.5)', 0.5)).toBe('rgba(16,32,48,0.5)');
    expect(ColorUtils.getDarker('var(--accent)', 0.5)).toBe('color-mix(in srgb, var(--accent), #000000 50%)');
  });

  it.each([
    ['#237bb1', '#ffffff'],
    ['#ffd966', '#000000'],
    ['rgba(0,0,0,0.1)', '#000000'],
    ['transparent', undefined],
    ['var(--accent)', undefined],
    [undefined, undefined],
  ])('finds a readable text color on %s', (background, color) => {
    // Opacity counts as well: black at 0.1 gets black text, although its channels alone are as
    // dark as possible.
    expect(ColorUtils.getContrastingTextColor(background)).toBe(color);
  });

  it('converts colors to the notation of browsers', () => {
    // The opacity within the color and the separate alpha stay apart. They aren't multiplied into
    // 0.1.
    expect(ColorUtils.fixColorForPlatform('#33ff0000', 0.5)).toEqual({ color: 'rgba(255,0,0,0.2)', alpha: 0.5 });
    expect(ColorUtils.fixColorForPlatform('var(--accent)')).toEqual({ color: 'var(--accent)' });
    expect(ColorUtils.fixColorForPlatform('#12')).toEqual({ color: 'rgba(18,0,0,1)' });
  });
});
