/*
 * Connects the drag events of a table to the objects that handle dragged rows, dragged columns and
 * drops on either. A press first picks the element that may be dragged, the start of the drag then
 * checks that choice again, and later events go to the row or column side depending on where the
 * pointer is and what is being dragged. Whichever way a drag finishes, including the disconnection
 * of the table, one common step removes its traces. That step can run without a drag, so callers
 * needn't check first.
 */
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { awaitDragEnd } from '../../widget/gestures/dragEnd.ts';
import { detectDragLeave, isLeaving } from '../../widget/gestures/dragLeave.ts';
import { PressedSource } from '../../widget/gestures/pressedSource.ts';
import { enableTouchDrags } from '../../widget/gestures/touchDragStart.ts';
import type { TableHost } from '../host.ts';
import type { DndPart } from '../parts.ts';
import type { TableRow } from '../rows.ts';
import { ColumnDrag } from './dnd/columnDrag.ts';
import { ColumnDrop } from './dnd/columnDrop.ts';
import { RowDrop } from './dnd/rowDrop.ts';
import { RowDrag } from './dnd/tableRowDrag.ts';
import './dnd/dnd.css';

/** Lets users drag rows out of the table, drop others into it, and move columns. */
export class TableDnd implements DndPart {
  readonly #rows: RowDrag;
  readonly #rowDrop: RowDrop;
  readonly #columns: ColumnDrag;
  readonly #columnDrop: ColumnDrop;
  readonly #source: PressedSource;
  /** Undefined if the user has pressed a header. */
  #pressedRow: TableRow | undefined;
  /**
   * Updated with each press, because `#findSource` gets an element and can't tell from it where
   * the pointer was.
   */
  #isOnResizeEdge = false;
  /** Aborted when the table stops waiting for the end of a drag. */
  #dragEndListener = new AbortController();

  constructor(private readonly host: TableHost) {
    this.#rows = new RowDrag(host);
    // Needs the table's own row drag to choose between a gap and a line, and to hide the dragged
    // rows while a gap is shown.
    this.#rowDrop = new RowDrop(host, this.#rows);
    this.#columns = new ColumnDrag(host);
    this.#columnDrop = new ColumnDrop(host);
    this.#source = new PressedSource(host.root);
  }

  get columnOrder(): readonly number[] | undefined {
    return this.#columns.order;
  }

