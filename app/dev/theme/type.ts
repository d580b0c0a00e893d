/*
 * Shows each `--type-` property of the theme as the font of a Latin line and an Arabic one, which
 * runs from right to left.
 */
import { findThemeProperties } from '../findThemeProperties.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Type',
  render(host) {
    for (const name of findThemeProperties((name) => name.startsWith('--type-'))) {
      const lines = [
        make('p', {}, 'Freezer retrofit, €118,000.00'),
        make('p', { lang: 'ar', dir: 'rtl' }, 'شركة نجد لصناعة الألبان'),
      ];
      for (const line of lines) line.style.font = `var(${name})`;
      host.append(make('h3', {}, name.slice(2)), ...lines);
    }
  },
};
