/*
 * Drives the popup service directly, without a popup widget. Each launcher pairs a button with a
 * hidden popup, and gives the service callbacks that place, realign and close it. Since a popup
 * contains a launcher of its own, layers can be nested as deeply as the user likes. All levels
 * share one abort signal, which removes their key listeners when the piece ends.
 */
import { PopupService, PositionUtils } from 'kxs/kxpopupcore';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './layers.css';

const service = PopupService.getInstance();
const sampleText = 'Rosalind Achterberg signs for all three sites, and wants the service contract in writing.';

/**
 * Two points that are brought together: "my" lies on the popup and "at" on the button. With "start
 * top" and "start bottom+4", the popup's top edge is 4 pixels below the button.
 */
type Place = readonly [my: string, at: string];

/** Creates a button that opens a popup, which contains another launcher. */
function launcher(label: string, [my, at]: Place, modality: string, signal: AbortSignal): HTMLElement {
  const popup = make('div', { className: 'workbench-popup', role: 'dialog', hidden: true, ariaLabel: label });
  const close = () => {
    // Has to be read before closing, since an element that gets hidden or moved can lose the
    // focus. The focus only returns to the button if it was in the popup, so a click on another
    // control isn't overruled.
    const hadFocus = popup.contains(document.activeElement);
    service.close({ popup });
    if (hadFocus) opener.focus({ preventScroll: true });
  };
  const open = () => {
    // Fills the popup at its first opening and keeps the content for later ones. Filling it at
    // creation would never end, because each launcher creates the next.
    if (popup.childElementCount === 0) {
      popup.append(
        make('p', {}, sampleText),
        make('input', { type: 'text', ariaLabel: 'Note', placeholder: 'Type to open the keyboard' }),
        launcher('Open another one', ['start top', 'start bottom+4'], 'none', signal),
        make('button', { type: 'button', className: 'vkm-button vkm-button-small', onclick: close }, 'Close'),
      );
    }
    // Worked out at each opening, so that a change of the page's direction takes effect the next
    // time.
    const position = PositionUtils.normalizeHorizontalAlignment(
      { my, at, of: opener, collision: 'flipfit' },
      document.documentElement.dir === 'rtl',
    );
    const alignPopup = () => PositionUtils.position(popup, position);
    service.open({
      popup,
      launcher: opener,
      modality,
      layerSelectors: 'kx-popup-layer',
      events: {
        beforeOpen() {
          // Comes before the alignment, because a hidden element has no size that could be
          // measured.
          popup.hidden = false;
          alignPopup();
        },
        close,
        refresh() {
          // Measures the button again, as it may have moved since the opening. The popup follows
          // it, or closes once the button is clipped.
          const { left, top, width, height } = opener.getBoundingClientRect();
          const target = { element: opener, left, top, width, height };
          if (PositionUtils.isAligningPositionClipped({ target })) close();
          else alignPopup();
        },
        autoDismiss({ target }) {
          // Everything in the popup's parent counts as inside, and so does the button. A target
          // that isn't a node, such as the window, counts as outside.
          const isInside = target instanceof Node && (popup.parentElement?.contains(target) || opener.contains(target));
          if (!isInside) close();
        },
      },
    });
  };
  popup.addEventListener('keydown', ({ key }) => key === 'Escape' && close(), { signal });
  // The functions above refer to this constant before its declaration, which works because they
  // only run after it has been set.
  const opener = button(label, open);
  return make('div', {}, opener, popup);
}

export const piece: Piece = {
  title: 'Layers and positions',
  render(host) {
    const ended = new AbortController();
    const below: Place = ['start top', 'start bottom+4'];
    const add = (label: string, place = below, modality = 'none') => launcher(label, place, modality, ended.signal);
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'Popups stay in the window, and close when their button is scrolled out of view.',
      ),
      make(
        'div',
        { className: 'workbench-scroller' },
        add('Below'),
        add('At the end', ['start top', 'end+4 top']),
        add('Above', ['start bottom', 'start top-4']),
        add('Modal', below, 'modal'),
        add('Below'),
        add('Centered', ['center top', 'center bottom']),
      ),
    );
    return () => ended.abort();
  },
};
