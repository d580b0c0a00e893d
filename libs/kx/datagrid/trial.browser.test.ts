/*
 * Runs 500 random steps on a grid and on a plain array of rows, and compares the two after each
 * step. Steps act on the grid like a user, change the rows and dispatch a provider event, or do
 * both. The grid gets its data through fetchByOffset, while the comparison goes the other way,
 * from the position of each visible cell back to a row and column of the model. Rows must change
 * before their event is dispatched, and the page must settle before cells are compared.
 */
import 'kxs/kxdatagrid';
import type { CellContext } from 'kxs/kxdatagrid';
import {
  type DataGridProvider,
  DataGridProviderAddEvent,
  DataGridProviderRefreshEvent,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
  type GridProviderEvents,
  type GridProviderRequest,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from 'kxs/kxeventtarget';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { randomFrom } from '../testing/random.testing.ts';
import { bodyOf, type Grid, reduceMotion, scroll, showGrid } from './datagrid.testing.ts';

const page = useTestPage();

const rowHeight = 30;
const columnCount = 40;

interface Row {
  readonly id: number;
  readonly editedTexts: Map<number, string>;
}

/** Simple model of the grid's content: rows that are inserted, removed, changed and sorted. */
class Model extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  rows: Row[] = [];
  nextId = 0;
  /**
   * Refers to the row object instead of an index, so the selection follows its row when others are
   * inserted or removed above it.
   */
  selected: { readonly row: Row; readonly column: number } | undefined;

  createRow(): Row {
    // Ids are never reused, so the default text of a cell tells which row and column it came from.
    return { id: this.nextId++, editedTexts: new Map() };
  }

  textAt(row: number, column: number): string {
    const rowData = this.rows[row];
    return rowData?.editedTexts.get(column) ?? `${rowData?.id}/${column}`;
  }

  async fetchByOffset({ rowOffset, columnOffset, rowCount, columnCount: requestedCount }: GridProviderRequest) {
    // A request may reach past the last row: with 100 rows, 20 rows from offset 90 give 10.
    const rows = Math.min(rowCount, this.rows.length - rowOffset);
    const columns = Math.min(requestedCount, columnCount - columnOffset);
    const databody = Array.from({ length: rows * columns }, (_each, index) => {
      // Cells are listed row by row. With 10 columns, index 23 is the third row and fourth column
      // of the block.
      const [rowIndex, columnIndex] = [rowOffset + Math.floor(index / columns), columnOffset + (index % columns)];
      return { rowIndex, columnIndex, data: this.textAt(rowIndex, columnIndex) };
    });
    const columnHeader = Array.from({ length: columns }, (_each, index) => ({
      index: columnOffset + index,
      data: `C${columnOffset + index}`,
    }));
    return {
      rowOffset,
      rowCount: rows,
      columnOffset,
      columnCount: columns,
      totalRowCount: this.rows.length,
      totalColumnCount: columnCount,
      results: { databody, columnHeader },
    };
  }
}

function renderer({ cell, mode, parentElement }: CellContext): void {
  const text = String(Reflect.get(Object(cell), 'data'));
  if (mode === 'edit') parentElement.append(Object.assign(document.createElement('input'), { value: text }));
  else parentElement.append(text);
}

interface VisibleCell {
  readonly element: HTMLElement;
  readonly row: number;
  readonly column: number;
}

