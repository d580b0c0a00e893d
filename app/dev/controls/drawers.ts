/*
 * Shows drawers in two forms: popups over the page, and a layout with drawers at three of its
 * edges. Buttons control both by setting properties on the elements, which are looked up inside
 * their container at the moment of the press. The popup buttons only open, whereas the layout
 * buttons switch between open and closed.
 */
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxdrawerlayout';
import 'kxs/kxdrawerpopup';
import './drawers.css';

const visits = ['Ballymore Creamery', 'Mallow plant', 'Kinsale Fisheries', 'Tralee Cold Store'];
/**
 * The argument is a whole attribute, such as slot="start", which assigns the list to that drawer
 * of the layout. Without it, the list is the plain content of a popup.
 */
const list = (slot = '') => `<ul ${slot}>${visits.map((name) => `<li><a href="#">${name}</a></li>`).join('')}</ul>`;

const edges = { 'From the start': 'start', 'From the end': 'end', 'From the bottom': 'bottom' } as const;

export const piece: Piece = {
  title: 'Drawers of the page',
  render(host) {
    // Each popup is wrapped with its button in one element, so the row of buttons can be appended
    // as a single list.
    const popups = Object.entries(edges).map(([name, edge]) => {
      const container = make('div', {});
      container.innerHTML = `<kx-drawer-popup edge="${edge}" aria-label="Visits">${list()}</kx-drawer-popup>`;
      return make(
        'div',
        {},
        button(name, () => container.querySelector('kx-drawer-popup')?.setProperty('opened', true)),
        container,
      );
    });
    const container = make('div', { className: 'drawer-sample' });
    container.innerHTML = `<kx-drawer-layout>${list('slot="start"')}${list('slot="end"')}${list('slot="bottom"')}
      <p>Drawers open beside the content if there’s room, and otherwise in front of it.</p></kx-drawer-layout>`;
    // Returns a handler instead of acting at once. The handler reads the current value on each
    // press, so it also works after the drawer was closed in another way: a closed drawer has
    // false and gets true.
    const toggle = (name: 'startOpened' | 'endOpened' | 'bottomOpened') => () => {
      const layout = container.querySelector('kx-drawer-layout');
      layout?.setProperty(name, !layout.getProperty(name));
    };
    host.append(
      make('h3', {}, 'Over the page'),
      make('div', { className: 'workbench-row' }, ...popups),
      make('h3', {}, 'In a layout'),
      make(
        'p',
        { className: 'workbench-row' },
        button('Start', toggle('startOpened')),
        button('End', toggle('endOpened')),
        button('Bottom', toggle('bottomOpened')),
      ),
      container,
    );
    return undefined;
  },
};
