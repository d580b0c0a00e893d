/*
 * Shows a list of entries as a menu below a launcher and calls the chosen entry's `choose`. Each
 * `open` builds a new element inside the root, hands it to the menu widget and keeps a map from
 * list items back to entries. `close` removes that element again, and so does aborting the signal.
 */
import { Menu } from '../controls/menu/menu.ts';
import { createWidget, removeNode } from '../widget/elementWidgets.ts';

export interface MenuEntry {
  readonly label: string;
  readonly isDisabled?: boolean;
  /** Indentation level. */
  readonly depth?: number;
  choose(event: Event): void;
}

function createListItem({ label, isDisabled = false, depth = 0 }: MenuEntry): HTMLElement {
  const listItem = document.createElement('li');
  const link = document.createElement('a');
  link.href = '#';
  // Depth 3 gives two spacers followed by one level indicator, depth 1 just the indicator, and
  // depth 0 nothing.
  for (let level = 1; level <= depth; level++) {
    const space = document.createElement('span');
    space.className = level < depth ? 'kx-navigationlist-hvitem-space' : 'kx-navigationlist-level-indicator';
    link.append(space);
  }
  link.append(label);
  listItem.append(link);
  listItem.classList.toggle('kx-disabled', isDisabled);
  return listItem;
}

/** Menu of a navigation list, created again each time it opens. */
export class ListMenu {
  #element: HTMLElement | undefined;
  #isOpen = false;

  constructor(
    private readonly root: HTMLElement,
    signal: AbortSignal,
  ) {
    signal.addEventListener('abort', () => this.close());
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  open(entries: readonly MenuEntry[], launcher: HTMLElement, event?: Event): void {
    this.close();
    const element = document.createElement('ul');
    // The menu reports a choice as a list item, so the items serve as keys to find the entry.
    const entriesByElement = new Map<unknown, MenuEntry>(entries.map((entry) => [createListItem(entry), entry]));
    for (const listItem of entriesByElement.keys()) if (listItem instanceof Node) element.append(listItem);
    this.root.append(element);
    this.#element = element;
    this.#isOpen = true;
    const menu = createWidget(Menu, element, {
      select: (choice, { item }) => entriesByElement.get(item)?.choose(choice),
      close: () => {
        // An older menu may report its closing after a newer one has opened. It must not mark the
        // newer one as closed.
        if (element === this.#element) this.#isOpen = false;
      },
    });
    const position = { my: 'end top', at: 'end bottom' };
    menu.open(event, { launcher, position, initialFocus: 'firstItem' });
  }

  close(): void {
    this.#isOpen = false;
    const element = this.#element;
    this.#element = undefined;
    if (element) removeNode(element);
  }
}
