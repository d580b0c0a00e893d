/*
 * Checks drags of rows and columns on tables rendered in a real browser. Each test shows one or
 * two tables, starts a drag on a cell, row or header, moves it over a target and reads the outcome
 * from the text and elements in the page. The row tests share drop options that record the
 * reported index and keys in an array. Nothing there changes the data, so the tests compare what
 * the application is told, whereas the column tests look at the new order itself.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { headersIn, providerOf, rowOf, showTable, startDragging, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

type Table = HTMLElementTagNameMap['kx-table'];

const headerOf = (table: Table, at: number) => table.querySelectorAll('th')[at] ?? table;

/** Returns the visible rows. "…" is the gap and "—" the line where a drop would insert rows. */
const visibleRowsIn = (table: Table) => {
  // The row that marks the drop position has no text, so its empty first word is replaced by the
  // sign. The class tells whether that row is drawn as a line or as a gap.
  const sign = table.querySelector('.kx-table-body-row-drop-target') ? '—' : '…';
  return textsIn(table, 'tbody tr').map((text) => text.split(' ')[0] || sign);
};

function createDndOptions(events: unknown[]) {
  // Reads the keys back from the transferred data, so an event proves both the position and that
  // the rows were written under the right type.
  const drop = (event: DragEvent, { rowIndex }: { readonly rowIndex?: number }) => {
    const rows: { readonly key: unknown }[] = JSON.parse(event.dataTransfer?.getData('text/towns') ?? '[]');
    events.push([rowIndex, rows.map(({ key }) => key)]);
  };
  return { dnd: { drag: { rows: { dataTypes: 'text/towns' } }, drop: { rows: { dataTypes: 'text/towns', drop } } } };
}

it('drags all selected rows to another position, which a gap shows', async () => {
  const events: unknown[] = [];
  const selected = { row: new KeySetImpl(['Cork', 'Kerry']) };
  const table = await showTable(page, { selectionMode: { row: 'multiple' }, selected, ...createDndOptions(events) });
  const finger = startDragging(rowOf(table, 'Cork').cells[1] ?? table);
  // At 0.8 of its height the pointer is in the lower half of Galway, so the gap follows that row.
  finger.move(rowOf(table, 'Galway'), 0.5, 0.8);
  expect(visibleRowsIn(table)).toEqual(['Dingle', 'Galway', '…', 'Mallow']);
  finger.lift();
  // The index is 3 although two rows are visible above the gap, because the hidden Cork row still
  // counts.
  expect(events).toEqual([[3, ['Cork', 'Kerry']]]);
  // The drop handler merely records, so all towns have to be visible again in their old order.
  expect(textsIn(table).map((text) => text.split(' ')[0])).toEqual(towns.map(({ id }) => id));
  expect(document.querySelector('.kx-table-container-drag-image, .kx-table-drag-source-opaque')).toBeNull();
  // Rows that aren't selected can't be dragged.
  startDragging(rowOf(table, 'Dingle')).lift();
  // Dingle isn't selected, so the second attempt adds no event.
  expect(events).toHaveLength(1);
});

it('inserts dropped rows at the gap, even if other rows are added and removed above it', async () => {
  const events: unknown[] = [];
  const rows = observableArray(towns);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const selected = { row: new KeySetImpl(['Cork']) };
  const table = await showTable(page, {
    data,
    selectionMode: { row: 'single' },
    selected,
    ...createDndOptions(events),
  });
  const finger = startDragging(rowOf(table, 'Cork').cells[1] ?? table);
  finger.move(rowOf(table, 'Galway'), 0.5, 0.8);
  // Adds a row above the gap, which pushes the gap from index 3 to 4 among the displayed rows.
  rows.value = [{ id: 'Athlone', people: 22 }, ...rows.value];
  await page.settle();
  // Pointing at the indicator itself must keep the position, as no row is under the pointer there.
  finger.move(table.querySelector('.kx-table-body-row-drag-indicator') ?? table);
  // The first row is still fading out when the user drops the dragged one.
  const removedRow = rowOf(table, 'Athlone');
  rows.value = rows.value.slice(1);
  // Waits until the fading has begun, so that the drop happens while the removed row is still
  // displayed.
  await vi.waitFor(() => expect(removedRow.getAnimations({ subtree: true })).not.toHaveLength(0));
  finger.lift();
  // Athlone, Cork, Dingle and Galway are displayed above the gap. Athlone no longer belongs to the
  // data, which leaves 3.
  expect(events).toEqual([[3, ['Cork']]]);
});

