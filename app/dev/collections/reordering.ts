/*
 * Shows a day's visits as rows or cards that can be reordered by dragging or through a context
 * menu. The list reports a move with an event, and the handler in makeVisits works out the new
 * order and writes it to the observable array behind the data provider. Switching the display
 * builds a new list, which starts again in the original order.
 */
import { createDemoData } from 'definition';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxlistview';
import type { ItemContext } from 'kxs/kxlistview';
import type { DropPosition } from 'kxs/kxlistviewdnd';
import 'kxs/kxmenu';
import { observableArray } from 'kxs/kxobservable';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

type List = HTMLElementTagNameMap['kx-list-view'];

const accounts = createDemoData({ accounts: 24 }).accounts ?? [];

function renderer({ data, parentElement }: ItemContext): void {
  const { OrganizationName: name, City: city } = Object(data);
  const grip = make('span', { className: 'kx-listview-drag-handle vkm-icon', ariaHidden: 'true' }, 'grip');
  parentElement.append(
    make('div', { className: 'dev-lists-visit' }, make('div', {}, name, make('small', {}, city)), grip),
  );
}

function makeMenu(): HTMLElement {
  const menu = make('kx-menu', { slot: 'contextMenu' });
  for (const command of ['cut', 'paste-before', 'paste-after']) {
    const option = make('kx-option');
    // Marks each option with the list view command it stands for, such as 'kx-listview-cut'. The
    // options get no text here.
    option.dataset.kxCommand = `kx-listview-${command}`;
    menu.append(option);
  }
  return menu;
}

/** Creates a list of a day's visits that the user can reorder. */
function makeVisits(display: 'list' | 'card'): List {
  const visits = observableArray(accounts.slice(0, 12));
  const list = Object.assign(document.createElement('kx-list-view'), {
    data: new ArrayDataProvider(visits, { keyAttributes: 'PartyId' }),
    display,
    item: { renderer },
    selectionMode: 'multiple' as const,
    dnd: { reorder: { items: 'enabled' as const } },
  });
  list.ariaLabel = 'Today’s visits';
  list.append(makeMenu());
  list.addEventListener('kxReorder', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { items, position, reference }: Reorder = event.detail;
    // The event names elements, while the data is matched by key, so each element is translated
    // through its context.
    const keyOf = (element: HTMLElement) => Object(list.getContextByNode(element)).key;
    const movedKeys = items.map(keyOf);
    // The moved visits are taken out first, so that the index below counts only those that stay.
    // Moving A after C in A, B, C, D leaves B, C, D; C is at 1, so A goes in at 2, which gives B,
    // C, A, D.
    const otherVisits = visits.value.filter(({ PartyId }) => !movedKeys.includes(PartyId));
    const insertIndex =
      otherVisits.findIndex(({ PartyId }) => PartyId === keyOf(reference)) + (position === 'after' ? 1 : 0);
    // Filtering the current order keeps several moved visits in the sequence they had, whatever
    // the order of items in the event.
    const movedVisits = visits.value.filter(({ PartyId }) => movedKeys.includes(PartyId));
    // toSpliced returns a new array and leaves otherVisits as it is.
    visits.value = otherVisits.toSpliced(insertIndex, 0, ...movedVisits);
  });
  return list;
}

interface Reorder {
  readonly items: readonly HTMLElement[];
  readonly position: DropPosition;
  readonly reference: HTMLElement;
}

export const piece: Piece = {
  title: 'Lists whose items can be reordered',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-lists' }, makeVisits('list'));
    const show = (label: string) => container.replaceChildren(makeVisits(label === 'Cards' ? 'card' : 'list'));
    host.append(choice(['Rows', 'Cards'], show), container);
    return () => container.replaceChildren();
  },
};
