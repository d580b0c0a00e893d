/*
 * Checks how buffered edits are merged with the rows of an array provider. The helpers build both
 * providers over an observable array, so a test can edit rows through the buffering provider or
 * change the array underneath it, as a backend would. Events are reduced to keys and positions and
 * collected in a log, which a test empties before the step it wants to check. Several tests read
 * the rows first, because positions in events refer to the latest iteration.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { BufferingDataProvider } from 'kxs/kxbufferingdataprovider';
import type { FetchListParameters, MutationDetail } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { randomFrom } from '../../testing/random.testing.ts';

interface Row {
  readonly id?: unknown;
  readonly name: string;
}

const rowOf = (id: number): Row => ({ id, name: `Row ${id}` });
const itemOf = (key: unknown, name = `Row ${key}`) => ({ data: { id: key, name }, metadata: { key } });

function createProvider(ids: readonly number[] = [0, 1, 2, 3, 4]) {
  const rows = observableArray(ids.map(rowOf));
  const base = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const provider = new BufferingDataProvider(base);
  const events: unknown[] = [];
  // Turns the keys into an array, so that events can be compared with plain literals. An absent
  // part stays undefined, and spreading it below adds nothing to the recorded event.
  const keysOf = (part: MutationDetail['add']) => part && [...part.keys];
  provider.addEventListener('mutate', ({ detail = {} }) => {
    const { remove, add, update } = detail;
    events.push({
      ...(remove && { remove: keysOf(remove) }),
      ...(add && { add: keysOf(add), before: add.addBeforeKeys, at: add.indexes }),
      ...(update && { update: keysOf(update) }),
    });
  });
  // Taking the events also empties the log, so each check sees just what has happened since the
  // previous one.
  return { rows, base, provider, takeEvents: () => events.splice(0) };
}

const namesIn = async (provider: BufferingDataProvider<Row>, parameters: FetchListParameters = {}) => {
  const { results } = await provider.fetchByOffset({ offset: 0, ...parameters });
  return results.map(({ data }) => data.name);
};

/**
 * Reads one block through an iterator, which holds all rows here because no test passes a size.
 * This also makes it the latest iteration, unlike `namesIn`, which reads by offset and leaves the
 * iteration alone.
 */
const readAll = async (provider: BufferingDataProvider<Row>, parameters?: FetchListParameters) => {
  const { value } = await provider.fetchFirst(parameters)[Symbol.asyncIterator]().next();
  return value.metadata.map(({ key }) => key);
};

it('removed rows leave no gap in fetched rows', async () => {
  const { base, provider } = createProvider(Array.from({ length: 25 }, (_, id) => id));
  const fetched = vi.spyOn(base, 'fetchByOffset');
  for (const key of [1, 3, 5]) provider.removeItem(itemOf(key));
  expect(await namesIn(provider, { size: 10 })).toEqual([0, 2, 4, 6, 7, 8, 9, 10, 11, 12].map((id) => `Row ${id}`));
  // The first block of 10 leaves 7 rows after the removal of 1, 3 and 5, so a second block is
  // needed. Together they give 17 rows, of which the first 10 are returned.
  expect(fetched.mock.calls.map(([{ offset, size }]) => [offset, size])).toEqual([
    [0, 10],
    [10, 10],
  ]);
  // Positions count the remaining rows. Of 25 rows, 22 are left, so the range from 10 on has 12
  // rows, from key 13 to 24, and it is the last one although 15 were requested.
  const { results, done } = await provider.fetchByOffset({ offset: 10, size: 15 });
  expect([results.map(({ metadata }) => metadata.key), done]).toEqual([
    Array.from({ length: 12 }, (_, at) => at + 13),
    true,
  ]);
});

it('an added row without a key gets one, and appears only once', async () => {
  const { provider, takeEvents } = createProvider([]);
  provider.addItem({ data: { name: 'Ada' }, metadata: { key: null } });
  const [
    {
      add: [key],
    },
  ] = takeEvents() as [{ add: [string] }];
  expect(key).toEqual(expect.any(String));
  expect([provider.isEmpty(), await readAll(provider)]).toEqual(['no', [key]]);
  expect(provider.getSubmittableItems()).toMatchObject([{ operation: 'add', item: { metadata: { key } } }]);
  // Removing a row that was added but not submitted cancels the addition, so there is nothing left
  // to submit.
  provider.removeItem(itemOf(key));
  expect([provider.isEmpty(), provider.getSubmittableItems()]).toEqual(['yes', []]);
});

