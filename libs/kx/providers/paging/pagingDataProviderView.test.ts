/*
 * Checks how a paging view over array rows answers reads, and which events it sends when the page,
 * the order or the rows change. `createView` connects a real array provider to a view and records
 * the events, and `read` reduces a block to its keys. Reads wait for the first `setPage`, so tests
 * usually set a page, clear the recorded events, cause a change and compare what follows. Changed
 * rows reach the view asynchronously, so their effects are polled. Failures and slow responses are
 * simulated by replacing the provider's `fetchByOffset`.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { FetchByOffsetParameters, FetchListParameters } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView, type PagingEvents } from 'kxs/kxpagingdataproviderview';
import { expect, it, onTestFinished, vi } from 'vitest';

interface Row {
  readonly id: number;
  readonly name?: string;
}

const rowsFrom = (start: number, end: number): Row[] =>
  Array.from({ length: end - start }, (_, index) => ({ id: start + index }));

const eventTypes = ['beforePage', 'page', 'pageCount', 'totalsize', 'refresh', 'mutate'] as const;

/** Creates a view with ten rows per page, and records its events. */
function createView(count = 25) {
  const rows = observableArray(rowsFrom(0, count));
  const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const view = new PagingDataProviderView(provider, { pageSize: 10 });
  const events: [keyof PagingEvents, unknown][] = [];
  for (const type of eventTypes) {
    view.addEventListener(type, ({ detail }) => {
      const keysOf = (part: { keys: ReadonlySet<unknown> } | null | undefined) => part && [...part.keys];
      // Mutation details are shortened to the keys of removed, added and updated rows, in this
      // order. A part that the event lacks stays undefined, and other details, such as page
      // numbers, are recorded as they are.
      const isMutation = detail && ('add' in detail || 'remove' in detail || 'update' in detail);
      events.push([type, isMutation ? [keysOf(detail.remove), keysOf(detail.add), keysOf(detail.update)] : detail]);
    });
  }
  return { rows, provider, view, events, takeEvents: () => events.splice(0) };
}

const read = (view: PagingDataProviderView<Row>, parameters?: FetchListParameters) => {
  const iterator = view.fetchFirst(parameters)[Symbol.asyncIterator]();
  return async () => {
    const { value, done } = await iterator.next();
    return [value.metadata.map(({ key }) => key), done];
  };
};

it('rows are only fetched after the first call of `setPage`, and events report each page change', async () => {
  const { provider, view, takeEvents } = createView();
  const fetched = vi.spyOn(provider, 'fetchByOffset');
  const next = read(view);
  const firstBlock = next();
  await Promise.resolve();
  expect([fetched.mock.calls.length, view.getPageCount(), view.totalSizeConfidence()]).toEqual([0, -1, 'unknown']);
  await view.setPage('2');
  expect(await firstBlock).toEqual([[20, 21, 22, 23, 24], false]);
  expect(await next()).toEqual([[], true]);
  expect(takeEvents()).toEqual([
    ['beforePage', { page: 2, previousPage: 0 }],
    ['page', { page: 2, previousPage: 0 }],
    ['pageCount', { previousValue: -1, value: 3 }],
  ]);
  expect([view.getStartItemIndex(), view.getEndItemIndex(), view.totalSize(), view.totalSizeConfidence()]).toEqual([
    20,
    24,
    25,
    'actual',
  ]);

  // Rows from 30 on don't exist, so the view stays on page 2 and sends neither "page" nor
  // "refresh". The "pageCount" event then carries the requested page and the one that is kept, not
  // two counts.
  await view.setPage(3);
  expect(takeEvents()).toEqual([
    ['beforePage', { page: 3, previousPage: 2 }],
    ['pageCount', { previousValue: 3, value: 2 }],
  ]);
  expect(view.getPage()).toBe(2);

  await view.setPage(0, { pageSize: 15 });
  expect(takeEvents()).toEqual([
    ['beforePage', { page: 0, previousPage: 2 }],
    ['page', { page: 0, previousPage: 2 }],
    ['pageCount', { previousValue: 3, value: 2 }],
    ['refresh', undefined],
  ]);
  expect((await read(view)())[0]).toHaveLength(15);
});

