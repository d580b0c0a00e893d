/*
 * Runs one set of expectations against many data providers, so that they are known to behave alike
 * wherever callers depend on it. Each factory in `providers` builds a provider from plain rows,
 * and `describe.each` repeats the tests for it. The tests create their own providers from the
 * shared `customers`, so listeners and iteration state don't carry over from one test to the next.
 * Differences that are allowed, such as ignored block sizes, unknown totals or missing
 * capabilities, are handled inside the tests.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { BufferingDataProvider } from 'kxs/kxbufferingdataprovider';
import { CachingDataProvider } from 'kxs/kxcachingdataprovider';
import { type DataProvider, FetchByKeysMixin, FetchByOffsetMixin, type FetchListParameters } from 'kxs/kxdataprovider';
import { TableDataSourceAdapter } from 'kxs/kxdataprovideradapter';
import { getEnhancedDataProvider } from 'kxs/kxdataproviderfactory';
import { EventTargetMixin } from 'kxs/kxeventtarget';
import { GroupingDataProvider } from 'kxs/kxgroupingdataprovider';
import { ListDataProviderView } from 'kxs/kxlistdataproviderview';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { RESTDataProvider, type RESTDataProviderOptions, type RestRows } from 'kxs/kxrestdataprovider';
import { describe, expect, it } from 'vitest';
import { ArrayTable } from './older/arrayTable.testing.ts';

interface Customer {
  readonly id: number;
  readonly name: string;
  readonly size: number | null;
  readonly children?: readonly Customer[];
}

/** Finds rows by iterating over all of them. */
class PlainProvider extends ArrayDataProvider<Customer> {
  /**
   * Without capabilities, the sorting and filtering checks are skipped for this provider.
   */
  override getCapability(): null {
    return null;
  }
}
// This runs while the module loads, before a factory creates the first instance.
for (const mixin of [EventTargetMixin, FetchByKeysMixin, FetchByOffsetMixin]) mixin.applyMixin(PlainProvider);

/** Returns a request that contains its own response, so that no service is needed. */
const requestWithResponse = (rows: RestRows<Customer>) =>
  new Request(`data:application/json,${encodeURIComponent(JSON.stringify(rows))}`);

function restProvider(
  rows: readonly Customer[],
  capabilities: NonNullable<RESTDataProviderOptions['capabilities']> = {},
): RESTDataProvider<Customer> {
  return new RESTDataProvider({
    url: '',
    keyAttributes: 'id',
    capabilities,
    transforms: {
      fetchFirst: {
        request({ fetchParameters: { offset, size } }) {
          // `JSON.stringify` omits undefined properties, so the last response has no `hasMore` at
          // all. With 23 rows and size 10, offset 10 gives true (20 < 23), while offset 20 leaves
          // it out.
          const hasMore = offset + size < rows.length || undefined;
          return requestWithResponse({ data: rows.slice(offset, offset + size), hasMore, totalSize: rows.length });
        },
      },
      fetchByKeys: {
        // Keys without a row are just absent from the response, which isn't an error.
        request: ({ fetchParameters: { keys } }) =>
          requestWithResponse({ data: rows.filter(({ id }) => keys.has(id)) }),
      },
    },
  });
}

