/*
 * Shows stream lists in several states, one at a time, with a choice of samples above them. The
 * samples are functions, so a list and its rows are created only when their name is chosen, and
 * replaceChildren then removes the previous list. Rows come from generated entries, wrapped in a
 * flat or a tree data provider that finds keys in the id field. Ids must therefore be unique
 * within a provider, which is what the prefixes are for.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbinding';
import type { DataProvider } from 'kxs/kxdataprovider';
import { ExpandAllKeySet, ExpandedKeySet } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './streams.css';

type List = HTMLElementTagNameMap['kx-stream-list'];

interface Entry {
  readonly id: string;
  readonly title: string;
  readonly note: string;
  readonly children?: readonly Entry[];
}

const titles = ['Call about the new quote', 'Visit at the plant', 'Revised quote sent', 'Spoke about deliveries'];
const notes = [
  'Reached',
  'Next steps: send the drawings, then call again before the end of the week',
  'Owner: Niamh Doyle',
];

/**
 * Titles and notes repeat at different lengths, 4 and 3, so their pairs recur only after 12 rows.
 * For index 5 the title is "6. Visit at the plant" (5 % 4 = 1) and the note is the third one (5 %
 * 3 = 2).
 */
const entries = (count: number, prefix = ''): readonly Entry[] =>
  Array.from({ length: count }, (_none, index) => ({
    id: `${prefix}${index + 1}`,
    title: `${index + 1}. ${titles[index % titles.length]}`,
    note: notes[index % notes.length] ?? '',
  }));

/**
 * Ids count from 0 but titles from 1: the first group has the id day0, the title "Day 1" and
 * children day0-1, day0-2 and so on. The key day1 in the collapsed sample thus opens "Day 2".
 */
const days = (count: number, size: number): readonly Entry[] =>
  Array.from({ length: count }, (_none, index) => ({
    id: `day${index}`,
    title: `Day ${index + 1}`,
    note: '',
    children: entries(size, `day${index}-`),
  }));

const flat = (rows: ConstructorParameters<typeof ArrayDataProvider>[0]) =>
  new ArrayDataProvider(rows, { keyAttributes: 'id' });
const tree = (rows: readonly Entry[]) => new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });

/** Creates a data provider whose iterator has this `next` method, to show a loading or failed list. */
const providerWithNext = (next: () => Promise<never>) =>
  Object.assign(flat([]), { fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next }) }) }) satisfies DataProvider;

const itemTemplate = `<template slot="itemTemplate" data-kx-as="item">
  <b><kx-bind-text value="[[item.data.title]]"></kx-bind-text></b>
  <small><kx-bind-text value="[[item.data.note]]"></kx-bind-text></small>
</template>`;
const groupTemplate = `<template slot="groupTemplate" data-kx-as="group">
  <kx-bind-text value="[[group.data.title]]"></kx-bind-text>
</template>`;

/**
 * The templates are set before the properties, so they are in place when the list gets its data.
 * Flat samples carry the group template too, so one function can serve both kinds.
 */
function createList(label: string, properties: Partial<List>): List {
  const list = document.createElement('kx-stream-list');
  list.setAttribute('aria-label', label);
  list.innerHTML = itemTemplate + groupTemplate;
  return Object.assign(list, properties);
}

/**
 * Creates two lists in one scroller, with future and past activities. They load in blocks as small as those of the
 * app's activity feed.
 */
function createPair(): HTMLElement {
  const scroller = make('div', { className: 'dev-streams-both' });
  // The label is also the id prefix, so the lists have ids such as "To do1" and "Past1". Both get
  // the same scroller element in their options, and neither scrolls on its own.
  for (const label of ['To do', 'Past']) {
    const scrollPolicyOptions = { fetchSize: 7, scroller };
    scroller.append(make('h3', {}, label), createList(label, { data: flat(entries(500, label)), scrollPolicyOptions }));
  }
  return scroller;
}

/**
 * The limit has to count group headers as well: 100 days with 100 entries each make 10,000 + 100 =
 * 10,100 rows. With a limit of 10,000 the last rows would be cut off.
 */
const all = { fetchSize: 50, maxCount: 10_100 };

const samples: Readonly<Record<string, () => HTMLElement>> = {
  '10,000 in groups': () =>
    createList('Days', { data: tree(days(100, 100)), expanded: new ExpandAllKeySet(), scrollPolicyOptions: all }),
  'Collapsed groups': () => createList('Days', { data: tree(days(40, 12)), expanded: new ExpandedKeySet(['day1']) }),
  'Two lists in one scroller': createPair,
  Growing: () => {
    // The spread makes a mutable copy, since entries returns a readonly array. The provider gets
    // the observable itself, so that it can follow later changes.
    const rows = observableArray([...entries(200)]);
    let count = 0;
    const add = make('button', { type: 'button', className: 'vkm-button' }, 'Add three at the top');
    // The counter gives each press its own prefix, new0-, new1- and so on. Without it, the second
    // press would add ids that are already in the list.
    add.onclick = () => rows.unshift(...entries(3, `new${count++}-`));
    return make('div', {}, createList('Growing', { data: flat(rows) }), add);
  },
  Empty: () => createList('Empty', { data: flat([]) }),
  Loading: () => createList('Loading', { data: providerWithNext(() => new Promise(() => {})) }),
  Failed: () => createList('Failed', { data: providerWithNext(() => Promise.reject(new Error('Offline'))) }),
};

export const piece: Piece = {
  title: 'Streams',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-streams' });
    const show = (name: string) => {
      // A name without a sample gives undefined, and the current list then stays.
      const sample = samples[name]?.();
      if (sample) container.replaceChildren(sample);
    };
    host.append(choice(Object.keys(samples), show), container);
    show(Object.keys(samples)[0] ?? '');
    return () => container.replaceChildren();
  },
};
