import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../../kernel/dom/logicalTree.ts';
import type { ToolkitKeyboardEvent } from './keyboardEvent.ts';

/** Long enough for a popup to open, or for the focus to return from one, in milliseconds. */
const LEAVE_DELAY = 100;

/**
 * Buttons and links that an application's renderer has created in items of a drawing. The whole drawing is a single tab
 * stop, so they aren't tab stops themselves. The exception is the item that the user has entered: Tab cycles through
 * its controls until the focus leaves it.
 */
export class InnerControls {
  readonly #content: Element;
  readonly #onLeave: (() => void) | undefined;
  #item: Element | undefined;
  #listeners: AbortController | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `content` is the element around all items. */
  constructor(content: Element, onLeave?: () => void) {
    this.#content = content;
    this.#onLeave = onLeave;
  }

  /**
   * Whether the user has entered an item. Its controls then handle the keys, so arrow keys don't move to other items.
   */
  isActive(): boolean {
    return this.#item !== undefined;
  }

  /** Removes all controls from the tab order, including those drawn since the last call. */
  disable(): void {
    if (!this.#item) disableAllFocusableElements(this.#content);
  }

  /** Enters an item by focusing its first control. Returns false if it has none. */
  enter(item: Element): boolean {
    this.leave();
    this.disable();
    enableAllFocusableElements(item);
    const [first] = getFocusableElementsInNode(item);
    if (!first) return false;
    this.#item = item;
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    document.addEventListener('focusout', () => this.#checkLater(), { signal });
    first.focus();
    return true;
  }

  /** Cycles through the controls with Tab. Returns whether the key is for the controls. */
  handleTab(event: ToolkitKeyboardEvent): boolean {
    if (!this.#item) return false;
    const controls = getFocusableElementsInNode(this.#item);
    const [lastInCycle, firstInCycle] = event.shiftKey
      ? [controls[0], controls.at(-1)]
      : [controls.at(-1), controls[0]];
    if (lastInCycle === document.activeElement) {
      event.preventDefault();
      firstInCycle?.focus();
    }
    return true;
  }

  leave(): void {
    clearTimeout(this.#timer);
    this.#listeners?.abort();
    if (!this.#item) return;
    disableAllFocusableElements(this.#item);
    this.#item = undefined;
    this.#onLeave?.();
  }

  #checkLater(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#leaveIfFocusLeft(), LEAVE_DELAY);
  }

  /** A popup that a control has opened counts as a part of the item. */
  #leaveIfFocusLeft(): void {
    const focused = document.activeElement;
    if (!focused || !this.#item || !isLogicalAncestorOrSelf(this.#item, focused)) this.leave();
  }
}
