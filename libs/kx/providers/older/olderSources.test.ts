/*
 * Checks the array, collection and paging sources through their public methods. The tests fill a
 * source with sample rows, fetch, sort, move or change them, and compare the results with the
 * expected rows, keys and recorded events. readCells turns the callback answer of a grid source
 * into rows of values, so that grid tests can compare plain arrays. Where an event may arrive
 * later, vi.waitFor repeats the check.
 */
import { expect, test, vi } from 'vitest';
import { ArrayDataGridDataSource } from '../../ids/kxarraydatagriddatasource.ts';
import { ArrayTableDataSource } from '../../ids/kxarraytabledatasource.ts';
import { CollectionDataGridDataSource } from '../../ids/kxcollectiondatagriddatasource.ts';
import { CollectionTableDataSource } from '../../ids/kxcollectiontabledatasource.ts';
import { Collection, type SyncFunction } from '../../ids/kxmodel.ts';
import { PagingDataGridDataSource } from '../../ids/kxpagingdatagriddatasource.ts';
import { ObservableArray } from '../../observable/observableArray.ts';
import type { CellSet, GridChange, GridDataSource, GridRange } from '../gridContract.ts';

/**
 * Builds new objects for each call, because some tests change the rows. Bea and Cas share an age,
 * which makes a second sort key matter.
 */
const people = () => [
  { id: 1, name: 'Bea', age: 30 },
  { id: 2, name: 'Ann', age: 41 },
  { id: 3, name: 'Cas', age: 30 },
];

const namesIn = (rows: { readonly data: readonly object[] }) => rows.data.map((row) => Reflect.get(row, 'name'));

test('an array works as a table source, with ranges, sorting, and added and removed rows', async () => {
  const source = new ArrayTableDataSource(people(), { idAttribute: ['id', 'name'] });
  const events: unknown[] = [];
  for (const type of ['add', 'remove', 'change'] as const) {
    source.on(type, ({ keys, indexes }) => events.push([type, keys, indexes]));
  }
  expect(await source.fetch({ startIndex: 1, pageSize: 1 })).toMatchObject({ keys: [[2, 'Ann']], startIndex: 1 });
  // A start beyond the end is cut to the number of rows, here from 9 to 3.
  expect(await source.fetch({ startIndex: 9, pageSize: 2 })).toEqual({ data: [], keys: [], startIndex: 3 });
  // The direction applies to both keys: Ann is first with 41, and at 30 Cas comes before Bea.
  await source.sort({ key: 'age,name', direction: 'descending' });
  expect(namesIn(await source.fetch({ startIndex: 0 }))).toEqual(['Ann', 'Cas', 'Bea']);
  await source.add({ id: 4, name: 'Bob', age: 30 });
  // Only the first row is reported, since no row has the key [9, 'Bea']. Bea stays at index 3
  // although 31 would sort her before Cas: a change doesn't sort again.
  await source.change([
    { id: 1, name: 'Bea', age: 31 },
    { id: 9, name: 'Bea', age: 1 },
  ]);
  // Rows are matched by key, so the different ages don't matter. The event lists them in the order
  // of the source, not of the call, with their indexes from before the removal.
  await source.remove([
    { id: 4, name: 'Bob', age: 0 },
    { id: 2, name: 'Ann', age: 0 },
  ]);
  expect(events).toEqual([
    ['add', [[4, 'Bob']], [2]],
    ['change', [[1, 'Bea']], [3]],
    [
      'remove',
      [
        [2, 'Ann'],
        [4, 'Bob'],
      ],
      [0, 2],
    ],
  ]);
  expect(await source.get([3, 'Cas'])).toMatchObject({ index: 0 });
  // The fetch writes the values it used back into this object. Two rows are left, so 9 becomes 2.
  const options = { startIndex: 9 };
  await source.fetch(options);
  expect(options).toEqual({ startIndex: 2, pageSize: -1, refresh: true });
  await expect(new ArrayTableDataSource([{}]).fetch()).rejects.toThrow('no attribute id');
});

