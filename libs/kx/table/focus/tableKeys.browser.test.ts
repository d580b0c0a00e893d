/*
 * Drives a real table in the browser with keys, clicks and data changes, then checks where the
 * focus, the active row, the selection and the edited row end up. Most tests build a table from
 * the shared towns, send keys through `press` and read the result back from the DOM or from the
 * table's events. Tests whose focus sits in a popup outside the table call `userEvent.keyboard`
 * directly, because `press` would pull the focus back first. The renderers decide how many fields
 * a row has, and so whether Tab stays in the row or goes on to the next one.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Deferred } from '../../kernel/deferred.ts';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputtext';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { providerOf, rowOf, showTable, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

// Fields that had the focus leave this shared element behind.
afterEach(() => document.getElementById('__kx_messaging_popup_pool')?.remove());

type Table = HTMLElementTagNameMap['kx-table'];

/**
 * Continues from wherever the focus is inside the table, so consecutive calls act like one user
 * session. Only if the focus is outside does it go to the inner `table` element, which is the
 * target that navigation keys need.
 */
async function press(table: Table, keys: string): Promise<void> {
  if (!table.contains(document.activeElement)) table.querySelector('table')?.focus();
  await userEvent.keyboard(keys);
  await page.settle();
}

const activeIn = (table: Table) => table.querySelector('.kx-table-active-element')?.textContent;
/**
 * Keeps only the first word of each row's text, so a row that shows a town and its number is
 * reported by town.
 */
const selectedIn = (table: Table) => textsIn(table, '.kx-selected.kx-table-body-row').map((text) => text.split(' ')[0]);

/** Renders an input while the row is being edited. */
const editor = ({ cellContext, data, parentElement }: CellContext) => {
  // Outside edit mode the cell is plain text. In edit mode the renderer appends the input itself
  // and returns nothing. What is typed never reaches the data, so a row that is rendered again
  // shows its old values.
  if (cellContext.mode !== 'edit') return String(data);
  const input = Object.assign(document.createElement('input'), { value: String(data) });
  parentElement.append(input);
  return undefined;
};

/**
 * Each row has exactly two fields. Tab in Town is left to the browser, while Tab in People is on
 * the last control and therefore moves to the next row.
 */
const editable = {
  editMode: 'rowEdit',
  columns: [
    { headerText: 'Town', field: 'id', renderer: editor },
    { headerText: 'People', field: 'people', renderer: editor },
  ],
} as const;

it('moves from the header through the rows, and selects a range that starts at the active row', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  await press(table, '{ArrowDown}');
  expect(activeIn(table)).toContain('Cork');
  // Dingle, at index 1, becomes active. Each Shift+ArrowDown then moves only the far end of the
  // range, from 1 to 2, 3 and 4, so Dingle to Mallow are selected while Dingle stays current.
  await press(table, '{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{ArrowDown}{/Shift}');
  expect([selectedIn(table), table.currentRow?.rowKey]).toEqual([['Dingle', 'Galway', 'Kerry', 'Mallow'], 'Dingle']);
  // Without Shift the move starts at the active row, not at the end of the range: from index 1 to
  // 2, which is Galway rather than a row near Mallow.
  await press(table, '{ArrowDown}');
  expect(table.currentRow).toEqual({ rowKey: 'Galway', rowIndex: 2 });
  // ArrowUp from the first row reaches the header of the first column, and ArrowRight goes on to
  // People. ArrowRight in a row would only announce another column, so the detour through the
  // header matters.
  await press(table, '{End}{ArrowDown}{Home}{ArrowUp}{ArrowRight}');
  expect(activeIn(table)).toContain('People');
});

it('continues from the same row after getting a new data provider, unless that no longer has the row', async () => {
  const table = await showTable(page);
  await press(table, '{ArrowDown}{ArrowDown}');
  // Cork is gone, so Dingle moves from index 1 to 0. The active row must be found by its key: by
  // index, Galway would have become current.
  table.data = providerOf(towns.slice(1));
  await page.settle();
  expect(table.currentRow).toEqual({ rowKey: 'Dingle', rowIndex: 0 });
  await press(table, '{ArrowDown}');
  expect(table.currentRow).toEqual({ rowKey: 'Galway', rowIndex: 1 });
  // Only Cork is left, so the key of the active row, Galway, no longer exists. The next arrow key
  // then ends on the first row.
  table.data = providerOf(towns.slice(0, 1));
  await page.settle();
  await press(table, '{ArrowDown}');
  expect(table.currentRow).toEqual({ rowKey: 'Cork', rowIndex: 0 });
});

