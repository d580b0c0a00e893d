/*
 * Checks that the grid keeps the user's place while its data changes: the visible rows, the active
 * cell, the selection, focused fields and unfinished edits. The tests show a grid, change its
 * source by inserting, removing, moving, renaming or reloading rows, and then look at what is
 * drawn at fixed points, which cell has the focus and which requests or events were made. Where
 * timing matters, they hold back the source's responses and release them after another change or
 * key press. Most of them wait for the page to settle between steps, and those that don't are
 * about changes that overlap.
 */
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { CellContext, HeaderContext } from 'kxs/kxdatagrid';
import { DataGridProviderRefreshEvent } from 'kxs/kxdatagridprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxinputtext';
import { ObservableArray, observableArray } from 'kxs/kxobservable';
import { PagingDataGridDataSource } from 'kxs/kxpagingdatagriddatasource';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../kernel/deferred.ts';
import { bodyOf, type Grid, NumberSource, reduceMotion, scroll, showGrid, textAt } from './datagrid.testing.ts';
import { CellProvider } from './sources/cellProvider.testing.ts';

const page = useTestPage();

/**
 * `namesOf(3)` gives R0, R1 and R2. The number is the row's original position, so a text still
 * tells which row it is after rows have moved.
 */
const namesOf = (count: number, name = 'R') => Array.from({ length: count }, (_each, index) => `${name}${index}`);

/**
 * The options come last, so a test can replace the selection mode or even the data of the grid.
 * The provider is returned too, since tests change it and read its requests.
 */
const showProvider = async (options: Partial<Grid> = {}, count = 10_000) => {
  const data = new CellProvider(namesOf(count));
  const grid = await showGrid(page, { data, selectionMode: { cell: 'multiple' }, ...options });
  return { data, grid };
};

/** Returns the texts of the first visible rows, at a distance of `x` from the start edge. */
const textsInColumn = (grid: Grid, count: number, x = 70) =>
  Array.from({ length: count }, (_each, index) => textAt(grid, x, 55 + index * 30));

/** Clicks a point of the grid. The middle of row n is at 55 + 30 * n pixels. */
const clickAt = (grid: Grid, x: number, y: number) => {
  // `elementFromPoint` expects coordinates of the viewport, so the position of the grid is added.
  // If there is no HTML element at the point, nothing is clicked.
  const { left, top } = grid.getBoundingClientRect();
  const element = document.elementFromPoint(left + x, top + y);
  if (element instanceof HTMLElement) element.click();
};

it('keeps visible rows in place without fetching when rows are inserted or removed elsewhere', async () => {
  const { data, grid } = await showProvider();
  await scroll(grid, { top: 30_000 });
  await page.settle();
  const before = textsInColumn(grid, 10);
  expect(before[0]).toBe('R1000/0');
  // Forgets the requests made so far, so that the list shows just what the changes cause.
  data.requests.length = 0;
  data.insert(3, namesOf(200, 'New '));
  data.remove(500, 50);
  data.insert(9000, ['Far off']);
  await page.settle();
  expect(textsInColumn(grid, 10)).toEqual(before);
  // Above the view, 200 rows were added and 50 removed, so the content moves down by 150 rows. The
  // row inserted at 9000 is below the view and doesn't count.
  expect(bodyOf(grid).scrollTop).toBe(30_000 + 150 * 30);
  expect(data.requests).toEqual([]);
  // Goes back 100 rows of 30 pixels, from R1000 to R900. These rows have moved since they were
  // counted, so wrong offsets would show here.
  await scroll(grid, { top: bodyOf(grid).scrollTop - 3000 });
  await page.settle();
  expect(textsInColumn(grid, 2)).toEqual(['R900/0', 'R901/0']);
});

it.each([
  { name: 'a data provider', isOlder: false },
  { name: 'an older source, which only reports a refresh', isOlder: true },
])('keeps visible rows in place when rows at the top edge of $name move', async ({ isOlder }) => {
  const rows = observableArray(namesOf(60).map((id) => ({ id })));
  const data = isOlder ? new ArrayDataGridDataSource(rows) : new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data });
  await scroll(grid, { top: 20 * 30 });
  await page.settle();
  // Reverses the rows at 17 to 21, two of which are in view. R18 is now at position 20 and R17 at
  // 21, while R22 and the rows after it haven't moved.
  rows.value = rows.value.toSpliced(17, 5, ...rows.value.slice(17, 22).reverse());
  // The view still starts at position 20. Following R20, which was the first visible row, would
  // have moved all the rows that stayed in place.
  await expect.poll(() => textsInColumn(grid, 4)).toEqual(['R18', 'R17', 'R22', 'R23']);
  await page.settle();
  // Moves R18 from position 20 to the end. One row less is above R17, R22 and R23, so the view now
  // starts at position 19 and R19 fills the gap.
  rows.value = [...rows.value.toSpliced(20, 1), ...rows.value.slice(20, 21)];
  await expect.poll(() => textsInColumn(grid, 4)).toEqual(['R19', 'R17', 'R22', 'R23']);
});

it('shows all rows of a page from its top, wherever the user was on the previous page', async () => {
  const ids = namesOf(44);
  const rows = ids.map((id) => ({ id }));
  const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  await data.setPage(0, { pageSize: 12 });
  const grid = await showGrid(page, { data }, '340px');
  // Goes forwards and backwards. Page 3 is short: of 44 rows it has only the last 8, from R36 to
  // R43.
  for (const number of [1, 3, 2]) {
    // Farther than a page of 12 rows is high (360 pixels), so the browser stops at the end of the
    // page. The next page must still start at its top.
    await scroll(grid, { top: 1000 });
    await page.settle();
    await data.setPage(number);
    await page.settle();
    expect(textsInColumn(grid, 8)).toEqual(ids.slice(number * 12, number * 12 + 8));
  }
  await scroll(grid, { top: 1000 });
  await page.settle();
  // The last row of page 2 must be reachable: it starts at 24 and has 12 rows, so it ends with
  // R35.
  expect(textAt(grid, 70, 325)).toBe('R35');
});

it('fetches once for a burst of changes to visible rows', async () => {
  const { data, grid } = await showProvider();
  data.requests.length = 0;
  // Each round adds a row among the first seven and removes one at 10, so the number of rows stays
  // the same while the visible ones change 100 times.
  for (let index = 0; index < 100; index++) {
    data.insert(index % 7, [`New ${index}`]);
    data.remove(10, 1);
  }
  await page.settle();
  // Compares cells and then headers with the provider's own names, which have all 100 changes. A
  // mix of old and new rows would differ in one of the two.
  expect(textsInColumn(grid, 12)).toEqual(data.names.slice(0, 12).map((name) => `${name}/0`));
  expect(textsInColumn(grid, 12, 10)).toEqual(data.names.slice(0, 12));
  expect(data.requests).toHaveLength(1);
  data.requests.length = 0;
  data.rename(4, 'Renamed');
  data.rename(9000, 'Out of sight');
  await page.settle();
  expect(textsInColumn(grid, 6)[4]).toBe('Renamed/0');
  // The renamed row 4 is fetched alone, as one row from offset 4. Row 9000 isn't drawn, so its
  // change needs no request.
  expect(data.requests.map(({ rowOffset, rowCount }) => [rowOffset, rowCount])).toEqual([[4, 1]]);
});