/** Returns the visible cells, with the row and column that match their position on the page. */
function cellsIn(grid: Grid): readonly VisibleCell[] {
  const body = bodyOf(grid);
  const { top, left, width, height } = body.getBoundingClientRect();
  const headers = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-column-header-cell')];
  // Maps the left edge of each header to its column number, taken from a text such as C12. Edges
  // are rounded since layout can give fractions of a pixel.
  const columns = new Map(
    headers.map((header) => [
      Math.round(header.getBoundingClientRect().left),
      Number.parseInt(header.textContent.slice(1), 10),
    ]),
  );
  const firstRowTop = top + (headers[0]?.offsetHeight ?? 0);
  return [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-cell')].flatMap((element) => {
    const box = element.getBoundingClientRect();
    // Leaves out cells that are in the document but scrolled out of view or completely behind the
    // column headers.
    const isVisible = box.bottom > firstRowTop && box.top < top + height && box.right > left && box.left < left + width;
    // The row follows from the position alone, so a cell in the wrong place fails the comparison.
    // For example, 15 pixels below the headers with a scroll position of 45 is row 2. A cell that
    // isn't aligned with a header gets column -1, whose text matches no cell.
    const row = Math.round((box.top - firstRowTop + body.scrollTop) / rowHeight);
    return isVisible ? [{ element, row, column: columns.get(Math.round(box.left)) ?? -1 }] : [];
  });
}