it('other sort criteria lead back to the first page, and equal criteria keep the page', async () => {
  const { view, takeEvents } = createView();
  await view.setPage(2);
  takeEvents();
  const parameters = { sortCriteria: [{ attribute: 'id', direction: 'descending' }] } as const;
  expect((await read(view, parameters)())[0]).toEqual([24, 23, 22, 21, 20, 19, 18, 17, 16, 15]);
  // There's no "beforePage" event, because the change comes from a read and not from `setPage`.
  expect(takeEvents()).toEqual([['page', { page: 0, previousPage: 2 }]]);
  await view.setPage(1);
  // The clone is another object with equal content, so the query counts as unchanged. Page 1
  // stays, and holds 14 to 5 in descending order.
  expect((await read(view, structuredClone(parameters))())[0]).toContain(14);
  expect(view.getPage()).toBe(1);
});

it.each([
  {
    name: 'a row on an earlier page is removed',
    page: 1,
    // Page 1 held 10 to 19 and now holds 11 to 20, so 10 leaves and 20 moves in. 24 rows still
    // need 3 pages, hence "totalsize" instead of "pageCount".
    change: (rows: Row[]) => rows.slice(1),
    events: [
      ['totalsize', { previousValue: 25, value: 24 }],
      ['mutate', [[10], [20], undefined]],
    ],
  },
  {
    name: 'a row is added on a later page',
    page: 1,
    change: (rows: Row[]) => [...rows, { id: 25 }],
    events: [['totalsize', { previousValue: 25, value: 26 }]],
  },
  {
    name: 'a row on the page is updated',
    page: 1,
    change: (rows: Row[]) => rows.with(12, { id: 12, name: 'new' }),
    events: [['mutate', [undefined, undefined, [12]]]],
  },
  {
    name: 'all rows of the last page are removed',
    page: 2,
    // Page 2 is now empty. With 20 rows left, the last page is 20 / 10 - 1 = 1, and its ten rows
    // are reported as added.
    change: (rows: Row[]) => rows.slice(0, 20),
    events: [
      ['page', { page: 1, previousPage: 2 }],
      ['pageCount', { previousValue: 3, value: 2 }],
      ['mutate', [[20, 21, 22, 23, 24], [10, 11, 12, 13, 14, 15, 16, 17, 18, 19], undefined]],
    ],
  },
  {
    name: 'every row is replaced',
    page: 2,
    change: () => rowsFrom(50, 55),
    events: [
      ['beforePage', { page: 0, previousPage: 2 }],
      ['page', { page: 0, previousPage: 2 }],
      ['pageCount', { previousValue: 3, value: 1 }],
      ['refresh', undefined],
    ],
  },
])('events report how a change affects the page: $name', async ({ page, change, events: expected }) => {
  const { rows, view, events, takeEvents } = createView();
  await view.setPage(page);
  takeEvents();
  rows.value = change([...rows.value]);
  await expect.poll(() => events).toEqual(expected);
});

it('reports an update if a changed row moves in the data, but not on the sorted page', async () => {
  const { rows, view, takeEvents } = createView();
  await view.setPage(0);
  await read(view, { sortCriteria: [{ attribute: 'id', direction: 'ascending' }] })();
  takeEvents();
  // Row 3 moves from index 3 to the end of the data, but sorting by id puts it back in the same
  // place, so only its content differs.
  rows.value = [...rows.value.filter(({ id }) => id !== 3), { id: 3, name: 'new' }];
  await expect.poll(takeEvents).toEqual([['mutate', [undefined, undefined, [3]]]]);
});

it('a row that is added at the end of the page during an iteration is in the next block', async () => {
  const { rows, view, events } = createView(5);
  await view.setPage(0);
  const next = read(view);
  expect(await next()).toEqual([[0, 1, 2, 3, 4], false]);
  rows.push({ id: 5 });
  // The page becomes 6, 0, 1, 2, 3, 4, 5. The iteration had read five rows, so its position moves
  // from 5 to 6: row 5 follows, and row 6 is passed over because it stands before rows that were
  // already read.
  rows.unshift({ id: 6 });
  await expect.poll(() => events.at(-1)?.[0]).toBe('mutate');
  expect(await next()).toEqual([[5], false]);
  expect(await next()).toEqual([[], true]);
});

