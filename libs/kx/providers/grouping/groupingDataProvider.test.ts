/*
 * Tests a provider that turns flat rows into a tree of sections, on top of an array provider whose
 * rows are observable. `createTree` sets up both and records mutations in a short form, and
 * `readTree` reads the tree level by level into nested arrays. The tests compare these arrays, the
 * recorded events and `treeData` after reads, changes and refreshes. Several depend on how much
 * was read before a change, so the order of their steps and the block sizes matter.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { DataProvider, MutationDetail } from 'kxs/kxdataprovider';
import { GroupingDataProvider } from 'kxs/kxgroupingdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { afterEach, expect, it, vi } from 'vitest';

/**
 * `place` is the path of sections that a row belongs to, from the top down.
 */
interface Customer {
  readonly id: number;
  readonly place: readonly string[];
}

afterEach(() => {
  // Some tests replace the clock or `requestAnimationFrame`, which must not affect the next test.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Creates customers from the paths of their sections, such as "North/Kiel". */
const customersIn = (...places: readonly string[]) => places.map((place, id) => ({ id, place: place.split('/') }));

type Node = string | number | readonly [string, ...unknown[]];

/** Returns all rows and sections of a tree. A section is an array that starts with its name. */
async function readTree(tree: GroupingDataProvider<Customer>, size = 25): Promise<readonly Node[]> {
  const readLevel = async (level: DataProvider): Promise<readonly Node[]> => {
    const nodes: Node[] = [];
    const iterator = level.fetchFirst({ size })[Symbol.asyncIterator]();
    // The last block arrives together with `done` and can still contain rows. A `for await` loop
    // would drop it.
    for (let isOver = false; !isOver; ) {
      const { value, done } = await iterator.next();
      isOver = done;
      for (const { key } of value.metadata) {
        const below = tree.getChildDataProvider(key);
        // A section is read to its end before the next block of its own level is requested. The
        // test with a late row relies on this order.
        nodes.push(below ? [nameOf(key), ...(await readLevel(below))] : Number(key));
      }
    }
    return nodes;
  };
  return readLevel(tree);
}

/**
 * The key of a section is its path as JSON, so '["C","x"]' becomes "C/x". The keys of rows are
 * numbers and give an empty name, as does null for the top level.
 */
const nameOf = (key: unknown) => (typeof key === 'string' ? (JSON.parse(key) as string[]).join('/') : '');

function createTree(customers: readonly Customer[]) {
  const rows = observableArray(customers);
  const base = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const tree = new GroupingDataProvider<Customer>(base, { groupByStrategy: 'place' });
  const events: unknown[] = [];
  // Shortens a part to one entry per key: parent section, index, and the section's name or the
  // row's key. ['A', 1, 9] is row 9 at index 1 in section "A".
  const placesOf = (part: MutationDetail['add']) =>
    part && [...part.keys].map((key, at) => [nameOf(part.parentKeys?.[at]), part.indexes?.[at], nameOf(key) || key]);
  tree.addEventListener('mutate', ({ detail = {} }) => {
    events.push(Object.fromEntries(Object.entries(detail).map(([name, part]) => [name, placesOf(part)])));
  });
  return { rows, base, tree, events };
}

it.each([
  { name: 'in the future', date: new Date(2027, 0, 1), section: 'In the past day' },
  { name: 'today', date: new Date(2026, 2, 10, 8).toISOString(), section: 'In the past day' },
  { name: 'right at a limit', date: new Date(2026, 2, 9, 12), section: 'In the past day' },
  { name: 'days ago', date: new Date(2026, 2, 5).getTime(), section: 'In the past week' },
  { name: 'weeks ago', date: new Date(2026, 1, 15), section: 'In the past month' },
  { name: 'last summer', date: new Date(2025, 5, 20), section: 'In the past year' },
  { name: 'long ago', date: new Date(2024, 2, 10), section: 'Earlier' },
  { name: 'without a date', date: undefined, section: 'Section 1' },
  { name: 'unreadable', date: 'soon', section: 'In the past day' },
])('rows are grouped by age by default: $name', async ({ date, section }) => {
  // Noon on March 10, because months count from zero. Noon on March 9 is therefore exactly at the
  // limit of a day. Only `Date` is replaced, so real timers keep running.
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 12), toFake: ['Date'] });
  const tree = new GroupingDataProvider(new ArrayDataProvider([{ date }]));
  // `treeData` is filled by reading, so one block has to be fetched first.
  await tree.fetchFirst()[Symbol.asyncIterator]().next();
  expect(tree.treeData.value).toEqual([{ name: section, path: [section] }]);
});

it('only as many rows are read as the sections need', async () => {
  const { base, tree } = createTree(customersIn('A', 'A', 'A', 'A', 'B', 'B', 'C/x', 'C/y', 'C/y'));
  const read = vi.fn();
  // Taken before the spy replaces the method, which would otherwise call itself.
  const fetchFirst = base.fetchFirst.bind(base);
  vi.spyOn(base, 'fetchFirst').mockImplementation((parameters) => ({
    [Symbol.asyncIterator]: () => {
      const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
      const next = async () => {
        // Counts the blocks requested from the base provider, not the calls of `fetchFirst`.
        read();
        return iterator.next();
      };
      return { next };
    },
  }));
  const sections = tree.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
  const { value, done } = await sections.next();
  // The first three rows are all in "A", so a block of three rows yields a single section.
  expect([value.data, done, read.mock.calls.length]).toEqual([[{ name: 'A', path: ['A'] }], false, 1]);
  const inA = tree.getChildDataProvider(value.metadata[0]?.key)?.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
  // Served from the rows that were already read. `done` is false because a fourth row could
  // follow.
  expect(await inA?.next()).toMatchObject({ value: { metadata: [0, 1, 2].map((key) => ({ key })) }, done: false });
  expect(read).toHaveBeenCalledTimes(1);
  // This takes a second read, which also brings the first row of "B". That shows that "A" has
  // ended, so `done` is true.
  expect(await inA?.next()).toMatchObject({ value: { metadata: [{ key: 3 }] }, done: true });
  expect(tree.treeData.value).toHaveLength(2);
  expect(await readTree(tree, 2)).toEqual([
    ['A', 0, 1, 2, 3],
    ['B', 4, 5],
    ['C', ['C/x', 6], ['C/y', 7, 8]],
  ]);
  // One more read was enough for the rest, and sections that were read before aren't fetched
  // again.
  expect(read).toHaveBeenCalledTimes(3);
});

