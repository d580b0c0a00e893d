/*
 * Tests that a tree is shown as one list of visible rows, and that mutation events lead from the
 * rows a consumer has fetched to those a new fetch returns. setUp connects an observable array, a
 * tree and the view, and collects the event details, which applyToKeys replays on a list of keys.
 * This way tests can compare the outcome, however the changes are split into events. The view has
 * nothing to report until rows have been fetched, so a fetch comes before the changes. Some tests
 * replace methods of the tree to make it slow or let it fail.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { ExpandAllKeySet, ExpandedKeySet, type KeySet } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { expect, it, vi } from 'vitest';

interface Unit {
  readonly id: string;
  readonly children?: readonly Unit[];
}

/**
 * With only Cork expanded, as in setUp by default, the visible rows are Cork, Cobh, Youghal, Kerry
 * and Sligo.
 */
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
  // A new subscriber gets the current state at once, so the promise is known before the
  // subscription ends.
  const setExpanded = async (keys: ExpandedKeySet | ExpandAllKeySet) => {
    view.setExpanded(keys);
    let change: Promise<void> | undefined;
    view
      .getExpandedObservable()
      .subscribe(({ completionPromise }) => (change = completionPromise))
      .unsubscribe();
    // Already resolved if no rows have to be read, so closing rows doesn't wait for a slow tree.
    await change;
  };
  return { rows, tree, view, events, fetchIds, setExpanded };
}

/** Returns the keys of a consumer's rows after a change. */
function applyToKeys(keys: readonly unknown[], { remove, add }: MutationDetail): readonly unknown[] {
  const next = keys.filter((key) => !remove?.keys.has(key));
  const added = [...(add?.keys ?? [])];
  // Indexes are positions in the resulting list, so removed rows must be gone first and rows be
  // inserted in ascending order. If Cobh is expanded in the default list, Pier goes to index 2,
  // between Cobh and Youghal.
  for (const [position, index] of (add?.indexes ?? []).entries()) next.splice(index, 0, added[position]);
  return next;
}

it('returns the visible rows block by block, with their positions in the tree', async () => {
  const { view } = setUp();
  const iterator = view.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  const blocks = [await iterator.next(), await iterator.next(), await iterator.next()];
  // The last block has both a row and done, so consumers must not drop its value.
  expect(blocks.map(({ value, done }) => [value.data.map(({ id }) => id), done])).toEqual([
    [['Cork', 'Cobh'], false],
    [['Youghal', 'Kerry'], false],
    [['Sligo'], true],
  ]);
  // Youghal is third in the list but second below Cork, hence index 1.
  expect(blocks[1]?.value.metadata[0]).toEqual({
    key: 'Youghal',
    parentKey: 'Cork',
    treeDepth: 1,
    indexFromParent: 1,
    isLeaf: true,
  });
});

// In the second case, closing Cork is reported at once and Tralee only after it has been read, so
// the result takes more than one event.
it.each([
  ['a row is expanded', new ExpandedKeySet(['Cork', 'Cobh']), ['Cork', 'Cobh', 'Pier', 'Youghal', 'Kerry', 'Sligo']],
  ['one row is collapsed and another expanded', new ExpandedKeySet(['Kerry']), ['Cork', 'Kerry', 'Tralee', 'Sligo']],
  ['all rows are expanded', new ExpandAllKeySet(), ['Cork', 'Cobh', 'Pier', 'Youghal', 'Kerry', 'Tralee', 'Sligo']],
])('reports exactly the added and removed rows when %s', async (_, expanded, ids) => {
  const { view, events, fetchIds, setExpanded } = setUp();
  // Without a size, the first block contains all visible rows.
  const { value } = await view.fetchFirst()[Symbol.asyncIterator]().next();
  await setExpanded(expanded);
  expect(events.length).toBeGreaterThan(0);
  const previousIds = value.data.map(({ id }) => id);
  expect(events.reduce(applyToKeys, previousIds)).toEqual(ids);
  expect(await fetchIds()).toEqual(ids);
});

it('closes a group while a slow tree is being read, and then shows the changes of other rows', async () => {
  const { rows, tree, events, fetchIds, setExpanded } = setUp();
  await fetchIds();
  const { fetchFirst } = tree;
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  // Holds back every block until answer is called. The original method was taken from the tree
  // before, as the spy replaces it there.
  vi.spyOn(tree, 'fetchFirst').mockImplementation((parameters) => {
    const iterator = fetchFirst.call(tree, parameters)[Symbol.asyncIterator]();
    return { [Symbol.asyncIterator]: () => ({ next: () => answered.then(() => iterator.next()) }) };
  });
  rows.push({ id: 'Trim' });
  await setExpanded(new ExpandedKeySet());
  // Closing bypasses the task queue, so the removal is reported although the tree hasn't answered
  // yet. The rows are transient because they still exist below Cork.
  expect(events).toMatchObject([{ remove: { keys: new Set(['Cobh', 'Youghal']), transient: true } }]);
  answer();
  await vi.waitFor(() => expect(events).toHaveLength(2));
  // Trim follows Cork, Kerry and Sligo. Index 5 would mean that the hidden rows had come back with
  // the read.
  expect(events[1]).toMatchObject({ add: { keys: new Set(['Trim']), indexes: [3] } });
});

