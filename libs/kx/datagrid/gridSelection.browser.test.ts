/*
 * Browser tests of how the selection follows the mouse, keys, touch and the application, and how
 * it holds on to its rows while the data changes. Cells and headers are looked up by index among
 * the drawn nodes, and synthetic events go straight to them. Ranges can often be read right after
 * such an event; what depends on focus, drawing or fetched keys is checked after page.settle().
 * Tests that change data compare keys or texts, because an index may point to another row
 * afterwards.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Grid, NumberSource, scroll, showGrid } from './datagrid.testing.ts';

const page = useTestPage();

/**
 * The options come last, so a test can replace the data or the selection mode.
 */
const show = (options: Partial<Grid> = {}) =>
  showGrid(page, { data: new NumberSource(1000, 9), selectionMode: { cell: 'multiple' }, ...options });

/**
 * Writes a range as 'start row,start column,end row,end column'. An end of -1 is open, so
 * '0,1,-1,3' means the whole of columns 1 to 3. Only the indexes are compared, not the keys.
 */
const rangesOf = ({ selection }: Grid) =>
  selection?.map(({ startIndex, endIndex }) =>
    [startIndex?.row, startIndex?.column, endIndex?.row, endIndex?.column].join(),
  );

const cellAt = (grid: Grid, row: number, column: number) =>
  grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: row, columnIndex: column });

const headerAt = (grid: Grid, axis: 'row' | 'column', index: number) =>
  grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis, index });

/** Drags the pointer from one node to the next. With a single node, clicks it. */
function drag(nodes: readonly (Node | null)[], keys: MouseEventInit = {}): void {
  // The given keys are spread last, so they apply to each event of the gesture, including the
  // release.
  const common = { bubbles: true, cancelable: true, pointerType: 'mouse', ...keys };
  nodes[0]?.dispatchEvent(new PointerEvent('pointerdown', { ...common, buttons: 1 }));
  for (const [at, node] of nodes.slice(1).entries()) {
    // Each step has its own clientX (20, 40 and so on), so the pointer visibly moves between
    // events.
    node?.dispatchEvent(new PointerEvent('pointerover', { ...common, buttons: 1, clientX: 20 * (at + 1) }));
  }
  nodes.at(-1)?.dispatchEvent(new PointerEvent('pointerup', common));
  // Only a press and release on the same node ends in a click here; a drag over several nodes
  // sends none.
  if (nodes.length === 1) nodes[0]?.dispatchEvent(new PointerEvent('click', common));
}

/**
 * Top, left, height and width in pixels. '60,200,30,300' is the outline of row 2, columns 2 to 4.
 */
const placesOfOutlines = (grid: Grid) =>
  [...grid.querySelectorAll<HTMLElement>('[data-range="selected"]')].map((box) =>
    [box.offsetTop, box.offsetLeft, box.offsetHeight, box.offsetWidth].join(),
  );

