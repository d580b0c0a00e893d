/*
 * Checks in a browser which cell of the grid is active, what the grid reports about it and what a
 * screen reader is told. The tests show a grid on the shared test page, change the active cell by
 * keys or through `currentCell`, and compare the text of the active cell, the events or the
 * announcement. They let the page settle before most comparisons, because an earlier look could
 * still find the previous cell.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { FlattenedTreeDataGridDataSource } from 'kxs/kxflattenedtreedatagriddatasource';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import 'kxs/kxrowexpander';
import type { CellContext } from 'kxs/kxdatagrid';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { bodyOf, type Grid, NumberSource, showGrid, textAt } from './datagrid.testing.ts';

const page = useTestPage();

const people = (ids: readonly number[]) =>
  new ArrayDataProvider(
    ids.map((id) => ({ id, name: `N${id}`, town: `T${id}` })),
    { keyAttributes: 'id' },
  );
const idsUpTo = (count: number) => Array.from({ length: count }, (_each, id) => id);

const activeText = (grid: Grid) => grid.querySelector('.kx-datagrid-active')?.textContent;

/** Returns the text that a screen reader reads out for the focused element. */
const announcement = () =>
  (document.activeElement?.getAttribute('aria-labelledby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join('');

async function press(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await page.settle();
}

it('reports the keys of a new active cell, and skips cells that the user left before they were loaded', async () => {
  const data = new NumberSource(100_000, 5);
  const grid = await showGrid(page, { data });
  const events: unknown[] = [];
  grid.addEventListener('kxBeforeCurrentCell', (event) => {
    if (event instanceof CustomEvent) events.push(event.detail.currentCell);
  });
  grid.focus();
  await page.settle();
  const delayedResponses: (() => void)[] = [];
  // From here on, responses are collected instead of sent, so that the jump to the last cell stays
  // in flight while the user moves on.
  data.respond = (send) => delayedResponses.push(send);
  await userEvent.keyboard('{Control>}{End}{/Control}');
  await expect.poll(() => delayedResponses.length).toBe(1);
  // The far cell must not be active before its data is there. Both the first cell and no drawn
  // active cell are accepted here.
  expect(activeText(grid) ?? '0/0').toBe('0/0');
  await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowDown}');
  // Later requests are answered at once again. This comes before the release of the held
  // responses, which may lead to new requests.
  data.respond = (send) => send();
  for (const send of delayedResponses) send();
  await page.settle();
  // The first event comes from the focus, the second from the arrow key. The array must match in
  // length, so an event for the last cell would fail the test.
  expect(events).toMatchObject([{ indexes: { row: 0 } }, { indexes: { row: 1, column: 0 }, keys: { column: 'C0' } }]);
});

it("activates the cell that the application sets, even if it isn't drawn, and goes back when a listener objects", async () => {
  const [nameCell, townCell] = [
    { row: 800, column: 'name' },
    { row: 3, column: 'town' },
  ];
  const grid = await showGrid(page, {
    data: people(idsUpTo(1000)),
    currentCell: { type: 'cell', keys: townCell },
    selectionMode: { cell: 'multiple' },
    selection: [{ startIndex: { row: 1, column: 1 } }],
  });
  expect([activeText(grid), grid.selection?.length, grid.contains(document.activeElement)]).toEqual(['T3', 1, false]);
  grid.currentCell = { type: 'cell', keys: nameCell };
  await page.settle();
  // Positions are read out from 1: index 800 is row 801, and `name` is column 2 after `id`. The
  // new active cell has also cleared the selection, unlike the initial one above.
  expect([activeText(grid), grid.selection?.length, announcement()]).toEqual(['N800', 0, 'Row 801, Column 2. N800']);
  const refuse = (event: Event) => event.preventDefault();
  grid.addEventListener('kxBeforeCurrentCell', refuse);
  grid.currentCell = { type: 'cell', indexes: { row: 802, column: 1 } };
  await page.settle();
  expect([activeText(grid), grid.currentCell]).toMatchObject(['N800', { keys: nameCell }]);
  grid.removeEventListener('kxBeforeCurrentCell', refuse);
  // Both properties are set in one call, and the selection has to survive the removal of the
  // active cell.
  grid.setProperties({ currentCell: null, selection: [{ startIndex: { row: 1, column: 1 } }] });
  await page.settle();
  expect([activeText(grid), grid.selection?.length]).toEqual([undefined, 1]);
  await press('{ArrowDown}');
  // Without an active cell, the arrow key starts at the cell in the top corner of the view, not at
  // the first row of the data.
  expect(activeText(grid)).toBe(textAt(grid, 70, 50));
});

it('keeps the active row and the scroll position when all data is replaced', async () => {
  const grid = await showGrid(page, { data: people(idsUpTo(1000)), scrollPosition: { rowKey: 400, offsetY: 10 } });
  // Rows are 30 pixels high, so row 400 starts at 12,000, and the offset adds 10.
  expect(bodyOf(grid).scrollTop).toBe(400 * 30 + 10);
  grid.currentCell = { type: 'cell', keys: { row: 403, column: 'name' } };
  await page.settle();
  grid.data = people(idsUpTo(1000).filter((id) => id % 2 === 1 || id > 390));
  await page.settle();
  expect(activeText(grid)).toBe('N403');
  // Of the ids up to 390, the 196 even ones (0, 2, … 390) are gone, so id 403 is now at index 207.
  expect(grid.currentCell).toMatchObject({ indexes: { row: 403 - 196 } });
  expect(textAt(grid, 170, 50)).toBe('N400');
  grid.data = people(idsUpTo(300));
  await page.settle();
  expect(activeText(grid)).not.toBe('N403');
});

it('lets screen readers read out only the changed part of the position, and the place of a row in its tree', async () => {
  const nodes = [
    {
      attr: { id: 'North', Visits: 2 },
      children: [{ attr: { id: 'Cork', Visits: 1 } }, { attr: { id: 'Sligo', Visits: 1 } }],
    },
  ];
  const view = new FlattenedTreeDataSource(new JsonTreeDataSource(nodes), { expanded: ['North'] });
  const renderer = (context: CellContext) => {
    const { indexes, keys, data, parentElement } = context;
    const row = view.rows[indexes.row];
    const expander = document.createElement('kx-row-expander');
    // Later spreads win: the tree's properties of the row replace those of the cell, and `key` and
    // `datasource` are set last.
    expander.context = { ...context, ...row, key: keys.row, datasource: view };
    if (indexes.column === 0) parentElement.append(expander);
    parentElement.append(String(data));
  };
  const data = new FlattenedTreeDataGridDataSource(view, { columns: ['id', 'Visits'] });
  const grid = await showGrid(page, { data, cell: { renderer } });
  // Gives the Tab key a place to go after the grid.
  page.host.append(document.createElement('button'));
  grid.focus();
  await page.settle();
  const status = () => page.find('[id$=":info"]').textContent;
  expect(announcement()).toContain('Row 1, Column 1. ');
  await press('{ArrowDown}');
  // Moving down stays in the same column, so the column isn't repeated. The place in the tree is
  // in a separate status element.
  expect([announcement(), status()]).toEqual(['Row 2. Cork', expect.stringMatching('^Level 1 North, Level 2, row 1')]);
  await press('{ArrowRight}');
  expect(announcement()).toBe('Column 2. 1');
  // Shift+F2 doesn't move. It asks for the full position, which the arrow keys shorten.
  await press('{Shift>}{F2}{/Shift}');
  expect([announcement(), activeText(grid)]).toEqual(['Row 2, Column 2. 1', '1']);
  await press('{ArrowLeft}');
  expect([announcement(), document.activeElement?.textContent]).toEqual(['Column 1. Cork', 'Cork']);
  await press('{Tab}');
  expect(grid.contains(document.activeElement)).toBe(false);
  await press('{Shift>}{Tab}{/Shift}');
  // The user has come from outside the grid, so both row and column are read out again.
  expect(announcement()).toBe('Row 2, Column 1. Cork');
});
