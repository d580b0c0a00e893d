import type { FetchListIterable, FetchListIterator, FetchListParameters, Item } from '../../providers/contract.ts';
import { itemsOf, ReadRows } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';

/** Returns these rows first, and then those of the iterator, in blocks of the requested size. */
function continueWith(
  rows: readonly Item[],
  iterator: FetchListIterator | undefined,
  fetchParameters: FetchListParameters,
): FetchListIterator {
  const { size = -1 } = fetchParameters;
  let [rest, remaining] = [rows, iterator];
  return {
    next: async () => {
      if (rest.length === 0 && remaining) {
        const { value, done } = await remaining.next();
        rest = itemsOf(value);
        if (done) remaining = undefined;
      }
      const block = size > 0 ? rest.slice(0, size) : rest;
      rest = rest.slice(block.length);
      const [data, metadata] = [block.map((row) => row.data), block.map((row) => row.metadata)];
      return { value: { fetchParameters, data, metadata }, done: rest.length === 0 && !remaining };
    },
  };
}

/**
 * Reads rows again that may have changed since they were fetched. Returns those up to the last fetched one, or all if
 * there were no more to fetch, and an iterator for the others.
 */
export async function readAgain(
  fetch: (parameters: FetchListParameters) => FetchListIterable,
  parameters: FetchListParameters,
  fetched: readonly Item[],
  wasDone: boolean,
): Promise<{ readonly rows: readonly Item[]; readonly iterator: FetchListIterator }> {
  const { size: blockSize = -1 } = parameters;
  // Finds the last fetched row even if there are as many new ones before it.
  const size = blockSize > 0 ? Math.max(blockSize, 2 * fetched.length) : blockSize;
  const iterator = fetch({ ...parameters, size })[Symbol.asyncIterator]();
  const read = new ReadRows();
  let isOver = false;
  while (!isOver && (wasDone || size <= 0 || read.items.length < size)) {
    const { value, done } = await iterator.next();
    read.add(value);
    isOver = done;
  }
  const keys = new KeyAwareSet(fetched.map(({ metadata }) => metadata.key));
  const count = wasDone ? read.items.length : read.items.findLastIndex(({ metadata }) => keys.has(metadata.key)) + 1;
  const rest = continueWith(read.items.slice(count), isOver ? undefined : iterator, parameters);
  return { rows: read.items.slice(0, count), iterator: rest };
}