test('replacing a row of an observable array triggers only a change event', async () => {
  const rows = new ObservableArray(people());
  const source = new ArrayTableDataSource(rows);
  await source.fetch();
  const [change, remove, add] = [vi.fn(), vi.fn(), vi.fn()];
  source.on('change', change);
  source.on('remove', remove);
  source.on('add', add);
  // One splice both removes and adds a row at index 1, and the source has to merge the two into
  // one change with the new key.
  rows.splice(1, 1, { id: 7, name: 'New', age: 1 });
  await vi.waitFor(() => expect(change).toHaveBeenCalledOnce());
  expect(change.mock.calls[0]?.[0]).toMatchObject({ keys: [7], indexes: [1] });
  rows.push({ id: 8, name: 'Last', age: 1 });
  await vi.waitFor(() => expect(add).toHaveBeenCalledOnce());
  expect([remove.mock.calls, await source.get(8)]).toEqual([[], expect.objectContaining({ index: 3 })]);
});

test('replacing a row of an observable array also replaces it in a sorted source', async () => {
  const rows = new ObservableArray(people());
  const source = new ArrayTableDataSource(rows);
  await source.sort({ key: 'name', direction: 'ascending' });
  // Bea is at index 0 in the array but at index 1 in the sorted source, where the new row has to
  // appear.
  rows.splice(0, 1, { id: 1, name: 'Bea Long', age: 30 });
  await vi.waitFor(async () => expect(namesIn(await source.fetch())).toEqual(['Ann', 'Bea Long', 'Cas']));
  // The comparator puts higher ids first. The expected 3, 2, 1 shows that it replaces the sort by
  // name, which would give 3, 1, 2, and that 'descending' doesn't reverse it.
  source.comparator = (one: object, other: object) => Reflect.get(other, 'id') - Reflect.get(one, 'id');
  await source.sort({ key: 'name', direction: 'descending' });
  expect((await source.fetch()).keys).toEqual([3, 2, 1]);
});

test('a collection works as a table source, and changes of its rows change the models', async () => {
  const collection = new Collection(people());
  const source = new CollectionTableDataSource(collection);
  const rows = await source.fetch();
  // Writes through the fetched row. The later sort and fetch have to see Anna, which shows that
  // the model itself changed.
  Reflect.set(rows.data[1] ?? {}, 'name', 'Anna');
  await source.sort({ key: 'name', direction: 'descending' });
  expect([namesIn(await source.fetch()), source.totalSize()]).toEqual([['Cas', 'Bea', 'Anna'], 3]);
});

test('a collection that cannot fetch a row rejects the call and triggers an error event', async () => {
  // Fails each request at once, so both calls below have to reject and trigger one error event
  // each.
  const sync: SyncFunction = (_method, _target, { error }) => {
    error(undefined, 'error', new Error('offline'));
    return undefined;
  };
  const source = new CollectionTableDataSource(new Collection([], { url: '/people', fetchSize: 5, sync }));
  const onEvent = vi.fn();
  source.on('error', onEvent);
  await expect(source.get(7)).rejects.toThrow('offline');
  await expect(source.at(0)).rejects.toThrow('offline');
  expect(onEvent.mock.calls).toEqual([[new Error('offline')], [new Error('offline')]]);
});

const range = (axis: GridRange['axis'], start: number, count: number) => ({ axis, start, count });

/**
 * By default asks for more rows and columns than the tests have, and takes the real extent from
 * the cell set. Indexes count from getStart, so one row read at 1 is looked up as row 1, not 0.
 */
function readCells(source: GridDataSource, start = 0, count = 99): Promise<unknown[][]> {
  return new Promise((resolve, reject) => {
    const success = (cells: CellSet) => {
      const list = (axis: GridRange['axis']) =>
        Array.from({ length: cells.getCount(axis) }, (_, index) => cells.getStart(axis) + index);
      resolve(list('row').map((row) => list('column').map((column) => cells.getData({ row, column }))));
    };
    source.fetchCells([range('row', start, count), range('column', 0, 9)], { success, error: reject });
  });
}

