import { containsFocus } from '../../../kernel/dom/logicalTree.ts';
import { arrangeCells } from '../../body/cellOrder.ts';
import { tableClass } from '../../classes.ts';
import type { Cell } from '../../frame.ts';
import type { TableHost } from '../../host.ts';
import { type ColumnPlace, findColumnPlace } from './columnPlace.ts';
import { moveEntries } from './moveEntries.ts';

const dragType = 'text/kx-table-columns';

/** Lets users move columns by dragging their headers. */
export class ColumnDrag {
  #dragged: readonly number[] = [];
  #dropPlace: ColumnPlace | undefined;
  #image: HTMLElement | undefined;
  /** Ids of the columns in the application's order, before the user moved any. */
  #originalOrder: readonly string[] | undefined;

  constructor(private readonly host: TableHost) {}

  get isPossible(): boolean {
    return this.host.read('dnd')?.reorder?.columns === 'enabled';
  }

  get isUnderWay(): boolean {
    return this.#dragged.length > 0;
  }

  get order(): readonly number[] | undefined {
    const originalOrder = this.#originalOrder;
    const order = originalOrder && this.host.columns.all.map(({ id }) => originalOrder.indexOf(id));
    // If they don't match, the application has set other columns in the meantime.
    return order?.length === originalOrder?.length && order?.every((index) => index >= 0) ? order : undefined;
  }

  /** Drags all selected columns together. A column that isn't selected is dragged alone. */
  start({ dataTransfer }: DragEvent, column: number): boolean {
    const { selection, header } = this.host.parts;
    if (!dataTransfer || !this.isPossible) return false;
    const selected = selection.selectedColumns;
    this.#dragged = selected.includes(column) ? selected : [column];
    dataTransfer.setData(dragType, JSON.stringify(this.#dragged));
    dataTransfer.effectAllowed = 'move';
    getSelection()?.removeAllRanges();
    this.#image = header.makeDragImage(this.#dragged);
    dataTransfer.setDragImage(this.#image, this.#image.offsetWidth / 2, this.#image.offsetHeight / 2);
    for (const cell of this.#cells) cell.classList.add(tableClass.dragged);
    return true;
  }

  over(event: DragEvent): void {
    const place = findColumnPlace(this.host, event);
    this.clear();
    if (!place || this.#dragged.includes(place.column)) return;
    event.preventDefault();
    this.#dropPlace = place;
    // Next to a dragged column, a drop would change nothing.
    const neighbour = place.column + (place.side === 'before' ? -1 : 1);
    if (!this.#dragged.includes(neighbour)) this.host.parts.layout.showColumnDrop(place.column, place.side);
  }

  drop(event: DragEvent): void {
    const place = this.#dropPlace;
    if (!place) return;
    const dragged = this.#dragged;
    event.preventDefault();
    this.end();
    this.#move(dragged, place.side === 'before' ? place.column : place.column + 1, event);
  }

  clear(): void {
    this.#dropPlace = undefined;
    this.host.parts.layout.hideColumnDrop();
  }

  end(): void {
    this.clear();
    for (const cell of this.#cells) cell.classList.remove(tableClass.dragged);
    this.#image?.remove();
    this.#image = undefined;
    this.#dragged = [];
  }

  get #cells(): readonly Cell[] {
    const { frame, rows } = this.host;
    return this.#dragged
      .flatMap((column) => [
        frame.headerCell(column),
        frame.footerCell(column),
        ...rows.all.map((row) => frame.cell(row, column)),
      ])
      .filter((cell) => cell !== undefined);
  }

  #move(moved: readonly number[], to: number, event: Event): void {
    const { columns, parts, queue, read, write } = this.host;
    const before = columns.all;
    const order = moveEntries([...before.keys()], moved, to);
    if (order.every((index, at) => index === at)) return;
    if (!this.order) this.#originalOrder = before.map(({ id }) => id);
    this.#moveCells(moved, to);
    // Generated ids depend on the position of a column, and would refer to another one after the move.
    const definitions = (read('columns') ?? []).map((column, index) => ({ ...column, id: before[index]?.id ?? null }));
    write({ columns: moveEntries(definitions, moved, to) }, { event, writesBack: true });
    columns.reload();
    const { current } = parts.active;
    if ((current?.type === 'header' || current?.type === 'footer') && current.index >= 0) {
      parts.active.activate({ ...current, index: order.indexOf(current.index) }, { keepsScroll: true });
    }
    parts.layout.notify('columnReorder');
    void queue.add(() => {});
  }

  /** Moves the existing cells, so that they keep their content, and the contexts of their renderers stay valid. */
  #moveCells(moved: readonly number[], to: number): void {
    const { frame, rows, parts, columns, slots, hasSelectorColumn } = this.host;
    const { element: addRow } = parts.addRow;
    const tableRows = [
      frame.headerRow,
      frame.footerRow,
      ...(addRow ? [addRow] : []),
      ...rows.all.map((row) => row.element),
    ];
    for (const row of tableRows) {
      const cells = [...row.cells].slice(hasSelectorColumn ? 1 : 0);
      // Applications can render rows whose cells span several columns. These rows stay unchanged.
      if (cells.length !== columns.all.length) continue;
      if (containsFocus(row)) {
        arrangeCells(row, [...row.cells].slice(0, -cells.length).concat(moveEntries(cells, moved, to)), slots);
        continue;
      }
      const movedCells = moved.flatMap((index) => cells[index] ?? []);
      const next = cells.find((_cell, index) => index >= to && !moved.includes(index));
      if (next) next.before(...movedCells);
      else row.append(...movedCells);
    }
  }
}
