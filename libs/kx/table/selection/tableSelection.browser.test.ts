/*
 * Exercises the selection, check boxes and context menu of a `kx-table` in a real browser. The
 * tests show a table, send it dispatched or simulated input, and compare the marked rows and the
 * table's properties with expected values. `selectedIn` and `boxesIn` read the state from the DOM,
 * so the expectations cover what is displayed as well as what is stored. Results that need another
 * rendering are checked after `page.settle()` or by polling.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { ThemeUtils } from 'kxs/kxthemeutils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { providerOf, rowOf, showTable, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

type Table = HTMLElementTagNameMap['kx-table'];

const click = (element: Element, keys: MouseEventInit = {}) =>
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...keys }));

/**
 * Returns the first word of each selected row, which is the town's name. Generated rows such as
 * `Town 7` all read `Town`, so tests that use them mostly count the rows instead.
 */
const selectedIn = (table: Table) => textsIn(table, '.kx-selected.kx-table-body-row').map((text) => text.split(' ')[0]);
/**
 * The header's box comes first, followed by those of the rows that have one. The five towns give
 * six boxes.
 */
const boxesIn = (table: Table) => [...table.querySelectorAll<HTMLInputElement>('kx-selector input')];

it('selects a single row, additional rows or a range with clicks', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  // Cell 0 holds the check box if several rows can be selected, so the town's name is in cell 1.
  const cellOf = (id: string) => rowOf(table, id).cells[1] ?? table;
  // Each step starts from the selection that the previous one left. Ctrl toggles one row, a plain
  // click replaces the selection, and Shift extends it from the row of the last plain click.
  const steps: readonly (readonly [string, MouseEventInit, readonly string[]])[] = [
    ['Cork', {}, ['Cork']],
    ['Kerry', { ctrlKey: true }, ['Cork', 'Kerry']],
    ['Cork', { ctrlKey: true }, ['Kerry']],
    ['Dingle', {}, ['Dingle']],
    ['Mallow', { shiftKey: true }, ['Dingle', 'Galway', 'Kerry', 'Mallow']],
  ];
  for (const [id, keys, selected] of steps) {
    click(cellOf(id), keys);
    expect(selectedIn(table)).toEqual(selected);
  }
  // Extending the range to Mallow leaves the current row at the start of the range.
  expect(table.currentRow?.rowKey).toBe('Dingle');
  // Adjacent rows aren't merged into one range: four selected rows give four ranges, each starting
  // at its own row.
  expect(table.selection?.map(({ startKey }) => startKey?.row)).toEqual(['Dingle', 'Galway', 'Kerry', 'Mallow']);
  expect(table.firstSelectedRow).toEqual({ key: 'Dingle', data: towns[1] });
});

it('selects a range with the mouse and extends it with keys, while rows are added above', async () => {
  const list = observableArray([...towns]);
  const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
  const table = await showTable(page, { data, selectionMode: { row: 'multiple' } });
  // Puts a row on top, which raises the index of all other rows by one. A range remembered only by
  // index would then cover the wrong rows.
  const add = (id: string) => {
    list.value = [{ id, people: 1 }, ...list.value];
    return page.settle();
  };
  const sendPointerEvent = (type: string, id: string, buttons = 1) => {
    const clientY = rowOf(table, id).getBoundingClientRect().top;
    const options = { bubbles: true, buttons, pointerType: 'mouse', isPrimary: true, clientY };
    rowOf(table, id).cells[1]?.dispatchEvent(new PointerEvent(type, options));
  };
  sendPointerEvent('pointerdown', 'Dingle');
  await add('Athy');
  // The pointer goes as far as Kerry and back to Galway, so the range also has to shrink.
  for (const id of ['Galway', 'Kerry', 'Galway']) sendPointerEvent('pointerover', id);
  expect([selectedIn(table), table.currentRow?.rowKey]).toEqual([['Dingle', 'Galway'], 'Dingle']);
  sendPointerEvent('pointerover', 'Dingle');
  expect(selectedIn(table)).toEqual(['Dingle']);
  sendPointerEvent('pointerover', 'Galway');
  sendPointerEvent('pointerup', 'Galway', 0);
  // No button is pressed any more, so passing over Mallow must not extend the finished range.
  sendPointerEvent('pointerover', 'Mallow', 0);
  await add('Birr');
  const keys = { key: 'ArrowDown', shiftKey: true, bubbles: true };
  table.querySelector('table')?.dispatchEvent(new KeyboardEvent('keydown', keys));
  // The key extends the range from its end at Galway by one row, so it still starts at Dingle.
  expect(selectedIn(table)).toEqual(['Dingle', 'Galway', 'Kerry']);
  await add('Cahir');
  // Athy, Birr and Cahir are now above the towns, so Dingle has moved from index 1 to 4, and the
  // ranges have to follow.
  expect(table.selection?.map(({ startIndex }) => startIndex?.row)).toEqual([4, 5, 6]);
});

