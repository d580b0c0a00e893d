import { FocusRing } from 'vdom-components/utils';
import { isEventClickthroughDisabled, isFromDefaultSelector } from '../../collections/common/dataCollectionUtils.ts';
import {
  isEnterKeyEvent,
  isEscapeKeyEvent,
  isF2KeyEvent,
  isSpaceBarKeyEvent,
  isTabKeyEvent,
} from '../../collections/common/keyPredicates.ts';
import { handleActionablePrevTab, handleActionableTab } from '../../collections/common/tabCycle.ts';
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { KeyQueue } from '../../kernel/dom/keyQueue.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { typeByKey } from '../../kernel/dom/typeByKey.ts';
import type { TableHost } from '../host.ts';
import type { ActiveElement } from '../parts.ts';
import { moveDown, moveSideways, moveToEnd, moveUp, type TableShape, type Target } from './keys.ts';
import type { TableActive } from './tableActive.ts';
import type { TableEditing } from './tableEditing.ts';

const arrows = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Home', 'End'];

const isInRowExpander = (target: EventTarget | null) =>
  target instanceof Element && target.closest('.kx-rowexpander') !== null;

/** Whether a key is meant for a field: it types text, or leaves the field. */
const isForEditing = (event: KeyboardEvent) =>
  /^(?:.|Backspace|Delete|Enter|Escape|Tab)$/su.test(event.key) && (!isMetaKeyPressed(event) || event.key === 'a');

/** Moves through the table with the keyboard, and in and out of its rows. */
export class TableKeyboard {
  readonly ring = new FocusRing((isShown) => this.active.showRing(isShown), arrows);
  /** Keys for the row that opens next. */
  readonly #queue = new KeyQueue((event) => this.#handleQueued(event));
  /** Key of the row or column at the far end of the last selected range. */
  #rangeEnd: unknown;
  /** Column whose cell in the active row was last announced. */
  #announcedColumn: number | undefined;

  constructor(
    private readonly host: TableHost,
    private readonly active: TableActive,
    private readonly editing: TableEditing,
  ) {}

  /**
   * Sets the end from which Shift with an arrow key extends the selected range. By default, that's the active row or
   * column.
   */
  continueRange(end?: unknown): void {
    this.#rangeEnd = end;
  }

  /** Makes keys wait for the row that is about to open. Drops them if it doesn't. */
  waitFor(opening: Promise<boolean>): void {
    void this.#queue.waitFor(opening);
  }

  get isWaiting(): boolean {
    return this.#queue.isWaiting;
  }

  /** Calls back after the keys that wait for a row were handled, or immediately if there are none. */
  runInOrder(callback: () => void): void {
    this.#queue.runInOrder(callback);
  }

  /** Returns whether the key was handled. */
  handle(event: KeyboardEvent): boolean {
    // While the application is saving a row, users can return to its fields.
    const isForOpeningRow = !isFormFieldTarget(event.target) && isForEditing(event);
    if (isForOpeningRow && this.#queue.enqueue(event)) return true;
    const { active, editing, host } = this;
    const isIgnored = host.read('disabled') === true || this.isWaiting;
    if (isIgnored || isEventClickthroughDisabled(event, host.root)) return false;
    if (!editing.isActionable && !editing.row) active.revealReplacement(this.ring);
    this.ring.handleKeyDown(event.key);
    if (editing.row && host.rows.get(editing.row.key)?.element.contains(document.activeElement)) {
      return this.#handleInEdit(event);
    }
    if (editing.isActionable) return this.#handleInControls(event);
    return event.target === host.table && this.#handleInTable(event);
  }

  /** Handles a key as if the user had pressed it in the row that has opened in the meantime. */
  #handleQueued(event: KeyboardEvent): void {
    const { table } = this.host;
    const { activeElement } = document;
    if (!activeElement || !table.contains(activeElement)) return;
    if (!activeElement.dispatchEvent(new KeyboardEvent(event.type, event))) return;
    if (!isTabKeyEvent(event.key)) {
      typeByKey(event);
      return;
    }
    const controls = getFocusableElementsInNode(table);
    const index = controls.findIndex((control) => control === activeElement);
    controls[index + (event.shiftKey ? -1 : 1)]?.focus();
  }

