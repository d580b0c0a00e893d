/*
 * Shows a form's header with a note in its footer, and switches the label of the second action
 * between "Save" and "Saving…" at each press.
 */
import { observable } from 'kxs/kxobservable';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';

export const piece: Piece = {
  title: 'Header and footer of a form',
  render(host) {
    // An observable, so that the label can change while `props` stays the same object.
    const label = observable('Save');
    const props = { primaryAction: { icon: 'chevron_left' }, title: 'Edit opportunity', secondaryAction: { label } };
    const note = make('span', { slot: 'footer' }, '1 field to correct');
    const header = make('kx-vkm-slim-header', { allowSearch: 'none', props }, note);
    header.addEventListener('secondaryAction', () => {
      label.value = label.value === 'Save' ? 'Saving…' : 'Save';
    });
    host.append(header);
    return undefined;
  },
};
