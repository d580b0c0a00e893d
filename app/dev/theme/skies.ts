/*
 * Shows the `--sky-` properties of the theme, except `--sky-2`, as backgrounds behind an icon and
 * sample text. The names are read from the theme, so another sky appears without a change here,
 * but needs an entry in `icons` to get its icon.
 */
import type { IconName } from '../../icons/names.ts';
import { findThemeProperties } from '../findThemeProperties.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/** Icons for the backgrounds of page headers and of the login screen. */
const icons: Readonly<Record<string, IconName>> = {
  '--sky-account': 'building',
  '--sky-contact': 'person',
  '--sky-opportunity': 'pipeline',
  '--sky-activity': 'task',
  '--sky-lead': 'person_add',
  '--sky-login': 'home',
};

export const piece: Piece = {
  title: 'Skies',
  render(host) {
    const tiles = findThemeProperties((name) => name.startsWith('--sky-') && name !== '--sky-2').map((name) => {
      // A sky without an entry keeps an empty span.
      const icon = make('span', { className: 'vkm-icon', ariaHidden: 'true' }, icons[name] ?? '');
      const tile = make(
        'div',
        { className: 'workbench-tile' },
        icon,
        make('strong', {}, name.slice(2)),
        'Mallow, Co. Cork',
      );
      tile.style.background = `var(${name})`;
      return tile;
    });
    host.append(make('div', { className: 'workbench-grid' }, ...tiles));
  },
};