it('keeps the active cell and the selection on their row when other rows are inserted or removed', async () => {
  const { data, grid } = await showProvider();
  clickAt(grid, 170, 55 + 5 * 30);
  await page.settle();
  data.insert(5, ['New']);
  data.remove(0, 2);
  await page.settle();
  // R5 was at 5, moves to 6 with the insertion before it, and to 4 when two rows above are
  // removed.
  expect(grid.currentCell).toMatchObject({ type: 'cell', indexes: { row: 4, column: 1 } });
  expect(grid.selection).toMatchObject([{ startIndex: { row: 4, column: 1 }, endIndex: { row: 4, column: 1 } }]);
  expect([...grid.querySelectorAll('.kx-selected')].map((cell) => cell.textContent)).toContain('R5/1');
  // When the row of the active cell is removed, keyboard users continue with the next row.
  expect(document.activeElement?.textContent).toBe('R5/1');
  data.remove(4, 1);
  await page.settle();
  expect(document.activeElement?.textContent).toBe('R6/1');
  // The selection isn't passed on to the next row as the focus is: it ends with its row.
  expect(grid.selection).toEqual([]);
  // The first key goes from the second column to the first, the other one to the row header, whose
  // text has no column number.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  await expect.poll(() => document.activeElement?.textContent).toBe('R6');
  // The focus must move to the next row from a header too, and stay in the header: R7, not R7/0.
  data.remove(4, 1);
  await page.settle();
  expect(document.activeElement?.textContent).toBe('R7');
});

/** Returns the elements that are animated after a change, as their texts and animated properties. */
async function motionsAfter(change: () => void): Promise<readonly string[]> {
  // The spy still calls the real `animate`, so the animations run and the page settles as usual.
  const moved = vi.spyOn(Element.prototype, 'animate');
  change();
  await page.settle();
  // `contexts` holds the element on which each call was made, at the same index as the call's
  // arguments.
  const motions = moved.mock.calls.map(([frames], at) => {
    const element = moved.mock.contexts[at];
    // The template joins the property names with commas, so a fade that also sets the z-index
    // reads `opacity,zIndex`.
    return `${element instanceof Element ? element.textContent : ''} ${Object.keys(Object(frames))}`;
  });
  // Must come after the calls were read, since restoring the spy clears them.
  moved.mockRestore();
  return motions;
}

it.each([false, true])(
  'animates rows to their new positions, unless the user prefers reduced motion: %s',
  async (isReduced) => {
    const { data, grid } = await showProvider();
    if (isReduced) reduceMotion();
    const motionsOfInsertion = await motionsAfter(() => data.insert(2, ['New']));
    const expected = ['New/0 opacity,zIndex', 'R2/0 transform', 'R15/0 transform'];
    // Filters a fixed list instead of comparing all motions, whose number depends on the drawn
    // rows. R0 is above the insertion and R60 far below, so neither may be animated, and their
    // texts must be missing from the result.
    expect(
      ['R0/0 transform', ...expected, 'R60/0 transform'].filter((text) => motionsOfInsertion.includes(text)),
    ).toEqual(isReduced ? [] : expected);
    expect(textsInColumn(grid, 4)).toEqual(['R0/0', 'R1/0', 'New/0', 'R2/0']);
    // The removed row fades out with its cell and its header, while the rows below move up.
    const motionsOfRemoval = await motionsAfter(() => data.remove(0, 1));
    expect(
      ['R0/0 opacity', 'R0 opacity', 'New/0 transform'].filter((text) => motionsOfRemoval.includes(text)),
    ).toHaveLength(isReduced ? 0 : 3);
    expect(textsInColumn(grid, 2)).toEqual(['R1/0', 'New/0']);
    // The removed row stays in the document while it fades, so this checks that it's gone
    // afterwards and that no animation is left running.
    expect([grid.textContent.includes('R0/0'), grid.getAnimations({ subtree: true })]).toEqual([false, []]);
  },
);

it('keeps the focused field in place when rows are added above', async () => {
  const renderer = ({ parentElement }: CellContext) => parentElement.append(document.createElement('input'));
  const { data, grid } = await showProvider({ cell: { renderer } });
  // Takes a field at some distance from the top, so that it's clearly inside the view and not
  // under the column headers.
  const field = [...grid.querySelectorAll('input')].find(
    (each) => each.getBoundingClientRect().top > grid.getBoundingClientRect().top + 100,
  );
  const before = field?.getBoundingClientRect().top;
  field?.focus();
  data.insert(0, ['New', 'Newer']);
  await page.settle();
  expect(before).toBeDefined();
  expect(document.activeElement).toBe(field);
  // Precision 0 allows a difference of less than half a pixel. The rows above have grown by 60
  // pixels, so the grid has to scroll by as much.
  expect(field?.getBoundingClientRect().top).toBeCloseTo(before ?? 0, 0);
});

it('lets the user continue editing when the row moves, and reports its new position', async () => {
  const endedEdits: unknown[] = [];
  const renderer = ({ mode, cell, parentElement }: CellContext) => {
    const text = String(Reflect.get(Object(cell), 'data'));
    parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value: text }) : text);
  };
  const { data, grid } = await showProvider({ editMode: 'cellEdit', cell: { renderer } });
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { cellContext, cancelEdit } = event instanceof CustomEvent ? event.detail : {};
    endedEdits.push([cancelEdit, cellContext.indexes]);
  });
  // Opens the cell at this height with a click and a double click, and waits until its field has
  // the focus. Without the wait, the next change could arrive before the edit has begun.
  const edit = async (y: number) => {
    const { left, top } = grid.getBoundingClientRect();
    const cell = document.elementFromPoint(left + 70, top + y);
    if (cell instanceof HTMLElement) cell.click();
    cell?.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, cancelable: true }));
    await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  };
  await edit(55 + 3 * 30);
  const field = document.activeElement;
  // R3 moves from 3 to 5 by the two new rows. The rename that follows therefore hits the edited
  // row itself.
  data.insert(1, ['New', 'Newer']);
  data.rename(5, 'Renamed');
  await page.settle();
  expect(document.activeElement === field).toBe(true);
  // The field keeps the text it was opened with. The new name must not replace what the user is
  // working on.
  expect(field instanceof HTMLInputElement && field.value).toBe('R3/0');
  // The grid has scrolled by the new rows, so that the field stays in place.
  grid.scrollPosition = { y: 0 };
  await page.settle();
  expect([textsInColumn(grid, 3), textsInColumn(grid, 3, 10)]).toEqual([
    ['R0/0', 'New/0', 'Newer/0'],
    ['R0', 'New', 'Newer'],
  ]);
  // F2 ends the edit. The event then has to report the row's current position, 5, and not 3, where
  // the edit began.
  field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', bubbles: true }));
  await page.settle();
  expect(endedEdits).toEqual([[false, { row: 5, column: 0 }]]);
  // The edit is over, so the edited row now shows its new name as well.
  expect(textsInColumn(grid, 7)).toEqual(data.names.slice(0, 7).map((name) => `${name}/0`));
  await edit(55);
  // Removes the row that is being edited. The edit is cancelled, as the first value of the event
  // shows, since its text has no row left.
  data.remove(0, 1);
  await page.settle();
  // The position now belongs to another row.
  expect(endedEdits.slice(1)).toEqual([[true, { row: 0, column: 0 }]]);
  expect(grid.querySelectorAll('input').length).toBe(0);
  expect(textsInColumn(grid, 2)).toEqual(['New/0', 'Newer/0']);
});