  #handleInEdit(event: KeyboardEvent): boolean {
    const { editing, host } = this;
    const { key, shiftKey, target } = event;
    const last = host.columns.all.length - 1;
    const column = host.frame.columnAt(target) ?? 0;
    if (isEscapeKeyEvent(key) || isF2KeyEvent(key)) {
      void editing.end({ isCancelled: isEscapeKeyEvent(key), event });
      return true;
    }
    if (isEnterKeyEvent(key) && !(target instanceof HTMLTextAreaElement || target instanceof HTMLButtonElement)) {
      this.waitFor(editing.move(shiftKey ? -1 : 1, { next: column, stay: column }, event));
      return true;
    }
    if (!isTabKeyEvent(key) || !editing.row) return false;
    const row = host.rows.get(editing.row.key);
    const controls = row ? getFocusableElementsInNode(row.element) : [];
    if (document.activeElement !== (shiftKey ? controls[0] : controls.at(-1))) return false;
    const columnsAfter = shiftKey ? { next: last, stay: 0 } : { next: 0, stay: last };
    this.waitFor(editing.move(shiftKey ? -1 : 1, columnsAfter, event));
    return true;
  }

  #handleInControls(event: KeyboardEvent): boolean {
    const { editing, active } = this;
    const { key, shiftKey, target } = event;
    if (isTabKeyEvent(key)) {
      const { container } = editing;
      return container !== undefined && (shiftKey ? handleActionablePrevTab : handleActionableTab)(event, container);
    }
    if (isEscapeKeyEvent(key) || isF2KeyEvent(key)) {
      editing.setActionable(false);
      return true;
    }
    // After a click on a row's check box or expander, arrow keys continue from that row.
    const isOnRowControl = isFromDefaultSelector(event) || isInRowExpander(target);
    if (arrows.includes(key) && active.current && isOnRowControl) {
      editing.setActionable(false);
      this.#move(event, active.current);
      return true;
    }
    const isControl = target instanceof HTMLTextAreaElement || target instanceof HTMLButtonElement;
    if (!isEnterKeyEvent(key) || isControl || active.current?.type !== 'addRow') return false;
    this.waitFor(editing.submitAddRow(false, event));
    return true;
  }

  #handleInTable(event: KeyboardEvent): boolean {
    const { active, editing, host } = this;
    const { key, shiftKey } = event;
    if (isTabKeyEvent(key) || isFormFieldTarget(event.target)) return false;
    // The user may have clicked beside the fields of the edited row.
    if (isEscapeKeyEvent(key) && editing.row) {
      void editing.end({ isCancelled: true, event });
      return true;
    }
    const isMove = arrows.includes(key);
    if (!active.current && isMove) active.resume(event);
    const { current } = active;
    if (!current) return false;
    if (isMove) {
      this.#move(event, current);
      return true;
    }
    const isAction = isSpaceBarKeyEvent(key) || isEnterKeyEvent(key) || isF2KeyEvent(key);
    // The key must not change the row that has just taken the place of the user's one.
    if (isAction && current.type === 'row' && active.isUnexpected) return true;
    if (isSpaceBarKeyEvent(key)) return this.#select(current, event);
    if (isEnterKeyEvent(key)) return this.#handleEnter(current, event);
    if (isF2KeyEvent(key)) {
      if (current.type === 'row' && host.read('editMode') === 'rowEdit')
        this.waitFor(editing.begin(current.index, 0, event));
      else editing.setActionable(true);
      return true;
    }
    return isEscapeKeyEvent(key) && shiftKey;
  }

  #move(event: KeyboardEvent, from: ActiveElement): void {
    const { key, shiftKey } = event;
    const forward = getReadingDirection() === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const isSideways = key === 'ArrowLeft' || key === 'ArrowRight';
    const direction = key === 'ArrowDown' || key === forward ? 1 : -1;
    if (shiftKey && this.#extend(from, isSideways, direction)) return;
    this.#rangeEnd = undefined;
    const shape = this.#shape;
    if (isSideways && from.type === 'row') {
      this.#announcedColumn =
        this.#announcedColumn === undefined ? shape.firstColumn : shape.nextColumn(this.#announcedColumn, direction);
      this.host.parts.announcer.announceActive(this.#announcedColumn);
      return;
    }
    const target = this.#findTarget(event, from, direction, shape);
    if (target) this.#activate(target, event);
  }

  #findTarget(event: KeyboardEvent, from: Target, direction: 1 | -1, shape: TableShape): Target | undefined {
    const { key } = event;
    if (key === 'Home' || key === 'End') return moveToEnd(from, key === 'Home' ? 'first' : 'last', shape);
    if (key === 'ArrowLeft' || key === 'ArrowRight') return moveSideways(from, direction, shape);
    const isUp = key === 'ArrowUp';
    if (!isMetaKeyPressed(event)) return (isUp ? moveUp : moveDown)(from, shape);
    if (isUp) return shape.hasHeader ? { type: 'header', index: shape.firstColumn } : undefined;
    return shape.hasFooter ? { type: 'footer', index: shape.firstColumn } : undefined;
  }

  #activate(target: Target, event: Event): void {
    const { active, host } = this;
    this.#announcedColumn = undefined;
    if (target.type !== 'row') {
      active.activate(target, { event });
      return;
    }
    const row = host.rows.at(target.index);
    if (row && active.activate({ ...target, key: row.key }, { event })) active.focus();
    // There may be more rows to load after the last one.
    if (target.index === host.rows.length - 1) host.parts.data.fillViewport();
  }

  /** Shift with an arrow key selects a range that starts at the active row or column, which stays active. */
  #extend(from: ActiveElement, isSideways: boolean, direction: 1 | -1): boolean {
    const { host, active } = this;
    const axis = from.type === 'row' && !isSideways ? 'row' : from.type !== 'row' && isSideways ? 'column' : undefined;
    if (!axis || !('index' in from) || host.read('selectionMode')?.[axis] !== 'multiple') return false;
    const { rows, columns } = host;
    // Rows may have been added or removed in the meantime.
    const previousEnd = axis === 'row' ? rows.indexOfKey(this.#rangeEnd) : columns.indexOf(this.#rangeEnd);
    const start = previousEnd < 0 ? from.index : previousEnd;
    const next = axis === 'row' ? start + direction : this.#shape.nextColumn(start, direction);
    const end = Math.max(0, Math.min(next, (axis === 'row' ? rows.length : columns.all.length) - 1));
    this.#rangeEnd = axis === 'row' ? rows.at(end)?.key : columns.at(end)?.id;
    host.parts.selection.selectRange(axis, from.index, end);
    if (axis === 'row') active.revealRow(end);
    else active.revealColumn(end);
    return true;
  }

  #select(current: ActiveElement, event: Event): boolean {
    const { selection } = this.host.parts;
    if (current.type === 'row') selection.select({ row: this.host.rows.at(current.index) }, { isToggle: true });
    else if (current.type === 'header' && current.index < 0) selection.selectAll(event);
    else if ('index' in current && current.index >= 0) selection.select({ column: current.index }, { isToggle: true });
    return true;
  }

  #handleEnter(current: ActiveElement, event: Event): boolean {
    const { host, editing } = this;
    if (current.type === 'header') {
      if (current.index >= 0) host.parts.sorting.toggle(current.index, event);
    } else if (current.type === 'row') {
      if (host.read('editMode') === 'rowEdit') this.waitFor(editing.begin(current.index, 0, event));
      else {
        const row = host.rows.at(current.index);
        if (row) host.emit('rowAction', event, { context: host.createContext(row.element, row) });
        editing.setActionable(true);
      }
    } else if (current.type === 'addRow') {
      editing.setActionable(true);
    }
    return true;
  }

  get #shape(): TableShape {
    const { rows, frame, columns, parts } = this.host;
    const last = columns.all.length - 1;
    const firstColumn = this.active.firstVisibleColumn(0, 1) ?? 0;
    return {
      rowCount: rows.length,
      hasHeader: frame.hasHeader,
      hasFooter: frame.hasFooter,
      hasAddRow: parts.addRow.element !== undefined,
      firstColumn,
      lastColumn: this.active.firstVisibleColumn(last, -1) ?? last,
      nextColumn: (from, direction) => {
        const next = this.active.firstVisibleColumn(from + direction, direction);
        const isAtCheckBoxes = direction < 0 && next === undefined && this.host.hasSelectorColumn;
        return next ?? (isAtCheckBoxes ? -1 : from);
      },
    };
  }
}
