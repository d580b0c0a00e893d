/*
 * Lists the states of the connection with the newest on top, first the current one and then one
 * for each change.
 */
import { Runtime } from 'vkcore';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Network',
  render(host) {
    const { network } = Runtime.current.platform;
    const log = make('ol', { className: 'workbench-log', ariaLive: 'polite' });
    // Reads the state itself instead of taking it from an event, so it serves for the direct first
    // call too.
    const add = () => {
      const { online, type } = network.state;
      const time = new Date().toLocaleTimeString();
      log.prepend(
        make('li', {}, make('strong', {}, online ? 'Online' : 'Offline'), make('pre', {}, `${time}, ${type}`)),
      );
    };
    add();
    host.append(make('p', { className: 'workbench-note' }, 'The list shows each change of the connection.'), log);
    return network.onChange(add);
  },
};
