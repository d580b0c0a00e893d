/*
 * Drives a `kx-data-grid` in a browser with real key presses and compares its current cell,
 * selection, edit mode, fields and written values with what the keys should lead to. The helpers
 * put a grid on the test page, let it settle and focus it, then turn its state into short strings.
 * Most steps go through `press`, which waits for the page afterwards; tests about timing send keys
 * directly, so that they arrive while fetching or drawing is still going on. Editing is observed
 * in `kxBeforeEditEnd` listeners, where the field can still be read.
 */
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import type { CellContext } from 'kxs/kxdatagrid';
import 'kxs/kxdatagrid';
import 'kxs/kxinputnumber';
import 'kxs/kxinputtext';
import { ObservableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NumberSource, showGrid as showNumbers } from './datagrid.testing.ts';

type Grid = HTMLElementTagNameMap['kx-data-grid'];

const page = useTestPage();

/** Shows a grid with five columns. In each line, "x" is a filled cell and "." an empty one. */
async function showGrid(lines: readonly string[], options: Partial<Grid> = {}): Promise<Grid> {
  const columns = ['a', 'b', 'c', 'd', 'e'];
  // A filled cell holds its column name and row id, so "x" at the start of the second line becomes
  // "a1". Positions past the end of a short line come out empty as well.
  const rows = lines.map((line, id) => ({
    id,
    ...Object.fromEntries(columns.map((name, at) => [name, line[at] === 'x' ? name + id : ''])),
  }));
  const data = new ArrayDataGridDataSource(rows, { columns, rowHeader: 'id' });
  const grid = Object.assign(document.createElement('kx-data-grid'), { data, ...options });
  page.host.append(grid);
  await page.settle();
  // The grid is focused only after it has been drawn, and the second wait lets its reaction to the
  // focus finish before a test sends keys.
  grid.focus();
  await page.settle();
  return grid;
}

/**
 * Waits once after the whole sequence, not between the keys. Split a sequence into several calls
 * where the grid has to settle in between.
 */
async function press(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await page.settle();
}

/**
 * Gives "row,column" for a cell, and type and axis for anything else, such as "header column". The
 * index of a header is left out, so moving between two column headers doesn't change the result.
 */
const placeOf = ({ currentCell }: Grid) =>
  currentCell?.type === 'cell'
    ? `${currentCell.indexes?.row},${currentCell.indexes?.column}`
    : `${currentCell?.type} ${currentCell?.axis}`;

