/*
 * Shows trees of demo accounts, with one choice for the sample and one for the selection mode.
 * Either choice stores its value in a variable of render and calls show, which builds a new tree
 * from both, so changing one keeps the other. Selection and expansion by the user are lost on each
 * change. Accounts are loaded once, when the module is evaluated, and the samples take slices of
 * them.
 */
import { createDemoData } from 'definition';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { ExpandedKeySet, KeySetImpl } from 'kxs/kxkeyset';
import 'kxs/kxtreeview';
import type { TreeItemContext } from 'kxs/kxtreeview';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

type Tree = HTMLElementTagNameMap['kx-tree-view'];

interface Row {
  readonly key: string;
  readonly name: string;
  readonly children?: readonly Row[];
}

/**
 * Keys become strings here, so keys passed to the selection or expansion must be strings as well.
 * The city is kept for grouping.
 */
const accounts = (createDemoData({ accounts: 1000 }).accounts ?? []).map(({ PartyId, OrganizationName, City }) => ({
  key: String(PartyId),
  name: String(OrganizationName),
  city: String(City),
}));

/** Groups accounts by the first letter of their city, and by city. */
function treeOf(count: number): readonly Row[] {
  const shownAccounts = accounts.slice(0, count);
  // Sorting the cities also puts the initials in order, because a Set keeps the order of
  // insertion. Cobh, Cork and Mallow give the initials C and M, with two cities below C and one
  // below M.
  const cities = [...new Set(shownAccounts.map(({ city }) => city))].toSorted();
  const initials = [...new Set(cities.map(([first = '']) => first))];
  return initials.map((initial) => ({
    key: initial,
    name: initial,
    children: cities
      .filter((city) => city.startsWith(initial))
      .map((city) => ({ key: city, name: city, children: shownAccounts.filter((account) => account.city === city) })),
  }));
}

const providerOf = (rows: readonly Row[]) => new ArrayTreeDataProvider<Row>(rows, { keyAttributes: 'key' });

/** Creates a data provider whose first request fails. */
function createFailingProvider(): ArrayTreeDataProvider<Row> {
  const provider = providerOf(treeOf(60));
  // The flag belongs to this one provider, so choosing the sample again, or another selection
  // mode, creates a provider that fails once more.
  let isOffline = true;
  return Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      // The own fetchFirst hides the inherited one, so the original is taken from the prototype.
      // Calling provider.fetchFirst here would recurse without end.
      if (!isOffline) return ArrayTreeDataProvider.prototype.fetchFirst.call(provider, parameters);
      // The flag changes as soon as the first request is made, before its iterator is read, so a
      // second request gets the real rows even if the first was never consumed.
      isOffline = false;
      return { [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }) };
    },
  });
}

/** Creates a data provider that never answers. */
const createLoadingProvider = () =>
  Object.assign(providerOf([]), {
    fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next: () => new Promise<never>(() => {}) }) }),
  });

const samples: Readonly<Record<string, () => Partial<Tree>>> = {
  // The expanded keys are the initial and the city of the second account. That is the path to the
  // account that show selects, so the selection is visible at the start.
  Tree: () => ({
    data: providerOf(treeOf(60)),
    expanded: new ExpandedKeySet([accounts[1]?.city[0], accounts[1]?.city]),
  }),
  // Accounts have no children, so the same provider class gives a single level.
  Flat: () => ({ data: providerOf(accounts.slice(0, 30)) }),
  '1,000 rows': () => ({ data: providerOf(treeOf(1000)), expanded: new ExpandedKeySet().addAll() }),
  Empty: () => ({ data: providerOf([]) }),
  Loading: () => ({ data: createLoadingProvider() }),
  Failed: () => ({ data: createFailingProvider() }),
};

const modes: Readonly<Record<string, Tree['selectionMode']>> = {
  'Select one': 'single',
  'Select several': 'multiple',
  'Select only accounts': 'leafOnly',
};

/**
 * Object() turns null or undefined data into an empty object, so reading the name doesn't throw;
 * the text is then "undefined".
 */
const renderer = ({ data }: Partial<TreeItemContext>) => ({ insert: make('span', {}, String(Object(data).name)) });

export const piece: Piece = {
  title: 'Trees',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-lists' });
    let [name = ''] = Object.keys(samples);
    let [selectionMode = 'single'] = Object.values(modes);
    const show = () => {
      const common = { item: { renderer }, selectionMode, selected: new KeySetImpl([accounts[1]?.key]) };
      // The sample comes last, so its properties win over the common ones. Calling the function
      // here gives each tree a fresh provider and key set.
      const tree = Object.assign(document.createElement('kx-tree-view'), common, samples[name]?.());
      tree.setAttribute('aria-label', 'Accounts');
      container.replaceChildren(tree);
    };
    host.append(
      choice(Object.keys(samples), (label) => {
        name = label;
        show();
      }),
      choice(Object.keys(modes), (label) => {
        selectionMode = modes[label] ?? 'single';
        show();
      }),
      container,
    );
    show();
    return () => container.replaceChildren();
  },
};
