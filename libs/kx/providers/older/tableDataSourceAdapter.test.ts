/*
 * Checks how `TableDataSourceAdapter` turns older table sources into the newer interface with
 * iterations, blocks and refresh events. Small fake sources stand for the different ways of
 * delivering rows: directly, later with a "sync" event, or one page at a time. `createAdapter`
 * connects an adapter to such a source, records its events and reduces each block to three values.
 * Many tests depend on the order in which requests and source events happen, so they wait for
 * pending work before they send an event.
 */
import { TableDataSourceAdapter, type TableListParameters } from 'kxs/kxdataprovideradapter';
import { PagingTableDataSource, type TableFetchOptions, type TableRows } from 'kxs/kxdatasource-common';
import { describe, expect, it } from 'vitest';
import { ArrayTable } from './arrayTable.testing.ts';

/**
 * Each row equals its own index, so one number in an expectation identifies both the row and its
 * position.
 */
const rowsTo = (end: number) => Array.from({ length: end }, (_, index) => index);

/**
 * Rows also serve as their own keys. With `isExact` set to false, the adapter can't rely on the
 * total to detect the end.
 */
const createTable = (size: number, isExact = true) => new ArrayTable(rowsTo(size), (row) => row, isExact);

/** Returns no rows. The tests send them later. */
class LateTable extends ArrayTable<number> {
  constructor() {
    super(rowsTo(25), (row) => row);
  }

  override async fetch(options: TableFetchOptions): Promise<null> {
    this.fetches.push(options);
    return null;
  }
}

/** Provides one page of ten rows at a time. */
class PagedTable extends PagingTableDataSource<unknown, number> {
  /**
   * Must stay above the bound methods below, because fields are initialized in order and those
   * read `#table`.
   */
  readonly #table = createTable(25);
  #start = 0;

  getWrappedDataSource(): unknown {
    return this.#table;
  }

  turnTo(start: number): Promise<TableRows<unknown, number>> {
    return this.fetch({ startIndex: start, pageSize: 10 });
  }

