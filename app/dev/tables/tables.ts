/*
 * Shows one `kx-table` at a time on a development page, below a choice of sample and a choice of
 * selection mode. Each sample is a function that returns only the properties in which its table
 * differs, so its data provider is created when the sample is shown. Both choices store their
 * value in variables of `render` and then call `show`, which builds a new table and replaces the
 * previous one. The sample accounts are created once and shared by the samples.
 */
import { createDemoData } from 'definition';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { DataProvider } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import type { CellContext, ColumnDefinition } from 'kxs/kxtable';
import 'kxs/kxtable';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './tables.css';

type Table = HTMLElementTagNameMap['kx-table'];

const accounts = createDemoData({ accounts: 500 }).accounts ?? [];

/**
 * Rows are identified by `PartyId`, so it has to be unique among the accounts. A count above the
 * number of accounts gives all of them, since `slice` stops at the end.
 */
const providerOf = (count: number) => new ArrayDataProvider(accounts.slice(0, count), { keyAttributes: 'PartyId' });

/** Repeats the sample accounts to fill a long table, which loads all rows at once. */
function repeatAccounts(count: number): Partial<Table> {
  // The remainder starts again at the first account when the list runs out. With 500 accounts, row
  // 500 repeats account 0 but gets the key 501, because the copied `PartyId` would otherwise occur
  // several times.
  const rows = Array.from({ length: count }, (_, at) => ({ ...accounts[at % accounts.length], PartyId: at + 1 }));
  return { data: new ArrayDataProvider(rows, { keyAttributes: 'PartyId' }), scrollPolicy: 'loadAll' };
}

/** Shows an input field while the row is being edited, and text otherwise. */
function cityRenderer({ cellContext, data, parentElement }: CellContext): void {
  if (cellContext.mode === 'edit') {
    parentElement.append(make('input', { className: 'dev-tables-field', value: String(data), ariaLabel: 'City' }));
  } else {
    parentElement.append(String(data ?? ''));
  }
}

const columns: readonly ColumnDefinition[] = [
  { id: 'name', headerText: 'Account', field: 'OrganizationName', resizable: 'enabled' },
  { id: 'city', headerText: 'City', field: 'City', resizable: 'enabled', renderer: cityRenderer },
  { id: 'country', headerText: 'Country', field: 'Country', resizable: 'enabled' },
];

/**
 * The outer columns stay in place while the seven between them scroll. Their widths add up to at
 * least 140 + 7 × 120 + 128 = 1108 pixels, so a narrower table has to scroll sideways.
 */
const wideColumns: readonly ColumnDefinition[] = [
  { id: 'name', headerText: 'Account', field: 'OrganizationName', frozenEdge: 'start', width: 140 },
  ...['City', 'Country', 'State', 'PostalCode', 'Address1', 'PrimaryContactName', 'PartyNumber'].map((field) => ({
    id: field,
    headerText: field,
    field,
    minWidth: 120,
  })),
  { id: 'type', headerText: 'Type', field: 'Type', frozenEdge: 'end', width: 128 },
];

function createProviderThatFailsOnce(): DataProvider {
  const provider = providerOf(5);
  let isOffline = true;
  return Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      // The call goes through the prototype because `provider.fetchFirst` is now this very
      // function, and would call itself forever.
      if (!isOffline) return ArrayDataProvider.prototype.fetchFirst.call(provider, parameters);
      // The state changes as soon as data is requested, so the second request succeeds even if
      // nobody has read the result of the first.
      isOffline = false;
      // `fetchFirst` itself returns normally. The failure only appears as a rejected promise when
      // the caller asks for the first block of rows.
      return { [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }) };
    },
  });
}

const createProviderWithoutAnswer = () =>
  Object.assign(providerOf(0), {
    // The promise never settles, so the table keeps waiting for its first rows. The empty provider
    // below it is never asked for them.
    fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next: () => new Promise<never>(() => {}) }) }),
  });

