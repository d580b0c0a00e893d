/*
 * Shows real tables in a browser page and compares the measured positions and widths of their
 * cells with values computed by hand. Most tests set the width of the page's host or of the table,
 * so that the expected numbers follow from the column definitions. Changes that the table follows
 * with a delay are polled or awaited before they are checked. The older layout is reached by
 * faking a theme option while the table is created.
 */
import { DataProviderMutationEvent } from 'kxs/kxdataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import type { CellContext, RowContext } from 'kxs/kxtable';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { ThemeUtils } from 'kxs/kxthemeutils';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { providerOf, rowOf, showTable, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

// The direction is set on the document, not on the table, so it would otherwise carry over into
// the next tests.
afterEach(() => document.documentElement.removeAttribute('dir'));

type Table = HTMLElementTagNameMap['kx-table'];

const widthsIn = (table: Table) =>
  [...table.querySelectorAll('th')].map((cell) => Math.round(cell.getBoundingClientRect().width));

/**
 * `properties` is spread last, so a test can also replace the defaults, such as `field`.
 */
const column = (id: string, properties: object = {}) => ({ id, headerText: id, field: 'id', ...properties });

it('distributes its width by weight, even after it is resized', async () => {
  const columns = [column('a', { weight: 1 }), column('b', { weight: 2 })];
  const table = await showTable(page, { layout: 'fixed', columns });
  // One third of 301 is rounded down to 100, and the last column gets the remaining 201.
  table.style.inlineSize = '301px';
  await expect.poll(() => widthsIn(table)).toEqual([100, 201]);
  table.style.inlineSize = '600px';
  await expect.poll(() => widthsIn(table)).toEqual([200, 400]);
});

it('wraps long texts beside a column with a given width instead of scrolling', async () => {
  page.host.style.inlineSize = '300px';
  const table = await showTable(page, {
    data: providerOf([{ id: 'A town whose name goes on and on', people: 1 }]),
    columns: [column('a'), column('b', { field: 'people', width: 120 })],
  });
  // The given 120 pixels are kept, and the text column gets the other 180, whether its full text
  // is wider or narrower than that.
  expect(widthsIn(table)).toEqual([180, 120]);
});

it('fits columns to their content, and follows size changes without measuring the rows again', async () => {
  page.host.style.inlineSize = '400px';
  const columns = [column('a'), column('b', { field: 'people', style: 'vertical-align: bottom' })];
  const long = 'A town whose name goes on and on and on, as if it had no end at all';
  const table = await showTable(page, { data: providerOf([{ id: long, people: 1 }]), columns });
  const inner = table.querySelector('table') ?? table;
  const classes: (string | null)[] = [];
  // Old values are recorded because measuring removes the class for fitted tables and applying the
  // widths adds it again. The record of that addition has an old value without the class, even if
  // both happen before the browser draws.
  const observer = new MutationObserver((records) => classes.push(...records.map(({ oldValue }) => oldValue)));
  observer.observe(inner, { attributeFilter: ['class'], attributeOldValue: true });
  const [before = 0, beside = 0] = widthsIn(table);
  page.host.style.inlineSize = '300px';
  await expect.poll(() => widthsIn(table).reduce((sum, width) => sum + width)).toBe(300);
  const [after = 0, least = 0] = widthsIn(table);
  observer.disconnect();
  // The long text gives up nearly all of the lost 100 pixels. The second column holds a short
  // number that can't be broken, so its minimum and full widths hardly differ.
  expect([before + beside, after < before, beside - least < 5]).toEqual([400, true, true]);
  // An old value without the class would mean that the columns were measured again, although only
  // the available width has changed.
  expect(classes.filter((names) => !names?.includes('kx-table-fitted'))).toEqual([]);
  expect(getComputedStyle(table.querySelectorAll('td')[1] ?? table).alignContent).toBe('end');
});

const makeText = (text: unknown) => Object.assign(document.createElement('span'), { textContent: String(text) });

