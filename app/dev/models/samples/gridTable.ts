/*
 * Draws a grid data source as an HTML table with merged headers and optional sort buttons. Each
 * drawing fetches the cells, then the column and row headers, builds all rows in memory and
 * replaces the content of the table in one step. Source changes, sorts and callers can start
 * drawings that overlap, and only the last one started may write. The constructor does not draw,
 * so the first drawing needs a call of `draw` or a change event.
 */
import type { CellSet, GridAxis, GridDataSource, GridSort, HeaderSet } from 'kxs/kxdatasource-common';
import { make } from '../../make.ts';
import '../models.css';

interface TableOptions {
  /** Returns the content of a cell. The default is its value. */
  readonly showCell?: (value: unknown, place: { readonly row: number; readonly column: number }) => Node | string;
  /** True if column headers can be clicked to sort. */
  readonly isSortable?: boolean;
}

/**
 * Limits rows and columns alike. Only one range from index 0 is fetched, so entries from index 500
 * on do not appear.
 */
const maxCount = 500;

const readHeaders = (source: GridDataSource, axis: GridAxis): Promise<HeaderSet | null> =>
  new Promise((resolve, reject) =>
    source.fetchHeaders({ axis, start: 0, count: maxCount }, { success: (headers) => resolve(headers), error: reject }),
  );

const readCells = (source: GridDataSource): Promise<CellSet> =>
  new Promise((resolve, reject) => {
    const ranges = (['row', 'column'] as const).map((axis) => ({ axis, start: 0, count: maxCount }));
    source.fetchCells(ranges, { success: (cells) => resolve(cells), error: reject });
  });

const indexesOf = (count: number) => Array.from({ length: count }, (_, index) => index);

const classOf = (value: unknown) => (typeof value === 'number' ? 'dev-models-number' : '');

/** Returns whether a header starts at this index. `getExtent` returns 1 for the last index of each header. */
const isFirst = (headers: HeaderSet, index: number, level: number): boolean =>
  index === 0 || headers.getExtent(index - 1, level) === 1;

/** Shows all data of a grid data source as a plain table, and updates when the source changes. */
export class GridTable {
  readonly #table = make('table', { className: 'dev-models-table' });
  readonly element = make('div', { className: 'dev-models-scroll', tabIndex: 0, role: 'region' }, this.#table);
  /**
   * Token of the drawing started last. `draw` compares it by identity after its fetches and gives
   * up if a newer call has replaced it.
   */
  #latestDrawing = {};
  #sort: GridSort | null = null;

  constructor(
    label: string,
    readonly source: GridDataSource,
    readonly options: TableOptions = {},
  ) {
    this.element.ariaLabel = label;
    source.on('change', () => void this.draw());
  }

  async draw(): Promise<void> {
    const drawing = {};
    this.#latestDrawing = drawing;
    const cells = await readCells(this.source);
    const [columns, rows] = [await readHeaders(this.source, 'column'), await readHeaders(this.source, 'row')];
    if (this.#latestDrawing !== drawing) return;
    const head = columns ? this.#makeHead(columns, cells, rows?.getLevelCount() ?? 0) : [];
    const body = indexesOf(cells.getCount('row')).map((row) => this.#makeRow(cells, rows, row));
    // A function, because `replaceChildren` removes the buttons found before it, and the new ones
    // have to be looked up again.
    const buttons = () => [...this.#table.querySelectorAll('button')];
    // This is -1 if the focus is elsewhere. Then `buttons()[-1]` is undefined, and the focus stays
    // where it is.
    const focused = buttons().findIndex((button) => button === document.activeElement);
    this.#table.replaceChildren(make('thead', {}, ...head), make('tbody', {}, ...body));
    buttons()[focused]?.focus();
  }

  #makeHead(columns: HeaderSet, cells: CellSet, indent: number): HTMLElement[] {
    return indexesOf(columns.getLevelCount()).map((level) => {
      // With extents 3, 2, 1, 1, headers start at index 0 and at index 3, because index 2 has
      // extent 1. The first one then spans three columns.
      const headers = indexesOf(columns.getCount())
        .filter((index) => isFirst(columns, index, level))
        .map((index) => {
          const header = this.#makeColumnHeader(columns, index, level);
          const spansOneColumn = columns.getExtent(index, level) === 1;
          // A header over a single column takes the class of its cell in the first row, so a
          // number column and its heading share a class.
          if (spansOneColumn) header.className = classOf(cells.getData({ row: 0, column: index }));
          return header;
        });
      // Fills the space above the row headers, so that the column headers stand over their values.
      const corner = indent > 0 ? [make('td', { colSpan: indent })] : [];
      return make('tr', {}, ...corner, ...headers);
    });
  }

  #makeColumnHeader(columns: HeaderSet, index: number, level: number): HTMLElement {
    const name = String(columns.getData(index, level));
    const header = make('th', { scope: 'col', colSpan: columns.getExtent(index, level) });
    if (!this.options.isSortable) {
      header.append(name);
      return header;
    }
    const direction = this.#sort?.key === name ? this.#sort.direction : undefined;
    header.ariaSort = direction ?? 'none';
    const arrow = direction && (direction === 'ascending' ? ' ↑' : ' ↓');
    const onclick = () => this.#sortBy(name, direction === 'ascending' ? 'descending' : 'ascending');
    header.append(make('button', { type: 'button', onclick }, name, arrow ?? ''));
    return header;
  }

  #sortBy(key: string, direction: GridSort['direction']): void {
    // Stored before the source sorts, so that the next drawing marks this column, whichever event
    // starts it.
    this.#sort = { axis: 'column', key, direction };
    this.source.sort(this.#sort, { success: () => void this.draw() });
  }

  #makeRow(cells: CellSet, rows: HeaderSet | null, row: number): HTMLElement {
    const headers = rows
      ? indexesOf(rows.getLevelCount())
          .filter((level) => isFirst(rows, row, level))
          .map((level) => {
            // Later rows under the same header leave it out, since this `rowSpan` already covers
            // them.
            const rowSpan = rows.getExtent(row, level);
            return make('th', { scope: rowSpan > 1 ? 'rowgroup' : 'row', rowSpan }, String(rows.getData(row, level)));
          })
      : [];
    const values = indexesOf(cells.getCount('column')).map((column) => {
      const value = cells.getData({ row, column });
      // An empty string from `showCell` is kept. Only null or undefined falls back to the value
      // itself.
      const shown = this.options.showCell?.(value, { row, column }) ?? String(value ?? '');
      return make('td', { className: classOf(value) }, shown);
    });
    return make('tr', {}, ...headers, ...values);
  }
}
