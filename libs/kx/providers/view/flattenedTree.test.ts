import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { ExpandAllKeySet, ExpandedKeySet } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { expect, it, vi } from 'vitest';

interface Unit {
  readonly id: string;
  readonly children?: readonly Unit[];
}

const units: readonly Unit[] = [
  { id: 'Cork', children: [{ id: 'Cobh', children: [{ id: 'Pier' }] }, { id: 'Youghal' }] },
  { id: 'Kerry', children: [{ id: 'Tralee' }] },
  { id: 'Sligo' },
];

function setUp(expanded = new ExpandedKeySet<unknown>(['Cork'])) {
  const rows = observableArray(units);
  const tree = new ArrayTreeDataProvider<Unit>(rows, { keyAttributes: 'id' });
  const view = new FlattenedTreeDataProviderView(tree, { expanded });
  const events: MutationDetail[] = [];
  view.addEventListener('mutate', ({ detail }) => detail && events.push(detail));
  const fetchIds = async (parameters = {}) => {
    const { results } = await view.fetchByOffset({ offset: 0, ...parameters });
    return results.map(({ data }) => data.id);
  };
  const setExpanded = async (keys: ExpandedKeySet | ExpandAllKeySet) => {
    view.setExpanded(keys);
    let change: Promise<void> | undefined;
    view
      .getExpandedObservable()
      .subscribe(({ completionPromise }) => (change = completionPromise))
      .unsubscribe();
    await change;
  };
  return { rows, tree, view, events, fetchIds, setExpanded };
}

it('returns the visible rows block by block, with their positions in the tree', async () => {
  const { view } = setUp();
  const iterator = view.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  const blocks = [await iterator.next(), await iterator.next(), await iterator.next()];
  expect(blocks.map(({ value, done }) => [value.data.map(({ id }) => id), done])).toEqual([
    [['Cork', 'Cobh'], false],
    [['Youghal', 'Kerry'], false],
    [['Sligo'], true],
  ]);
  expect(blocks[1]?.value.metadata[0]).toEqual({
    key: 'Youghal',
    parentKey: 'Cork',
    treeDepth: 1,
    indexFromParent: 1,
    isLeaf: true,
  });
});

it.each([
  ['a row is expanded', new ExpandedKeySet(['Cork', 'Cobh']), ['Cork', 'Cobh', 'Pier', 'Youghal', 'Kerry', 'Sligo']],
  ['one row is collapsed and another expanded', new ExpandedKeySet(['Kerry']), ['Cork', 'Kerry', 'Tralee', 'Sligo']],
  ['all rows are expanded', new ExpandAllKeySet(), ['Cork', 'Cobh', 'Pier', 'Youghal', 'Kerry', 'Tralee', 'Sligo']],
])('reports exactly the added and removed rows when %s', async (_, expanded, ids) => {
  const { view, events, fetchIds, setExpanded } = setUp();
  const { value } = await view.fetchFirst()[Symbol.asyncIterator]().next();
  await setExpanded(expanded);
  expect(events).toHaveLength(1);
  const [{ remove, add } = {}] = events;
  const updatedIds: unknown[] = value.data.map(({ id }) => id).filter((id) => !remove?.keys.has(id));
  for (const [position, index] of (add?.indexes ?? []).entries())
    updatedIds.splice(index, 0, [...(add?.keys ?? [])][position]);
  expect(updatedIds).toEqual(ids);
  expect(await fetchIds()).toEqual(ids);
});

it('closes a group without waiting for a slow tree', async () => {
  const { tree, events, fetchIds, setExpanded } = setUp();
  await fetchIds();
  vi.spyOn(tree, 'containsKeys').mockReturnValue(new Promise(() => {}));
  await setExpanded(new ExpandedKeySet());
  expect(events).toMatchObject([{ remove: { transient: true } }]);
});

it('also reports changes to consumers that read single pages', async () => {
  const { view, setExpanded } = setUp();
  const pages = new PagingDataProviderView(view);
  const added: unknown[] = [];
  pages.addEventListener('mutate', ({ detail }) => added.push(...(detail?.add?.keys ?? [])));
  await pages.setPage(0, { pageSize: 3 });
  await setExpanded(new ExpandedKeySet(['Cork', 'Cobh']));
  await vi.waitFor(() => expect(added).toEqual(['Pier']));
});

it('sorts each level separately, and reports changes in that order', async () => {
  const { view, events, setExpanded } = setUp();
  const sortCriteria = [{ attribute: 'id', direction: 'descending' }] as const;
  const { value } = await view.fetchFirst({ sortCriteria })[Symbol.asyncIterator]().next();
  expect(value.data.map(({ id }) => id)).toEqual(['Sligo', 'Kerry', 'Cork', 'Youghal', 'Cobh']);
  await setExpanded(new ExpandedKeySet(['Cork', 'Kerry']));
  expect(events[0]?.add).toMatchObject({ keys: new Set(['Tralee']), indexes: [2], addBeforeKeys: ['Cork'] });
});

it('follows changes of the tree, and lets iterations continue at their position', async () => {
  const { rows, view, events } = setUp();
  const iterator = view.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  await iterator.next();
  rows.splice(0, 0, { id: 'Clare' });
  await vi.waitFor(() => expect(events).toHaveLength(1));
  expect(events[0]?.add).toMatchObject({ keys: new Set(['Clare']), indexes: [0] });
  expect((await iterator.next()).value.data.map(({ id }) => id)).toEqual(['Youghal', 'Kerry']);
});

it('stays unchanged if the rows below a row cannot be read, and can expand the row later', async () => {
  const { tree, view, events, fetchIds } = setUp(new ExpandedKeySet());
  await view.fetchFirst()[Symbol.asyncIterator]().next();
  const getChildren = vi.spyOn(tree, 'getChildDataProvider').mockImplementationOnce(() => {
    throw new Error('Offline');
  });
  const states: boolean[] = [];
  view.getExpandedObservable().subscribe(({ value }) => states.push(value.has('Cork')));
  view.setExpanded(new ExpandedKeySet(['Cork']));
  await vi.waitFor(() => expect(states).toEqual([false, true, false]));
  expect([events, await fetchIds()]).toEqual([[], ['Cork', 'Kerry', 'Sligo']]);
  getChildren.mockRestore();
  view.setExpanded(new ExpandedKeySet(['Cork']));
  expect(await fetchIds()).toEqual(['Cork', 'Cobh', 'Youghal', 'Kerry', 'Sligo']);
});

it('stays unchanged if several attempts to expand a row fail in succession', async () => {
  const { tree, view } = setUp(new ExpandedKeySet());
  await view.fetchFirst()[Symbol.asyncIterator]().next();
  const fail = () => {
    throw new Error('Offline');
  };
  vi.spyOn(tree, 'getChildDataProvider').mockImplementationOnce(fail).mockImplementationOnce(fail);
  const states: string[] = [];
  view
    .getExpandedObservable()
    .subscribe(({ value }) => states.push(['Cork', 'Kerry'].filter((key) => value.has(key)).join()));
  view.setExpanded(new ExpandedKeySet(['Cork']));
  view.setExpanded(new ExpandedKeySet(['Cork', 'Kerry']));
  await vi.waitFor(() => expect(states).toEqual(['', 'Cork', 'Cork,Kerry', '']));
});
