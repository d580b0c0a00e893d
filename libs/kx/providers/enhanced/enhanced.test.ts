/*
 * Tests the wrappers that add caching and event filtering to array providers. The caching test
 * counts the calls that reach the wrapped provider, and the filtering test collects the keys in
 * the events that get through. Both change an observable array between reads.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { getEnhancedDataProvider } from 'kxs/kxdataproviderfactory';
import { observableArray } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';

/**
 * Reports no capabilities, so that it gets wrapped although an `ArrayDataProvider` already has
 * caching of its own.
 */
class RemoteProvider extends ArrayDataProvider {
  override getCapability(): null {
    return null;
  }
}

const caching = { fetchFirst: { caching: 'visitedByCurrentIterator' } } as const;
const filtering = { eventFiltering: { type: 'iterator' } } as const;

it('rows of the latest iteration are cached until a row changes', async () => {
  const rows = observableArray(['a', 'b', 'c', 'd', 'e']);
  const remote = new RemoteProvider(rows);
  const fetched = vi.spyOn(remote, 'fetchByOffset');
  const provider = getEnhancedDataProvider(remote, caching);
  // Returns the rows at the offset, and how many requests have reached the remote provider so far.
  // An unchanged count means that the cache answered.
  const rowsAt = async (offset: number, sortBy?: string) => {
    const sortCriteria = sortBy ? [{ attribute: sortBy, direction: 'ascending' } as const] : undefined;
    const { results } = await provider.fetchByOffset({ offset, size: 2, sortCriteria });
    return [results.map(({ data }) => data).join(''), fetched.mock.calls.length];
  };
  // Does nothing, but without a listener the cache would not be used.
  const listener = () => {};
  provider.addEventListener('mutate', listener);
  const iterator = provider.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
  await iterator.next();
  expect(await rowsAt(1)).toEqual(['bc', 0]);
  expect(await rowsAt(1, 'length')).toEqual(['bc', 1]);
  // Rows 2 and 3 are needed, but only 0 to 2 have been read.
  expect(await rowsAt(2)).toEqual(['cd', 2]);
  await iterator.next();
  // The range would end at 6 with just five rows cached. It is still answered, since the last
  // block has completed the cache.
  expect(await rowsAt(4)).toEqual(['e', 2]);
  rows.shift();
  expect(await rowsAt(1)).toEqual(['cd', 3]);
  await provider.fetchFirst()[Symbol.asyncIterator]().next();
  // Reading all rows has filled a new cache, so the count stays at 3.
  expect(await rowsAt(1)).toEqual(['cd', 3]);
  provider.removeEventListener('mutate', listener);
  rows.shift();
  expect(await rowsAt(1)).toEqual(['de', 4]);
});

it('events only contain rows that were read or requested, and new ones among them', async () => {
  const rows = observableArray(Array.from({ length: 9 }, (_, id) => ({ id })));
  const provider = getEnhancedDataProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' }), filtering);
  const events: unknown[] = [];
  const keysOf = (part: MutationDetail['add']) => (part ? [...part.keys] : []);
  provider.addEventListener('mutate', ({ detail }) => events.push([keysOf(detail?.remove), keysOf(detail?.add)]));
  const iterator = provider.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
  await iterator.next();
  // Makes key 8 known without reading its row, which is why the `pop` below is reported.
  await provider.containsKeys({ keys: new Set([8]) });
  // Neither row 5 nor row 6, which follows the new one, has been read, so no event gets through.
  rows.splice(5, 1, { id: 50 });
  rows.splice(1, 1, { id: 10 }, { id: 11 });
  rows.pop();
  // The iteration hasn't ended and no known row follows, so 90 is left for a later block.
  rows.push({ id: 90 });
  expect(events).toEqual([
    [[1], [10, 11]],
    [[8], []],
  ]);
  events.length = 0;
  // Reads to the end. From then on, an appended row such as 91 is reported, as no later block is
  // expected to bring it.
  while (!(await iterator.next()).done);
  rows.push({ id: 91 });
  expect(events).toEqual([[[], [91]]]);
});

it('a provider with all capabilities is returned unchanged, and a tree remains a tree', () => {
  const provider = new ArrayDataProvider([]);
  expect(getEnhancedDataProvider(provider, caching)).toBe(provider);
  const tree = getEnhancedDataProvider(
    new ArrayTreeDataProvider([{ id: 1, children: [{ id: 2, children: [] }] }]),
    filtering,
  );
  // The wrapper class has no such method. It is added to the instance.
  expect(tree).toHaveProperty('getChildDataProvider');
});
