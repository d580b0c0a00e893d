/*
 * Opens one drawer in several ways. The drawer and the content beside it form a shared target,
 * which the buttons for opening and closing and the swipe gesture all use. Each opening button
 * adds the options of its sample to that target.
 */
import { type DrawerOptions, OffcanvasUtils } from 'kxs/kxoffcanvas';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './drawers.css';

const samples: Readonly<Record<string, Omit<DrawerOptions, 'selector' | 'content'>>> = {
  'Push the content aside': {},
  'Cover the content, modal': { displayMode: 'overlay', modality: 'modal' },
  'From the end': { edge: 'end' },
  'Share the width': { displayMode: 'reflow' },
  'From the bottom, modal': { edge: 'bottom', displayMode: 'overlay', modality: 'modal' },
};

export const piece: Piece = {
  title: 'Drawers',
  render(host) {
    const drawer = make('nav', { className: 'workbench-drawer kx-offcanvas-start', ariaLabel: 'Menu' });
    const content = make('main');
    const target = { selector: drawer, content };
    for (const [label, options] of Object.entries(samples)) {
      // "From the end", for example, passes the drawer, the content and the edge "end"; whatever a
      // sample leaves out is up to the library.
      content.append(button(label, () => OffcanvasUtils.open({ ...target, ...options })));
    }
    content.append('To open the drawer, swipe right (left in right-to-left mode).');
    drawer.append(button('Close', () => OffcanvasUtils.close(target)));
    host.append(make('div', { className: 'workbench-drawer-page' }, drawer, content));
    OffcanvasUtils.setupPanToReveal(target);
    // Closes the drawer when the user leaves the piece, in case it's still open.
    return () => void OffcanvasUtils._close(drawer, false);
  },
};