it('a page that arrives in parts is fetched completely, and the total is uncertain until the end is reached', async () => {
  const { provider, view } = createView();
  const fetchByOffset = provider.fetchByOffset.bind(provider);
  const fetched = vi
    .spyOn(provider, 'fetchByOffset')
    .mockImplementation(async (parameters: FetchByOffsetParameters) => ({
      ...(await fetchByOffset({ ...parameters, size: Math.min(4, parameters.size ?? 4) })),
      done: false,
    }));
  await view.setPage(0);
  expect(fetched.mock.calls.map(([{ offset, size }]) => [offset, size])).toEqual([
    [0, 10],
    [4, 6],
    [8, 2],
  ]);
  expect(view.totalSizeConfidence()).toBe('actual');
  await view.setPage(2);
  // Page 2 ends with the last of the 25 rows, but the provider hasn't said that it's done, so more
  // rows could follow.
  expect([view.getEndItemIndex(), view.totalSizeConfidence()]).toEqual([24, 'atLeast']);
});

it('a page that cannot be fetched leaves the previous one unchanged, and can be fetched later', async () => {
  const { rows, provider, view, takeEvents } = createView();
  const failure = new Error('No connection');
  await view.setPage(0);
  const fetched = vi.spyOn(provider, 'fetchByOffset').mockRejectedValue(failure);
  await expect(view.setPage(1)).rejects.toBe(failure);
  expect([view.getPage(), (await read(view)())[0]]).toEqual([0, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]]);
  const logged = vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  // The update after this change fails, too. From then on the page counts as outdated, so the next
  // read asks the provider again and rejects instead of returning old rows.
  rows.shift();
  await expect.poll(() => logged.mock.calls.length).toBe(1);
  await expect(read(view)()).rejects.toBe(failure);
  fetched.mockRestore();
  expect((await read(view)())[0]).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  takeEvents();
  await view.setPage(1);
  expect(takeEvents().at(-1)).toEqual(['refresh', undefined]);
});

it('an update of the page that fails is repeated', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rows, provider, view, events } = createView();
  await view.setPage(0);
  // The change stays recorded until an update succeeds, so the repeated one can still report which
  // row left the page and which one moved in.
  vi.spyOn(provider, 'fetchByOffset').mockRejectedValueOnce(new Error('No connection'));
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  rows.shift();
  await vi.runAllTimersAsync();
  expect(events).toContainEqual(['mutate', [[0], [10], undefined]]);
});

it('keys are searched on the page, or in all rows if requested', async () => {
  const { provider, view } = createView();
  await view.setPage(1);
  const keys = new Set([3, 12]);
  expect([...(await view.fetchByKeys({ keys })).results.keys()]).toEqual([12]);
  expect([...(await view.containsKeys({ keys })).results]).toEqual([12]);
  expect([...(await view.fetchByKeys({ keys, scope: 'global' })).results.keys()]).toEqual([3, 12]);
  // The global lookup throws before it waits for a page, so this view needs no call of `setPage`.
  const providerWithoutKeys = Object.assign(Object.create(null), { fetchByOffset: provider.fetchByOffset });
  await expect(new PagingDataProviderView(providerWithoutKeys).fetchByKeys({ keys, scope: 'global' })).rejects.toThrow(
    'Global scope not supported for this dataprovider',
  );
});

it('pages turn, and changes are shown, even if rows change faster than the provider responds', async () => {
  const { rows, provider, view, events, takeEvents } = createView();
  await view.setPage(0);
  takeEvents();
  const fetchByOffset = provider.fetchByOffset.bind(provider);
  const fetched = vi.spyOn(provider, 'fetchByOffset').mockImplementation((parameters) => {
    const response = fetchByOffset(parameters);
    // Replaces row 5 after the response was taken, so each response is older than the data by the
    // time it arrives.
    rows.value = rows.value.map((row) => (row.id === 5 ? { id: 5 } : row));
    return new Promise((resolve) => setTimeout(resolve, 5, response));
  });
  rows.shift();
  // Row 5 is missing from this event, because its change arrived after the update had begun, and
  // is left for the next one.
  await expect.poll(() => events).toContainEqual(['mutate', [[0], [10], undefined]]);
  await view.setPage(1);
  expect((await read(view)())[0]).toEqual([11, 12, 13, 14, 15, 16, 17, 18, 19, 20]);
  // Ends the cycle in which each update causes another change.
  fetched.mockRestore();
});
