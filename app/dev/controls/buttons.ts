/*
 * Renders buttons in rows by building one string of markup and assigning it to the host. Most rows
 * show the same button in all chromings through createButtons, while the rows for sizes and menus
 * are written out. No listeners are attached, so pressing a button or a menu option runs no code
 * of this sample.
 */
import 'kxs/kxbutton';
import 'kxs/kxmenubutton';
import type { Piece } from '../piece.ts';

const chromings = ['callToAction', 'solid', 'outlined', 'borderless', 'danger'];
/**
 * The icon's name is the text of the span, so aria-hidden keeps screen readers from reading it out
 * beside the label.
 */
const icon = (name: string, slot = 'startIcon') =>
  `<span slot="${slot}" class="vkm-icon" aria-hidden="true">${name}</span>`;
const row = (title: string, ...buttons: readonly string[]) =>
  `<h3>${title}</h3><div class="workbench-row">${buttons.join('')}</div>`;

/**
 * All three menus share these options, so a change here shows in each of them. The option to share
 * holds a menu of its own, which makes a second level.
 */
const entries = `
  <kx-option>${icon('call_add')}Log a call</kx-option>
  <kx-option>${icon('calendar_add')}New appointment</kx-option>
  <kx-option disabled>${icon('edit')}Edit</kx-option>
  <kx-option>${icon('share')}Share
    <kx-menu><kx-option>With the team</kx-option><kx-option>With the customer</kx-option></kx-menu>
  </kx-option>
  <kx-option></kx-option>
  <kx-option>${icon('trash')}Delete</kx-option>`;

/**
 * The content is a function of the chroming, so a button can show the name of its own style: the
 * first one at rest reads "callToAction". Rows with a fixed label ignore the argument.
 */
const createButtons = (attributes: string, content: (chroming: string) => string) =>
  chromings.map((chroming) => `<kx-button chroming="${chroming}" ${attributes}>${content(chroming)}</kx-button>`);

export const piece: Piece = {
  title: 'Button elements',
  render(host) {
    host.innerHTML = [
      row('At rest', ...createButtons('', (chroming) => chroming)),
      row('Disabled', ...createButtons('disabled', (chroming) => chroming)),
      row('With icons', ...createButtons('', () => `${icon('phone')}Call`)),
      row('Icons only', ...createButtons('display="icons"', () => `${icon('phone')}Call`)),
      row(
        'Sizes of the theme',
        '<kx-button chroming="callToAction" class="vkm-button-small">In cards</kx-button>',
        '<kx-button chroming="callToAction" class="vkm-button-large">At login</kx-button>',
      ),
      row(
        'Menus',
        `<kx-menu-button>More${icon('caret_down', 'endIcon')}<kx-menu slot="menu">${entries}</kx-menu></kx-menu-button>`,
        `<kx-menu-button chroming="outlined">Sheet<kx-menu slot="menu" open-options.display="sheet">${entries}</kx-menu></kx-menu-button>`,
        `<kx-button>Long press<kx-menu slot="contextMenu">${entries}</kx-menu></kx-button>`,
      ),
    ].join('');
    return undefined;
  },
};
