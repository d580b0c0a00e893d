/*
 * Runs the grid source against an in-memory provider and checks what reaches the grid: combined
 * results, clipped merged cells and keys that stay with their rows and columns. Each test loads
 * blocks through the same helper and then reads the returned cell and header sets by absolute
 * index.
 */
import { expect, it } from 'vitest';
import { hasMerged } from '../engine/drawing/mergedCells.ts';
import { fetchBlock } from '../engine/scrolling/fetches.ts';
import { CellProvider } from './cellProvider.testing.ts';
import { DataGridProviderDataGridDataSource } from './gridProviderSource.ts';

const namesOf = (count: number) => Array.from({ length: count }, (_each, index) => `R${index}`);

/**
 * The block spans 10 rows from start and the columns 2, 3 and 4; only the axes listed in headers
 * get a header request.
 */
const load = (source: DataGridProviderDataGridDataSource, start: number, headers: readonly ('row' | 'column')[]) =>
  fetchBlock(source, {
    rows: { axis: 'row', start, count: 10 },
    columns: { axis: 'column', start: 2, count: 3 },
    headers,
  });

it.each([false, true])('combines the results of a provider, even if they arrive in parts (%s)', async (isInParts) => {
  const provider = new CellProvider(namesOf(50));
  provider.isInParts = isInParts;
  const source = new DataGridProviderDataGridDataSource(provider);
  const { cells, headers } = await load(source, 5, ['row', 'column']);
  // Row 14 and column 4 are the last ones in the block that starts at row 5.
  expect(cells.getData({ row: 14, column: 4 })).toMatchObject({ data: 'R14/4' });
  expect(headers.row?.start?.getData(14)).toMatchObject({ data: 'R14' });
  expect(headers.row?.start?.getLabel?.(0)).toBe('Name');
  expect(headers.column?.start?.getData(4)).toMatchObject({ data: 'C4' });
  expect(headers.row?.end).toBeNull();
  // These two loads ask for fewer headers, so that the requests compared below differ in their
  // regions.
  await load(source, 15, ['row']);
  await load(source, 15, []);
  expect(provider.requests.map(({ fetchRegions }) => [...fetchRegions])).toEqual([
    ['all'],
    ['databody', 'rowHeader', 'rowEndHeader', 'rowHeaderLabel', 'rowEndHeaderLabel'],
    ['databody'],
  ]);
  expect([source.getCount('row'), source.getCount('column')]).toEqual([50, 30]);
});

it('cuts off merged cells at the edges of the fetched block, and reports where they continue', async () => {
  const provider = new CellProvider(namesOf(50));
  // Covers rows 8 to 12 and columns 3 to 6, while the block holds rows 10 to 19 and columns 2 to
  // 4. Inside remain rows 10 to 12 and columns 3 and 4, with more rows before and more columns
  // after.
  provider.merged = [{ rowIndex: 8, rowExtent: 5, columnIndex: 3, columnExtent: 4, data: 'All' }];
  const source = new DataGridProviderDataGridDataSource(provider);
  const { cells } = await load(source, 10, []);
  expect(hasMerged(cells) && cells.getExtent({ row: 11, column: 4 })).toEqual({
    row: { extent: 3, more: { before: true, after: false } },
    column: { extent: 2, more: { before: false, after: true } },
  });
});

it('keeps the keys of existing rows when others are inserted', async () => {
  const provider = new CellProvider(namesOf(50));
  const source = new DataGridProviderDataGridDataSource(provider);
  const before = (await load(source, 0, ['row'])).cells.getMetadata({ row: 5, column: 3 })?.keys;
  provider.insert(2, ['New', 'Newer']);
  // The count follows the event at once, before anything is loaded again.
  expect(source.getCount('row')).toBe(52);
  // Two rows inserted at index 2 move the former row 5 to row 7, which must still have its old
  // key.
  expect((await load(source, 0, ['row'])).cells.getMetadata({ row: 7, column: 3 })?.keys).toEqual(before);
  expect(await source.indexes({ row: before?.row, column: before?.column })).toEqual({ row: 7, column: 3 });
});

it('a header that extends down to the cells has the key of its column', async () => {
  const provider = new CellProvider(namesOf(50));
  const fetch = provider.fetchByOffset.bind(provider);
  provider.fetchByOffset = async (request) => {
    const result = await fetch(request);
    // Two levels: one header above columns 2 and 3, each of which has its own below, and one in
    // column 4 that fills both levels.
    const columnHeader = [
      { index: 2, extent: 2, level: 0, data: 'Both' },
      { index: 2, level: 1, data: 'One' },
      { index: 3, level: 1, data: 'Other' },
      { index: 4, level: 0, depth: 2, data: 'Alone' },
    ];
    return { ...result, results: { ...result.results, columnHeader } };
  };
  const { cells, headers } = await load(new DataGridProviderDataGridDataSource(provider), 0, ['column']);
  const keyAt = (column: number) => cells.getMetadata({ row: 0, column })?.keys.column;
  const headerAt = (column: number, level: number) => headers.column?.start?.getMetadata(column, level)?.key;
  expect([headerAt(3, 1), headerAt(4, 0)]).toEqual([keyAt(3), keyAt(4)]);
  // Both indexes fall under the same spanning header, so they must give one key.
  expect(headerAt(3, 0)).toBe(headerAt(2, 0));
  // The spanning header is a group, and its key must not be mistaken for that of a column beneath
  // it.
  expect([keyAt(2), keyAt(3)]).not.toContain(headerAt(2, 0));
});
