/*
 * Shows two grids that can be edited: a sheet of cells and a list of stops whose rows can be
 * reordered. The sheet keeps its values in memory and serves them to the grid in blocks. Edits,
 * pastes and fills arrive as events of the grid, are written into those values, and are followed
 * by an update event from the provider. Writing a cell sends no event by itself, so callers report
 * the change once they are done.
 */
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import type { CellContext, GridSelectionRange } from 'kxs/kxdatagrid';
import 'kxs/kxdatagrid';
import {
  type DataGridProvider,
  DataGridProviderUpdateEvent,
  type GridProviderEvents,
  type GridProviderRequest,
  type GridProviderResult,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from 'kxs/kxeventtarget';
import 'kxs/kxinputtext';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './grids.css';

/**
 * Shared by the provider and boundsOf, which must agree on where the sheet ends.
 */
const size = { rows: 60, columns: 12 };
const enable = 'enable';

/** Provides cells that the user can edit, paste into and fill. */
class Sheet extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  /**
   * Fills the first eight rows of the first three columns and leaves the rest blank. Row 1, column
   * 2 holds (1 + 1) * 10 ** 2 = 200. Values are strings, as the text field returns them.
   */
  readonly #values = Array.from({ length: size.rows }, (_row, row) =>
    Array.from({ length: size.columns }, (_column, column) =>
      column < 3 && row < 8 ? String((row + 1) * 10 ** column) : '',
    ),
  );

  async fetchByOffset(request: GridProviderRequest): Promise<GridProviderResult> {
    const { rowOffset, columnOffset } = request;
    // Cut at the edge of the sheet: 25 rows from offset 50 become 10. The headers use the same
    // counts as the cells and so stay in step with them.
    const rowCount = Math.min(request.rowCount, size.rows - rowOffset);
    const columnCount = Math.min(request.columnCount, size.columns - columnOffset);
    const databody = this.#values.slice(rowOffset, rowOffset + rowCount).flatMap((values, row) =>
      values.slice(columnOffset, columnOffset + columnCount).map((data, column) => ({
        rowIndex: rowOffset + row,
        columnIndex: columnOffset + column,
        data,
      })),
    );
    const makeHeaders = (offset: number, count: number, write: (index: number) => string) =>
      Array.from({ length: count }, (_each, at) => ({ index: offset + at, data: write(offset + at) }));
    return {
      ...{ rowOffset, rowCount, columnOffset, columnCount, totalRowCount: size.rows, totalColumnCount: size.columns },
      results: {
        databody,
        rowHeader: makeHeaders(rowOffset, rowCount, (index) => String(index + 1)),
        columnHeader: makeHeaders(columnOffset, columnCount, (index) => String.fromCodePoint(65 + index)),
      },
    };
  }

  /**
   * Ignores cells below or to the right of the sheet, so a block pasted near the edge is cut off
   * there and the sheet keeps its size.
   */
  write(row: number, column: number, value: string): void {
    const values = this.#values[row];
    if (values && column < size.columns) values[column] = value;
  }

  /** Repeats the source until it fills the target. */
  copy(source: GridSelectionRange, target: GridSelectionRange): void {
    // Both bounds are inclusive, hence the + 1 in the height and width.
    const [from, to] = [boundsOf(source), boundsOf(target)];
    const [height, width] = [from.bottom - from.top + 1, from.right - from.left + 1];
    // Reads come from a snapshot, because source and target may overlap and a cell could otherwise
    // be overwritten before it is copied.
    const oldValues = this.#values.map((values) => [...values]);
    // The larger of the two sizes counts. A block of 3 by 2 pasted on a single cell is written in
    // full, while a larger target is filled by repetition.
    for (let row = to.top; row <= Math.max(to.bottom, to.top + height - 1); row++) {
      for (let column = to.left; column <= Math.max(to.right, to.left + width - 1); column++) {
        // The remainder wraps around the source: with source rows 0 and 1 and a target from row 4,
        // row 7 takes (7 - 4) % 2 = 1, the second source row.
        const values = oldValues[from.top + ((row - to.top) % height)];
        this.write(row, column, values?.[from.left + ((column - to.left) % width)] ?? '');
      }
    }
    this.notifyGrid();
  }

  clear(range: GridSelectionRange): void {
    const { top, bottom, left, right } = boundsOf(range);
    for (let row = top; row <= bottom; row++)
      for (let column = left; column <= right; column++) this.write(row, column, '');
  }

  /**
   * Reports the whole sheet as one range, so callers need not track which cells they changed.
   */
  notifyGrid(): void {
    const all = { rowOffset: 0, columnOffset: 0, rowCount: -1, columnCount: -1 };
    this.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [all] }));
  }
}