it('finds the widths for many rows of text by measuring a few of them', async () => {
  page.host.style.inlineSize = '400px';
  // More than 50 rows are needed here, since `findSpareRows` returns none for smaller tables.
  const ids = Array.from({ length: 80 }, (_, at) => `${at}`);
  // The full width and the minimum width depend on different rows: this one has the longest text,
  // while row 60 has the longest single word. Skipping either row would change the result.
  ids[30] = 'One with the longest name of them all, by far';
  ids[60] = 'Llanfairpwllgwyngyll';
  const data = providerOf(ids.map((id, people) => ({ id, people })));
  const columns = [column('a'), column('b', { field: 'people' }), column('c', { field: 'people' })];
  const table = await showTable(page, { data, columns, scrollPolicy: 'loadAll' });
  const widths = widthsIn(table);
  // Rows that contain more than text are all measured.
  table.columns = columns.map((each) => ({ ...each, renderer: ({ data: text }: CellContext) => makeText(text) }));
  await page.settle();
  // Measuring a selection of rows and measuring all of them must give the same widths, and no row
  // may be left hidden afterwards.
  expect([widths, table.querySelector('tr[hidden]')]).toEqual([widthsIn(table), null]);
});

it.each([
  ['', ''],
  ['100px', ''],
  ['', '100px'],
])(
  'keeps content below the rows visible while they scroll (height "%s", maximum "%s")',
  async (blockSize, maxBlockSize) => {
    const table = document.createElement('kx-table');
    const bottomContent = document.createElement('div');
    bottomContent.slot = 'bottom';
    bottomContent.textContent = 'Five towns';
    table.append(bottomContent);
    Object.assign(table.style, { blockSize, maxBlockSize });
    // The table starts with a single row and gets the others later, so the content below has to
    // stay in place while the rows grow.
    Object.assign(table, { data: providerOf(towns.slice(0, 1)), columns: [column('a')] });
    page.host.append(table);
    await page.settle();
    table.data = providerOf(towns);
    await page.settle();
    const { scrollHeight = 0, clientHeight = 0 } = table.querySelector('.kx-table-scroller') ?? {};
    const [inner, outer] = [bottomContent.getBoundingClientRect().bottom, table.getBoundingClientRect().bottom];
    // The content below the rows must end exactly where the table ends, whether or not the rows
    // overflow their scroller.
    expect([scrollHeight > clientHeight, Math.round(inner - outer)]).toEqual([blockSize + maxBlockSize !== '', 0]);
  },
);

it.each(['ltr', 'rtl'])('keeps frozen columns in place while the others scroll (%s)', async (direction) => {
  document.documentElement.dir = direction;
  // Together with the frozen columns, these need 80 + 4 * 200 + 60 = 940 pixels. In a host of 400
  // pixels, the table can thus be scrolled by up to 540.
  const wide = ['b', 'c', 'd', 'e'].map((id) => column(id, { width: 200 }));
  const columns = [
    column('a', { width: 80, frozenEdge: 'start' }),
    ...wide,
    column('f', { width: 60, frozenEdge: 'end' }),
  ];
  page.host.style.inlineSize = '400px';
  const table = await showTable(page, { columns });
  const scroller = table.querySelector('.kx-table-scroller') ?? table;
  // Measures from the side where reading starts, so that both directions share the same expected
  // numbers.
  const placeOf = (at: number) => {
    const cell = table.querySelectorAll('tbody td')[at];
    const inner = cell?.getBoundingClientRect();
    const outer = table.getBoundingClientRect();
    return Math.round(direction === 'ltr' ? (inner?.left ?? 0) - outer.left : outer.right - (inner?.right ?? 0));
  };
  const before = [placeOf(0), placeOf(1), placeOf(5)];
  // In right-to-left documents, `scrollLeft` is 0 at the start and becomes negative towards the
  // end.
  scroller.scrollLeft = direction === 'ltr' ? 150 : -150;
  expect(before).toEqual([0, 80, 340]);
  // Only the second column moves, from 80 to 80 - 150 = -70. The last one stays at 400 - 60 = 340.
  expect([placeOf(0), placeOf(1), placeOf(5)]).toEqual([0, -70, 340]);
  const edges = () =>
    [...table.querySelectorAll('thead .kx-table-frozen-edge')].map((cell) => cell.getAttribute('abbr'));
  // Both sides are marked: 150 pixels are scrolled under the first column, and 390 more can still
  // come out from under the last one.
  await expect.poll(edges).toEqual(['a', 'f']);
  // Drawing the rows again must keep both the scroll position and the marks.
  table.refresh();
  await page.settle();
  expect([placeOf(1), edges()]).toEqual([-70, ['a', 'f']]);
});

