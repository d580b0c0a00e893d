/*
 * Runs the data handler against array providers and checks which row keys it returns and which
 * events it emits. Most tests follow one path: a first `fetchAllData` with the cache turned on, a
 * change in the provider, a wait for "dataUpdated", then a second `fetchAllData` whose keys must
 * show the change. The first read has to come before the change, because the handler starts to
 * keep rows up to date only then. Keys are joined or formatted as short strings, so that order and
 * nesting are compared together.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { Deferred } from '../../kernel/deferred.ts';
import { DataProviderMutationEvent, type MutationDetail } from '../../providers/events.ts';
import type { DataConfig, HandlerEvent } from './contract.ts';
import { PlxDataProviderHandler } from './plxDataProviderHandler.ts';

const config: DataConfig = { templateName: 'itemTemplate', templateElementName: 'kx-test-item', resultPath: 'items' };

/**
 * Merges the given settings into the config of the option named "data", which is why the tests
 * fetch under that name. Emitted events are collected in `events` in order of arrival.
 */
function createHandler(data: Partial<DataConfig> = {}) {
  const events: HandlerEvent[] = [];
  const record = (event: HandlerEvent) => events.push(event);
  const handler = new PlxDataProviderHandler({ data: { ...config, ...data } }, record, () => Promise.resolve());
  // Counts "dataUpdated" events since the handler was created, not since the last wait, and needs
  // exactly `times` of them.
  const waitForUpdates = (times = 1) =>
    vi.waitFor(() => expect(events.filter(({ type }) => type === 'dataUpdated')).toHaveLength(times));
  return { handler, events, waitForUpdates };
}

const rows = (...ids: string[]) => ids.map((id) => ({ id }));
/**
 * Builds what the additions have in common. Keys, data and metadata are in the same order, so a
 * test only adds the position.
 */
const part = (...ids: string[]) => ({ keys: new Set(ids), data: rows(...ids), metadata: ids.map((key) => ({ key })) });

it.each<[string, MutationDetail, string]>([
  ['two removed rows', { remove: { keys: new Set(['b', 'e']), indexes: [1, 4] } }, 'acd'],
  ['a row without a position', { add: part('x') }, 'abcdex'],
  ['a row at an index', { add: { ...part('x'), indexes: [2] } }, 'abxcde'],
  ['rows before another one', { add: { ...part('x', 'y'), addBeforeKeys: ['b', 'b'] } }, 'axybcde'],
  ['a row after another one', { add: { ...part('x'), afterKeys: ['b'] } }, 'abxcde'],
  ['a row before an unknown one', { add: { ...part('x'), addBeforeKeys: ['?'] } }, 'abcdex'],
  [
    'a removal, an addition and an update',
    { remove: { keys: new Set(['a']) }, add: { ...part('x'), indexes: [0] }, update: { keys: new Set(['c']) } },
    'xbcde',
  ],
])('applies the changes of an event to the rows: %s', async (_what, detail, expected) => {
  const { handler, waitForUpdates } = createHandler();
  const provider = new ArrayDataProvider(rows(...'abcde'), { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  // The event alone carries the change, and the provider's own array stays "abcde". The expected
  // keys therefore come from applying the event: in the last case, removing "a" leaves "bcde", and
  // "x" at index 0 gives "xbcde".
  provider.dispatchEvent(new DataProviderMutationEvent(detail));
  await waitForUpdates();
  expect((await handler.fetchAllData(provider, 'data', true)).keys.join('')).toBe(expected);
});

it("applies all changes in quick succession, and doesn't report a moved row as removed", async () => {
  const { handler, events, waitForUpdates } = createHandler();
  const items = observableArray(rows(...'abc'));
  const provider = new ArrayDataProvider(items, { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  // The three assignments follow each other without a wait, so later changes arrive before earlier
  // ones are handled: a move, then the addition of "d", then the removal of "b".
  items.value = rows(...'cab');
  items.value = rows(...'cabd');
  items.value = rows(...'cad');
  await waitForUpdates(3);
  expect((await handler.fetchAllData(provider, 'data', true)).keys).toEqual(['c', 'a', 'd']);
  // Only "b" is gone for good. Rows that merely changed place in the first assignment must not
  // appear here.
  expect(events.filter(({ type }) => type === 'removeKeys')).toEqual([{ type: 'removeKeys', keys: ['b'] }]);
  handler.release();
  items.value = [];
  expect(events.at(-1)?.type).toBe('dataUpdated');
});

it('keeps a change that arrives while rows are fetched again after a failure', async () => {
  const { handler, waitForUpdates } = createHandler();
  const provider = new ArrayDataProvider(rows(...'ab'), { keyAttributes: 'id' });
  // Takes a real block with "a" and "b" before `fetchFirst` is mocked, to serve as the delayed
  // response later.
  const block = await provider.fetchFirst()[Symbol.asyncIterator]().next();
  const response = new Deferred<typeof block>();
  const fetchFirst = vi.spyOn(provider, 'fetchFirst').mockImplementationOnce(() => {
    throw new Error('No network');
  });
  await expect(handler.fetchAllData(provider, 'data', true)).rejects.toThrow('No network');
  fetchFirst.mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next: () => response.promise }) });
  // Not awaited yet, because this read can't finish until `response` is resolved below.
  const read = handler.fetchAllData(provider, 'data', true);
  provider.dispatchEvent(new DataProviderMutationEvent({ add: part('c') }));
  // A change that isn't queued would be applied now.
  await new Promise((resolve) => setTimeout(resolve));
  response.resolve(block);
  await read;
  await waitForUpdates();
  // The block holds only "a" and "b", so "c" can come only from the event sent during the read.
  expect((await handler.fetchAllData(provider, 'data', true)).keys).toEqual(['a', 'b', 'c']);
});

