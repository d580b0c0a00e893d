/*
 * Checks in a browser how the columns, rows and header levels of a data grid get their sizes: by
 * dragging a header's edge, by a double click on it, and by the width and height commands of the
 * context menu. The grids start with fixed header sizes, so that the expected pixels are simple
 * sums. Simulated pointer events go to a header element that is looked up by axis, index and
 * level, and the outcome is read from the layout or from recorded kxResize events. All tests share
 * one page, which is emptied after each of them.
 */
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { CellContext } from 'kxs/kxdatagrid';
import type { GridProviderRequest, GridProviderResult } from 'kxs/kxdatagridprovider';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Grid, NumberSource, showGrid } from './datagrid.testing.ts';
import { CellProvider } from './sources/cellProvider.testing.ts';

const page = useTestPage();

afterEach(async () => {
  document.documentElement.removeAttribute('dir');
  page.host.replaceChildren();
  await page.settle();
  // Menus and dialogs are looked up in the whole document and not just in the host, so whatever a
  // test leaves behind there could be found by the next one.
  document.getElementById('__kx_messaging_popup_pool')?.remove();
});

const resizable = { width: 'enable', height: 'enable' } as const;
/**
 * The expected numbers in the tests start from these sizes. For example, a column that is dragged
 * 30 px wider must measure 100 + 30 = 130.
 */
const header = {
  column: { resizable, style: 'width: 100px; height: 40px' },
  row: { resizable, style: 'width: 60px; height: 30px' },
};

/**
 * The given options come last and replace a default as a whole, so a test that passes its own
 * header has to spread the shared one to keep these sizes.
 */
const show = (options: Partial<Grid> = {}) => showGrid(page, { data: new NumberSource(8, 6), header, ...options });

/** Has columns for months in quarters, and end headers of rows with two levels. */
class Quarters extends CellProvider {
  override async fetchByOffset(request: GridProviderRequest): Promise<GridProviderResult> {
    const result = await super.fetchByOffset(request);
    // Names only the fetched part, with absolute indexes: an offset of 4 and a count of 2 give the
    // headers 4 and 5. They are at level 1, below the groups at level 0.
    const name = (offset: number, count: number) =>
      Array.from({ length: count }, (_each, at) => ({ index: offset + at, level: 1, data: offset + at }));
    // The groups are part of each result, whatever range was requested. Q1 spans the columns 0 to
    // 2 and Later the columns 3 to 29.
    const columnHeader = [
      { index: 0, extent: 3, level: 0, data: 'Q1' },
      { index: 3, extent: 27, level: 0, data: 'Later' },
      ...name(result.columnOffset, result.columnCount),
    ];
    const rowEndHeader = [{ index: 0, extent: 4, level: 0, data: 'All' }, ...name(result.rowOffset, result.rowCount)];
    return { ...result, results: { ...result.results, columnHeader, rowEndHeader } };
  }
}

/**
 * Level 0 is the outermost level, so for a column with a group it returns the group's header. It
 * throws if the header isn't drawn, so that a test fails here and not later with a misleading
 * size.
 */
function headerAt(grid: Grid, axis: 'row' | 'column' | 'rowEnd', index: number, level = 0): HTMLElement {
  const found = grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis, index, level });
  if (!(found instanceof HTMLElement)) throw new Error(`There is no ${axis} header ${index}`);
  return found;
}

/** Records the size changes that are reported to the application. */
function recordSizes(grid: Grid): readonly unknown[] {
  // The caller gets this same array, which keeps growing with later events. What happened before
  // the call isn't in it.
  const events: unknown[] = [];
  grid.addEventListener('kxResize', (event) => {
    if (event instanceof CustomEvent) events.push([event.detail.header, event.detail.size]);
  });
  return events;
}

const widthsIn = (grid: Grid) => [0, 1, 2, 3, 4, 5].map((index) => headerAt(grid, 'column', index).offsetWidth);

