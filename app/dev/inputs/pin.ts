/*
 * Shows the PIN input twice, without and with its error state, and reports entries in one output
 * shared by both.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/pin-input/index.ts';

const markup = (error: string) => `<kx-vkm-pin-input num-of-inputs="4" button-text="Continue" ${error}
  invalid-notification-text="This PIN is wrong."></kx-vkm-pin-input>`;

export const piece: Piece = {
  title: 'PIN',
  render(host) {
    const output = make('output');
    for (const error of ['', 'show-error']) {
      const tile = make('div', { className: 'workbench-tile' });
      tile.innerHTML = markup(error);
      tile.firstElementChild?.addEventListener('pinCollection', (event) => {
        // Only the length of the entry is shown, not the entry itself: a detail of "1234" gives "4
        // digits".
        if (event instanceof CustomEvent) output.value = `${String(event.detail).length} digits`;
      });
      host.append(tile);
    }
    host.append(output);
    return undefined;
  },
};
