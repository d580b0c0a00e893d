/*
 * Tests that collection components end up with the right rows although their data changes while
 * requests are under way. The first test wraps a provider in a connection that delays, loses and
 * repeats answers, applies random changes, then makes the connection reliable and compares the
 * displayed IDs with those expected from the data. The second one refreshes the data faster than
 * the provider can answer. Rows are never changed in place: the helpers return new arrays, which
 * are assigned to the observable.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxdatagrid';
import 'kxs/kxlistview';
import { Logger } from 'kxs/kxlogger';
import { observable } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import type { DataProvider, FetchListParameters, FetchListResult } from '../providers/contract.ts';
import { DataProviderRefreshEvent } from '../providers/events.ts';
import { randomFrom } from '../testing/random.testing.ts';

interface Row {
  readonly id: string;
  readonly children?: readonly Row[];
}

/** Returns a random integer from 0 to `limit - 1`. */
type Random = (limit: number) => number;
type Rows = Pick<FetchListResult, 'data' | 'metadata'>;

/**
 * Simulates a poor connection between a provider and its list. While `isReliable` is true, all answers arrive, but
 * still late.
 */
class PoorConnection {
  isReliable = false;

  constructor(
    private readonly random: Random,
    /** Maximum number of rows in a block, whatever size the list requests. */
    private readonly blockSize?: number,
  ) {}

  /** Makes a provider answer late. Some answers get lost, and some repeat the last row of the previous block. */
  wrap<Provider extends DataProvider>(provider: Provider): Provider {
    // The original methods have to be read before `Object.assign` replaces them, or the wrappers
    // would call themselves.
    const { fetchFirst, fetchByOffset, containsKeys } = provider;
    return Object.assign(provider, {
      fetchFirst: (parameters?: FetchListParameters) => ({
        [Symbol.asyncIterator]: () => {
          // Spread after the parameters, so that it overrides the requested size. Spreading
          // `false` adds nothing.
          const limits = this.blockSize !== undefined && { size: this.blockSize };
          const iterator = fetchFirst.call(provider, { ...parameters, ...limits })[Symbol.asyncIterator]();
          let lastRow: Rows = { data: [], metadata: [] };
          // After a lost answer, the next request returns the same block, as a server would.
          let pendingAnswer: ReturnType<typeof iterator.next> | undefined;
          return {
            next: async () => {
              const { value, done } = await this.#send(() => {
                // The answer is kept until it has arrived. Without this, the iterator would
                // already be past a lost block, and its rows would never reach the list.
                pendingAnswer ??= iterator.next();
                return pendingAnswer;
              });
              pendingAnswer = undefined;
              const keys = new Set(lastRow.metadata.map(({ key }) => key));
              // No server returns a row again after reporting its removal.
              const { results } = await containsKeys.call(provider, { keys });
              // Before the first block there is no last row, so `results` is empty and nothing can
              // be repeated.
              const isRepeated = this.random(4) === 0 && results.size > 0;
              const repeatedRow: Rows = isRepeated ? lastRow : { data: [], metadata: [] };
              // Taken from the block itself, without the repeated row. An empty block clears it,
              // so nothing is repeated after that.
              lastRow = { data: value.data.slice(-1), metadata: value.metadata.slice(-1) };
              const [data, metadata] = [
                repeatedRow.data.concat(value.data),
                repeatedRow.metadata.concat(value.metadata),
              ];
              return { value: { ...value, data, metadata }, done };
            },
          };
        },
      }),
      fetchByOffset: (parameters: Parameters<typeof fetchByOffset>[0]) =>
        this.#send(() => fetchByOffset.call(provider, parameters)),
      containsKeys: (parameters: Parameters<typeof containsKeys>[0]) =>
        this.#send(() => containsKeys.call(provider, parameters)),
    });
  }

  async #send<Answer>(read: () => Promise<Answer>): Promise<Answer> {
    await pause(this.random(12));
    // Loses about one in twelve answers. This is decided before reading, so a request that is
    // already under way when `isReliable` becomes true can still fail.
    const isLost = !this.isReliable && this.random(12) === 0;
    // Lost answers are read as well, so the provider has done its work although the list never
    // learns the result.
    const answer = await read();
    await pause(this.random(12));
    if (isLost) throw new Error('The answer is lost');
    return answer;
  }
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Adds, removes or moves one row, at this level or below one of its rows. */
function change(rows: readonly Row[], random: Random, newId: () => string): readonly Row[] {
  const next = [...rows];
  // With more than five rows, takes one out in two of three cases. It's missing from the result
  // unless it's inserted again below.
  const [removed] = next.length > 5 && random(3) > 0 ? next.splice(random(next.length), 1) : [];
  const index = random(next.length);
  const group = next[index];
  // When the change continues inside a group, a row removed above stays removed. Otherwise, a
  // removed row either returns at a random position, which moves it, or is dropped. If none was
  // removed, a new one is inserted.
  if (group?.children && random(2)) next[index] = { ...group, children: change(group.children, random, newId) };
  else if (!removed || random(2)) next.splice(random(next.length + 1), 0, removed ?? { id: newId() });
  return next;
}

