/*
 * Checks how a data grid transfers cells and rows: copy, cut, paste and fill of ranges, and moving
 * rows by keys, menu or pointer. For ranges, the grid only sends request events, which the tests
 * record in a short form and compare as one list. For rows, it changes the order in an array
 * source, so the tests read the ids back from there. Both kinds of grid get the focus before a
 * test begins, since the keys act on the active cell.
 */
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import type { GridSelectionRange } from 'kxs/kxdatagrid';
import 'kxs/kxdatagrid';
import { DataGridProviderRefreshEvent } from 'kxs/kxdatagridprovider';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ProviderEventTarget } from '../providers/eventTarget.ts';
import type { DataGridProvider, GridProviderEvents, GridProviderRequest } from './sources/gridProvider.ts';

type Grid = HTMLElementTagNameMap['kx-data-grid'];

const page = useTestPage();

/** 20 rows and columns of cells, which are fetched by their position. */
class Cells extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  async fetchByOffset({ rowOffset, columnOffset, rowCount, columnCount }: GridProviderRequest) {
    // Limits the answer to the cells that exist: 10 rows from offset 15 give only 5. The counts in
    // the result are these limited ones.
    const [rows, columns] = [Math.min(rowCount, 20 - rowOffset), Math.min(columnCount, 20 - columnOffset)];
    const databody = Array.from({ length: rows * columns }, (_each, at) => {
      // Turns a position in the flat list into a row and a column. With 5 columns and no offsets,
      // position 7 is row 1 and column 2.
      const [rowIndex, columnIndex] = [rowOffset + Math.floor(at / columns), columnOffset + (at % columns)];
      return { rowIndex, columnIndex, data: { data: `${rowIndex}/${columnIndex}` } };
    });
    return {
      ...{ rowOffset, columnOffset, rowCount: rows, columnCount: columns },
      ...{ totalRowCount: 20, totalColumnCount: 20, results: { databody } },
    };
  }
}

const enable = 'enable';

async function showCells(): Promise<{ readonly grid: Grid; readonly requests: readonly unknown[] }> {
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data: new Cells(),
    selectionMode: { cell: 'multiple' },
    dataTransferOptions: { cut: enable, copy: enable, paste: enable, fill: enable },
  });
  const requests: unknown[] = [];
  for (const type of ['kxCutRequest', 'kxCopyRequest', 'kxPasteRequest', 'kxFillRequest']) {
    grid.addEventListener(type, (event) => {
      if (!(event instanceof CustomEvent)) return;
      const { action, sourceRange, targetRange } = event.detail;
      // Cuts the kx prefix and the Request suffix from the type, so kxCutRequest is recorded as
      // Cut.
      requests.push([type.slice(2, -7), action, cornersOf(sourceRange), cornersOf(targetRange)]);
    });
  }
  page.host.append(grid);
  await page.settle();
  // The focus makes the first cell active. This is why a paste without any earlier key has 0,0,0,0
  // as its target.
  grid.focus();
  await page.settle();
  return { grid, requests };
}

/**
 * Gives the start row, start column, end row and end column as one text. A range that is missing
 * from an event stays undefined.
 */
const cornersOf = (range?: GridSelectionRange) =>
  range?.startIndex &&
  [range.startIndex.row, range.startIndex.column, range.endIndex?.row, range.endIndex?.column].join();

async function press(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await page.settle();
}

function cellAt(grid: Grid, rowIndex: number, columnIndex: number): HTMLElement {
  const cell = grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex, columnIndex });
  if (!(cell instanceof HTMLElement)) throw new Error(`There is no cell ${rowIndex}, ${columnIndex}`);
  return cell;
}

/**
 * The height is a fraction of the element: 0.5 is its middle and 0.8 its lower part, which matters
 * for dropping before or after a row.
 */
const send = (type: string, element: Element, y = 0.5) => {
  const { left, top, width, height } = element.getBoundingClientRect();
  const place = { clientX: left + width / 2, clientY: top + height * y };
  element.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 3, button: 0, buttons: 1, bubbles: true }));
};

/** Drags the pointer from one element over others, and releases it over the last one. */
function drag(from: Element, ...targets: readonly (readonly [element: Element, y?: number])[]): void {
  send('pointerdown', from);
  for (const [element, y] of targets) send('pointermove', element, y);
  // Without targets, the pointer is released where it was pressed. The release is always sent to
  // the middle of the element, whatever height the last move had.
  const [last = from] = targets.at(-1) ?? [];
  send('pointerup', last);
}

const countOutlines = (grid: Grid) => grid.querySelectorAll('[data-range="taken"]').length;

