/*
 * Runs a `ListReader` on an array of rows and checks which states it reports. Each state becomes a
 * short text, such as "20+25 of atLeast 50" for 25 rows from offset 20 when 50 have been read.
 * `collectStates` empties the shared list first, so an expectation covers only its own step, while
 * the reader keeps its rows from one step to the next.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { observableArray } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { ListReader, type ListState } from './listReader.ts';

/** Lets all pending promises settle. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

function createReader(count: number) {
  const rows = observableArray(Array.from({ length: count }, (_each, id) => ({ id })));
  const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const states: string[] = [];
  const reader = new ListReader(provider, {}, (state) => states.push(describe(state)));
  /** Returns the states that the list receives while the work is done. */
  const collectStates = async (work: () => unknown) => {
    states.length = 0;
    await work();
    // The reader doesn't wait for the fetch of a range, so `work` can be done before the last
    // state is reported.
    await settle();
    return [...states];
  };
  return { rows, provider, reader, collectStates };
}

function describe(state: ListState): string {
  if (state.status !== 'success') return state.status;
  const { offset, data, totalSize, sizePrecision } = state.data;
  return `${offset}+${data.length} of ${sizePrecision} ${totalSize}`;
}

it('reads as many rows as the list needs', async () => {
  const { reader, collectStates } = createReader(60);
  // Nothing has been started yet, so this request only starts the reader, which reports the first
  // block instead of 30+5.
  expect(await collectStates(() => reader.loadRange({ offset: 30, count: 5 }))).toEqual([
    'loading',
    '0+25 of atLeast 25',
  ]);
  expect(await collectStates(() => reader.loadRange({ offset: 5, count: 10 }))).toEqual(['5+10 of atLeast 25']);
  expect(await collectStates(() => reader.loadRange({ offset: 20, count: 25 }))).toEqual(['20+25 of atLeast 50']);
  // The provider has only 60 rows, so 60 - 45 = 15 of the requested 25 are left.
  expect(await collectStates(() => reader.loadRange({ offset: 45, count: 25 }))).toEqual(['45+15 of exact 60']);
  expect(await collectStates(() => reader.loadRange({ offset: 0, count: 5 }))).toEqual(['0+5 of exact 60']);
});

// An empty list has no range to fetch, so its exact size can only come from the end of the
// iterator.
it.each([
  [10, '0+10 of exact 10'],
  [0, '0+0 of exact 0'],
])('reports the exact size of a list of %i rows', async (count, state) => {
  const { reader, collectStates } = createReader(count);
  expect(await collectStates(() => reader.start())).toEqual(['loading', state]);
});

it('starts over if the first block fails, and continues if a later request fails', async () => {
  const { provider, reader, collectStates } = createReader(60);
  const fetchFirst = vi.spyOn(provider, 'fetchFirst').mockImplementationOnce(() => {
    throw new Error('Offline');
  });
  expect(await collectStates(() => reader.start())).toEqual(['loading', 'error']);
  expect(await collectStates(() => reader.loadRange({ offset: 0, count: 25 }))).toEqual([
    'loading',
    '0+25 of atLeast 25',
  ]);
  // The first block is already loaded and only the fetch of the range fails, so the next request
  // succeeds without another `fetchFirst`.
  vi.spyOn(provider, 'fetchByOffset').mockRejectedValueOnce(new Error('Offline'));
  expect(await collectStates(() => reader.loadRange({ offset: 0, count: 5 }))).toEqual(['error']);
  expect(await collectStates(() => reader.loadRange({ offset: 0, count: 5 }))).toEqual(['0+5 of atLeast 25']);
  expect(fetchFirst).toHaveBeenCalledTimes(2);
});

it('reads all loaded rows again after a removal, and only once more for all removals that happen in the meantime', async () => {
  const { rows, provider, reader, collectStates } = createReader(60);
  const fetchFirst = vi.spyOn(provider, 'fetchFirst');
  expect(await collectStates(() => reader.reload())).toEqual([]);
  await collectStates(() => reader.start());
  await collectStates(() => reader.loadRange({ offset: 25, count: 25 }));
  fetchFirst.mockClear();
  // The first removal starts a new pass for at least 50 rows. The other two arrive while it is
  // busy and only mark it as stale, which leads to one more pass. Of the 30 rows left, 5 lie in
  // the range from 25.
  const remove = () => {
    rows.splice(0, 10);
    void reader.reload();
  };
  const states = await collectStates(() => [remove(), remove(), remove()]);
  expect([states.at(-1), fetchFirst.mock.calls.length]).toEqual(['25+5 of exact 30', 2]);
});

it('returns the range that was requested last, even if rows are being read again', async () => {
  const { rows, reader, collectStates } = createReader(60);
  await collectStates(() => reader.start());
  // Both requests arrive while the first block is pending. They need rows up to 40, so two blocks
  // are read, and only the later range is fetched.
  const states = await collectStates(() => {
    rows.shift();
    void reader.reload();
    void reader.loadRange({ offset: 20, count: 20 });
    void reader.loadRange({ offset: 30, count: 10 });
  });
  expect(states.at(-1)).toBe('30+10 of atLeast 50');
});

it('counts rows only once if a block repeats them', async () => {
  const { provider, reader, collectStates } = createReader(60);
  const blocks = provider.fetchFirst({ size: 25 })[Symbol.asyncIterator]();
  const first = await blocks.next();
  // The start gets the first block and the next request gets it again. That adds no rows, so a
  // third call reads on to row 50.
  vi.spyOn(blocks, 'next').mockResolvedValueOnce(first).mockResolvedValueOnce(first);
  vi.spyOn(provider, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => blocks });
  await collectStates(() => reader.start());
  expect(await collectStates(() => reader.loadRange({ offset: 20, count: 10 }))).toEqual(['20+10 of atLeast 50']);
});

it('reports nothing after it is stopped', async () => {
  const { reader, collectStates } = createReader(60);
  const states = await collectStates(() => {
    void reader.start();
    reader.stop();
  });
  expect(states).toEqual(['loading']);
});
