/*
 * Exercises the source for flat data providers without a grid: the tests request blocks of cells
 * and headers, change the data and compare rows, counts and change events. Providers with random
 * access and ones that can only be read in order take different paths through the source, so some
 * tests cover both or force the sequential one. Observable arrays make a provider report its
 * changes, and spies make it fail, stall or return other rows.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { ObservableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { expect, it, vi } from 'vitest';
import type { GridChange } from '../../providers/gridContract.ts';
import { fetchBlock } from '../engine/scrolling/fetches.ts';
import { DataProviderDataGridDataSource } from './flatSource.ts';

interface Row {
  readonly id: string;
  readonly name: string;
}

const rowsFrom = (first: number, count: number): Row[] =>
  Array.from({ length: count }, (_each, at) => ({ id: `k${first + at}`, name: `Row ${first + at}` }));

/** Can only be read in order from the first row, like many services. */
class SequentialProvider extends ArrayDataProvider<Row> {
  override getCapability(): null {
    return null;
  }
}

/**
 * Requests cells and headers in one block, as column names and row keys come from the headers. The
 * lists are as long as the rows that arrived, so five rows from 58 give two if there are 60.
 */
async function read(source: DataProviderDataGridDataSource, start: number, count: number) {
  const block = await fetchBlock(source, {
    rows: { axis: 'row', start, count },
    columns: { axis: 'column', start: 0, count: 2 },
    headers: ['row', 'column'],
  });
  const { cells, headers } = block;
  const places = Array.from({ length: cells.getCount('row') }, (_each, at) => start + at);
  return {
    names: places.map((row) => cells.getData({ row, column: 1 })),
    keys: places.map((row) => headers.row?.start?.getMetadata(row)?.key),
    columns: [0, 1].map((column) => headers.column?.start?.getData(column)),
  };
}

it.each([
  ['sequential access', SequentialProvider],
  ['random access', ArrayDataProvider],
])('returns the requested rows in any order of requests, from a provider with %s', async (_kind, Provider) => {
  const source = new DataProviderDataGridDataSource(new Provider(rowsFrom(0, 60), { keyAttributes: 'id' }));
  expect(await read(source, 0, 2)).toEqual({
    names: ['Row 0', 'Row 1'],
    keys: ['k0', 'k1'],
    columns: ['id', 'name'],
  });
  expect((await read(source, 40, 2)).names).toEqual(['Row 40', 'Row 41']);
  const both = await Promise.all([read(source, 1, 2), read(source, 58, 5)]);
  expect(both.map(({ keys }) => keys)).toEqual([
    ['k1', 'k2'],
    ['k58', 'k59'],
  ]);
  expect([source.getCount('row'), source.getCount('column')]).toEqual([60, 2]);
  expect(await source.indexes({ row: 'k41', column: 'name' })).toEqual({ row: 41, column: 1 });
  source.sort({ axis: 'column', key: 'name', direction: 'descending' });
  expect((await read(source, 0, 1)).names).toEqual(['Row 59']);
});

it('keeps cached rows of a sequential provider up to date when rows are inserted, removed or changed', async () => {
  const rows = new ObservableArray(rowsFrom(0, 30));
  const source = new DataProviderDataGridDataSource(new SequentialProvider(rows, { keyAttributes: 'id' }));
  const changes: GridChange[] = [];
  source.on('change', (change) => changes.push(change));
  await read(source, 0, 10);
  // Inserts two rows in front and removes k3 to k6, which leaves 30 + 2 - 4 = 28 rows.
  rows.value = [...rowsFrom(100, 2), ...rows.peek().toSpliced(3, 4)];
  expect((await read(source, 0, 8)).keys).toEqual(['k100', 'k101', 'k0', 'k1', 'k2', 'k7', 'k8', 'k9']);
  expect((await read(source, 8, 4)).keys).toEqual(['k10', 'k11', 'k12', 'k13']);
  // Deletions come first, with indexes in the old list. The insertions that follow have indexes in
  // the new one.
  expect(changes.map(({ operation, indexes }) => [operation, [indexes].flat().map((place) => place?.row)])).toEqual([
    ['delete', [3, 4, 5, 6]],
    ['insert', [0, 1]],
  ]);
  expect((await read(source, 0, 100)).names).toHaveLength(28);
  expect(source.getCount('row')).toBe(28);
});

it('reads from the first row again when reading more rows has failed', async () => {
  const provider = new SequentialProvider(rowsFrom(0, 30), { keyAttributes: 'id' });
  const source = new DataProviderDataGridDataSource(provider);
  const next = () => Promise.reject(new Error('No connection'));
  // Only the first iterator fails. The second read succeeds only if the source asks the provider
  // for a new one.
  vi.spyOn(provider, 'fetchFirst').mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next }) });
  await expect(read(source, 0, 5)).rejects.toThrow('No connection');
  expect((await read(source, 3, 1)).names).toEqual(['Row 3']);
});