  connect(resources: AbortSignal): void {
    const { root } = this.host;
    const options = { signal: resources };
    // Must run before the listeners that check whether the row is draggable.
    root.addEventListener('pointerdown', (event) => this.#press(event), { ...options, capture: true });
    root.addEventListener('dragstart', (event) => this.#start(event), options);
    root.addEventListener('drag', (event) => this.#rows.isUnderWay && this.#rows.notify(event), options);
    root.addEventListener('dragenter', (event) => this.#enter(event), options);
    root.addEventListener('dragover', (event) => this.#over(event), options);
    root.addEventListener('dragleave', (event) => isLeaving(root, event) && this.#leave(event), options);
    root.addEventListener('drop', (event) => this.#handleDrop(event), options);
    // Removes the indicators without calling the application's `dragLeave` for rows, unlike
    // `#leave`.
    detectDragLeave(root, () => this.#clear(), resources);
    const touchOptions = {
      // Touches aren't armed on `pointerdown`. They get their draggable element through `arm`,
      // provided that `#findSource` finds one for the target.
      getStart: (target: Element) => (this.#findSource(target) ? ('rested' as const) : undefined),
      arm: (target: Element) => this.#makeDraggable(target),
    };
    enableTouchDrags(root, touchOptions, resources);
    // If the table is disconnected during a drag, no `dragend` event is passed on, so `#end` makes
    // one up.
    resources.addEventListener('abort', () => this.#end());
  }

  reset(): void {
    this.#clear();
  }

  #press(event: PointerEvent): void {
    // Must be set before `#makeDraggable`, which reads it when the target is in a header.
    this.#isOnResizeEdge = this.host.parts.layout.isOnResizeEdge(event);
    this.#source.disarm();
    // On touch screens, the browser's own drag would prevent a long press from opening the context menu.
    if (event.pointerType !== 'touch' && event.target instanceof Element) this.#makeDraggable(event.target);
  }

  #makeDraggable(target: Element): void {
    // Remembered even if the row can't be dragged, since `#start` uses it to choose between rows
    // and columns.
    this.#pressedRow = this.host.rows.containing(target);
    this.#source.arm(this.#findSource(target));
  }

  /** Returns the selected row or the header that a drag of the target would move. */
  #findSource(target: Element): HTMLElement | undefined {
    const { rows, frame, parts, read } = this.host;
    if (read('disabled')) return undefined;
    const row = rows.containing(target);
    if (row) {
      // A press in a form field doesn't arm the row, even when the row is selected.
      const canDrag = this.#rows.isPossible && parts.selection.isRowSelected(row.key) && !isFormFieldTarget(target);
      return canDrag ? row.element : undefined;
    }
    const isHeader = this.#columns.isPossible && !this.#isOnResizeEdge && frame.headerRow.contains(target);
    const column = isHeader ? frame.columnAt(target) : undefined;
    return column === undefined || column < 0 ? undefined : frame.headerCell(column);
  }

  #start(event: DragEvent): void {
    const { element } = this.#source;
    const origin = this.#source.findOrigin(event);
    // The drag didn't come from the armed element, so it's left alone rather than prevented.
    if (!origin) return;
    const { frame, rows, parts } = this.host;
    const column = frame.columnAt(element);
    const key = this.#pressedRow?.key;
    // The row may have been removed or deselected since the press. `start` comes last in the
    // chain, so the application isn't asked about a row that fails these checks.
    const isStarted = this.#pressedRow
      ? rows.get(key) !== undefined && parts.selection.isRowSelected(key) && this.#rows.start(event)
      : column !== undefined && this.#columns.start(event, column);
    if (!isStarted) {
      event.preventDefault();
      return;
    }
    // Stops waiting for the end of an earlier drag, which would otherwise end this one.
    this.#dragEndListener.abort();
    this.#dragEndListener = new AbortController();
    awaitDragEnd(origin, (last) => this.#end(last), this.#dragEndListener.signal);
  }

  #isOverHeader({ target }: Event): boolean {
    return target instanceof Node && this.host.frame.header.contains(target);
  }

  #enter(event: DragEvent): void {
    // While one of the table's own columns is dragged, neither drop target is asked to accept it.
    if (this.#columns.isUnderWay) return;
    if (this.#isOverHeader(event)) this.#columnDrop.enter(event);
    else this.#rowDrop.enter(event);
  }

  #over(event: DragEvent): void {
    if (this.#columns.isUnderWay) {
      this.#columns.over(event);
    } else if (this.#isOverHeader(event)) {
      // Leaving the rows before entering the header removes the row indicator, so a later drop
      // can't insert rows. It does nothing if no indicator is shown.
      this.#rowDrop.leave(event);
      this.#columnDrop.over(event);
    } else {
      this.#columnDrop.leave(event);
      this.#rowDrop.over(event);
    }
  }

  #leave(event: DragEvent): void {
    this.#rowDrop.leave(event);
    this.#columnDrop.leave(event);
  }

  #handleDrop(event: DragEvent): void {
    this.#columns.drop(event);
    this.#columnDrop.drop(event);
    // Needs no check for the header, because `RowDrop` ignores a drop while it has no indicator in
    // the page.
    this.#rowDrop.drop(event);
  }

  #clear(): void {
    this.#columns.clear();
    this.#columnDrop.clear();
    this.#rowDrop.clear();
  }

  #end(event?: DragEvent): void {
    this.#dragEndListener.abort();
    // Runs before the application hears of the end, so the row indicator is already gone by then.
    this.#clear();
    this.#source.disarm();
    this.#columns.end();
    // The check keeps `dragEnd` from being reported twice, or when no rows were dragged. Ending
    // the row drag clears its keys, so a second call finds nothing under way.
    if (this.#rows.isUnderWay) this.#rows.end(event ?? new DragEvent('dragend'));
  }
}
