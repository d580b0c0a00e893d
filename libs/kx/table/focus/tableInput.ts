import { isForInputMethod } from 'vdom-components/utils';
import { isActionableElement } from '../../kernel/dom/keyboardFocus.ts';
import { mayFocusBeInPopupOf } from '../../kernel/dom/logicalTree.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { TableHost } from '../host.ts';
import type { ActiveElement, TablePart } from '../parts.ts';
import type { TableActive } from './tableActive.ts';
import type { TableEditing } from './tableEditing.ts';
import { TableKeyboard } from './tableKeyboard.ts';
import { TablePointer } from './tablePointer.ts';

/** Time that the focus may take to move to another element in the table, in milliseconds. */
const focusMoveTimeout = 100;

/** Handles mouse, touch and keyboard input, and follows the focus. */
export class TableInput implements TablePart {
  readonly #keyboard: TableKeyboard;
  readonly #pointer: TablePointer;
  #leaveTimer: ReturnType<typeof setTimeout> | undefined;
  /** Whether the user's last input was a key. The table must not scroll under a pointer. */
  #usesKeyboard = false;

  constructor(
    private readonly host: TableHost,
    private readonly active: TableActive,
    private readonly editing: TableEditing,
  ) {
    this.#keyboard = new TableKeyboard(host, active, editing);
    this.#pointer = new TablePointer(host, active, editing, this.#keyboard);
  }

  attach(ended: AbortSignal): void {
    const { root, table } = this.host;
    // The application may have removed the table from the tab order.
    table.tabIndex = Number.parseInt(root.getAttribute('tabindex') ?? '', 10) === -1 ? -1 : 0;
    root.addEventListener('focusin', (event) => this.#enter(event), { signal: ended });
    root.addEventListener('focusout', (event) => this.#leave(event), { signal: ended });
    table.addEventListener('pointerdown', () => this.#setUsesKeyboard(false), { capture: true, signal: ended });
    table.addEventListener('keydown', () => this.#setUsesKeyboard(true), { capture: true, signal: ended });
    const handleKey = (event: KeyboardEvent) => {
      if (!event.defaultPrevented && !isForInputMethod(event) && this.#keyboard.handle(event)) {
        event.preventDefault();
        event.stopPropagation();
      }
    };
    table.addEventListener('keydown', handleKey, { signal: ended });
    ended.addEventListener('abort', () => {
      clearTimeout(this.#leaveTimer);
      this.#keyboard.ring.destroy();
    });
  }

  #setUsesKeyboard(usesKeyboard: boolean): void {
    this.#usesKeyboard = usesKeyboard;
  }

  connect(resources: AbortSignal): void {
    this.#pointer.listen(resources);
  }

  reset(): void {
    // The header and the row for a new record may stay, together with the control that has the focus.
    const { activeElement } = document;
    const { frame, parts } = this.host;
    if ([frame.headerRow, parts.addRow.element].some((row) => row?.contains(activeElement))) {
      this.#enterControls(activeElement);
    }
  }

  #enter({ target, relatedTarget }: FocusEvent): void {
    clearTimeout(this.#leaveTimer);
    const { active, editing, host } = this;
    // In the older layout, the table body scrolls and is a tab stop of its own. A pointer on it must focus the table
    // instead.
    if (target === host.frame.body && !this.#usesKeyboard) {
      active.focus();
      return;
    }
    const comesFromInside = relatedTarget instanceof Node && host.root.contains(relatedTarget);
    this.#keyboard.ring.handleFocus(comesFromInside);
    editing.handleFocus(target);
    if (target === host.table) {
      editing.setActionable(false, { keepsFocus: true });
      if (active.current) active.showRing(this.#keyboard.ring.isShown);
      else if (this.#keyboard.ring.isShown) active.resume();
      return;
    }
    this.#enterControls(target);
    // Browsers ignore that frozen columns may cover the focused input.
    const column = host.frame.columnAt(target);
    if (column !== undefined && this.#usesKeyboard) active.revealColumn(column);
  }

  #enterControls(target: EventTarget | null): void {
    const { active, editing } = this;
    if (!(target instanceof Element) || !isActionableElement(target)) return;
    const container = this.#findContainer(target);
    const isEdited = container?.type === 'row' && editing.row !== undefined && equals(editing.row.key, container.key);
    if (!container || isEdited) return;
    if (active.activate(container, { keepsScroll: true })) editing.setActionable(true, { keepsFocus: true });
  }

  #findContainer(target: Element): ActiveElement | undefined {
    const { rows, frame, parts } = this.host;
    const row = rows.containing(target);
    if (row) return { type: 'row', index: rows.indexOf(row), key: row.key };
    if (parts.addRow.element?.contains(target)) return { type: 'addRow' };
    if (parts.status.emptyRow?.contains(target)) return { type: 'noData' };
    const index = frame.columnAt(target);
    if (index === undefined || frame.body.contains(target)) return undefined;
    return { type: frame.footerRow.contains(target) ? 'footer' : 'header', index };
  }

  #leave({ relatedTarget }: FocusEvent): void {
    if (relatedTarget instanceof Node && this.host.root.contains(relatedTarget)) return;
    this.#keyboard.ring.handleBlur();
    this.#checkLater();
  }

  #checkLater(): void {
    clearTimeout(this.#leaveTimer);
    this.#leaveTimer = setTimeout(() => this.#checkWhetherUserLeft(), focusMoveTimeout);
  }

  #checkWhetherUserLeft(): void {
    const { host, active, editing } = this;
    if (active.hasFocus) return;
    // Popups that were opened from the table belong to it, such as the list of a select in a cell.
    if (mayFocusBeInPopupOf(host.root)) {
      this.#checkLater();
      return;
    }
    active.showRing(false);
    host.parts.announcer.clear();
    editing.setActionable(false, { keepsFocus: true });
    void editing.end();
  }
}
