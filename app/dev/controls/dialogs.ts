/*
 * Creates a button for each sample dialog, which opens it. The row of buttons is appended to the
 * host first, and the dialogs follow as the loop creates them. Each dialog has a container of its
 * own, so the lookups inside it find that dialog and its footer buttons only.
 */
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxdialog';
import 'kxs/kxinputnumber';

const text = 'Rosalind Achterberg signs for all three sites, and wants the service contract in writing.';

/**
 * Both buttons share a class because both just close the dialog; Save stores nothing.
 */
const footer = `<kx-button slot="footer" chroming="outlined" class="sample-close">Cancel</kx-button>
  <kx-button slot="footer" chroming="callToAction" class="sample-close">Save</kx-button>`;

/**
 * Each value is a pair of the tag's attributes and the dialog's content. The const assertion keeps
 * the pairs as tuples, which the destructuring in render needs for exact types.
 */
const samples = {
  Short: ['dialog-title="Column width"', '<kx-input-number label-hint="Pixels" value="120"></kx-input-number>'],
  'Much text': ['dialog-title="Service contract, Mallow plant, and what it covers"', `<p>${text}</p>`.repeat(12)],
  'Moved and resized, beside the page': [
    `dialog-title="Notes" modality="modeless" drag-affordance="title-bar" resize-behavior="resizable"
      position.at.vertical="top" position.my.vertical="top"`,
    `<p>${text}</p>`,
  ],
  'Without a close button': ['dialog-title="Saved" cancel-behavior="escape"', `<p>${text}</p>`],
} as const;

export const piece: Piece = {
  title: 'Dialogs',
  render(host) {
    const row = make('p', { className: 'workbench-row' });
    host.append(row);
    for (const [name, [attributes, content]] of Object.entries(samples)) {
      const container = make('div', {});
      container.innerHTML = `<kx-dialog ${attributes}>${content}${footer}</kx-dialog>`;
      const dialog = container.querySelector('kx-dialog');
      // The buttons exist only after innerHTML has been set, so the listeners are added here. Each
      // pass of the outer loop has its own dialog constant, so a button closes the dialog it
      // belongs to.
      for (const each of container.querySelectorAll('.sample-close')) {
        each.addEventListener('kxAction', () => dialog?.close());
      }
      row.append(button(name, () => dialog?.open()));
      host.append(container);
    }
    return undefined;
  },
};
