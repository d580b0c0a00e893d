import {
  isEventClickthroughDisabled,
  isFromDefaultSelector,
  isTapOnControl,
} from '../../collections/common/dataCollectionUtils.ts';
import { findRowsInWindow } from '../../collections/common/rowAtTop.ts';
import { followOrder } from '../../collections/pressedOrder.ts';
import { clickPressedItem } from '../../kernel/dom/clickPressedItem.ts';
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { EdgeScroll } from '../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import { PointerTravel } from '../../widget/gestures/pointerTravel.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import { rowNear, viewOfRows } from '../selection/rowsUnderPointer.ts';
import type { TableActive } from './tableActive.ts';
import type { TableEditing } from './tableEditing.ts';
import type { TableKeyboard } from './tableKeyboard.ts';

const hoverClass = 'kx-hover';

const isRangeByCheckBox = (event: Event): boolean =>
  event instanceof MouseEvent && event.shiftKey && isFromDefaultSelector(event);

/** Handles mouse and touch input in a table. */
export class TablePointer {
  /** Row in which the user started to select a range with the mouse. Stored by key, since rows may be added above. */
  #anchor: { readonly key: unknown } | undefined;
  /** Whether the pointer has left the first row of the range. */
  #isSelectingRange = false;
  /** Whether a listener refused the new current row when the mouse button was pressed. */
  #isRefused = false;
  #hintedColumn: number | undefined;
  #hovered: readonly Element[] = [];
  #isTouch = false;
  /** Whether the pressed row was selected, at each of the last two presses. */
  #selectedAtPresses: readonly boolean[] = [];
  #orderAt: (event: Event) => readonly unknown[] = () => [];
  readonly #travel = new PointerTravel();

  constructor(
    private readonly host: TableHost,
    private readonly active: TableActive,
    private readonly editing: TableEditing,
    private readonly keyboard: TableKeyboard,
  ) {}

