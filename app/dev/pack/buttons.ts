/*
 * Fills the host with rows of buttons that differ in chroming, state, icon, size and width, built
 * as one HTML string.
 */
import 'kx-c/button';
import type { Piece } from '../piece.ts';

const chromings = ['callToAction', 'solid', 'outlined', 'borderless', 'danger'];
/**
 * Hidden from assistive technology, because the word "phone" would otherwise be read out as well
 * as the label.
 */
const icon = '<span slot="startIcon" class="vkm-icon" aria-hidden="true">phone</span>';
/**
 * Gives one button for each chroming, all with the same attributes and content. The name is also
 * the label, which tells them apart.
 */
const createButtons = (attributes: string, content = '') =>
  chromings.map((name) => `<kx-c-button chroming="${name}" label="${name}" ${attributes}>${content}</kx-c-button>`);
const row = (title: string, ...buttons: readonly string[]) =>
  `<h3>${title}</h3><div class="workbench-row">${buttons.join('')}</div>`;

export const piece: Piece = {
  title: 'Buttons',
  render(host) {
    host.innerHTML = [
      row('At rest', ...createButtons('')),
      row('Disabled', ...createButtons('disabled')),
      row('With an icon', ...createButtons('', icon)),
      row('Icons only', ...createButtons('display="icons"', icon)),
      row(
        'Sizes',
        ...['sm', 'md', 'lg'].map((size) => `<kx-c-button size="${size}" label="Log a call"></kx-c-button>`),
        '<kx-c-button width="240" label="240 wide"></kx-c-button>',
      ),
      row('At the bottom', '<kx-c-button edge="bottom" chroming="solid" label="Show all 12 visits"></kx-c-button>'),
    ].join('');
    return undefined;
  },
};
