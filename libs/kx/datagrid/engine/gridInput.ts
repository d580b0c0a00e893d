import { isForInputMethod } from 'vdom-components/utils';
import { handleActionablePrevTab, handleActionableTab } from '../../collections/common/tabCycle.ts';
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { KeyQueue } from '../../kernel/dom/keyQueue.ts';
import { isForControl } from '../../kernel/dom/press.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { typeByKey } from '../../kernel/dom/typeByKey.ts';
import type { GridAxis } from '../../providers/gridContract.ts';
import type { GridActive } from './gridActive.ts';
import type { GridEditing } from './gridEditing.ts';
import type { GridSorting } from './gridSorting.ts';
import type { GridHost } from './host.ts';
import { getAction, type KeyAction, type KeyContext, type KeyPress } from './keys/gridKeys.ts';
import { directionOf, KeyMoves } from './keys/keyMoves.ts';
import type { GridPart } from './parts.ts';
import { type GridHeader, indexAxisOf } from './types.ts';

const arrowActions: readonly KeyAction[] = ['FOCUS_UP', 'FOCUS_DOWN', 'FOCUS_LEFT', 'FOCUS_RIGHT'];
const cornerActions: readonly KeyAction[] = ['FOCUS_FIRST_CELL_IN_GRID', 'FOCUS_LAST_CELL_IN_GRID'];

/** Returns whether the key was handled. */
type Handler = (event: KeyboardEvent) => boolean;