const without = (rows: readonly Row[], { id }: Row): readonly Row[] =>
  rows
    .filter((row) => row.id !== id)
    .map((row) => (row.children ? { ...row, children: without(row.children, { id }) } : row));

/** Moves a row and its children to any place in the tree. */
function moveAnywhere(rows: readonly Row[], random: Random): readonly Row[] {
  // Lists each row before its children, over all levels.
  const flat = (all: readonly Row[]): readonly Row[] => all.flatMap((row) => [row, ...flat(row.children ?? [])]);
  const all = flat(rows);
  const moved = all[random(all.length)];
  // Keeps at least four rows at the top level, because a move takes away one at most.
  if (!moved || rows.length < 5) return rows;
  const insert = (level: readonly Row[]): readonly Row[] => {
    const groups = level.filter(({ children }) => children);
    // The doubled limit leaves about half of the draws without a group. With 3 groups, 0 to 2 go
    // down into a group, and 3 to 5 insert the row at this level.
    const group = groups[random(groups.length * 2)];
    if (!group?.children) return level.toSpliced(random(level.length + 1), 0, moved);
    const children = insert(group.children);
    return level.map((row) => (row === group ? { ...row, children } : row));
  };
  // The row leaves the tree together with its children first, so it can't end up inside itself.
  return insert(without(rows, moved));
}

const page = useTestPage();
const level = Logger.option('level');
beforeEach(() => Logger.option('level', Logger.LEVEL_NONE));
afterEach(() => Logger.option('level', level));