it('asks the application to copy, cut, paste and fill ranges', async () => {
  const { grid, requests } = await showCells();
  // Nothing has been copied yet, but the application is still asked, with an unknown action and no
  // source.
  await press('{Control>}v{/Control}');
  await press('{Shift>}{ArrowDown}{ArrowRight}{/Shift}{Control>}c{/Control}');
  expect(countOutlines(grid)).toBe(1);
  // Moving on reduces the selection to one cell, so the target is 1,0,1,0 although four cells were
  // copied. The paste also removes the outline.
  await press('{ArrowDown}{Control>}v{/Control}');
  expect(countOutlines(grid)).toBe(0);
  // A cut that the application prevents gets no outline. The paste after it still names the cut
  // and its source range.
  grid.addEventListener('kxCutRequest', (event) => event.preventDefault(), { once: true });
  await press('{Control>}x{/Control}');
  expect(countOutlines(grid)).toBe(0);
  await press('{ArrowDown}{Control>}v{/Control}');
  // The first Control+D has only one selected cell and so nothing to fill, which is why the list
  // has no request for it. With the rows 2 to 4 selected, the first row is the source for filling
  // down, and the first column for filling towards the end.
  await press('{Control>}d{/Control}{Shift>}{ArrowDown}{ArrowDown}{ArrowRight}{/Shift}{Control>}dr{/Control}');
  expect(requests).toEqual([
    ['Paste', 'unknown', undefined, '0,0,0,0'],
    ['Copy', 'copy', '0,0,1,1', undefined],
    ['Paste', 'copy', '0,0,1,1', '1,0,1,0'],
    ['Cut', 'cut', '1,0,1,0', undefined],
    ['Paste', 'cut', '1,0,1,0', '2,0,2,0'],
    ['Fill', 'down', '2,0,2,1', '3,0,4,1'],
    ['Fill', 'end', '2,0,4,0', '2,1,4,1'],
  ]);
});

it("reports the keys of a range's corners, and forgets copied cells when the data is reloaded", async () => {
  const { grid, requests } = await showCells();
  const ranges: unknown[] = [];
  grid.addEventListener(
    'kxCopyRequest',
    (event) => event instanceof CustomEvent && ranges.push(event.detail.sourceRange),
  );
  await press('{ArrowDown}{Shift>}{ArrowRight}{/Shift}{Control>}c{/Control}');
  // These cells come without keys of their own, so the keys are their positions as text.
  expect(ranges).toEqual([
    expect.objectContaining({ startKey: { row: '1', column: '0' }, endKey: { row: '1', column: '1' } }),
  ]);
  // After a refresh, the copied positions may hold other data. The outline goes away and the next
  // paste has no source, but the selection stays.
  if (grid.data instanceof Cells) grid.data.dispatchEvent(new DataGridProviderRefreshEvent());
  await page.settle();
  await press('{Control>}v{/Control}');
  expect([countOutlines(grid), requests.at(-1)]).toEqual([0, ['Paste', 'unknown', undefined, '1,0,1,1']]);
});

it('fills the cells to which the corner of the selection is dragged', async () => {
  const { grid, requests } = await showCells();
  // Looks up the handle again for each drag, so that no test step uses an element from before the
  // last change.
  const handle = () => page.find('.kx-datagrid-fill-handle');
  await press('{Shift>}{ArrowDown}{/Shift}');
  // The pointer ends inside the selection again, so this drag must not send a request.
  drag(handle(), [cellAt(grid, 4, 2)], [cellAt(grid, 1, 0)]);
  // The pointer goes three rows down and two columns to the side, but a fill extends the selection
  // in one direction only. The target is rows 2 to 4 of column 0.
  drag(handle(), [cellAt(grid, 4, 2)]);
  await press('{Control>}a{/Control}');
  expect([requests, grid.querySelector('.kx-datagrid-fill-handle')]).toEqual([
    [['Fill', 'flood', '0,0,1,0', '2,0,4,0']],
    null,
  ]);
});

async function showRows(count: number, columns = ['name']) {
  const rows = observableArray(Array.from({ length: count }, (_each, id) => ({ id, name: `row ${id}` })));
  const data = new ArrayDataGridDataSource(rows, { columns, rowHeader: 'id' });
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data,
    scrollPolicy: 'scroll',
    dnd: { reorder: { row: enable } },
  });
  page.host.append(grid);
  await page.settle();
  grid.focus();
  await page.settle();
  // Reads the ids from the source and not from the screen, so it shows whether the data itself has
  // a new order. Six rows are enough for each test that compares them.
  const order = () => data.rows.slice(0, 6).map((row) => Reflect.get(row, 'id'));
  return { grid, data, order, rows };
}

const getCutTexts = (grid: Grid) => [...grid.querySelectorAll('.kx-datagrid-cut')].map((cell) => cell.textContent);

it('moves a row by keys, together with the active cell', async () => {
  const { grid, order } = await showRows(6);
  await press('{ArrowDown}{Control>}x{/Control}');
  expect(getCutTexts(grid)).toEqual(['1', 'row 1']);
  // Escape gives up the first cut. Row 2 is then cut and pasted at row 4, which puts it before
  // that row: without it the rows are 0, 1, 3, 4, 5, and it goes to index 3, followed by the
  // active cell.
  await press('{Escape}{ArrowDown}{Control>}x{/Control}{ArrowDown}{ArrowDown}{Control>}v{/Control}');
  expect([order(), getCutTexts(grid), grid.currentCell]).toEqual([
    [0, 1, 3, 2, 4, 5],
    [],
    expect.objectContaining({ indexes: { row: 3, column: 0 } }),
  ]);
});