it('keeps frozen cells in place when the row for a new record and the footer are drawn again', async () => {
  page.host.style.inlineSize = '300px';
  const columns = ['a', 'b', 'c', 'd'].map((id, index) =>
    column(id, { width: 100, frozenEdge: index < 2 ? 'start' : undefined, footerRenderer: () => id }),
  );
  const data = providerOf(towns);
  const template = Object.assign(document.createElement('template'), { innerHTML: '<input size="3">' });
  template.slot = 'addRowCellTemplate';
  const table = document.createElement('kx-table');
  table.append(template);
  Object.assign(table, { columns, data, addRowDisplay: 'top' });
  page.host.append(table);
  await page.settle();
  const scroller = table.querySelector('.kx-table-scroller') ?? table;
  scroller.scrollLeft = 60;
  // No unfrozen column precedes `a` or `b`, so both cover others as soon as the table is scrolled.
  // Only the innermost one, `b`, gets the mark.
  await expect.poll(() => table.querySelector('thead .kx-table-frozen-edge')?.getAttribute('abbr')).toBe('b');
  const startsIn = (selector: string) =>
    [...table.querySelectorAll(selector)].map((cell) =>
      Math.round(cell.getBoundingClientRect().left - table.getBoundingClientRect().left),
    );
  const addRowCells = '.kx-table-add-row-placeholder > td';
  // The frozen columns stay at 0 and 100, while the others move from 200 and 300 to 140 and 240.
  expect([startsIn(addRowCells), startsIn('tfoot td')]).toEqual([
    [0, 100, 140, 240],
    [0, 100, 140, 240],
  ]);
  const entered = table.querySelector('.kx-table-add-row-placeholder');
  page.find(`${addRowCells} input`).focus();
  await userEvent.keyboard('{Enter}');
  await page.settle();
  // The old row must have left the document. This proves that the cells measured here are new
  // ones, which had to get their offsets again.
  expect([entered?.isConnected, startsIn(addRowCells)]).toEqual([false, [0, 100, 140, 240]]);
  const row = { id: 'Unseen', people: 1 };
  const update = { keys: new Set(['Unseen']), data: [row], metadata: [{ key: 'Unseen' }], indexes: [99] };
  // This time the redraw is triggered by a data event instead of the keyboard. New cells without
  // offsets would scroll away with the others.
  data.dispatchEvent(new DataProviderMutationEvent({ update }));
  await page.settle();
  expect([startsIn(addRowCells), startsIn('tfoot td')]).toEqual([
    [0, 100, 140, 240],
    [0, 100, 140, 240],
  ]);
});

it('resizes the columns on both sides of a dragged edge, but never below the width of their padding', async () => {
  page.host.style.inlineSize = '400px';
  // The three widths add up to only 300 of 400 pixels. The last column is filled up to 200, so the
  // dragged pair shares 300.
  const columns = ['a', 'b', 'c'].map((id) => column(id, { width: 100, resizable: 'enabled' }));
  const table = await showTable(page, { columns });
  const cell = table.querySelectorAll('th')[1] ?? table;
  const { right, top } = cell.getBoundingClientRect();
  // `x` is relative to the original right edge of the second column, also after that edge has
  // moved.
  const send = (type: string, x: number) => {
    const position = { clientX: right + x, clientY: top + 5, pointerId: 7, button: 0, buttons: 1 };
    cell.dispatchEvent(new PointerEvent(type, { ...position, bubbles: true, cancelable: true }));
  };
  // Two pixels inside the edge is within the reach of a mouse. Releasing at 28 moves the edge by
  // 30, which gives 130 and 170.
  send('pointerdown', -2);
  send('pointermove', 20);
  send('pointerup', 28);
  await page.settle();
  expect(table.columns?.map(({ width }) => width)).toEqual([100, 130, 170]);
  expect(widthsIn(table)).toEqual([100, 130, 170]);
  // The edge is now at 30, so this is again two pixels inside it.
  send('pointerdown', 28);
  // This requests 130 + 272 = 402 pixels, more than the 300 that both columns share, so the width
  // is limited. Canceling the drag must then bring back the widths from before it.
  send('pointermove', 300);
  send('pointercancel', 300);
  await page.settle();
  expect(widthsIn(table)).toEqual([100, 130, 170]);
});