/** Handles keys in a grid. */
export class GridInput implements GridPart {
  readonly #queue = new KeyQueue((event) => this.#handleQueued(event));
  readonly #moves: KeyMoves;
  readonly #actions: Readonly<Record<KeyAction, Handler>>;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
    sorting: GridSorting,
  ) {
    this.#moves = new KeyMoves(host, active, editing, (work) => void this.#queue.waitFor(work));
    this.#actions = {
      ...this.#makeMoveHandlers(),
      ...this.#makeEditHandlers(),
      ...this.#makeTransferHandlers(),
      READ_CELL: () => host.parts.texts.readActive(),
      SORT: (event) => this.#onHeader((header) => sorting.toggle(header, event)),
      EXPAND: () => this.#onHeader((header) => sorting.toggleGroup(header)),
      COLLAPSE: () => this.#onHeader((header) => sorting.toggleGroup(header)),
      SELECT_DISCONTIGUOUS: () => {
        host.parts.selection.isDiscontiguous = !host.parts.selection.isDiscontiguous;
        return true;
      },
      SELECT_ROW: (event) => this.#selectAlong('row', event),
      SELECT_COLUMN: (event) => this.#selectAlong('column', event),
      SELECT_ALL: (event) => {
        host.parts.selection.selectAll(event);
        return true;
      },
      NO_OP: () => true,
    };
  }

  /** Makes keys wait for a task. Drops them if the task fails or resolves to false. */
  async waitFor(task: Promise<boolean>): Promise<void> {
    await this.#queue.waitFor(task);
  }

  attach(ended: AbortSignal): void {
    const handleKey = (event: KeyboardEvent) => {
      if (event.defaultPrevented || isForInputMethod(event) || this.host.read('disabled')) return;
      if (this.editing.mode === 'navigation' && isForControl(event, this.host.root)) return;
      const isWaiting = !isFormFieldTarget(event.target) && this.#mayWait(event) && this.#queue.enqueue(event);
      if (!isWaiting && !this.#handle(event)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    this.host.root.addEventListener('keydown', handleKey, { signal: ended });
  }

  /**
   * Whether a key has to wait until the cells at the user's destination are loaded. If cells can't be edited, arrow
   * keys wait only behind other keys, and keys for a corner of the grid never wait.
   */
  #mayWait(event: KeyboardEvent): boolean {
    if (this.editing.isEditable) return true;
    const action = this.#actionOf(toKeyPress(event));
    if (!action || cornerActions.includes(action)) return false;
    return !arrowActions.includes(action) || this.#queue.hasKeys;
  }

  /** Handles a key that had to wait, even if it belongs in a field. */
  #handleQueued(event: KeyboardEvent): void {
    const isInField = this.editing.cell !== undefined;
    if (!this.#handle(event) && isInField) typeByKey(event);
  }

  #handle(event: KeyboardEvent): boolean {
    const { editing, active, host } = this;
    const press = toKeyPress(event);
    if (editing.mode === 'navigation') {
      if (isFormFieldTarget(event.target)) return false;
      if (!active.current)
        return press.key.startsWith('Arrow') ? this.#moves.scrollIntoView(event) : this.#turnPage(press);
      if (!host.emit('keydown', event, { cell: active.element })) return true;
    }
    const action = this.#actionOf(press);
    if (action) return this.#actions[action](event);
    return editing.mode === 'navigation' && this.#turnPage(press);
  }

  /**
   * Scrolls by a page. The browser would scroll smoothly, and continue after another key has taken the user elsewhere.
   */
  #turnPage({ key, shiftKey, altKey, isMeta }: KeyPress): boolean {
    const by = key === 'PageDown' ? 1 : key === 'PageUp' ? -1 : 0;
    return by !== 0 && !(shiftKey || altKey || isMeta) && this.host.parts.viewport.turnPage(by);
  }

  #actionOf(press: KeyPress): KeyAction | undefined {
    const context = this.#context;
    if (!this.editing.isInterrupted) return getAction(press, context);
    // Users who continue typing don't know that the edit was interrupted.
    const isSpace = press.key === ' ' && !press.shiftKey && !press.isMeta;
    return (
      getAction(press, { ...context, currentMode: 'dataEntry' }) ?? (isSpace ? 'DATA_ENTRY' : getAction(press, context))
    );
  }

  get #context(): KeyContext {
    const { active, editing, host } = this;
    const { selection, transfer, rowMove } = host.parts;
    const { current } = active;
    const header = this.#header;
    const isSortable = header?.element.dataset.sortable === 'true';
    const indexAxis = header && indexAxisOf(header.axis);
    const state: unknown = header && Reflect.get(header.metadata, 'expanded');
    return {
      cellOrHeader: !current || current.type === 'cell' ? 'cell' : current.axis,
      isLabel: current?.type === 'label',
      readOnly: !editing.isEditable,
      currentMode: editing.mode,
      activeMove: rowMove.isPending || transfer.isPending,
      rowMove: rowMove.isEnabled,
      columnSort: isSortable && indexAxis === 'column',
      rowSort: isSortable && indexAxis === 'row',
      selection: selection.unit !== 'none',
      multipleSelection: selection.isMultiple,
      expandCollapse: state === 'expanded' || state === 'collapsed' ? state : undefined,
      cutCells: transfer.isAllowed('cut'),
      copyCells: transfer.isAllowed('copy'),
      pasteCells: transfer.isAllowed('paste'),
      fill: transfer.isAllowed('fill'),
    };
  }

  get #header(): GridHeader | undefined {
    const { current } = this.active;
    return current?.type === 'header' ? this.host.headers.at(current.axis, current.index, current.level) : undefined;
  }

  #onHeader(act: (header: GridHeader) => void): boolean {
    const header = this.#header;
    if (header) act(header);
    return header !== undefined;
  }

  #makeMoveHandlers() {
    const moves = this.#moves;
    // Arrow keys must not scroll the page at the edge of the grid.
    const move = (act: (event: Event) => boolean) => (event: KeyboardEvent) => act(event) || event.key !== 'Tab';
    return {
      FOCUS_LEFT: move((event) => moves.step(directionOf('left'), event)),
      FOCUS_RIGHT: move((event) => moves.step(directionOf('right'), event)),
      FOCUS_UP: move((event) => moves.step('up', event)),
      FOCUS_DOWN: move((event) => moves.step('down', event)),
      FOCUS_LEFT_NON_EMPTY_CELL: move((event) => moves.toRunEdge(directionOf('left'), event)),
      FOCUS_RIGHT_NON_EMPTY_CELL: move((event) => moves.toRunEdge(directionOf('right'), event)),
      FOCUS_UP_NON_EMPTY_CELL: move((event) => moves.toRunEdge('up', event)),
      FOCUS_DOWN_NON_EMPTY_CELL: move((event) => moves.toRunEdge('down', event)),
      FOCUS_ROW_FIRST: move((event) => moves.toEnd('column', false, event)),
      FOCUS_ROW_LAST: move((event) => moves.toEnd('column', true, event)),
      FOCUS_COLUMN_FIRST: move((event) => moves.toEnd('row', false, event)),
      FOCUS_COLUMN_LAST: move((event) => moves.toEnd('row', true, event)),
      FOCUS_COLUMN_HEADER: move((event) => moves.toHeader('column', event)),
      FOCUS_COLUMN_END_HEADER: move((event) => moves.toHeader('columnEnd', event)),
      FOCUS_ROW_HEADER: move((event) => moves.toHeader('row', event)),
      FOCUS_ROW_END_HEADER: move((event) => moves.toHeader('rowEnd', event)),
      FOCUS_FIRST_CELL_IN_GRID: move((event) => moves.toCorner(false, event)),
      FOCUS_LAST_CELL_IN_GRID: move((event) => moves.toCorner(true, event)),
      SELECT_EXTEND_LEFT: move((event) => moves.extend(directionOf('left'), event)),
      SELECT_EXTEND_RIGHT: move((event) => moves.extend(directionOf('right'), event)),
      SELECT_EXTEND_UP: move((event) => moves.extend('up', event)),
      SELECT_EXTEND_DOWN: move((event) => moves.extend('down', event)),
    } satisfies Partial<Record<KeyAction, Handler>>;
  }

  #makeEditHandlers() {
    const { editing, active } = this;
    const end = (isCancelled: boolean) => (event: KeyboardEvent) => {
      void this.#queue.waitFor(editing.end({ isCancelled, event }));
      return true;
    };
    const tab = (cycle: typeof handleActionableTab) => (event: KeyboardEvent) =>
      active.element !== undefined && cycle(event, active.element);
    // Enter may still be meant for a cell that was just removed.
    const enterControls = ({ key }: KeyboardEvent) =>
      (key === 'Enter' && active.isUnexpected) || editing.enterControls();
    const setEditable = (isEditable: boolean) => (event: KeyboardEvent) => {
      if (event.key === 'Enter' && editing.goToNextRow(event)) return true;
      if (!editing.canEdit) return enterControls(event);
      editing.setEditable(isEditable, event);
      return true;
    };
    return {
      ACTIONABLE: enterControls,
      EXIT_ACTIONABLE: () => {
        editing.leaveControls();
        return true;
      },
      TAB_NEXT_IN_CELL: tab(handleActionableTab),
      TAB_PREV_IN_CELL: tab(handleActionablePrevTab),
      EDITABLE: setEditable(true),
      EXIT_EDITABLE: setEditable(false),
      EDIT: (event) => {
        // If the last move to the next cell failed, Enter repeats it.
        if (event.key === 'Enter' && this.#moves.resume(event)) return true;
        if (!editing.canEdit) return enterControls(event);
        editing.setEditable(true, event);
        if (active.isUnexpected) this.#editLeftCell(event);
        else void this.#queue.waitFor(editing.begin(event));
        return true;
      },
      DATA_ENTRY: (event) => {
        if (active.isUnexpected) return !this.#editLeftCell(event, { isOverwriting: true });
        // If the last move to the next cell failed, the text belongs there, not in the cell that the user has just
        // edited.
        if (this.#moves.resume(event)) return this.#queue.enqueue(event);
        void this.#queue.waitFor(editing.begin(event, { isOverwriting: true }));
        // The browser types the key into the field that opens.
        return false;
      },
      EXIT_EDIT: end(false),
      EXIT_DATA_ENTRY: end(false),
      CANCEL_EDIT: end(true),
    } satisfies Partial<Record<KeyAction, Handler>>;
  }

  /**
   * Called when another cell has just taken the place of the user's one. Opens the user's cell. Returns false if it no
   * longer exists, so that the caller ignores the key.
   */
  #editLeftCell(event: KeyboardEvent, options?: { readonly isOverwriting: boolean }): boolean {
    const opening = this.editing.beginInLeftCell(event, options);
    if (opening) void this.#queue.waitFor(opening);
    else this.editing.setEditable(false, event);
    return opening !== undefined;
  }

  #makeTransferHandlers() {
    const { host } = this;
    return {
      CUT: () => host.parts.rowMove.cut(),
      PASTE: (event) => host.parts.rowMove.paste(event),
      CANCEL_REORDER: () => host.parts.rowMove.cancel() || host.parts.transfer.cancel(),
      CUT_CELLS: (event) => host.parts.transfer.take('cut', event),
      COPY_CELLS: (event) => host.parts.transfer.take('copy', event),
      PASTE_CELLS: (event) => host.parts.transfer.paste(event),
      FILL: (event) => host.parts.transfer.fill(event.key.toLowerCase() === 'd' ? 'down' : 'end', event),
    } satisfies Partial<Record<KeyAction, Handler>>;
  }

  /**
   * Selects the rows or columns of the active cell or header. Selects everything if whole columns are already selected
   * and the user selects a row, or the other way round.
   */
  #selectAlong(axis: GridAxis, event: KeyboardEvent): boolean {
    const { selection } = this.host.parts;
    const { current } = this.active;
    const header = this.#header;
    const index = header?.index ?? (current?.type === 'cell' ? current[axis] : undefined);
    if (index === undefined) return false;
    // The user means the row that was there a moment ago.
    if (this.active.isUnexpected) return true;
    const range = selection.ranges.at(-1);
    const isOtherAxisSelected =
      range?.start[axis] === 0 &&
      range.end[axis] === Number.POSITIVE_INFINITY &&
      Number.isFinite(range.end[axis === 'row' ? 'column' : 'row']);
    if (isOtherAxisSelected && selection.isMultiple) selection.selectAll(event);
    else selection.selectAlong(axis, index, index + (header?.extent ?? 1) - 1, { event });
    return true;
  }
}

function toKeyPress(event: KeyboardEvent): KeyPress {
  const { key, shiftKey, altKey } = event;
  const { activeElement } = document;
  // Some keyboard layouts use AltGr for letters, which the system reports as Control and Alt.
  const isLetter = event.getModifierState('AltGraph') && key.length === 1;
  return {
    key,
    shiftKey,
    altKey: altKey && !isLetter,
    isMeta: isMetaKeyPressed(event) && !isLetter,
    isRtl: getReadingDirection() === 'rtl',
    isInSingleLineField: isPlainTextField(activeElement),
    isInMultiLineField: activeElement instanceof HTMLTextAreaElement,
  };
}

/** Whether a field is a plain text field. Fields with a list, a calendar or steps use the arrow keys themselves. */
const isPlainTextField = (field: Element | null): boolean =>
  field instanceof HTMLInputElement && field.selectionStart !== null && !field.role && !field.ariaHasPopup;
