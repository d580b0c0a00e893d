import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const kinds = [
  ['Main', ''],
  ['Second', 'vkm-button-second'],
  ['Outline', 'vkm-button-outline'],
] as const;

const sizes = [
  ['In cards, 44', 'vkm-button-small'],
  ['Anywhere, 48', ''],
  ['At login, 56', 'vkm-button-large'],
] as const;

export const piece: Piece = {
  title: 'Buttons',
  render(host) {
    for (const [size, sizeClass] of sizes) {
      const buttons = kinds.flatMap(([label, kindClass]) => {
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
