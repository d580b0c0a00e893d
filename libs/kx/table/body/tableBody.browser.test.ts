/*
 * Exercises the table in a real browser, from rendering and adding rows to refreshing, focus and
 * destruction. Each test shows a table on the shared test page, changes it through its public
 * properties or through real key presses, and then compares the visible texts with the expected
 * ones. After a change, the tests wait for `page.settle()` before they look at the result, because
 * rendering is asynchronous.
 */
import { run } from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { Logger } from 'kxs/kxlogger';
import { observable } from 'kxs/kxobservable';
import { type CellContext, type DrawingContext, Table } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { headersIn, providerOf, rowOf, showTable, type Town, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

// Covers three sources of cell text at once: a field, a renderer, and a path that leads nowhere
// and leaves its cell empty. Only the first column has a footer renderer, so the footer row reads
// "In all".
it('renders cells with fields and renderers, escapes HTML, and finds cells by their locators', async () => {
  // The id is markup on purpose. As JSON, this row has 31 characters, which is where "31 letters"
  // comes from.
  const data = providerOf([{ id: '<img src=x>', people: 7 }]);
  const columns = [
    { headerText: 'Town', field: 'id', className: 'of-town', footerRenderer: () => 'In all' },
    { headerText: 'People', renderer: ({ row }: { row: unknown }) => `${JSON.stringify(row).length} letters` },
    { headerText: 'Path', field: 'nowhere.to.go' },
  ];
  const table = await showTable(page, { data, columns });
  expect([textsIn(table), textsIn(table, 'tfoot tr')]).toEqual([['<img src=x> 31 letters'], ['In all']]);
  // The locator has to survive the round trip: from locator to cell, and from that cell back to an
  // equal locator.
  const locator = { subId: 'kx-table-cell', rowIndex: 0, columnIndex: 1 };
  const cell = table.getNodeBySubId(locator);
  expect([cell?.textContent, cell && table.getSubIdByNode(cell)]).toEqual(['31 letters', locator]);
  // An `img` element here would mean that the field was parsed as HTML instead of being shown as
  // text.
  expect(table.querySelector('.of-town img')).toBeNull();
});

it('shows all rows even if the application fails to render a cell', async () => {
  // Silences the expected error and counts it. The spy has to be restored at the end, since it
  // replaces a method of the shared `Logger`.
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const renderer = ({ data }: CellContext) => {
    if (data === 'Galway') throw new Error('Unforeseen');
    return String(data);
  };
  const table = await showTable(page, { columns: [{ headerText: 'Town', field: 'id', renderer }] });
  // The failing third row keeps its place with an empty cell, the rows after it are still
  // rendered, and the error is logged exactly once.
  expect([textsIn(table), log.mock.calls.length]).toEqual([['Cork', 'Dingle', '', 'Kerry', 'Mallow'], 1]);
  log.mockRestore();
});

it('renders templates of the application, and lets the user add a row', async () => {
  // An observable, so that the test can hide the row for new records later without binding the
  // page again.
  const addRowDisplay = observable<'hidden' | 'top'>('top');
  const columns = [
    { id: 'town', headerText: 'Town', field: 'id', template: 'town' },
    { id: 'people', headerText: 'People', field: 'people' },
  ];
  await page.bind(
    `<kx-table aria-label="Towns" data="[[data]]" columns="[[columns]]" add-row-display="[[add]]">
      <template slot="town" data-kx-as="cell"><b><kx-bind-text value="[[cell.data]]"></kx-bind-text></b></template>
      <template slot="addRowCellTemplate" data-kx-as="cell"><input :aria-label="[[cell.columnKey]]"></template>
    </kx-table>`,
    { data: providerOf(towns.slice(0, 2)), columns, add: addRowDisplay },
  );
  const table = page.find('kx-table');
  expect([textsIn(table), rowOf(table, 'Cork').querySelector('b')?.textContent]).toEqual([
    ['Cork 222', 'Dingle 2'],
    'Cork',
  ]);
  const rows: unknown[] = [];
  table.addEventListener('kxBeforeRowAddEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    // The input is read while the event is dispatched, because the field is expected to be empty
    // again once the new row has been accepted.
    rows.push([page.find('input').value, event.detail.cancelAdd]);
    // Accepting with a promise that is already resolved lets the table finish adding the row
    // without a server.
    event.detail.accept(Promise.resolve());
  });
  await userEvent.tab();
  // Moves down from the header to the row for new records, enters its input with F2, types, and
  // submits with Enter. Afterwards the focus is expected in the input labelled "town", ready for
  // another record.
  await userEvent.keyboard('{ArrowDown}{F2}Athlone{Enter}');
  await page.settle();
  expect([rows, document.activeElement?.ariaLabel, page.find('input').value]).toEqual([
    [['Athlone', false]],
    'town',
    '',
  ]);
  // Runs the accessibility rules while the row for new records is still shown, so that its inputs
  // are checked too.
  const { violations } = await run(page.host, { runOnly: ['wcag2a', 'wcag2aa'] });
  expect(violations.map(({ id }) => id)).toEqual([]);
  const hasClass = () => table.classList.contains('kx-table-add-row');
  expect(hasClass()).toBe(true);
  addRowDisplay.value = 'hidden';
  await page.settle();
  expect([table.querySelector('input'), hasClass()]).toEqual([null, false]);
});