/** Providers that have to pass these tests. Each function creates one with the given rows, whose ids are the keys. */
const providers: Readonly<Record<string, (rows: readonly Customer[]) => DataProvider<unknown, Customer>>> = {
  ArrayDataProvider: (rows) => new ArrayDataProvider(rows, { keyAttributes: 'id' }),
  ArrayTreeDataProvider: (rows) => new ArrayTreeDataProvider(rows, { keyAttributes: 'id' }),
  'a provider with mixins': (rows) => new PlainProvider(rows, { keyAttributes: 'id' }),
  ListDataProviderView: (rows) => new ListDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' })),
  'ListDataProviderView with other keys': (rows) =>
    new ListDataProviderView(new ArrayDataProvider(rows), {
      dataMapping: { mapFields: ({ data }) => ({ data, metadata: { key: data.id } }) },
    }),
  'an enhanced provider': (rows) =>
    getEnhancedDataProvider(new PlainProvider(rows, { keyAttributes: 'id' }), {
      fetchFirst: { caching: 'visitedByCurrentIterator' },
      eventFiltering: { type: 'iterator' },
    }),
  BufferingDataProvider: (rows) => new BufferingDataProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' })),
  'BufferingDataProvider with edits': (rows) => {
    // The provider starts with different rows, and the edits must turn them into exactly `rows`.
    // For the 23 customers, it holds 7, 101 with size 9, and 102 to 122. Removing 7, adding 100
    // and updating 101 gives 100 to 122 again. The order only fits because added rows are placed
    // at the top when nothing is sorted. As both outdated rows have size 9, they would also show
    // up in the filter test if the edits were ignored there. With no rows, just the removal
    // remains, which tests a buffer that hides everything.
    const [first, second, ...others] = rows;
    const removed = { id: 7, name: 'Gone', size: 9 };
    const rowsBeforeEdits = [removed, ...(second ? [{ ...second, size: 9 }] : []), ...others];
    const provider = new BufferingDataProvider(new ArrayDataProvider(rowsBeforeEdits, { keyAttributes: 'id' }));
    provider.removeItem({ data: removed, metadata: { key: removed.id } });
    if (first) provider.addItem({ data: first, metadata: { key: first.id } });
    if (second) provider.updateItem({ data: second, metadata: { key: second.id } });
    return provider;
  },
  CachingDataProvider: (rows) => new CachingDataProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' })),
  'GroupingDataProvider without sections': (rows) =>
    new GroupingDataProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' }), {
      // No section path is returned for any row, so the result can be compared with the plain
      // rows.
      groupByStrategy: () => [],
    }) as DataProvider<unknown, Customer>,
  PagingDataProviderView: (rows) => {
    const view = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }), { pageSize: 50 });
    // The factory has to return synchronously, so the promise isn't awaited. A page of 50 holds
    // all 23 customers.
    void view.setPage(0);
    return view;
  },
  RESTDataProvider: (rows) => restProvider(rows),
  'RESTDataProvider with lookups': (rows) =>
    restProvider(rows, {
      fetchByKeys: { implementation: 'batchLookup' },
      fetchByOffset: { implementation: 'randomAccess' },
    }),
  TableDataSourceAdapter: (rows) => new TableDataSourceAdapter(new ArrayTable(rows, ({ id }) => id)),
};

/** Providers that return all their rows, regardless of the requested size. */
const providersIgnoringSizes = new Set(['PagingDataProviderView']);

/**
 * Ids run from 100 to 122. As 7 and 23 have no common divisor, the 23 names are distinct but not
 * in order of the ids. Sizes repeat as null, 1, 2, 3, 4, which gives five nulls, at indexes 0, 5,
 * 10, 15 and 20.
 */
const customers = Array.from({ length: 23 }, (_, index) => ({
  id: 100 + index,
  name: `Customer ${(index * 7) % 23}`,
  size: index % 5 === 0 ? null : index % 5,
}));
const idsOf = (rows: readonly Customer[]) => rows.map(({ id }) => id);

/** Returns the rows of each block, including the last one. */
async function readBlocks(provider: DataProvider<unknown, Customer>, parameters: FetchListParameters) {
  const iterator = provider.fetchFirst(parameters)[Symbol.asyncIterator]();
  const blocks: (readonly Customer[])[] = [];
  // The limit makes a provider that never reports its end fail instead of hanging. The smallest
  // block size used is 1, which needs about 23 blocks.
  for (let isOver = false; !isOver && blocks.length < 100; ) {
    // The iterator is called directly because `for await` would discard a value that comes
    // together with `done`, and the last rows may arrive that way.
    const { value, done } = await iterator.next();
    expect(value.metadata.map(({ key }) => key)).toEqual(idsOf(value.data));
    blocks.push(value.data);
    isOver = done;
  }
  return blocks;
}