it.each([
  // The next keys must not change the row that takes the place of the edited one.
  { name: 'leaves the page', returns: false, next: ['R0', 'x', 'R2'] },
  { name: 'leaves the page and returns', returns: true, next: ['R3', 'x', undefined] },
])('lets the user finish typing in a cell whose row $name', async ({ returns, next }) => {
  const rows = observableArray(namesOf(9).map((id) => ({ id, note: '' })));
  const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  await data.setPage(0, { pageSize: 4 });
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  const written: unknown[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { keys, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    written.push([keys.row, parentElement.querySelector('input').value]);
  });
  clickAt(grid, 170, 55 + 2 * 30);
  await userEvent.keyboard('a');
  // The pages have 4 rows. R2 moves from 2 to 3, then to 4, where it leaves the page, and then to
  // 5. A letter is typed after each step, so both the move and the departure happen in the middle
  // of the text.
  for (const id of ['New', 'Newer', 'Newest']) {
    rows.value = [{ id, note: '' }, ...rows.value];
    await page.settle();
    await userEvent.keyboard('b');
  }
  // Removes the three new rows, so that R2 is back at position 2 of the page.
  if (returns) rows.value = rows.value.slice(3);
  await page.settle();
  expect(grid.currentCell).toMatchObject({ keys: { row: 'R2' } });
  // Another row has taken the place of the edited one.
  const edited = grid.querySelector<HTMLElement>('.kx-datagrid-cell-edit');
  const { left = 0, top = 0 } = edited?.querySelector('input')?.getBoundingClientRect() ?? {};
  // The cell carries the name of its row only while that row isn't on the page, to tell the user
  // what they are editing.
  expect(edited?.dataset.rowName).toBe(returns ? undefined : 'R2');
  // The field must not be covered by the row that has taken its place.
  expect(document.elementFromPoint(left + 50, top + 15)).toBe(document.activeElement);
  // Enter finishes the edit, and `x` already belongs to the next cell.
  await userEvent.keyboard('{Enter}x');
  await page.settle();
  // There is one event, with all letters, and it has the key of R2 although another row is drawn
  // at its position.
  expect(written).toEqual([['R2', 'abbb']]);
  const field = grid.querySelector('input');
  const rowName = field?.closest<HTMLElement>('.kx-datagrid-cell')?.dataset.rowName;
  // If R2 is back, the next row is R3 and its field needs no name. Otherwise the page is Newest,
  // Newer, New and R0: position 3 is R0, but the field with the `x` still bears the name R2.
  expect([grid.currentCell, field?.value, rowName]).toMatchObject([{ keys: { row: next[0] } }, ...next.slice(1)]);
});

it('lets the user finish typing when another row takes the place of theirs and then changes', async () => {
  const rows = observableArray(namesOf(6).map((id) => ({ id })));
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const data = new ArrayDataGridDataSource(rows);
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  const written: unknown[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { keys, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    written.push([keys.row, parentElement.querySelector('input').value]);
  });
  const [first, second, third, fourth, ...others] = rows.value;
  // Tells the type checker that these rows exist. With six rows it doesn't happen.
  if (!first || !second || !third || !fourth) throw new Error('There are too few rows.');
  clickAt(grid, 70, 55 + 30);
  await userEvent.keyboard('a');
  // R3 moves to position 1, where R1 is being edited, and R1 goes to position 2.
  rows.value = [first, fourth, second, third, ...others];
  await page.settle();
  // Replaces the row that now has the old position of the edit. A grid that knew the edit by its
  // position would take this for a change of the edited row.
  rows.value = [first, { id: 'Changed' }, second, third, ...others];
  await page.settle();
  await userEvent.keyboard('b{Enter}');
  await page.settle();
  // No key attribute is given here, so the source is asked for the key of the record that was
  // edited.
  expect(written).toEqual([[data.getRowKey(second), 'ab']]);
  expect(textsInColumn(grid, 4)).toEqual(['R0', 'Changed', 'R1', 'R2']);
});

it('keeps the edited row in view if the rows at the top have moved away in the meantime', async () => {
  const rows = observableArray(namesOf(100).map((id) => ({ id })));
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const data = new ArrayDataGridDataSource(rows);
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  await scroll(grid, { top: 6 * 30 });
  await page.settle();
  // The view starts at R6, so the fifth visible row is R10.
  clickAt(grid, 70, 55 + 4 * 30);
  await userEvent.keyboard('a');
  const [before, moved, others] = [rows.value.slice(0, 6), rows.value.slice(6, 9), rows.value.slice(9)];
  // R6, R7 and R8 move 30 rows down, to position 36, and R10 moves from 10 to 7. A view that
  // followed its first row would lose the edited one.
  rows.value = [...before, ...others.slice(0, 30), ...moved, ...others.slice(30)];
  await page.settle();
  await userEvent.keyboard('{Escape}');
  await page.settle();
  // R10 must be among the first 8 visible rows once the edit is cancelled, and have the focus.
  expect(textsInColumn(grid, 8)).toContain('R10');
  expect(document.activeElement?.textContent).toBe('R10');
});

it('does not leave the focus on the row that has taken the place of the edited one after a cancelled edit', async () => {
  const rows = observableArray(namesOf(60).map((id) => ({ id })));
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const data = new ArrayDataGridDataSource(rows);
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  clickAt(grid, 70, 55 + 30);
  await userEvent.keyboard('a');
  const edited = rows.value.slice(1, 2);
  // Moves R1, which is being edited, to the end. R2 takes its place at position 1.
  rows.value = [...rows.value.slice(0, 1), ...rows.value.slice(2), ...edited];
  await page.settle();
  await userEvent.keyboard('{Escape}');
  await page.settle();
  // The focus goes to the body of the grid, because the cell of R1 isn't drawn at its new
  // position, and R2 must not get it.
  expect([textsInColumn(grid, 2), document.activeElement === bodyOf(grid)]).toEqual([['R0', 'R2'], true]);
  // The active cell is still that of R1, now the last row. The row above it is R59, which proves
  // that the grid has followed the row and not the position.
  await userEvent.keyboard('{ArrowUp}');
  await expect.poll(() => document.activeElement?.textContent).toBe('R59');
});

it('lets the user continue typing when they press where the field was before its row moved, then leave the row', async () => {
  // Without animations, the moved rows are at their final places as soon as they are drawn, so the
  // press hits the intended row.
  reduceMotion();
  const rows = observableArray(namesOf(6).map((id) => ({ id })));
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  clickAt(grid, 70, 55 + 3 * 30);
  await userEvent.keyboard('a');
  const field = document.activeElement;
  const [first, second, third, fourth, ...others] = rows.value;
  if (!first || !second || !third || !fourth) throw new Error('There are too few rows.');
  // Swaps R0 and R3. The field of R3 belongs to position 0 now, and R0 is drawn where the user has
  // just typed.
  rows.value = [fourth, second, third, first, ...others];
  await expect.poll(() => textAt(grid, 70, 55 + 3 * 30)).toBe('R0');
  const { left, top } = grid.getBoundingClientRect();
  const at = { clientX: left + 70, clientY: top + 55 + 3 * 30 };
  // Not by `userEvent`, which can take longer than users need to notice the change.
  const press = new PointerEvent('pointerdown', { ...at, bubbles: true, cancelable: true });
  // The press lands where the field was. It must not end the edit, so the next letter still goes
  // to the same field.
  document.elementFromPoint(at.clientX, at.clientY)?.dispatchEvent(press);
  // Ends the press.
  window.dispatchEvent(new MouseEvent('click'));
  await userEvent.keyboard('b');
  expect(document.activeElement === field).toBe(true);
  expect(field instanceof HTMLInputElement && field.value).toBe('ab');
  await userEvent.keyboard('{Escape}{ArrowDown}');
  // R3 is at position 0 after the swap, so the row below it is R1. From its old position, 3, the
  // user would have come to R4.
  await expect.poll(() => document.activeElement?.textContent).toBe('R1');
});