it('sorts with Enter on a header, and reverses the order with a second Enter', async () => {
  // The second column shows `id` but sorts by `people`. That's why the row texts repeat the town,
  // and why the sort events name `people`.
  const table = await showTable(page, {
    columns: [
      { headerText: 'Town', field: 'id' },
      { headerText: 'People', field: 'id', sortProperty: 'people' },
    ],
  });
  const sorts: unknown[] = [];
  table.addEventListener('kxSort', (event) => event instanceof CustomEvent && sorts.push(event.detail));
  // Down to the first row, up to the Town header, right to the People header, and Enter sorts by
  // it.
  await press(table, '{ArrowDown}{ArrowUp}{ArrowRight}{Enter}');
  expect(textsIn(table).at(0)).toBe('Dingle Dingle');
  await press(table, '{Enter}');
  expect(textsIn(table).at(0)).toBe('Cork Cork');
  const sortStates = () => [...table.querySelectorAll('th')].map((cell) => cell.ariaSort);
  expect([sorts, sortStates()]).toMatchObject([
    [
      { header: 'people', direction: 'ascending' },
      { header: 'people', direction: 'descending' },
    ],
    ['none', 'descending'],
  ]);
  // Sorting by Town replaces the sort by People, so the second header goes back to `none`.
  await press(table, '{ArrowLeft}{Enter}');
  expect(sortStates()).toEqual(['ascending', 'none']);
});

it('edits row after row with Enter, and stops with Escape', async () => {
  const table = await showTable(page, editable);
  const events: unknown[] = [];
  for (const type of ['kxBeforeRowEdit', 'kxBeforeRowEditEnd']) {
    table.addEventListener(type, (event) => {
      if (!(event instanceof CustomEvent)) return;
      // Cuts off `kxBefore`, which has eight characters, and leaves `RowEdit` or `RowEditEnd`.
      events.push([type.slice(8), event.detail.rowContext.status.rowKey, event.detail.cancelEdit]);
    });
  }
  await press(table, '{ArrowDown}{F2}');
  await press(table, '{Tab}');
  expect(document.activeElement).toHaveProperty('value', '222');
  // Enter passes the current column on to the next row, so the focus goes from Cork's number to
  // Dingle's number, not to Dingle's first field.
  await press(table, '{Enter}');
  expect(document.activeElement).toHaveProperty('value', '2');
  await press(table, '{Escape}');
  expect([table.querySelector('input'), document.activeElement?.localName]).toEqual([null, 'table']);
  expect(events).toEqual([
    ['RowEdit', 'Cork', undefined],
    ['RowEditEnd', 'Cork', false],
    ['RowEdit', 'Dingle', undefined],
    ['RowEditEnd', 'Dingle', true],
  ]);
});

it('stays in a row until the application accepts the edit', async () => {
  const table = await showTable(page, editable);
  let isRefused = true;
  table.addEventListener('kxBeforeRowEditEnd', (event) => {
    // A rejected promise refuses the end of the edit, so Enter must neither close Kerry nor open
    // Mallow. Once `isRefused` is false, nothing objects and the same key moves on.
    if (event instanceof CustomEvent && isRefused) event.detail.accept(Promise.reject(new Error('Too long')));
  });
  table.editRow = { rowKey: 'Kerry' };
  await page.settle();
  await press(table, '{Enter}');
  expect(rowOf(table, 'Mallow').querySelector('input')).toBeNull();
  expect(document.activeElement).toHaveProperty('value', 'Kerry');
  isRefused = false;
  await press(table, '{Enter}');
  expect(document.activeElement).toHaveProperty('value', 'Mallow');
});

it('edits a row whenever the application requests it, without losing input if it is already being edited', async () => {
  const table = await showTable(page, editable);
  const openKerry = async () => {
    table.editRow = { rowKey: 'Kerry' };
    await page.settle();
    return document.activeElement instanceof HTMLInputElement ? document.activeElement : undefined;
  };
  const input = await openKerry();
  if (input) input.value = 'Kenmare';
  // A request for the row that is already open must not render it again, or the input would be
  // back at Kerry.
  expect((await openKerry())?.value).toBe('Kenmare');
  await press(table, '{Escape}');
  expect([table.querySelector('input'), table.editRow]).toEqual([null, null]);
  expect((await openKerry())?.value).toBe('Kerry');
});