test.each([
  ['an array', () => new ArrayDataGridDataSource(people(), { columns: ['name', 'age'] })],
  ['a collection', () => new CollectionDataGridDataSource(new Collection(people()), { columns: ['name', 'age'] })],
])('%s works as a grid source that sorts and moves rows', async (_, create) => {
  const source = create();
  const call = (work: (callbacks: { success(): void; error(reason?: unknown): void }) => void) =>
    new Promise<void>((resolve, reject) => work({ success: resolve, error: reject }));
  const names = async () => (await readCells(source)).map(([name]) => name);
  expect(await readCells(source, 1, 1)).toEqual([['Ann', 41]]);
  await call((callbacks) => source.sort({ axis: 'column', key: 'name', direction: 'descending' }, callbacks));
  expect(await names()).toEqual(['Cas', 'Bea', 'Ann']);
  const keyAt = (row: number) =>
    new Promise((resolve) => {
      source.fetchCells([range('row', row, 1), range('column', 0, 1)], {
        success: (cells) => resolve(cells.getMetadata({ row, column: 0 })?.keys.row),
      });
    });
  const [first, , last] = [await keyAt(0), await keyAt(1), await keyAt(2)];
  expect(await source.indexes({ row: last, column: 'age' })).toEqual({ row: 2, column: 1 });
  expect(await source.indexes({ row: 'nobody', column: null })).toEqual({ row: -1, column: -1 });
  // Only the collection is checked for going back to the order of its models with null. Sorting
  // again gives both sources the same order for the moves.
  if (source instanceof CollectionDataGridDataSource) {
    await call((callbacks) => source.sort(null, callbacks));
    expect(await names()).toEqual(['Bea', 'Ann', 'Cas']);
    await call((callbacks) => source.sort({ axis: 'column', key: 'name', direction: 'descending' }, callbacks));
  }
  // From Cas, Bea, Ann, the last row goes before the first. A null reference with 'after' then
  // puts it at the end again, and an unknown reference has to fail without losing a row.
  await call((callbacks) => source.move(last, first, 'before', callbacks));
  expect(await names()).toEqual(['Ann', 'Cas', 'Bea']);
  await call((callbacks) => source.move(last, null, 'after', callbacks));
  expect(await names()).toEqual(['Cas', 'Bea', 'Ann']);
  await expect(call((callbacks) => source.move(last, 'nobody', 'before', callbacks))).rejects.toBeDefined();
  expect(await names()).toHaveLength(3);
});

test('values of all types have a natural order', async () => {
  // The text '9' is compared as a number and comes before 10, though as text it would come after
  // '10'. The date follows these, and the words come last.
  const values = ['b', 10, new Date('2026-12-27'), 'a', '9'];
  const source = new ArrayDataGridDataSource(values.map((value) => ({ value })));
  source.sort({ axis: 'column', key: 'value', direction: 'ascending' });
  expect((await readCells(source)).flat()).toEqual(['9', 10, values[2], 'a', 'b']);
});

test('when the page changes twice, the second page is shown, even if the first one arrives later', async () => {
  const source = new ArrayDataGridDataSource(Array.from({ length: 25 }, (_, index) => ({ index })));
  const answers: (() => void)[] = [];
  // Keeps the real method before the spy replaces it, so that the queued answers can still call
  // it.
  const fetchCells = source.fetchCells.bind(source);
  vi.spyOn(source, 'fetchCells').mockImplementation((...request) => answers.push(() => fetchCells(...request)));
  const page = new PagingDataGridDataSource(source);
  const pageEvents: unknown[] = [];
  page.on('page', (event) => pageEvents.push(event));
  const pageChanges = [page.setPage(1, { pageSize: 10 }), page.setPage(2)];
  // Answers page 2 first and page 1 after it. The late answer has to change nothing, so there is a
  // single page event, from 0 to 2, yet both promises resolve.
  answers[1]?.();
  answers[0]?.();
  await Promise.all(pageChanges);
  expect([page.getPage(), page.getEndItemIndex(), pageEvents]).toEqual([2, 24, [{ page: 2, previousPage: 0 }]]);
});

