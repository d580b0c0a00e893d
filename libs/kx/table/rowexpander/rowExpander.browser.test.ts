/*
 * Tests row expanders in a real browser at three levels: in a plain element that acts as the host,
 * in a table, and in a grid. Most tests build a tree of units, flatten it into rows, toggle a
 * group by click or key, and wait until the displayed rows match. The table tests that take their
 * data from a shared list run twice, once with a tree data provider and once with an older tree
 * data source, and expect the same rows from both. Expanding is asynchronous, so results are
 * polled rather than read right after a click.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxdatagrid';
import { TableDataSourceAdapter } from 'kxs/kxdataprovideradapter';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { FlattenedTreeTableDataSource } from 'kxs/kxflattenedtreetabledatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { ExpandedKeySet, KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { type AccessibleContext, RowExpander, type RowExpanderContext, type RowsHost } from 'kxs/kxrowexpander';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { rowOf, showTable, textsIn } from '../table.testing.ts';

const page = useTestPage();

// Runs while the module loads, before any test starts.
expect(RowExpander.widgetName).toBe('kxRowExpander');

interface Unit {
  readonly id: string;
  readonly children?: readonly Unit[];
}

/**
 * Siblings are already in ascending order, so only a descending sort changes what is displayed.
 */
const units: readonly Unit[] = [
  { id: 'Cork', children: [{ id: 'Cobh' }, { id: 'Youghal' }] },
  { id: 'Kerry', children: [{ id: 'Tralee' }] },
];

/**
 * Builds rows without a table. The host is a plain object that offers just what the expanders
 * need, so a test can see which calls reach it. Cork starts expanded, which gives the rows Cork,
 * Cobh, Youghal and Kerry.
 */
async function setUp() {
  const tree = new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' });
  const view = new FlattenedTreeDataProviderView(tree, { expanded: new ExpandedKeySet(['Cork']) });
  // Takes only the first block, which has to contain all four rows.
  const { value } = await view.fetchFirst()[Symbol.asyncIterator]().next();
  const table = await page.show('<div tabindex="0"></div>');
  const events: AccessibleContext[] = [];
  const host: RowsHost = {
    widget: () => table,
    // Returns null outside the rows, for example for the table element itself. Key presses there
    // go to the row from `getCurrentRow`, which is always Kerry.
    getContextByNode: (node) => {
      const row = node instanceof Element ? node.closest<HTMLElement>('[data-key]') : null;
      return row && { key: row.dataset.key };
    },
    getCurrentRow: () => ({ rowKey: 'Kerry' }),
    _setAccessibleContext: (context) => events.push(context),
  };
  const expanders = value.metadata.map((metadata) => {
    const row = document.createElement('div');
    row.dataset.key = String(metadata.key);
    const expander = document.createElement('kx-row-expander');
    // The metadata describes the row's place in the tree. The host and the view are added because
    // the expander listens in the one and changes the other.
    const context: RowExpanderContext = { ...metadata, component: host, datasource: view };
    Object.assign(expander, { context });
    row.append(expander);
    table.append(row);
    return expander;
  });
  await page.settle();
  // The gap skips Youghal, the third row.
  const [cork, cobh, , kerry] = expanders;
  if (!cork || !cobh || !kerry) throw new Error('A row is missing.');
  return { view, table, events, cork, cobh, kerry };
}

const iconOf = (expander: HTMLElement): HTMLElement => expander.querySelector('a') ?? expander;

it('expands when the child rows are loaded, and notifies the application once', async () => {
  const { view, cork, kerry } = await setUp();
  const events: unknown[] = [];
  for (const type of ['kxExpand', 'kxCollapse']) {
    kerry.addEventListener(type, (event) => event instanceof CustomEvent && events.push([type, event.detail.rowKey]));
  }
  expect([iconOf(cork).ariaExpanded, iconOf(kerry).ariaExpanded]).toEqual(['true', 'false']);
  // Reads the icon's state during each mutate event of the view. The expected values are the
  // states before each change, 'false' and then 'true', so the icon must not switch before the
  // rows have changed. Two entries also mean one event per toggle.
  const statesBefore: unknown[] = [];
  view.addEventListener('mutate', () => statesBefore.push(iconOf(kerry).ariaExpanded));
  await userEvent.click(iconOf(kerry));
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('true'));
  // The space key goes to the focused element, so the icon needs the focus first.
  iconOf(kerry).focus();
  await userEvent.keyboard(' ');
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('false'));
  expect([events, statesBefore]).toEqual([
    [
      ['kxExpand', 'Kerry'],
      ['kxCollapse', 'Kerry'],
    ],
    ['false', 'true'],
  ]);
});

