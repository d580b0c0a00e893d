/*
 * Shows the popup widget with various positions, frames and ways of closing. For each sample, a
 * helper creates the element, makes a widget of it and returns it together with its button. It
 * also adds the widget to a list, which the close buttons use to find their popup and the cleanup
 * uses to destroy them all.
 */
import { createWidget } from 'kxs/kxcomponentcore';
import { Popup, type PopupWidgetOptions } from 'kxs/kxpopup';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './layers.css';

const text = 'Rosalind Achterberg signs for all three sites, and wants the service contract in writing.';

const field = () => make('input', { type: 'text', ariaLabel: 'Note', placeholder: 'Note for the visit' });

export const piece: Piece = {
  title: 'Popups',
  render(host) {
    const popups: Popup[] = [];
    const add = (label: string, options: PopupWidgetOptions, ...content: readonly (Node | string)[]) => {
      const element = make('div', { ariaLabel: label }, ...content);
      // The options come last, so a sample could replace the role as well.
      const popup = createWidget(Popup, element, { role: 'dialog', ...options });
      popups.push(popup);
      const opener = button(label, () => popup.open(opener));
      return make('div', {}, opener, element);
    };
    // Takes the popup's position in the order of the calls that add samples: "Below" is 0, "Until
    // closed" is 3 and "Modal" is 4. A sample inserted before these shifts the numbers, and the
    // buttons would close the wrong popup.
    const close = (at: number) => {
      // Looks the popup up at the click, because the button is an argument of the very call that
      // creates its popup, and so exists first.
      const onclick = () => popups[at]?.close();
      return make('button', { type: 'button', className: 'vkm-button vkm-button-small', onclick }, 'Close');
    };
    const zoom = { open: [{ effect: 'fadeIn' }, { effect: 'zoomIn' }], close: [{ effect: 'fadeOut' }] };
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'Popups close when you press Escape, tap outside them, or scroll them out of view.',
      ),
      make(
        'div',
        { className: 'workbench-scroller' },
        add('Below', {}, text),
        add('Beside', { position: { my: 'start center', at: 'end center' }, tail: 'simple' }, text),
        add('Above', { position: { my: 'center bottom', at: 'center top' }, tail: 'simple' }, text),
        add('Until closed', { autoDismiss: 'none', animation: zoom }, make('p', {}, text), field(), close(3)),
        add('Modal', { modality: 'modal' }, make('p', {}, text), field(), close(4)),
        add('Without a frame', { chrome: 'none' }, text),
      ),
    );
    return () => {
      for (const popup of popups) popup.destroy();
    };
  },
};