/** Presses an edge of a header and moves the pointer step by step. */
function drag(element: HTMLElement, side: 'right' | 'left' | 'bottom', steps: readonly number[], last = 'pointerup') {
  // The edge is measured once, before the header changes its size. Each step is therefore a
  // distance from the place of the press and not from the previous step: -60 and then 7 ends 7 px
  // beyond the start.
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const isDown = side === 'bottom';
  const [x, y] = isDown
    ? [(left + right) / 2, bottom - 2]
    : [side === 'right' ? right - 2 : left + 2, (top + bottom) / 2];
  const send = (type: string, by: number) => {
    const place = { clientX: isDown ? x : x + by, clientY: isDown ? y + by : y };
    element.dispatchEvent(
      new PointerEvent(type, { ...place, pointerId: 7, button: 0, bubbles: true, cancelable: true }),
    );
  };
  send('pointerdown', 0);
  for (const step of steps) send('pointermove', step);
  send(last, steps.at(-1) ?? 0);
  // Browsers follow a press and release with a click, but dispatched events don't cause one. It is
  // sent here so that a test can notice if the grid takes a drag for a click on the header.
  send('click', steps.at(-1) ?? 0);
}

it("clips text only if there isn't enough space", async () => {
  const rows = [{ short: '7', long: 'Refrigeration plants for creameries' }];
  const grid = await show({ data: new ArrayDataGridDataSource(rows, { columns: ['short', 'long'] }) });
  const areClipped = () =>
    [...grid.querySelectorAll('.kx-datagrid-cell')].map((cell) => getComputedStyle(cell).overflowX === 'clip');
  expect(areClipped()).toEqual([false, true]);
  drag(headerAt(grid, 'column', 1), 'right', [400]);
  expect(areClipped()).toEqual([false, false]);
  drag(headerAt(grid, 'column', 1), 'right', [-400]);
  expect(areClipped()).toEqual([false, true]);
});

it('gives all selected columns the width of the one that is dragged', async () => {
  const grid = await show({ selectionMode: { cell: 'multiple' } });
  const events = recordSizes(grid);
  // An end row of -1 stands for an open end, so the range covers the columns 1 to 4 completely.
  const range = { startIndex: { row: 0, column: 1 }, endIndex: { row: -1, column: 4 } };
  grid.selection = [range];
  drag(headerAt(grid, 'column', 2), 'right', [30]);
  expect(widthsIn(grid)).toEqual([100, 130, 130, 130, 130, 100]);
  expect(events).toEqual(['C1', 'C2', 'C3', 'C4'].map((name) => [name, '130px']));
  // With a second range in the selection, only the dragged column changes: 130 - 10 = 120, while
  // the other selected columns stay at 130.
  grid.selection = [range, { startIndex: { row: 0, column: 5 }, endIndex: { row: -1, column: 5 } }];
  drag(headerAt(grid, 'column', 2), 'right', [-10]);
  expect(widthsIn(grid)).toEqual([100, 130, 120, 130, 130, 100]);
});

it("resizes selected columns that aren't drawn when they come into view", async () => {
  const selection = [{ startIndex: { row: 0, column: 1 }, endIndex: { row: -1, column: 30 } }];
  const grid = await show({ data: new NumberSource(8, 40), selectionMode: { cell: 'multiple' }, selection });
  drag(headerAt(grid, 'column', 2), 'right', [30]);
  // Recording starts after the drag, so that the list only has the columns which get their new
  // width later, on being scrolled into view.
  const events = recordSizes(grid);
  // Column 30 comes into view twice, but its new size may be reported only once. Column 31 is just
  // outside the selection and keeps its 100 px.
  for (const columnIndex of [28, 0, 28]) {
    grid.scrollPosition = { columnIndex };
    await page.settle();
  }
  expect([30, 31].map((index) => headerAt(grid, 'column', index).offsetWidth)).toEqual([130, 100]);
  expect(events.filter((each) => String(each) === 'C30,130px')).toHaveLength(1);
});