it.each([
  { time: 'just before the user types', leavesOnEdit: false },
  { time: 'while its field is being created', leavesOnEdit: true },
])('keeps the whole text for a row that leaves the page $time', async ({ leavesOnEdit }) => {
  const rows = observableArray(namesOf(9).map((id) => ({ id })));
  const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  await data.setPage(0, { pageSize: 4 });
  const renderer = ({ mode, data: text }: CellContext) => ({
    insert: mode === 'edit' ? document.createElement('kx-input-text') : String(text),
  });
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  // R3 is the last of the 4 rows on the page, so one new row at the start is enough to push it to
  // the next page.
  const leavePage = () => (rows.value = [{ id: 'New' }, ...rows.value]);
  const written: unknown[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { keys, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    written.push([keys.row, parentElement.querySelector('input').value]);
  });
  clickAt(grid, 70, 55 + 3 * 30);
  await page.settle();
  // The change comes from inside the event that announces the edit, before the field exists.
  // `once` keeps later edits from adding more rows.
  if (leavesOnEdit) grid.addEventListener('kxBeforeEdit', leavePage, { once: true });
  // The user has no time to notice the change.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  if (!leavesOnEdit) {
    leavePage();
    // Position 3 belongs to R2 now, and the grid reports it as current. The text must go to R3 all
    // the same.
    await expect.poll(() => grid.currentCell).toMatchObject({ keys: { row: 'R2' } });
  }
  // The first letter opens the field and the second follows at once, so neither may get lost while
  // the field is being created.
  await userEvent.keyboard('ab');
  clock.mockRestore();
  await page.settle();
  // R3 isn't on the page any more, so the cell has to say which row is being edited.
  expect(grid.querySelector<HTMLElement>('.kx-datagrid-cell-edit')?.dataset.rowName).toBe('R3');
  await userEvent.keyboard('{Enter}');
  await page.settle();
  expect(written).toEqual([['R3', 'ab']]);
  expect(textsInColumn(grid, 4)).toEqual(['New', 'R0', 'R1', 'R2']);
});

it.each<readonly [string, (grid: Grid, pages: PagingDataProviderView) => unknown]>([
  ['gets other data', (grid) => (grid.data = new ArrayDataProvider([{ id: 'Other' }], { keyAttributes: 'id' }))],
  ['shows another page', (_grid, pages) => pages.setPage(1)],
])('keeps the text that the application refuses, and only then %s', async (_name, change) => {
  const data = new PagingDataProviderView(
    new ArrayDataProvider(
      namesOf(9).map((id) => ({ id })),
      { keyAttributes: 'id' },
    ),
  );
  await data.setPage(0, { pageSize: 4 });
  const renderer = ({ mode, data: text, parentElement }: CellContext) =>
    parentElement.append(mode === 'edit' ? document.createElement('input') : String(text));
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  let isRefused = true;
  // Preventing the event keeps the edit open. The listener reads the variable each time, so the
  // test can give way later.
  grid.addEventListener('kxBeforeEditEnd', (event) => isRefused && event.preventDefault());
  clickAt(grid, 70, 55 + 2 * 30);
  await userEvent.keyboard('a{Enter}');
  // The change is made while the refused text is still in its field. The grid has to hold it back
  // until the edit can end.
  await change(grid, data);
  await page.settle();
  await userEvent.keyboard('b');
  // The second letter went to the same field, and R2 is still current although the data or the
  // page has changed.
  expect([grid.querySelector('input')?.value, grid.currentCell]).toMatchObject(['ab', { keys: { row: 'R2' } }]);
  isRefused = false;
  await userEvent.keyboard('{Enter}');
  // Once the text is accepted, the held change appears: either the row of the other data or R4,
  // the first row of the second page.
  await expect.poll(() => textsInColumn(grid, 1)).toEqual([expect.stringMatching(/Other|R4/)]);
});

it('writes what the user types into the right rows, even if a slow source changes or reloads them in the meantime', async () => {
  const renderer = ({ mode, parentElement }: CellContext) => {
    if (mode === 'edit') parentElement.append(document.createElement('input'));
  };
  const { data, grid } = await showProvider({ editMode: 'cellEdit', cell: { renderer } });
  const written: string[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { indexes, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    // Looks up the name at the reported index when the edit ends, so an index that is out of date
    // would give the name of a wrong row.
    written.push(`${data.names[indexes.row]} ${parentElement.querySelector('input').value}`);
  });
  /** Lets the user and the data continue while a response is in flight. */
  const whileWaiting = async (begin: () => unknown, act: () => unknown) => {
    data.requests.length = 0;
    const answers: (() => void)[] = [];
    // Every response now waits until the test calls its function in `answers`.
    data.wait = () => new Promise((resolve) => answers.push(resolve));
    await begin();
    // `act` must not run before the source was asked, or nothing would be in flight.
    await vi.waitFor(() => expect(answers).not.toEqual([]));
    await act();
    // Set before the answers are released, so that requests caused by them don't wait as well.
    data.wait = async () => {};
    for (const answer of answers) answer();
    await page.settle();
  };
  clickAt(grid, 170, 55 + 3 * 30);
  await page.settle();
  const reload = () => data.dispatchEvent(new DataGridProviderRefreshEvent());
  await whileWaiting(reload, () => userEvent.keyboard('hel'));
  // The word was begun during the reload and is finished after it. The letters must end up in one
  // field and be written once.
  await userEvent.keyboard('lo{Enter}');
  await page.settle();
  expect(written).toEqual(['R3 hello']);
  // The next row hasn't been fetched yet, and moves in the meantime.
  const last = Math.max(...[...grid.querySelectorAll('.kx-datagrid-row-header-cell')].map(indexIn));
  // Starts at the last drawn row, so that Enter leads to one that still has to be fetched.
  grid.currentCell = { type: 'cell', indexes: { row: last, column: 1 } };
  await whileWaiting(
    () => userEvent.keyboard('one{Enter}'),
    () => data.insert(0, ['New']),
  );
  // The new row at the start has shifted all rows by one. The texts must still go to the two rows
  // after the first one, as they were before the insertion.
  await userEvent.keyboard('two{Enter}three{Enter}');
  await page.settle();
  expect(written.slice(1)).toEqual([`R${last} one`, `R${last + 1} two`, `R${last + 2} three`]);
});

