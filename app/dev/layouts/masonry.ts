/*
 * Lays out nine figures as tiles that can be moved, resized and removed through a menu, and adds
 * further ones with a button. Tile ids connect the parts: makeTile assigns them, and the menu
 * handler and the button pass them to the layout as selectors. The menu mixes commands that carry
 * the layout's prefix with two of its own, which are handled here.
 */
import 'kxs/kxmasonrylayout';
import 'kxs/kxmenu';
import type { SizeStyleClass } from 'kxs/kxmasonrylayout';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pages.css';

type Size = '1x1' | '1x2' | '2x1' | '2x2' | '3x1';

const figures: readonly (readonly [title: string, figure: string, size: Size])[] = [
  ['Open pipeline', '$1.2M', '2x1'],
  ['Won this month', '$184K', '1x1'],
  ['Visits this week', '12', '1x2'],
  ['Leads to call', '7', '1x1'],
  ['Forecast for the quarter', '$640K', '2x2'],
  ['Overdue tasks', '3', '1x1'],
  ['Accounts without a visit in 90 days', '21', '1x1'],
  ['Quota', '68%', '3x1'],
  ['New contacts', '5', '1x1'],
];

/**
 * Kept outside of rendering, so that ids stay unique when the piece is rendered again or tiles are
 * added.
 */
let count = 0;

function makeTile(title: string, figure: string, size: Size): HTMLElement {
  const icon = make('span', { className: 'vkm-icon', ariaHidden: 'true' }, 'overflow_horizontal');
  const handle = make('button', { type: 'button', className: 'workbench-tile-handle', ariaHasPopup: 'menu' }, icon);
  handle.ariaLabel = `Menu of ${title}`;
  // Opens the menu on a tap too, for users who don't know about the long press.
  handle.addEventListener('click', (event) => {
    const { clientX, clientY } = event;
    // Has to bubble to reach listeners on the handle's ancestors, and carries the position of the
    // click along.
    handle.dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }));
  });
  // The size becomes part of the class name, so "2x1" gives kx-masonrylayout-tile-2x1.
  const className = `workbench-tile kx-masonrylayout-tile-${size}`;
  return make('div', { className, id: `tile-${count++}` }, make('p', {}, title), make('strong', {}, figure), handle);
}

function makeMenu(): HTMLElement {
  const entries = ['cut', 'paste-before', 'paste-after'].map((command) => {
    const option = make('kx-option');
    option.dataset.kxCommand = `kx-masonrylayout-${command}`;
    return option;
  });
  const customEntries = Object.entries({ resize: 'Change the size', remove: 'Remove' }).map(([command, label]) => {
    const option = make('kx-option', {}, label);
    option.dataset.kxCommand = command;
    return option;
  });
  const menu = make('kx-menu', {}, ...entries, make('kx-option'), ...customEntries);
  menu.slot = 'contextMenu';
  return menu;
}

export const piece: Piece = {
  title: 'Masonry layout',
  render(host) {
    const menu = makeMenu();
    const layout = make(
      'kx-masonry-layout',
      { className: 'workbench-masonry', reorderHandle: '.workbench-tile-handle' },
      ...figures.map((figure) => makeTile(...figure)),
      menu,
    );
    menu.addEventListener('kxAction', ({ target }) => {
      // The menu has already returned the focus to the handle.
      const tile = document.activeElement?.closest('.workbench-tile');
      const command = target instanceof HTMLElement && target.dataset.kxCommand;
      // Without a focused element inside a tile, there is nothing to act on.
      if (!tile) return;
      if (command === 'remove') layout.removeTile(`#${tile.id}`);
      // The layout's own commands, such as cut, end here without effect.
      if (command !== 'resize') return;
      // Switches between two sizes: 1x1 becomes 2x1, while any other size, such as 2x2 or 3x1,
      // shrinks to 1x1.
      const next: SizeStyleClass = tile.matches('.kx-masonrylayout-tile-1x1')
        ? 'kx-masonrylayout-tile-2x1'
        : 'kx-masonrylayout-tile-1x1';
      layout.resizeTile(`#${tile.id}`, next);
    });
    const add = make('button', { type: 'button', className: 'vkm-button vkm-button-small' }, 'Add a figure');
    add.addEventListener('click', () => {
      const tile = makeTile('Open quotes', '9', '1x1');
      // The layout gets a selector instead of the element, so the tile must be attached before
      // insertTile can find it and put it first.
      host.append(tile);
      layout.insertTile(`#${tile.id}`, 0);
    });
    host.append(add, layout);
    return undefined;
  },
};
