import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../../kernel/dom/logicalTree.ts';
import type { ToolkitKeyboardEvent } from './keyboardEvent.ts';

/** Long enough for a popup to open, or for the focus to come back from one. */
const LEAVE_DELAY = 100;

/**
 * Buttons and links in items of a drawing, which a renderer of the application has made. A drawing is one stop of the Tab key, so
 * they are no stops, except in the item that the user has gone into: there Tab goes round among them until the focus leaves it.
 */
export class InnerControls {
  readonly #content: Element;
  readonly #onLeave: (() => void) | undefined;
  #item: Element | undefined;
  #listening: AbortController | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** The content is the element around all items. */
  constructor(content: Element, onLeave?: () => void) {
    this.#content = content;
    this.#onLeave = onLeave;
  }

  /** Whether the user is in an item, so that keys are for its controls and don't lead to other items. */
  isActive(): boolean {
    return this.#item !== undefined;
  }

  /** Takes all controls out of the tab order, also those that were drawn since the last time. */
  disable(): void {
    if (!this.#item) disableAllFocusableElements(this.#content);
  }

  /** Goes into an item, to its first control. False when it has none. */
  enter(item: Element): boolean {
    this.leave();
    this.disable();
    enableAllFocusableElements(item);
    const [first] = getFocusableElementsInNode(item);
    if (!first) return false;
    this.#item = item;
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    document.addEventListener('focusout', () => this.#checkLater(), { signal });
    first.focus();
    return true;
  }

  /** Lets the Tab key go round. Returns whether it is for the controls. */
  handleTab(event: ToolkitKeyboardEvent): boolean {
    if (!this.#item) return false;
    const controls = getFocusableElementsInNode(this.#item);
    const [from, to] = event.shiftKey ? [controls[0], controls.at(-1)] : [controls.at(-1), controls[0]];
    if (from === document.activeElement) {
      event.preventDefault();
      to?.focus();
    }
    return true;
  }

  leave(): void {
    clearTimeout(this.#timer);
    this.#listening?.abort();
    if (!this.#item) return;
    disableAllFocusableElements(this.#item);
    this.#item = undefined;
    this.#onLeave?.();
  }

  #checkLater(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#check(), LEAVE_DELAY);
  }

  /** Who is in a popup that a control has opened is still there. */
  #check(): void {
    const focused = document.activeElement;
    if (!focused || !this.#item || !isLogicalAncestorOrSelf(this.#item, focused)) this.leave();
  }
}
