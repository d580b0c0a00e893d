/*
 * Moves rows by cut and paste or by dragging, and identifies them by key, since their indices can
 * change in the meantime. `cut` remembers a key, which `paste` consumes, while `start` hands the
 * press to `RowDrag`, whose callback leads to `#drop`. Both ways meet in `#move`, which waits for
 * the data source and the viewport before it activates the moved row. The cut row and the drag
 * handles are marked by classes on elements, which `placed` brings up to date.
 */
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { type CellSet, type GridAxis, rangeOf } from '../../providers/gridContract.ts';
import { findItem } from './findItem.ts';
import type { GridHost } from './host.ts';
import type { ActiveItem, RowMovePart } from './parts.ts';
import { RowDrag } from './rows/gridRowDrag.ts';
import type { RowSlot } from './rows/rowSlot.ts';
import { indexAxisOf } from './types.ts';
import './rows/rowMove.css';

const cutClass = 'kx-datagrid-cut';
const draggableClass = 'kx-datagrid-draggable';

/**
 * Lets the user move rows by cutting and pasting, or by dragging. The data source moves the row and reports the change.
 */
export class GridRowMove implements RowMovePart {
  /**
   * The key is wrapped in an object, so a pending cut is recognized even if the key itself is a
   * value such as 0 or null.
   */
  #cutRow: { readonly key: unknown } | undefined;
  readonly #drag: RowDrag;
  /**
   * Remembered so that the class can be taken off again once other elements become the handles.
   */
  #markedHandles: readonly HTMLElement[] = [];
  /**
   * Stays true from a drop until the next animation frame.
   */
  #isDropped = false;

  constructor(private readonly host: GridHost) {
    this.#drag = new RowDrag(host, (key, slot) => void this.#drop(key, slot));
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => this.#drag.stop());
  }

  reset(): void {
    this.#cutRow = undefined;
    this.#drag.stop();
  }

  get isEnabled(): boolean {
    const { source, read } = this.host;
    // Custom sources may not define `canMove`.
    return read('dnd')?.reorder?.row === 'enable' && typeof source?.move === 'function' && source.canMove !== false;
  }

  get isPending(): boolean {
    return this.#cutRow !== undefined;
  }

  get isDropped(): boolean {
    return this.#isDropped;
  }

  placed(): void {
    this.#showCut();
    this.markDragHandles();
    this.#drag.placed();
  }

  /**
   * Only the drag needs new indices. The cut row is held by its key and isn't affected.
   */
  shift(axis: GridAxis, at: number, by: number, key?: unknown): void {
    if (axis === 'row') this.#drag.shift(at, by, key);
  }

  /** Marks the elements by which the active row can be dragged. */
  markDragHandles(): void {
    // If moving is disabled or no row is active, the list of handles becomes empty and the
    // previous marks are removed.
    const row = this.isEnabled ? this.#activeRow : undefined;
    const handles = row === undefined ? [] : this.#handlesOf(row);
    for (const element of this.#markedHandles) if (!handles.includes(element)) element.classList.remove(draggableClass);
    for (const element of handles) element.classList.add(draggableClass);
    this.#markedHandles = handles;
  }

  /**
   * Returns false if the item isn't in a row, or if the row has no known key. Another cut replaces
   * the previous one.
   */
  cut(item = this.host.parts.active.current): boolean {
    const row = rowOf(item);
    const key = row === undefined ? undefined : this.#keyOf(row);
    if (!this.isEnabled || key === undefined) return false;
    this.#cutRow = { key };
    this.#showCut();
    return true;
  }

  /**
   * Puts the cut row before the row of the item. Returns whether the paste was handled, without
   * waiting for the move.
   */
  paste(event: Event, item = this.host.parts.active.current): boolean {
    const cutRow = this.#cutRow;
    const row = rowOf(item);
    const reference = row === undefined ? undefined : this.#keyOf(row);
    if (!cutRow || row === undefined || reference === undefined) return false;
    // Ends the cut before the move starts, so the same cut can't be pasted twice, even if the move
    // fails.
    this.cancel();
    // Pasting a row onto itself only ends the cut. It counts as handled, but the data source isn't
    // asked.
    if (equals(cutRow.key, reference)) return true;
    this.host.parts.selection.clear(event);
    void this.#move(cutRow.key, reference, row);
    return true;
  }

  /**
   * Returns whether there was a cut to cancel.
   */
  cancel(): boolean {
    const wasPending = this.isPending;
    this.#cutRow = undefined;
    this.#showCut();
    return wasPending;
  }

  /**
   * Starts a drag only from a handle of the row that is already active, with the main button and
   * no modifier key, and not while a cell is being edited. In all other cases it returns false and
   * leaves the press to the caller.
   */
  start(event: PointerEvent): boolean {
    const { target } = event;
    const row = this.#activeRow;
    const isPlainPress = event.button === 0 && !event.shiftKey && !isMetaKeyPressed(event);
    if (!isPlainPress || !this.isEnabled || row === undefined || this.host.parts.editing.cell) return false;
    const { element } = findItem(this.host, target) ?? {};
    const key = this.#keyOf(row);
    if (!element || key === undefined || !this.#handlesOf(row).includes(element)) return false;
    this.#drag.start(event, { key, index: row });
    return true;
  }

  get #activeRow(): number | undefined {
    return rowOf(this.host.parts.active.current);
  }

  /** Rows without headers are dragged by their cells. With headers, cells remain free for selecting and scrolling. */
  #handlesOf(row: number): readonly HTMLElement[] {
    const { headers, cells } = this.host;
    const rowHeaders = (['row', 'rowEnd'] as const).flatMap((axis) => headers.at(axis, row)?.element ?? []);
    return rowHeaders.length > 0
      ? rowHeaders
      : [...cells.all()].filter((cell) => cell.row === row).map(({ element }) => element);
  }