it('does nothing for rows without child rows', async () => {
  const { view, cobh } = await setUp();
  const setExpanded = vi.spyOn(view, 'setExpanded');
  iconOf(cobh).click();
  // The hash stays empty because a click on the icon, which can be a link, must not navigate.
  expect([setExpanded.mock.calls.length, iconOf(cobh).tabIndex, location.hash]).toEqual([0, -1, '']);
});

it('handles keys for its row or the current one, and announces the position of the row', async () => {
  const { table, events, cobh, kerry } = await setUp();
  // With the focus on the table, no row contains the event target, so keys are meant for the
  // current row, Kerry. The arrow key alone must do nothing; with Ctrl it expands the row.
  table.focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(iconOf(kerry).ariaExpanded).toBe('false');
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('true'));
  const detail = { ctrlKey: true, altKey: true, code: 'Digit5', bubbles: true };
  // This event starts inside Cobh's row, so that row handles it although Kerry is the current one.
  // Cobh is the first of Cork's two children, hence level 2, row 1 of 2. Its state is empty
  // because it can't be expanded.
  iconOf(cobh).dispatchEvent(new KeyboardEvent('keydown', detail));
  await vi.waitFor(() => expect(events).toEqual([{ context: 'Level 2, row 1 of 2', state: '', ancestors: [] }]));
});

const expandedKeys = ['Cork'];
/**
 * The same units in the node format of the older source. Kerry becomes a node with `attr: { id:
 * 'Kerry' }` and one child node for Tralee. Only two levels are converted.
 */
const olderUnits = units.map(({ id, children }) => ({
  attr: { id },
  children: (children ?? []).map((child) => ({ attr: { id: child.id } })),
}));

/**
 * Functions instead of finished data, because the tests expand, sort and page their data and must
 * not affect each other.
 */
const trees: readonly (readonly [
  name: string,
  make: () => FlattenedTreeDataProviderView | FlattenedTreeTableDataSource,
])[] = [
  [
    'a tree',
    () =>
      new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' }), {
        expanded: new ExpandedKeySet(expandedKeys),
      }),
  ],
  [
    'an older tree',
    () =>
      new FlattenedTreeTableDataSource(
        new FlattenedTreeDataSource(new JsonTreeDataSource(olderUnits), { expanded: expandedKeys }),
      ),
  ],
];

const columns = [
  {
    id: 'id',
    headerText: 'Unit',
    field: 'id',
    renderer: ({ cellContext, data }: CellContext) => [
      Object.assign(document.createElement('kx-row-expander'), { context: cellContext }),
      document.createTextNode(String(data)),
    ],
  },
];

/**
 * The icon's name is part of the cell's text, so it's removed to leave only the unit.
 */
const unitsIn = (table: HTMLElementTagNameMap['kx-table']) =>
  textsIn(table).map((text) => text.replace('chevron_right', ''));

it.each(trees)(
  'shows %s in a table, where rows can be expanded and sorted, and announce their position',
  async (_name, createData) => {
    const table = await showTable(page, { data: createData(), columns, selectionMode: { row: 'single' } });
    const shown = () => unitsIn(table);
    expect(shown()).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry']);
    await userEvent.tab();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    const spoken = () => table.querySelector('[role=status]')?.textContent;
    await expect.poll(spoken).toMatch(/^Cobh, .*Level 2, row 1 of 2$/);
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    // The position counts siblings, not displayed rows: Kerry is the fourth row, but the second of
    // two at level 1.
    await expect.poll(spoken).toBe('Kerry, Level 1, row 2 of 2, collapsed');
    await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
    await expect.poll(shown).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry', 'Tralee']);
    // The first click sorts in ascending order and the second one in descending order. Siblings
    // are sorted within their parent, so Tralee stays below Kerry, and Youghal comes before Cobh
    // below Cork.
    for (const _direction of ['ascending', 'descending']) table.querySelector('th')?.click();
    await expect.poll(shown).toEqual(['Kerry', 'Tralee', 'Cork', 'Youghal', 'Cobh']);
    await page.settle();
  },
);

