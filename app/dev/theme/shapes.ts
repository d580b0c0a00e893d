/*
 * Shows a tile for each shape property of the theme, with the property applied to the tile itself.
 * Each entry of `groups` connects a prefix of property names with the CSS property that
 * demonstrates them.
 */
import { findThemeProperties } from '../findThemeProperties.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const groups = [
  ['Elevations', '--shadow-', 'box-shadow'],
  ['Radii', '--radius-', 'border-radius'],
  ['Leaf', '--leaf', 'border-radius'],
  ['Space', '--space-', 'padding'],
] as const;

export const piece: Piece = {
  title: 'Shapes',
  render(host) {
    for (const [title, prefix, property] of groups) {
      const tiles = findThemeProperties((name) => name.startsWith(prefix)).map((name) => {
        const tile = make('div', { className: 'workbench-tile' }, make('strong', {}, name.slice(2)));
        tile.style.minBlockSize = '72px';
        // The width matches the minimum height, so the leaf is drawn on a compact tile.
        if (name === '--leaf') tile.style.inlineSize = '72px';
        tile.style.setProperty(property, `var(${name})`);
        return tile;
      });
      host.append(make('h3', {}, title), make('div', { className: 'workbench-grid' }, ...tiles));
    }
  },
};