/**
 * Turns a selection into inclusive edges within the sheet. An end index of -1 stands for the last
 * row or column, so row -1 becomes 59 and column -1 becomes 11. A missing index counts as 0.
 */
function boundsOf({ startIndex, endIndex }: GridSelectionRange) {
  const last = (index: number | null | undefined, count: number) => (index === -1 ? count - 1 : (index ?? 0));
  return {
    top: startIndex?.row ?? 0,
    left: startIndex?.column ?? 0,
    bottom: last(endIndex?.row, size.rows),
    right: last(endIndex?.column, size.columns),
  };
}

/**
 * Fills the cell element itself and returns nothing. Object() turns null or undefined into an
 * empty object, so the lookup can't throw and such a cell shows no text.
 */
function fieldOrText({ mode, data, parentElement }: CellContext): void {
  const value = String(Reflect.get(Object(data), 'data') ?? '');
  parentElement.append(
    mode === 'edit' ? make('kx-input-text', { value, labelHint: 'Value', labelEdge: 'none' }) : value,
  );
}

function makeSheet(): HTMLElement {
  const sheet = new Sheet();
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data: sheet,
    scrollPolicy: 'scroll',
    selectionMode: { cell: 'multiple' },
    editMode: 'cellNavigation',
    dataTransferOptions: { cut: enable, copy: enable, paste: enable, fill: enable },
    cell: { renderer: fieldOrText },
  });
  grid.setAttribute('aria-label', 'A sheet of numbers');
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    // A cancelled edit leaves the stored value as it was.
    if (!(event instanceof CustomEvent) || event.detail.cancelEdit) return;
    const { indexes, parentElement } = event.detail.cellContext;
    // The value is read from the input inside the cell, which fieldOrText put there for edit mode.
    // Indexes of the cell match those of the sheet.
    sheet.write(indexes.row, indexes.column, parentElement.querySelector('input')?.value ?? '');
    sheet.notifyGrid();
  });
  // Handles pastes and fills alike, since both name a source and a target range.
  const copy = (event: Event) => {
    if (!(event instanceof CustomEvent)) return;
    const { action, sourceRange, targetRange } = event.detail;
    if (action === 'unknown') return;
    sheet.copy(sourceRange, targetRange);
    if (action === 'cut') sheet.clear(sourceRange);
  };
  grid.addEventListener('kxPasteRequest', copy);
  grid.addEventListener('kxFillRequest', copy);
  return grid;
}

function makeStops(): HTMLElement {
  const towns = ['Cork', 'Galway', 'Mallow', 'Kerry', 'Dingle', 'Ennis', 'Sligo', 'Tralee', 'Athlone', 'Naas'];
  // The id is the position in the initial list and serves as row header. Visits lie between 1 and
  // 5: id 3, Kerry, has 1 + (21 % 5) = 2.
  const rows = towns.map((town, id) => ({ id, town, visits: 1 + ((id * 7) % 5) }));
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data: new ArrayDataGridDataSource(rows, { columns: ['town', 'visits'], rowHeader: 'id' }),
    selectionMode: { row: 'single' },
    dnd: { reorder: { row: enable } },
  });
  grid.setAttribute('aria-label', 'Stops of a tour');
  return grid;
}

export const piece: Piece = {
  title: 'Editable grids',
  render(host) {
    const show = (grid: HTMLElement) => make('div', { className: 'workbench-tile dev-grids' }, grid);
    host.append(show(makeSheet()), show(makeStops()));
  },
};
