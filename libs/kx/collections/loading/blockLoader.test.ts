/*
 * Checks how `BlockLoader` limits, serializes and retries fetches, using a fake iterator in place
 * of a provider. The loaders share a maximum of 50 rows and treat keys below 40 as loaded, so a
 * test picks its free room through `rowCount`.
 */
import type { FetchListIterator } from 'kxs/kxdataprovider';
import { describe, expect, it } from 'vitest';
import { BlockLoader } from './blockLoader.ts';

/** Returns blocks of these sizes. The last block also reports the end. */
function iteratorOf(...sizes: readonly number[]): FetchListIterator<number, string> {
  let at = 0;
  return {
    async next() {
      const size = sizes[at++] ?? 0;
      const keys = Array.from({ length: size }, (_, index) => index);
      const metadata = keys.map((key) => ({ key }));
      const value = { fetchParameters: { size: 25 }, data: keys.map(String), metadata };
      // `at` has already moved on, so the last block carries both its rows and `done`.
      return { value, done: at >= sizes.length };
    },
  };
}

const loaderOf = (iterator: FetchListIterator<number, string>, rowCount = 0) =>
  new BlockLoader({ iterator, maxCount: 50, rowCount, isLoaded: (key) => key < 40 });

describe('BlockLoader', () => {
  it.each([
    ['a block that is too large', 40, 25, { rows: 10, size: 10, isFull: true }],
    ['a block that fits exactly', 40, 10, { rows: 10, size: 25, isFull: true }],
    ['a small block', 0, 25, { rows: 25, size: 25, isFull: false }],
  ])('loads no more than the maximum number of rows from %s', async (_, rowCount, blockSize, expected) => {
    const loader = loaderOf(iteratorOf(blockSize, 25), rowCount);
    const { value, maxCountLimit = false } = await loader.load();
    expect(value?.metadata).toHaveLength(expected.rows);
    // The size in `fetchParameters` changes only when rows are cut: 25 rows become 10 with size
    // 10, while a block of exactly 10 keeps 25.
    expect({ rows: value?.data.length, size: value?.fetchParameters.size, isFull: maxCountLimit }).toEqual(expected);
    expect(loader.hasMore).toBe(!expected.isFull);
    if (expected.isFull) expect(await loader.load()).toEqual({ maxCount: 50, maxCountLimit: true });
  });

  it('fetches one block at a time until the provider is done', async () => {
    const loader = loaderOf(iteratorOf(1, 2));
    const first = loader.load();
    expect([loader.load(), loader.isLoading]).toEqual([first, true]);
    await first;
    expect((await loader.load()).value?.data).toHaveLength(2);
    expect([loader.isLoading, loader.hasMore]).toEqual([false, false]);
  });

  it('can try again after a failure', async () => {
    const iterator = iteratorOf(1, 1);
    let isOffline = true;
    // The rejection clears the pending promise but leaves the iterator in place, so the second
    // `load` can call `next` again.
    const loader = loaderOf({ next: () => (isOffline ? Promise.reject(new Error('Offline')) : iterator.next()) });
    await expect(loader.load()).rejects.toThrow('Offline');
    isOffline = false;
    expect((await loader.load()).value?.data).toHaveLength(1);
  });

  const keys = (...list: readonly number[]) => new Set(list);

  // Added indexes are counted in ascending order, each against the grown total: 3 is below 40, 40
  // is below 41, but 42 isn't below 42, so two count and 8 places remain. With `addBeforeKeys`, 61
  // counts because it precedes 60, which precedes the loaded 3; `null` means no loaded neighbor.
  it.each([
    ['removed rows by index', { remove: { keys: keys(1, 45), indexes: [1, 45] } }, 11],
    ['removed rows by key', { remove: { keys: keys(1, 45) } }, 11],
    ['added rows by index', { add: { keys: keys(60, 61, 62), indexes: [40, 3, 42] } }, 8],
    ['no rows that were added after the loaded ones', { add: { keys: keys(60), indexes: [40] } }, 10],
    ['rows that were added before others', { add: { keys: keys(60, 61, 62), addBeforeKeys: [3, 60, null] } }, 8],
    ['rows that were added after others', { add: { keys: keys(60, 61), afterKeys: [45, 3] } }, 9],
  ])('counts %s', async (_, detail, expectedRoom) => {
    // Rows 0 to 39 of at most 50 are loaded. The number of rows that still fit shows what was counted.
    const loader = loaderOf(iteratorOf(25, 25), 40);
    // This has to precede `load`, which works out the free room from the row count. The block of
    // 25 exceeds each expected room, so its trimmed length equals that room.
    loader.updateRowCount(detail);
    expect((await loader.load()).value?.data).toHaveLength(expectedRoom);
  });
});