async function showOlderLayout(properties: Partial<Table>): Promise<Table> {
  // Bound before the spy is installed. Looking the method up inside the mock would find the mock
  // itself and never end.
  const originalParse = ThemeUtils.parseJSONFromFontFamily.bind(ThemeUtils);
  const theme = vi
    .spyOn(ThemeUtils, 'parseJSONFromFontFamily')
    .mockImplementation((marker) =>
      marker === 'kx-table-option-defaults' ? { layout: 'legacy' } : originalParse(marker),
    );
  try {
    return await showTable(page, properties);
  } finally {
    // Restored even if showing the table fails. The tests go on after this, so they rely on the
    // table having read its layout by then.
    theme.mockRestore();
  }
}

it.each([
  ['sticky', showTable.bind(undefined, page)],
  ['older', showOlderLayout],
])('keeps all cells below their headers, even if rows hide or span some (%s)', async (_layout, show) => {
  const style = 'display: none';
  const columns = ['a', 'b', 'c', 'd'].map((id, at) =>
    column(id, { footerRenderer: () => id, ...(at === 0 && { headerStyle: style, footerStyle: style, style }) }),
  );
  const renderer = ({ parentElement }: RowContext) => {
    // The three cells span 1 + 2 + 1 = 4 columns. The renderer doesn't hide the first one itself,
    // although its column is hidden.
    const cells = [1, 2, 1].map((colSpan) => Object.assign(document.createElement('td'), { colSpan }));
    parentElement.append(...cells);
  };
  const table = await show({ columns, row: { renderer } });
  const leftsIn = (row: string) =>
    [...table.querySelectorAll(`${row} > *`)].map((cell) => Math.round(cell.getBoundingClientRect().left));
  const [hidden, b = 0, c, d = 0] = leftsIn('thead tr');
  // The second cell covers `b` and `c`, so the third has to start below `d`. Cells that aren't
  // displayed have an empty rectangle, whose left side is 0 in each row.
  expect([b < d, leftsIn('tfoot tr'), leftsIn('tbody tr:last-child')]).toEqual([
    true,
    [hidden, b, c, d],
    [hidden, b, d],
  ]);
  const [rows, footer] = ['tbody', 'tfoot'].map((name) => table.querySelector(name)?.getBoundingClientRect());
  // No number is at least NaN, so the check also fails if the table body is missing.
  expect(footer?.top).toBeGreaterThanOrEqual(rows?.bottom ?? Number.NaN);
});

it('scrolls the rows between header and footer in the older layout', async () => {
  page.host.style.inlineSize = '400px';
  const columns = ['a', 'b', 'c'].map((id) => column(id, { width: 200, footerRenderer: () => id }));
  const table = await showOlderLayout({ columns, selectionMode: { row: 'single' } });
  table.style.blockSize = '200px';
  const body = table.querySelector('tbody') ?? table;
  // In this layout the table body itself scrolls, so the header and the footer have to follow it
  // by the same 150 pixels.
  const lefts = () =>
    ['th', 'tbody td', 'tfoot td'].map((cell) => table.querySelectorAll(cell)[1]?.getBoundingClientRect().left);
  const [before = 0] = lefts();
  body.scrollLeft = 150;
  await expect.poll(lefts).toEqual([before - 150, before - 150, before - 150]);
  table.scrollPosition = { rowKey: 'Mallow' };
  await page.settle();
  const { bottom } = body.getBoundingClientRect();
  // The row is brought into view at the lower edge of the body, not hidden behind the footer.
  expect(Math.round(rowOf(table, 'Mallow').getBoundingClientRect().bottom)).toBe(Math.round(bottom));
  expect(widthsIn(table)).toEqual([200, 200, 200]);
  await userEvent.click(rowOf(table, 'Mallow'));
  expect(document.activeElement).toBe(table.querySelector('table'));
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(body);
});

