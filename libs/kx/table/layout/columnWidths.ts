import { equals } from '../../kernel/keyUtils.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import { measureNeeds, samplesOf, selectorWidthOf, type TableNeeds } from './columnNeeds.ts';
import { shareByContent } from './contentWidths.ts';
import { shareWidths } from './shareWidths.ts';
import { frameWidthOf, toPixels } from './sizes.ts';

/** Marks tables whose columns have their final widths. */
const fittedClass = 'kx-table-fitted';

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** The last column gets any remaining width. Otherwise there would be a gap beside it. */
function fill(widths: readonly number[], availableWidth: number): readonly number[] {
  const last = widths.findLastIndex((width) => width > 0);
  const remaining = availableWidth - sumOf(widths);
  return remaining > 0 ? widths.map((width, index) => (index === last ? width + remaining : width)) : widths;
}

/** Sets the width of each column: from its content, from its definition, or as a share of the available width. */
export class ColumnWidths {
  #appliedWidths: readonly number[] = [];
  #selectorWidth = 0;
  #availableWidth = 0;
  /** Cached, since measuring makes the browser lay out all rows again. */
  #needs: TableNeeds | undefined;
  #isHidden: readonly boolean[] = [];

  constructor(private readonly host: TableHost) {}

  get selectorWidth(): number {
    return this.#selectorWidth;
  }

  of(column: number): number {
    return column < 0 ? this.#selectorWidth : (this.#appliedWidths[column] ?? 0);
  }

  /** Call this when the content of the columns may have changed. */
  clearCache(): void {
    this.#needs = undefined;
  }

  /** Distributes the available width, and fixes the columns so that rows added later don't change them. */
  fit(area: HTMLElement): void {
    const { scroller } = this.host.frame;
    const isHidden = samplesOf(this.host).map((cell) => !cell || getComputedStyle(cell).display === 'none');
    // Style sheets may hide columns on narrow screens.
    if (!equals(isHidden, this.#isHidden)) this.clearCache();
    this.#isHidden = isHidden;
    if (!scroller.checkVisibility()) {
      this.clearCache();
      return;
    }
    const wasMeasured = this.#needs !== undefined;
    this.#needs ??= this.#measure();
    // In the older layout, `area` is the table body, which can't scroll until the columns have their widths. So the
    // measured width is used at first.
    this.#apply(this.#needs, wasMeasured ? area.clientWidth : this.#needs.availableWidth, area);
    // With these widths, the rows may have caused a scroll bar to appear or disappear.
    if (area.clientWidth !== this.#availableWidth) this.#apply(this.#needs, area.clientWidth, area);
  }

  /** Shows these widths while the user drags the edge between two columns. */
  preview(widths: ReadonlyMap<number, number>): void {
    this.#appliedWidths = this.#appliedWidths.map((width, index) => widths.get(index) ?? width);
    this.#writeStyles();
  }

  /** Returns the minimum width of a column, which is the width of its padding and borders. */
  minimumOf(column: number): number {
    const { frame, rows } = this.host;
    const [row] = rows.all;
    const cells = [frame.headerCell(column), row && frame.cell(row, column), frame.footerCell(column)];
    return Math.max(...cells.map(frameWidthOf));
  }

  #measure(): TableNeeds {
    const { frame, table, read } = this.host;
    // Isn't read the first time, because that alone would make the browser lay out all rows.
    const height = this.#appliedWidths.length > 0 ? table.offsetHeight : 0;
    for (const column of frame.columnGroup.children) column.removeAttribute('style');
    table.style.removeProperty('--kx-table-columns');
    // The fixed layout doesn't depend on the content. Setting its class now avoids laying out all rows twice.
    const isFixed = read('layout') === 'fixed';
    table.classList.toggle(fittedClass, isFixed);
    return isFixed
      ? { selectorWidth: selectorWidthOf(this.host), columns: [], availableWidth: frame.scroller.clientWidth }
      : measureNeeds(this.host, height);
  }

  #apply(needs: TableNeeds, width: number, area: HTMLElement): void {
    this.#availableWidth = width;
    const { root, table, frame, read } = this.host;
    this.#selectorWidth = needs.selectorWidth;
    const availableWidth = width - needs.selectorWidth;
    this.#appliedWidths = fill(
      read('layout') === 'fixed' ? this.#shareByWeight(availableWidth) : this.#shareByContent(needs, availableWidth),
      availableWidth,
    );
    this.#writeStyles();
    table.classList.add(fittedClass);
    // In the older layout, the rows can be wider than the table, and scroll inside it.
    const isOlderLayout = area === frame.body;
    const total = this.#selectorWidth + sumOf(this.#appliedWidths);
    table.style.width = isOlderLayout ? '' : `${total}px`;
    // Must be set before the browser lays out all rows, since their frozen cells depend on it.
    if (!isOlderLayout) root.classList.toggle(tableClass.scrollHorizontal, total > width + 1);
  }

  #shareByWeight(availableWidth: number): readonly number[] {
    const shared = this.#bounds.map(({ width, least, most }, index) => ({
      width,
      weight: Math.max(1, Number(this.host.columns.at(index)?.weight) || 1),
      minWidth: least || 1,
      maxWidth: most,
      isHidden: this.#isHidden[index] ?? false,
    }));
    return shareWidths(shared, availableWidth);
  }

  #shareByContent({ columns }: TableNeeds, availableWidth: number): readonly number[] {
    const shared = this.#bounds.map(({ width, least, most }, index) => {
      const need = columns[index];
      if (!need || need.full === 0) return { least: 0, full: 0, maxWidth: 0, isGiven: false };
      if (width !== undefined) return { least: width, full: width, maxWidth: width, isGiven: true };
      const bound = (contentWidth: number) => Math.max(least, Math.min(most, contentWidth));
      return { least: bound(need.minimum), full: bound(need.full), maxWidth: most, isGiven: need.isGiven };
    });
    return shareByContent(shared, availableWidth);
  }

  /** Widths from the column definitions, in pixels. */
  get #bounds() {
    const { columns, table } = this.host;
    return columns.all.map(({ width, minWidth, maxWidth }) => ({
      width: toPixels(width, table),
      least: toPixels(minWidth, table) ?? 0,
      most: toPixels(maxWidth, table) || Number.POSITIVE_INFINITY,
    }));
  }

  #writeStyles(): void {
    const { frame, table, hasSelectorColumn } = this.host;
    const elements = [...frame.columnGroup.children];
    const widths = hasSelectorColumn ? [this.#selectorWidth, ...this.#appliedWidths] : this.#appliedWidths;
    const visibleWidths = widths.filter((width) => width > 0);
    table.style.setProperty('--kx-table-columns', visibleWidths.map((width) => `${width}px`).join(' '));
    for (const [index, width] of widths.entries()) {
      const column = elements[index];
      if (!(column instanceof HTMLElement)) continue;
      column.style.width = `${width}px`;
      column.style.display = width === 0 ? 'none' : '';
    }
  }
}
