/*
 * Shows four labels, each with its own text field: plain, required, with help, and with a help
 * page. `show` puts a heading and a tile with the given markup into the host.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxlabel';

/**
 * The `id` must equal the label's `for`, and differ between samples, since all fields are on the
 * page together.
 */
const field = (id: string) => `<input id="${id}" type="text" placeholder="Type here">`;

/**
 * Goes into a double-quoted attribute unchanged, so it must not contain double quotes.
 */
const help = 'Prices are kept for the group of companies, and change on the first of each month.';

export const piece: Piece = {
  title: 'Labels',
  render(host) {
    const show = (title: string, markup: string) => {
      const tile = make('div', { className: 'workbench-tile' });
      tile.innerHTML = markup;
      host.append(make('h3', {}, title), tile);
    };
    show('For a field', `<kx-label for="plain">Account name</kx-label>${field('plain')}`);
    show('Required', `<kx-label for="required" show-required>Account name</kx-label>${field('required')}`);
    show('With help', `<kx-label for="helped" help.definition="${help}">Price list</kx-label>${field('helped')}`);
    show(
      'With a help page: a tap opens it, a long press or the mouse shows its description',
      `<kx-label for="linked" show-required help.definition="${help}" help.source="/dev/">Price list for Southern Europe, wholesale</kx-label>${field('linked')}`,
    );
  },
};
