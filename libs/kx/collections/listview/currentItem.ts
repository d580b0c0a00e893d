import { FocusRing } from 'vdom-components/utils';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../kernel/dom/keyboardFocus.ts';
import { containsFocus, getLogicalChildPopup, isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { recentPointer, recentTab } from '../../kernel/dom/recentInput.ts';
import { drawingTimeout, holdFocusedControl, whenControlsDrawn } from '../../kernel/dom/redrawnControl.ts';
import { Replacement } from '../../kernel/dom/replacement.ts';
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

/**
 * Time that the focus has to return to an item's controls before the user counts as having left them, in milliseconds.
 */
const focusReturnTime = 100;

/** An item that had the focus when it was removed. */
interface RemovedItem {
  readonly key: unknown;
  readonly wasInControls: boolean;
  readonly returnToControl: ReturnType<typeof holdFocusedControl>;
  /** Element that has the focus in the meantime. */
  readonly substitute: Element | null;
  readonly time: number;
}

/** Keys of the items before and after the current one. */
interface Surroundings {
  readonly before: readonly unknown[];
  readonly after: readonly unknown[];
}

/** The item that keys act on. It has the focus while the list has it, and is the list's only tab stop. */
export class CurrentItem {
  #item: ListItem | undefined;
  /** Whether the user is moving among the controls inside the item. */
  #isActionable = false;
  /** Set if there is no current item only because all rows are being redrawn. */
  #suspended: Surroundings | undefined;
  #isRestoringControl = false;
  #removed: RemovedItem | undefined;
  readonly #replacement = new Replacement();
  /** The item that the user has removed last. */
  #removedByUser: ListItem | undefined;
  /** Stops waiting for the focus to return. */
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
    list.addEventListener('keydown', ({ key }) => this.#handleKeyDown(key), { signal });
    signal.addEventListener('abort', () => {
      this.#ring.destroy();
      this.#stopWaiting?.();
    });
  }

  #handleKeyDown(key: string): void {
    if (!this.#isActionable) this.#replacement.reveal(this.#ring);
    this.#ring.handleKeyDown(key);
  }

  get item(): ListItem | undefined {
    return this.#item;
  }

  get isActionable(): boolean {
    return this.#isActionable;
  }

  /** Whether keys may still be meant for an item that was just removed. */
  get isUnexpected(): boolean {
    return this.#replacement.isUnexpected;
  }

  /** Call this when the user removes an item. The next key then acts on the one that takes its place. */
  expectRemoval(item: ListItem): void {
    this.#removedByUser = item;
  }

  /** The element of the list that the Tab key reaches. */
  get tabStop(): HTMLElement {
    return this.#item && this.#hasFocus ? this.#item.focusElement : this.host.list;
  }

  /** Makes an item the current one, unless a listener cancels that. Returns whether it's the current one now. */
  makeCurrent(item: ListItem, event?: Event): boolean {
    if (!item.isFocusable) return false;
    if (event) this.#replacement.forget();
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

  /** Like `makeCurrent`, but also moves the focus to the item. */
  focus(item: ListItem, event?: Event): boolean {
    if (!this.makeCurrent(item, event)) return false;
    const { focusElement } = item;
    this.host.list.tabIndex = -1;
    focusElement.tabIndex = 0;
    focusElement.focus({ preventScroll: true });
    return true;
  }

  /**
   * Returns the focus to an item that lost it for a moment, for example because it was moved. Doesn't change the focus
   * ring.
   */
  restoreFocus(item: ListItem): void {
    this.#ring.restoreFocus(() => this.focus(item));
  }

  /** Returns the focus to a control that lost it because its item was moved. */
  restoreControl(control: HTMLElement): void {
    this.#isRestoringControl = true;
    this.#ring.restoreFocus(() => control.focus({ preventScroll: true }));
    this.#isRestoringControl = false;
  }

  /** Marks an item as the current one. Fires no events and doesn't change the option. */
  show(item: ListItem | undefined): void {
    const previous = this.#item;
    if (previous === item) return;
    const hadFocus = previous?.focusElement === document.activeElement;
    previous?.element.classList.remove('kx-listview-current-item');
    previous?.focusElement.classList.remove('kx-focus', 'kx-focus-highlight');
    if (previous) this.host.getPresentation().restoreLabel(previous);
    this.#item = item;
    item?.element.classList.add('kx-listview-current-item');
    this.#showRing(this.#ring.isShown);
    if (hadFocus && item) this.focus(item);
    else if (hadFocus) this.#makeListTabStop();
    // Only now, because the browser takes the focus from an element that can't have it.
    previous?.focusElement.removeAttribute('tabindex');
  }

  /** Applies the option after the application has set it. */
  applyOption(): void {
    const key = this.host.read('currentItem');
    const item = key === null ? undefined : this.host.items.get(key);
    if (key !== null && !item?.isFocusable) return;
    this.show(item);
  }

  /** Call this before all rows are redrawn. */
  suspend(): void {
    const { list, items } = this.host;
    this.leaveControls();
    if (list !== document.activeElement && list.contains(document.activeElement)) list.focus({ preventScroll: true });
    const keys = items.shown.map(({ key }) => key);
    const index = items.shown.findIndex((item) => item === this.#item);
    this.#suspended = this.#item && { before: keys.slice(0, index), after: keys.slice(index + 1) };
    this.#item = undefined;
    list.tabIndex = 0;
  }

  /** Whether the current item has to be looked for, because all rows were redrawn. */
  get isSuspended(): boolean {
    return this.#suspended !== undefined;
  }

  /** Looks for the current item after rows were rendered. If its row was removed, a neighbor takes its place. */
  resume(areAll: boolean): void {
    if (!this.#item) this.applyOption();
    if (this.#item) this.#suspended = undefined;
    if (this.#suspended) this.#replaceLost(this.#suspended, areAll);
    else if (this.host.list === document.activeElement) this.focusFirst();
  }

  #replaceLost({ before, after }: Surroundings, areAll: boolean): void {
    const { list, items } = this.host;
    // If not even the next row is there, the current one may be among the rows that aren't loaded.
    const keys = areAll ? [...after, ...before.toReversed()] : after.slice(0, 1);
    const isCandidate = (item: ListItem) => item.isFocusable && items.shown.includes(item);
    const neighbour = keys.flatMap((key) => items.get(key) ?? []).find(isCandidate);
    if (!neighbour && !areAll) return;
    this.#suspended = undefined;
    const key = this.host.read('currentItem');
    if (neighbour && list === document.activeElement && this.focus(neighbour)) this.#noteReplacement(key);
    else this.host.write({ currentItem: null });
  }

  #noteReplacement(removedKey: unknown): void {
    if (!equals(removedKey, this.#removedByUser?.key)) this.#replacement.note();
  }

  /** Call this after the row of an item was redrawn. */
  replace(item: ListItem, next: ListItem, hadFocus: boolean): void {
    if (item === this.#item) {
      this.leaveControls();
      this.show(next);
    }
    if (hadFocus) this.focus(next);
  }

  /**
   * Call this before the current item is removed or hidden. Its neighbor, or another item, then becomes the current
   * one.
   */
  moveTo(neighbour: ListItem | undefined, isRemoved = false): void {
    const item = this.#item;
    const hadFocus = item !== undefined && containsFocus(item.element);
    const wasInControls = this.#isActionable;
    const returnToControl = item && hadFocus && isRemoved ? holdFocusedControl(item.content) : undefined;
    this.leaveControls();
    if (neighbour && this.makeCurrent(neighbour)) {
      if (hadFocus) this.focus(neighbour);
      if (hadFocus && isRemoved) this.#noteReplacement(item.key);
    } else {
      this.show(undefined);
      this.host.write({ currentItem: null });
      if (hadFocus) this.host.list.focus({ preventScroll: true });
    }
    this.#removed = item &&
      returnToControl && {
        key: item.key,
        wasInControls,
        returnToControl,
        substitute: document.activeElement,
        time: performance.now(),
      };
  }

  /**
   * Call this when a group expands. If the focused item was removed and is shown again, it has only moved to this
   * group, whose rows had to be loaded. It then gets the focus back, unless the user has moved on.
   */
  returnToRemoved(): void {
    const removed = this.#removed;
    if (!removed) return;
    const { key, wasInControls, returnToControl, substitute, time } = removed;
    const item = this.host.items.shown.find((each) => equals(each.key, key));
    const hasMovedOn = document.activeElement !== substitute || performance.now() - time > drawingTimeout;
    if (hasMovedOn || item) this.#removed = undefined;
    if (hasMovedOn || !item || !this.focus(item)) return;
    this.#replacement.forget();
    returnToControl(item.content, (control) => {
      this.restoreControl(control);
      if (wasInControls) this.enterControls();
    });
  }

  /** Call this when a group collapses. If the current item is inside, the group becomes the current one. */
  leaveGroup(group: ListItem): void {
    if (this.#item && group.children?.contains(this.#item.element)) this.moveTo(group);
  }

  /**
   * Call this when the user presses the Tab key. The focus then leaves the list, instead of moving to the controls of
   * other items.
   */
  leaveByTab(isBackwards: boolean): void {
    const { list } = this.host;
    if (this.#item) this.#item.focusElement.tabIndex = -1;
    disableAllFocusableElements(list);
    if (!isBackwards) return;
    // From there, the browser moves on to the element before the list. Otherwise it would stop at the list's scroller.
    list.tabIndex = 0;
    list.focus({ preventScroll: true });
  }

  /** Lets the Tab key move among the controls inside the item. */
  enterControls(): void {
    const item = this.#item;
    if (!item || this.#isActionable || this.#enterControlsOf(item)) return;
    void whenControlsDrawn(item.content).then(
      (isStillActive) => isStillActive && item === this.#item && this.#enterControlsOf(item),
    );
  }

  /** Returns false if the item has no controls. */
  #enterControlsOf({ content }: ListItem): boolean {
    enableAllFocusableElements(content);
    const [first] = getFocusableElementsInNode(content);
    if (!first) {
      disableAllFocusableElements(content);
      return false;
    }
    this.#isActionable = true;
    // The pressed field may have opened a popup, which then has the focus.
    if (!containsFocus(content) || content === document.activeElement) first.focus();
    this.#showRing(false);
    return true;
  }

  /** Handles a key while the user is moving among the controls. Returns whether it had an effect. */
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
    // From a closing popup, the focus returns to the control that opened it.
    const comesFromInside = relatedTarget instanceof Node && isLogicalAncestorOrSelf(list, relatedTarget);
    root.classList.add('kx-focus-ancestor');
    this.#ring.handleFocus(comesFromInside);
    const isReturning = comesFromInside || this.#isActionable || this.#isRestoringControl;
    const item = this.host.items.at(target);
    const isInControl = target instanceof Node && target !== item?.focusElement && item?.content.contains(target);
    if (!isReturning && !recentPointer()) {
      // Keyboard users reach controls only through their item. Without the Tab key, the application has focused this
      // one.
      if (!item || !isInControl || recentTab()) this.focusFirst();
      else if (this.makeCurrent(item)) this.enterControls();
    } else if (this.#item && target !== list) {
      list.tabIndex = -1;
      this.#item.focusElement.tabIndex = 0;
    }
  }

  /**
   * Focuses the current item, or else the first selected one, or else the first one. Returns false if there is none.
   */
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
      this.#makeListTabStop();
      return;
    }
    if (getLogicalChildPopup(list)) return;
    this.#stopWaiting?.();
    const end = tasks.begin('waiting for the focus to return');
    const timer = setTimeout(() => {
      end();
      if (!this.#item?.element.contains(document.activeElement)) this.#makeListTabStop();
    }, focusReturnTime);
    this.#stopWaiting = () => {
      clearTimeout(timer);
      end();
    };
  }

  /** Makes the list itself the tab stop until the focus returns. */
  #makeListTabStop(): void {
    this.leaveControls();
    this.host.root.classList.remove('kx-focus-ancestor');
    if (this.#item) {
      // The item must stay focusable, because a popup that was opened from it returns the focus to it.
      this.#item.focusElement.tabIndex = -1;
      this.host.getPresentation().restoreLabel(this.#item);
    }
    this.host.list.tabIndex = 0;
  }

  get #hasFocus(): boolean {
    return this.host.list.tabIndex < 0;
  }

  #showRing(isShown: boolean): void {
    const element = this.#item?.focusElement;
    const isVisible = isShown && !this.#isActionable;
    element?.classList.toggle('kx-focus', isVisible);
    element?.classList.toggle('kx-focus-highlight', isVisible);
  }
}
