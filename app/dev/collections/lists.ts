/*
 * Shows the list view in its typical states: many rows, few, grouped, as cards, empty, loading and
 * failed. Two rows of buttons set the sample name and the selection mode, which render keeps in
 * local variables. Each choice calls show, which builds a new list from both and replaces the old
 * one.
 */
import { createDemoData } from 'definition';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { DataProvider } from 'kxs/kxdataprovider';
import 'kxs/kxhighlighttext';
import 'kxs/kxlistview';
import { ExpandedKeySet, KeySetImpl } from 'kxs/kxkeyset';
import type { ItemContext } from 'kxs/kxlistview';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

type List = HTMLElementTagNameMap['kx-list-view'];

const accounts = createDemoData({ accounts: 1000 }).accounts ?? [];

const providerOf = (count: number) => new ArrayDataProvider(accounts.slice(0, count), { keyAttributes: 'PartyId' });

/** Highlights matches in the same way as selects do. */
function renderer({ data, parentElement, leaf = true }: ItemContext): void {
  // A flat list may pass no leaf flag, so the default treats its rows as leaves. Group headings in
  // the tree are not leaves and get only their text.
  const { OrganizationName: text, City: city } = Object(data);
  const name = Object.assign(document.createElement('kx-highlight-text'), { text, matchText: 're' });
  if (leaf) parentElement.append(name, make('small', {}, city ?? ''));
  else parentElement.append(text);
}

/** Creates a data provider whose first request fails. */
function createFailingProvider(): DataProvider {
  const provider = providerOf(5);
  // Belongs to this provider alone, so choosing the sample again creates a new provider that fails
  // once more.
  let isOffline = true;
  return Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      // Calls the method of the prototype, because provider.fetchFirst is now this very function
      // and would call itself without end.
      if (!isOffline) return ArrayDataProvider.prototype.fetchFirst.call(provider, parameters);
      isOffline = false;
      // The error appears when the first block is read, not when fetchFirst is called.
      return { [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }) };
    },
  });
}

/** Creates a data provider that never answers. */
const createLoadingProvider = () =>
  Object.assign(providerOf(0), {
    // The promise never settles, which keeps the list waiting for its first block.
    fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next: () => new Promise<never>(() => {}) }) }),
  });

/** Returns the accounts as a tree, grouped by city. */
function groupByCity(): DataProvider {
  const shownAccounts = accounts.slice(0, 60);
  // The Set removes repeated cities and keeps the order in which they first occur. The city
  // doubles as the key of its group.
  const rows = [...new Set(shownAccounts.map(({ City }) => City))].map((City) => ({
    PartyId: City,
    OrganizationName: City,
    children: shownAccounts.filter((account) => account.City === City),
  }));
  return new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'PartyId' });
}

/**
 * The entries are functions, so each showing gets a new data provider and no state carries over.
 */
const samples: Readonly<Record<string, () => Partial<List>>> = {
  '1,000 rows': () => ({ data: providerOf(1000), scrollPolicyOptions: { fetchSize: 25, maxCount: 1000 } }),
  'A few': () => ({ data: providerOf(5) }),
  // Group keys are cities, so the city of the first account opens the first group.
  Groups: () => ({ data: groupByCity(), expanded: new ExpandedKeySet([accounts[0]?.City]) }),
  Cards: () => ({ data: providerOf(100), display: 'card' }),
  Empty: () => ({ data: providerOf(0) }),
  Loading: () => ({ data: createLoadingProvider() }),
  Failed: () => ({ data: createFailingProvider() }),
};

export const piece: Piece = {
  title: 'Lists',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-lists' });
    let selectionMode: 'single' | 'multiple' = 'single';
    let name = Object.keys(samples)[0] ?? '';
    const show = () => {
      // The sample's properties are assigned after these and can override them. The second account
      // starts out selected; in the empty list, its key matches no row.
      const common = { item: { renderer }, selectionMode, selected: new KeySetImpl([accounts[1]?.PartyId]) };
      const list = Object.assign(document.createElement('kx-list-view'), common, samples[name]?.());
      list.setAttribute('aria-label', name);
      container.replaceChildren(list);
    };
    host.append(
      choice(Object.keys(samples), (label) => {
        name = label;
        show();
      }),
      choice(['Select one', 'Select several'], (label) => {
        selectionMode = label === 'Select one' ? 'single' : 'multiple';
        show();
      }),
      container,
    );
    // choice does not call back for the button selected at first, so the initial list needs its
    // own call.
    show();
    return () => container.replaceChildren();
  },
};
