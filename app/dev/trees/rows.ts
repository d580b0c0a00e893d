/*
 * Shows accounts grouped by city in a table with expandable rows. Both kinds of tree data, the
 * newer provider and the older data source, are built from the same nested places and can be shown
 * whole or in pages. The user's choice replaces the content of a single container with a new table
 * on new data, so the expanded rows are reset each time.
 */
import { createDemoData } from 'definition';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { DataProvider } from 'kxs/kxdataprovider';
import { TableDataSourceAdapter } from 'kxs/kxdataprovideradapter';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { FlattenedTreeTableDataSource } from 'kxs/kxflattenedtreetabledatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { ExpandAllKeySet, ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxpagingcontrol';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import 'kxs/kxrowexpander';
import type { CellContext, ColumnDefinition } from 'kxs/kxtable';
import 'kxs/kxtable';
import { button } from '../button.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './rows.css';

interface Place {
  /**
   * The city's name or the account's id. Cities and accounts share one tree, so no two of them may
   * have the same key.
   */
  readonly key: string;
  readonly name: string;
  /**
   * Set for cities only, like the children.
   */
  readonly count?: number;
  readonly children?: readonly Place[];
}

function cities(): readonly Place[] {
  const accounts = (createDemoData({ accounts: 60 }).accounts ?? []).map(({ PartyId, OrganizationName, City }) => ({
    key: String(PartyId),
    name: String(OrganizationName),
    city: String(City),
  }));
  // The set leaves one entry for each city. Without a compare function, names are sorted by
  // character code, so an accented capital comes after Z.
  return [...new Set(accounts.map(({ city }) => city))].toSorted().map((name) => {
    const children = accounts.filter(({ city }) => city === name);
    return { key: name, name, count: children.length, children };
  });
}

const columns: readonly ColumnDefinition[] = [
  {
    headerText: 'Accounts by city',
    field: 'name',
    // The expander gets the context of its cell as a property, since an attribute could only hold
    // text. The context tells it which row it belongs to.
    renderer: ({ cellContext, data }: CellContext) =>
      make(
        'div',
        { className: 'dev-rows-name' },
        Object.assign(make('kx-row-expander'), { context: cellContext }),
        make('span', {}, String(data)),
      ),
  },
  {
    headerText: 'Accounts',
    field: 'count',
    className: 'dev-rows-count',
    headerClassName: 'dev-rows-count',
    width: 120,
  },
];

function makeTree(): FlattenedTreeDataProviderView<Place> {
  const places = cities();
  const tree = new ArrayTreeDataProvider<Place>(places, { keyAttributes: 'key' });
  // Opens the first city at the start. The optional access avoids an error if there are no cities.
  return new FlattenedTreeDataProviderView<Place>(tree, { expanded: new ExpandedKeySet([places[0]?.key]) });
}

function showTree(host: HTMLElement): void {
  const data = makeTree();
  // The buttons and the table share the same view, so replacing its set of expanded keys changes
  // the rows in the table.
  const all = button('Open all', () => data.setExpanded(new ExpandAllKeySet()));
  const none = button('Close all', () => data.setExpanded(new ExpandedKeySet()));
  host.replaceChildren(make('div', { className: 'workbench-row' }, all, none), makeTable({ data }));
}

function makeOlderTree(): FlattenedTreeTableDataSource {
  // The older source expects the fields of a row under "attr", apart from its children. The key is
  // repeated as the id, and accounts get no children of their own.
  const places = cities().map(({ children = [], ...place }) => ({
    attr: { id: place.key, ...place },
    children: children.map(({ key, name }) => ({ attr: { id: key, name } })),
  }));
  // Takes the expanded ids as a plain array, not as a key set.
  const view = new FlattenedTreeDataSource(new JsonTreeDataSource(places), { expanded: [places[0]?.attr.id] });
  return new FlattenedTreeTableDataSource(view);
}

function showPages(host: HTMLElement, rows: DataProvider): void {
  // The table and the paging control must get this same view, or turning the page wouldn't change
  // the table. It pages the flattened rows, so the accounts of an open city can continue on the
  // next page.
  const data = new PagingDataProviderView(rows);
  host.replaceChildren(makeTable({ data }), make('kx-paging-control', { data, pageSize: 10 }));
}

function makeTable(options: Partial<HTMLElementTagNameMap['kx-table']>): HTMLElement {
  const table = make('kx-table', { columns, selectionMode: { row: 'single' }, ...options });
  table.setAttribute('aria-label', 'Accounts by city');
  return make('div', { className: 'workbench-tile dev-rows' }, table);
}

export const piece: Piece = {
  title: 'Expandable rows',
  render(host) {
    const container = make('div');
    // Functions, so that data is created only for the sample that is chosen.
    const samples: Readonly<Record<string, () => void>> = {
      'A tree': () => showTree(container),
      'A tree in pages': () => showPages(container, makeTree()),
      'An older tree': () => container.replaceChildren(makeTable({ data: makeOlderTree() })),
      'An older tree in pages': () => showPages(container, new TableDataSourceAdapter(makeOlderTree())),
    };
    host.append(
      choice(Object.keys(samples), (label) => samples[label]?.()),
      container,
    );
    // Fills the container at the start with the sample of the first label.
    showTree(container);
  },
};