it('accepts rows from another table, at a line between rows or in an empty table', async () => {
  const events: unknown[] = [];
  const selected = { row: new KeySetImpl(['Cork']) };
  const from = await showTable(page, { selectionMode: { row: 'single' }, selected, ...createDndOptions([]) });
  const to = await showTable(page, { data: providerOf(towns.slice(3)), ...createDndOptions(events) });
  for (const table of [from, to]) table.style.blockSize = '250px';
  const finger = startDragging(rowOf(from, 'Cork'));
  finger.move(rowOf(to, 'Mallow'), 0.5, 0.2);
  // The drag began in the other table, so this one shows a line instead of a gap. The upper part
  // of Mallow means before it, at index 1.
  expect(visibleRowsIn(to)).toEqual(['Kerry', '—', 'Mallow']);
  finger.lift();
  to.data = providerOf([]);
  await page.settle();
  const second = startDragging(rowOf(from, 'Cork'));
  const moveToBody = () => second.move(to.querySelector('tbody') ?? to);
  moveToBody();
  // An empty table shows a gap even for rows from elsewhere.
  expect(visibleRowsIn(to)).toEqual(['…']);
  second.move(rowOf(from, 'Dingle'));
  // Once the drag is back over its own table, the indicator is gone and the text of the empty
  // table is all that's left.
  expect(visibleRowsIn(to)).toEqual(['Nothing']);
  moveToBody();
  second.lift();
  expect(events).toEqual([
    [1, ['Cork']],
    [0, ['Cork']],
  ]);
});

it('moves columns by their headers, and reports their new order to the application', async () => {
  const columns = ['a', 'b', 'c', 'd'].map((field) => ({ headerText: field, field, frozenEdge: 'start' as const }));
  const data = providerOf([Object.assign({ id: '1', people: 0 }, { a: 'A', b: 'B', c: 'C', d: 'D' })]);
  const table = await showTable(page, { data, columns, dnd: { reorder: { columns: 'enabled' } } });
  const move = async (from: number, to: number, x: number) => {
    const finger = startDragging(headerOf(table, from));
    finger.move(headerOf(table, to), x);
    // Has to be read before the finger is lifted, because the line is gone after the drag.
    const line = table.querySelector('.kx-table-column-drop-line') !== null;
    for (const image of document.querySelectorAll('.kx-table-column-header-drag-image')) {
      expect(getComputedStyle(image).position).toBe('fixed');
    }
    finger.lift();
    await page.settle();
    return [line, textsIn(table), headersIn(table).join(' ')];
  };
  // Near the left edge of d, column b lands before it.
  expect(await move(1, 3, 0.2)).toEqual([true, ['A C B D'], 'a c b d']);
  // Near the right edge of d, column a lands after it and becomes the last one.
  expect(await move(0, 3, 0.8)).toEqual([true, ['C B D A'], 'c b d a']);
  // Dropping the column here changes nothing.
  expect(await move(1, 2, 0.2)).toEqual([false, ['C B D A'], 'c b d a']);
  // The new order is also written to the table's own `columns` property.
  expect(table.columns?.map(({ field }) => field)).toEqual(['c', 'b', 'd', 'a']);
  expect(table.querySelector('.kx-table-column-drop-line, .kx-table-drag-source-opaque')).toBeNull();
});

it('lets users continue typing in a field while they move its column', async () => {
  const renderer = () => document.createElement('input');
  const columns = ['a', 'b', 'c'].map((field) => ({ headerText: field, field, ...(field === 'a' && { renderer }) }));
  const table = await showTable(page, { columns, dnd: { reorder: { columns: 'enabled' } } });
  const field = rowOf(table, '').querySelector('input');
  const events: string[] = [];
  field?.addEventListener('blur', () => events.push('blur'));
  field?.focus();
  // The first move takes column a to the end. The second brings it back from index 2 to the
  // middle, so both directions are covered.
  for (const [from, to, x] of [
    [0, 2, 0.8],
    [2, 1, 0.2],
  ] as const) {
    const finger = startDragging(headerOf(table, from));
    finger.move(headerOf(table, to), x);
    finger.lift();
    await page.settle();
    expect(headersIn(table)[to]).toBe('a');
    // The same input element must be in the moved cell and still have the focus, without having
    // lost it for a moment.
    expect([field?.closest('td')?.cellIndex, document.activeElement, events]).toEqual([to, field, []]);
  }
});