it('opens a cell with its new content, even if the user edits it before the source has sent it', async () => {
  const renderer = ({ mode, cell, parentElement }: CellContext) => {
    const value = String(Reflect.get(Object(cell), 'data'));
    parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value }) : value);
  };
  const { data, grid } = await showProvider({ editMode: 'cellNavigation', cell: { renderer } });
  const answers: (() => void)[] = [];
  // Holds back the new content, so that the user opens the cell while the grid still has the old
  // one.
  data.wait = () => new Promise((resolve) => answers.push(resolve));
  data.rename(3, 'New');
  const cell = grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: 3, columnIndex: 0 });
  if (cell instanceof Element) await userEvent.dblClick(cell);
  await userEvent.keyboard('!');
  // No field yet: it would show the old content. The exclamation mark typed in the meantime has to
  // be kept.
  expect(grid.querySelector('input')).toBeNull();
  for (const answer of answers) answer();
  // The field opens with the new content, and the key that was pressed too early is added at its
  // end.
  await expect.poll(() => grid.querySelector('input')?.value).toBe('New/0!');
});

it("continues an edit after scrolling far away, even if the application hasn't saved the first half yet", async () => {
  const renderer = ({ mode, cell, parentElement }: CellContext) => {
    const value = String(Reflect.get(Object(cell), 'data'));
    parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value }) : value);
  };
  const { grid } = await showProvider({ editMode: 'cellEdit', cell: { renderer } });
  const written: string[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { indexes, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    written.push(`${indexes.row} ${parentElement.querySelector('input').value}`);
  });
  clickAt(grid, 170, 55 + 3 * 30);
  await page.settle();
  await userEvent.keyboard('hel');
  // Row 3 is no longer drawn 2000 rows farther down, so its edit ends with the half-typed word.
  await scroll(grid, { top: 60_000 });
  await page.settle();
  expect(written).toEqual(['3 hel']);
  // The test doesn't save `hel` in the data, yet the next letters have to continue it. Then F2
  // opens row 4 with its text, and the arrow key puts the caret between `t` and `o`.
  await userEvent.keyboard('lo{Enter}{F2} to{ArrowLeft}');
  await page.settle();
  await scroll(grid, { top: 60_000 });
  await page.settle();
  await userEvent.keyboard('w{Enter}');
  await page.settle();
  // The caret is restored too: `w` is inserted between the letters and gives `two`. At the end of
  // the text, it would have given `tow`.
  expect(written.slice(1)).toEqual(['3 hello', '4 R4/1 to', '4 R4/1 two']);
});

/**
 * Reads the number after the first letter, so R12 gives 12. Tests further up can use it, because
 * they run after the whole module has been evaluated.
 */
const indexIn = ({ textContent }: Element) => Number(textContent?.slice(1));

it('shows the final state when the data of a slow source changes all the time, and retries after a failure', async () => {
  const { data, grid } = await showProvider();
  const delayedResponses: ((isFine: boolean) => void)[] = [];
  // Each response waits for the test, which decides whether it arrives or fails.
  data.wait = () =>
    new Promise((resolve, reject) =>
      delayedResponses.push((isFine) => (isFine ? resolve() : reject(new Error('No connection')))),
    );
  await scroll(grid, { top: 60_000 });
  // In every round, a row in view is inserted and one above it removed while a response is in
  // flight, so the response is out of date when it arrives.
  for (let round = 0; round < 8; round++) {
    await expect.poll(() => delayedResponses.length).toBeGreaterThan(0);
    data.insert(2005, [`New ${round}`]);
    data.remove(2, 1);
    delayedResponses.shift()?.(true);
    // Outdated rows are better than none.
    await expect.poll(() => textAt(grid, 70, 300)).toMatch(/\/0$/);
  }
  await expect.poll(() => delayedResponses.length).toBeGreaterThan(0);
  // The failures that follow are intended, so their messages are kept out of the log.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  while (delayedResponses.length > 0) delayedResponses.shift()?.(false);
  // However many requests have failed, the user gets a single message with one button to retry.
  await expect.poll(() => grid.querySelectorAll('[role="alert"] button').length).toBe(1);
  log.mockRestore();
  data.wait = async () => {};
  // Releases requests made since the failure. Those made from now on don't wait any more.
  while (delayedResponses.length > 0) delayedResponses.shift()?.(true);
  grid.querySelector<HTMLElement>('[role="alert"] button')?.click();
  await page.settle();
  // Rows above the view were removed, so the first visible row is worked out from the scroll
  // position instead of being assumed to be 2000.
  const first = Math.round(bodyOf(grid).scrollTop / 30);
  expect(textsInColumn(grid, 12)).toEqual(data.names.slice(first, first + 12).map((name) => `${name}/0`));
});

it('draws a merged cell as one cell, wherever the user scrolls from', async () => {
  const data = new CellProvider(namesOf(10_000));
  // The cell covers rows 20 to 79 and columns 1 and 2, more than fits into the view, so its start
  // is often not drawn.
  data.merged = [{ rowIndex: 20, rowExtent: 60, columnIndex: 1, columnExtent: 2, data: 'Merged' }];
  const grid = await showGrid(page, { data });
  const merged = () => [...grid.querySelectorAll('.kx-datagrid-cell')].filter((cell) => cell.textContent === 'Merged');
  // At 30 pixels a row, the view starts at rows 30, 50, 2000, 70, 50 and 30. The cell is thus
  // reached from above, from far away and from below.
  for (const top of [900, 1500, 60_000, 2100, 1500, 900]) {
    await scroll(grid, { top });
    await page.settle();
    // The position is part of the comparison, so that a failure tells where it happened.
    expect([top, merged().length]).toEqual([top, top === 60_000 ? 0 : 1]);
    // The point is in the second row of the view and in the second column of the cell, so the cell
    // has to cover both columns.
    if (top < 60_000) expect(textAt(grid, 270, 55 + 30)).toBe('Merged');
  }
});

it('does not move the field that the user is in when the first visible row is removed', async () => {
  const rows = observableArray(Array.from({ length: 100 }, (_, id) => ({ id })));
  const renderer = ({ data }: CellContext) =>
    Object.assign(document.createElement('input'), { ariaLabel: String(data) });
  const grid = await showGrid(page, {
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    cell: { renderer, style: 'height: 30px' },
  });
  await scroll(grid, { top: 300 });
  await page.settle();
  const field = page.find('[aria-label="15"]');
  await userEvent.click(field);
  const findTop = () => Math.round(field.getBoundingClientRect().top);
  const before = findTop();
  // The view starts at 300 pixels, which is row 10, so this removes the first visible row.
  rows.value = rows.value.toSpliced(10, 1);
  // The field must not jump even for a moment, so its position is sampled until the page has
  // settled, not just at the end.
  const settled = page.settle().then(() => true);
  const tops = new Set<number>();
  // The timer wins the race with `false` every 20 milliseconds and leads to another sample.
  // `settled` gives `true` and ends the loop.
  do tops.add(findTop());
  while (!(await Promise.race([settled, new Promise<false>((resolve) => setTimeout(resolve, 20, false))])));
  // The set has a single entry if all samples agree, and it must be the position before the
  // change.
  expect([...tops]).toEqual([before]);
});