it('events contain the positions of edited rows', async () => {
  const { provider, takeEvents } = createProvider();
  await readAll(provider);
  provider.addItem(itemOf(10));
  provider.addItem(itemOf(11));
  provider.removeItem(itemOf(2));
  provider.removeItem(itemOf(3));
  provider.updateItem(itemOf(4, 'New'));
  expect(provider.isEmpty()).toBe('no');
  // At this point the rows are 10, 11, 0, 1, 4. Restoring row 2 puts it back between 1 and 4,
  // which is index 4 because the two added rows still come first.
  await provider.resetUnsubmittedItem(2);
  await provider.resetUnsubmittedItem(10);
  await provider.resetUnsubmittedItem(4);
  expect(takeEvents()).toEqual([
    { add: [10], before: [0], at: [0] },
    { add: [11], before: [0], at: [1] },
    { remove: [2] },
    { remove: [3] },
    { update: [4] },
    { add: [2], before: [4], at: [4] },
    { remove: [10] },
    { update: [4] },
  ]);
  expect(await readAll(provider)).toEqual([11, 0, 1, 2, 4]);
});

it('edited rows are sorted and filtered like all others', async () => {
  const { provider, takeEvents } = createProvider();
  const parameters = {
    size: 3,
    sortCriteria: [{ attribute: 'name', direction: 'ascending' }],
    filterCriterion: { op: '$sw', attribute: 'name', value: 'Row' },
  } as const;
  // With these edits, the sorted names are Row 2, Row 2b, Row 3, Row 3b and Row 4, which are keys
  // 2, 9, 3, 0 and 4. Row 1 no longer matches the filter.
  provider.addItem(itemOf(9, 'Row 2b'));
  provider.updateItem(itemOf(0, 'Row 3b'));
  provider.updateItem(itemOf(1, 'Gone'));
  const iterator = provider.fetchFirst(parameters)[Symbol.asyncIterator]();
  expect((await iterator.next()).value.metadata.map(({ key }) => key)).toEqual([2, 9, 3]);
  takeEvents();
  // The new name moves key 3 to the front, giving 3, 2, 9, 0, 4. The next update moves key 2 to
  // the end, behind the rows read so far, so the next block contains it again. The consumer has
  // already been told to remove it.
  provider.updateItem(itemOf(3, 'Row 1'));
  provider.updateItem(itemOf(2, 'Row 5'));
  expect(takeEvents()).toEqual([
    { remove: [3], add: [3], before: [2], at: [0] },
    { remove: [2], add: [2], before: [null], at: [4] },
  ]);
  expect((await iterator.next()).value.metadata.map(({ key }) => key)).toEqual([0, 4, 2]);
});

