/*
 * Switches a kx-switcher between its contents with three buttons, each of which sets the element's
 * value.
 */
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxswitcher';

export const piece: Piece = {
  title: 'Switch between contents',
  render(host) {
    const container = make('div', {});
    container.innerHTML = `<kx-switcher value="list"><p slot="list">A list of 12 visits</p><p slot="map">A map of them</p>
      <p>Content without a slot</p></kx-switcher>`;
    // Returns a handler for one value. A value that matches a slot name, such as "map", selects
    // that content.
    const show = (value: string) => () => container.querySelector('kx-switcher')?.setProperty('value', value);
    const choices = [button('List', show('list')), button('Map', show('map')), button('Neither', show(''))];
    host.append(make('p', { className: 'workbench-row' }, ...choices), container);
    return undefined;
  },
};