interface Branch {
  readonly id: string;
  readonly children?: readonly Branch[];
}

const tree = (...top: Branch[]) => top;
/**
 * Leaves out "a2" and "c", which therefore appear without brackets in the formatted trees.
 */
const expanded = new KeySetImpl(['a', 'a1', 'b']);
/**
 * Writes children in brackets after their parent, such as "b(b1 b2)". A row without a `children`
 * list is written as its key alone.
 */
const formatTree = (entries: readonly unknown[]): string =>
  entries
    .map((entry) => {
      const { value, children } = Object(entry);
      return children ? `${value}(${formatTree(children)})` : value;
    })
    .join(' ');

it.each([
  [undefined, 'a(a1(a11) a2) b(b1) c'],
  [1, 'a(a1 a2) b(b1) c'],
  [0, 'a b c'],
  [-1, ''],
])('fetches the children of expanded tree rows down to level %s', async (maxFetchDepth, expected) => {
  // "a1" is expanded but is itself at depth 1, so "a11" appears only without a limit. A limit of 0
  // still returns the top rows, and -1 returns none.
  const { handler } = createHandler({ expandedKeySet: expanded, maxFetchDepth });
  const a1 = { id: 'a1', children: [{ id: 'a11' }] };
  const top = tree({ id: 'a', children: [a1, { id: 'a2' }] }, { id: 'b', children: [{ id: 'b1' }] }, { id: 'c' });
  const provider = new ArrayTreeDataProvider(top, { keyAttributes: 'id' });
  expect(formatTree((await handler.fetchAllData(provider, 'data', true)).keys)).toBe(expected);
});

it('adds, removes and updates tree rows below their parent', async () => {
  const { handler, waitForUpdates } = createHandler({ expandedKeySet: expanded });
  const top = observableArray(
    tree({ id: 'a', children: [{ id: 'a1' }, { id: 'a2' }] }, { id: 'b', children: [{ id: 'b1' }] }),
  );
  const provider = new ArrayTreeDataProvider(top, { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  // Changes three levels of parents at once: "a0" takes the place of "a1" below "a", "b2" joins
  // "b1" below "b", and "c" is new at the top.
  top.value = tree(
    { id: 'a', children: [{ id: 'a0' }, { id: 'a2' }] },
    { id: 'b', children: [{ id: 'b1' }, { id: 'b2' }] },
    { id: 'c' },
  );
  await waitForUpdates();
  const { keys } = await handler.fetchAllData(provider, 'data', true);
  expect(formatTree(keys)).toBe('a(a0 a2) b(b1 b2) c');
  // Uses the same provider as the cached rows, so the handler asks those for the children of "b"
  // instead of creating a new reader.
  const children = await handler.fetchChildrenData('data', provider, 'b', expanded);
  expect(formatTree(children.keys)).toBe('b1 b2');
});