/** Returns the text that a screen reader reads out for the focused element. */
const announcement = () =>
  (document.activeElement?.getAttribute('aria-labelledby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join('');

/**
 * Each range becomes "start row,start column,end row,end column". An end index of -1 stands for an
 * open end: "0,0,0,-1" is the whole first row.
 */
const rangesOf = ({ selection }: Grid) =>
  selection?.map(({ startIndex, endIndex }) =>
    [startIndex?.row, startIndex?.column, endIndex?.row, endIndex?.column].join(),
  );

/** Renders a text field of this framework while the cell is being edited. */
function renderField({ mode, data, parentElement }: CellContext): void {
  if (mode !== 'edit') parentElement.append(String(data));
  else parentElement.append(Object.assign(document.createElement('kx-input-text'), { value: String(data) }));
}

const editable = { editMode: 'cellNavigation', cell: { renderer: renderField } } as const;
/**
 * Finds the native input, also inside a `kx-input-text`. Null means that no cell shows a field,
 * which the tests use as the sign that editing has ended.
 */
const fieldIn = (grid: Grid) => grid.querySelector<HTMLInputElement>('.kx-datagrid-cell input');

it('keys lead to the ends of rows, columns, data and runs of filled cells, and to headers', async () => {
  const grid = await showGrid(['xxx.x', 'xxxxx', 'x....', '.x...', 'xxxxx']);
  const path: unknown[] = [placeOf(grid)];
  // Control with an arrow stops at the edge of a run of filled cells, or jumps over a gap. From
  // 0,0 in "xxx.x" it goes to 0,2 and then to 0,4. Upwards from 4,0 it skips the empty cell in row
  // 3 and lands on 2,0.
  for (const keys of [
    '{Control>}{ArrowRight}{/Control}',
    '{Control>}{ArrowRight}{/Control}',
    '{Control>}{ArrowDown}{/Control}',
    '{Home}',
    '{Alt>}{PageDown}{/Alt}',
    '{Control>}{ArrowUp}{/Control}',
    '{Control>}{End}{/Control}',
    '{Control>}{Home}{/Control}',
    '{Control>}{Alt>}{ArrowUp}{/Alt}{/Control}',
    '{End}',
    '{ArrowDown}',
    '{Control>}{Alt>}{ArrowLeft}{/Alt}{/Control}',
  ]) {
    await press(keys);
    path.push(placeOf(grid));
  }
  // The two equal header entries are the first and the last column header. That End did move shows
  // only in the next entry: ArrowDown leads to 0,4 instead of 0,0.
  expect(path).toEqual([
    ...['0,0', '0,2', '0,4', '1,4', '1,0', '4,0', '2,0', '4,4', '0,0'],
    ...['header column', 'header column', '0,4', 'header row'],
  ]);
});

it('selects ranges, whole rows and columns, and several separate ranges', async () => {
  const grid = await showGrid(['xxxxx', 'xxxxx', 'xxxxx', 'xxxxx'], { selectionMode: { cell: 'multiple' } });
  // ArrowDown moves to 1,0, and the keys with Shift extend the range from there to 2,1. The
  // current cell stays at 1,0, which is where the next keys start.
  await press('{ArrowDown}{Shift>}{ArrowDown}{ArrowRight}{/Shift}');
  expect(rangesOf(grid)).toEqual(['1,0,2,1']);
  // Shift+F8 keeps the first range while the arrows move on. Three steps from 1,0 lead to 1,3,
  // where a second range begins.
  await press('{Shift>}{F8}{/Shift}{ArrowRight}{ArrowRight}{ArrowRight}{Shift>}{ArrowDown}{/Shift}');
  expect(rangesOf(grid)).toEqual(['1,0,2,1', '1,3,2,3']);
  // After the second Shift+F8, the selected row replaces both earlier ranges instead of joining
  // them.
  await press('{Shift>}{F8}{/Shift}{ArrowUp}{Shift>} {/Shift}');
  expect([rangesOf(grid), grid.textContent]).toEqual([['0,0,0,-1'], expect.stringContaining('Row 1 selected')]);
  // With the whole row already selected, Control+Space extends the selection to everything, so
  // both ends are open.
  await press('{Control>} {/Control}');
  expect(rangesOf(grid)).toEqual(['0,0,-1,-1']);
  // Moves to column 2, then to its header, and selects the column with Space. Shift+ArrowLeft adds
  // column 1, and the range still starts with the smaller index.
  await press('{ArrowLeft}{Control>}{Alt>}{ArrowUp}{/Alt}{/Control} {Shift>}{ArrowLeft}{/Shift}');
  expect(rangesOf(grid)).toEqual(['0,1,-1,2']);
});

it('typing overwrites a cell, Enter and Tab go to the next one, and Escape cancels the current edit', async () => {
  const grid = await showGrid(['xxxxx', 'xxxxx', 'xxxxx'], editable);
  const events: unknown[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    if (event instanceof CustomEvent) events.push([event.detail.cellContext.indexes, event.detail.cancelEdit]);
  });
  // In "cellNavigation" mode a letter neither opens a field nor changes the mode. Enter has to
  // start editing first.
  await press('q');
  expect([fieldIn(grid), grid.editMode]).toEqual([null, 'cellNavigation']);
  await press('{Enter}new');
  expect([fieldIn(grid)?.value, grid.editMode]).toEqual(['new', 'cellEdit']);
  // Enter ends the edit and moves down to 1,0. F2 opens the field with its present text, so "er"
  // is appended to "a1", whereas typing without F2 would replace it.
  await press('{Enter}{F2}er');
  expect([placeOf(grid), fieldIn(grid)?.value]).toEqual(['1,0', 'a1er']);
  await press('{Tab}');
  expect([placeOf(grid), fieldIn(grid)]).toEqual(['1,1', null]);
  // Only one event with `cancelEdit` set is expected for this cell, although Escape is pressed
  // twice; afterwards the grid is back in "cellNavigation" mode.
  await press('z{Escape}{Escape}');
  expect([placeOf(grid), grid.editMode]).toEqual(['1,1', 'cellNavigation']);
  expect(events).toEqual([
    [{ row: 0, column: 0 }, false],
    [{ row: 1, column: 0 }, false],
    [{ row: 1, column: 1 }, true],
  ]);
});

it('writes each value into its cell, even if fields open late and the page is busy with something else', async () => {
  const fields: (() => void)[] = [];
  const written: unknown[] = [];
  const renderFieldLater = ({ mode, parentElement }: CellContext): void => {
    if (mode !== 'edit') return;
    // The busy state on the cell's own context tells the grid that the field is still to come. It
    // ends only after the input has been appended.
    const end = Context.getContext(parentElement).getBusyContext().addBusyState({ description: 'making a field' });
    fields.push(() => {
      parentElement.append(document.createElement('input'));
      end();
    });
  };
  const grid = await showGrid(['xxxxx', 'xxxxx', 'xxxxx'], {
    editMode: 'cellEdit',
    cell: { renderer: renderFieldLater },
  });
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    if (event instanceof CustomEvent) written.push([event.detail.cellContext.indexes.row, fieldIn(grid)?.value]);
  });
  // This unrelated busy state lasts until the last field is filled, so the test passes only if the
  // grid doesn't wait for the whole page. The test polls for the fields for the same reason.
  const endOther = Context.getPageContext().getBusyContext().addBusyState({ description: 'something else' });
  // All keys are sent before the first field exists. They should give "abc" in row 0 (Backspace
  // removes the "x"), "de" in row 1 (Control+A selects "xy", which is then overwritten) and "f" in
  // row 2.
  await userEvent.keyboard('abx{Backspace}c{Enter}xy{Control>}a{/Control}de{Enter}f');
  for (const row of [0, 1, 2]) {
    // The field of the next row is requested only after the previous one has opened and its keys
    // have been replayed, so the fields must be opened one at a time.
    await vi.waitFor(() => expect(fields).toHaveLength(row + 1));
    fields[row]?.();
  }
  await vi.waitFor(() => expect(fieldIn(grid)?.value).toBe('f'));
  endOther();
  // Sent when the field is already open, to check that later keys follow the replayed ones. Row 2
  // is still being edited, which is why it is missing from `written`.
  await userEvent.keyboard('g');
  expect([written, fieldIn(grid)?.value]).toEqual([
    [
      [0, 'abc'],
      [1, 'de'],
    ],
    'fg',
  ]);
});

