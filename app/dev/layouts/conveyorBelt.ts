/*
 * Shows the same nine industries in four conveyor belts with different arrows, start positions and
 * directions. The key of each sample becomes the heading and the accessible label, and its value
 * is spread into the new element's properties.
 */
import 'kxs/kxconveyorbelt';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pages.css';

type Belt = HTMLElementTagNameMap['kx-conveyor-belt'];

const industries = [
  'Dairy',
  'Cold storage',
  'Shellfish',
  'Bakeries',
  'Hotels',
  'Hospitals',
  'Schools',
  'Farms',
  'Ports',
];

const samples: Readonly<Record<string, Partial<Belt>>> = {
  'With arrows': { arrowVisibility: 'visible' },
  'Without arrows, scrolled by touch or wheel': { arrowVisibility: 'hidden' },
  'Scrolled to the middle initially': { arrowVisibility: 'visible', scrollPosition: 200 },
  'From top to bottom': { arrowVisibility: 'visible', orientation: 'vertical' },
};

export const piece: Piece = {
  title: 'Conveyor belts',
  render(host) {
    for (const [name, properties] of Object.entries(samples)) {
      // Each belt needs its own buttons, as a node has only one parent and shared ones would move
      // on to the last belt.
      const items = industries.map((industry) => make('button', { type: 'button', className: 'vkm-chip' }, industry));
      const belt = make('kx-conveyor-belt', { className: 'workbench-belt', ...properties }, ...items);
      belt.ariaLabel = name;
      host.append(make('h3', {}, name), belt);
    }
    return undefined;
  },
};
