import { Deferred } from '../../kernel/deferred.ts';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../kernel/dom/keyboardFocus.ts';
import { containsFocus, findLogicalPlace } from '../../kernel/dom/logicalTree.ts';
import { whenControlsDrawn } from '../../kernel/dom/redrawnControl.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { EditingPart } from '../parts.ts';
import type { TableRow } from '../rows.ts';
import type { RowPlace } from '../tableOptions.ts';

interface EditEnd {
  readonly isCancelled?: boolean;
  readonly event?: Event | undefined;
}

interface Answer {
  /** False if a listener objects, or needs time to decide. */
  readonly isAcceptedNow: boolean;
  readonly isAccepted: Promise<boolean>;
}

interface EndRequest extends Answer {
  readonly edited: NonNullable<EditingPart['row']>;
  readonly isCancelled: boolean;
  readonly returnToField: () => void;
}

/** Lets users focus the controls in rows, and switches rows to edit mode. */
export class TableEditing implements EditingPart {
  #row: EditingPart['row'];
  #cell: Element | undefined;
  readonly #enqueue = createTaskQueue();
  /** The row that the application wants to edit. */
  #requestedRow: RowPlace | null = null;
  /** The edited row, from the time when listeners are asked whether its edit may end. Undefined if one has objected. */
  #endingRow: EditingPart['row'];
  /** The edited row, if listeners were already asked to end its edit because the table no longer has the row. */
  #missingRow: EditingPart['row'];
  #ended = new Deferred<void>();
  isActionable = false;
  isPending = false;

  constructor(private readonly host: TableHost) {}

  get row(): EditingPart['row'] {
    return this.#row;
  }