it("typing does not overwrite the current cell when the next row can't be fetched, and continues in that row as soon as it is loaded", async () => {
  const written: unknown[] = [];
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const grid = await showGrid(
    Array.from({ length: 500 }, () => 'xxxxx'),
    editable,
  );
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    if (event instanceof CustomEvent) written.push([event.detail.cellContext.indexes.row, fieldIn(grid)?.value]);
  });
  // Replaced only after the grid has drawn its first rows, so that just the fetch of further rows
  // fails. `Object()` returns the same object but drops its static type.
  const fetch = vi.spyOn(Object(grid.data), 'fetchCells').mockImplementation((...[, callbacks]) => {
    Object(callbacks).error(new Error('No connection'));
  });
  // Cell texts such as "a24" end with the row id, so the largest number belongs to the last row
  // drawn so far. Enter in that row needs a row that has yet to be fetched.
  const last = Math.max(
    ...[...grid.querySelectorAll('.kx-datagrid-cell')].map((cell) => Number(cell.textContent?.slice(1))),
  );
  grid.currentCell = { type: 'cell', indexes: { row: last, column: 0 } };
  await page.settle();
  await press('{Enter}one{Enter}');
  // There is no row to take this text. It must not end up in the current cell, so `written` still
  // holds "one" alone.
  await press('two{Enter}');
  expect([placeOf(grid), fieldIn(grid), written]).toEqual([`${last},0`, null, [[last, 'one']]]);
  fetch.mockRestore();
  log.mockRestore();
  // Once fetching works again, the button in the error message lets the grid load the row. The
  // click takes the focus along, hence the call of `focus` before typing.
  grid.querySelector<HTMLElement>('[role="alert"] button')?.click();
  await page.settle();
  grid.focus();
  await press('three{Enter}');
  expect(written.slice(1)).toEqual([[last + 1, 'three']]);
});