/** Lets the user sort rows by dragging. */
function sortedByHand(): Partial<Table> {
  const list = observableArray(accounts.slice(0, 8));
  const dataTypes = 'text/accounts';
  // Without a row index in the context, the rows go to the end. The default is evaluated at each
  // drop, so it uses the current length.
  const drop = (event: DragEvent, { rowIndex = list.value.length }: { readonly rowIndex?: number }) => {
    // `getData` returns an empty string if there is no data of this type, and `JSON.parse` would
    // throw on that. This is why the fallback uses `||` and not `??`.
    const dragged: readonly { readonly key: unknown }[] = JSON.parse(event.dataTransfer?.getData(dataTypes) || '[]');
    const isDragged = ({ PartyId }: (typeof accounts)[number]) => dragged.some(({ key }) => key === PartyId);
    // The list has to be split before the dragged rows are removed, because `rowIndex` still
    // counts them. Dragging A to index 3 of A, B, C, D gives B, C above and D below, so the result
    // is B, C, A, D. Removing A first would put it after D.
    const [above, below] = [list.value.slice(0, rowIndex), list.value.slice(rowIndex)].map((rows) =>
      rows.filter((row) => !isDragged(row)),
    );
    // The dragged rows are looked up in the list, so they keep their relative order there, and
    // keys that the list doesn't contain add nothing.
    list.value = [...(above ?? []), ...list.value.filter(isDragged), ...(below ?? [])];
    event.preventDefault();
  };
  return {
    data: new ArrayDataProvider(list, { keyAttributes: 'PartyId' }),
    dnd: { drag: { rows: { dataTypes } }, drop: { rows: { dataTypes, drop } }, reorder: { columns: 'enabled' } },
  };
}

/**
 * The keys are the labels of the choice and also the accessible names of the tables. The first one
 * is shown at the start.
 */
const samples: Readonly<Record<string, () => Partial<Table>>> = {
  '500 rows': () => ({ data: providerOf(500) }),
  '5,000 rows': () => repeatAccounts(5000),
  '5 rows': () => ({ data: providerOf(5) }),
  'Frozen columns': () => ({ data: providerOf(100), columns: wideColumns }),
  // The weights become 2, 1 and 1, so the first column has half of the total.
  Weights: () => ({
    data: providerOf(100),
    layout: 'fixed',
    columns: columns.map((each, at) => ({ ...each, weight: at === 0 ? 2 : 1 })),
  }),
  Editing: () => ({ data: providerOf(20), editMode: 'rowEdit' }),
  Dragging: sortedByHand,
  Empty: () => ({ data: providerOf(0) }),
  Loading: () => ({ data: createProviderWithoutAnswer() }),
  Failed: () => ({ data: createProviderThatFailsOnce() }),
};

export const piece: Piece = {
  title: 'Tables',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-tables' });
    let selectionMode: Table['selectionMode'] = { row: 'single' };
    let [name = ''] = Object.keys(samples);
    const show = () => {
      // The properties of the sample come last so that they can replace the shared ones, as
      // "Frozen columns" does with `columns`. A new element ensures that settings such as
      // `editMode` don't carry over to the next sample.
      const table = Object.assign(document.createElement('kx-table'), { columns, selectionMode, ...samples[name]?.() });
      table.setAttribute('aria-label', name);
      container.replaceChildren(table);
    };
    host.append(
      choice(Object.keys(samples), (label) => {
        name = label;
        show();
      }),
      choice(['Select one', 'Select several', 'Select columns'], (label) => {
        if (label === 'Select columns') selectionMode = { column: 'multiple' };
        else selectionMode = { row: label === 'Select one' ? 'single' : 'multiple' };
        // This also calls the sample's function again, so "Failed" gets a new provider and fails
        // once more.
        show();
      }),
      container,
    );
    show();
  },
};
