/*
 * Feeds seven collection components with rows that keep changing, to show how they cope with
 * updates while in use. Deals holds the rows and the same rows in two groups as observable arrays,
 * and two data providers built on these serve all the components. A timer, or an event on the
 * document, triggers one random change at a time. Notes typed into the list go back into the same
 * rows.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbinding';
import 'kxs/kxdatagrid';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxselectsingle';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './live.css';

interface Deal {
  readonly id: string;
  readonly name: string;
  readonly amount: number;
  /** Text that the user has typed into the row. */
  readonly note?: string;
}

interface Group {
  readonly id: string;
  readonly name: string;
  readonly children: readonly Deal[];
}

/** Time between two changes, in milliseconds. */
const interval = 700;
/**
 * Below the lower number a change always inserts; from the upper one on, none does. Starting from
 * 25, the count stays between 14 and 40, since a removal at 15 rows is still possible.
 */
const rowCount = { fewest: 15, most: 40 };

const names = ['Aster', 'Birch', 'Cedar', 'Dahlia', 'Elm', 'Fern', 'Gorse', 'Hazel', 'Iris', 'Juniper'];
const numberBelow = (limit: number) => Math.floor(Math.random() * limit);

/** Rows that arrive, change, move and disappear all the time. */
class Deals {
  /**
   * Must stay above rows: fields are initialised in order, and creating the first rows already
   * counts up here. For the same reason, groups comes after rows, which it reads.
   */
  #lastId = 0;
  readonly rows = observableArray<Deal>(Array.from({ length: 25 }, () => this.#create()));
  /** The same rows, grouped by size. A deal whose amount changes can move to the other group. */
  readonly groups = observableArray(this.#group());

  #create(): Deal {
    // Ids are never reused, so a new deal cannot be taken for one that was removed. The first is
    // D1, named 'Birch 1', because names is indexed from 0.
    const id = ++this.#lastId;
    return { id: `D${id}`, name: `${names[id % names.length]} ${id}`, amount: numberBelow(1000) };
  }

  /** Also changes the name, since some of the collections show nothing else. */
  #update(deal: Deal): Deal {
    const amount = numberBelow(1000);
    // Cutting at the comma drops the amount of an earlier update: 'Birch 1, 320 €' becomes 'Birch
    // 1, 75 €' rather than growing each time. The id and the note are kept.
    return { ...deal, name: `${deal.name.split(',')[0]}, ${amount} €`, amount };
  }

  setNote(id: string, note: string): void {
    // Replaces the row with a copy instead of altering it. An id that is no longer there changes
    // no row.
    this.#show(this.rows.value.map((deal) => (deal.id === id ? { ...deal, note } : deal)));
  }

  change(): void {
    const rows = [...this.rows.value];
    const at = numberBelow(rows.length);
    // Kind 0 inserts, 1 updates, 2 moves and 3 removes. With 40 rows, kind 0 falls through to the
    // last branch and removes as well.
    const kind = numberBelow(4);
    const row = rows[at];
    // With no rows, at is 0 and row is undefined, which also leads to an insertion.
    if (!row || rows.length < rowCount.fewest || (kind === 0 && rows.length < rowCount.most)) {
      rows.splice(at, 0, this.#create());
    } else if (kind === 1) rows[at] = this.#update(row);
    else if (kind === 2) rows.splice(numberBelow(rows.length), 0, ...rows.splice(at, 1));
    else rows.splice(at, 1);
    this.#show(rows);
  }

  #show(rows: readonly Deal[]): void {
    // The rows have to be set first, because #group reads them from there.
    this.rows.value = [...rows];
    this.groups.value = this.#group();
  }

  #group(): readonly Group[] {
    // A deal of exactly 500 counts as large.
    const isLarge = ({ amount }: Deal) => amount >= 500;
    const { value } = this.rows;
    // Both groups exist even without children, so the expanded keys 'large' and 'small' stay
    // valid.
    return [
      { id: 'large', name: 'Large deals', children: value.filter(isLarge) },
      { id: 'small', name: 'Small deals', children: value.filter((deal) => !isLarge(deal)) },
    ];
  }
}

