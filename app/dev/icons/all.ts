/*
 * Lists every icon as a tile with its name and marks those that are mirrored in right-to-left
 * languages.
 */
import { directedIcons, type IconName, icons } from '../../icons/names.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * Narrows the plain strings of Object.keys to icon names. Inherited names such as toString don't
 * count.
 */
const isIcon = (name: string): name is IconName => Object.hasOwn(icons, name);

export const piece: Piece = {
  title: 'Icons',
  render(host) {
    const tiles = Object.keys(icons)
      .filter(isIcon)
      .map((name) => {
        // Hidden from screen readers, because the visible name follows in the same tile.
        const icon = make('span', { className: 'vkm-icon', ariaHidden: 'true' }, name);
        return make('div', { className: 'workbench-tile' }, icon, directedIcons.has(name) ? `${name} ↔` : name);
      });
    host.append(
      make('p', { className: 'workbench-note' }, 'Icons marked with ↔ are mirrored in right-to-left languages.'),
      make('div', { className: 'workbench-grid' }, ...tiles),
    );
  },
};