it('shows the same cells as a simple model, whatever the user does and however the data changes', {
  timeout: 240_000,
}, async () => {
  // Animated rows would slow down each step.
  reduceMotion();
  const random = randomFrom(35);
  const model = new Model();
  model.rows = Array.from({ length: 100_000 }, () => model.createRow());
  const column = { sortable: 'enable', resizable: { width: 'enable' }, style: 'width: 100px; height: 40px' } as const;
  const options = {
    data: model,
    header: { row: { style: 'height: 30px' }, column },
    cell: { renderer },
    selectionMode: { cell: 'single' },
    editMode: 'cellNavigation',
  } as const;
  // The grid is small, since laying out and painting its cells takes most of the time.
  const grid = await showGrid(page, options, '340px');
  const pick = <Item>(items: readonly Item[]): Item => {
    const item = items[random(items.length)];
    if (item === undefined) throw new Error('The grid shows nothing');
    return item;
  };
  const getFullyVisibleCells = () => {
    const { left, right, top, bottom } = bodyOf(grid).getBoundingClientRect();
    return cellsIn(grid).filter(({ element }) => {
      const box = element.getBoundingClientRect();
      // The top 40 pixels are covered by the column headers. The margins keep clicks away from
      // cells that are cut off at an edge.
      return box.left >= left && box.right <= right - 20 && box.top >= top + 40 && box.bottom <= bottom - 20;
    });
  };
  grid.addEventListener('kxSortRequest', () => {
    const { selected } = model;
    // Must be read before the rows are reversed. With 5 rows and index 1 selected, the selection
    // passes to the row that was at index 3. Without a selection, the index -1 finds no row and
    // the selection stays undefined.
    const selectedIndex = selected ? model.rows.indexOf(selected.row) : -1;
    model.rows.reverse();
    // The grid keeps the selection at its position, since it can't know where the selected row is now.
    const row = model.rows[selectedIndex];
    model.selected = row && selected && { ...selected, row };
    model.dispatchEvent(new DataGridProviderRefreshEvent());
  });
  const select = ({ element, row, column: columnIndex }: VisibleCell) => {
    element.click();
    const clickedRow = model.rows[row];
    if (clickedRow) model.selected = { row: clickedRow, column: columnIndex };
  };
  const steps: Readonly<Record<string, () => unknown>> = {
    'scroll a little': () =>
      scroll(grid, {
        top: bodyOf(grid).scrollTop + random(450) - 200,
        left: bodyOf(grid).scrollLeft + random(300) - 140,
      }),
    'scroll far': () => scroll(grid, { top: random(model.rows.length * rowHeight), left: random(columnCount * 100) }),
    select: () => select(pick(getFullyVisibleCells())),
    sort: () => pick([...grid.querySelectorAll<HTMLElement>('.kx-datagrid-sort-icon')]).click(),
    edit: async () => {
      const cell = pick(getFullyVisibleCells());
      select(cell);
      cell.element.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, cancelable: true }));
      await expect.poll(() => grid.querySelector('input'), { interval: 2 }).not.toBeNull();
      const text = `new ${random(1000)}`;
      model.rows[cell.row]?.editedTexts.set(cell.column, text);
      const range = { rowOffset: cell.row, columnOffset: cell.column, rowCount: 1, columnCount: 1 };
      model.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [range] }));
      // The text of an input isn't part of textContent, so a cell that stayed in edit mode would
      // fail the comparison.
      grid.querySelector('input')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', bubbles: true }));
    },
    resize: () => {
      const { element } = pick(getFullyVisibleCells());
      const { left } = element.getBoundingClientRect();
      const headers = [...grid.querySelectorAll<HTMLElement>('.kx-datagrid-column-header-cell')];
      // Cells and headers have no common id here, so the header is found by its left edge.
      const header = headers.find((each) => Math.round(each.getBoundingClientRect().left) === Math.round(left));
      const box = header?.getBoundingClientRect();
      if (!header || !box) return;
      // Between -25 and 34 pixels, so columns get narrower as well as wider.
      const widthChange = random(60) - 25;
      const send = (type: string, target: EventTarget, x: number) => {
        const init = { clientX: x, clientY: box.top + 10, pointerId: 5, button: 0, buttons: 1 };
        target.dispatchEvent(new PointerEvent(type, { ...init, bubbles: true, cancelable: true }));
      };
      // Starts 2 pixels inside the right edge of the header, where its width can be dragged.
      send('pointerdown', header, box.right - 2);
      send('pointermove', header, box.right - 2 + widthChange);
      send('pointerup', header, box.right - 2 + widthChange);
    },
    'insert rows': () => {
      // Chooses between a row anywhere and a visible one. Among 100,000 rows, a random index alone
      // would hardly ever change what is on the screen.
      const index = pick([random(model.rows.length), pick(cellsIn(grid)).row]);
      const count = 1 + random(4);
      model.rows.splice(index, 0, ...Array.from({ length: count }, () => model.createRow()));
      model.dispatchEvent(new DataGridProviderAddEvent({ axis: 'row', ranges: [{ offset: index, count }] }));
    },
    'remove rows': () => {
      const count = 1 + random(4);
      // Moves the range up if it would pass the end, so that exactly as many rows are removed as
      // the event reports. With 100 rows, 4 rows at index 98 become those from 96.
      const index = Math.min(pick([random(model.rows.length), pick(cellsIn(grid)).row]), model.rows.length - count);
      const removed = model.rows.splice(index, count);
      if (model.selected && removed.includes(model.selected.row)) model.selected = undefined;
      model.dispatchEvent(new DataGridProviderRemoveEvent({ axis: 'row', ranges: [{ offset: index, count }] }));
    },
  };
  const doneSteps: string[] = [];
  for (let step = 0; step < 500; step++) {
    const [name, run] = pick(Object.entries(steps));
    doneSteps.push(name);
    await run();
    // The grid may fetch and render after the step has returned, so comparing earlier could see
    // old cells.
    await page.settle();
    const cells = cellsIn(grid);
    const getShownText = ({ element }: VisibleCell) =>
      `${element.textContent}${element.classList.contains('kx-selected') ? '*' : ''}`;
    const { selected } = model;
    // The star stands for the selection, so a wrong or missing selection fails like a wrong text.
    const getExpectedText = ({ row, column: columnIndex }: VisibleCell) =>
      `${model.textAt(row, columnIndex)}${selected?.column === columnIndex && selected.row === model.rows[row] ? '*' : ''}`;
    expect(cells.map(getShownText), `after ${step} ${doneSteps.slice(-4)}`).toEqual(cells.map(getExpectedText));
    const [rows, columns] = [new Set(cells.map(({ row }) => row)), new Set(cells.map((cell) => cell.column))];
    // The visible cells must form a full rectangle: 10 rows and 4 columns need 40 cells. The
    // comparison of texts can't notice a missing cell, since it covers just the cells that were
    // found.
    expect(cells.length, `without gaps after ${step} ${doneSteps.slice(-4)}`).toBe(rows.size * columns.size);
    // An empty grid would pass the checks above, as it has no texts to compare and 0 equals 0
    // times 0.
    expect(rows.size).toBeGreaterThanOrEqual(9);
  }
});