const drawText = ({ data }: { readonly data: unknown }) => ({ insert: String(Reflect.get(Object(data), 'name')) });

/** Draws a deal with a field for a note. */
function drawWithNote(deals: Deals, key: unknown) {
  // Reads the current deal by its key, so the field shows the latest note. If the deal is gone,
  // the defaults give an empty field instead of an error.
  const { id = '', name = '', note = '' } = deals.rows.value.find((deal) => deal.id === key) ?? {};
  const field = make('input', { ariaLabel: `Note about ${name}`, value: note });
  // The change event comes when the user commits the text, not with each key, so typing does not
  // replace rows.
  field.addEventListener('change', () => deals.setNote(id, field.value));
  return { insert: make('span', {}, name, field) };
}

const createTemplate = (slot: string) => `<template slot="${slot}" data-kx-as="row">
  <span :data-row-key="[[row.key]]"><kx-bind-text value="[[row.data.name]]"></kx-bind-text></span>
</template>`;

export const piece: Piece = {
  title: 'Collections with live data',
  render(host) {
    const deals = new Deals();
    // One provider for the table, grid, list, cards and select, so all of them show the same rows
    // in the same order.
    const data = new ArrayDataProvider(deals.rows, { keyAttributes: 'id' });
    const table = make('kx-table', {
      ariaLabel: 'Table',
      data,
      columns: ['name', 'amount'].map((field) => ({ id: field, field, headerText: field })),
      selectionMode: { row: 'multiple' },
    });
    const grid = make('kx-data-grid', {
      ariaLabel: 'Grid',
      data,
      selectionMode: { row: 'multiple' },
      header: { column: { sortable: 'enable' } },
    });
    const list = make('kx-list-view', {
      ariaLabel: 'List',
      data,
      selectionMode: 'multiple',
      item: { renderer: ({ key }) => drawWithNote(deals, key) },
    });
    const groups = new ArrayTreeDataProvider(deals.groups, { keyAttributes: 'id' });
    const expanded = new ExpandedKeySet(['large', 'small']);
    const tree = make('kx-tree-view', {
      ariaLabel: 'Tree',
      data: groups,
      expanded,
      selectionMode: 'multiple',
      item: { renderer: drawText },
    });
    // The stream gets the grouped rows and shares the expanded keys with the tree, while the
    // waterfall gets the flat rows.
    const [stream, waterfall] = (['kx-stream-list', 'kx-waterfall-layout'] as const).map((tag) => {
      const element = make(tag, { ariaLabel: tag === 'kx-stream-list' ? 'Stream' : 'Cards' });
      element.innerHTML = ['itemTemplate', 'groupTemplate'].map(createTemplate).join('');
      return Object.assign(element, tag === 'kx-stream-list' ? { data: groups, expanded } : { data });
    });
    const select = make('kx-select-single', { labelHint: 'Deal', data, itemText: 'name' });
    host.append(make('div', { className: 'dev-live' }, table, grid, list, tree, stream ?? '', waterfall ?? '', select));
    // A test stops the changes while it compares the elements with the data.
    const timer = setInterval(() => {
      // Only the presence of the attribute counts, not its value.
      if (!('paused' in document.documentElement.dataset)) deals.change();
    }, interval);
    // Also works while the timer's changes are paused, so a single change can be made on demand.
    // The constant lets the cleanup remove the same function.
    const changeNow = () => deals.change();
    document.addEventListener('workbench-change', changeNow);
    // The timer and the document outlive the elements, so without this the changes would go on
    // after the piece is left.
    return () => {
      clearInterval(timer);
      document.removeEventListener('workbench-change', changeNow);
    };
  },
};
