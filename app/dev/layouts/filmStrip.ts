/*
 * Shows seven months in four film strips that vary in page size, arrows, looping and direction.
 * The key of each sample becomes the heading and the accessible label, and its value is spread
 * into the new element's properties.
 */
import 'kxs/kxfilmstrip';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pages.css';

type Strip = HTMLElementTagNameMap['kx-film-strip'];

const months = ['January', 'February', 'March', 'April', 'May', 'June', 'July'];

const samples: Readonly<Record<string, Partial<Strip>>> = {
  'One item per page, without arrows': { maxItemsPerPage: 1, arrowVisibility: 'hidden' },
  'As many as fit, with arrows': { arrowVisibility: 'visible' },
  'Arrows over the pages, which repeat endlessly': {
    maxItemsPerPage: 2,
    arrowVisibility: 'visible',
    arrowPlacement: 'overlay',
    looping: 'page',
  },
  'From top to bottom': { orientation: 'vertical', arrowVisibility: 'visible' },
};

export const piece: Piece = {
  title: 'Film strips',
  render(host) {
    for (const [name, properties] of Object.entries(samples)) {
      // Created anew for each strip, since appending the same nodes again would take them out of
      // the previous one.
      const items = months.map((month) => make('div', { className: 'workbench-strip-item' }, month));
      const strip = make('kx-film-strip', { className: 'workbench-strip', ...properties }, ...items);
      strip.setAttribute('aria-label', name);
      host.append(make('h3', {}, name), strip);
    }
    return undefined;
  },
};