  listen(signal: AbortSignal): void {
    const { table, rows } = this.host;
    const items = {
      findKey: (target: EventTarget | null) => rows.containing(target),
      findElement: ({ key }: TableRow) => {
        const row = rows.get(key);
        return row?.isRemoved ? undefined : row?.element;
      },
      getDrawn: () => findRowsInWindow(rows.all, ({ element }) => element).map((row) => [row, row.element] as const),
      clickUndrawn: (row: TableRow, event: PointerEvent) => this.#clickUndrawn(row, event),
    };
    clickPressedItem(table, items, signal);
    this.#orderAt = followOrder(table, () => rows.all.map(({ key }) => key), signal);
    table.addEventListener('pointerdown', (event) => this.#press(event), { signal });
    // The check box would get the focus, and its row would become the start of the range.
    const keepCurrent = (event: Event) => isRangeByCheckBox(event) && event.preventDefault();
    table.addEventListener('mousedown', keepCurrent, { signal });
    table.addEventListener('pointerover', (event) => this.#enter(event), { signal });
    const leave = (event: PointerEvent) => {
      this.#hover([]);
      this.#hintSorting(event);
    };
    table.addEventListener('pointerleave', leave, { signal });
    window.addEventListener('pointerup', () => this.#end(), { signal });
    window.addEventListener('pointercancel', () => this.#end(), { signal });
    table.addEventListener('click', (event) => this.#click(event), { signal });
    table.addEventListener('dblclick', (event) => this.#edit(event), { signal });
  }

  #isIgnored(event: Event): boolean {
    return this.host.read('disabled') === true || isEventClickthroughDisabled(event, this.host.root);
  }

  #press(event: PointerEvent): void {
    this.keyboard.ring.handlePointerDown();
    this.#travel.press(event);
    this.#isTouch = event.pointerType === 'touch';
    if (this.#isIgnored(event)) return;
    this.keyboard.continueRange();
    const { rows, parts } = this.host;
    const row = rows.containing(event.target);
    this.#selectedAtPresses = [this.#selectedAtPresses.at(-1) ?? false, parts.selection.isRowSelected(row?.key)];
    if (!row) {
      parts.layout.startResize(event);
      return;
    }
    const canStartRange =
      event.button === 0 && !this.#isTouch && !row.element.draggable && !isFromDefaultSelector(event);
    const index = rows.indexOf(row);
    const target = { type: 'row', index, key: row.key } as const;
    // A right click also makes its row current, because the context menu acts on the current row.
    const makesCurrent = (canStartRange || event.button === 2) && !event.shiftKey;
    this.#isRefused = makesCurrent && !this.active.activate(target, { event, keepsScroll: true });
    this.#anchor = canStartRange && !this.#isRefused ? { key: row.key } : undefined;
    this.#isSelectingRange = false;
    if (this.#anchor !== undefined) this.#scrollAtEdges(event);
  }

  /** Keeps scrolling while the user selects a range beyond the visible rows. */
  #scrollAtEdges(event: PointerEvent): void {
    const { host } = this;
    const edges = new EdgeScroll(viewOfRows(host), (last) => this.#extendRange(rowNear(host, last)), 0);
    const move = (next: PointerEvent) => {
      const wasResting = this.#travel.isResting;
      // The pointer may have entered the next row before it had moved far enough to count as a drag.
      if (this.#travel.update(next) && wasResting)
        this.#extendRange(host.rows.indexOf(host.rows.containing(next.target)));
      if (this.#isSelectingRange) edges.move(next);
    };
    followPointer(event, { move, end: () => edges.stop() });
  }

  #enter(event: PointerEvent): void {
    const { rows } = this.host;
    const row = rows.containing(event.target);
    this.#hover(row ? this.#partsOfRow(row) : this.#partsOfHeader(event));
    this.#hintSorting(event);
    if (event.buttons === 0) this.#anchor = undefined;
    if (this.#travel.update(event)) this.#extendRange(rows.indexOf(row));
  }

  #extendRange(index: number): void {
    const { read, parts, rows } = this.host;
    const from = this.#anchor ? rows.indexOfKey(this.#anchor.key) : -1;
    if (from < 0 || index < 0 || read('selectionMode')?.row !== 'multiple') return;
    this.#isSelectingRange ||= index !== from;
    if (!this.#isSelectingRange) return;
    getSelection()?.removeAllRanges();
    parts.selection.selectRange('row', from, index);
    this.keyboard.continueRange(rows.at(index)?.key);
  }

  #end(): void {
    this.#anchor = undefined;
  }

  /** Shows the sort icon of a sortable column while the mouse is over its header. */
  #hintSorting({ target, pointerType }: PointerEvent): void {
    const { frame, parts } = this.host;
    const isInHeader = pointerType === 'mouse' && target instanceof Node && frame.headerRow.contains(target);
    const column = isInHeader ? frame.columnAt(target) : undefined;
    const previousColumn = this.#hintedColumn;
    if (column === previousColumn) return;
    this.#hintedColumn = column;
    const { current } = this.active;
    const isActive = current?.type === 'header' && current.index === previousColumn && this.active.hasFocus;
    if (previousColumn !== undefined && !isActive) parts.sorting.hint(previousColumn, false);
    if (column !== undefined) parts.sorting.hint(column, true);
  }

  #canSelect(axis: 'row' | 'column'): boolean {
    return (this.host.read('selectionMode')?.[axis] ?? 'none') !== 'none';
  }

  #partsOfRow({ element }: TableRow): readonly Element[] {
    return this.#canSelect('row') ? [element, ...element.children] : [];
  }

  /** Returns the header cell if its column can be selected, and the sort icon under the pointer. */
  #partsOfHeader({ target, pointerType }: PointerEvent): readonly Element[] {
    const { frame } = this.host;
    if (pointerType !== 'mouse' || !(target instanceof Element) || !frame.headerRow.contains(target)) return [];
    const column = frame.columnAt(target) ?? -1;
    const cell = column >= 0 && this.#canSelect('column') ? frame.headerCell(column) : undefined;
    const icon = target.closest(`.${tableClass.sortIconContainer}`);
    return [...(cell ? [cell] : []), ...(icon ? [icon, ...icon.children] : [])];
  }

  #hover(elements: readonly Element[]): void {
    for (const each of this.#hovered) each.classList.remove(hoverClass);
    for (const each of elements) each.classList.add(hoverClass);
    this.#hovered = elements;
  }

  #click(event: MouseEvent): void {
    if (this.#isIgnored(event)) return;
    const { rows, frame } = this.host;
    const row = rows.containing(event.target);
    const column = frame.columnAt(event.target);
    if (row) this.#clickRow(event, row);
    else if (column !== undefined && event.target instanceof Node && frame.headerRow.contains(event.target)) {
      this.#clickColumn(event, 'header', column);
    } else if (column !== undefined && event.target instanceof Node && frame.footerRow.contains(event.target)) {
      this.#clickColumn(event, 'footer', column);
    }
  }

  #clickRow(event: MouseEvent, row: TableRow): void {
    const { rows, read, parts, emit, createContext } = this.host;
    const index = rows.indexOf(row);
    const { current } = this.active;
    const isStart = current?.type === 'row' && (!this.active.isUnchosen || parts.selection.isRowSelected(current.key));
    const extendsRange = event.shiftKey && isStart;
    if (this.#isRefused) return;
    if (!extendsRange && !this.active.activate({ type: 'row', index, key: row.key }, { event, keepsScroll: true }))
      return;
    if (this.keyboard.isWaiting) this.keyboard.runInOrder(() => this.#returnTo(row.key));
    emit('rowAction', event, { context: createContext(row.element, row) });
    if (isFromDefaultSelector(event) && !event.shiftKey) return;
    if (isRangeByCheckBox(event)) this.#keepFromToggling(event.target, row);
    const isMultiple = read('selectionMode')?.row === 'multiple';
    if (extendsRange && isMultiple) {
      getSelection()?.removeAllRanges();
      const order = this.#orderAt(event);
      const to = order.findIndex((key) => equals(key, row.key));
      const from = order.findIndex((key) => equals(key, current.key));
      parts.selection.selectRange('row', from < 0 ? to : from, to, order);
      this.keyboard.continueRange(row.key);
      return;
    }
    const isOnControl = isTapOnControl(event, row.element);
    if (isOnControl && isMultiple) return;
    parts.selection.select({ row }, { isToggle: !isOnControl && this.#togglesRow(event) });
    if (this.#startsRange && isMultiple) parts.selection.offerRange(index);
  }

  /** Whether a tap selects a row from which the user can drag a range. */
  get #startsRange(): boolean {
    return this.#isTouch && this.host.theme.layout === 'legacy' && !this.host.parts.selection.isNonContiguous;
  }

  /** Touch users can't hold a key to select several rows. */
  #togglesRow(event: MouseEvent): boolean {
    return !event.shiftKey && (isMetaKeyPressed(event) || (this.#isTouch && !this.#startsRange));
  }

  /** Selects a row that has just left the displayed ones, but doesn't scroll to it. */
  #clickUndrawn(row: TableRow, event: PointerEvent): void {
    const { rows, parts, emit, createContext } = this.host;
    if (this.#isIgnored(event) || !rows.elsewhere.has(row.key)) return;
    emit('rowAction', event, { context: createContext(row.element, row) });
    parts.selection.select({ row }, { isToggle: this.#togglesRow(event) });
  }

  /** Otherwise the click would also change the row's check box, and deselect the row again. */
  #keepFromToggling(checkBox: EventTarget | null, { key }: TableRow): void {
    const showState = (event: Event) => {
      event.stopImmediatePropagation();
      if (checkBox instanceof HTMLInputElement) checkBox.checked = this.host.parts.selection.isRowSelected(key);
    };
    checkBox?.addEventListener('change', showState, { capture: true, once: true });
  }

  #clickColumn(event: MouseEvent, type: 'header' | 'footer', index: number): void {
    const { read, parts, columns } = this.host;
    if (isFromDefaultSelector(event) || (type === 'header' && parts.layout.isOnResizeEdge(event))) return;
    const { current } = this.active;
    const extendsRange = event.shiftKey && current?.type === type;
    if (!extendsRange) this.active.activate({ type, index }, { event, keepsScroll: true });
    if (index < 0) return;
    const mode = read('selectionMode')?.column ?? 'none';
    const isOnIcon =
      event.target instanceof Element && event.target.closest(`.${tableClass.sortIconContainer}`) !== null;
    if (type === 'header' && (isOnIcon || mode === 'none')) {
      parts.sorting.toggle(index, event);
    } else if (extendsRange && mode === 'multiple') {
      parts.selection.selectRange('column', current.index, index);
      this.keyboard.continueRange(columns.at(index)?.id);
    } else {
      const isToggle = event.shiftKey || isMetaKeyPressed(event) || (this.#isTouch && type === 'header');
      parts.selection.select({ column: index }, { isToggle });
    }
  }

  #edit(event: MouseEvent): void {
    const { rows, frame, read } = this.host;
    const row = rows.containing(event.target);
    if (!row || read('editMode') !== 'rowEdit' || this.#isIgnored(event) || this.editing.row?.key === row.key) return;
    event.preventDefault();
    if (this.#isTouch) this.#keepSelection(row);
    const column = Math.max(0, frame.columnAt(event.target) ?? 0);
    this.keyboard.runInOrder(() => this.keyboard.waitFor(this.editing.begin(rows.indexOfKey(row.key), column, event)));
  }

  /** Returns to a row that was clicked before the previous keys have opened another one. */
  #returnTo(key: unknown): void {
    const index = this.host.rows.indexOfKey(key);
    if (index >= 0 && this.active.activate({ type: 'row', index, key }, { keepsScroll: true })) this.active.focus();
  }

  /**
   * Each tap toggles the row, so a double tap leaves it as it was, unless its first tap has only stopped the table from
   * scrolling. If users can select a single row, it's the one that they open.
   */
  #keepSelection(row: TableRow): void {
    const { read, parts } = this.host;
    const shouldBeSelected = read('selectionMode')?.row === 'single' || this.#selectedAtPresses[0];
    if (parts.selection.isRowSelected(row.key) !== shouldBeSelected)
      parts.selection.select({ row }, { isToggle: true });
  }
}