interface Row {
  readonly id: number;
  readonly name: string;
}

// In the first case the row with id 3 moves to index 4 and must still be the one that is cut. In
// the second it is gone, and nothing may be cut, not even the row that has taken its index.
it.each([
  ['rows are added above', (rows: readonly Row[]) => [{ id: 7, name: 'row 7' }, ...rows], ['3', 'row 3']],
  ['the row is removed', (rows: readonly Row[]) => rows.toSpliced(3, 1), []],
])(
  'cuts the row for which the user has opened the menu, even if %s in the meantime',
  async (_name, change, expected) => {
    const { grid, rows } = await showRows(6);
    grid.selectionMode = { cell: 'multiple' };
    await page.settle();
    // Another selected cell is active.
    await press('{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
    cellAt(grid, 3, 0).dispatchEvent(
      new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' }),
    );
    await page.settle();
    // The rows change while the menu is open, between the choice of the row and the choice of the
    // command.
    rows.value = change([...rows.value]);
    await page.settle();
    document.querySelector<HTMLElement>('[data-kx-command$="-cut"]')?.click();
    await page.settle();
    expect(getCutTexts(grid)).toEqual(expected);
  },
);

it('keeps a column header active when the user moves a row with the menu', async () => {
  const { grid, order } = await showRows(6, ['name', 'id']);
  grid.selectionMode = { cell: 'multiple' };
  await page.settle();
  page.find('.kx-datagrid-column-header-cell').click();
  await page.settle();
  const before = grid.currentCell;
  for (const [row, command] of [
    [2, 'cut'],
    [1, 'paste'],
  ] as const) {
    cellAt(grid, row, 0).dispatchEvent(
      new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' }),
    );
    await page.settle();
    document.querySelector<HTMLElement>(`[data-kx-command$="-${command}"]`)?.click();
    await page.settle();
  }
  expect(before).toMatchObject({ type: 'header', axis: 'column' });
  // Row 2 was pasted at row 1 and so comes before it. The active header is the same as before the
  // two commands, although both were given on cells.
  expect([order().slice(0, 4), grid.currentCell]).toEqual([[0, 2, 1, 3], before]);
});

it("drops a dragged row before the next row, even if that row isn't loaded yet", async () => {
  const { grid, data, order } = await showRows(1000);
  const header = (index: number) => {
    const found = grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis: 'row', index });
    if (!(found instanceof HTMLElement)) throw new Error(`There is no header ${index}`);
    return found;
  };
  // The active cell is in row 0, and dragging the header of another row moves nothing. The drags
  // below begin at the active row.
  drag(header(1), [header(3)]);
  await page.settle();
  expect(order().slice(0, 3)).toEqual([0, 1, 2]);
  const moved = vi.spyOn(Element.prototype, 'animate');
  // The pointer is in the lower part of row 2, so row 0 goes behind it.
  drag(header(0), [header(2), 0.8]);
  await page.settle();
  expect(order().slice(0, 4)).toEqual([1, 2, 0, 3]);
  // The other rows have already made room for it.
  expect(moved).not.toHaveBeenCalled();
  const drawn = [...grid.querySelectorAll('.kx-datagrid-row-header .kx-datagrid-header-cell')].length;
  // The active cell has moved to index 2 together with its row. Two steps up make the first row
  // active, which now has the id 1 and can be dragged next.
  await press('{ArrowUp}{ArrowUp}');
  // The target is the last header that is drawn, so the row that will follow the dropped one has
  // no header yet.
  drag(header(0), [header(drawn - 1)]);
  await page.settle();
  expect(data.rows.findIndex((row) => Reflect.get(row, 'id') === 1)).toBe(drawn - 1);
});

it('moves the dragged row to the pointer, even if rows are added above during the drag', async () => {
  const { grid, order, rows } = await showRows(6);
  // Finds a row header by its id, because the indexes change as soon as a row is added above.
  const cellOf = (id: number) => {
    const found = [...grid.querySelectorAll('.kx-datagrid-header-cell')].find(
      ({ textContent }) => textContent === `${id}`,
    );
    if (!found) throw new Error(`There is no row ${id}`);
    return found;
  };
  await press('{ArrowDown}');
  send('pointerdown', cellOf(1));
  send('pointermove', cellOf(3), 0.8);
  // Every row moves down by one while the pointer stays in place. It was over row 3, and now row 2
  // is there, so the dragged row 1 has to end up behind row 2.
  rows.value = [{ id: 7, name: 'row 7' }, ...rows.value];
  await page.settle();
  send('pointerup', grid);
  await page.settle();
  expect(order()).toEqual([7, 0, 2, 1, 3, 4]);
});