it("a double click on a cell without a field opens the row's first field, and Escape closes it after a click beside it", async () => {
  const columns = [{ headerText: 'Size', field: 'people' }, ...editable.columns];
  const table = await showTable(page, { editMode: 'rowEdit', columns, selectionMode: { row: 'multiple' } });
  // With multiple row selection the check box is in cell 0, so cell 1 is the Size column, which
  // has no renderer and thus no field.
  await userEvent.dblClick(rowOf(table, 'Kerry').cells[1] ?? table);
  await page.settle();
  expect(document.activeElement).toHaveProperty('value', 'Kerry');
  // This click takes the focus out of the field but leaves the row open. Escape then arrives at
  // the table, which has to cancel the edit from there.
  await userEvent.click(document.activeElement?.closest('tr')?.cells[1] ?? table);
  await press(table, '{Escape}');
  expect(table.editRow).toBeNull();
});

it('starts by editing the row that `editRow` refers to', async () => {
  await showTable(page, { ...editable, editRow: { rowKey: 'Kerry' } });
  expect(document.activeElement).toHaveProperty('value', 'Kerry');
});

it('when the Tab key focuses an input, scrolls it out from under frozen columns', async () => {
  page.host.style.inlineSize = '400px';
  // The columns take 750 pixels in a host of 400, so the table scrolls sideways. Only the first
  // column, 150 pixels wide, is frozen.
  const columns = [150, 200, 400].map((width, at) => ({
    ...{ field: 'id', renderer: editor, width },
    frozenEdge: at === 0 ? ('start' as const) : null,
  }));
  const table = await showTable(page, { editMode: 'rowEdit', columns });
  const scroller = table.querySelector('.kx-table-scroller') ?? table;
  // The browser limits this to the largest possible offset, which moves the second column out of
  // view to the left.
  scroller.scrollLeft = 1000;
  await press(table, '{ArrowDown}{F2}');
  await press(table, '{Tab}');
  const [frozen, next] = [...rowOf(table, '').cells].map((cell) => cell.getBoundingClientRect());
  // The second cell must begin exactly where the frozen one ends. Merely being inside the scroller
  // isn't enough, since the frozen column could still cover it.
  expect([document.activeElement?.closest('td')?.cellIndex, next?.left]).toEqual([1, frozen?.right]);
});

// `deletion` isn't a key: in that case the edit ends because the edited row disappears from the
// data.
it.each(['{Enter}', '{Tab}', '{F2}', 'deletion'])('commits the typed text before %s ends the edit', async (key) => {
  const renderer = ({ cellContext, data, parentElement }: CellContext) => {
    if (cellContext.mode !== 'edit') return String(data);
    const field = document.createElement('kx-input-text');
    field.dataset.kxBindingProvider = 'none';
    parentElement.append(Object.assign(field, { labelHint: 'Town', value: String(data) }));
    return undefined;
  };
  const rows = observableArray(towns);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const table = await showTable(page, { data, editMode: 'rowEdit', columns: [{ field: 'id', renderer }] });
  const events: unknown[] = [];
  // Reads the field's value at the moment of the event, so text that is committed any later would
  // be missing from the result.
  table.addEventListener('kxBeforeRowEditEnd', () => events.push(table.querySelector('kx-input-text')?.value));
  table.editRow = { rowKey: 'Mallow' };
  await page.settle();
  await press(table, `bridge${key === 'deletion' ? '' : key}`);
  if (key === 'deletion') rows.value = towns.slice(0, -1);
  await page.settle();
  expect(events).toEqual(['Mallowbridge']);
});

it('keeps the focus in the table when the application ends an edit while a select is open', async () => {
  const renderer = ({ cellContext, data, parentElement }: CellContext) => {
    if (cellContext.mode !== 'edit') return String(data);
    const field = document.createElement('kx-select-single');
    field.dataset.kxBindingProvider = 'none';
    parentElement.append(Object.assign(field, { labelHint: 'Town', data: providerOf(towns), itemText: 'id' }));
    return undefined;
  };
  const table = await showTable(page, { editMode: 'rowEdit', columns: [{ field: 'id', renderer }] });
  table.editRow = { rowKey: 'Dingle' };
  await page.settle();
  // Opens the list and moves the focus into its popup, which is outside the table, as the next
  // check confirms.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await page.settle();
  expect(table.contains(document.activeElement)).toBe(false);
  table.editRow = null;
  await page.settle();
  // The key goes wherever the focus is now. It only reaches Galway if the focus came back to the
  // table with Dingle still active.
  await userEvent.keyboard('{ArrowDown}');
  await page.settle();
  expect([table.querySelector('input'), table.currentRow]).toMatchObject([null, { rowKey: 'Galway' }]);
});

