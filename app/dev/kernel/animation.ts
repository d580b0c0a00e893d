/*
 * Offers one button per animation effect, and each of them plays its effect on the same tile for
 * 600 ms.
 */
import { AnimationUtils } from 'kxs/kxanimation';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * These strings label the buttons and are also the names of the AnimationUtils methods to call; as
 * const lets the compiler check that each one exists.
 */
const effects = [
  'fadeIn',
  'fadeOut',
  'slideIn',
  'slideOut',
  'zoomIn',
  'zoomOut',
  'expand',
  'collapse',
  'flipIn',
  'flipOut',
  'ripple',
] as const;

export const piece: Piece = {
  title: 'Animations',
  render(host) {
    const tile = make('div', { className: 'workbench-tile' }, make('strong', {}, 'Okonkwo Cold Storage'), 'Kisumu');
    const buttons = effects.map((name) => button(name, () => AnimationUtils[name](tile, { duration: '600ms' })));
    host.append(make('div', { className: 'workbench-row' }, ...buttons), make('h3', {}, 'Animated element'), tile);
    return undefined;
  },
};
