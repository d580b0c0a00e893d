/*
 * Shows tab bars and navigation lists in seven variants, from plain tabs to nested product groups.
 * Most of them come from makeList, which turns areas into nested lists of links and selects the
 * first entry. The record tabs take their items from an observable array instead, and their
 * handlers for closing and moving a tab give that array a new value.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxmenu';
import 'kxs/kxnavigationlist';
import { observableArray } from 'kxs/kxobservable';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pages.css';

type Properties = Partial<HTMLElementTagNameMap['kx-navigation-list'] & HTMLElementTagNameMap['kx-tab-bar']>;

interface Area {
  readonly label: string;
  readonly icon?: string;
  readonly areas?: readonly Area[];
}

const areas: readonly Area[] = [
  { label: 'Home', icon: 'home' },
  { label: 'Accounts', icon: 'building' },
  { label: 'Calendar', icon: 'calendar' },
  { label: 'Reports', icon: 'chart_bar' },
];

const products: readonly Area[] = [
  { label: 'New this season' },
  {
    label: 'Cold storage',
    areas: [
      { label: 'Chest freezers' },
      {
        label: 'Walk-in rooms',
        areas: [{ label: 'Panels and floors' }, { label: 'Doors', areas: [{ label: 'Hinged' }, { label: 'Sliding' }] }],
      },
    ],
  },
  { label: 'Transport', areas: [{ label: 'Crates' }, { label: 'Trolleys' }] },
];

/**
 * An item for which leaf is missing counts as a group and can't be selected.
 */
const isLeaf = ({ leaf }: { readonly leaf?: boolean }) => leaf === true;

/**
 * Turns "Panels and floors" into "panels-and-floors". Labels must differ within one list, even
 * across levels, because the level isn't part of the id.
 */
const idOf = ({ label }: Area) => label.toLowerCase().replaceAll(' ', '-');

function makeLink({ label, icon }: Area): HTMLElement {
  const iconElements = icon ? [make('span', { className: 'vkm-icon', ariaHidden: 'true' }, icon)] : [];
  return make('a', { href: '#' }, ...iconElements, label);
}

function makeItems(list: readonly Area[], prefix: string): HTMLElement {
  const items = list.map((area) => {
    // Nested areas keep the prefix of the whole list, and their list goes into the same item,
    // after the link.
    const children = area.areas ? [makeItems(area.areas, prefix)] : [];
    return make('li', { id: `${prefix}-${idOf(area)}` }, makeLink(area), ...children);
  });
  return make('ul', {}, ...items);
}

let count = 0;

function makeList(tag: 'kx-navigation-list' | 'kx-tab-bar', list: readonly Area[], properties: Properties) {
  // Several samples show the same areas, so without the number their ids would clash. The first
  // list gives its entry "Home" the id navigation-0-home.
  const prefix = `navigation-${count++}`;
  const [first] = list;
  // Has to be built in the same way as the ids in makeItems. An empty list has no first entry and
  // thus no selection.
  const selection = first && `${prefix}-${idOf(first)}`;
  // The properties come last, so a sample could replace the default selection.
  return Object.assign(make(tag, {}, makeItems(list, prefix)), { selection, ...properties });
}

/** Creates a tab bar with open records, which can be closed and reordered. */
function makeRecords(): HTMLElement {
  const names = ['Kerrigan Cold Storage', 'Atlantic Shellfish', 'Shannon Valley Meats', 'Dingle Dairy', 'Lee Foods'];
  // The name doubles as the key, so two records with the same name couldn't be told apart.
  const records = observableArray(names.map((id) => ({ id })));
  const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
    // Wrapping the unknown data in Object allows reading the id without a type check, and yields
    // undefined rather than an exception for null.
    parentElement.append(make('a', { href: '#', className: 'kx-removable' }, Object(data).id));
  };
  const menu = make('kx-menu', { slot: 'contextMenu' });
  for (const command of ['cut', 'paste-before', 'paste-after', 'remove']) {
    const option = make('kx-option');
    option.dataset.kxCommand = `kx-tabbar-${command}`;
    menu.append(option);
  }
  const bar = make('kx-tab-bar', {
    data: new ArrayDataProvider(records, { keyAttributes: 'id' }),
    edge: 'top',
    overflow: 'popup',
    truncation: 'progressive',
    layout: 'condense',
    reorderable: 'enabled',
    selection: names[0],
    item: { renderer },
  });
  bar.append(menu);
  // Finds the record's key for a tab element, or undefined if the bar has no context for it.
  const keyOf = (element: Element) => bar.getContextByNode(element)?.key;
  bar.addEventListener('kxRemove', (event) => {
    // Replaces the value instead of changing the array in place, which notifies the observable's
    // subscribers.
    if (event instanceof CustomEvent) records.value = records.value.filter(({ id }) => id !== event.detail.key);
  });
  bar.addEventListener('kxReorder', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { item, position, reference } = event.detail;
    const key = keyOf(item);
    const otherRecords = records.value.filter(({ id }) => id !== key);
    // The index refers to the list without the moved record. If the first of five tabs is dropped
    // after the third, the third is at index 1 of the remaining four, and adding 1 gives 2, so the
    // moved tab becomes the third.
    const insertIndex = otherRecords.findIndex(({ id }) => id === keyOf(reference)) + (position === 'after' ? 1 : 0);
    // If no record has the key, the second filter is empty and the order stays as it was.
    records.value = otherRecords.toSpliced(insertIndex, 0, ...records.value.filter(({ id }) => id === key));
  });
  return bar;
}

/**
 * Holds functions rather than elements, so that each rendering gets its own elements and new ids.
 */
const samples: Readonly<Record<string, () => HTMLElement>> = {
  'Tabs that can be moved and closed': makeRecords,
  'Tabs that share the width': () => makeList('kx-tab-bar', areas, { edge: 'top', overflow: 'popup' }),
  'At the bottom': () => makeList('kx-tab-bar', areas, { edge: 'bottom', display: 'stacked' }),
  'Icons only': () => makeList('kx-tab-bar', areas, { edge: 'top', display: 'icons', layout: 'condense' }),
  'Areas of an application': () => makeList('kx-navigation-list', areas, { navigationLevel: 'application' }),
  'Collapsible groups': () =>
    makeList('kx-navigation-list', products, { drillMode: 'collapsible', item: { selectable: isLeaf } }),
  'One level at a time': () =>
    makeList('kx-navigation-list', products, {
      drillMode: 'sliding',
      rootLabel: 'Products',
      item: { selectable: isLeaf },
    }),
};

export const piece: Piece = {
  title: 'Tab bars and navigation lists',
  render(host) {
    for (const [name, makeSample] of Object.entries(samples)) {
      const sample = makeSample();
      sample.ariaLabel = name;
      host.append(make('h3', {}, name), make('div', { className: 'workbench-navigation' }, sample));
    }
    return undefined;
  },
};