it.each([
  ['kx-select-single', '{ArrowDown}{ArrowDown}'],
  ['kx-select-one', '{ArrowDown}g'],
])('continues in the next row when the user presses Tab in the list of a %s', async (tag, open) => {
  const data = providerOf(towns);
  const renderer = ({ cellContext }: CellContext) => {
    // Both `data` and `options` get the towns, so one renderer serves both kinds of select.
    const field = Object.assign(document.createElement(tag), {
      labelHint: 'Town',
      data,
      options: data,
      itemText: 'id',
    });
    return { insert: cellContext.mode === 'edit' ? field : 'Town' };
  };
  const table = await showTable(page, { editMode: 'rowEdit', columns: [{ field: 'id', renderer }] });
  table.editRow = { rowKey: 'Dingle' };
  await page.settle();
  await userEvent.keyboard(open);
  await page.settle();
  expect(table.contains(document.activeElement)).toBe(false);
  // The select is the row's only field, so Tab leaves the row and opens Galway, even though it's
  // pressed in a popup outside the table.
  await userEvent.tab();
  await page.settle();
  expect([table.contains(document.activeElement), table.editRow]).toMatchObject([true, { rowKey: 'Galway' }]);
});

it('users can fill in the next row while the application is saving the previous one', async () => {
  const table = await showTable(page, editable);
  const saved: unknown[] = [];
  table.addEventListener('kxBeforeRowEditEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { parentElement } = event.detail.rowContext;
    // Copies the values during the event, before the row closes and its inputs are gone.
    saved.push([...parentElement.querySelectorAll('input')].map(({ value }) => value));
    // Each save takes 100 milliseconds, so the keys for the next row arrive before it's open and
    // have to wait in the queue.
    event.detail.accept(new Promise((resolve) => setTimeout(resolve, 100)));
  });
  table.editRow = { rowKey: 'Cork' };
  await page.settle();
  const select = '{Control>}a{/Control}';
  // Enter keeps the column and Tab starts the next row at its first field. So `2` and `3` go into
  // the numbers of Dingle and Galway, and Tab after `3` leads to Kerry's town, which gets `C`.
  await userEvent.keyboard(`${select}A{Tab}1{Enter}${select}2{Enter}${select}3{Tab}${select}C{Tab}${select}4`);
  // The double click comes while saves may still be pending. It must take its turn after the
  // waiting keys, or `4` could end up in the wrong row.
  await userEvent.dblClick(rowOf(table, 'Mallow').cells[1] ?? table);
  await userEvent.keyboard(`${select}5{Enter}`);
  await expect
    .poll(() => saved)
    .toEqual([
      ['A', '1'],
      ['Dingle', '2'],
      ['Galway', '3'],
      ['C', '4'],
      ['Mallow', '5'],
    ]);
});

it('keeps a row open if the user returns to one of its fields while the application is saving it', async () => {
  const table = await showTable(page, editable);
  // Lets the test decide when saving ends, so the return to the field surely happens before that.
  const saving = new Deferred<void>();
  const saved: unknown[] = [];
  table.addEventListener('kxBeforeRowEditEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    saved.push(event.detail.rowContext.parentElement.querySelector('input').value);
    event.detail.accept(saving.promise);
  });
  table.editRow = { rowKey: 'Cork' };
  await page.settle();
  await userEvent.keyboard('{End} 1{Enter}');
  // Keys typed in a field aren't queued, so the `2` goes straight into the row that is being
  // saved.
  page.find('td input').focus();
  await userEvent.keyboard('{End}2');
  saving.resolve();
  await page.settle();
  // The row is still open and takes the `3`. F2 ends the edit without cancelling it, so a second
  // save gets the whole text, `Cork 123`.
  await userEvent.keyboard('3{F2}');
  await page.settle();
  expect([saved, table.editRow]).toEqual([['Cork 1', 'Cork 123'], null]);
});

it('submits a new record with Enter, even if the user has clicked into its row', async () => {
  const template = Object.assign(document.createElement('template'), { innerHTML: '<input>' });
  template.slot = 'addRowCellTemplate';
  const table = document.createElement('kx-table');
  table.append(template);
  Object.assign(table, { data: providerOf(towns), addRowDisplay: 'top', columns: editable.columns });
  const events: unknown[] = [];
  table.addEventListener('kxBeforeRowAddEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    events.push(event.detail.cancelAdd);
    event.detail.accept(new Promise((resolve) => setTimeout(resolve, 100)));
  });
  page.host.append(table);
  await page.settle();
  // The focus makes the row for a new record active, which is the condition for Enter to submit
  // it.
  page.find('.kx-table-add-row-placeholder input').focus();
  // The user begins the next record while the first one is being saved.
  await press(table, 'Tralee{Enter}Trim');
  // One event, not cancelled: the keys of `Trim` were typed during the save and haven't submitted
  // anything.
  expect(events).toEqual([false]);
  await expect.poll(() => document.activeElement).toHaveProperty('value', 'Trim');
});

