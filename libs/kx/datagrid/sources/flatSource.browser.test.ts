/*
 * Checks in a rendered page that a grid shows the right rows of flat data providers while the user
 * scrolls, the row limit changes or the data is edited. The tests mount a grid, act on it and let
 * the page settle before they look, because rows arrive asynchronously. They compare cell texts
 * with positions, which works because the test data encodes row numbers or ids in the cells.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { BufferingDataProvider } from 'kxs/kxbufferingdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { bodyOf, scroll, showGrid, textAt } from '../datagrid.testing.ts';

const page = useTestPage();

class SequentialProvider extends ArrayDataProvider<object> {
  override getCapability(): null {
    return null;
  }
}

it('shows the right rows of a sequential provider wherever the user scrolls', async () => {
  const columns = Array.from({ length: 30 }, (_each, index) => `C${index}`);
  const rows = Array.from({ length: 300 }, (_each, row) =>
    Object.fromEntries(columns.map((name, column) => [name, `${row}/${column}`])),
  );
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const grid = await showGrid(page, { data: new SequentialProvider(rows, { keyAttributes: 'C0' }) });
  expect(log.mock.calls.map((words) => words.join(' '))).toEqual([
    expect.stringContaining('does not support fetchByOffset and scrollPolicy is set to scroll'),
  ]);
  expect(grid.scrollPolicy).toBe('auto');
  grid.scrollPolicy = 'scroll';
  await page.settle();
  expect([grid.scrollPolicy, log.mock.calls.length]).toEqual(['auto', 2]);
  log.mockRestore();
  // Sequential data is loaded in order, so each scroll can only reach the end of the loaded part.
  for (const place of [{ top: 300 }, { left: 5000 }, { top: 9000 }, { left: 5000 }, { top: 0 }]) {
    await scroll(grid, place);
    await page.settle();
    const { scrollTop, scrollLeft } = bodyOf(grid);
    // Rows are 30 pixels high and columns 100 wide, and the probed point lies 15 pixels down and
    // 50 pixels across the body. After a scroll to 300, (300 + 15) / 30 is 10.5, so row 10 is
    // expected there.
    const [row, column] = [Math.floor((scrollTop + 15) / 30), Math.floor((scrollLeft + 50) / 100)];
    expect(textAt(grid, 110, 55)).toBe(`${row}/${column}`);
  }
  // Makes sure that the grid did scroll sideways, or the column numbers above would prove little.
  expect(bodyOf(grid).scrollLeft).toBeGreaterThan(300);
});

it("ends at the application's limit for sequential data, and shows that there is more", async () => {
  const rows = Array.from({ length: 60 }, (_, id) => ({ id }));
  const data = new SequentialProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, scrollPolicy: 'auto', scrollPolicyOptions: { maxRowCount: 50 } });
  const scrollToEnd = async () => {
    // A pass may load more rows and so move the end down. The loop stops when a pass no longer
    // changes the position, and the -1 guarantees a first pass.
    for (let before = -1; before !== bodyOf(grid).scrollTop; ) {
      before = bodyOf(grid).scrollTop;
      await scroll(grid, { top: 5000 });
      await page.settle();
    }
  };
  await scrollToEnd();
  const notice = grid.querySelector('[role=status].kx-datagrid-limit');
  expect(notice).toHaveTextContent('Only the first 50 are shown.');
  const last = [...grid.querySelectorAll('.kx-datagrid-cell')].at(-1);
  expect(last).toHaveTextContent('49');
  expect(last?.getBoundingClientRect().bottom).toBeLessThanOrEqual(notice?.getBoundingClientRect().top ?? 0);
  grid.scrollPolicyOptions = { maxRowCount: 60 };
  await page.settle();
  await scrollToEnd();
  expect(notice).not.toBeVisible();
});

it("shows columns for attributes that only later rows have, and doesn't let the user drag rows", async () => {
  // The first 150 rows lack the town, so its column can only appear after scrolling.
  const rows = Array.from({ length: 200 }, (_, id) => (id < 150 ? { id } : { id, town: `Town ${id}` }));
  const data = new ArrayDataProvider<object>(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, dnd: { reorder: { row: 'enable' } } });
  await scroll(grid, { top: 170 * 30 });
  await page.settle();
  expect([textAt(grid, 170, 20), textAt(grid, 170, 50)]).toEqual(['town', 'Town 170']);
  grid.currentCell = { type: 'cell', indexes: { row: 171, column: 0 } };
  await page.settle();
  // The source reports that its rows can't be moved, which outweighs the enabled reordering even
  // in the current row.
  expect(grid.querySelector('.kx-datagrid-draggable')).toBeNull();
});

it("ends at the application's limit for data that is fetched by offset", async () => {
  const rows = observableArray(Array.from({ length: 300 }, (_, id) => ({ id })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, scrollPolicyOptions: { maxRowCount: 50 } });
  // A header of 40 pixels and 50 rows of 30 make 1540, although the provider has 300 rows.
  expect(bodyOf(grid).scrollHeight).toBe(40 + 50 * 30);
  await scroll(grid, { top: 5000 });
  await page.settle();
  expect([...grid.querySelectorAll('.kx-datagrid-cell')].at(-1)).toHaveTextContent('49');
  expect(grid.querySelector('[role=status].kx-datagrid-limit')).toHaveTextContent('Only the first 50 are shown.');

  // The limit counts positions, not ids: without ids 0 to 2, the 50 rows are 3 to 52.
  rows.value = rows.value.slice(3);
  await page.settle();
  expect([...grid.querySelectorAll('.kx-datagrid-cell')].at(-1)).toHaveTextContent('52');
});

it.each([
  ['before', 'is shown'],
  ['after', 'was shown'],
])('shows the right rows if some were edited in a buffer %s the grid %s', async (when) => {
  const rows = observableArray(Array.from({ length: 8 }, (_, id) => ({ id })));
  const data = new BufferingDataProvider<object>(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const edit = () => {
    data.addItem({ data: { id: 20 }, metadata: { key: 20 } });
    data.removeItem({ data: { id: 2 }, metadata: { key: 2 } });
    data.removeItem({ data: { id: 3 }, metadata: { key: 3 } });
  };
  if (when === 'before') edit();
  const grid = await showGrid(page, { data });
  if (when === 'after') edit();
  await page.settle();
  // Cells are sorted by their position on the page, as their order in the document may differ.
  const getTexts = () =>
    [...grid.querySelectorAll('.kx-datagrid-cell')]
      .toSorted((one, other) => one.getBoundingClientRect().top - other.getBoundingClientRect().top)
      .map((cell) => cell.textContent);
  rows.value = rows.value.filter(({ id }) => id !== 5);
  await page.settle();
  expect(getTexts()).toEqual(['20', '0', '1', '4', '6', '7']);
  // Row 9 is first in the base data, but the added row 20 stays above it, so row 9 has to appear
  // at index 1.
  rows.value = [{ id: 9 }, ...rows.value];
  await page.settle();
  expect(getTexts()).toEqual(['20', '9', '0', '1', '4', '6', '7']);
});