it('selects rows with check boxes, one by one or all at once', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  const [all, first, second] = boxesIn(table);
  // The boxes are clicked from bottom to top, but `selectedIn` lists the rows in the order in
  // which they are displayed.
  second?.click();
  first?.click();
  expect([selectedIn(table), all?.indeterminate]).toEqual([['Cork', 'Dingle'], true]);
  all?.click();
  // Selecting everything is stored as an add-all key set rather than as five single keys.
  expect([selectedIn(table).length, table.selected?.row?.isAddAll()]).toEqual([5, true]);
  first?.click();
  expect([selectedIn(table).length, all?.indeterminate]).toEqual([4, true]);
  // The first click leads from the partial state to all rows, the second from there to none.
  all?.click();
  all?.click();
  expect([selectedIn(table), boxesIn(table).some(({ checked }) => checked)]).toEqual([[], false]);
});

it.each<[string, Partial<Table>, readonly string[]]>([
  ['keys', { selected: { row: new KeySetImpl(['Galway']) } }, ['Galway']],
  ['ranges', { selection: [{ startIndex: { row: 1 }, endIndex: { row: 3 } }] }, ['Dingle', 'Galway', 'Kerry']],
  ['`selectionRequired` alone', { selectionRequired: true }, ['Cork']],
])('shows the initial selection from %s', async (_name, properties, selected) => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' }, ...properties });
  expect(selectedIn(table)).toEqual(selected);
  // The option that is set last decides, so these keys also replace a selection that came from
  // ranges.
  table.selected = { row: new KeySetImpl(['Mallow']) };
  await page.settle();
  expect(selectedIn(table)).toEqual(['Mallow']);
});

it('selects columns, which deselects all rows', async () => {
  const selected = { row: new KeySetImpl(['Cork']) };
  const table = await showTable(page, { selectionMode: { row: 'single', column: 'multiple' }, selected });
  // There is no check box column if only a single row can be selected, so the first header is the
  // town's.
  const [town, people] = table.querySelectorAll('th');
  if (!town || !people) throw new Error('A header is missing.');
  click(people);
  expect([selectedIn(table), table.selected?.column?.has('people')]).toEqual([[], true]);
  // Kerry's row isn't selected, but its cell belongs to the selected column and is marked for that
  // reason.
  expect(rowOf(table, 'Kerry').cells[1]?.matches('.kx-selected')).toBe(true);
  click(town, { ctrlKey: true });
  expect(table.querySelectorAll('th.kx-selected')).toHaveLength(2);
  // Selecting a row works the other way round as well and deselects both columns.
  click(rowOf(table, 'Kerry'));
  expect([selectedIn(table), town.matches('.kx-selected')]).toEqual([['Kerry'], false]);
});

it.each([
  [{ row: 'single' as const }, { row: new KeySetImpl(['Cork']) }, 2],
  [{ column: 'single' as const }, { column: new KeySetImpl(['people']) }, towns.length],
])('marks selected cells again after they are rendered again (%o)', async (selectionMode, selected, count) => {
  const table = await showTable(page, { selectionMode, selected });
  const marked = () => table.querySelectorAll('.kx-table-data-cell.kx-selected').length;
  expect(marked()).toBe(count);
  await table.refreshRow(0);
  expect(marked()).toBe(count);
  table.display = 'grid';
  await page.settle();
  expect([marked(), table.querySelectorAll('th.kx-selected').length]).toEqual([count, 'column' in selected ? 1 : 0]);
});

/**
 * The order depends on the theme. One lists resizing first and the directions directly, the other
 * starts with `Sort`, under which the directions are found.
 */
