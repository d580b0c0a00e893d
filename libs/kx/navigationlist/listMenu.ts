import { Menu } from '../controls/menu/menu.ts';
import { createWidget, removeNode } from '../widget/elementWidgets.ts';

export interface MenuLine {
  readonly label: string;
  readonly isDisabled?: boolean;
  /** Indentation level. */
  readonly depth?: number;
  choose(event: Event): void;
}

function makeLine({ label, isDisabled = false, depth = 0 }: MenuLine): HTMLElement {
  const line = document.createElement('li');
  const link = document.createElement('a');
  link.href = '#';
  for (let level = 1; level <= depth; level++) {
    const space = document.createElement('span');
    space.className = level < depth ? 'kx-navigationlist-hvitem-space' : 'kx-navigationlist-level-indicator';
    link.append(space);
  }
  link.append(label);
  line.append(link);
  line.classList.toggle('kx-disabled', isDisabled);
  return line;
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

  open(lines: readonly MenuLine[], launcher: HTMLElement, event?: Event): void {
    this.close();
    const element = document.createElement('ul');
    const byElement = new Map<unknown, MenuLine>(lines.map((line) => [makeLine(line), line]));
    for (const line of byElement.keys()) if (line instanceof Node) element.append(line);
    this.root.append(element);
    this.#element = element;
    this.#isOpen = true;
    const menu = createWidget(Menu, element, {
      select: (choice, { item }) => byElement.get(item)?.choose(choice),
      close: () => {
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
