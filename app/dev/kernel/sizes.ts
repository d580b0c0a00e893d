/*
 * Shows three boxes that can be dragged to another size and that display their current width and
 * height. Each row of the table supplies the label, interval and observer choice for one resize
 * listener, and rendering returns a function that removes all three.
 */
import { DomUtils } from 'kxs/kxdomutils';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const methods = [
  ['With sensors', 0, false],
  ["With the browser's observer", 0, true],
  ['Merged for a quarter of a second', 250, true],
] as const;

export const piece: Piece = {
  title: 'Sizes',
  render(host) {
    const boxes = make('div', { className: 'workbench-grid' });
    host.append(make('p', { className: 'workbench-note' }, 'Drag a corner, or turn the phone.'), boxes);
    const ends = methods.map(([label, interval, useObserver]) => {
      const size = make('output');
      const box = make('div', { className: 'workbench-tile' }, make('strong', {}, label), size);
      Object.assign(box.style, { resize: 'both', overflow: 'hidden' });
      const show = (width: number, height: number) => {
        size.value = `${width} × ${height}`;
      };
      boxes.append(box);
      // Fills in the size before the listener has reported anything.
      show(box.offsetWidth, box.offsetHeight);
      DomUtils.addResizeListener(box, show, interval, useObserver);
      // Passes the same box and function as the registration.
      return () => DomUtils.removeResizeListener(box, show);
    });
    return () => {
      for (const end of ends) end();
    };
  },
};
