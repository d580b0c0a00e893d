/*
 * Shows an observable array, a paged collection and a tree, each in its own `GridTable`. The array
 * and tree sections draw their tables at once, while the paged table waits for its source to
 * report a change. After that, the buttons only change the data, and events from the sources
 * redraw the tables.
 */
import 'kxs/kxpagingcontrol';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { CollectionDataGridDataSource } from 'kxs/kxcollectiondatagriddatasource';
import { FlattenedTreeDataGridDataSource } from 'kxs/kxflattenedtreedatagriddatasource';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { Collection } from 'kxs/kxmodel';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataGridDataSource } from 'kxs/kxpagingdatagriddatasource';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { GridTable } from './samples/gridTable.ts';

const names = ['Lough Derg Distillers', 'Bäckerei Sommer', 'Kim & Sons', 'Nordlicht Optik', 'Ulmer Werkzeuge'];
/**
 * Index 3 gives "Nordlicht Optik 4" with 51 % 40 = 11 orders. The 5 has to match the length of
 * `names`.
 */
const customerAt = (index: number) => ({
  Name: `${names[index % 5]} ${index + 1}`,
  Orders: (index * 17) % 40,
});

function showArray(): readonly HTMLElement[] {
  const customers = observableArray([0, 1, 2, 3].map(customerAt));
  const source = new ArrayDataGridDataSource(customers, { columns: ['Name', 'Orders'] });
  const table = new GridTable('An array', source, { isSortable: true });
  void table.draw();
  let next = 4;
  const moveFirst = () => {
    const [first] = source.rows;
    // A null reference key stands for the end of the rows. With no rows there is nothing to move.
    if (first) source.move(source.getRowKey(first), null);
  };
  const add = button('Add a row', () => customers.push(customerAt(next++)));
  const actions = make('div', { className: 'workbench-row' }, add, button('Move the first row to the end', moveFirst));
  return [make('h3', {}, 'An observable array'), actions, table.element];
}

async function showPages(): Promise<readonly HTMLElement[]> {
  const collection = new Collection(Array.from({ length: 48 }, (_, id) => ({ id, ...customerAt(id) })));
  const source = new CollectionDataGridDataSource(collection, { columns: ['Name', 'Orders'] });
  const pages = new PagingDataGridDataSource(source);
  const table = new GridTable('Pages', pages, { isSortable: true });
  // Comes after the table is made, because the table has to be listening when the first page
  // arrives. The 48 rows make ten pages, the last with three rows.
  await pages.setPage(0, { pageSize: 5 });
  const control = make('kx-paging-control', { data: pages, pageSize: 5 });
  return [make('h3', {}, 'A collection with pages'), table.element, control];
}

const territories = [
  {
    attr: { id: 'eu', name: 'Europe', owner: 'Aoife Byrne' },
    children: [
      { attr: { id: 'ie', name: 'Ireland', owner: 'Niamh Doyle' }, children: [{ attr: { id: 'c', name: 'Cork' } }] },
      { attr: { id: 'de', name: 'Germany', owner: 'Jonas Weber' } },
    ],
  },
  { attr: { id: 'us', name: 'United States', owner: 'Sam Ortiz' }, children: [] },
];

/** Shows the expanded part of a tree as rows. Buttons in the first column expand and collapse nodes. */
function showTree(): readonly HTMLElement[] {
  // Only Europe starts expanded, so the rows are Europe, Ireland, Germany and United States, and
  // Cork stays hidden under Ireland.
  const view = new FlattenedTreeDataSource(new JsonTreeDataSource(territories), { expanded: ['eu'] });
  const source = new FlattenedTreeDataGridDataSource(view, { columns: ['name', 'owner'] });
  const table = new GridTable('A tree', source, {
    showCell(cell, { row, column }) {
      // `Object` turns null and undefined into an empty object, so a missing cell gives an empty
      // text instead of an error.
      const text = String(Object(cell).data ?? '');
      // Works because the table fetches from row 0, so its row numbers are also indexes in
      // `view.rows`.
      const node = view.rows[row];
      if (!node || column > 0) return text;
      const isOpen = view.isExpanded(node.key);
      const sign = node.leaf ? '' : isOpen ? '− ' : '+ ';
      const label = `${'\u2003'.repeat(node.depth)}${sign}${text}`;
      if (node.leaf) return label;
      // `isOpen` is the state at the time of drawing, so the button is out of date after a click
      // until the table is drawn again.
      const onclick = () => (isOpen ? source.collapse(node.key) : source.expand(node.key));
      return make('button', { type: 'button', ariaExpanded: `${isOpen}`, onclick }, label);
    },
  });
  void table.draw();
  // `GridTable` itself listens to `change` alone.
  source.on('expand', () => void table.draw());
  source.on('collapse', () => void table.draw());
  return [make('h3', {}, 'A tree'), table.element];
}

export const piece: Piece = {
  title: 'Older data sources',
  async render(host) {
    // Nothing is appended until `showPages` has finished, since all arguments are evaluated first.
    host.append(...showArray(), ...(await showPages()), ...showTree());
  },
};