it.each([
  {
    name: 'rows in existing sections',
    // Replaces row 1 with row 9 at the same place, which gives a removal and an addition, both at
    // index 1 of "A".
    change: (rows: Customer[]) => rows.toSpliced(1, 1, { id: 9, place: ['A'] }),
    events: [{ remove: [['A', 1, 1]], add: [['A', 1, 9]] }],
  },
  {
    name: 'a new section',
    // Only the topmost new section is reported, at index 1 of the top level. Its subsection "x"
    // and row 9 have no entries of their own.
    change: (rows: Customer[]) => rows.toSpliced(2, 0, { id: 9, place: ['AB', 'x'] }),
    events: [{ add: [['', 1, 'AB']] }],
  },
  {
    name: 'the last row of a subsection, which removes the whole section',
    // Row 2 is the only one in "B/x", so both "B/x" and "B" become empty. Only "B" is reported.
    change: (rows: Customer[]) => rows.toSpliced(2, 1),
    events: [{ remove: [['', 1, 'B']] }],
  },
  {
    name: 'a changed row, which stays in its section',
    // The row keeps its key, so this is an update, and the new `place` doesn't move it to "C".
    change: (rows: Customer[]) => rows.with(0, { id: 0, place: ['C'] }),
    events: [{ update: [['A', 0, 0]] }],
  },
])('a change of the rows is reported as a change of the tree: $name', async ({ change, events: expected }) => {
  const { rows, tree, events } = createTree(customersIn('A', 'A', 'B/x', 'C'));
  // The tree has to be read completely first, because changes below the rows read so far aren't
  // reported.
  await readTree(tree);
  rows.value = change([...rows.value]);
  expect(events).toEqual(expected);
  // The sections kept in `treeData` have to agree with what a new read returns.
  expect(tree.treeData.value).toHaveLength((await readTree(tree)).length);
});

it('a new row below the rows read so far appears when reading continues', async () => {
  const { rows, tree, events } = createTree(customersIn('A', 'A', 'B', 'B'));
  // Reads rows 0 and 1 only, so "B" isn't known yet.
  const sections = tree.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  await sections.next();
  rows.push({ id: 9, place: ['C'] });
  // Both new rows are below the part that was read. No event is due, and they appear in their
  // places later.
  rows.splice(3, 0, { id: 8, place: ['B'] });
  expect(events).toEqual([]);
  expect(await readTree(tree)).toEqual([
    ['A', 0, 1],
    ['B', 2, 8, 3],
    ['C', 9],
  ]);
});

it('changes during a fetch are neither lost nor undone by its result', async () => {
  const { rows, tree } = createTree(customersIn('A', 'A', 'B'));
  // Not awaited yet, so that the rows change while the fetch is pending.
  const block = tree.fetchFirst()[Symbol.asyncIterator]().next();
  rows.shift();
  rows.push({ id: 9, place: ['C'] });
  await block;
  expect(await readTree(tree)).toEqual([
    ['A', 1],
    ['B', 2],
    ['C', 9],
  ]);
});

it('a row that arrives after its section seemed complete is added to it and reported', async () => {
  // In blocks of two, "B" follows "A" in the first block, so "A" seems complete after row 0. Row 2
  // arrives with the second block.
  const { tree, events } = createTree(customersIn('A', 'B', 'A', 'C'));
  expect(await readTree(tree, 2)).toEqual([
    ['A', 0],
    ['B', 1],
    ['C', 3],
  ]);
  // The first pass had already left "A", so only this event tells listeners about row 2, at index
  // 1.
  expect(events).toEqual([{ add: [['A', 1, 2]] }]);
  expect(await readTree(tree)).toEqual([
    ['A', 0, 2],
    ['B', 1],
    ['C', 3],
  ]);
});

it('a refresh ends a pending read, and is reported one frame later', async () => {
  const frames: (() => void)[] = [];
  // Collects the callbacks, so that the test decides when a frame passes.
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => frames.push(callback));
  const { rows, base, tree } = createTree(customersIn('A'));
  const refreshed = vi.fn();
  tree.addEventListener('refresh', refreshed);
  const block = tree.fetchFirst()[Symbol.asyncIterator]().next();
  // Sent while the first block is pending, which then ends empty instead of waiting for rows.
  base.dispatchEvent({ type: 'refresh' });
  expect(await block).toMatchObject({ value: { data: [] }, done: true });
  expect(refreshed).not.toHaveBeenCalled();
  for (const callback of frames) callback();
  expect(refreshed).toHaveBeenCalledTimes(1);
  await readTree(tree);
  // Replaces the only row with rows 5 and 6. The second refresh is reported without running
  // another frame, and the old sections are gone until the next read.
  rows.value = customersIn('B', 'B').map((row) => ({ ...row, id: row.id + 5 }));
  expect([refreshed.mock.calls.length, tree.treeData.value]).toEqual([2, []]);
});