it.each(['ltr', 'rtl'])(
  'a column at its minimum width grows only when the pointer is back at its edge (%s)',
  async (direction) => {
    document.documentElement.dir = direction;
    const grid = await show({ selectionMode: { cell: 'multiple' } });
    // From right to left, a column's far edge is the left one, and moving the pointer to the left
    // makes the column wider. The sign lets both directions share the same distances, where
    // positive means wider.
    const [side, sign] = direction === 'ltr' ? (['right', 1] as const) : (['left', -1] as const);
    const dragSecond = (steps: readonly number[], last?: string) => {
      const distances = steps.map((step) => step * sign);
      drag(headerAt(grid, 'column', 1), side, distances, last);
      return widthsIn(grid)[1];
    };
    // 200 px is more than the whole width of 100 px, so this drag ends at the minimum, whatever
    // its value is.
    const minimum = dragSecond([-200]) ?? 0;
    expect(minimum).toBeGreaterThan(9);
    expect(dragSecond([-60, -10])).toBe(minimum);
    // Only the pointer's final distance from the start counts. If the grid added up the moves from
    // the clamped width instead, going from -60 to 7 would make the column 67 px wider and not 7.
    expect(dragSecond([-60, 7])).toBe(minimum + 7);
    // A cancelled drag has to restore the width from before it, so the 50 px are gone again.
    expect(dragSecond([50], 'pointercancel')).toBe(minimum + 7);
    // None of the drags may count as a click on the header.
    expect(grid.selection).toEqual([]);
  },
);

it('resizes rows, and header levels only as far as their edge stays visible', async () => {
  const grid = await show();
  drag(headerAt(grid, 'row', 1), 'bottom', [20]);
  drag(headerAt(grid, 'column', 0), 'bottom', [10]);
  drag(headerAt(grid, 'row', 0), 'right', [5000]);
  const { offsetHeight, offsetWidth } = headerAt(grid, 'row', 1);
  // Row 1 is now 30 + 20 = 50 px high. The width was dragged at the header of row 0 but is read at
  // row 1, because a header level has one width for all its rows. It stops at 459 instead of
  // reaching 60 + 5000.
  expect([offsetHeight, offsetWidth]).toEqual([50, 459]);
  expect(headerAt(grid, 'column', 0).offsetHeight).toBe(50);
});

it("resizes the last column of a group by the group's header, and end headers towards the cells", async () => {
  const grid = await show({
    data: new Quarters(['a', 'b', 'c', 'd']),
    header: { ...header, rowEnd: header.row },
    selectionMode: { cell: 'multiple' },
    selection: [{ startIndex: { row: 0, column: 0 }, endIndex: { row: -1, column: 2 } }],
  });
  const widths = () => [0, 1, 2, 3].map((index) => headerAt(grid, 'column', index, 1).offsetWidth);
  const endHeaderWidths = () => [0, 1].map((level) => headerAt(grid, 'rowEnd', 0, level).offsetWidth);
  // Without a level this is the header of Q1, whose edge is also the edge of column 2. Only that
  // column shrinks to 60, although the columns 0 to 2 are all selected.
  drag(headerAt(grid, 'column', 0), 'right', [-40]);
  expect(widths()).toEqual([100, 100, 60, 100]);
  const fitAt = (index: number, level: number) => {
    const element = headerAt(grid, 'column', index, level);
    const { right, top } = element.getBoundingClientRect();
    element.dispatchEvent(new MouseEvent('dblclick', { clientX: right - 2, clientY: top + 20, bubbles: true }));
  };
  // A double click on the group's edge changes nothing, whereas the one on the edge of column 0
  // itself fits that column to its content.
  fitAt(0, 0);
  expect(widths()).toEqual([100, 100, 60, 100]);
  fitAt(0, 1);
  expect(widths()[0]).toBeLessThan(100);
  // End headers have their movable edge on the left, next to the cells. Moving it 15 px to the
  // left widens the inner level from 60 to 75, and moving the outer one 10 px to the right narrows
  // it to 50.
  drag(headerAt(grid, 'rowEnd', 0, 1), 'left', [-15]);
  drag(headerAt(grid, 'rowEnd', 0, 0), 'left', [10]);
  expect(endHeaderWidths()).toEqual([50, 75]);
  const [outer, inner] = [0, 1].map((level) => headerAt(grid, 'rowEnd', 0, level).getBoundingClientRect());
  expect(inner?.right).toBe(outer?.left);
});

