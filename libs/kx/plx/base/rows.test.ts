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

function follow(data: Partial<DataConfig> = {}) {
  const events: HandlerEvent[] = [];
  const record = (event: HandlerEvent) => events.push(event);
  const handler = new PlxDataProviderHandler({ data: { ...config, ...data } }, record, () => Promise.resolve());
  const expectEvents = (times = 1) =>
    vi.waitFor(() => expect(events.filter(({ type }) => type === 'dataUpdated')).toHaveLength(times));
  return { handler, events, expectEvents };
}

const rows = (...ids: string[]) => ids.map((id) => ({ id }));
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
  const { handler, expectEvents } = follow();
  const provider = new ArrayDataProvider(rows(...'abcde'), { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  provider.dispatchEvent(new DataProviderMutationEvent(detail));
  await expectEvents();
  expect((await handler.fetchAllData(provider, 'data', true)).keys.join('')).toBe(expected);
});

it("applies all changes in quick succession, and doesn't report a moved row as removed", async () => {
  const { handler, events, expectEvents } = follow();
  const items = observableArray(rows(...'abc'));
  const provider = new ArrayDataProvider(items, { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  items.value = rows(...'cab');
  items.value = rows(...'cabd');
  items.value = rows(...'cad');
  await expectEvents(3);
  expect((await handler.fetchAllData(provider, 'data', true)).keys).toEqual(['c', 'a', 'd']);
  expect(events.filter(({ type }) => type === 'removeKeys')).toEqual([{ type: 'removeKeys', keys: ['b'] }]);
  handler.release();
  items.value = [];
  expect(events.at(-1)?.type).toBe('dataUpdated');
});

it('keeps a change that arrives while rows are fetched again after a failure', async () => {
  const { handler, expectEvents } = follow();
  const provider = new ArrayDataProvider(rows(...'ab'), { keyAttributes: 'id' });
  const block = await provider.fetchFirst()[Symbol.asyncIterator]().next();
  const answer = new Deferred<typeof block>();
  const fetchFirst = vi.spyOn(provider, 'fetchFirst').mockImplementationOnce(() => {
    throw new Error('No network');
  });
  await expect(handler.fetchAllData(provider, 'data', true)).rejects.toThrow('No network');
  fetchFirst.mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next: () => answer.promise }) });
  const read = handler.fetchAllData(provider, 'data', true);
  provider.dispatchEvent(new DataProviderMutationEvent({ add: part('c') }));
  // Long enough for a change that isn't queued.
  await new Promise((resolve) => setTimeout(resolve));
  answer.resolve(block);
  await read;
  await expectEvents();
  expect((await handler.fetchAllData(provider, 'data', true)).keys).toEqual(['a', 'b', 'c']);
});

interface Branch {
  readonly id: string;
  readonly children?: readonly Branch[];
}

const tree = (...top: Branch[]) => top;
const expanded = new KeySetImpl(['a', 'a1', 'b']);
const outline = (entries: readonly unknown[]): string =>
  entries
    .map((entry) => {
      const { value, children } = Object(entry);
      return children ? `${value}(${outline(children)})` : value;
    })
    .join(' ');

it.each([
  [undefined, 'a(a1(a11) a2) b(b1) c'],
  [1, 'a(a1 a2) b(b1) c'],
  [0, 'a b c'],
  [-1, ''],
])('fetches the children of expanded tree rows down to level %s', async (maxFetchDepth, expected) => {
  const { handler } = follow({ expandedKeySet: expanded, maxFetchDepth });
  const a1 = { id: 'a1', children: [{ id: 'a11' }] };
  const top = tree({ id: 'a', children: [a1, { id: 'a2' }] }, { id: 'b', children: [{ id: 'b1' }] }, { id: 'c' });
  const provider = new ArrayTreeDataProvider(top, { keyAttributes: 'id' });
  expect(outline((await handler.fetchAllData(provider, 'data', true)).keys)).toBe(expected);
});

it('adds, removes and updates tree rows below their parent', async () => {
  const { handler, expectEvents } = follow({ expandedKeySet: expanded });
  const top = observableArray(
    tree({ id: 'a', children: [{ id: 'a1' }, { id: 'a2' }] }, { id: 'b', children: [{ id: 'b1' }] }),
  );
  const provider = new ArrayTreeDataProvider(top, { keyAttributes: 'id' });
  await handler.fetchAllData(provider, 'data', true);
  top.value = tree(
    { id: 'a', children: [{ id: 'a0' }, { id: 'a2' }] },
    { id: 'b', children: [{ id: 'b1' }, { id: 'b2' }] },
    { id: 'c' },
  );
  await expectEvents();
  const { keys } = await handler.fetchAllData(provider, 'data', true);
  expect(outline(keys)).toBe('a(a0 a2) b(b1 b2) c');
  const below = await handler.fetchChildrenData('data', provider, 'b', expanded);
  expect(outline(below.keys)).toBe('b1 b2');
});