  reset(): void {
    this.isActionable = false;
    // The row stays in edit mode while everything around it is rendered again, unless editing is now disabled.
    if (this.#row && this.host.read('editMode') !== 'rowEdit') void this.end();
  }

  /** Element that the user is working in: a row, or the whole header or footer. */
  get container(): HTMLElement | undefined {
    const { frame, rows, parts } = this.host;
    const { current } = parts.active;
    if (current?.type === 'header') return frame.headerRow;
    if (current?.type === 'footer') return frame.footerRow;
    if (current?.type === 'row') return rows.at(current.index)?.element;
    return current?.type === 'addRow' ? parts.addRow.element : parts.status.emptyRow;
  }

  setActionable(isActionable: boolean, { keepsFocus = false } = {}): void {
    const { container } = this;
    if (isActionable === this.isActionable || !container) return;
    if (isActionable) {
      void this.#enterControls(container, keepsFocus);
      return;
    }
    this.isActionable = false;
    if (!keepsFocus && container.contains(document.activeElement)) this.host.parts.active.focus();
    if (!(this.#row && this.host.rows.get(this.#row.key)?.element === container))
      disableAllFocusableElements(container);
  }

  /** Resolves to false if the container has no controls. */
  async #enterControls(container: HTMLElement, keepsFocus = false): Promise<boolean> {
    const enter = () => this.#enterDrawnControls(container, keepsFocus);
    return enter() || ((await whenControlsDrawn(container)) && enter());
  }

  #enterDrawnControls(container: HTMLElement, keepsFocus: boolean): boolean {
    enableAllFocusableElements(container);
    const [first] = getFocusableElementsInNode(container);
    if (!first) return false;
    this.isActionable = true;
    this.host.parts.announcer.clear();
    if (!keepsFocus) first.focus();
    return true;
  }

  async begin(index: number, column: number, event?: Event): Promise<boolean> {
    const key = this.host.rows.at(index)?.key;
    const savedRow = this.isPending ? this.#row : undefined;
    // If the application refuses the edit that is ending now, the user has to correct it first.
    const mayBegin = () => savedRow === undefined || savedRow !== this.#row;
    return key !== undefined && this.#runInOrder(async () => mayBegin() && this.#begin(key, column, event));
  }

  async end(options: EditEnd = {}): Promise<boolean> {
    return this.isPending ? false : this.#runInOrder(() => this.#end(options));
  }

  async whenEnded(): Promise<void> {
    if (this.#row) await this.#ended.promise;
  }

  leaveMissingRow(): boolean {
    const edited = this.#row;
    const row = edited && this.host.rows.get(edited.key);
    if (!edited || edited === this.#missingRow) return !edited;
    this.#missingRow = edited;
    // While the application is saving the row, it can still refuse the input.
    if (this.isPending) return false;
    if (row) {
      const request = this.#requestEnd(edited, row);
      if (!request.isAcceptedNow) {
        void this.#runInOrder(() => this.#completeEnd(request));
        return false;
      }
    }
    this.#setRow(undefined);
    return true;
  }

  abandon(): void {
    if (!this.#row) return;
    const { rows, createContext, emit, parts, tasks } = this.host;
    const row = rows.get(this.#row.key);
    // Inputs commit their value when they lose the focus.
    if (row && containsFocus(row.element)) parts.active.focus();
    // If the edit is already ending, listeners have the input.
    if (row && this.#row !== this.#endingRow) {
      const accept = (work: Promise<unknown>) =>
        void tasks
          .run('canceling the edit of a deleted row', () => work)
          .catch((reason) => Logger.error('Failed to cancel the edit of a deleted row:', reason));
      const rowContext = createContext(row.element, row);
      emit('beforeRowEditEnd', undefined, { rowContext, cancelEdit: true, accept });
    }
    this.#setRow(undefined);
  }

  async applyEditRow(place: RowPlace | null): Promise<void> {
    const { rows, parts, read } = this.host;
    if (read('editMode') !== 'rowEdit') return;
    this.#requestedRow = place;
    const { rowKey, rowIndex } = place ?? {};
    const hasKey = rowKey !== undefined && rowKey !== null;
    if (!hasKey && (rowIndex ?? -1) < 0) {
      await this.end();
      return;
    }
    const find = () => (hasKey ? rows.indexOfKey(rowKey) : (rowIndex ?? -1));
    if (!rows.at(find())) await parts.scrollPosition.scrollToRequested(place);
    if (this.#requestedRow === place && !(await this.begin(find(), 0))) this.#writeEditRow();
  }

  async submitAddRow(isCancelled: boolean, event?: Event): Promise<boolean> {
    const { parts, queue } = this.host;
    const pendingWork: Promise<unknown>[] = [];
    const detail = { cancelAdd: isCancelled, accept: (work: Promise<unknown>) => void pendingWork.push(work) };
    if (!this.host.emit('beforeRowAddEnd', event, detail)) return false;
    this.setActionable(false);
    parts.active.focus();
    const uncover = pendingWork.length > 0 ? parts.status.coverAddRow() : undefined;
    const isAccepted = await Promise.all(pendingWork).then(
      () => true,
      (reason) => {
        Logger.info('The application rejected a new row:', reason);
        return false;
      },
    );
    uncover?.();
    // If the row is rejected, the user's input stays.
    if (isAccepted) await queue.add(() => parts.addRow.draw());
    if (!parts.addRow.element) return false;
    parts.active.activate({ type: 'addRow' }, { keepsScroll: true });
    const isOpen = (!isAccepted || !isCancelled) && (await this.#enterControls(parts.addRow.element));
    return isAccepted && isOpen;
  }

  /**
   * Runs edits one after another. If an edit began before the previous one has ended, both rows would stay in edit
   * mode.
   */
  #runInOrder(work: () => Promise<boolean>): Promise<boolean> {
    return this.host.tasks.run('editing a row', () => this.#enqueue(work));
  }

  async #begin(key: unknown, column: number, event: Event | undefined): Promise<boolean> {
    const { host } = this;
    if (host.read('editMode') !== 'rowEdit') return false;
    if (this.#row && !equals(this.#row.key, key) && !(await this.#end({ event }))) {
      if (!this.#isInRow(this.#row.key)) this.focusColumn(0);
      return false;
    }
    const index = host.rows.indexOfKey(key);
    const row = host.rows.at(index);
    if (row && equals(this.#row?.key, key)) {
      // Rendering the row again would lose the user's input.
      this.focusColumn(column);
      return true;
    }
    if (!row || !host.parts.active.activate({ type: 'row', index, key }, { event })) return false;
    const detail = { rowContext: host.createContext(row.element, row) };
    if (!(await this.#askListeners('beforeRowEdit', event, detail).isAccepted)) return false;
    this.#setRow({ index, key });
    await this.#redraw(key);
    this.focusColumn(column);
    return true;
  }

  async #end(options: EditEnd): Promise<boolean> {
    const edited = this.#row;
    const row = edited && this.host.rows.get(edited.key);
    if (row) return this.#completeEnd(this.#requestEnd(edited, row, options));
    if (edited) this.#setRow(undefined);
    return true;
  }

  /** Asks listeners whether the edit may end. */
  #requestEnd(
    edited: NonNullable<EditingPart['row']>,
    row: TableRow,
    { isCancelled = false, event }: EditEnd = {},
  ): EndRequest {
    const { host } = this;
    const detail = { rowContext: host.createContext(row.element, row), cancelEdit: isCancelled };
    const { activeElement } = document;
    // The user may be in the list of a select.
    const field = activeElement && findLogicalPlace(row.element, activeElement);
    const isTyping = !isCancelled && field instanceof HTMLElement;
    // Inputs commit their value when they lose the focus.
    if (isTyping) host.parts.active.focus();
    const returnToField = () => {
      if (field === activeElement && isTyping) field.focus();
      else if (isTyping) this.focusColumn(host.frame.columnAt(field) ?? 0);
    };
    this.#endingRow = edited;
    return { edited, isCancelled, returnToField, ...this.#askListeners('beforeRowEditEnd', event, detail) };
  }

  async #completeEnd({ edited, isCancelled, returnToField, isAccepted }: EndRequest): Promise<boolean> {
    const { rows, parts } = this.host;
    if (!(await isAccepted)) {
      this.#endingRow = undefined;
      returnToField();
      return false;
    }
    // While the application was saving the row, the user has returned to one of its fields.
    if (!isCancelled && this.#isInRow(edited.key)) {
      this.#endingRow = undefined;
      return false;
    }
    this.#setRow(undefined);
    const row = rows.get(edited.key);
    const hadFocus = row !== undefined && containsFocus(row.element);
    await this.#redraw(edited.key);
    if (hadFocus) parts.active.focus();
    return true;
  }

  /**
   * Continues editing in the row above or below. Stays in the current row if a listener objects. Returns whether the
   * other row is open.
   */
  async move(step: 1 | -1, columns: { readonly next: number; readonly stay: number }, event: Event): Promise<boolean> {
    const { rows } = this.host;
    const from = this.#row ? rows.indexOfKey(this.#row.key) : -1;
    const next = rows.at(from + step);
    if (from < 0) return false;
    if (!(await this.end({ event }))) {
      if (!this.#isInRow(this.#row?.key)) this.focusColumn(columns.stay);
      return false;
    }
    // The rows may have been loaded again after the application saved the edit, so the index may have changed.
    return next !== undefined && this.begin(rows.indexOfKey(next.key), columns.next, event);
  }

  /**
   * Focuses the first control in a cell of the edited row, or else the first one in the row. Keys that the user types
   * next aren't meant for the check box that selects the row.
   */
  focusColumn(column: number): void {
    const row = this.#row && this.host.rows.get(this.#row.key);
    const cell = row && this.host.frame.cell(row, column);
    const [firstInCell] = cell ? getFocusableElementsInNode(cell) : [];
    const inRow = row ? getFocusableElementsInNode(row.element) : [];
    const selector = row && this.host.frame.selectorCellOf(row);
    const target = firstInCell ?? inRow.find((control) => !selector?.contains(control)) ?? inRow[0];
    if (target) target.focus();
    else this.host.parts.active.focus();
  }

  /** Marks the cell in which the user is typing. */
  handleFocus(target: EventTarget | null): void {
    const row = this.#row && this.host.rows.containing(target);
    const isInside = row !== undefined && equals(row.key, this.#row?.key);
    const column = isInside ? this.host.frame.columnAt(target) : undefined;
    this.#markCell(row && column !== undefined && column >= 0 ? this.host.frame.cell(row, column) : undefined);
  }

  /** Whether the focus is in a control of a row. */
  #isInRow(key: unknown): boolean {
    const element = this.host.rows.get(key)?.element;
    return element !== undefined && containsFocus(element);
  }

  #setRow(row: EditingPart['row']): void {
    this.#row = row;
    this.#ended.resolve();
    this.#ended = new Deferred();
    if (!row) this.#markCell(undefined);
    this.#writeEditRow();
  }

  /** Updates the option `editRow`. Otherwise the application couldn't request the same row again. */
  #writeEditRow(): void {
    this.host.write({ editRow: this.#row ? { rowKey: this.#row.key, rowIndex: this.#row.index } : null });
  }

  #markCell(cell: Element | undefined): void {
    this.#cell?.classList.remove(tableClass.editedCell);
    this.#cell = cell;
    cell?.classList.add(tableClass.editedCell);
  }

  /** Notifies listeners, who can object or pass work to `accept`. They also refuse if that fails. */
  #askListeners(type: 'beforeRowEdit' | 'beforeRowEditEnd', event: Event | undefined, detail: object): Answer {
    const pendingWork: Promise<unknown>[] = [];
    const accept = (work: Promise<unknown>) => void pendingWork.push(work);
    const hasObjected = !this.host.emit(type, event, { ...detail, accept });
    const needsTime = !hasObjected && pendingWork.length > 0;
    const isAccepted = needsTime ? this.#waitFor(pendingWork) : Promise.resolve(!hasObjected);
    return { isAcceptedNow: !hasObjected && !needsTime, isAccepted };
  }

  /** Resolves to false if the application's work fails. */
  async #waitFor(work: readonly Promise<unknown>[]): Promise<boolean> {
    this.isPending = true;
    try {
      await this.host.tasks.run('waiting for the application to accept an edit', () => Promise.all(work));
      return true;
    } catch {
      return false;
    } finally {
      this.isPending = false;
    }
  }

  async #redraw(key: unknown): Promise<void> {
    const { rows, queue, parts } = this.host;
    await queue.add(async () => {
      const row = rows.get(key);
      if (!row) return;
      parts.layout.notify('rowRefresh');
      await parts.body.finish([parts.body.redraw(row, row, false)]);
    });
  }
}