it('reports changes that lead to the right rows, however slow the tree is and whatever happens in the meantime', async () => {
  let seed = 11;
  // The fixed seed gives the same sequence of numbers in each run. The first call turns 11 into
  // 184877, so a limit of 4 gives 1. Products stay below Number.MAX_SAFE_INTEGER and are therefore
  // exact.
  const random = (limit: number) => {
    seed = (seed * 16_807) % 2_147_483_647;
    return seed % limit;
  };
  for (let round = 0; round < 15; round++) {
    const { rows, tree, view, events } = setUp();
    const { fetchFirst } = tree;
    const wait = () => new Promise((resolve) => setTimeout(resolve, random(4)));
    vi.spyOn(tree, 'fetchFirst').mockImplementation((parameters) => {
      const iterator = fetchFirst.call(tree, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => wait().then(() => iterator.next()) }) };
    });
    const { value } = await view.fetchFirst()[Symbol.asyncIterator]().next();
    for (let step = 0; step < 12; step++) {
      // Cobh can be in the key set without Cork. Its rows are then visible only once Cork is
      // expanded too.
      const open = ['Cork', 'Cobh', 'Kerry'].filter(() => random(2) === 0);
      // A splice removes at most one row and adds one, so the array never gets shorter. The new
      // rows are never expanded, so those below them stay hidden.
      if (random(2) === 0) view.setExpanded(new ExpandedKeySet<unknown>(open));
      else rows.splice(random(3), random(2), { id: `New ${step}`, children: [{ id: `Below ${step}` }] });
      // Waits 3 ms at most and not for the change itself, so that steps overlap with reads in
      // progress.
      await wait();
    }
    // This fetch waits in the same task queue as the changes, so their events have been dispatched
    // when it resolves.
    const { results } = await view.fetchByOffset({ offset: 0 });
    const keys = results.map(({ metadata }) => metadata.key);
    // Including the round shows in a failure message which one went wrong.
    expect([
      round,
      events.reduce(
        applyToKeys,
        value.metadata.map(({ key }) => key),
      ),
    ]).toEqual([round, keys]);
    let expanded: KeySet = new ExpandedKeySet();
    view.getExpandedObservable().subscribe((state) => (expanded = state.value));
    // A new view has no earlier state, so it shows that the rows are right and don't merely agree
    // with the events.
    const current = new FlattenedTreeDataProviderView(tree, { expanded });
    expect((await current.fetchByOffset({ offset: 0 })).results.map(({ metadata }) => metadata.key)).toEqual(keys);
  }
});

it('also reports changes to consumers that read single pages', async () => {
  const { view, setExpanded } = setUp();
  const pages = new PagingDataProviderView(view);
  const added: unknown[] = [];
  pages.addEventListener('mutate', ({ detail }) => added.push(...(detail?.add?.keys ?? [])));
  // The page shows Cork, Cobh and Youghal, so Pier at index 2 falls within it.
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
  // Indexes follow the order of the last fetch: Sligo, Kerry, Tralee, Cork.
  expect(events[0]?.add).toMatchObject({ keys: new Set(['Tralee']), indexes: [2], addBeforeKeys: ['Cork'] });
});

it('follows changes of the tree, and lets iterations continue at their position', async () => {
  const { rows, view, events } = setUp();
  const iterator = view.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  await iterator.next();
  rows.splice(0, 0, { id: 'Clare' });
  await vi.waitFor(() => expect(events).toHaveLength(1));
  expect(events[0]?.add).toMatchObject({ keys: new Set(['Clare']), indexes: [0] });
  // The iteration had returned Cork and Cobh. Clare moves its offset from 2 to 3; otherwise Cobh
  // would be returned twice.
  expect((await iterator.next()).value.data.map(({ id }) => id)).toEqual(['Youghal', 'Kerry']);
});

it('stays unchanged if the rows below a row cannot be read, and can expand the row later', async () => {
  const { tree, view, events, fetchIds } = setUp(new ExpandedKeySet());
  await view.fetchFirst()[Symbol.asyncIterator]().next();
  // Replaced only after the first fetch, which calls this method too, to find out which rows are
  // leaves.
  const getChildren = vi.spyOn(tree, 'getChildDataProvider').mockImplementationOnce(() => {
    throw new Error('Offline');
  });
  const states: boolean[] = [];
  view.getExpandedObservable().subscribe(({ value }) => states.push(value.has('Cork')));
  view.setExpanded(new ExpandedKeySet(['Cork']));
  // The states are the one at subscription, the requested one, and the one restored after the
  // failure.
  await vi.waitFor(() => expect(states).toEqual([false, true, false]));
  expect([events, await fetchIds()]).toEqual([[], ['Cork', 'Kerry', 'Sligo']]);
  getChildren.mockRestore();
  view.setExpanded(new ExpandedKeySet(['Cork']));
  // Needs no waiting for the expansion, since the fetch is queued behind it.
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
  // The first failure restores nothing, as a newer key set has replaced its own. The second goes
  // back to the key set of the current rows, not to the one before, which would show Cork as
  // expanded without its rows.
  await vi.waitFor(() => expect(states).toEqual(['', 'Cork', 'Cork,Kerry', '']));
});