it('lets fields commit their value before the application reads it', async () => {
  const written: unknown[] = [];
  const grid = await showGrid(['xxxxx'], {
    editMode: 'cellEdit',
    cell: {
      renderer: ({ mode, parentElement }) => {
        if (mode === 'edit')
          parentElement.append(Object.assign(document.createElement('kx-input-number'), { value: 12 }));
      },
    },
  });
  // Reads the value of the component, not the text of its input. It is the number 7 only if the
  // field has committed the typed text before the event fires.
  grid.addEventListener('kxBeforeEditEnd', () => written.push(grid.querySelector('kx-input-number')?.value));
  await press('7{Tab}');
  expect([written, placeOf(grid)]).toEqual([[7], '0,1']);
  // The value is also committed if the application redraws the grid in the meantime.
  await press('8');
  // The check follows without waiting, so `refresh` itself has to commit the 8 before it returns.
  grid.refresh();
  expect(written).toEqual([7, 8]);
  await page.settle();
});

it("keeps the field of an edited row that moves, and doesn't write into another row when the edited one is removed", async () => {
  const people = new ObservableArray(['Ada', 'Ben', 'Cleo', 'Dan'].map((name, id) => ({ id, name })));
  const renderInput = ({ mode, data, parentElement }: CellContext): void => {
    const value = String(data);
    parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value }) : value);
  };
  const data = new ArrayDataProvider(people, { keyAttributes: 'id' });
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data,
    ...{ editMode: 'cellEdit', cell: { renderer: renderInput } },
  });
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    // The person is looked up by row key, not by index, so the name reaches the right one even
    // after the rows have changed places.
    const { keys, parentElement } = event.detail.cellContext;
    const name = parentElement.querySelector('input').value;
    people.value = people.peek().map((each) => (each.id === keys.row ? { ...each, name } : each));
  });
  const names = () => people.peek().map(({ name }) => name);
  page.host.append(grid);
  await page.settle();
  grid.focus();
  await press('{ArrowRight}El');
  const field = document.activeElement;
  people.value = people.peek().toReversed();
  await page.settle();
  // Comparing the elements themselves shows that the input was moved along with its row. A newly
  // created one would lose the caret and any unfinished input.
  expect([document.activeElement === field, field?.localName]).toEqual([true, 'input']);
  await press('la{Enter}');
  expect(names()).toEqual(['Dan', 'Cleo', 'Ben', 'Ella']);
  // The user is faster than the data.
  await press('{Control>}{End}{/Control}Em');
  // Bound before the spy is installed. Otherwise the slow version would call itself instead of the
  // real method.
  const fetchByOffset = data.fetchByOffset.bind(data);
  const slowDown = () =>
    vi.spyOn(data, 'fetchByOffset').mockImplementation(async (parameters) => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      return fetchByOffset(parameters);
    });
  const slowFetch = slowDown();
  // A new order arrives every 100 ms while each fetch takes 300 ms, so the fetches overlap. Three
  // reversals equal one: the edited row goes from last to first, and "Em" plus "ma" gives "Emma"
  // there.
  for (let count = 0; count < 3; count++) {
    people.value = people.peek().toReversed();
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  await press('ma{Enter}');
  slowFetch.mockRestore();
  expect(names()).toEqual(['Emma', 'Ben', 'Cleo', 'Dan']);
  people.value = people.peek().toReversed();
  await page.settle();
  await press('{Control>}{Home}{/Control}{ArrowRight}Fi');
  // Removes Dan, whose name is being edited. The keys that follow must not reach Cleo, who moves
  // up into his place, and the grid leaves edit mode.
  people.splice(0, 1);
  await page.settle();
  await press('nn');
  expect([names(), grid.editMode]).toEqual([['Cleo', 'Ben', 'Emma'], 'cellNavigation']);
  // The row is removed just before the user types.
  grid.editMode = 'cellEdit';
  await press('{Control>}{Home}{/Control}{ArrowRight}');
  // Without a wait after the removal, the keys arrive while the grid may still show Cleo. "Hal"
  // must be dropped rather than written to Ben.
  people.splice(0, 1);
  await press('Hal{Enter}');
  expect(names()).toEqual(['Ben', 'Emma']);
  // The row moves far out of view.
  grid.editMode = 'cellEdit';
  people.value = Array.from({ length: 99 }, (_none, id) => ({ id, name: `Person ${id}` }));
  await page.settle();
  await press('{Control>}{Home}{/Control}{ArrowRight}Gi');
  // Moves the first of 99 rows to the end, where it is no longer drawn. The rest of the name still
  // has to arrive in it.
  people.value = [...people.peek().slice(1), ...people.peek().slice(0, 1)];
  await page.settle();
  await press('na{Enter}');
  expect(names().at(-1)).toBe('Gina');
  // The user leaves the grid before the row is drawn at its new place.
  await press('{Control>}{Home}{/Control}{ArrowRight}');
  slowDown();
  await userEvent.keyboard('Hana');
  people.value = [...people.peek().slice(1), ...people.peek().slice(0, 1)];
  // Shorter than the 300 ms of the slow fetch, so the focus leaves the grid before the moved row
  // can be drawn.
  await new Promise((resolve) => setTimeout(resolve, 50));
  const button = document.createElement('button');
  page.host.append(button);
  button.focus();
  // The value is written some time after the focus has left, so the test polls for it.
  await expect.poll(() => names().at(-1)).toBe('Hana');
});