it('adds ranges with the Control key, and deselects cells again', async () => {
  const grid = await show();
  // No cell is active yet from which the selection could extend.
  drag([cellAt(grid, 1, 1)], { shiftKey: true });
  expect(rangesOf(grid)).toEqual(['1,1,1,1']);
  drag([cellAt(grid, 2, 2), cellAt(grid, 4, 3)]);
  expect(rangesOf(grid)).toEqual(['2,2,4,3']);
  drag([cellAt(grid, 2, 2), cellAt(grid, 4, 4)]);
  expect(grid).toHaveTextContent('9 cells selected');
  // Taking 3,3 out of the block of nine cells leaves a ring, which no single range can describe.
  // It becomes the full rows above and below the hole, then the pieces to its left and right.
  drag([cellAt(grid, 3, 3)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,2,2,4', '4,2,4,4', '3,2,3,2', '3,4,3,4']);
  expect(placesOfOutlines(grid)).toEqual(['60,200,30,300', '120,200,30,300', '90,200,30,100', '90,400,30,100']);
  drag([cellAt(grid, 6, 0), cellAt(grid, 7, 1)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,2,2,4', '4,2,4,4', '3,2,3,2', '3,4,3,4', '6,0,7,1']);
  // Extends from 6,0, where the latest range began, and drops all the other ranges.
  drag([cellAt(grid, 9, 1)], { shiftKey: true });
  expect(rangesOf(grid)).toEqual(['6,0,9,1']);
});

it('deselects exactly the cells that the pointer covers, even after it moves back', async () => {
  const grid = await show();
  drag([cellAt(grid, 1, 1), cellAt(grid, 4, 4)]);
  // The drag begins on a selected cell, so it deselects. It covers the whole block for a moment
  // and then shrinks to row 1, so rows 2 to 4 must come back.
  drag([cellAt(grid, 1, 1), cellAt(grid, 4, 4), cellAt(grid, 1, 4)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,1,4,4']);
  drag([cellAt(grid, 0, 0), cellAt(grid, 2, 2), cellAt(grid, 0, 0)]);
  expect(rangesOf(grid)).toEqual(['0,0,0,0']);
});

it('keeps the active cell and the selection when the application refuses another cell', async () => {
  const grid = await show({ dataTransferOptions: { cut: 'enable' } });
  drag([cellAt(grid, 1, 1), cellAt(grid, 2, 2)]);
  const getState = () => [rangesOf(grid), grid.querySelector('.kx-datagrid-active')?.textContent];
  const previousState = getState();
  // From here on no other cell may become active, whether by click, drag, header, context menu or
  // arrow key.
  grid.addEventListener('kxBeforeCurrentCell', (event) => event.preventDefault());
  drag([cellAt(grid, 5, 1)]);
  drag([cellAt(grid, 5, 1), cellAt(grid, 6, 3)]);
  drag([headerAt(grid, 'row', 4)]);
  drag([headerAt(grid, 'column', 1), headerAt(grid, 'column', 3)]);
  const menu = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' });
  cellAt(grid, 5, 1)?.dispatchEvent(menu);
  await page.settle();
  // A menu that was never created counts as not visible.
  expect([getState(), document.querySelector('[role=menuitem]')?.checkVisibility() ?? false]).toEqual([
    previousState,
    false,
  ]);
  await userEvent.keyboard('{ArrowDown}');
  await page.settle();
  expect(getState()).toEqual(previousState);
});

it('writes ranges without columns if the user selects rows, and deselects a single row', async () => {
  const grid = await show({ selectionMode: { row: 'single' } });
  drag([cellAt(grid, 3, 2)]);
  expect(grid.selection).toEqual([
    { startIndex: { row: 3 }, endIndex: { row: 3 }, startKey: { row: '3' }, endKey: { row: '3' } },
  ]);
  // The click was in column 2, but the whole row is marked.
  expect(cellAt(grid, 3, 0)).toHaveClass('kx-selected');
  drag([cellAt(grid, 3, 1)], { ctrlKey: true });
  expect(grid.selection).toEqual([]);
});

it("selects by keys anywhere in the data, and reports the keys of corners that aren't drawn", async () => {
  const rows = Array.from({ length: 1000 }, (_each, index) => ({
    id: `R${index}`,
    name: `Name ${index}`,
    town: 'Cork',
  }));
  const selection = [
    { startKey: { row: 'R700', column: 'name' }, endKey: { row: 'R900', column: 'town' } },
    { startKey: { row: 'gone', column: 'name' }, endKey: { row: 'R4', column: 'town' } },
  ];
  const grid = await show({ data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), selection });
  // R4 is among the first rows, but its range starts at a key that isn't in the data, so it
  // selects nothing.
  expect(grid.querySelector('.kx-selected')).toBeNull();
  await scroll(grid, { top: 800 * 30 });
  await page.settle();
  // The columns are id, name and town, and the range covers only the last two.
  expect(cellAt(grid, 800, 0)).not.toHaveClass('kx-selected');
  expect(cellAt(grid, 800, 1)).toHaveClass('kx-selected');
  drag([headerAt(grid, 'column', 1)]);
  drag([headerAt(grid, 'row', 800)], { ctrlKey: true });
  // This cell lies in both the selected column and the selected row, so it has to be cut out of
  // each. The column splits into rows 0 to 799 and 801 onwards, the row into column 0 and columns
  // 2 onwards.
  drag([cellAt(grid, 800, 1)], { ctrlKey: true });
  await page.settle();
  expect(rangesOf(grid)).toEqual(['0,1,799,1', '801,1,-1,1', '800,0,800,0', '800,2,800,-1']);
  // R0 is far above the visible rows, yet its key is reported as well.
  expect(grid.selection?.map(({ startKey }) => startKey?.row)).toEqual(['R0', 'R801', 'R800', 'R800']);
});

it('while keys extend the selection, the focus is in the moving corner', async () => {
  const grid = await show();
  drag([cellAt(grid, 1, 1)]);
  await page.settle();
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowDown}{/Shift}');
  await page.settle();
  expect(rangesOf(grid)).toEqual(['1,1,2,2']);
  // The focus follows the moving corner, while 1,1 stays the active cell from which the range
  // extends.
  expect(document.activeElement).toBe(cellAt(grid, 2, 2));
  expect(document.activeElement).toHaveAccessibleName(/Row 3.*2\/2/);
  expect(cellAt(grid, 1, 1)).toHaveClass('kx-datagrid-active');
  // Without Shift the move starts from the active cell 1,1 and not from the focused corner 2,2,
  // which leads to 1,0.
  await userEvent.keyboard('{ArrowLeft}');
  await page.settle();
  expect([rangesOf(grid), document.activeElement]).toEqual([['1,0,1,0'], cellAt(grid, 1, 0)]);
  // Control and Space select the whole of column 0, and Shift with the arrow key then adds column
  // 1 to it.
  await userEvent.keyboard('{Control>} {/Control}{Shift>}{ArrowRight}{/Shift}');
  await page.settle();
  expect(rangesOf(grid)).toEqual(['0,0,-1,1']);
});

it('edits the first cell of a range that was selected with keys, and then extends the range further', async () => {
  const renderer = ({ mode }: { mode: string }) => ({
    insert: document.createElement(mode === 'edit' ? 'input' : 'i'),
  });
  const grid = await show({ editMode: 'cellNavigation', cell: { renderer } });
  drag([cellAt(grid, 1, 1)]);
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{/Shift}{F2}');
  await page.settle();
  // The range reaches down to row 3, but the editor opens in its first cell.
  expect(document.activeElement?.parentElement).toBe(cellAt(grid, 1, 1));
  await userEvent.keyboard('{Escape}');
  await page.settle();
  expect(document.activeElement).toBe(cellAt(grid, 1, 1));
  // The range has survived the editing: one more step takes it from row 3 to row 4. Had it been
  // reset to the active cell, it would end at row 2.
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  await page.settle();
  expect(rangesOf(grid)).toEqual(['1,1,4,1']);
});

it('selects whole rows and columns by their headers, and marks the headers', async () => {
  const grid = await show();
  drag([headerAt(grid, 'column', 1)]);
  drag([headerAt(grid, 'column', 3)], { shiftKey: true });
  expect(rangesOf(grid)).toEqual(['0,1,-1,3']);
  expect(headerAt(grid, 'column', 2)).toHaveClass('kx-selected');
  // Columns 1 to 3 are selected but the others aren't, so the row header is marked as partly
  // selected.
  expect(headerAt(grid, 'row', 2)).toHaveClass('kx-datagrid-partly-selected');
  drag([headerAt(grid, 'row', 2), cellAt(grid, 4, 0)], { ctrlKey: true });
  // Column 2 is taken out of both ranges. Columns 1 to 3 leave columns 1 and 3, and rows 2 to 4
  // leave columns 0 to 1 and columns 3 onwards.
  drag([headerAt(grid, 'column', 2)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['0,1,-1,1', '0,3,-1,3', '2,0,4,1', '2,3,4,-1']);
});

it('clears the selection when the user moves to a header', async () => {
  const grid = await show({ selectionMode: { cell: 'single' } });
  drag([cellAt(grid, 0, 1)]);
  await page.settle();
  // Row 0 is the first one, so the arrow key moves up into the column header.
  await userEvent.keyboard('{ArrowUp}');
  await page.settle();
  expect([grid.currentCell?.type, rangesOf(grid)]).toEqual(['header', []]);
  drag([cellAt(grid, 0, 1)]);
  // With single cells as the mode, pressing a header selects no column, but it still clears the
  // selected cell.
  drag([headerAt(grid, 'column', 2)]);
  expect(rangesOf(grid)).toEqual([]);
});

it('shows touch handles at the corners of the selection', async () => {
  const grid = await show();
  const tap = { bubbles: true, pointerType: 'touch', buttons: 1 };
  // A touch pointer keeps sending its events to the element where it went down. So the handle
  // receives them all, while the coordinates come from the cell under the finger.
  const touch = (node: Node | null, type: string, at: Node | null = node) => {
    const { left = 0, top = 0 } = at instanceof Element ? at.getBoundingClientRect() : {};
    // 50 and 15 pixels in from the corner is the middle of a cell of 100 by 30 pixels.
    node?.dispatchEvent(new PointerEvent(type, { ...tap, clientX: left + 50, clientY: top + 15 }));
  };
  for (const type of ['pointerdown', 'pointerup', 'click']) touch(cellAt(grid, 2, 1), type);
  const handles = () => [...grid.querySelectorAll('.kx-datagrid-touch-handle')];
  const [first, last] = handles();
  touch(last ?? null, 'pointerdown');
  touch(last ?? null, 'pointermove', cellAt(grid, 4, 2));
  touch(last ?? null, 'pointerup');
  expect(rangesOf(grid)).toEqual(['2,1,4,2']);
  touch(first ?? null, 'pointerdown');
  // The first handle is dragged past the opposite corner 4,2, which stays fixed. The corners
  // change places, and the range becomes 4,1 to 6,2.
  touch(first ?? null, 'pointermove', cellAt(grid, 6, 1));
  touch(first ?? null, 'pointerup');
  expect(rangesOf(grid)).toEqual(['4,1,6,2']);
  // The mouse needs no handles, so selecting with it removes them.
  drag([cellAt(grid, 0, 0)]);
  expect(handles()).toEqual([]);
});

it('keeps selected rows when the data is reversed', async () => {
  const rows = observableArray(Array.from({ length: 9 }, (_each, id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const selection = [{ startKey: { row: 2 }, endKey: { row: 3 } }];
  const grid = await showGrid(page, { data, selectionMode: { row: 'multiple' }, selection });
  rows.value = rows.value.toReversed();
  await page.settle();
  // Sorted, because reversing the data also reverses the order of the cells.
  expect([...grid.querySelectorAll('.kx-datagrid-cell.kx-selected')].map((cell) => cell.textContent).sort()).toEqual([
    '2',
    '3',
  ]);
});

it('does not select a row that arrives between selected ones, but keeps a selected row that moves there', async () => {
  const rows = observableArray([1, 2, 3, 4, 5].map((id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const selection = [{ startKey: { row: 1 }, endKey: { row: 4 } }];
  const grid = await showGrid(page, { data, selectionMode: { row: 'multiple' }, selection });
  const selected = () => [...grid.querySelectorAll('.kx-datagrid-cell.kx-selected')].map((cell) => cell.textContent);
  // Each order follows from the previous one without a reset, so a mistake in one step carries
  // over to the next. Row 9 is new and row 5 wasn't selected, so neither may become selected when
  // it lands between selected rows.
  for (const order of [
    [1, 2, 9, 3, 4, 5],
    [1, 5, 3, 2, 9, 4],
    [4, 9, 3, 5, 1, 2],
    [5, 2, 9, 1, 4, 3],
  ]) {
    rows.value = order.map((id) => ({ id }));
    await page.settle();
    expect(selected().sort()).toEqual(['1', '2', '3', '4']);
  }
});

it('does not select a row that is inserted between rows that were selected one by one', async () => {
  const rows = observableArray([1, 2, 4].map((id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const selection = [1, 4].map((row) => ({ startKey: { row }, endKey: { row } }));
  const grid = await showGrid(page, { data, selectionMode: { row: 'multiple' }, selection });
  const selected = () => [...grid.querySelectorAll('.kx-datagrid-cell.kx-selected')].map((cell) => cell.textContent);
  // Rows 1 and 4 are neighbours now. If their two ranges were joined into one, row 3 would be
  // selected when it arrives between them below.
  rows.value = rows.value.filter(({ id }) => id !== 2);
  data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  expect(selected()).toEqual(['1', '4']);
  rows.value = [1, 3, 4].map((id) => ({ id }));
  await page.settle();
  expect(selected()).toEqual(['1', '4']);
});

it('reports the key of the new first row when a row is added above while all rows are selected', async () => {
  const rows = observableArray([{ id: 1 }, { id: 2 }]);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await show({ data, selectionMode: { row: 'multiple' } });
  drag([cellAt(grid, 0, 0)]);
  await userEvent.keyboard('{Control>}a{/Control}');
  rows.value = [{ id: 3 }, ...rows.value];
  await page.settle();
  // The range starts at whichever row is first, so its key changes from 1 to 3, while the end
  // stays open.
  expect(grid.selection?.map(({ startKey, endIndex }) => [startKey?.row, endIndex?.row])).toEqual([[3, -1]]);
});

it("reports the selection of all rows before the first row's key has arrived", async () => {
  const data = new NumberSource(1000, 9);
  const grid = await show({ data, selectionMode: { row: 'multiple' } });
  // Moves the first row far out of view, so that its key has to be fetched when all rows are
  // selected.
  await scroll(grid, { top: 500 * 30 });
  await page.settle();
  drag([cellAt(grid, 505, 0)]);
  const responses: (() => void)[] = [];
  data.respond = (send) => responses.push(send);
  await userEvent.keyboard('{Control>}a{/Control}');
  // The indexes are reported at once. The keys are null until the response held back above is
  // sent.
  expect(grid.selection).toEqual([
    { startIndex: { row: 0 }, endIndex: { row: -1 }, startKey: { row: null }, endKey: { row: null } },
  ]);
  for (const respond of responses) respond();
  await page.settle();
  expect(grid.selection?.[0]?.startKey).toEqual({ row: '0' });
});

it('keeps the selected row selected when rows are removed during a refresh that has changed their order', async () => {
  let rows = Array.from({ length: 9 }, (_none, id) => ({ id }));
  // Starts out empty, because its methods are replaced below. Each call then builds a provider
  // from the current rows, so the test can swap them without an event being sent.
  const data = new ArrayDataProvider<{ readonly id: number }>([], { keyAttributes: 'id' });
  const current = () => new ArrayDataProvider(rows, { keyAttributes: 'id' });
  vi.spyOn(data, 'getTotalSize').mockImplementation(async () => rows.length);
  vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => current().fetchFirst(parameters));
  const fetch = vi.spyOn(data, 'fetchByOffset').mockImplementation((parameters) => current().fetchByOffset(parameters));
  const grid = await show({ data, selectionMode: { row: 'multiple' } });
  drag([cellAt(grid, 2, 0)]);
  const reported: unknown[] = [];
  grid.addEventListener('selectionChanged', () => reported.push(grid.selection?.map(({ startKey }) => startKey?.row)));
  fetch.mockImplementation(async (parameters) => {
    // The rows are read first and delivered 100 ms later. The removal comes after about 30 ms, so
    // the grid hears of it before it receives the reversed order.
    const response = await current().fetchByOffset(parameters);
    await new Promise((resolve) => setTimeout(resolve, 100));
    return response;
  });
  rows = rows.toReversed();
  data.dispatchEvent(new DataProviderRefreshEvent());
  await new Promise((resolve) => setTimeout(resolve, 30));
  // After the reversal, index 2 holds row 6, and row 2 is at index 6. A grid that still relied on
  // the old order would take the removed index for the selected row.
  const [removed] = rows.splice(2, 1);
  const remove = { keys: new Set([removed?.id]), data: [removed], metadata: [{ key: removed?.id }], indexes: [2] };
  data.dispatchEvent(new DataProviderMutationEvent({ remove }));
  await page.settle();
  // However often the selection is reported, it must name row 2. An empty or missing list of
  // reports fails as well.
  expect(new Set(reported.flat())).toEqual(new Set([2]));
  expect(grid.querySelector('.kx-datagrid-cell.kx-selected')).toHaveTextContent('2');
  // An equal mode is no change.
  grid.selectionMode = { row: 'multiple' };
  expect(rangesOf(grid)).toHaveLength(1);
  // A different mode clears the selection, even though a single row would be allowed in it.
  grid.selectionMode = { row: 'single' };
  expect(rangesOf(grid)).toEqual([]);
});