it('reads all rows again when the application refreshes the grid', async () => {
  const rows = rowsFrom(0, 3);
  const provider = new SequentialProvider([], { keyAttributes: 'id' });
  // The provider doesn't report its changes.
  vi.spyOn(provider, 'getTotalSize').mockImplementation(async () => rows.length);
  vi.spyOn(provider, 'fetchFirst').mockImplementation((parameters) =>
    new ArrayDataProvider([...rows], { keyAttributes: 'id' }).fetchFirst(parameters),
  );
  const source = new DataProviderDataGridDataSource(provider);
  await read(source, 0, 9);
  rows.unshift(...rowsFrom(50, 1));
  // Drops the cached rows, the columns and the count. Otherwise the three old rows would be
  // returned.
  source.restart();
  expect((await read(source, 0, 9)).keys).toEqual(['k50', 'k0', 'k1', 'k2']);
  expect(source.getCount('row')).toBe(4);
});

it('reloads sorted rows after each change, since their positions are unknown', async () => {
  const rows = new ObservableArray(rowsFrom(0, 3));
  const source = new DataProviderDataGridDataSource(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const operations: string[] = [];
  source.on('change', ({ operation }) => operations.push(operation));
  source.sort({ axis: 'column', key: 'name', direction: 'descending' });
  // Nothing was read before, so the source has no cached rows to compare with the new order. It
  // can only emit a refresh, which has arrived by the time the read below has finished.
  rows.splice(0, 1);
  expect([operations, (await read(source, 0, 9)).keys]).toEqual([['refresh'], ['k2', 'k1']]);
});

it('stays on its page when it looks for a row, and sorts the rows of all pages', async () => {
  // The source must not pass this order to the page view while the user hasn't sorted, since a new
  // order returns to the first page.
  const implicitSort = [{ attribute: 'id', direction: 'ascending' as const }];
  const data = new PagingDataProviderView(new ArrayDataProvider(rowsFrom(0, 9), { keyAttributes: 'id', implicitSort }));
  const source = new DataProviderDataGridDataSource(data);
  // Page 1 holds k3 to k5, so k4 has index 1 on it.
  await data.setPage(1, { pageSize: 3 });
  await read(source, 0, 9);
  expect([await source.indexes({ row: 'k4', column: 'name' }), data.getPage()]).toEqual([{ row: 1, column: 1 }, 1]);
  source.sort({ axis: 'column', key: 'name', direction: 'descending' });
  expect([(await read(source, 0, 9)).keys, data.getPage()]).toEqual([['k8', 'k7', 'k6'], 0]);
});

it('reports the content of changed rows while all rows are read again', async () => {
  const rows = new ObservableArray(rowsFrom(0, 3));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const source = new DataProviderDataGridDataSource(data);
  await read(source, 0, 9);
  const contents: unknown[] = [];
  source.on('change', ({ result }) => result && contents.push(result.getData({ row: 1, column: 1 })));
  // Clears the columns until rows are read again. The update that follows can still be read by
  // column, because the source keeps the former names for it, while the column count is already
  // unknown.
  data.dispatchEvent(new DataProviderRefreshEvent());
  rows.splice(1, 1, { id: 'k1', name: 'New' });
  expect([contents, source.getCount('column')]).toEqual([['New'], -1]);
});

it('adds columns for attributes that only later rows have', async () => {
  const rows = new ObservableArray<object>([
    { id: 1, name: 'Ann' },
    { id: 2, name: 'Bea', town: 'Cork' },
  ]);
  const source = new DataProviderDataGridDataSource(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const columns: unknown[] = [];
  // A change has one key, several or none. Changes of rows have a null column and add nothing
  // here.
  source.on('change', ({ keys }) => columns.push(...[keys ?? []].flat().flatMap(({ column }) => column ?? [])));
  await read(source, 0, 1);
  // The first columns come with the first rows and aren't reported as a change.
  expect([source.getCount('column'), columns]).toEqual([2, []]);
  await read(source, 1, 1);
  rows.push({ id: 3, town: 'Sligo', people: 20 });
  // New columns are reported in a microtask, which has to run first.
  await Promise.resolve();
  expect([source.getCount('column'), columns]).toEqual([4, ['town', 'people']]);
});

it('returns added rows without waiting for a slow provider', async () => {
  const rows = new ObservableArray(rowsFrom(0, 10));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const source = new DataProviderDataGridDataSource(data);
  await read(source, 0, 5);
  // Never settles, so the next read can finish only with the rows that the source noted when they
  // were added.
  const fetch = vi.spyOn(data, 'fetchByOffset').mockReturnValue(new Promise(() => {}));
  rows.value = rows.value.toSpliced(2, 0, ...rowsFrom(20, 2));
  // The update has to reach the noted row too, or its old name would be returned.
  rows.value = rows.value.with(3, { id: 'k21', name: 'Renamed' });
  expect(await read(source, 2, 2)).toMatchObject({ names: ['Row 20', 'Renamed'], keys: ['k20', 'k21'] });
  // Noted rows are used up by one read, so this one turns to the provider. It isn't awaited, as it
  // never ends.
  void read(source, 2, 3);
  expect(fetch).toHaveBeenCalledOnce();
});
