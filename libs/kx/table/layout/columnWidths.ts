import { equals } from '../../kernel/keyUtils.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import { measureNeeds, samplesOf, selectorWidthOf, type TableNeeds } from './columnNeeds.ts';
import { shareByContent } from './contentWidths.ts';
import { shareWidths } from './shareWidths.ts';
import { frameWidthOf, toPixels } from './sizes.ts';

/** Of tables whose columns have their widths. */
const fittedClass = 'kx-table-fitted';

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** The last column takes what no other may, or there would be a gap beside it. */
function fill(widths: readonly number[], room: number): readonly number[] {
  const last = widths.findLastIndex((width) => width > 0);
  const left = room - sumOf(widths);
  return left > 0 ? widths.map((width, index) => (index === last ? width + left : width)) : widths;
}

/** Gives each column its width: what it needs, what the page says, or its share of the room. */
export class ColumnWidths {
  #applied: readonly number[] = [];
  #selector = 0;
  #room = 0;
  /** Measured once for all widths of the table, which would have to build all rows again each time. */
  #needs: TableNeeds | undefined;
  #isHidden: readonly boolean[] = [];

  constructor(private readonly host: TableHost) {}

  get selector(): number {
    return this.#selector;
  }

  of(column: number): number {
    return column < 0 ? this.#selector : (this.#applied[column] ?? 0);
  }

  /** Called when there may be something else in the columns. */
  forget(): void {
    this.#needs = undefined;
  }

  /** Shares the room out, and fixes the columns so that rows which come later don't move them. */
  fit(area: HTMLElement): void {
    const { scroller } = this.host.frame;
    const isHidden = samplesOf(this.host).map((cell) => !cell || getComputedStyle(cell).display === 'none');
    // Style sheets may hide columns where the screen is narrow.
    if (!equals(isHidden, this.#isHidden)) this.forget();
    this.#isHidden = isHidden;
    if (!scroller.checkVisibility()) {
      this.forget();
      return;
    }
    const isKnown = this.#needs !== undefined;
    this.#needs ??= this.#measure();
    // In the older layout, the rows are the area, but only once they scroll by themselves.
    this.#apply(this.#needs, isKnown ? area.clientWidth : this.#needs.room, area);
    // By these widths, the rows may have brought the scroll bar, or done without it.
    if (area.clientWidth !== this.#room) this.#apply(this.#needs, area.clientWidth, area);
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

  #measure(): TableNeeds {
    const { frame, table, read } = this.host;
    // The first time, this alone would have the browser lay out all rows.
    const height = this.#applied.length > 0 ? table.offsetHeight : 0;
    for (const column of frame.columnGroup.children) column.removeAttribute('style');
    table.style.removeProperty('--kx-table-columns');
    // There, all that counts is which columns can be seen, for which the browser need not build the rows twice.
    const isFixed = read('layout') === 'fixed';
    table.classList.toggle(fittedClass, isFixed);
    return isFixed
      ? { selector: selectorWidthOf(this.host), columns: [], room: frame.scroller.clientWidth }
      : measureNeeds(this.host, height);
  }

  #apply(needs: TableNeeds, width: number, area: HTMLElement): void {
    this.#room = width;
    const { root, table, frame, read } = this.host;
    this.#selector = needs.selector;
    const room = width - needs.selector;
    this.#applied = fill(
      read('layout') === 'fixed' ? this.#shareByWeight(room) : this.#shareByContent(needs, room),
      room,
    );
    this.#write();
    table.classList.add(fittedClass);
    // In the older layout, the rows are wider than the table, and scroll in it.
    const isOlder = area === frame.body;
    const total = this.#selector + sumOf(this.#applied);
    table.style.width = isOlder ? '' : `${total}px`;
    // Before the browser lays out all rows, whose frozen cells depend on it.
    if (!isOlder) root.classList.toggle(tableClass.scrollHorizontal, total > width + 1);
  }

  #shareByWeight(room: number): readonly number[] {
    const shared = this.#bounds.map(({ width, least, most }, index) => ({
      width,
      weight: Math.max(1, Number(this.host.columns.at(index)?.weight) || 1),
      minWidth: least || 1,
      maxWidth: most,
      isHidden: this.#isHidden[index] ?? false,
    }));
    return shareWidths(shared, room);
  }

  #shareByContent({ columns }: TableNeeds, room: number): readonly number[] {
    const shared = this.#bounds.map(({ width, least, most }, index) => {
      const need = columns[index];
      if (!need || need.full === 0) return { least: 0, full: 0, maxWidth: 0, isGiven: false };
      if (width !== undefined) return { least: width, full: width, maxWidth: width, isGiven: true };
      const bound = (own: number) => Math.max(least, Math.min(most, own));
      return { least: bound(need.least), full: bound(need.full), maxWidth: most, isGiven: need.isGiven };
    });
    return shareByContent(shared, room);
  }

  /** What the page says of each column, in pixels. */
  get #bounds() {
    const { columns, table } = this.host;
    return columns.all.map(({ width, minWidth, maxWidth }) => ({
      width: toPixels(width, table),
      least: toPixels(minWidth, table) ?? 0,
      most: toPixels(maxWidth, table) || Number.POSITIVE_INFINITY,
    }));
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
