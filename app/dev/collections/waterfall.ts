/*
 * Shows cards with notes in a waterfall layout, fed by a choice of data providers. The layout is
 * created once and stays in the page; choosing a sample only replaces its data. Each sample is a
 * function, so a provider is created anew on every choice. Cards are computed once from the demo
 * accounts, and providers with fewer cards take a slice from the start.
 */
import { createDemoData } from 'definition';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxbinding';
import type { DataProvider } from 'kxs/kxdataprovider';
import 'kxs/kxwaterfalllayout';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

type Layout = HTMLElementTagNameMap['kx-waterfall-layout'];

const { accounts = [] } = createDemoData({ accounts: 1000 });

const notes = [
  'Wants the new price list before the summer.',
  'Ask for the plant manager. The gate closes at four, and visitors need a vest.',
  'Renewal due.',
  'Talked about two more lines for the new hall. They compare us with one other supplier, and decide when the board meets.',
];

/**
 * The factor 7 shuffles the notes: with four of them, indexes 0, 1, 2 and 3 get notes 0, 3, 2 and
 * 1, and then the pattern repeats. Neighbouring cards therefore differ in length, which gives the
 * layout uneven heights to arrange.
 */
const cards = accounts.map(({ PartyId, OrganizationName }, index) => ({
  id: PartyId,
  name: OrganizationName,
  note: notes[(index * 7) % notes.length],
}));

const providerOf = (count: number) => new ArrayDataProvider(cards.slice(0, count), { keyAttributes: 'id' });

/** Creates a data provider whose iterator has this `next` method, to show a loading or failed layout. */
const providerWithNext = (next: () => Promise<never>): DataProvider =>
  Object.assign(providerOf(0), { fetchFirst: () => ({ [Symbol.asyncIterator]: () => ({ next }) }) });

const samples: Readonly<Record<string, () => DataProvider>> = {
  '1,000 cards': () => providerOf(1000),
  'A few': () => providerOf(5),
  Empty: () => providerOf(0),
  // The promise never settles, so the layout keeps waiting for its first block.
  Loading: () => providerWithNext(() => new Promise(() => {})),
  Failed: () => providerWithNext(() => Promise.reject(new Error('Offline'))),
};

const itemTemplate = `<template slot="itemTemplate" data-kx-as="card">
  <b><kx-bind-text value="[[card.data.name]]"></kx-bind-text></b>
  <small><kx-bind-text value="[[card.data.note]]"></kx-bind-text></small>
</template>`;

function createLayout(): Layout {
  const layout = document.createElement('kx-waterfall-layout');
  layout.ariaLabel = 'Notes';
  layout.innerHTML = itemTemplate;
  layout.className = 'dev-lists-cards';
  // The limit equals the number of cards, so the largest sample can load completely, in 40 blocks
  // of 25 if there are 1,000.
  layout.scrollPolicyOptions = { fetchSize: 25, maxCount: cards.length };
  return layout;
}

export const piece: Piece = {
  title: 'Waterfall',
  render(host) {
    const layout = createLayout();
    const show = (label: string) => {
      // An unknown label sets the data to undefined, so the text passed to show at the start must
      // match a key of the samples exactly.
      layout.data = samples[label]?.();
    };
    host.append(choice(Object.keys(samples), show), make('div', { className: 'dev-lists' }, layout));
    show('1,000 cards');
    return () => layout.remove();
  },
};
