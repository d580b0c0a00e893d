import { rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { isInUse, isTypingIn, whenTypingEnded } from '../../kernel/dom/isFormFieldTarget.ts';
import { containsFocus } from '../../kernel/dom/logicalTree.ts';
import { getPressedElement, whenNotPressed } from '../../kernel/dom/press.ts';
import { holdFocusedControl, isFocusReturning } from '../../kernel/dom/redrawnControl.ts';
import type { Item } from '../../providers/contract.ts';
import { UnsavedInput } from '../common/unsavedInput.ts';
import type { CurrentItem } from './currentItem.ts';
import type { Expansion } from './expansion.ts';
import { holdPosition } from './holdPosition.ts';
import { depthOf, type ItemPlace, type RowFactory } from './itemFactory.ts';
import type { ItemMaker } from './level.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem, ListItems } from './listItems.ts';
import { isInside } from './neighbours.ts';

interface MakerParts {
  readonly current: CurrentItem;
  readonly expansion: Expansion;
  readonly selection: {
    updateItems(items: readonly ListItem[]): void;
    /** Called with the keys of removed rows. */
    remove(keys: readonly unknown[]): void;
  };
  /** Returns whether a row can have children. Undefined in flat lists. */
  isGroup(row: Item): boolean | undefined;
  /** Called when a row was redrawn late, because the user was using it when it changed. */
  handleRedrawn?(): void;
}

/** Creates and removes items, and notifies all parts of the list. */
export class ListItemMaker implements ItemMaker {
  readonly items: ListItems;
  /** Elements of removed rows whose animation has ended. */
  readonly #leaving: HTMLElement[] = [];
  /** Rows that have changed while the user is typing in them or pressing them. */
  readonly #outdated = new WeakSet<ListItem>();
  readonly #unsavedInput = new UnsavedInput(
    () => this.host.read('data'),
    (content) => new Map([[undefined, this.factory.findText?.(content) ?? content]]),
  );

  constructor(
    private readonly host: ListHost,
    private readonly factory: RowFactory,
    private readonly parts: MakerParts,
  ) {
    this.items = host.items;
  }

  make(row: Item, place: ItemPlace): ListItem {
    return this.#register(this.factory.create(row, place));
  }

  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem {
    return this.#register(this.factory.adopt(element, place, children));
  }

  #register(item: ListItem): ListItem {
    this.items.add(item);
    this.parts.selection.updateItems([item]);
    this.parts.expansion.restore(item);
    this.#unsavedInput.restore(item, item.content);
    return item;
  }

  #drop(item: ListItem): void {
    this.#unsavedInput.hold(item, item.content);
    this.items.delete(item);
  }

  redraw(item: ListItem, row: Item, place: ItemPlace): void {
    // The element of a group also contains its rows. They stay if it's still a group.
    const redrawnPart = item.children && !place.isGroup ? item.element : item.content;
    // The user may be about to drag the row.
    if (isTypingIn(redrawnPart) || item.element.contains(getPressedElement() ?? null)) {
      Object.assign(item, row);
      this.#redrawLater(item, redrawnPart);
      return;
    }
    const { current } = this.parts;
    // The row may change again before the control that had the focus is drawn.
    const isReturning = isFocusReturning(item.content);
    const wasInControls = current.item === item && (current.isActionable || isReturning);
    const hadFocus = item.focusElement === document.activeElement && !isReturning;
    const returnToControl = hadFocus ? undefined : holdFocusedControl(item.content);
    if (item.children && place.isGroup) {
      this.#unsavedInput.hold(item, item.content);
      Object.assign(item, row);
      this.factory.redrawGroup(item, place);
      this.#unsavedInput.restore(item, item.content);
      // The links of navigation lists are part of the content.
      if (hadFocus) current.restoreFocus(item);
    } else {
      const wasFocusInside = item.element.contains(document.activeElement);
      const next = this.factory.create(row, place);
      for (const each of this.#withRowsBelow(item)) this.#drop(each);
      this.factory.clean(item.element);
      item.element.replaceWith(next.element);
      this.#register(next);
      current.replace(item, next, wasFocusInside);
    }
    const redrawn = this.items.get(row.metadata.key) ?? item;
    returnToControl?.(redrawn.content, (control) => {
      current.restoreControl(control);
      if (wasInControls) current.enterControls();
    });
    void this.host.animate(redrawn.element, 'update');
  }

  /** Redraws a row as soon as the user has stopped typing in it or pressing it. */
  #redrawLater(item: ListItem, redrawnPart: HTMLElement): void {
    if (this.#outdated.has(item)) return;
    this.#outdated.add(item);
    const redraw = async () => {
      // Lets the field report its value first.
      await undefined;
      this.#outdated.delete(item);
      if (!this.items.has(item)) return;
      this.redraw(item, item, this.#findPlace(item));
      this.parts.handleRedrawn?.();
    };
    if (isTypingIn(redrawnPart)) whenTypingEnded(redrawnPart, redraw);
    else void whenNotPressed(item.element).then(redraw);
  }

  /**
   * Returns the current place of an item. Since its row changed, the row may have moved to another group, or lost its
   * last child.
   */
  #findPlace(item: ListItem): ItemPlace {
    const index = this.items.siblingsOf(item).indexOf(item);
    return { index, parent: item.parent, isGroup: this.parts.isGroup(item) };
  }

  move(item: ListItem, list: HTMLElement, next: Element | null): void {
    const { activeElement } = document;
    const hadFocus = item.focusElement === activeElement;
    const isFocusInside = item.element.contains(activeElement);
    const isElsewhere = item.element.parentElement !== list;
    // Moving the row itself would take the focus from a field inside, and the browser would forget what is pressed.
    if (!isElsewhere && ((isFocusInside && !hadFocus) || isInUse(item.element))) moveOthers(item.element, next);
    // Keeps the focus. Otherwise, a field would report its unfinished text. Older browsers don't have this method.
    else if (isFocusInside && 'moveBefore' in list) list.moveBefore(item.element, next);
    else list.insertBefore(item.element, next);
    if (isElsewhere) this.#updateDepth(item);
    if (hadFocus) this.parts.current.restoreFocus(item);
    else if (isFocusInside && activeElement instanceof HTMLElement && activeElement !== document.activeElement)
      this.parts.current.restoreControl(activeElement);
  }

  enter({ element }: ListItem): void {
    void this.host.animate(element, 'add');
  }

  leave(items: readonly ListItem[], moved?: ReadonlySet<unknown>): void {
    if (items.length === 0) return;
    const { current } = this.parts;
    const isBeingRemoved = (item: ListItem) => items.some((removed) => item === removed || isInside(item, removed));
    if (current.item && isBeingRemoved(current.item)) {
      const neighbour = this.host.getPresentation().findNeighbour(current.item, isBeingRemoved);
      current.moveTo(neighbour, true);
    }
    // The user may be in a control of another row than the current one.
    if (items.some(({ element }) => containsFocus(element))) this.host.list.focus({ preventScroll: true });
    const all = items.flatMap((item) => this.#withRowsBelow(item));
    for (const item of all) this.#drop(item);
    const stillExists = (item: ListItem): boolean =>
      moved?.has(item.key) === true || (!items.includes(item) && item.parent !== undefined && stillExists(item.parent));
    for (const { key } of all.filter(stillExists)) this.items.elsewhere.add(key);
    this.deselect(all.filter((item) => !stillExists(item)).map(({ key }) => key));
    for (const { element } of items) void this.#removeElement(element);
  }

  deselect(keys: readonly unknown[]): void {
    if (keys.length === 0) return;
    this.parts.selection.remove(keys);
    this.#unsavedInput.forget(keys);
    for (const key of keys) this.items.elsewhere.delete(key);
  }

  holdPosition(moving: ReadonlySet<unknown>): () => void {
    return holdPosition(this.host, moving);
  }

  forget(element: HTMLElement): void {
    const { current } = this.parts;
    if (current.item && element.contains(current.item.element)) current.suspend();
    for (const item of [...this.items.all()]) if (element.contains(item.element)) this.#drop(item);
  }

  clear(list: HTMLElement): void {
    rememberItems(this.host.list);
    this.forget(list);
    this.factory.clean(list);
    list.replaceChildren();
  }

  #updateDepth(item: ListItem): void {
    for (const { focusElement, parent } of this.#withRowsBelow(item)) {
      if (focusElement.ariaLevel) focusElement.ariaLevel = String(depthOf(parent) + 1);
    }
  }

  #withRowsBelow(item: ListItem): readonly ListItem[] {
    return item.children ? [item, ...[...this.items.all()].filter((each) => isInside(each, item))] : [item];
  }

  async #removeElement(element: HTMLElement): Promise<void> {
    element.classList.add('kx-listview-item-remove');
    element.inert = true;
    const hasCollapsed = await this.host.tasks.run('removing an item', () => this.host.animate(element, 'remove'));
    // After the animation, the element has its height again. The rows below have already closed the gap.
    if (hasCollapsed) element.style.display = 'none';
    this.#leaving.push(element);
    if (this.#leaving.length > 1) return;
    // Removes rows that leave at the same time together, because measuring the scroll position takes time.
    await undefined;
    const restorePosition = holdPosition(this.host);
    for (const each of this.#leaving.splice(0)) {
      this.factory.clean(each);
      each.remove();
    }
    restorePosition();
  }
}

/** Puts an element before another one, or at the end, by moving the elements between them. */
function moveOthers(element: Element, next: Element | null): void {
  const siblings = [...(element.parentElement?.children ?? [])];
  const from = siblings.indexOf(element);
  const to = next ? siblings.indexOf(next) : siblings.length;
  if (from < to) element.before(...siblings.slice(from + 1, to));
  else element.after(...siblings.slice(to, from));
}