  /**
   * Looks at the cell in the first column of the window, then at the row header. The result is
   * undefined if neither is there, which callers take as a row that isn't loaded.
   */
  #keyOf(row: number): unknown {
    const { cells, headers, windows } = this.host;
    return cells.at(row, windows.column.first)?.keys.row ?? headers.at('row', row)?.key;
  }

  #showCut(): void {
    const { cells, headers, root } = this.host;
    const key = this.#cutRow?.key;
    // Skips the walk over all cells if nothing is cut and no mark is left. If marks remain after a
    // cut has ended, the loops below remove them.
    if (key === undefined && !root.querySelector(`.${cutClass}`)) return;
    // The first check matters when nothing is cut, since an undefined key could otherwise equal
    // that of a row without a key.
    const isCut = (other: unknown) => key !== undefined && equals(other, key);
    for (const { element, keys } of cells.all()) element.classList.toggle(cutClass, isCut(keys.row));
    for (const header of [...headers.of('row'), ...headers.of('rowEnd')]) {
      header.element.classList.toggle(cutClass, isCut(header.key));
    }
  }

  async #drop(key: unknown, slot: RowSlot): Promise<void> {
    this.host.parts.selection.clear();
    this.#isDropped = true;
    requestAnimationFrame(() => {
      this.#isDropped = false;
    });
    // `#move` logs its own failures, so this mainly catches a failed fetch in `#findKey`.
    try {
      await this.#move(key, await this.#findKey(slot.before), slot.index);
    } catch (reason) {
      Logger.error('Failed to move a row of a grid:', reason);
    }
  }

  /**
   * Returns the key of a row, or null after the last one. Fetches the row if it isn't loaded yet. Otherwise, the dragged
   * row would end up at the end of the data.
   */
  async #findKey(row: number): Promise<unknown> {
    const { source, windows } = this.host;
    const { count, end, isAtEnd } = windows.row;
    const loadedKey = this.#keyOf(row);
    if (loadedKey !== undefined) return loadedKey;
    // Null stands for the end of the data. With a known count of 50, row 50 is past the last row.
    // A negative count doesn't settle this, so the row is fetched unless the window has reached
    // the end.
    if (!source || (isAtEnd && row >= end) || (count >= 0 && row >= count)) return null;
    // One cell is enough, since its metadata includes the key of the row.
    const ranges = [
      { axis: 'row', start: row, count: 1 },
      { axis: 'column', start: windows.column.first, count: 1 },
    ] as const;
    const cells = await new Promise<CellSet>((resolve, reject) => {
      source.fetchCells(ranges, { success: resolve, error: reject });
    });
    return cells.getMetadata({ row, column: rangeOf(ranges, 'column')?.start ?? 0 })?.keys.row ?? null;
  }

  /** Moves a row before another one, and then makes it the active row, unless a column header or label is active. */
  async #move(key: unknown, reference: unknown, expectedRow: number): Promise<void> {
    const { source, parts, tasks, cells } = this.host;
    // Read before the first `await`, because the active item could change while the row is being
    // moved.
    const { current } = parts.active;
    const move = () =>
      new Promise<void>((resolve, reject) => {
        if (source) source.move(key, reference, 'before', { success: () => resolve(), error: reject });
        else resolve();
      });
    try {
      await tasks.run('moving a row', move);
      // The viewport has to be filled before the search below, which looks for the row at its new
      // place. If either step fails, the active item stays as it is.
      await parts.viewport.fill();
    } catch (reason) {
      Logger.error('Failed to move a row of a grid:', reason);
      return;
    }
    // The new index can differ from that of the reference. Moving row 2 before row 5 makes it row
    // 4, because the rows between them move up. The expected index is used only if no cell has the
    // key.
    const newRow = [...cells.all()].find(({ keys }) => equals(keys.row, key))?.row ?? expectedRow;
    if (current?.type === 'cell') await parts.active.activate({ ...current, row: newRow });
    else if (current?.type === 'header' && indexAxisOf(current.axis) === 'row')
      await parts.active.activate({ ...current, index: newRow });
  }
}

/**
 * Headers on either side of a row count as part of it. Column headers and other items give
 * undefined.
 */
function rowOf(item: ActiveItem | undefined): number | undefined {
  if (item?.type === 'cell') return item.row;
  return item?.type === 'header' && indexAxisOf(item.axis) === 'row' ? item.index : undefined;
}