it('offers the available commands in its menu, such as setting a width', async () => {
  const sortable = { ...header.column, sortable: 'enable' } as const;
  const link = Object.assign(document.createElement('a'), { href: '#', textContent: 'Cork' });
  // Only the cell at row 0 and column 0 holds the link, since a single element can't be in several
  // cells.
  const renderer = ({ indexes }: CellContext) => (indexes.row + indexes.column > 0 ? 'Sligo' : link);
  const columns = { ...header, column: sortable };
  const grid = await show({ header: columns, selectionMode: { cell: 'multiple' }, cell: { renderer } });
  const events = recordSizes(grid);
  const dispatchContextMenu = (element: Element) =>
    element.dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' }));
  // Links keep the browser's own menu.
  expect(dispatchContextMenu(link)).toBe(true);
  const open = async (element: Element) => {
    expect(dispatchContextMenu(element)).toBe(false);
    await page.settle();
    return [...document.querySelectorAll<HTMLElement>('kx-menu [data-kx-command]')]
      .filter(({ hidden }) => !hidden)
      .map(({ dataset }) => dataset.kxCommand?.replace('kx-datagrid-', ''));
  };
  const sizes = ['resizeWidth', 'resizeHeight', 'resizeFitToContent'];
  expect(await open(headerAt(grid, 'row', 3))).toEqual(sizes);
  await userEvent.keyboard('{Escape}');
  await page.settle();
  expect(await open(headerAt(grid, 'column', 1))).toEqual(['sortColAsc', 'sortColDsc', ...sizes]);
  page.find('[data-kx-command$=resizeWidth]').click();
  await expect.poll(() => document.querySelector('kx-dialog input')?.checkVisibility()).toBe(true);
  const reasons: unknown[] = [];
  // Neither value may close the dialog: the focus stays in the input, and a message says what to
  // enter. The first is a number that is too small, the second no number at all.
  for (const wrong of ['-5', 'abc']) {
    await userEvent.fill(page.find('kx-dialog input'), wrong);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(document.activeElement).toBe(page.find('kx-dialog input'));
    reasons.push(page.find('kx-dialog kx-input-number').textContent.match(/Enter [^.:]+/g));
  }
  await userEvent.fill(page.find('kx-dialog input'), '177');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => widthsIn(grid)[1]).toBe(177);
  await page.settle();
  // A single event shows that the two rejected values were never applied.
  expect(events).toEqual([['C1', '177px']]);
  expect(grid.contains(document.activeElement)).toBe(true);
  // Keys continue from the previous position, even if the menu was for another selected cell.
  await userEvent.keyboard('{Control>} {/Control}');
  expect(await open(page.find('.kx-datagrid-cell.kx-selected'))).toContain('resizeWidth');
  await userEvent.keyboard('{Escape}');
  // The menu was opened on a cell, but closing it returns the focus to the column header that was
  // active before.
  await expect.poll(() => document.activeElement).toBe(headerAt(grid, 'column', 1));
  expect(reasons).toEqual([['Enter 1 or more'], ['Enter a value like this']]);
});

it('resizes the row that the user chose, even if other rows are inserted before it in the meantime', async () => {
  const rows = observableArray(Array.from({ length: 9 }, (_, id) => ({ id })));
  const grid = await show({ data: new ArrayDataProvider<object>(rows, { keyAttributes: 'id' }) });
  const heightOf = (row: number) => headerAt(grid, 'row', row).getBoundingClientRect().height;
  const contextMenuEvent = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' });
  headerAt(grid, 'row', 3).dispatchEvent(contextMenuEvent);
  await page.settle();
  page.find('[data-kx-command$=resizeHeight]').click();
  await expect.poll(() => document.querySelector('kx-dialog input')?.checkVisibility()).toBe(true);
  // The dialog was opened for the row with id 3. This insertion moves that row from index 3 to 4,
  // and index 3 now has the row with id 2, which must keep its height.
  rows.unshift({ id: 99 });
  await page.settle();
  await userEvent.fill(page.find('kx-dialog input'), '77');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => heightOf(4)).toBe(77);
  expect(heightOf(3)).toBeLessThan(77);
  await page.settle();
});
