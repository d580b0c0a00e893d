/*
 * Shows the panel once with its own title and button in slots, and then once for each type in
 * `panelsByType`. A type added to that map therefore appears here without a change.
 */
import { panelsByType } from '../../kestrix-composites/kx-vkm/error-info/panels.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';

export const piece: Piece = {
  title: 'Empty and error panel',
  render(host) {
    const className = 'vkm-button vkm-button-outline vkm-button-small';
    host.append(
      make('h3', {}, 'With a custom title and button'),
      make(
        'kx-vkm-error-info',
        { type: 'error' },
        make('span', { slot: 'title' }, 'Couldn’t load the list'),
        make('button', { type: 'button', className }, 'Try again'),
      ),
    );
    // The very long word shows how a panel copes with text that has no spaces to wrap at.
    const labels = { objectLabelSingular: 'Donaudampfschifffahrtsgesellschaftskapitän', action: 'Text' };
    for (const type of panelsByType.keys()) {
      host.append(make('h3', {}, type), make('kx-vkm-error-info', { type, ...labels }));
    }
    return undefined;
  },
};