it('continues with arrow keys from the row whose expander was clicked', async () => {
  const tree = new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' });
  const table = await showTable(page, { data: new FlattenedTreeDataProviderView(tree), columns });
  await userEvent.click(rowOf(table, 'Cork').querySelector('a') ?? table);
  await expect.poll(() => unitsIn(table)).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry']);
  // Cobh is only inserted by the click. Reaching it with one key press shows that Cork became the
  // active row and stayed active while rows were added.
  await userEvent.keyboard('{ArrowDown}');
  expect(table.currentRow?.rowKey).toBe('Cobh');
});

it.each(trees)('keeps a row of %s selected when the user closes and opens its group', async (_name, createData) => {
  const table = await showTable(page, { data: createData(), columns, selectionMode: { row: 'multiple' } });
  rowOf(table, 'Cobh').click();
  // The first pass closes the group and the second one opens it again. The selection is checked
  // after the page settles, so that a late update can't drop the key unnoticed.
  for (const expected of [
    ['Cork', 'Kerry'],
    ['Cork', 'Cobh', 'Youghal', 'Kerry'],
  ]) {
    rowOf(table, 'Cork').querySelector<HTMLElement>('kx-row-expander a')?.click();
    await expect.poll(() => unitsIn(table)).toEqual(expected);
    await page.settle();
    expect(table.selected?.row?.has('Cobh')).toBe(true);
  }
  expect(rowOf(table, 'Cobh')).toHaveClass('kx-selected');
});

it('keeps a row selected while its group is closed, and after it has moved into a closed group', async () => {
  // Observable, so that assigning a new value below changes the tree while the table displays it.
  const groups = observableArray([
    { id: 'Cork', children: [{ id: 'Cobh' }, { id: 'Youghal' }] },
    { id: 'Kerry', children: [{ id: 'Tralee' }] },
  ]);
  const tree = new ArrayTreeDataProvider<Unit>(groups, { keyAttributes: 'id' });
  const data = new FlattenedTreeDataProviderView(tree, { expanded: new ExpandedKeySet(['Cork']) });
  const selected = { row: new KeySetImpl<unknown>(['Cobh', 'Youghal']), column: new KeySetImpl<unknown>() };
  const table = await showTable(page, { data, columns, selectionMode: { row: 'multiple' }, selected });
  const selectedKeys = () => KeySetUtils.toArray(table.selected?.row ?? new KeySetImpl());
  data.setExpanded(new ExpandedKeySet());
  await page.settle();
  expect([unitsIn(table), selectedKeys()]).toEqual([
    ['Cork', 'Kerry'],
    ['Cobh', 'Youghal'],
  ]);
  data.setExpanded(new ExpandedKeySet(['Cork']));
  await page.settle();
  expect(rowOf(table, 'Cobh')).toHaveClass('kx-selected');
  // Youghal disappears from the data, and Cobh moves to Kerry, which is closed. Neither is
  // displayed, but only Youghal may lose its selection, because Cobh still exists.
  groups.value = [
    { id: 'Cork', children: [] },
    { id: 'Kerry', children: [{ id: 'Tralee' }, { id: 'Cobh' }] },
  ];
  await page.settle();
  expect([unitsIn(table), selectedKeys()]).toEqual([['Cork', 'Kerry'], ['Cobh']]);
});