it('reading returns each row once, even while rows and edits change', async () => {
  const sorted = { sortCriteria: [{ attribute: 'name', direction: 'ascending' }] } as const;
  // Each round has its own seed, so a failure can be repeated from the round number in the
  // message. Odd rounds read sorted rows.
  for (let round = 0; round < 200; round++) {
    const random = randomFrom(round);
    const parameters = round % 2 ? sorted : {};
    const { rows, provider } = createProvider([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
    let readKeys: unknown[] = [];
    let isOver = false;
    provider.addEventListener('mutate', ({ detail }) => {
      readKeys = readKeys.filter((key) => !detail?.remove?.keys.has(key));
      const added = [...(detail?.add?.keys ?? [])];
      // Goes backwards, because a row can be placed before another one that is added by the same
      // event. That one must already be in the list to be found.
      for (const [at, key] of [...added.entries()].toReversed()) {
        const before = detail?.add?.addBeforeKeys?.[at];
        // A null key stands for the end of the list. Before the end has been read, such a row is
        // left out here, since a later block returns it. The same goes for a row whose successor
        // hasn't been read.
        if (before === null && isOver) readKeys.push(key);
        else if (readKeys.includes(before)) readKeys.splice(readKeys.indexOf(before), 0, key);
      }
    });
    const resets: Promise<void>[] = [];
    let newId = 200;
    const anyKey = () => rows.value[random(rows.value.length)]?.id;
    // Buffered additions take keys from 100 on and new array rows take keys from 200 on, which
    // keeps them apart from the original keys 0 to 9.
    const changes = [
      () => provider.addItem(itemOf(100 + random(50))),
      () => provider.removeItem(itemOf(anyKey())),
      () => provider.updateItem(itemOf(anyKey(), `Row ${random(10)}`)),
      () => resets.push(provider.resetUnsubmittedItem(random(10))),
      () => void rows.splice(random(rows.value.length), 1),
      () => void rows.splice(random(rows.value.length), 0, rowOf(newId++)),
    ];
    const iterator = provider.fetchFirst({ ...parameters, size: 3 })[Symbol.asyncIterator]();
    while (!isOver) {
      const { value, done } = await iterator.next();
      readKeys.push(...value.metadata.map(({ key }) => key));
      isOver = done;
      for (let count = random(4); count > 0; count--) changes[random(changes.length)]?.();
      // A reset restores the row at once but looks up its current data afterwards. Waiting here
      // lets the resulting events arrive before the next block is read.
      await Promise.all(resets);
    }
    // Reading by offset merges all rows anew, independently of the iteration, and so gives the
    // expected result for the list built from blocks and events.
    const { results } = await provider.fetchByOffset({ ...parameters, offset: 0 });
    const keys = results.map(({ metadata }) => metadata.key);
    // The provider's own events don't depend on the consumer's order.
    if (round % 2) expect(readKeys.sort(), `round ${round}`).toEqual(keys.sort());
    else expect(readKeys, `round ${round}`).toEqual(keys);
    expect(await provider.getTotalSize()).toBe(results.length);
  }
});

it.each([
  { name: 'the submission ends first', isReportedFirst: false },
  { name: 'the provider reports it first', isReportedFirst: true },
])('a new row keeps its position when it is saved, until rows are read again: $name', async ({ isReportedFirst }) => {
  const { rows, provider, takeEvents } = createProvider([0, 1]);
  await readAll(provider);
  provider.addItem({ data: { name: 'Ada' }, metadata: { key: null } });
  provider.addItem(itemOf(9));
  const [edit] = provider.getSubmittableItems();
  if (!edit) throw new Error('Nothing to submit');
  provider.setItemStatus(edit, 'submitting');
  expect(provider.getSubmittableItems()).toHaveLength(1);
  takeEvents();
  if (isReportedFirst) rows.push(rowOf(50));
  provider.setItemStatus(edit, 'submitted', { newKey: 50 });
  if (!isReportedFirst) {
    rows.push(rowOf(50));
    // Ending the submission and the provider's own report lead to one event together. It replaces
    // the temporary key with 50 at the same index, before row 9.
    expect(takeEvents()).toEqual([{ remove: [edit.item.metadata.key], add: [50], before: [9], at: [0] }]);
  }
  expect(await namesIn(provider)).toEqual(['Row 50', 'Row 9', 'Row 0', 'Row 1']);
  // Starting another iteration releases edits that the provider has already reported, so row 50
  // moves from the top to its place at the end of the array.
  expect(await readAll(provider)).toEqual([9, 0, 1, 50]);
});

it('a submitted row appears only once if rows are read again before the submission ends', async () => {
  const { rows, provider } = createProvider([1]);
  provider.removeItem(itemOf(1));
  provider.addItem({ data: { name: 'Ada' }, metadata: { key: null } });
  const edits = provider.getSubmittableItems();
  for (const edit of edits) provider.setItemStatus(edit, 'submitting');
  // Replaces all rows, so that the provider only reports a refresh.
  rows.value = [rowOf(50)];
  await readAll(provider);
  for (const edit of edits) provider.setItemStatus(edit, 'submitted', edit.operation === 'add' ? { newKey: 50 } : {});
  // The refresh didn't say which edits were saved, so the provider looks up the rows once the
  // submissions end. That takes a few asynchronous steps, hence the repeated check.
  await vi.waitFor(async () =>
    expect([await namesIn(provider), await provider.getTotalSize()]).toEqual([['Row 50'], 1]),
  );
});

it('listeners are notified even if no rows have been read, and saved rows move to their final positions', async () => {
  const { rows, provider, takeEvents } = createProvider([0, 1]);
  provider.addItem(itemOf(2));
  provider.updateItem(itemOf(1, 'One'));
  for (const edit of provider.getSubmittableItems()) provider.setItemStatus(edit, 'submitting');
  takeEvents();
  rows.push(rowOf(2));
  rows.value = rows.value.with(1, { id: 1, name: 'Uno' });
  // The saved row leaves its place at the top before it is added at index 2. No submission was
  // marked as ended: the provider's events alone settle both edits, and its name Uno replaces the
  // edited one.
  expect(takeEvents()).toEqual([{ remove: [2] }, { add: [2], before: [null], at: [2] }, { update: [1] }]);
  expect(await namesIn(provider)).toEqual(['Row 0', 'Uno', 'Row 2']);
});

it('a failed submission can be repeated, and then includes later edits', () => {
  const { provider } = createProvider();
  provider.updateItem(itemOf(1, 'One'));
  const [edit] = provider.getSubmittableItems();
  if (!edit) throw new Error('Nothing to submit');
  provider.setItemStatus(edit, 'submitting');
  provider.updateItem(itemOf(1, 'Two'));
  // The later edit is held back while the same row is being submitted. After the failure, one edit
  // with the latest data and the error takes the place of both.
  expect(provider.getSubmittableItems()).toEqual([]);
  const counts: unknown[] = [];
  provider.addEventListener('submittableChange', ({ detail }) => counts.push(detail?.length));
  provider.setItemStatus(edit, 'unsubmitted', { error: 'No connection' });
  expect(provider.getSubmittableItems()).toEqual([
    { operation: 'update', item: itemOf(1, 'Two'), error: 'No connection' },
  ]);
  expect(counts).toEqual([1]);
});

it.each([
  { name: 'before the submission ends', isSubmitted: false },
  { name: 'after the submission ends', isSubmitted: true },
])('edits of a new row during its submission survive a refresh: $name', async ({ isSubmitted }) => {
  const { rows, base, provider } = createProvider([]);
  provider.addItem({ data: { name: 'Ada' }, metadata: { key: null } });
  const [edit] = provider.getSubmittableItems();
  if (!edit) throw new Error('Nothing to submit');
  provider.setItemStatus(edit, 'submitting');
  provider.updateItem({ data: { name: 'Ada L.' }, metadata: edit.item.metadata });
  // Called before the change that causes the refresh, so that an event dispatched synchronously
  // isn't missed.
  const refresh = () => new Promise((resolve) => provider.addEventListener('refresh', resolve));
  if (!isSubmitted) {
    const refreshed = refresh();
    base.dispatchEvent({ type: 'refresh' });
    await refreshed;
    expect(await namesIn(provider)).toEqual(['Ada L.']);
  }
  provider.setItemStatus(edit, 'submitted', { newKey: 50 });
  const refreshed = refresh();
  rows.push(rowOf(50));
  await refreshed;
  expect(await namesIn(provider)).toEqual(['Ada L.']);
  // The row now exists in the provider, so what remains of the later edit is an update with the
  // final key, not an addition.
  expect(provider.getSubmittableItems()).toMatchObject([{ operation: 'update', item: { metadata: { key: 50 } } }]);
});

it.each([
  { name: 'edits of deleted rows are dropped', failure: undefined, remainingKeys: [1, 7] },
  {
    name: 'all edits are kept if the rows cannot be checked',
    failure: new Error('No connection'),
    remainingKeys: [99, 1, 7],
  },
])('after a refresh, $name', async ({ failure, remainingKeys }) => {
  const { base, provider } = createProvider();
  // No row has key 99, so the lookup after the refresh finds this edit's row deleted. Key 7 is
  // missing there too, but its edit is an addition and stays.
  provider.updateItem(itemOf(99));
  provider.removeItem(itemOf(1));
  provider.addItem(itemOf(7));
  if (failure) {
    vi.spyOn(base, 'fetchByKeys').mockRejectedValue(failure);
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  }
  const refresh = new Promise((resolve) => provider.addEventListener('refresh', resolve));
  base.dispatchEvent({ type: 'refresh' });
  await refresh;
  expect(provider.getSubmittableItems().map(({ item }) => item.metadata.key)).toEqual(remainingKeys);
});

it('a discarded edit shows the latest data, even if rows change during each request', async () => {
  const { rows, base, provider } = createProvider([1]);
  await readAll(provider);
  const fetchByKeys = base.fetchByKeys.bind(base);
  let count = 0;
  // Changes the row after the response has been created but before it is delivered, so the
  // response is outdated on arrival. The result must come from the change recorded meanwhile, with
  // a single request.
  vi.spyOn(base, 'fetchByKeys').mockImplementation(async (parameters) => {
    const response = await fetchByKeys(parameters);
    rows.value = [{ id: 1, name: `Version ${++count}` }];
    return response;
  });
  provider.updateItem(itemOf(1, 'Edited'));
  const updates: unknown[] = [];
  provider.addEventListener('mutate', ({ detail }) => updates.push(...(detail?.update?.data ?? [])));
  await provider.resetUnsubmittedItem(1);
  expect([count, updates.at(-1)]).toEqual([1, { id: 1, name: 'Version 1' }]);
});
