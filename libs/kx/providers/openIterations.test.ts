/*
 * Checks for several data providers that an open iteration stays consistent while its rows are
 * reordered. The test reads a first block, moves the last read row away and back, and reads on to
 * the end. Meanwhile, mutation events update the rows read so far, which finally must have the
 * same keys in the same order as a fresh fetch.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { BufferingDataProvider } from 'kxs/kxbufferingdataprovider';
import { CachingDataProvider } from 'kxs/kxcachingdataprovider';
import type { DataProvider } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { GroupingDataProvider } from 'kxs/kxgroupingdataprovider';
import { ListDataProviderView } from 'kxs/kxlistdataproviderview';
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { expect, it } from 'vitest';
import { applyMutationToRead } from './applyMutation.ts';
import type { Item } from './contract.ts';
import { itemsOf } from './iteration.ts';

interface Row {
  readonly id: string;
  readonly children?: readonly Row[];
}

type Rows = ObservableArray<Row>;

const arrayOf = (rows: Rows) => new ArrayDataProvider(rows, { keyAttributes: 'id' });

/**
 * A provider may be created asynchronously, because the paging view must have its page set before
 * the test reads from it.
 */
const providers: Readonly<Record<string, (rows: Rows) => DataProvider | Promise<DataProvider>>> = {
  ArrayDataProvider: arrayOf,
  ListDataProviderView: (rows) => new ListDataProviderView(arrayOf(rows)),
  CachingDataProvider: (rows) => new CachingDataProvider(arrayOf(rows)),
  BufferingDataProvider: (rows) => new BufferingDataProvider(arrayOf(rows)),
  GroupingDataProvider: (rows) => new GroupingDataProvider(arrayOf(rows), { groupByStrategy: () => [] }),
  FlattenedTreeDataProviderView: (rows) =>
    new FlattenedTreeDataProviderView(new ArrayTreeDataProvider(rows, { keyAttributes: 'id' })),
  PagingDataProviderView: async (rows) => {
    const pages = new PagingDataProviderView(arrayOf(rows));
    await pages.setPage(0, { pageSize: 3 });
    return pages;
  },
};

it.each(Object.entries(providers))(
  'an iteration over a %s returns the last read row again if it has left the read ones and come back',
  async (_name, create) => {
    const rows: Rows = observableArray(['a', 'b', 'c', 'd', 'e'].map((id) => ({ id })));
    const provider = await create(rows);
    let items: readonly Item[] = [];
    let isOver = false;
    // Must be registered before the first read, so that no mutation of the read rows is missed. It
    // also needs to know whether the iteration is over.
    provider.addEventListener('mutate', ({ detail = {} }) => {
      items = applyMutationToRead(items, detail, isOver) ?? [];
    });
    const iterator = provider.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
    const read = async () => {
      const { value, done } = await iterator.next();
      items = items.concat(itemsOf(value));
      isOver = done;
    };
    await read();
    const before = rows.value;
    // With a, b and c read, the order becomes a, b, d, e, c and then a, b, c, d, e again.
    for (const next of [[...before.slice(0, 2), ...before.slice(3), ...before.slice(2, 3)], before]) {
      rows.value = next;
      // Lets events that are sent asynchronously arrive before the next change.
      await new Promise((resolve) => setTimeout(resolve));
    }
    while (!isOver) await read();
    const { results } = await provider.fetchByOffset({ offset: 0 });
    // Fails if "c" is missing or appears twice.
    expect(items.map(({ metadata }) => metadata.key)).toEqual(results.map(({ metadata }) => metadata.key));
  },
);
