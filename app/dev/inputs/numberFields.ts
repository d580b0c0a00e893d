/*
 * Shows number inputs and sliders in several states, written as plain markup. The local show
 * function joins the strings, parses them in one container and adds it to the host below a
 * heading.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxinputnumber';
import 'kxs/kxslider';
import './textFields.css';

export const piece: Piece = {
  title: 'Number fields and sliders',
  render(host) {
    const show = (title: string, ...markup: readonly string[]) => {
      const container = make('div', { className: 'workbench-fields' });
      container.innerHTML = markup.join('');
      host.append(make('h3', {}, title), container);
    };
    // The range runs from 0 to 40, so the first field can go both ways while the second already
    // stands at its maximum. The fields without min and max have no limit set here.
    show(
      'Numbers',
      '<kx-input-number label-hint="Pallets" value="12" min="0" max="40"></kx-input-number>',
      '<kx-input-number label-hint="Pallets" value="40" min="0" max="40"></kx-input-number>',
      '<kx-input-number label-hint="Pallets" required></kx-input-number>',
      '<kx-input-number label-hint="Pallets" value="12" readonly></kx-input-number>',
      '<kx-input-number label-hint="Pallets" value="12" disabled></kx-input-number>',
    );
    // A range slider takes a JSON array with its two ends, here 10 and 30; the other types take a
    // single number.
    show(
      'Sliders',
      '<kx-slider label-hint="Win probability" value="35" step="5"></kx-slider>',
      '<kx-slider label-hint="Win probability" value="35" disabled></kx-slider>',
      '<kx-slider label-hint="Win probability" value="35" readonly></kx-slider>',
      '<kx-slider label-hint="Discount" type="range" value="[10, 30]"></kx-slider>',
      '<kx-slider label-hint="From the maximum" type="fromMax" value="80"></kx-slider>',
      '<kx-slider label-hint="Vertical" orientation="vertical" value="20"></kx-slider>',
    );
  },
};
