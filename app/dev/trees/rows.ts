import { createDemoData } from 'definition';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { ItemMetadata } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { ExpandAllKeySet, ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxrowexpander';
import type { AccessibleContext, RowsHost } from 'kxs/kxrowexpander';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './rows.css';

interface Place {
  readonly key: string;
  readonly name: string;
  readonly children?: readonly Place[];
}

function cities(): readonly Place[] {
  const accounts = (createDemoData({ accounts: 60 }).accounts ?? []).map(({ PartyId, OrganizationName, City }) => ({
    key: String(PartyId),
    name: String(OrganizationName),
    city: String(City),
  }));
  const names = [...new Set(accounts.map(({ city }) => city))].toSorted();
  return names.map((name) => ({ key: name, name, children: accounts.filter(({ city }) => city === name) }));
}

function showRows(host: HTMLElement): () => void {
  const places = cities();
  const tree = new ArrayTreeDataProvider<Place>(places, { keyAttributes: 'key' });
  const view = new FlattenedTreeDataProviderView<Place>(tree, { expanded: new ExpandedKeySet([places[0]?.key]) });
  const body = make('tbody');
  const table = make('table', { className: 'dev-rows', ariaLabel: 'Accounts by city' }, body);
  const spoken = make('output');
  const rows = new Map<unknown, HTMLTableRowElement>();
  const rowsHost: RowsHost = {
    widget: () => table,
    getContextByNode: (node) => [...rows].flatMap(([key, row]) => (row.contains(node) ? [{ key }] : []))[0] ?? null,
    _setAccessibleContext: ({ context }: AccessibleContext) => spoken.replaceChildren(context),
  };
  const makeRow = (place: Place, metadata: ItemMetadata) => {
    const cell = make('td', { id: `dev-row-${rows.size}` });
    const context = { ...metadata, component: rowsHost, datasource: view, parentElement: cell };
    const count = place.children ? String(place.children.length) : '';
    cell.append(make('kx-row-expander', { context }), place.name);
    return make('tr', {}, cell, make('td', {}, count));
  };
  const draw = async () => {
    const { results } = await view.fetchByOffset({ offset: 0 });
    const shown = results.map(({ data, metadata }) => {
      const row = rows.get(metadata.key) ?? makeRow(data, metadata);
      rows.set(metadata.key, row);
      return row;
    });
    const { activeElement: focused } = document;
    body.replaceChildren(...shown);
    if (focused instanceof HTMLElement) focused.focus();
  };
  view.addEventListener('mutate', draw);
  view.addEventListener('refresh', draw);
  const all = button('Open all', () => view.setExpanded(new ExpandAllKeySet()));
  const none = button('Close all', () => view.setExpanded(new ExpandedKeySet()));
  host.append(make('div', { className: 'workbench-row' }, all, none), table, spoken);
  view.fetchFirst()[Symbol.asyncIterator]().next().then(draw, draw);
  return () => {
    view.removeEventListener('mutate', draw);
    view.removeEventListener('refresh', draw);
  };
}

export const piece: Piece = {
  title: 'Rows that open',
  render(host) {
    host.dataset.kxBindingProvider = 'none';
    return showRows(host);
  },
};