it('F2 reaches the controls of the active cell, even if its row has moved out of view', async () => {
  const rows = observableArray(Array.from({ length: 1000 }, (_, id) => ({ id })));
  const renderer = ({ data }: CellContext) => {
    const content = document.createElement('span');
    content.innerHTML = `Row ${data} <button>Call ${data}</button>`;
    return content;
  };
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, cell: { renderer, style: 'height: 30px; width: 200px' } });
  await scroll(grid, { top: 15_000 });
  await page.settle();
  // Clicks near the start edge of the cell, so that the cell becomes active without its button
  // being pressed.
  await userEvent.click(page.find('.kx-datagrid-cell:has(button)'), { position: { x: 8, y: 15 } });
  const key = grid.currentCell?.type === 'cell' ? grid.currentCell.keys?.row : undefined;
  // Moves the active row to the start, about 500 rows above the view, so its cell and button have
  // to be drawn again before F2 can reach them.
  rows.value = [...rows.value.filter(({ id }) => id === key), ...rows.value.filter(({ id }) => id !== key)];
  await page.settle();
  await userEvent.keyboard('{F2}');
  await expect.poll(() => document.activeElement?.textContent).toBe(`Call ${key}`);
});

/** Rows in two groups, by the first letter of their names. */
function createGroupedProvider(): CellProvider {
  const data = new CellProvider([...namesOf(5, 'A'), ...namesOf(50, 'B')]);
  // Keeps the original method before it's replaced below. Calling `data.fetchByOffset` inside the
  // replacement would call itself without end.
  const fetch = data.fetchByOffset.bind(data);
  data.fetchByOffset = async (request) => {
    const answer = await fetch(request);
    const letters = data.names.map((name) => name.charAt(0));
    // A group starts where the letter differs from the one before. For A, A, B that is at 0 and 2.
    // The first row has none before it, so it starts a group.
    const starts = letters.flatMap((letter, index) => (letter === letters[index - 1] ? [] : [index]));
    const groups = starts.map((index, at) => {
      // A group reaches to the start of the next one, and the last group to the end. With 5 and 50
      // rows, the starts 0 and 5 give extents of 5 and 50.
      return { index, extent: (starts[at + 1] ?? letters.length) - index, data: letters[index] };
    });
    // The headers of the rows move one level inwards to make room for the groups.
    const rows = answer.results.rowHeader?.map((header) => ({ ...header, level: 1 })) ?? [];
    return { ...answer, results: { ...answer.results, rowHeader: [...groups, ...rows] } };
  };
  return data;
}

it('moves groups together with their rows', async () => {
  const data = createGroupedProvider();
  const grid = await showGrid(page, { data });
  // Removes A1 and A2. Group A gets smaller, group B moves up as a whole, and the removed cells
  // fade out.
  const motionsOfRemoval = await motionsAfter(() => data.remove(1, 2));
  expect(motionsOfRemoval).toEqual(
    expect.arrayContaining(['A blockSize', 'B transform', 'B1 transform', 'B1/0 transform', 'A1/0 opacity']),
  );
  const motionsOfInsertion = await motionsAfter(() => data.insert(1, ['A new']));
  expect(motionsOfInsertion).toEqual(
    expect.arrayContaining(['A blockSize', 'B transform', 'B1/0 transform', 'A new/0 opacity,zIndex']),
  );
  // The groups take the place at the start edge, so 70 pixels from it are the row headers, whose
  // texts have no column number.
  expect(textsInColumn(grid, 5)).toEqual(['A0', 'A new', 'A3', 'A4', 'B0']);
  expect(grid.getAnimations({ subtree: true })).toEqual([]);
});

it('adds a row that is inserted between two groups to the right group, even while the user is editing', async () => {
  const data = createGroupedProvider();
  const renderer = () => document.createElement('input');
  const grid = await showGrid(page, { data, editMode: 'cellEdit', cell: { renderer } });
  clickAt(grid, 170, 55);
  await page.settle();
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', bubbles: true }));
  // Position 5 is the border between A4 and B0. The position alone doesn't tell the group, which
  // follows from the provider's headers.
  data.insert(5, ['A5']);
  await page.settle();
  expect(textsInColumn(grid, 7, 70)).toEqual(['A0', 'A1', 'A2', 'A3', 'A4', 'A5', 'B0']);
  // The first group must have grown to six rows. Its header is read at the start edge, beside
  // every row.
  expect(textsInColumn(grid, 7, 10)).toEqual(['A', 'A', 'A', 'A', 'A', 'A', 'B']);
});

it('splits and joins groups when rows are inserted and removed, and when all rows are replaced', async () => {
  const data = createGroupedProvider();
  const grid = await showGrid(page, { data });
  const groups = () => textsInColumn(grid, 10, 10).join('');
  const count = () => [...grid.querySelectorAll('.kx-datagrid-row-header-cell')].filter(isGroup).length;
  // The names of rows have at least two characters, those of groups just one.
  const isGroup = ({ textContent }: Element) => textContent.length === 1;
  data.insert(2, ['C0', 'C1']);
  await page.settle();
  // C0 and C1 split group A. It needs a second header after them, which makes four: A, C, A and B.
  expect([groups(), count()]).toEqual(['AACCAAABBB', 4]);
  data.remove(2, 2);
  await page.settle();
  // Nothing is left between the two parts of A, so they must share one header again.
  expect([groups(), count()]).toEqual(['AAAAABBBBB', 2]);
  // Replaces the names without reporting single changes. The refresh event below makes the grid
  // fetch them all again.
  data.names = [...namesOf(2, 'B'), ...namesOf(2, 'D'), ...namesOf(50, 'A')];
  data.dispatchEvent(new DataGridProviderRefreshEvent());
  await page.settle();
  expect([groups(), count()]).toEqual(['BBDDAAAAAA', 3]);
  data.remove(2, 2);
  await page.settle();
  expect([groups(), count()]).toEqual(['BBAAAAAAAA', 2]);
  // Two separate groups become one when no rows are left between them.
  data.names = [...namesOf(4, 'A'), ...namesOf(2, 'B'), ...namesOf(50, 'A')];
  data.dispatchEvent(new DataGridProviderRefreshEvent());
  await page.settle();
  expect([groups(), count()]).toEqual(['AAAABBAAAA', 3]);
  // Removes A3, B0 and B1: the end of the first group together with the whole one in the middle.
  data.remove(3, 3);
  await page.settle();
  expect([groups(), count()]).toEqual(['AAAAAAAAAA', 1]);
});

it('keeps cells aligned with their headers when inserted rows have a different height', async () => {
  const style = ({ index }: HeaderContext) => `width: 60px; height: ${index === 0 ? 90 : 30}px`;
  const { data, grid } = await showProvider({ header: { row: { style } } });
  data.insert(4, ['New', 'Newer']);
  await page.settle();
  // Collects the distinct tops. The sets are equal only if every row of cells has a header at the
  // same height and the other way round, however many columns there are.
  const topsOf = (kind: string) =>
    new Set([...grid.querySelectorAll(`.kx-datagrid-${kind}`)].map((each) => each.getBoundingClientRect().top));
  expect(topsOf('cell')).toEqual(topsOf('row-header-cell'));
});