// In both cases "Bea" is written to row 1 when the data is replaced. If that row still exists,
// editing goes on in it and "te" completes "Beate"; if not, the remaining keys are dropped and
// edit mode ends.
it.each([
  { name: 'other rows', ids: [4, 5, 6], written: ['1 Bea'], editMode: 'cellNavigation' },
  { name: 'the same rows in another order', ids: [1, 2, 0], written: ['1 Bea', '1 Beate'], editMode: 'cellEdit' },
])('writes typed text only into the row where the user began when the data is replaced by $name', async (expected) => {
  const dataOf = (ids: readonly number[]) =>
    new ArrayDataProvider(
      ids.map((id) => ({ id, name: `Person ${id}` })),
      { keyAttributes: 'id' },
    );
  const renderer = ({ mode, data, parentElement }: CellContext): void => {
    const value = String(data);
    parentElement.append(mode === 'edit' ? Object.assign(document.createElement('input'), { value }) : value);
  };
  const grid = Object.assign(document.createElement('kx-data-grid'), {
    data: dataOf([0, 1, 2]),
    ...{ editMode: 'cellEdit', cell: { renderer } },
  });
  const written: string[] = [];
  grid.addEventListener('kxBeforeEditEnd', (event) => {
    const { keys, parentElement } = event instanceof CustomEvent ? event.detail.cellContext : {};
    written.push(`${keys.row} ${parentElement.querySelector('input').value}`);
  });
  page.host.append(grid);
  await page.settle();
  grid.focus();
  await press('{ArrowDown}{ArrowRight}Bea');
  grid.data = dataOf(expected.ids);
  // Sent right after the new data is set, before the grid has had time to draw it.
  await userEvent.keyboard('t');
  await page.settle();
  await press('e{Tab}');
  expect([written, grid.editMode]).toEqual([expected.written, expected.editMode]);
});

it('scrolls back to the active cell when the user types', async () => {
  const lines = Array.from({ length: 500 }, () => 'xxxxx');
  // `editMode` has to come after the spread, since `editable` would otherwise set it back to
  // "cellNavigation".
  const grid = await showGrid(lines, { ...editable, editMode: 'cellEdit', scrollPolicy: 'scroll' });
  await press('{Shift>}{F2}{/Shift}');
  expect(announcement()).toBe('Row 1, Column 1. a0');
  page.find('.kx-datagrid-databody').scrollTo({ top: 15_000, behavior: 'instant' });
  // The rest of the test only makes sense once the active cell has been removed from the document,
  // not just scrolled out of sight.
  await vi.waitFor(() => expect(grid.querySelector('.kx-datagrid-active')).toBeNull());
  await press('abc');
  expect([fieldIn(grid)?.value, placeOf(grid)]).toEqual(['abc', '0,0']);
});

it('scrolls by keys when the active cell is out of view', async () => {
  const lines = Array.from({ length: 500 }, () => 'xxxxx');
  const grid = await showGrid(lines, { scrollPolicy: 'scroll' });
  const body = page.find('.kx-datagrid-databody');
  body.scrollTo({ top: 10_000, behavior: 'instant' });
  await vi.waitFor(() => expect(grid.querySelector('.kx-datagrid-active')).toBeNull());
  await userEvent.keyboard('{PageDown}');
  // Immediately, since smooth scrolling would continue after the next key.
  expect(body.scrollTop).toBeGreaterThan(10_000);
  // PageDown has only scrolled, and the active cell is still in row 0. End therefore goes to "e0",
  // the last cell of that row.
  await press('{End}');
  expect(grid.querySelector('.kx-datagrid-active')?.textContent).toBe('e0');
});

