/*
 * Turns list elements that are already in the page into items, descending into nested lists, and
 * records an undo step for each element. Nothing is fetched, so it is ready from the start and has
 * no more rows. Destroying it runs the undo steps to put the markup back.
 */
import { SavedAttributes } from '../../../widget/savedAttributes.ts';
import type { ListItem } from '../listItems.ts';
import type { ContentHandler, ContentOwner } from './contentHandler.ts';

/** The application may change these classes and then refresh the list. Restoring the markup must keep such changes. */
const changeableClasses = ['kx-disabled', 'kx-removable'];

/** Turns the markup inside a list into items, and restores it at the end. Nested lists become groups. */
export class StaticContentHandler implements ContentHandler {
  readonly isReady = true;
  readonly hasMore = false;
  readonly isHierarchical: boolean;
  readonly #undoSteps: (() => void)[] = [];

  constructor(private readonly owner: ContentOwner) {
    this.isHierarchical = owner.host.list.querySelector(':scope > li > ul') !== null;
  }

  start(): void {
    this.#decorate(this.owner.host.list);
    this.owner.handleRendered();
  }

  checkViewport(): void {}

  async expand(): Promise<boolean> {
    return true;
  }

  destroy(): void {
    this.owner.maker.forget(this.owner.host.list);
    // A row's step is pushed before those of its children, so reversing restores the innermost
    // rows first.
    for (const undo of this.#undoSteps.reverse()) undo();
  }

  #decorate(list: Element, parent?: ListItem): void {
    const elements = [...list.children].filter((element) => element instanceof HTMLLIElement);
    for (const [index, element] of elements.entries()) {
      const children = element.querySelector<HTMLElement>(':scope > ul');
      const savedAttributes = [element, children].flatMap((each) => (each ? new SavedAttributes(each) : []));
      const nodes = [...element.childNodes];
      this.#undoSteps.push(() => {
        // Read before the attributes are restored. If kx-disabled was added later and restoring
        // drops it, the toggle below sets it again.
        const states = changeableClasses.map((name) => [name, element.classList.contains(name)] as const);
        element.replaceChildren(...nodes);
        for (const attributes of savedAttributes) attributes.restore();
        for (const [name, isSet] of states)
          if (element.classList.contains(name) !== isSet) element.classList.toggle(name);
      });
      // In a flat list this is undefined; once any top-level row has a nested list, rows without
      // one get false.
      const isGroup = this.isHierarchical ? children !== null : undefined;
      const item = this.owner.maker.adopt(element, { index, parent, isGroup }, children);
      if (children) this.#decorate(children, item);
    }
  }
}
