/*
 * Tests how a handler turns provider events into reports and busy states. `createHandler` records
 * both, and since updates run asynchronously, tests wait until no busy state is left before they
 * compare reports. To count, delay or fail fetches, they spy on `fetchFirst` of an
 * `ArrayDataProvider` or replace it.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { type DataProvider, DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { DataProviderHandler } from 'kxs/kxdataproviderhandler';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { afterEach, expect, it, vi } from 'vitest';
import { Deferred } from '../kernel/deferred.ts';

/** Records the rows that the handler reports, and its current busy states. */
function createHandler(provider: DataProvider) {
  // Updates with the same description share one entry, so a splice and a push in a row show up as
  // a single state.
  const busyStates = new Set<string>();
  const reports: string[] = [];
  const handler = new DataProviderHandler(
    provider,
    (description) => {
      busyStates.add(description);
      return () => busyStates.delete(description);
    },
    { onDataUpdated: (items) => reports.push(items.map(({ data, key }) => `${data}${key}`).join(' ')) },
  );
  return { handler, busyStates, reports, waitUntilIdle: () => vi.waitFor(() => expect(busyStates.size).toBe(0)) };
}

// The writer is a setting of the shared logger, so the fake one that a test installs must not
// outlive that test.
afterEach(() => Logger.option('writer', null));

it('reports all rows, and reports them again after each change or several simultaneous ones, until it is destroyed', async () => {
  const rows = observableArray(['a', 'b', 'c']);
  const { handler, busyStates, reports, waitUntilIdle } = createHandler(new ArrayDataProvider(rows));
  expect([...busyStates]).toEqual(['fetching data']);
  await waitUntilIdle();
  rows.splice(1, 1, 'd', 'e');
  // This follows in the same run of code as the splice. The first update therefore finds a
  // mutation still waiting when it would report, and leaves the report to the second one.
  rows.push('f');
  expect([...busyStates]).toEqual(['updating data from mutation event']);
  await waitUntilIdle();
  rows.value = ['g'];
  await waitUntilIdle();
  // Each row is followed by its key. New rows get the next unused numbers: d and e become 3 and 4,
  // f becomes 5, and c keeps 2 although it moves.
  expect(reports).toEqual(['a0 b1 c2', 'a0 d3 e4 c2 f5', 'g6']);
  handler.destroy();
  rows.push('h');
  expect([busyStates.size, reports.length, rows.isFollowed]).toEqual([0, 3, false]);
});

it('fetches once for all refreshes that occur during a fetch', async () => {
  const provider = new ArrayDataProvider(['a']);
  const fetchFirst = vi.spyOn(provider, 'fetchFirst');
  const { reports, waitUntilIdle } = createHandler(provider);
  // Until the first fetch begins, it covers all refreshes itself, and the count below would be 1
  // instead of 2.
  await vi.waitFor(() => expect(fetchFirst).toHaveBeenCalledOnce());
  for (let count = 0; count < 9; count++) provider.dispatchEvent(new DataProviderRefreshEvent());
  await waitUntilIdle();
  expect([fetchFirst.mock.calls.length, reports]).toEqual([2, ['a0', 'a0']]);
});

it('ends its busy state immediately when it is destroyed', async () => {
  const provider = new ArrayDataProvider(['a']);
  // Taken from the real iterator before `fetchFirst` is replaced, to serve as the late answer.
  const block = await provider.fetchFirst()[Symbol.asyncIterator]().next();
  const answer = new Deferred<typeof block>();
  const next = () => answer.promise;
  vi.spyOn(provider, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
  const ended = vi.fn();
  const handler = new DataProviderHandler(provider, () => ended, { onDataUpdated: () => {} });
  await vi.waitFor(() => expect(provider.fetchFirst).toHaveBeenCalled());
  handler.destroy();
  expect(ended).toHaveBeenCalledTimes(1);
  answer.resolve(block);
  // The timer fires after the pending promise callbacks, so the abandoned update is over by then.
  // `destroy` has already cleared its end function from the set, hence no second call.
  await new Promise((resolve) => setTimeout(resolve));
  expect(ended).toHaveBeenCalledTimes(1);
});

it('fetches the rows again if an event lacks data', async () => {
  const rows = ['a'];
  const provider = new ArrayDataProvider(rows);
  const { handler, reports, waitUntilIdle } = createHandler(provider);
  await waitUntilIdle();
  // Names key 1 without its row, so it can't be applied to the rows in memory. The array itself is
  // unchanged, and the new fetch yields a0 again.
  provider.dispatchEvent({ type: 'mutate', detail: { add: { keys: new Set([1]) } } });
  await waitUntilIdle();
  expect(reports).toEqual(['a0', 'a0']);
  handler.destroy();
});

it('logs a failure and keeps the previous rows', async () => {
  const error = vi.fn();
  Logger.option('writer', { error });
  const provider = new ArrayDataProvider(['a']);
  const { handler, reports, waitUntilIdle } = createHandler(provider);
  await waitUntilIdle();
  // Fails just once, so the second refresh reaches the real method and shows that updates go on
  // after an error.
  vi.spyOn(provider, 'fetchFirst').mockImplementationOnce(() => {
    throw new Error('No network');
  });
  provider.dispatchEvent({ type: 'refresh' });
  await waitUntilIdle();
  expect([error.mock.calls.length, reports]).toEqual([1, ['a0']]);
  provider.dispatchEvent({ type: 'refresh' });
  await waitUntilIdle();
  expect(reports).toEqual(['a0', 'a0']);
  handler.destroy();
});