it('does not scroll when an active cell that is out of view moves or is removed', async () => {
  const { data, grid } = await showProvider();
  const body = bodyOf(grid);
  clickAt(grid, 170, 55 + 5 * 30);
  await page.settle();
  // The previous rows are still drawn when the change arrives.
  const hasScrolled = new Promise((resolve) => body.addEventListener('scroll', resolve, { once: true }));
  body.scrollTop = 60_000;
  await hasScrolled;
  data.insert(9000, ['Far off']);
  await page.settle();
  // The view starts at row 2000, so neither the insertion at 9000 nor the active cell in row 5 may
  // move it.
  expect([body.scrollTop, textAt(grid, 70, 55)]).toEqual([60_000, 'R2000/0']);
  data.dispatchEvent(new DataGridProviderRefreshEvent());
  await page.settle();
  expect([body.scrollTop, textAt(grid, 70, 55)]).toEqual([60_000, 'R2000/0']);
  expect(grid.currentCell).toMatchObject({ indexes: { row: 5, column: 1 } });
  data.remove(5, 1);
  await page.settle();
  // One row less is above the view. The scroll position shrinks by its 30 pixels, and the same
  // rows stay visible.
  expect([body.scrollTop, textAt(grid, 70, 55)]).toEqual([60_000 - 30, 'R2000/0']);
  // The removed cell was out of view, so no neighbour becomes active in its place. That would have
  // scrolled the grid to it.
  expect(grid.currentCell).toBeNull();
});

it('shows the last of several changes, and fetches only the changed rows', async () => {
  const data = new NumberSource(1000, 4);
  const grid = await showGrid(page, { data });
  const change = (row: number, id: number) => {
    Object.assign(data.rows[row] ?? {}, { id });
    const keys = { row, column: null };
    // Column -1 and a null key mean that the whole row has changed, not a single cell.
    data.handleEvent('change', { source: data, operation: 'update', keys, indexes: { row, column: -1 } });
  };
  data.requests.length = 0;
  const delayedResponses: (() => void)[] = [];
  data.respond = (send) => delayedResponses.push(send);
  change(3, 3001);
  await expect.poll(() => delayedResponses.length).toBe(1);
  // Row 3 changes again while its first request is in flight, so the response to that request
  // isn't enough.
  change(3, 3002);
  change(6, 6002);
  delayedResponses.shift()?.();
  await expect.poll(() => delayedResponses.length).toBe(1);
  delayedResponses.shift()?.();
  await page.settle();
  expect(textsInColumn(grid, 7)).toEqual(['0/0', '1/0', '2/0', '3002/0', '4/0', '5/0', '6002/0']);
  expect(textsInColumn(grid, 7, 10)).toEqual(['0', '1', '2', '3002', '4', '5', '6002']);
  // The first request is for row 3 alone. The second covers the rows from 3 to 6 in one go, hence
  // 4 rows from 3, and includes both later changes.
  expect(data.requests.map(({ row }) => row)).toEqual([
    [3, 1],
    [3, 4],
  ]);
});

it('shows the new content of a cell that changes while the rows that the user has scrolled to are on their way', async () => {
  const { data, grid } = await showProvider();
  const sent = new Deferred<void>();
  // The result is read first and held back afterwards, so it has the old name of row 101. The
  // method is taken from the prototype, because the one on `data` is the spy itself.
  const fetch = vi.spyOn(data, 'fetchByOffset').mockImplementation(async (request) => {
    const result = await CellProvider.prototype.fetchByOffset.call(data, request);
    await sent.promise;
    return result;
  });
  await scroll(grid, { top: 3000 });
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled());
  // Row 101 is the second row at the new position, so its old content is on the way when it
  // changes.
  data.rename(101, 'New');
  sent.resolve();
  await expect.poll(() => grid.querySelector('.kx-datagrid-databody')?.textContent).toContain('New/0');
});

it('updates a cell whose context menu is open, even if its row moves', async () => {
  const rows = observableArray(namesOf(9).map((id) => ({ id, city: 'Cork' })));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid(page, { data, header: { column: { sortable: 'enable' } } });
  const cellOf = (text: string) =>
    [...grid.querySelectorAll('.kx-datagrid-cell')].filter(({ textContent }) => textContent === text);
  await userEvent.click(cellOf('Cork')[0] ?? grid, { button: 'right' });
  await page.settle();
  // The menu takes the focus when it opens, so a focused element inside it means that it's still
  // open.
  const isMenuOpen = () => document.activeElement?.closest('kx-menu') !== null;
  expect(isMenuOpen()).toBe(true);
  rows.value = rows.value.with(0, { id: 'R0', city: 'Kerry' });
  await expect.poll(() => cellOf('Kerry').length).toBe(1);
  // The row gets new content and moves to the end in a single change, while the menu belongs to
  // its cell.
  rows.value = [...rows.value.slice(1), { id: 'R0', city: 'Mayo' }];
  await expect.poll(() => cellOf('Mayo').length).toBe(1);
  // The old text must be gone from both the old and the new place, and the menu must not have
  // closed.
  expect([cellOf('Kerry').length, isMenuOpen()]).toEqual([0, true]);
});

it('scrolls to a row that the user adds, but not to rows of other users', async () => {
  const rows = new ObservableArray(namesOf(500).map((name) => ({ name })));
  const grid = await showGrid(page, { data: new ArrayDataGridDataSource(rows) });
  // This change doesn't come from a click or key, so the grid takes it for that of another user
  // and stays where it is.
  rows.splice(300, 0, { name: 'Of another user' });
  await page.settle();
  expect(bodyOf(grid).scrollTop).toBe(0);
  const button = document.createElement('button');
  // Here the row is added inside a click handler, which marks it as the user's own.
  button.onclick = () => rows.splice(400, 0, { name: 'New' });
  page.host.append(button);
  button.click();
  await page.settle();
  expect(textsInColumn(grid, 20, 20)).toContain('New');
  const { scrollTop } = bodyOf(grid);
  // Replacing a row counts as a removal and an insertion. It must not look like a new row of the
  // user.
  rows.splice(3, 1, { name: 'Changed' });
  await page.settle();
  expect(bodyOf(grid).scrollTop).toBe(scrollTop);
});

it('starts at the first row when the source switches to another page of data', async () => {
  const rows = new NumberSource(100, 4);
  const data = new PagingDataGridDataSource(rows);
  await data.setPage(0, { pageSize: 40 });
  const grid = await showGrid(page, { data });
  await scroll(grid, { top: 600 });
  await page.settle();
  const ready = vi.fn<() => void>();
  grid.addEventListener('kxReady', ready);
  await data.setPage(1);
  await page.settle();
  // Pages have 40 rows, so the second one starts with row 40. The previous scroll position, 600,
  // belonged to the first page.
  expect([textAt(grid, 70, 55), bodyOf(grid).scrollTop]).toEqual(['40/0', 0]);
  // The switch may take several steps inside, but the application is told once that the grid is
  // ready.
  expect(ready).toHaveBeenCalledOnce();
});

it('keeps the same row active when the source moves it', async () => {
  const data = new ArrayDataGridDataSource(namesOf(200).map((name) => ({ name, note: `About ${name}` })));
  const grid = await showGrid(page, { data });
  clickAt(grid, 50, 55 + 2 * 30);
  await page.settle();
  const key = grid.currentCell?.type === 'cell' ? grid.currentCell.keys?.row : undefined;
  // The row is put before the one at index 9. It leaves index 2 first, which moves that one to 8,
  // so R2 ends up at 8.
  data.move(key, data.rows[9] && data.getRowKey(data.rows[9]));
  await page.settle();
  expect(grid.currentCell).toMatchObject({ indexes: { row: 8 }, keys: { row: key } });
  expect(document.activeElement?.textContent).toBe('R2');
  // Out of view, no other cell must look active.
  data.move(key, data.rows[190] && data.getRowKey(data.rows[190]));
  await page.settle();
  expect(grid.currentCell).toMatchObject({ indexes: { row: 189 }, keys: { row: key } });
  // The cell of the active row isn't drawn, so the body holds the focus in its stead and keys
  // still reach the grid.
  expect(document.activeElement).toBe(bodyOf(grid));
});

