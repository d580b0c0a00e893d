/*
 * Loads each of the two icon fonts in turn and draws every name in `icons` with it on a canvas. A
 * name passes if it leaves visible pixels and is exactly one icon wide. The number of different
 * pictures must also equal the number of different values in `icons`.
 */
import fontUrl from 'icon-font/icons.woff2';
import turnedFontUrl from 'icon-font/icons-rtl.woff2';
import { expect, onTestFinished, test } from 'vitest';
import { icons } from './names.ts';

const size = 32;

/**
 * Draws an icon's name, which the font replaces with the icon. Returns its pixels, and whether it's as wide as one
 * icon.
 */
function draw(name: string, family: string): { readonly ink: string; readonly isIcon: boolean } {
  const context = new OffscreenCanvas(size, size).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas');
  context.font = `${size}px ${family}`;
  context.textBaseline = 'bottom';
  context.fillText(name, 0, size);
  const { data } = context.getImageData(0, 0, size, size);
  // Keeps the alpha byte of each pixel, so 32 × 32 pixels give 1024 numbers, and a blank canvas
  // gives only zeros.
  return { ink: data.filter((_, index) => index % 4 === 3).join(), isIcon: context.measureText(name).width === size };
}

test.each([fontUrl, turnedFontUrl])('draws a separate icon for every name in %s', async (url) => {
  const font = new FontFace('icons-under-test', `url(${url})`);
  document.fonts.add(await font.load());
  // Both runs use the same family name, so a font left behind could draw the icons of the next
  // run.
  onTestFinished(() => void document.fonts.delete(font));

  const drawn = Object.keys(icons).map((name) => ({ name, ...draw(name, font.family) }));

  expect(drawn.filter(({ isIcon, ink }) => !isIcon || !/[1-9]/.test(ink)).map(({ name }) => name)).toEqual([]);
  expect(new Set(drawn.map(({ ink }) => ink)).size).toBe(new Set(Object.values(icons)).size);
});