it('stays in a cell while a listener rejects the value, and ends editing when the user leaves the grid', async () => {
  const grid = await showGrid(['xxxxx', 'xxxxx'], { ...editable, editMode: 'cellEdit' });
  const refuse = (event: Event) => event.preventDefault();
  grid.addEventListener('kxBeforeEditEnd', refuse);
  await press('{F2}{Enter}');
  expect([placeOf(grid), document.activeElement]).toEqual(['0,0', fieldIn(grid)]);
  // A click elsewhere in the grid would normally end the edit. While the listener refuses, place
  // and field have to stay.
  await userEvent.click(page.find('.kx-datagrid-column-header-cell'));
  expect([placeOf(grid), fieldIn(grid)?.isConnected]).toEqual(['0,0', true]);
  grid.removeEventListener('kxBeforeEditEnd', refuse);
  const button = document.createElement('button');
  page.host.append(button);
  button.focus();
  await vi.waitFor(() => expect(fieldIn(grid)).toBeNull());
  // Ending the edit must not pull the focus back into the grid.
  expect(document.activeElement).toBe(button);
});

it('writes the value and keeps the focus in the cell when the application disables its field', async () => {
  const written: unknown[] = [];
  const grid = await showGrid(['xxxxx'], { ...editable, editMode: 'cellEdit' });
  grid.addEventListener('kxBeforeEditEnd', () => written.push(grid.querySelector('kx-input-text')?.value));
  await press('{F2}1');
  Object.assign(page.find('kx-input-text'), { disabled: true });
  await vi.waitFor(() => expect(fieldIn(grid)).toBeNull());
  // "1" is appended to "a0", which gives "a01". The listener only records the value and leaves the
  // data alone, so the cell shows "a0" again.
  expect([written, document.activeElement?.textContent]).toEqual([['a01'], 'a0']);
});

it('is a single stop for the Tab key, and lets the user enter the controls of a cell', async () => {
  const buttons = ({ parentElement }: CellContext): void => {
    parentElement.append(document.createElement('button'), document.createElement('button'));
  };
  const grid = await showGrid(['xxxxx'], { cell: { renderer: buttons } });
  const [before, after] = [document.createElement('button'), document.createElement('button')];
  page.host.prepend(before);
  page.host.append(after);
  const [first, second] = grid.querySelectorAll('button');
  // Enter moves the focus into the cell. From then on Tab circles between its two buttons, until
  // Escape gives the focus back to the grid and Tab leaves it.
  await press('{Enter}');
  expect(document.activeElement).toBe(first);
  await press('{Tab}');
  expect(document.activeElement).toBe(second);
  await press('{Tab}');
  expect(document.activeElement).toBe(first);
  await press('{Escape}{Tab}');
  expect(document.activeElement).toBe(after);
  await press('{Shift>}{Tab}{/Shift}');
  expect(grid.contains(document.activeElement)).toBe(true);
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(before);
});

it('each key continues from the target of the previous key, even while the cells there are loading', async () => {
  const data = new NumberSource(1000, 5);
  const grid = await showNumbers(page, { data, selectionMode: { cell: 'multiple' } });
  grid.focus();
  await page.settle();
  const delayedResponses: (() => void)[] = [];
  // Holds the responses back, so that the keys are handled while the requested cells are missing.
  data.respond = (send) => void delayedResponses.push(send);
  // The target goes from 999,4 to 998,4, and Shift+ArrowLeft extends the selection to 998,3. The
  // current cell stays at 0,0 until the cells have arrived.
  await userEvent.keyboard('{Control>}{End}{/Control}{ArrowUp}{Shift>}{ArrowLeft}{/Shift}');
  expect(placeOf(grid)).toBe('0,0');
  const sendResponses = () => {
    // Set before the queue is emptied, so that requests caused by these responses are answered at
    // once instead of being held back too.
    data.respond = (send) => send();
    for (const send of delayedResponses.splice(0)) send();
  };
  sendResponses();
  await page.settle();
  expect([placeOf(grid), rangesOf(grid)]).toEqual(['998,4', ['998,3,998,4']]);
  // Users don't have to wait for a place that they no longer want to go to.
  data.respond = (send) => void delayedResponses.push(send);
  // The keys pass through the unloaded start of the data but end at 998,4, which is loaded. The
  // grid must be there without any response, and the late responses must not move it away.
  await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowDown}{Control>}{End}{/Control}{ArrowUp}');
  expect(placeOf(grid)).toBe('998,4');
  sendResponses();
  await page.settle();
  expect(placeOf(grid)).toBe('998,4');
});