it('keeps the text that a user is typing when the row changes, moves or is fetched again', async () => {
  const rows = observableArray(['a', 'b', 'c'].map((note, id) => ({ id, note })));
  const renderer = ({ data }: CellContext) => ({
    insert: Object.assign(document.createElement('input'), { value: String(data) }),
  });
  const makeProvider = () => new ArrayDataProvider(rows, { keyAttributes: 'id' });
  let data = makeProvider();
  const grid = await showGrid(page, { data, cell: { renderer } });
  // Each row has two fields, for `id` and `note`, so the second one is the note of row 0, with the
  // text `a`.
  const field = grid.querySelectorAll('input')[1];
  const changes = [
    () => {
      rows.value = rows.value.map((row) => (row.id === 0 ? { ...row, note: 'new' } : row));
    },
    () => {
      rows.value = rows.value.toReversed();
    },
    () => data.dispatchEvent(new DataProviderRefreshEvent()),
    () => {
      data = makeProvider();
      grid.data = data;
    },
    () => {
      rows.value = [...Array.from({ length: 60 }, (_none, at) => ({ id: at + 100, note: '' })), ...rows.value];
    },
  ];
  field?.focus();
  // The digits count the steps: 0 is typed before the first change, and each change is followed by
  // the next number. A missing digit tells which change has lost the field or its focus.
  await userEvent.keyboard('{End}0');
  for (const [at, change] of changes.entries()) {
    change();
    await page.settle();
    await userEvent.keyboard(String(at + 1));
  }
  // The same element must still have the focus. A new field with the same text would have lost the
  // caret.
  expect([document.activeElement === field, field?.value]).toEqual([true, 'a012345']);
  rows.value = [...rows.value, ...Array.from({ length: 60 }, (_none, at) => ({ id: at + 9, note: '' }))];
  await page.settle();
  // The row moves out of view.
  rows.value = [...rows.value.filter(({ id }) => id > 0), { id: 0, note: 'new' }];
  await page.settle();
  await userEvent.keyboard('6');
  // The row moves again, while all rows are fetched again.
  rows.value = [...rows.value.slice(-1), ...rows.value.slice(0, -1)];
  // The move hasn't been drawn yet when the refresh comes, so the grid has to find the row of the
  // focused field in newly fetched data.
  data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  await userEvent.keyboard('7');
  expect([document.activeElement === field, field?.value]).toEqual([true, 'a01234567']);
  // Leaves the three original rows, now in the order 0, 2, 1.
  rows.value = rows.value.filter(({ id }) => id < 9);
  await page.settle();
  // The field shows its typed text as long as it has the focus. After that, it may show the data
  // again, in which the note is `new`.
  field?.blur();
  // Sorts by position on the screen, row by row, since elements of moved rows needn't be in that
  // order in the document. A row's 30 pixels weigh 3000, more than the distance between the
  // columns.
  const distanceOf = (element: Element) => {
    const { left, top } = element.getBoundingClientRect();
    return left + 100 * top;
  };
  const texts = () =>
    [...grid.querySelectorAll('input')]
      .sort((one, other) => distanceOf(one) - distanceOf(other))
      .map(({ value }) => value);
  await expect.poll(texts).toEqual(['0', 'new', '2', 'c', '1', 'b']);
  rows.value = rows.value.slice(1);
  grid.querySelector('input')?.focus();
  // Follows at once, without letting the page settle, so a field has just got the focus when its
  // row is removed or about to be.
  rows.value = rows.value.slice(1);
  await page.settle();
  // One of the three rows is left, with its two fields.
  expect(grid.querySelectorAll('input')).toHaveLength(2);
});

it('keeps a text that is not saved yet until its row is removed', async () => {
  const noteOf = (id: number) => ({ id, amount: 10, note: '' });
  const rows = observableArray(Array.from({ length: 300 }, (_none, id) => noteOf(id)));
  const renderer = ({ data, keys }: CellContext) => ({
    insert:
      keys?.column === 'note'
        ? Object.assign(document.createElement('input'), { value: String(data), ariaLabel: `Note ${keys.row}` })
        : String(data),
  });
  const makeProvider = () => new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const data = makeProvider();
  const grid = await showGrid(page, { data, cell: { renderer } });
  // Lists the fields that have a text, by their labels. All notes in the data are empty, so a text
  // can only have been typed.
  const getNotes = () =>
    [...grid.querySelectorAll('input')].flatMap(({ ariaLabel, value }) => (value ? [`${ariaLabel}: ${value}`] : []));
  await userEvent.type(page.find('[aria-label="Note 2"]'), 'typed');
  // Takes the focus out of the field. The text isn't written to `rows`, so from now on only the
  // grid can keep it.
  await userEvent.click(page.find('.kx-datagrid-cell'));
  const changes = [
    () => {
      rows.value = rows.value.map((row) => ({ ...row, amount: 20 }));
    },
    () => {
      // Reverses the first five rows. Row 2 is in the middle and keeps its position while all its
      // neighbours change theirs.
      rows.value = rows.value.toSpliced(0, 5, ...rows.value.slice(0, 5).reverse());
    },
    () => data.dispatchEvent(new DataProviderRefreshEvent()),
    () => {
      // The new provider reads the same observable array, so its rows are still the same records.
      grid.data = makeProvider();
    },
    () => page.host.append(grid),
    async () => {
      // Row 2 isn't drawn here. Its text has to survive without a field, through two rounds of new
      // records and new providers.
      await scroll(grid, { top: 6000 });
      await page.settle();
      expect(getNotes()).toEqual([]);
      for (const amount of [25, 26]) {
        rows.value = rows.value.map((row) => ({ ...row, amount }));
        grid.data = makeProvider();
        await page.settle();
      }
      await scroll(grid, { top: 0 });
    },
  ];
  for (const [at, change] of changes.entries()) {
    await change();
    await page.settle();
    // The index of the change is compared as well, so that a failure tells which one has lost the
    // text.
    expect([at, ...getNotes()]).toEqual([at, 'Note 2: typed']);
  }
  rows.value = rows.value.filter(({ id }) => id !== 2);
  await page.settle();
  // Adds a row with the same key again. It's a new record for the user, so the text that belonged
  // to the removed one must not come back.
  rows.value = [noteOf(2), ...rows.value];
  await page.settle();
  expect(getNotes()).toEqual([]);
  await userEvent.type(page.find('[aria-label="Note 3"]'), 'typed');
  await userEvent.click(page.find('.kx-datagrid-cell'));
  // Other data may have the same keys for other records.
  await scroll(grid, { top: 6000 });
  await page.settle();
  // This provider has an array of its own instead of the shared observable one. Though the keys
  // are the same, the typed text must not appear in its rows.
  grid.data = new ArrayDataProvider(
    rows.value.map((row) => ({ ...row, amount: 30 })),
    { keyAttributes: 'id' },
  );
  await page.settle();
  await scroll(grid, { top: 0 });
  await page.settle();
  expect(getNotes()).toEqual([]);
});
