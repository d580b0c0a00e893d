/*
 * Shows tiles with a button that opens a menu of actions for that tile. The tiles share one sheet,
 * and `render` gives it the actions, the title and the tile's id when the button is clicked. The
 * chosen action, and the choice below it if there is one, come back through the callback and are
 * written to the output.
 */
import type { MenuAction } from '../../kestrix-composites/kx-vkm/contextual-action-sheet/index.ts';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/contextual-action-sheet/index.ts';

/**
 * Choosing this action leads to a second step, with a question and its own two actions.
 */
const remove = {
  label: 'Delete',
  icon: 'trash',
  children: {
    text: 'Delete this record? You can’t undo this.',
    childActions: [
      { label: 'Delete', icon: 'check' },
      { label: 'Keep', icon: 'close' },
    ],
  },
};

/**
 * Unlike `remove`, this one has no text for its second step, and it sets `hiddenParent`.
 */
const respond = {
  label: 'Respond',
  icon: 'calendar',
  children: { hiddenParent: true, childActions: [{ label: 'Accept' }, { label: 'Decline' }] },
};

/**
 * The keys serve as headings of the tiles and as titles of the menus.
 */
const samples: Readonly<Record<string, readonly MenuAction[]>> = {
  'Kerrigan Cold Storage': [
    { label: 'Log a call', icon: 'call_add' },
    { label: 'New appointment', icon: 'calendar_add' },
    { label: 'Edit', icon: 'edit' },
    { label: 'Share', icon: 'share' },
    remove,
  ],
  'Actions with further choices': [remove, respond],
  'One action': [{ label: 'Try again', icon: 'sync' }],
  'Donaudampfschifffahrtsgesellschaft with long texts, and many': Array.from({ length: 12 }, (_, index) => ({
    label: `Send the Elektrizitätenhauptbetriebswerk its reminder number ${index + 1}`,
    icon: 'email',
  })),
};

export const piece: Piece = {
  title: 'Card menu',
  render(host) {
    const sheet = document.createElement('kx-vkm-contextual-action-sheet');
    const answer = make('output');
    const cards = Object.entries(samples).map(([title, items], index) => {
      // The id is built from the index, since the titles contain spaces and commas. The tile's
      // `id` and the menu's `parentId` have to be the same.
      const id = `menu-card-${index}`;
      const onclick = () =>
        sheet.open({
          items,
          title,
          parentId: id,
          // Actions without a second step have no `childActionSelected`, so only their own label
          // is shown.
          callback: ({ label, childActionSelected }) =>
            answer.replaceChildren(`${label} ${childActionSelected?.label ?? ''}`),
        });
      const opener = button('Open the menu', onclick);
      opener.classList.add('card-contextual-actions');
      return make('div', { id, className: 'workbench-tile' }, make('strong', {}, title), opener);
    });
    host.append(make('div', { className: 'workbench-log' }, ...cards), answer, sheet);
    return undefined;
  },
};