  /**
   * Ignores the requested page size. Without a start index, it stays on the current page.
   */
  async fetch({ startIndex = this.#start }: TableFetchOptions = {}): Promise<TableRows<unknown, number>> {
    this.#start = startIndex;
    const rows = this.#table.window({ startIndex, pageSize: 10 });
    // Sent on every fetch, so the adapter also hears about pages that it didn't request itself.
    this.handleEvent('sync', rows);
    return rows;
  }

  /**
   * Bound to the inner table, as the methods would otherwise run with this object as `this`.
   */
  get = this.#table.get.bind(this.#table);
  sort = this.#table.sort.bind(this.#table);
  totalSize = this.#table.totalSize.bind(this.#table);
  totalSizeConfidence = this.#table.totalSizeConfidence.bind(this.#table);
}

function createAdapter(source: ConstructorParameters<typeof TableDataSourceAdapter<unknown, number>>[0]) {
  const adapter = new TableDataSourceAdapter(source);
  const events: unknown[] = [];
  adapter.addEventListener('refresh', ({ type }) => events.push(type));
  adapter.addEventListener('mutate', ({ detail }) => events.push(detail));
  // Each call starts a new iteration, and calling the returned function reads its next block.
  // Hence `iterate()()` reads the first block of a new iteration.
  const iterate = (parameters: TableListParameters = { size: 10 }) => {
    const iterator = adapter.fetchFirst(parameters)[Symbol.asyncIterator]();
    return async () => {
      const { value, done } = await iterator.next();
      // First row, number of rows, and whether the iteration has ended. An empty block has
      // undefined as its first row.
      return [value.data[0], value.data.length, done];
    };
  };
  return { adapter, events, iterate };
}

/** Waits until all pending operations have got as far as they can. */
const waitForPendingWork = () => new Promise((resolve) => setTimeout(resolve));

describe('rows', () => {
  // Ten rows for a request of ten prove nothing if the total is unknown, so that case isn't done.
  // The last case asks for all rows from 10 on, gets none, and is done.
  it.each([
    ['a range that reaches the total', 25, true, { offset: 20, size: 5 }, 5, true],
    ['fewer rows than requested', 7, false, { offset: 0, size: 10 }, 7, true],
    ['as many rows as requested, with an unknown total', 10, false, { offset: 0, size: 10 }, 10, false],
    ['a range after the last row', 10, false, { offset: 10, size: -1 }, 0, true],
  ])('are `done` only if no more rows can follow: %s', async (_case, total, isExact, parameters, count, done) => {
    const found = await createAdapter(createTable(total, isExact)).adapter.fetchByOffset(parameters);
    expect([found.results.length, found.done]).toEqual([count, done]);
  });

  it('are limited to the range, even if the source returns all of them', async () => {
    const source = createTable(25);
    // Returns all 25 rows whatever the range is, so the adapter has to pick out 22 to 24 by
    // itself.
    source.fetch = async () => source.window({});
    const { results } = await createAdapter(source).adapter.fetchByOffset({ offset: 22, size: -1 });
    expect(results.map(({ data }) => data)).toEqual([22, 23, 24]);
  });

  it('are sorted by the first criterion, without causing a refresh', async () => {
    const source = createTable(25);
    const { adapter, events } = createAdapter(source);
    const sortCriteria = (['name', 'size'] as const).map((attribute) => ({
      attribute,
      direction: 'descending' as const,
    }));
    await adapter.fetchByOffset({ offset: 5, size: 10, sortCriteria });
    // Passes no criteria, yet the block is expected to report the order by name that is still in
    // effect.
    const { value } = await adapter.fetchFirst({ size: 10 })[Symbol.asyncIterator]().next();
    expect(source.sorts).toEqual([{ key: 'name', direction: 'descending' }]);
    expect(source.fetches.map(({ startIndex }) => startIndex)).toEqual([5, 0]);
    // Only the first of the two criteria is reported, as the source can sort by just one key.
    expect([value.fetchParameters.sortCriteria, events]).toEqual([sortCriteria.slice(0, 1), []]);
    // This sort doesn't come from the adapter, so now a refresh is expected.
    await source.sort({ key: 'size', direction: 'ascending' });
    expect(events).toEqual(['refresh']);
  });

  it('continue at the right position after rows were added and removed', async () => {
    const source = createTable(25);
    const { events, iterate } = createAdapter(source);
    const next = iterate();
    await next();
    const change = { keys: [3, 4], data: [3, 4], indexes: [3, 4] };
    // The source sends keys as a list and no metadata. The adapter's event has a set of keys, and
    // metadata made from each key.
    const part = { ...change, keys: new Set([3, 4]), metadata: [{ key: 3 }, { key: 4 }] };
    source.handleEvent('remove', change);
    source.handleEvent('add', { keys: [3], data: [3], indexes: [0] });
    // Changed rows stay where they are, so this event must not move the position of the iteration.
    source.handleEvent('change', change);
    await next();
    // The first block ended before index 10. Two rows before that position were removed and one
    // was added, so the next fetch starts at 10 - 2 + 1 = 9.
    expect(source.fetches.map(({ startIndex }) => startIndex)).toEqual([0, 9]);
    expect(events).toEqual([{ remove: part }, { add: expect.anything() }, { update: part }]);
  });
});

describe('a source that sends its rows later', () => {
  it('answers all pending requests, and only causes a refresh if no request is pending', async () => {
    const source = new LateTable();
    const { events, iterate } = createAdapter(source);
    const blocks = Promise.all([iterate()(), iterate()()]);
    // Both requests must have reached the source before the event. Otherwise it would find nothing
    // to answer and cause a refresh.
    await waitForPendingWork();
    source.handleEvent('sync', source.window({ pageSize: 10 }));
    expect([await blocks, events]).toEqual([
      [
        [0, 10, false],
        [0, 10, false],
      ],
      [],
    ]);
    // The same event again, but now no request is waiting for it.
    source.handleEvent('sync', source.window({ pageSize: 10 }));
    expect(events).toEqual(['refresh']);
  });

  it('gets no request while it fetches by itself', async () => {
    const source = createTable(25);
    const { events, iterate } = createAdapter(source);
    // Announces that the source is fetching on its own, so the adapter should wait for those rows
    // instead of calling `fetch`.
    source.handleEvent('request', undefined);
    const block = iterate()();
    await waitForPendingWork();
    expect(source.fetches).toEqual([]);
    source.handleEvent('sync', source.window({ startIndex: 10, pageSize: 10 }));
    // The block starts at 10 although the iteration asked for the first rows: it takes the rows
    // that the source has chosen.
    expect([await block, events]).toEqual([[10, 10, false], []]);
    source.handleEvent('request', undefined);
    source.handleEvent('sync', undefined);
    expect(events).toEqual([]);
  });

  it('can send its rows with an event before `fetch` resolves with null', async () => {
    const source = new LateTable();
    source.fetch = async (options) => {
      // The rows arrive while `fetch` is still running, so the adapter must be ready for them
      // before it calls the method.
      source.handleEvent('sync', source.window(options));
      return null;
    };
    expect(await createAdapter(source).iterate()()).toEqual([0, 10, false]);
  });

  it('does not repeat rows in an iteration if it fetches the first rows again by itself', async () => {
    const source = createTable(25);
    const next = createAdapter(source).iterate();
    await next();
    source.handleEvent('request', undefined);
    // Not awaited yet, so that the event with rows 0 to 9 arrives while the second block is
    // pending. Those rows were already delivered, and the block must continue at 10.
    const block = next();
    source.handleEvent('sync', source.window({ pageSize: 10 }));
    expect(await block).toEqual([10, 10, false]);
  });

  it('ends pending requests when it fails or when the adapter is destroyed', async () => {
    const source = new LateTable();
    const { adapter, iterate } = createAdapter(source);
    const failing = iterate()();
    // Without this, the error could arrive before the request is pending and would have nothing to
    // reject.
    await waitForPendingWork();
    source.handleEvent('error', new Error('No network'));
    await expect(failing).rejects.toThrow('No network');
    const last = iterate()();
    await waitForPendingWork();
    adapter.destroy();
    // Destroying the adapter isn't an error for the reader: the iteration ends with an empty
    // block.
    expect(await last).toEqual([undefined, 0, true]);
  });
});

it('a source with pages is read from its current page on', async () => {
  const source = new PagedTable();
  const { adapter, events, iterate } = createAdapter(source);
  // The items are evaluated from left to right, so the offset and the events are read after the
  // block has arrived.
  expect([await iterate()(), adapter.offset, events]).toEqual([[0, 10, false], 0, []]);
  await source.turnTo(20);
  // Rows 20 to 24 are the last of 25, which ends the iteration after 5 rows. The single refresh
  // comes from turning the page, not from reading it.
  expect([await iterate()(), adapter.offset, events]).toEqual([[20, 5, true], 20, ['refresh']]);
  await source.turnTo(0);
  expect([await iterate()(), adapter.offset]).toEqual([[0, 10, false], 0]);
  // An explicit offset takes precedence over the current page.
  expect(await iterate({ offset: 10 })()).toEqual([10, 10, false]);
});

it('a fetch by one adapter does not refresh the others, which would fetch again in an endless loop', async () => {
  const source = createTable(25);
  const [one, other] = [createAdapter(source), createAdapter(source)];
  await one.iterate()();
  await other.iterate()();
  expect([...one.events, ...other.events]).toEqual([]);
  // A fetch that belongs to neither adapter has to refresh both.
  await source.fetch();
  expect([one.events, other.events]).toEqual([['refresh'], ['refresh']]);
});

it('a refresh keeps the order in which another caller has sorted the source', async () => {
  const source = createTable(25);
  const { adapter } = createAdapter(source);
  const sortBy = async (attribute: string) => {
    const sortCriteria = [{ attribute, direction: 'ascending' }] as const;
    const { value } = await adapter.fetchFirst({ size: 10, sortCriteria })[Symbol.asyncIterator]().next();
    // The order that the adapter reports for the rows, which can differ from the requested one.
    return value.fetchParameters.sortCriteria?.[0]?.attribute;
  };
  await sortBy('name');
  await source.sort({ key: 'size', direction: 'ascending' });
  // The first request after the outside sort keeps the order by size. Repeating it counts as a new
  // wish and sorts by name again, hence the third entry in `sorts`.
  expect([await sortBy('name'), await sortBy('name')]).toEqual(['size', 'name']);
  expect(source.sorts.map(({ key }) => key)).toEqual(['name', 'size', 'name']);
});

it('a destroyed adapter no longer follows its source', () => {
  const source = createTable(25);
  const { adapter, events } = createAdapter(source);
  // Shows that the adapter does react before it is destroyed, so the single refresh below must
  // come from this event.
  source.handleEvent('reset', undefined);
  adapter.destroy();
  source.handleEvent('reset', undefined);
  source.handleEvent('sync', undefined);
  expect(events).toEqual(['refresh']);
});
