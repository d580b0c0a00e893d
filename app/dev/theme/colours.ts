/*
 * Shows the colors of the theme as tiles: first the listed pairs with their contrast, then each
 * theme property whose value the browser accepts as a color. The tiles are colored through CSS
 * variables and appended before they are measured, because the contrast is calculated from the
 * computed colors of elements in the document.
 */
import { findThemeProperties } from '../findThemeProperties.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/** Combinations of text and background colors that the theme uses. */
const pairs = [
  ['--ink', '--surface'],
  ['--ink', '--sky'],
  ['--ink-2', '--surface'],
  ['--ink-2', '--sky'],
  ['--accent', '--surface'],
  ['--accent', '--sky'],
  ['--on-accent', '--accent'],
  ['--accent-press', '--accent-soft'],
  ['--accent-press', '--mark'],
  ['--on-ink', '--ink'],
  ['--on-ink-2', '--ink'],
  ['--accent-on-ink', '--ink'],
  ['--on-dusk', '--dusk'],
  ['--on-dusk-2', '--dusk'],
  ['--wait', '--wait-soft'],
  ['--fail', '--fail-soft'],
  ['--fail', '--surface'],
  ['--done', '--done-soft'],
] as const;

/** Returns the relative luminance of a computed "rgb(...)" color, as defined by WCAG. */
function luminance(colour: string): number {
  // Only the first three numbers are used, so an alpha value has no effect. A string without
  // numbers counts as black.
  const [red = 0, green = 0, blue = 0] = (colour.match(/[\d.]+/g) ?? []).map((part) => {
    const share = Number(part) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/**
 * Sorting makes the order of the arguments irrelevant. The result ranges from 1 for equal colors
 * to 1.05 / 0.05 = 21 for black and white.
 */
function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

function tile(background: string, text: string, ...content: readonly (Node | string)[]): HTMLElement {
  const element = make('div', { className: 'workbench-tile' }, ...content);
  element.style.background = `var(${background})`;
  element.style.color = text;
  return element;
}

export const piece: Piece = {
  title: 'Colors',
  render(host) {
    const samples = pairs.map(([text, background]) =>
      tile(background, `var(${text})`, `${text.slice(2)} on ${background.slice(2)}`),
    );
    const colours = findThemeProperties((_, value) => CSS.supports('color', value)).map((name) => {
      const value = getComputedStyle(document.documentElement).getPropertyValue(name);
      return tile(name, '', make('strong', {}, name.slice(2)), value);
    });
    host.append(
      make('h3', {}, 'Contrast of texts with their backgrounds'),
      make('div', { className: 'workbench-grid' }, ...samples),
      make('h3', {}, 'All colors'),
      make('div', { className: 'workbench-grid' }, ...colours),
    );
    for (const sample of samples) {
      const { color, backgroundColor } = getComputedStyle(sample);
      const ratio = contrast(color, backgroundColor);
      // WCAG asks for at least 4.5 for text of normal size. The check uses the exact ratio, so
      // 4.46 is shown as "4.5, too low".
      sample.prepend(make('strong', {}, `${ratio.toFixed(1)}${ratio < 4.5 ? ', too low' : ''}`));
    }
    for (const colour of colours) {
      const { backgroundColor } = getComputedStyle(colour);
      // The text color depends on the measured background: black has a contrast of 21 with white
      // and gets `--on-ink`, while white has 1 and gets `--ink`.
      colour.style.color = contrast('rgb(255 255 255)', backgroundColor) > 4.5 ? 'var(--on-ink)' : 'var(--ink)';
    }
  },
};
