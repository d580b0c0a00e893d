import { callApplication, isDropAccepted } from '../../../collections/dnd/callbacks.ts';
import { tableClass } from '../../classes.ts';
import type { TableHost } from '../../host.ts';
import type { RowDrag } from './tableRowDrag.ts';

/** Accepts data that's dropped among the rows, whether it comes from this table or from elsewhere. */
export class RowDrop {
  /** Shown where a drop would insert rows. Undefined while no drop is accepted. */
  #indicator: HTMLTableRowElement | undefined;

  constructor(
    private readonly host: TableHost,
    private readonly drag: RowDrag,
  ) {}

  enter(event: DragEvent): void {
    const { dragEnter, dataTypes } = this.#options ?? {};
    if (isDropAccepted(dragEnter, dataTypes, event, this.#describe(this.#find(event)), false)) event.preventDefault();
  }

  over(event: DragEvent): void {
    const options = this.#options;
    if (!options) return;
    const index = this.#find(event);
    if (!isDropAccepted(options.dragOver, options.dataTypes, event, this.#describe(index), false)) {
      this.clear();
      return;
    }
    event.preventDefault();
    if (index !== this.#index) this.#showIndicator(index, event);
  }

  /** Call this when the drag is no longer over any row. */
  leave(event: DragEvent): void {
    const index = this.#index;
    if (index === undefined) return;
    callApplication(this.#options?.dragLeave, event, this.#describe(index), false);
    this.clear();
  }

  drop(event: DragEvent): void {
    const index = this.#index;
    if (index === undefined) return;
    this.clear();
    callApplication(this.#options?.drop, event, this.#describe(index), false);
    // Otherwise browsers would leave the page to open dropped files and links.
    event.preventDefault();
  }

  clear(): void {
    this.#indicator?.remove();
    this.#indicator = undefined;
    this.host.frame.body.classList.remove(tableClass.emptyDropTarget);
  }

  get #options() {
    return this.host.read('dnd')?.drop?.rows;
  }

  /** Returns the position in the data, which no longer has the rows that are fading out. */
  #describe(index: number): { readonly rowIndex: number } {
    return { rowIndex: this.host.rows.all.slice(0, index).filter(({ isRemoved }) => !isRemoved).length };
  }

  /**
   * Index among the displayed rows at which a drop would insert rows. Changes while rows are added or removed above it.
   */
  get #index(): number | undefined {
    if (!this.#indicator?.isConnected) return undefined;
    const { rows } = this.host;
    const next = rows.containing(this.#indicator.nextElementSibling);
    return next ? rows.indexOf(next) : rows.length;
  }

  #find({ target, clientY }: DragEvent): number {
    const { rows } = this.host;
    const index = this.#index;
    if (index !== undefined && target instanceof Node && this.#indicator?.contains(target)) return index;
    const row = rows.containing(target);
    if (!row) return rows.length;
    const { top, height } = row.element.getBoundingClientRect();
    return rows.indexOf(row) + (clientY > top + height / 2 ? 1 : 0);
  }

  #showIndicator(index: number, { target }: DragEvent): void {
    const { host, drag } = this;
    const { frame, rows, columns, parts, hasSelectorColumn } = host;
    const isEmpty = rows.length === 0;
    const isGap = drag.isUnderWay || isEmpty;
    const height = (rows.containing(target) ?? rows.at(0))?.element.offsetHeight;
    const indicator = document.createElement('tr');
    indicator.className = tableClass.dropIndicatorRow;
    indicator.role = 'presentation';
    indicator.classList.toggle(tableClass.dropLine, !isGap);
    const cell = indicator.insertCell();
    cell.colSpan = Math.max(1, columns.all.length + (hasSelectorColumn ? 1 : 0));
    if (isGap && height) cell.style.blockSize = `${height}px`;
    this.#indicator?.remove();
    this.#indicator = indicator;
    frame.body.classList.toggle(tableClass.emptyDropTarget, isEmpty);
    const next = rows.at(index)?.element;
    const last = rows.at(rows.length - 1)?.element ?? parts.addRow.element;
    if (next) next.before(indicator);
    else if (last) last.after(indicator);
    else frame.body.prepend(indicator);
    if (drag.isUnderWay) drag.hide();
  }
}