test('a grid source with pages provides one page at a time', async () => {
  const rows = Array.from({ length: 25 }, (_, index) => ({ index }));
  const source = new ArrayDataGridDataSource(rows);
  const onRequest = vi.spyOn(source, 'fetchCells');
  const page = new PagingDataGridDataSource(source);
  expect(await readCells(page)).toEqual([]);
  await page.setPage(1, { pageSize: 10 });
  // Page 1 covers the items 10 to 19, and the request for 25 rows is cut to these ten before it
  // reaches the source.
  expect((await readCells(page, 0, 25)).flat()).toEqual([10, 11, 12, 13, 14, 15, 16, 17, 18, 19]);
  expect(onRequest.mock.calls.at(-1)?.[0][0]).toEqual(range('row', 10, 10));
  await readCells(page, 0, 4);
  expect([page.getPageCount(), page.getEndItemIndex()]).toEqual([3, 19]);
  // Rows outside the page have the index -1. The slice takes the items 9 to 20: one before the
  // page, its ten items and one after.
  const indexes = rows.map((row) => page.indexes({ row: source.getRowKey(row), column: null }));
  expect((await Promise.all(indexes)).map(({ row }) => row).slice(9, 21)).toEqual([
    -1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, -1,
  ]);
  const changes: GridChange[] = [];
  page.on('change', (change) => changes.push(change));
  const update = (row: number) =>
    source.handleEvent('change', { source, operation: 'update', indexes: { row, column: -1 } });
  // Row 5 isn't on the page and is reported as -1, while 13 becomes 13 - 10 = 3. The refresh
  // arrives as sync and leads back to page 0.
  update(5);
  update(13);
  source.handleEvent('change', { source, operation: 'refresh' });
  expect(changes.map(({ operation, indexes }) => [operation, indexes])).toEqual([
    ['update', { row: -1, column: -1 }],
    ['update', { row: 3, column: -1 }],
    ['sync', undefined],
  ]);
  expect(page.getPage()).toBe(0);
  page.on('beforePage', () => {
    throw new Error('Not now');
  });
  await expect(page.setPage(2)).rejects.toThrow('Not now');
  expect(page.getPage()).toBe(0);
});

test('a sorted grid source reports added, removed and replaced rows at their sorted positions', async () => {
  const list = new ObservableArray<{ value: number; kxKey?: string }>([5, 1, 9].map((value) => ({ value })));
  const source = new ArrayDataGridDataSource(list);
  source.sort({ axis: 'column', key: 'value', direction: 'ascending' });
  const changes: unknown[] = [];
  source.on('change', ({ operation, indexes }) => changes.push([operation, [indexes].flat().map((at) => at?.row)]));
  // Drops 5 and adds 7 and 0. In 1, 5, 9 the deletion is at index 1; the insertions are at 0 and
  // 2, their places in the final 0, 1, 7, 9.
  list.value = [{ value: 7 }, ...list.value.slice(1), { value: 0 }];
  expect((await readCells(source)).flat()).toEqual([0, 1, 7, 9]);
  expect(changes).toEqual([
    ['delete', [1]],
    ['insert', [0]],
    ['insert', [2]],
  ]);
  changes.length = 0;
  // A new object with the same kxKey counts as the same row, so there is one update instead of a
  // deletion and an insertion.
  list.value = list.value.map((row) => (row.value === 7 ? { value: 8, kxKey: source.getRowKey(row) } : row));
  expect([(await readCells(source)).flat(), changes]).toEqual([[0, 1, 8, 9], [['update', [2]]]]);
});

test('records in a grid keep their keys, and no two records have the same key', () => {
  const [ada, ben, cleo] = ['Ada', 'Ben', 'Cleo'].map((name): { name: string; kxKey?: string } => ({ name }));
  if (!ada || !ben || !cleo) throw new Error('Somebody is missing');
  // A frozen record can't take a kxKey, yet the source has to give it a key as well. The key
  // written to the other record mustn't show up in its JSON.
  const list = new ObservableArray([ada, Object.freeze(ben)]);
  const source = new ArrayDataGridDataSource(list);
  expect([ada.kxKey, source.getRowKey(ben), JSON.stringify(ada)]).toEqual(['0', '1', '{"name":"Ada"}']);
  const other = new ArrayDataGridDataSource([cleo]);
  expect([cleo.kxKey, other.getRowKey(cleo)]).toEqual(['0', '0']);
  // Cleo has the key '0' from the other source, but Ada holds it here, so Cleo gets '2'. The
  // spread copy of Ada doesn't take over her key and gets '3'.
  list.value = [cleo, ada, ben, { ...ada }];
  expect(source.rows.map((row) => source.getRowKey(row))).toEqual(['2', '0', '1', '3']);
});
