import { FocusRing, isForInputMethod } from 'vdom-components/utils';
import { clickPressedItem, rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { findControl } from '../../kernel/dom/press.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { recentTab } from '../../kernel/dom/recentInput.ts';
import { drawingTimeout, holdFocusedControl } from '../../kernel/dom/redrawnControl.ts';
import { Replacement } from '../../kernel/dom/replacement.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ItemMetadata } from '../../providers/contract.ts';
import { moveByKey } from '../movement.ts';
import {
  handleActionablePrevTab,
  handleActionableTab,
  isArrowLeftKeyEvent,
  isArrowRightKeyEvent,
  isEnterKeyEvent,
  isEscapeKeyEvent,
  isEventClickthroughDisabled,
  isF2KeyEvent,
  isSpaceBarKeyEvent,
  isTabKeyEvent,
} from './dataCollectionUtils.ts';
import { findRowsInWindow } from './rowAtTop.ts';

export interface FocusedList {
  /** Contains the rows. */
  readonly element: HTMLElement;
  readonly rows: readonly HTMLElement[];
  /** Metadata of the rows, in the same order. */
  readonly metadata: readonly ItemMetadata[];
  /** Focusable element after the rows. */
  readonly end: HTMLElement;
  /** True for cards. They are next to each other, so the left and right arrow keys move between them. */
  readonly areCards?: boolean;
  /** Expands or collapses a group. */
  toggle?(row: HTMLElement): void;
}

const controls =
  'a, button, input, select, textarea, summary, [tabindex], [contenteditable=""], [contenteditable="true"]';
const editableControls = 'input, select, textarea, [contenteditable=""], [contenteditable="true"]';

const isGroup = (row: Element) => row.ariaExpanded !== null;

/** The current row before other rows were added or removed. */
interface RowBefore {
  readonly key: unknown;
  readonly index: number;
  /** The focused element inside. */
  readonly focused: Element | undefined;
  readonly isInControls: boolean;
  readonly returnToControl: ReturnType<typeof holdFocusedControl>;
}

/** A row that had the focus when it was removed. */
interface RemovedRow extends RowBefore {
  /** Element that has the focus in the meantime. */
  readonly substitute: Element | null;
  readonly time: number;
}

/**
 * Moves the keyboard focus between rows. The Tab key leaves the list, or moves between the controls of a row if the
 * user has entered them.
 */
export class RowFocus {
  readonly #ring = new FocusRing(() => this.#showRing(), ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']);
  #row: HTMLElement | undefined;
  #isInControls = false;
  #before: RowBefore | undefined;
  #removed: RemovedRow | undefined;
  readonly #replacement = new Replacement();

  constructor(private readonly list: FocusedList) {}

  listen(signal: AbortSignal): void {
    const { element } = this.list;
    element.addEventListener('focusin', (event) => this.#handleFocus(event), { signal });
    element.addEventListener('focusout', (event) => this.#handleBlur(event), { signal });
    element.addEventListener('pointerdown', () => this.#ring.handlePointerDown(), { passive: true, signal });
    const findKey = (target: EventTarget | null) => {
      const row = this.#rowAt(target);
      return row && this.list.metadata[this.list.rows.indexOf(row)]?.key;
    };
    // A row that moves to another group gets a new element.
    const findElement = (key: unknown) => this.#findRow(key);
    const getDrawn = () => findRowsInWindow(this.list.rows, (row) => row).map((row) => [findKey(row), row] as const);
    clickPressedItem(element, { findKey, findElement, getDrawn }, signal);
    element.addEventListener('click', (event) => this.#handleClick(event), { signal });
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    signal.addEventListener('abort', () => this.#ring.destroy());
  }

  /** Call this before rows are added or removed. */
  rememberFocus(): void {
    rememberItems(this.list.element);
    const row = this.#row;
    if (!row) return;
    const { activeElement } = document;
    // The focus may also be in a popup that was opened from the row.
    const focused = activeElement && isLogicalAncestorOrSelf(row, activeElement) ? activeElement : undefined;
    const index = this.list.rows.indexOf(row);
    this.#before = {
      key: this.list.metadata[index]?.key,
      index,
      focused,
      isInControls: this.#isInControls,
      returnToControl: holdFocusedControl(row),
    };
  }

  /** Call this after rows were added or removed. If the focused row is gone, the next one gets the focus. */
  restoreFocus(): void {
    if (this.list.element === document.activeElement && this.#ring.isShown) this.#focus(this.list.rows[0]);
    this.#returnToRemovedRow();
    const before = this.#before;
    if (!this.#row || !before) return;
    const { element, rows } = this.list;
    const { index, focused, isInControls } = before;
    if (this.#row.isConnected) {
      // Browsers take the focus from elements that are moved within the page.
      if (!(focused instanceof HTMLElement && focused.isConnected) || document.activeElement !== document.body) return;
      focused.focus({ preventScroll: true });
      this.#isInControls = isInControls;
      return;
    }
    this.#row = undefined;
    this.#isInControls = false;
    if (!focused) return;
    const next = rows[Math.min(index, rows.length - 1)];
    this.#replacement.note();
    if (next) this.#focus(next);
    else element.focus({ preventScroll: true });
    this.#removed = { ...before, substitute: document.activeElement, time: performance.now() };
  }

  /**
   * Returns the focus to a removed row that is drawn again: it has only moved to a group whose rows had to be loaded.
   * Does nothing if the user has moved on.
   */
  #returnToRemovedRow(): void {
    const removed = this.#removed;
    if (!removed) return;
    const { key, isInControls, returnToControl, substitute, time } = removed;
    const hasMovedOn = document.activeElement !== substitute || performance.now() - time > drawingTimeout;
    const row = this.#findRow(key);
    if (hasMovedOn || row) this.#removed = undefined;
    if (hasMovedOn || !row) return;
    this.#replacement.forget();
    this.#focus(row);
    returnToControl(row, (control) => {
      control.focus({ preventScroll: true });
      this.#isInControls = isInControls;
    });
  }

  #findRow(key: unknown): HTMLElement | undefined {
    return this.list.rows[this.list.metadata.findIndex((metadata) => equals(metadata.key, key))];
  }

  /** Returns the row that contains a node. */
  #rowAt(target: EventTarget | null): HTMLElement | undefined {
    let node = target instanceof Element ? target : null;
    while (node && node.parentElement !== this.list.element) node = node.parentElement;
    return node instanceof HTMLElement && this.list.rows.includes(node) ? node : undefined;
  }

  #handleFocus({ target, relatedTarget }: FocusEvent): void {
    const { element, rows } = this.list;
    const comesFromInside = relatedTarget instanceof Node && element.contains(relatedTarget);
    const row = this.#rowAt(target);
    // Shift+Tab from an element after the list would focus a control of the last row. Focuses the current row instead.
    const shouldRedirect = !comesFromInside && (!row || (target !== row && recentTab()));
    if (row && !shouldRedirect) this.#row = row;
    this.#ring.handleFocus(comesFromInside);
    this.#showRing();
    if (shouldRedirect && this.#ring.isShown) this.#focus(this.#row ?? row ?? rows[0]);
  }

  #handleBlur({ relatedTarget }: FocusEvent): void {
    // If the active element stays the same, the user has only switched to another window.
    const focused = relatedTarget ?? document.activeElement;
    if (focused instanceof Node && this.#row?.contains(focused)) return;
    this.#isInControls = false;
    this.#row?.classList.remove('kx-focus', 'kx-focus-highlight');
    if (!(relatedTarget instanceof Node && this.list.element.contains(relatedTarget))) this.#ring.handleBlur();
  }

  #handleClick(event: MouseEvent): void {
    const { target } = event;
    const row = this.#rowAt(target);
    if (!row || !(target instanceof Element) || isEventClickthroughDisabled(event, this.list.element)) return;
    const { activeElement } = document;
    const isInside = (element: Element | null | undefined): element is Element =>
      element instanceof Element && element !== row && isLogicalAncestorOrSelf(row, element);
    const control = [target.closest(controls), findControl(target)].find(isInside);
    // A click beside a field's text focuses the field, and a click on its icon can open a popup.
    const focused = isInside(activeElement) ? activeElement : undefined;
    this.#isInControls = (focused ?? control)?.matches(editableControls) ?? false;
    if (control) return;
    if (!focused) this.#focus(row);
    if (isGroup(row)) this.list.toggle?.(row);
  }

  #handleKey(event: KeyboardEvent): void {
    const row = this.#rowAt(event.target);
    if (!row || event.defaultPrevented || isForInputMethod(event)) return;
    if (!this.#isInControls) this.#replacement.reveal(this.#ring);
    this.#ring.handleKeyDown(event.key);
    const isHandled = this.#isInControls ? this.#handleKeyInControls(event, row) : this.#handleKeyOnRow(event, row);
    if (isHandled) event.preventDefault();
  }

  #handleKeyInControls(event: KeyboardEvent, row: HTMLElement): boolean {
    const { key, shiftKey } = event;
    if (isTabKeyEvent(key)) return (shiftKey ? handleActionablePrevTab : handleActionableTab)(event, row);
    if (!isEscapeKeyEvent(key) && !isF2KeyEvent(key)) return false;
    this.#isInControls = false;
    this.#focus(row);
    return true;
  }

  #handleKeyOnRow(event: KeyboardEvent, row: HTMLElement): boolean {
    const { key, shiftKey, target } = event;
    if (isTabKeyEvent(key)) {
      // From there, the browser moves on to the element before or after the list.
      (shiftKey ? this.list.element : this.list.end).focus({ preventScroll: true });
      return false;
    }
    const isAction = isEnterKeyEvent(key) || isSpaceBarKeyEvent(key);
    // The key must not change the row that has just taken the place of the user's one.
    if ((isF2KeyEvent(key) || (isAction && target === row)) && this.#replacement.isUnexpected) return true;
    if (isF2KeyEvent(key)) return this.#enterControls(row);
    if (target !== row) return false;
    if (isAction) {
      if (!isGroup(row)) return isEnterKeyEvent(key) && this.#enterControls(row);
      this.list.toggle?.(row);
      return true;
    }
    if (isGroup(row) && (isArrowLeftKeyEvent(key) || isArrowRightKeyEvent(key))) {
      if (isArrowLeftKeyEvent(key) === (row.ariaExpanded === 'true')) this.list.toggle?.(row);
      return true;
    }
    return this.#move(key, row);
  }

  #move(key: string, from: HTMLElement): boolean {
    const { rows, areCards } = this.list;
    if (areCards && !isArrowLeftKeyEvent(key) && !isArrowRightKeyEvent(key)) return false;
    const layout = { count: rows.length, columns: areCards ? 1 : undefined, direction: getReadingDirection() };
    const { to } = moveByKey(key, rows.indexOf(from), layout) ?? {};
    const row = typeof to === 'number' ? rows[to] : undefined;
    if (!row) return false;
    this.#replacement.forget();
    this.#focus(row);
    row.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    return true;
  }

  #enterControls(row: HTMLElement): boolean {
    const [first] = getFocusableElementsInNode(row).filter((control) => control !== row);
    if (!first) return false;
    this.#isInControls = true;
    first.focus();
    this.#showRing();
    return true;
  }

  #focus(row: HTMLElement | undefined): void {
    if (!row) return;
    row.tabIndex = -1;
    row.focus({ preventScroll: true });
  }

  #showRing(): void {
    const isShown = this.#ring.isShown && this.#row === document.activeElement;
    this.#row?.classList.toggle('kx-focus', isShown);
    this.#row?.classList.toggle('kx-focus-highlight', isShown);
  }
}
