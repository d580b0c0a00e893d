import type { TableHost } from '../host.ts';
import { shareWidths } from './shareWidths.ts';
import { frameWidthOf, toPixels } from './sizes.ts';

const widthOf = (element: Element | undefined) => element?.getBoundingClientRect().width ?? 0;

/** Of tables whose columns have their widths. */
const fittedClass = 'kx-table-fitted';

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** The last column takes what no other may, or browsers would widen them all. */
function fill(widths: readonly number[], room: number): readonly number[] {
  const last = widths.findLastIndex((width) => width > 0);
  const left = room - sumOf(widths);
  return left > 0 ? widths.map((width, index) => (index === last ? width + left : width)) : widths;
}

/** Gives each column its width: what it needs, what the page says, or its share of the room. */
export class ColumnWidths {
  #applied: readonly number[] = [];
  #selector = 0;

  constructor(private readonly host: TableHost) {}

  get selector(): number {
    return this.#selector;
  }

  of(column: number): number {
    return column < 0 ? this.#selector : (this.#applied[column] ?? 0);
  }

  /** Measures all columns, and fixes them so that rows which come later don't move them. */
  fit(area: HTMLElement): void {
    const { frame, table, columns, hasSelectorColumn, rows, read } = this.host;
    this.#free();
    const [first] = rows.all;
    const cellOf = (index: number) => frame.headerCell(index) ?? (first && frame.cell(first, index));
    this.#selector = hasSelectorColumn
      ? widthOf(frame.headerSelectorCell ?? (first && frame.selectorCellOf(first)))
      : 0;
    const natural = columns.all.map((_column, index) => widthOf(cellOf(index)));
    // The room is that of the older layout's rows only once these scroll by themselves.
    if (area === frame.body) table.classList.add(fittedClass);
    const room = area.clientWidth - this.#selector;
    const isFixed = read('layout') === 'fixed';
    const widths = fill(isFixed ? this.#share(natural, room) : this.#bound(natural, room), room);
    if (widths.every((width) => width === 0)) return;
    this.#applied = widths;
    this.#write();
    table.classList.add(fittedClass);
    // In the older layout, the rows are wider than the table, and scroll in it.
    if (area === frame.body) return;
    table.style.width = `${this.#selector + sumOf(widths)}px`;
  }

  /** Shows widths while the user drags the edge between two columns. */
  preview(widths: ReadonlyMap<number, number>): void {
    this.#applied = this.#applied.map((width, index) => widths.get(index) ?? width);
    this.#write();
  }

  /** No column gets narrower than what stands around its content. */
  leastOf(column: number): number {
    const { frame, rows } = this.host;
    const [row] = rows.all;
    const cells = [frame.headerCell(column), row && frame.cell(row, column), frame.footerCell(column)];
    return Math.max(...cells.map(frameWidthOf));
  }

  /** Lets the browser find out what each column needs beside those whose widths are given. */
  #free(): void {
    const { frame, table, columns, hasSelectorColumn, read } = this.host;
    table.style.width = '';
    // There, all that counts is which columns can be seen, for which the browser need not build the rows twice.
    const isFixed = read('layout') === 'fixed';
    table.classList.toggle(fittedClass, isFixed);
    for (const column of frame.columnGroup.children) {
      if (column instanceof HTMLElement) column.removeAttribute('style');
    }
    if (isFixed) return;
    for (const [index, { width }] of columns.all.entries()) {
      const column = frame.columnGroup.children[hasSelectorColumn ? index + 1 : index];
      const given = toPixels(width, table);
      if (given !== undefined && column instanceof HTMLElement) column.style.width = `${given}px`;
    }
  }

  #share(natural: readonly number[], room: number): readonly number[] {
    const { columns, table } = this.host;
    const shared = columns.all.map(({ width, minWidth, maxWidth, weight }, index) => {
      const [least, most] = [toPixels(minWidth, table) ?? 0, toPixels(maxWidth, table) ?? 0];
      return {
        width: toPixels(width, table),
        weight: Math.max(1, Number(weight) || 1),
        minWidth: least > 0 ? least : 1,
        maxWidth: most > 0 ? most : Number.POSITIVE_INFINITY,
        isHidden: natural[index] === 0,
      };
    });
    return shareWidths(shared, room);
  }

  /** Columns keep what they need or were given. The others take the room that is left. */
  #bound(natural: readonly number[], room: number): readonly number[] {
    const { columns, table } = this.host;
    const given = columns.all.map(({ width }) => toPixels(width, table));
    const widths = columns.all.map(({ minWidth, maxWidth }, index) => {
      const own = natural[index] ?? 0;
      if (own === 0) return 0;
      const least = toPixels(minWidth, table) ?? 0;
      const most = toPixels(maxWidth, table) ?? Number.POSITIVE_INFINITY;
      return given[index] ?? Math.max(least, Math.min(most, own));
    });
    const growing = widths.flatMap((width, index) =>
      width > 0 && given[index] === undefined && !columns.at(index)?.maxWidth ? [index] : [],
    );
    const base = growing.reduce((sum, index) => sum + (widths[index] ?? 0), 0);
    const left = room - sumOf(widths);
    if (left <= 0 || base === 0) return widths;
    return widths.map((width, index) => (growing.includes(index) ? width + Math.floor((left * width) / base) : width));
  }

  #write(): void {
    const { frame, table, hasSelectorColumn } = this.host;
    const elements = [...frame.columnGroup.children];
    const widths = hasSelectorColumn ? [this.#selector, ...this.#applied] : this.#applied;
    const shown = widths.filter((width) => width > 0);
    table.style.setProperty('--kx-table-columns', shown.map((width) => `${width}px`).join(' '));
    for (const [index, width] of widths.entries()) {
      const column = elements[index];
      if (!(column instanceof HTMLElement)) continue;
      column.style.width = `${width}px`;
      column.style.display = width === 0 ? 'none' : '';
    }
  }
}
