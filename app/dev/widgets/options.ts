/*
 * Shows options with a short label, a long one, and icons. `show` wraps each content string in its
 * own `kx-option` and puts them into one tile under a heading.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxoption';

const icon = (slot: string, name: string) => `<span slot="${slot}" class="vkm-icon" aria-hidden="true">${name}</span>`;

export const piece: Piece = {
  title: 'Options',
  render(host) {
    const show = (title: string, ...options: readonly string[]) => {
      const tile = make('div', { className: 'workbench-tile' });
      // The strings are parsed as markup, which lets `icon` add elements. Joining without a
      // separator leaves no text nodes between the options.
      tile.innerHTML = options.map((content) => `<kx-option>${content}</kx-option>`).join('');
      host.append(make('h3', {}, title), tile);
    };
    show(
      'A label',
      'Call',
      'Freezer retrofit for the plant in Mallow, with the night shift running on during the swap',
    );
    // The markup contains the icons in reverse order: their slots decide where they appear.
    show(
      'With icons',
      `${icon('endIcon', 'chevron_right')}Account${icon('startIcon', 'star_full')}`,
      `${icon('endIcon', 'chevron_right')}Contact`,
    );
  },
};