const menuTexts = {
  fernwick: ['Resize column', 'Sort ascending', 'Sort descending'],
  other: ['Sort', 'Sort ascending', 'Sort descending', 'Resize column'],
};

it.each(['fernwick', 'other'] as const)(
  'sorts and resizes the column on which its menu is opened (theme %s)',
  async (behavior) => {
    // Bound before the spy replaces the method, so that other markers still reach the real
    // implementation instead of calling the mock again.
    const originalParse = ThemeUtils.parseJSONFromFontFamily.bind(ThemeUtils);
    const theme = vi
      .spyOn(ThemeUtils, 'parseJSONFromFontFamily')
      .mockImplementation((marker) => (marker === 'kx-theme-json' ? { behavior } : originalParse(marker)));
    // Runs even if an expectation fails, so the mocked theme can't leak into the following tests.
    onTestFinished(() => theme.mockRestore());
    const column = (id: string, state: 'enabled' | 'disabled') => ({
      id,
      field: id,
      sortable: state,
      resizable: state,
    });
    const table = await showTable(page, { columns: [column('id', 'enabled'), column('people', 'disabled')] });
    // Opens the menu on one cell of Dingle's row and returns its entries. Without row selection
    // there is no check box column, so cell 0 belongs to `id` and cell 1 to `people`.
    const open = async (cell: number) => {
      const event = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' });
      rowOf(table, 'Dingle').cells[cell]?.dispatchEvent(event);
      await page.settle();
      return [...document.querySelectorAll<HTMLElement>('kx-menu [role=menuitem]')];
    };
    // The `people` column can be neither sorted nor resized, so no entry may be enabled there.
    const disabled = await open(1);
    expect(disabled.every(({ ariaDisabled }) => ariaDisabled === 'true')).toBe(true);
    // Closes the menu so that it opens anew, this time for the other column.
    await userEvent.keyboard('{Escape}');
    await page.settle();
    const items = await open(0);
    expect(items.map(({ firstChild }) => firstChild?.textContent)).toEqual(menuTexts[behavior]);
    // In this theme, the directions can be reached only after `Sort` has been opened.
    if (behavior === 'other') items[0]?.click();
    page.find('kx-menu [data-kx-command$=sortDsc]').click();
    // In descending order of the names, Mallow moves from the last place to the first.
    await expect.poll(() => textsIn(table)[0]).toBe('Mallow 13');
    await page.settle();
  },
);

it('leaves the context menu of a text field to the browser', async () => {
  const renderer = () => document.createElement('input');
  const table = await showTable(page, { columns: [{ id: 'id', headerText: 'Town', field: 'id', renderer }] });
  const event = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' });
  table.querySelector('tbody input')?.dispatchEvent(event);
  await page.settle();
  // The event must not be cancelled, or the browser wouldn't show its own menu. An entry of the
  // table's menu may exist as long as it isn't visible.
  expect([event.defaultPrevented, document.querySelector('[role=menuitem]')?.checkVisibility() ?? false]).toEqual([
    false,
    false,
  ]);
});

it("checks the header's check box if all rows are selected, and reduces the selection when the mode changes", async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  const [all, ...boxes] = boxesIn(table);
  // Five single clicks add up to a complete selection, which the header has to show as checked and
  // not as partial.
  for (const box of boxes) box.click();
  await page.settle();
  expect([all?.checked, all?.indeterminate, selectedIn(table).length]).toEqual([true, false, 5]);
  // Of the five selected rows, only the first may remain. The mode `none` then removes that one
  // too.
  table.selectionMode = { row: 'single' };
  await page.settle();
  expect(selectedIn(table)).toEqual(['Cork']);
  table.selectionMode = { row: 'none' };
  await page.settle();
  expect([table.selected?.row?.has('Cork'), table.selection]).toEqual([false, []]);
});

it('neither selects nor sorts while it is disabled', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' }, disabled: true });
  // Tries clicks on a cell, on all check boxes including the header's, and on the headers. If Cork
  // is still in the first row, nothing has been sorted.
  click(rowOf(table, 'Galway').cells[1] ?? table);
  for (const box of boxesIn(table)) box.click();
  for (const header of table.querySelectorAll('th')) click(header);
  await page.settle();
  expect([selectedIn(table), textsIn(table)[0], boxesIn(table).some(({ checked }) => checked)]).toEqual([
    [],
    'Cork 222',
    false,
  ]);
});