it.each(trees)(
  'shows %s page by page, and fills the pages when rows are expanded or collapsed',
  async (_name, createData) => {
    const tree = createData();
    // The paging view takes a data provider, so the older table source needs an adapter.
    const rows = tree instanceof FlattenedTreeTableDataSource ? new TableDataSourceAdapter(tree) : tree;
    const data = new PagingDataProviderView(rows, { pageSize: 2 });
    void data.setPage(0);
    const table = await showTable(page, { data, columns });
    // Looks up the row on each call, since it may have been rendered again after the previous
    // toggle.
    const toggle = (id: string) => rowOf(table, id).querySelector<HTMLElement>('kx-row-expander a')?.click();
    const shown = () => unitsIn(table);
    expect(shown()).toEqual(['Cork', 'Cobh']);
    toggle('Cork');
    // Closing Cork removes two rows, so Kerry moves up from index 3 to 1 and fills the first page.
    await expect.poll(shown).toEqual(['Cork', 'Kerry']);
    toggle('Cork');
    await expect.poll(shown).toEqual(['Cork', 'Cobh']);
    await data.setPage(1);
    await expect.poll(shown).toEqual(['Youghal', 'Kerry']);
    toggle('Kerry');
    // Pages count from 0. With Kerry expanded, Tralee has index 4, so it's alone on page 2.
    await data.setPage(2);
    await expect.poll(shown).toEqual(['Tralee']);
    await page.settle();
  },
);

it.each(trees)('reports that child rows of %s could not be loaded, and tries again', async (_name, createData) => {
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const data = createData();
  const table = await showTable(page, { data, columns });
  const fail = () => {
    throw new Error('Offline');
  };
  // Replaced on the prototypes because the tree is hidden inside the view, and only now because
  // Cork's child rows had to load first.
  const readChildren =
    data instanceof FlattenedTreeTableDataSource
      ? vi.spyOn(JsonTreeDataSource.prototype, 'fetchChildren').mockImplementation(fail)
      : vi.spyOn(ArrayTreeDataProvider.prototype, 'getChildDataProvider').mockImplementation(fail);
  rowOf(table, 'Kerry').querySelector<HTMLElement>('kx-row-expander a')?.click();
  await expect.poll(() => table.querySelector('[role=alert]')?.textContent).toContain('Couldn’t load all data.');
  expect(unitsIn(table)).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry']);
  // Has to happen before the retry, which would otherwise fail again.
  readChildren.mockRestore();
  page.find('.kx-table-failure-row button').click();
  await expect.poll(() => unitsIn(table).at(-1)).toBe('Tralee');
  expect(table.querySelector('[role=alert]')).toBeNull();
  log.mockRestore();
});

it('opens and closes the groups of a grid', async () => {
  const tree = new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' });
  const data = new FlattenedTreeDataProviderView(tree, { expanded: new ExpandedKeySet(['Cork']) });
  const renderer = (context: { readonly data: unknown }) => {
    const insert = document.createElement('span');
    if (typeof context.data !== 'string') return { insert };
    insert.append(Object.assign(document.createElement('kx-row-expander'), { context }), context.data);
    return { insert };
  };
  const grid = Object.assign(document.createElement('kx-data-grid'), { data, cell: { renderer } });
  grid.style.blockSize = '300px';
  page.host.append(grid);
  await page.settle();
  // Queried anew on each call, because cells can change when rows are added or removed. Cells
  // without text are left out.
  const namedCells = () => [...grid.querySelectorAll('.kx-datagrid-cell')].filter(({ textContent }) => textContent);
  const findNames = () => namedCells().map(({ textContent }) => textContent?.replace('chevron_right', ''));
  // Sorted, so that the order of the cells in the document doesn't matter.
  expect(findNames().toSorted()).toEqual(['Cobh', 'Cork', 'Kerry', 'Youghal']);
  for (const name of ['Cork', 'Kerry']) {
    // The icon's text precedes the name, so only the end of the cell's text is compared.
    const cell = namedCells().find(({ textContent }) => textContent?.endsWith(name));
    await userEvent.click(cell?.querySelector('.kx-rowexpander-icon') ?? grid);
    await page.settle();
  }
  // Cork was open and is now closed, while Kerry was closed and now shows Tralee.
  expect(findNames().toSorted()).toEqual(['Cork', 'Kerry', 'Tralee']);
});