it.each([
  ['kx-list-view', 'list', 1],
  ['kx-list-view', 'list', 9],
  ['kx-list-view', 'tree', 1],
  ['kx-tree-view', 'tree', 1],
  ['kx-stream-list', 'list', 6],
  ['kx-stream-list', 'tree', 10],
  ['kx-stream-list', 'tree', 23],
  ['kx-waterfall-layout', 'list', 2],
  ['kx-waterfall-layout', 'list', 21],
  // In these cases, rows move between groups, and arrive in small blocks.
  ['kx-list-view', 'forest', 4],
  ['kx-list-view', 'forest', 8],
  ['kx-list-view', 'forest', 13],
  ['kx-tree-view', 'forest', 21],
  ['kx-stream-list', 'forest', 9],
] as const)(
  '%s shows each row of a changing %s exactly once and in order over a poor connection (random seed %i)',
  async (tag, kind, seed) => {
    // The connection and the steps below draw from the same sequence, so the timing of requests
    // influences which draw goes to which of them.
    const random = randomFrom(seed * 7919);
    const isForest = kind === 'forest';
    // Blocks of 5 are smaller than the fetch size of 7, so the list gets fewer rows than it asks
    // for.
    const connection = new PoorConnection(random, isForest ? 5 : undefined);
    let count = 0;
    // The counter goes on during the changes, so the ID of a removed row is never given to a new
    // one.
    const newId = () => `row${count++}`;
    // About a third of the rows above the deepest level get 1 to 12 children. A depth of 0 makes a
    // flat list, 1 two levels, and 2 three levels.
    const makeRows = (length: number, depth: number): readonly Row[] =>
      Array.from({ length }, () => ({
        id: newId(),
        ...(depth > 0 && random(3) === 0 && { children: makeRows(1 + random(12), depth - 1) }),
      }));
    const isTree = kind !== 'list';
    const rows = observable(makeRows(isTree ? 12 : 40, isForest ? 2 : Number(isTree)));
    const expanded = observable(new ExpandedKeySet<unknown>());
    const options = { keyAttributes: 'id' };
    const data = connection.wrap(
      isTree ? new ArrayTreeDataProvider(rows, options) : new ArrayDataProvider(rows, options),
    );
    // Children come from providers of their own, which need the same poor connection.
    if (data instanceof ArrayTreeDataProvider) {
      const { getChildDataProvider } = data;
      data.getChildDataProvider = (key) => {
        const children = getChildDataProvider.call(data, key);
        return children && connection.wrap(children);
      };
    }
    const row = `<${isTree ? 'li' : 'div'}><b class="row" :id="[[$current.data.id]]"></b></${isTree ? 'li' : 'div'}>`;
    // Items and groups use the same content, so one selector finds the rows of both.
    const templates = ['itemTemplate', 'groupTemplate'].map((slot) => `<template slot="${slot}">${row}</template>`);
    const moreAttributes = isTree ? 'expanded="{{expanded}}"' : '';
    const isBound = page.bind(
      `<${tag} data="[[data]]" scroll-policy-options.fetch-size="7" ${moreAttributes}>${templates.join('')}</${tag}>`,
      { data, expanded },
    );
    const list = page.find(tag);
    Object.assign(list.style, { display: 'block', blockSize: '200px', overflow: 'auto' });
    await isBound;
    for (let step = 0; step < 15; step++) {
      // 0 refreshes, 1 scrolls, and 2 and 3 expand or collapse a row of the top level. The rest
      // changes rows, where 7 to 11 move a row across the whole tree if the kind is `forest`.
      const action = random(12);
      const key = rows.value[random(rows.value.length)]?.id;
      if (action === 0) data.dispatchEvent(new DataProviderRefreshEvent());
      else if (action === 1) list.scrollTop = random(500);
      else if (isForest && action > 6) rows.value = moveAnywhere(rows.value, random);
      else if (action > 3) rows.value = change(rows.value, random, newId);
      else expanded.value = expanded.value.has(key) ? expanded.value.delete([key]) : expanded.value.add([key]);
      // Pauses of at most 24 ms are about as long as an answer takes, so changes often hit
      // requests that are still running.
      await pause(random(25));
    }
    connection.isReliable = true;
    // Children count only if their parent is expanded, and directly follow it.
    const getExpectedIds = (all: readonly Row[]): readonly string[] =>
      all.flatMap(({ id, children = [] }) => [id, ...(expanded.value.has(id) ? getExpectedIds(children) : [])]);
    const loadAndReadIds = async () => {
      // The templates contain no buttons, so these belong to the component. Clicking them requests
      // again what failed earlier.
      for (const retry of list.querySelectorAll('button')) retry.click();
      // Going to the top and then to the end makes the list load more rows. One pass may not reach
      // the last block, which is why the expectation below polls.
      list.scrollTop = 0;
      await page.settle();
      list.scrollTop = list.scrollHeight;
      await page.settle();
      // Leaves out rows that are hidden or still being removed.
      const shown = [...list.querySelectorAll('.row')].filter(
        (each) => !each.closest('.kx-listview-item-remove, [hidden]'),
      );
      return shown.map(({ id }) => id);
    };
    // Comparing whole arrays also detects duplicates and a wrong order.
    await expect.poll(loadAndReadIds, { timeout: 10_000 }).toEqual(getExpectedIds(rows.value));
  },
);

it.each(['kx-list-view', 'kx-stream-list', 'kx-data-grid'])(
  '%s shows its rows although they are refreshed faster than the provider responds',
  async (tag) => {
    const data = new ArrayDataProvider([{ id: 'Cork' }], { keyAttributes: 'id' });
    const { fetchFirst, fetchByOffset } = data;
    // Each answer takes at least 100 ms, while a refresh comes every 20 ms. About five refreshes
    // therefore happen during a single request.
    data.fetchFirst = (parameters) => {
      const iterator = fetchFirst.call(data, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => pause(100).then(() => iterator.next()) }) };
    };
    data.fetchByOffset = (parameters) => pause(100).then(() => fetchByOffset.call(data, parameters));
    const refreshes = setInterval(() => data.dispatchEvent(new DataProviderRefreshEvent()), 20);
    // Stops the refreshes even if the expectation fails.
    onTestFinished(() => clearInterval(refreshes));
    const row = '<template slot="itemTemplate"><kx-bind-text value="[[$current.data.id]]"></kx-bind-text></template>';
    const isBound = page.bind(`<${tag} data="[[data]]">${row}</${tag}>`, { data });
    // Has to succeed while the refreshes continue; they are stopped only afterwards.
    await expect.poll(() => page.find(tag).textContent).toContain('Cork');
    clearInterval(refreshes);
    await isBound;
  },
);