describe.each(Object.entries(providers))('%s', (name, create) => {
  const ignoresSizes = providersIgnoringSizes.has(name);

  it('returns all rows once, in order, in blocks of the requested size', async () => {
    const provider = create(customers);
    for (const size of [1, 10, 23, 50, -1]) {
      const blocks = await readBlocks(provider, { size });
      expect(blocks.flat()).toEqual(customers);
      // A size of -1 can't serve as an upper limit, so only the rows themselves are compared for
      // it.
      if (size > 0 && !ignoresSizes) expect(Math.max(...blocks.map(({ length }) => length))).toBeLessThanOrEqual(size);
    }
    expect((await readBlocks(create([]), { size: 10 })).flat()).toEqual([]);
  });

  it('supports several iterations at the same time', async () => {
    const provider = create(customers);
    // The different sizes make the two iterations advance at different rates, so a position shared
    // between them would lose or mix up rows.
    const [one, other] = await Promise.all([readBlocks(provider, { size: 4 }), readBlocks(provider, { size: 7 })]);
    expect([one.flat(), other.flat()]).toEqual([customers, customers]);
  });

  it('finds rows by their keys', async () => {
    const provider = create(customers);
    // No customer has the key 7, so it must be missing from the results rather than cause a
    // failure. It is also the key of the row that the buffering provider removes.
    const keys = new Set([122, 7, 100]);
    const { results } = await provider.fetchByKeys({ keys });
    expect([...results.keys()].sort()).toEqual([100, 122]);
    expect(results.get(122)).toMatchObject({ data: customers[22], metadata: { key: 122 } });
    expect([...(await provider.containsKeys({ keys })).results].sort()).toEqual([100, 122]);
  });

  // A negative offset counts as 0 without shortening the block: -5 with size 3 still returns three
  // rows. Offset 13 with size 10 ends exactly at row 23 and must already be reported as done. An
  // offset behind the end returns nothing and is done too.
  it.each([
    { offset: -5, size: 3, from: 0, to: 3, done: false },
    { offset: 15, size: 10, from: 15, to: 23, done: true },
    { offset: 13, size: 10, from: 13, to: 23, done: true },
    { offset: 30, size: 10, from: 23, to: 23, done: true },
  ])('returns the rows from $offset on', async ({ offset, size, from, to, done }) => {
    const found = await create(customers).fetchByOffset({ offset, size });
    // Providers that ignore sizes return everything from the offset to the end, and are therefore
    // done in each case.
    expect(found.results.map(({ data }) => data)).toEqual(customers.slice(from, ignoresSizes ? undefined : to));
    expect(found.done).toBe(done || ignoresSizes);
  });

  it('reports whether it has rows, and how many', async () => {
    const [full, empty] = [create(customers), create([])];
    // A provider may answer -1 if it doesn't know its total, and `isEmpty` may answer 'unknown'
    // because it can't wait for data.
    expect([23, -1]).toContain(await full.getTotalSize());
    expect(['no', 'unknown']).toContain(full.isEmpty());
    expect(['yes', 'unknown']).toContain(empty.isEmpty());
  });

  it('sorts and filters if it has the capability', async () => {
    const provider = create(customers);
    const sortCriteria = [
      { attribute: 'size', direction: 'descending' },
      { attribute: 'name', direction: 'ascending' },
    ] as const;
    const filterCriterion = { op: '$ge', attribute: 'size', value: 3 } as const;
    // Eight customers qualify, two in each full group of five, so the blocks of 4 have to be
    // continued after the first.
    const large = customers.filter(({ size }) => size !== null && size >= 3);
    if (provider.getCapability('filter')) {
      expect((await readBlocks(provider, { size: 4, filterCriterion })).flat()).toEqual(large);
    }
    if (provider.getCapability('sort')?.attributes === 'multiple') {
      const sorted = (await readBlocks(provider, { size: 4, sortCriteria })).flat();
      // Null counts as the largest value, so the five nulls lead in descending order.
      expect(sorted.slice(0, 5).map(({ size }) => size)).toEqual([null, null, null, null, null]);
      // These are the customers of size 4, at indexes 4, 14, 9 and 19. Numbers within the names
      // must be compared as numbers: by plain text, 'Customer 17' would come before 'Customer 5'.
      expect(sorted.slice(5, 9).map(({ name }) => name)).toEqual([
        'Customer 5',
        'Customer 6',
        'Customer 17',
        'Customer 18',
      ]);
    }
  });

  it('notifies listeners, with itself as `this`, until they are removed', () => {
    const provider = create(customers);
    const receivers: unknown[] = [];
    // An arrow function couldn't be used, as it would ignore the `this` that the provider passes.
    function listener(this: unknown): void {
      receivers.push(this);
    }
    provider.addEventListener('refresh', listener);
    provider.dispatchEvent({ type: 'refresh' });
    provider.removeEventListener('refresh', listener);
    provider.dispatchEvent({ type: 'refresh' });
    // The single entry shows that the second event no longer reached the listener. `toEqual`
    // accepts any provider with equal contents, so `toBe` checks the identity separately.
    expect(receivers).toEqual([provider]);
    expect(receivers[0]).toBe(provider);
  });
});
