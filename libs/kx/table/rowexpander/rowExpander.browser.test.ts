import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { FlattenedTreeTableDataSource } from 'kxs/kxflattenedtreetabledatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import { type AccessibleContext, RowExpander, type RowExpanderContext, type RowsHost } from 'kxs/kxrowexpander';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { showTable, textsIn } from '../table.testing.ts';

const page = useTestPage();

expect(RowExpander.widgetName).toBe('kxRowExpander');

interface Unit {
  readonly id: string;
  readonly children?: readonly Unit[];
}

const units: readonly Unit[] = [
  { id: 'Cork', children: [{ id: 'Cobh' }, { id: 'Youghal' }] },
  { id: 'Kerry', children: [{ id: 'Tralee' }] },
];

async function setUp() {
  const tree = new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' });
  const view = new FlattenedTreeDataProviderView(tree, { expanded: new ExpandedKeySet(['Cork']) });
  const { value } = await view.fetchFirst()[Symbol.asyncIterator]().next();
  const table = await page.show('<div tabindex="0"></div>');
  const told: AccessibleContext[] = [];
  const host: RowsHost = {
    widget: () => table,
    getContextByNode: (node) => {
      const row = node instanceof Element ? node.closest<HTMLElement>('[data-key]') : null;
      return row && { key: row.dataset.key };
    },
    getCurrentRow: () => ({ rowKey: 'Kerry' }),
    _setAccessibleContext: (context) => told.push(context),
  };
  const expanders = value.metadata.map((metadata) => {
    const row = document.createElement('div');
    row.dataset.key = String(metadata.key);
    const expander = document.createElement('kx-row-expander');
    const context: RowExpanderContext = { ...metadata, component: host, datasource: view };
    Object.assign(expander, { context });
    row.append(expander);
    table.append(row);
    return expander;
  });
  await page.settle();
  const [cork, cobh, , kerry] = expanders;
  if (!cork || !cobh || !kerry) throw new Error('A row is missing.');
  return { view, table, told, cork, cobh, kerry };
}

const iconOf = (expander: HTMLElement): HTMLElement => expander.querySelector('a') ?? expander;

it('Opens when the rows are there, and tells the page once', async () => {
  const { view, cork, kerry } = await setUp();
  const heard: unknown[] = [];
  for (const type of ['kxExpand', 'kxCollapse']) {
    kerry.addEventListener(type, (event) => event instanceof CustomEvent && heard.push([type, event.detail.rowKey]));
  }
  expect([iconOf(cork).ariaExpanded, iconOf(kerry).ariaExpanded]).toEqual(['true', 'false']);
  const statesBefore: unknown[] = [];
  view.addEventListener('mutate', () => statesBefore.push(iconOf(kerry).ariaExpanded));
  await userEvent.click(iconOf(kerry));
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('true'));
  iconOf(kerry).focus();
  await userEvent.keyboard(' ');
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('false'));
  expect([heard, statesBefore]).toEqual([
    [
      ['kxExpand', 'Kerry'],
      ['kxCollapse', 'Kerry'],
    ],
    ['false', 'true'],
  ]);
});

it('Leaves rows without any below them alone', async () => {
  const { view, cobh } = await setUp();
  const set = vi.spyOn(view, 'setExpanded');
  iconOf(cobh).click();
  expect([set.mock.calls.length, iconOf(cobh).tabIndex, location.hash]).toEqual([0, -1, '']);
});

it('Hears keys for its row anywhere in the table, or for the current one, and says where the row stands', async () => {
  const { table, told, cobh, kerry } = await setUp();
  table.focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(iconOf(kerry).ariaExpanded).toBe('false');
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  await vi.waitFor(() => expect(iconOf(kerry).ariaExpanded).toBe('true'));
  const detail = { ctrlKey: true, altKey: true, code: 'Digit5', bubbles: true };
  iconOf(cobh).dispatchEvent(new KeyboardEvent('keydown', detail));
  await vi.waitFor(() => expect(told).toEqual([{ context: 'Level 2, row 1 of 2', state: '', ancestors: [] }]));
});

const open = ['Cork'];
const older = units.map(({ id, children }) => ({
  attr: { id },
  children: (children ?? []).map((child) => ({ attr: { id: child.id } })),
}));

it.each([
  [
    'a tree',
    () =>
      new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' }), {
        expanded: new ExpandedKeySet(open),
      }),
  ],
  [
    'an older tree',
    () =>
      new FlattenedTreeTableDataSource(new FlattenedTreeDataSource(new JsonTreeDataSource(older), { expanded: open })),
  ],
])('Shows %s in a table, where rows open, are sorted, and tell their place', async (_name, createData) => {
  const renderer = ({ cellContext, data }: CellContext) => [
    Object.assign(document.createElement('kx-row-expander'), { context: cellContext }),
    document.createTextNode(String(data)),
  ];
  const columns = [{ id: 'id', headerText: 'Unit', field: 'id', renderer }];
  const table = await showTable(page, { data: createData(), columns, selectionMode: { row: 'single' } });
  const shown = () => textsIn(table).map((text) => text.replace('chevron_right', ''));
  expect(shown()).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry']);
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  const spoken = () => table.querySelector('[role=status]')?.textContent;
  await expect.poll(spoken).toMatch(/^Cobh, .*Level 2, row 1 of 2$/);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.poll(spoken).toBe('Kerry, Level 1, row 2 of 2, closed');
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  await expect.poll(shown).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry', 'Tralee']);
  for (const _direction of ['ascending', 'descending']) table.querySelector('th')?.click();
  await expect.poll(shown).toEqual(['Kerry', 'Tralee', 'Cork', 'Youghal', 'Cobh']);
  await page.settle();
});