it('creates check boxes only for rows near the visible area, and with the current selection', async () => {
  const rows = Array.from({ length: 300 }, (_, at) => ({ id: `Town ${at}`, people: at }));
  page.host.style.setProperty('--target', '44px');
  const table = await showTable(page, {
    data: providerOf(rows),
    scrollPolicy: 'loadAll',
    selectionMode: { row: 'multiple' },
  });
  const boxOf = (id: string) => rowOf(table, id).querySelector<HTMLInputElement>('kx-selector input');
  // Measured while the last row has no check box, which the `null` in the next expectation
  // confirms.
  const height = rowOf(table, 'Town 299').offsetHeight;
  expect([boxOf('Town 5')?.checked, boxOf('Town 299')]).toEqual([false, null]);
  // Selects all rows before the last one has its box, so that box has to be checked as soon as it
  // is created.
  boxesIn(table)[0]?.click();
  const scroller = page.find('.kx-table-scroller');
  scroller.scrollTo({ top: scroller.scrollHeight, behavior: 'instant' });
  await expect.poll(() => boxOf('Town 299')?.checked).toBe(true);
  await page.settle();
  // A box that is added late must not change the height of its row, as this would shift the
  // content during scrolling.
  expect(rowOf(table, 'Town 299').offsetHeight).toBe(height);
  // Deselecting one row makes the header's box partial. Its next two clicks therefore select all
  // rows and then none.
  boxOf('Town 299')?.click();
  boxesIn(table)[0]?.click();
  boxesIn(table)[0]?.click();
  page.host.style.removeProperty('--target');
  scroller.scrollTo({ top: 0, behavior: 'instant' });
  await expect.poll(() => boxOf('Town 5')?.checked).toBe(false);
  // With 300 rows and the header, 301 boxes would be possible. Far fewer may exist, even after
  // scrolling to the end and back.
  expect(boxesIn(table).length).toBeLessThan(100);
});

it('gives check boxes and their cells the ids that test automation expects', async () => {
  const table = await showTable(page, { id: 'towns', selectionMode: { row: 'multiple' } });
  // The first class name is enough to tell which element carries the id.
  const byId = (id: string) => document.getElementById(id)?.className.split(' ')[0];
  expect(['towns:select:Cork', 'towns_table_selector_Cork', 'towns:selectAll'].map(byId)).toEqual([
    'kx-table-selector-cell',
    'kx-table-body-row-selector',
    'kx-table-column-header-selector-cell',
  ]);
  table.columns = [{ id: 'id', field: 'id', footerClassName: 'sum' }];
  await page.settle();
  expect(byId('towns:footerSelector')).toBe('kx-table-footer-selector-cell');
});

it('keeps scrolling while the mouse selects a range beyond the visible rows', async () => {
  const rows = Array.from({ length: 30 }, (_, at) => ({ id: `Town ${at}.`, people: at }));
  const table = await showTable(page, { data: providerOf(rows), selectionMode: { row: 'multiple' } });
  const { bottom } = table.getBoundingClientRect();
  const sendPointerEvent = (type: string, id: string, clientY = 0) =>
    rowOf(table, id).cells[1]?.dispatchEvent(
      new PointerEvent(type, { bubbles: true, buttons: 1, pointerType: 'mouse', clientY }),
    );
  sendPointerEvent('pointerdown', 'Town 1.');
  sendPointerEvent('pointerover', 'Town 2.', 1);
  // The pointer now rests 20 pixels below the table. No more moves follow, so the table has to
  // continue scrolling and extending the range by itself.
  sendPointerEvent('pointermove', 'Town 2.', bottom + 20);
  // Town 1 to Town 29 make 29 rows; Town 0 lies above the start and stays out.
  await expect.poll(() => selectedIn(table).length, { timeout: 10_000 }).toBe(29);
  sendPointerEvent('pointerup', 'Town 2.');
});

