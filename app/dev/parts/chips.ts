/*
 * Shows chips that toggle and a chip with a caret. A choice keeps its state only in its pressed
 * attribute, and no chip changes another one, so several can be pressed at once.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Chips',
  render(host) {
    const choices = ['Dairy', 'Cold storage', 'Bakery'].map((label, index) => {
      // Index 1, "Cold storage", starts pressed; the others get the string "false".
      const chip = make('button', { type: 'button', className: 'vkm-chip', ariaPressed: `${index === 1}` }, label);
      chip.addEventListener('click', () => {
        // ARIA properties are strings, so the value is compared: negating "false" would give false
        // again.
        chip.ariaPressed = `${chip.ariaPressed !== 'true'}`;
      });
      return chip;
    });
    const menu = make(
      'button',
      { type: 'button', className: 'vkm-chip' },
      'My accounts',
      make('span', { className: 'vkm-icon', ariaHidden: 'true' }, 'caret_down'),
    );
    host.append(
      make('h3', {}, 'Choices'),
      make('div', { className: 'workbench-row' }, ...choices),
      make('h3', {}, 'Menu'),
      make('div', { className: 'workbench-row' }, menu),
    );
  },
};