it('continues with arrow keys from the row whose check box was clicked', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  const [box = expect.unreachable()] = table.querySelectorAll('tbody .kx-selector-box');
  await userEvent.click(box);
  // The focus is still on Cork's check box. The arrow key must leave the controls and move on from
  // Cork, without changing the selection.
  await press(table, '{ArrowDown}');
  expect([table.currentRow?.rowKey, selectedIn(table)]).toEqual(['Dingle', ['Cork']]);
  await press(table, ' ');
  expect(selectedIn(table)).toEqual(['Cork', 'Dingle']);
});

it('keeps the focus on the check box of a row that moves out of the view', async () => {
  const rows = observableArray(Array.from({ length: 100 }, (_, people) => ({ id: `Town ${people}`, people })));
  const renderer = ({ data }: CellContext) => Object.assign(document.createElement('b'), { textContent: String(data) });
  const table = await showTable(page, {
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    selectionMode: { row: 'multiple' },
    columns: [{ headerText: 'Town', field: 'id', renderer }],
  });
  // Rows aren't editable here, so F2 moves the focus to the controls of the row, the first of
  // which is its check box.
  await press(table, '{ArrowDown}{F2}');
  const [first = expect.unreachable(), ...others] = rows.value;
  // Moves the first town behind the 99 others, far out of view. Its row must stay in the document,
  // or the check box would lose the focus.
  rows.value = [...others, first];
  await page.settle();
  const { activeElement } = document;
  expect([activeElement?.localName, activeElement?.closest('tr')?.textContent]).toEqual(['input', 'Town 0']);
});

it('ends the edit when the user leaves the table while the calendar of a date field closes', async () => {
  const renderer = ({ cellContext }: CellContext) => ({
    insert: cellContext.mode === 'edit' ? document.createElement('kx-input-date') : 'No date',
  });
  const table = await showTable(page, { editMode: 'rowEdit', columns: [{ headerText: 'Date', renderer }] });
  const other = document.createElement('button');
  page.host.prepend(other);
  table.editRow = { rowIndex: 4 };
  await page.settle();
  await userEvent.click(page.find('kx-input-date input'));
  await page.settle();
  expect(document.querySelector('.kx-datepicker-popup')).not.toBeNull();
  await userEvent.click(other);
  // The table checks again at intervals while the focus may be in one of its popups, so the edit
  // ends some time after the click.
  await expect.poll(() => table.querySelector('kx-input-date')).toBeNull();
  // Ending the edit must not pull the focus back from the button that the user clicked.
  expect(document.activeElement).toBe(other);
});

it.each([
  ['kx-select-single', { data: providerOf(towns) }, '{ArrowDown}{ArrowDown}', '{ArrowDown}{Enter}', 'Dingle'],
  [
    'kx-input-date',
    { value: '2026-03-10', datePicker: { showOn: 'image' } },
    '{ArrowDown}',
    '{PageDown}{Enter}',
    '2026-04-10',
  ],
] as const)(
  'keeps the popup of a %s while keys move in it, although its row has changed',
  async (tag, options, open, choose, expected) => {
    const rows = observableArray([...towns]);
    const renderer = ({ parentElement }: CellContext) => {
      const field = Object.assign(document.createElement(tag), options);
      field.dataset.kxBindingProvider = 'none';
      parentElement.append(field);
    };
    const table = await showTable(page, {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      columns: [{ headerText: 'Field', renderer }],
    });
    const field = table.querySelector(tag) ?? expect.unreachable();
    field.querySelector('input')?.focus();
    await press(table, open);
    // Each town becomes a new object with the same `id`, so every row counts as changed, including
    // the one whose popup is open.
    rows.value = rows.value.map((town) => ({ ...town, people: town.people + 1 }));
    await page.settle();
    await userEvent.keyboard(choose);
    await page.settle();
    // `field` is the element from before the change. If its row had been rendered anew, the choice
    // wouldn't have reached it.
    expect(field.value).toBe(expected);
  },
);