it('renders new columns and new data, and refreshes a single row on request', async () => {
  const data = providerOf(towns);
  const table = await showTable(page, { data });
  table.columns = [{ headerText: 'People', field: 'people' }];
  await page.settle();
  expect([headersIn(table)[0], textsIn(table)[0]]).toEqual(['People', '222']);
  // Keeps the elements, not the texts, to find out below whether refreshing a row leaves them in
  // the document.
  const [cork, dingle] = [rowOf(table, '222'), rowOf(table, '85')];
  expect(await table.refreshRow(0)).toBe(true);
  expect([textsIn(table)[0], dingle.isConnected, cork.isConnected]).toEqual(['222', true, true]);
  // The error has to be thrown by the call itself. A rejected promise wouldn't satisfy `toThrow`
  // here.
  expect(() => table.refreshRow(9)).toThrow(RangeError);
  table.data = providerOf(towns.slice(3));
  await page.settle();
  expect(textsIn(table)).toEqual(['156', '13']);
});

it('keeps the text in a header input when the rows change, and updates totals in the footer', async () => {
  const sumOf = (rows: readonly Town[]) => String(rows.reduce((sum, { people }) => sum + people, 0));
  // The footer renderer reads this variable whenever it runs. It therefore has to be reassigned
  // before the new data is set, or the total would still be that of the old rows.
  let rows = towns;
  const headerRenderer = () => Object.assign(document.createElement('input'), { ariaLabel: 'Filter' });
  const columns = [
    { headerText: 'Town', field: 'id', headerRenderer },
    { headerText: 'People', field: 'people', footerRenderer: () => sumOf(rows) },
  ];
  const table = await showTable(page, { columns });
  const field = page.find('input');
  field.focus();
  await userEvent.keyboard('Co');
  rows = towns.slice(0, 1);
  table.data = providerOf(rows);
  await page.settle();
  // Typing continues without focusing the field again. "Cork" can only result if the same input
  // kept both its text and the focus while the rows were replaced.
  await userEvent.keyboard('rk');
  expect([field.value, textsIn(table), textsIn(table, 'tfoot tr')]).toEqual(['Cork', ['Cork 222'], ['222']]);
  await userEvent.keyboard('{Escape}{ArrowDown}');
  expect(table.currentRow?.rowKey).toBe('Cork');
});

it('works on a plain table element, and restores the element when the widget is destroyed', async () => {
  const element = await page.show('<table id="towns"></table>');
  // Collects the context of every rendered cell, to check what a table without a custom element
  // passes to renderers.
  const contexts: DrawingContext[] = [];
  const renderer = ({ cellContext, data }: CellContext) => {
    contexts.push(cellContext);
    return String(data);
  };
  const columns = [{ headerText: 'Town', field: 'id', renderer, resizable: 'enabled' as const }];
  const data = providerOf(towns.slice(0, 2));
  const widget = createWidget(Table, element, { data, columns, selectionMode: { row: 'single' } });
  await page.settle();
  expect([...element.rows].map(({ cells }) => cells[0]?.textContent)).toEqual([expect.anything(), 'Cork', 'Dingle']);
  // The row at index 0 is the header, so this clicks the first row of data.
  element.rows[1]?.click();
  expect(widget.option('currentRow')?.rowKey).toBe('Cork');
  expect([typeof contexts[0]?.component, contexts[0]?.componentElement]).toEqual(['function', undefined]);
  widget.destroy();
  // Compares the whole markup, so that any class, attribute or child left behind by the widget
  // makes the test fail.
  expect(page.host.innerHTML).toBe('<table id="towns"></table>');
});
