/*
 * Lays out text buttons as a grid of sizes and kinds, then a row of icon buttons. The outer loop
 * adds a heading and a row for each size, and the inner one fills that row from the table of
 * kinds, so a new kind shows up in every row.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const kinds = [
  ['Primary', ''],
  ['Secondary', 'vkm-button-second'],
  ['Outlined', 'vkm-button-outline'],
] as const;

const sizes = [
  ['Small, for cards (44 px)', 'vkm-button-small'],
  ['Default (48 px)', ''],
  ['Large, for signing in (56 px)', 'vkm-button-large'],
] as const;

export const piece: Piece = {
  title: 'Buttons',
  render(host) {
    for (const [size, sizeClass] of sizes) {
      const buttons = kinds.flatMap(([label, kindClass]) => {
        // The size class comes before the kind class, for example "vkm-button vkm-button-small
        // vkm-button-outline".
        const className = `vkm-button ${sizeClass} ${kindClass}`;
        return [make('button', { type: 'button', className }, label)];
      });
      const disabled = make(
        'button',
        { type: 'button', className: `vkm-button ${sizeClass}`, disabled: true },
        'Disabled',
      );
      host.append(make('h3', {}, size), make('div', { className: 'workbench-row' }, ...buttons, disabled));
    }
    // The icon's name is the text of a span that is hidden from assistive technology, so the
    // button needs a label of its own.
    const icons = ['chevron_left', 'edit', 'overflow_horizontal'].map((icon) =>
      make(
        'button',
        { type: 'button', className: 'vkm-icon-button', ariaLabel: icon },
        make('span', { className: 'vkm-icon', ariaHidden: 'true' }, icon),
      ),
    );
    host.append(make('h3', {}, 'Icon buttons'), make('div', { className: 'workbench-row' }, ...icons));
  },
};
