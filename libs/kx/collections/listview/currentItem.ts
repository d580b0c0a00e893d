import { FocusRing } from 'vdom-components/utils';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../kernel/dom/keyboardFocus.ts';
import { getLogicalChildPopup } from '../../kernel/dom/logicalTree.ts';
import { recentPointer } from '../../kernel/dom/recentInput.ts';
import { equals } from '../../kernel/keyUtils.ts';
import {
  handleActionablePrevTab,
  handleActionableTab,
  isEscapeKeyEvent,
  isF2KeyEvent,
  isTabKeyEvent,
} from '../common/dataCollectionUtils.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

/** How long the focus may be away from an item in whose controls the user works, in milliseconds. */
const timeToComeBack = 100;

/** The item on which keys act. It has the focus while the list has it, and is the list's only stop for the Tab key. */
export class CurrentItem {
  #item: ListItem | undefined;
  /** The user moves among the controls inside the item. */
  #isActionable = false;
  /** Its row is being redrawn. */
  #isSuspended = false;
  /** Ends waiting for the focus to come back. */
  #stopWaiting: (() => void) | undefined;
  readonly #ring = new FocusRing(
    (isShown) => this.#showRing(isShown),
    ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'F2', 'Escape'],
  );

  constructor(private readonly host: ListHost) {}

  listen(signal: AbortSignal): void {
    const { list } = this.host;
    list.tabIndex = 0;
    list.addEventListener('focusin', (event) => this.#handleFocus(event), { signal });
    list.addEventListener('focusout', (event) => this.#handleBlur(event), { signal });
    list.addEventListener('pointerdown', () => this.#ring.handlePointerDown(), { signal });
    list.addEventListener('keydown', ({ key }) => this.#ring.handleKeyDown(key), { signal });
    signal.addEventListener('abort', () => {
      this.#ring.destroy();
      this.#stopWaiting?.();
    });
  }

  get item(): ListItem | undefined {
    return this.#item;
  }

  get isActionable(): boolean {
    return this.#isActionable;
  }

  /** What the Tab key reaches of the list. */
  get tabStop(): HTMLElement {
    return this.#item && this.#hasFocus ? this.#item.focusElement : this.host.list;
  }

  /** Makes an item the current one, unless a listener objects. Returns whether it is that now. */
  choose(item: ListItem, event?: Event): boolean {
    if (!item.isFocusable) return false;
    const previous = this.#item;
    if (!previous || !equals(previous.key, item.key)) {
      const before = previous && { previousKey: previous.key, previousItem: previous.element };
      const detail = { key: item.key, item: item.element, ...before };
      if (!this.host.emit('beforeCurrentItem', event, detail)) return false;
      this.leaveControls();
      this.show(item);
      this.host.write({ currentItem: item.key }, event);
    }
    return true;
  }

  /** The same, and moves the focus to it. */
  focus(item: ListItem, event?: Event): boolean {
    if (!this.choose(item, event)) return false;
    const { focusElement } = item;
    this.host.list.tabIndex = -1;
    focusElement.tabIndex = 0;
    focusElement.focus({ preventScroll: true });
    return true;
  }

  /** Gives the focus back to an item that lost it for a moment, because it was moved. */
  giveBack(item: ListItem): void {
    this.#ring.keep(() => this.focus(item));
  }

  /** Shows which item is the current one, without telling anybody. */
  show(item: ListItem | undefined): void {
    const before = this.#item;
    if (before === item) return;
    const hadFocus = before?.focusElement === document.activeElement;
    before?.element.classList.remove('kx-listview-current-item');
    before?.focusElement.classList.remove('kx-focus', 'kx-focus-highlight');
    before?.focusElement.removeAttribute('tabindex');
    if (before) this.host.getForm().restoreLabel(before);
    this.#item = item;
    item?.element.classList.add('kx-listview-current-item');
    this.#showRing(this.#ring.isShown);
    if (!hadFocus) return;
    if (item) this.focus(item);
    else this.#rest();
  }

  /** Takes over what the page wrote into the option. */
  follow(): void {
    const key = this.host.read('currentItem');
    const item = key === null ? undefined : this.host.items.get(key);
    if (key !== null && !item?.isFocusable) return;
    this.show(item);
  }

  /** Called when all rows are about to be redrawn. */
  suspend(): void {
    const { list } = this.host;
    this.leaveControls();
    if (list !== document.activeElement && list.contains(document.activeElement)) list.focus({ preventScroll: true });
    this.#isSuspended = this.#item !== undefined;
    this.#item = undefined;
    list.tabIndex = 0;
  }

  /** Finds the current item among rows that have come. When these are all and it is not there, it is gone. */
  resume(areAll: boolean): void {
    if (!this.#item) this.follow();
    if (this.#item) this.#isSuspended = false;
    else if (this.#isSuspended && areAll) {
      this.#isSuspended = false;
      this.host.write({ currentItem: null });
    }
    if (this.host.list === document.activeElement) this.focusFirst();
  }

  /** The row of the current item was redrawn. */
  replace(item: ListItem, next: ListItem, hadFocus: boolean): void {
    if (item !== this.#item) return;
    this.leaveControls();
    this.show(next);
    if (hadFocus) this.focus(next);
  }

  /** The current item goes, and this one takes its place. */
  moveTo(neighbour: ListItem | undefined): void {
    const hadFocus = this.#item?.element.contains(document.activeElement);
    this.leaveControls();
    if (neighbour && this.choose(neighbour)) {
      if (hadFocus) this.focus(neighbour);
      return;
    }
    this.show(undefined);
    this.host.write({ currentItem: null });
    if (hadFocus) this.host.list.focus({ preventScroll: true });
  }

  /** The rows of a group can no longer be seen, so it stands for the current one among them. */
  leaveGroup(group: ListItem): void {
    if (this.#item && group.children?.contains(this.#item.element)) this.moveTo(group);
  }

  /** Called for the Tab key, which leads from the item out of the list and not through the controls of all others. */
  passOn(isBackwards: boolean): void {
    const { list } = this.host;
    if (this.#item) this.#item.focusElement.tabIndex = -1;
    disableAllFocusableElements(list);
    if (!isBackwards) return;
    // From there, the browser goes on to what stands before the list. Otherwise it would stop at what scrolls the list.
    list.tabIndex = 0;
    list.focus({ preventScroll: true });
  }

  /** Lets the Tab key move among the controls inside the item. */
  enterControls(): void {
    const item = this.#item;
    if (!item || this.#isActionable) return;
    enableAllFocusableElements(item.content);
    const [first] = getFocusableElementsInNode(item.content);
    if (!first) {
      disableAllFocusableElements(item.content);
      return;
    }
    this.#isActionable = true;
    if (!item.content.contains(document.activeElement)) first.focus();
    this.#showRing(false);
  }

  /** Called for keys while the user moves among the controls. Returns whether they mean anything there. */
  handleKeyInControls(event: KeyboardEvent): boolean {
    const { key, shiftKey } = event;
    if (!this.#item) return false;
    if (isTabKeyEvent(key))
      return (shiftKey ? handleActionablePrevTab : handleActionableTab)(event, this.#item.content);
    if (!isEscapeKeyEvent(key) && !isF2KeyEvent(key)) return false;
    this.leaveControls();
    return this.focus(this.#item, event);
  }

  leaveControls(): void {
    if (!this.#isActionable) return;
    this.#isActionable = false;
    if (this.#item) disableAllFocusableElements(this.#item.content);
  }

  #handleFocus({ target, relatedTarget }: FocusEvent): void {
    this.#stopWaiting?.();
    const { root, list } = this.host;
    const comesFromInside = relatedTarget instanceof Node && list.contains(relatedTarget);
    root.classList.add('kx-focus-ancestor');
    this.#ring.handleFocus(comesFromInside);
    if (!comesFromInside && !recentPointer()) this.focusFirst();
    else if (this.#item && target !== list) {
      list.tabIndex = -1;
      this.#item.focusElement.tabIndex = 0;
    }
  }

  /** Turns to the item on which the user was last, or else to the first selected one. Returns whether there is any. */
  focusFirst(): boolean {
    const focusable = this.host.items.shown.filter(({ isFocusable }) => isFocusable);
    const selected = focusable.find(({ element }) => element.classList.contains('kx-selected'));
    const item = this.#item ?? selected ?? focusable[0];
    return item !== undefined && this.focus(item);
  }

  #handleBlur({ relatedTarget }: FocusEvent): void {
    const { list, tasks } = this.host;
    if (relatedTarget instanceof Node && list.contains(relatedTarget)) return;
    this.#ring.handleBlur();
    if (!this.#isActionable) {
      this.#rest();
      return;
    }
    if (getLogicalChildPopup(list)) return;
    this.#stopWaiting?.();
    const end = tasks.begin('waiting for the focus to come back');
    const timer = setTimeout(() => {
      end();
      if (!this.#item?.element.contains(document.activeElement)) this.#rest();
    }, timeToComeBack);
    this.#stopWaiting = () => {
      clearTimeout(timer);
      end();
    };
  }

  /** The list is the stop for the Tab key until the focus comes back. */
  #rest(): void {
    this.leaveControls();
    this.host.root.classList.remove('kx-focus-ancestor');
    if (this.#item) {
      // A popup that was opened from the item gives the focus back to it.
      this.#item.focusElement.tabIndex = -1;
      this.host.getForm().restoreLabel(this.#item);
    }
    this.host.list.tabIndex = 0;
  }

  get #hasFocus(): boolean {
    return this.host.list.tabIndex < 0;
  }

  #showRing(isShown: boolean): void {
    const element = this.#item?.focusElement;
    const isWanted = isShown && !this.#isActionable;
    element?.classList.toggle('kx-focus', isWanted);
    element?.classList.toggle('kx-focus-highlight', isWanted);
  }
}