it('lets touch users extend a range beyond the visible rows, while rows are added above', async () => {
  const originalParse = ThemeUtils.parseJSONFromFontFamily.bind(ThemeUtils);
  const theme = vi
    .spyOn(ThemeUtils, 'parseJSONFromFontFamily')
    .mockImplementation((marker) =>
      marker === 'kx-table-option-defaults' ? { layout: 'legacy' } : originalParse(marker),
    );
  onTestFinished(() => theme.mockRestore());
  const list = observableArray(Array.from({ length: 30 }, (_, at) => ({ id: `Town ${at}.`, people: at })));
  const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
  const table = await showTable(page, { data, scrollPolicy: 'loadAll', selectionMode: { row: 'multiple' } });
  const cell = rowOf(table, 'Town 2.').cells[1] ?? table;
  // A tap arrives as these three events. It selects the row from which the range is extended.
  for (const type of ['pointerdown', 'pointerup', 'click']) {
    cell.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, pointerType: 'touch' }));
  }
  expect(selectedIn(table)).toEqual(['Town']);
  // Moves Town 2 from index 2 to 3 after it has been selected, so the range has to start from its
  // key and not from its old index.
  list.value = [{ id: 'First.', people: 0 }, ...list.value];
  await page.settle();
  const finger = putFingerDown(page.find('.kx-table-body-row-touch-selection-affordance-bottom'));
  finger.move(table, 0.5, 1.05);
  // Town 2 to Town 29 make 28 rows. The added row, Town 0 and Town 1 lie above the start.
  await expect.poll(() => selectedIn(table).length, { timeout: 10_000 }).toBe(28);
  finger.lift();
});

it.each([
  ['multiple', ['Cork']],
  ['single', ['Dingle']],
] as const)(
  'keeps the selection of %s rows when a double tap opens one, even if its first tap only stops the scrolling',
  async (row, expected) => {
    const table = await showTable(page, { editMode: 'rowEdit', selectionMode: { row } });
    const send = (id: string, types: readonly string[]) => {
      for (const type of types)
        rowOf(table, id).cells[1]?.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch' }));
    };
    // A press without a click stands for a tap that only stops the scrolling.
    const [press, tap] = [
      ['pointerdown', 'pointerup'],
      ['pointerdown', 'pointerup', 'click'],
    ];
    send('Cork', tap);
    for (const firstTap of [press, tap]) {
      send('Dingle', [...firstTap, ...tap, 'dblclick']);
      await page.settle();
      expect([table.editRow?.rowKey, selectedIn(table)]).toEqual(['Dingle', expected]);
      // Closes the row, so that the second kind of first tap also has to open it.
      table.editRow = null;
      await page.settle();
    }
  },
);

it('creates check boxes when a hidden table is shown, and before a table scrolls into the window', async () => {
  const selectionMode = { row: 'multiple' } as const;
  page.host.hidden = true;
  const table = await showTable(page, { selectionMode });
  page.host.hidden = false;
  await expect.poll(() => boxesIn(table).length).toBe(6);
  // Moves the next table far below the window. Its boxes are expected without polling, so they
  // have to exist as soon as the table is shown.
  page.host.style.translate = '0 5000px';
  const other = await showTable(page, { selectionMode });
  expect(boxesIn(other)).toHaveLength(6);
  page.host.style.translate = '';
});

it('selects a range with its check boxes', async () => {
  const table = await showTable(page, { selectionMode: { row: 'multiple' } });
  // The second Shift click shrinks the range, because it still starts at Dingle. Without Shift, a
  // box toggles only its own row, so Galway is removed and Dingle stays.
  const steps: readonly (readonly [string, 'Shift' | undefined, readonly string[]])[] = [
    ['Dingle', undefined, ['Dingle']],
    ['Kerry', 'Shift', ['Dingle', 'Galway', 'Kerry']],
    ['Galway', 'Shift', ['Dingle', 'Galway']],
    ['Galway', undefined, ['Dingle']],
  ];
  for (const [id, key, selected] of steps) {
    const box = rowOf(table, id).querySelector('kx-selector input');
    await userEvent.click(box ?? table, { modifiers: key ? [key] : [] });
    await page.settle();
    // Marks and check boxes are updated separately, so both are compared with the same expected
    // names. An unchecked box contributes an empty list, which `flatMap` drops.
    const checked = boxesIn(table).flatMap((each) => (each.checked ? each.closest('tr')?.cells[1]?.textContent : []));
    expect([selectedIn(table), checked]).toEqual([selected, selected]);
  }
});