it('shows a line while a column edge is dragged in the older layout, and resizes the columns when the drag ends', async () => {
  page.host.style.inlineSize = '400px';
  const columns = ['a', 'b', 'c'].map((id) => column(id, { width: 100, resizable: 'enabled' }));
  const table = await showOlderLayout({ columns });
  const cell = table.querySelectorAll('th')[1] ?? table;
  const { right } = cell.getBoundingClientRect();
  // The finger starts at 98 of 100 pixels, which is 2 pixels from the edge.
  const finger = putFingerDown(cell, 0.98);
  finger.move(cell, 0.5);
  const line = () => table.querySelector('.kx-table-column-header-resize-indicator')?.getBoundingClientRect();
  const widths = () => widthsIn(table).slice(0, 2);
  // Moving from 98 to 50 shifts the line by -48, while the columns keep their widths until the
  // finger is lifted.
  expect([widths(), Math.round((line()?.left ?? 0) - right)]).toEqual([[100, 100], -48]);
  finger.lift();
  await page.settle();
  expect([widths(), line()]).toEqual([[100, 52], undefined]);
  const other = putFingerDown(cell, 0.98);
  // From about 51 pixels inside the second column, the finger moves past that column's start. The
  // requested width is then negative, so the line disappears and lifting the finger changes
  // nothing.
  other.move(table, 0);
  other.lift();
  await page.settle();
  expect(widths()).toEqual([100, 52]);
});

it('lets touch users change a range of rows with its handles in the older layout', async () => {
  const table = await showOlderLayout({ selectionMode: { row: 'multiple' } });
  const selected = () => textsIn(table, '.kx-selected.kx-table-body-row').map((text) => text.split(' ')[0]);
  const tap = (id: string) => {
    const cell = rowOf(table, id).cells[1] ?? table;
    putFingerDown(cell).lift();
    cell.click();
  };
  tap('Dingle');
  const finger = putFingerDown(page.find('[aria-label="Last selected row"]'));
  finger.move(rowOf(table, 'Kerry'), 0.2);
  expect(selected()).toEqual(['Dingle', 'Galway', 'Kerry']);
  // Dingle stays the fixed end of the range. Dragging the last handle above it turns the range
  // around instead of emptying it.
  finger.move(rowOf(table, 'Cork'), 0.2);
  finger.lift();
  expect(selected()).toEqual(['Cork', 'Dingle']);
  tap('Mallow');
  // Tapping another row replaces the range with that row, which gets both handles. The selector
  // matches the common ending of their labels.
  expect([selected(), table.querySelectorAll('[aria-label$="selected row"]').length]).toEqual([['Mallow'], 2]);
  table.selected = { row: new KeySetImpl() };
  await page.settle();
  expect(table.querySelector('[aria-label$="selected row"]')).toBeNull();
});

it('keeps scrolling while a finger holds a range handle at the edge of the rows', async () => {
  // The dot keeps the name of row 1 from also being the beginning of the names of rows 10 to 19.
  const rows = Array.from({ length: 30 }, (_, at) => ({ id: `Town ${at}.`, people: at }));
  const table = await showOlderLayout({ data: providerOf(rows), selectionMode: { row: 'multiple' } });
  const cell = rowOf(table, 'Town 1.').cells[1] ?? table;
  putFingerDown(cell).lift();
  cell.click();
  const finger = putFingerDown(page.find('[aria-label="Last selected row"]'));
  // The finger moves just once, close to the lower edge. Everything selected after that has to
  // come from scrolling on its own.
  finger.move(page.find('.kx-table-body'), 0.5, 0.99);
  const selected = () => textsIn(table, '.kx-selected.kx-table-body-row').length;
  // The range grows from row 1 to row 29, which is 29 rows. The longer timeout leaves time to
  // scroll that far.
  await expect.poll(selected, { timeout: 10_000 }).toBe(29);
  finger.lift();
});
