/*
 * Puts a table and a data grid through a hundred rounds of random changes while the provider
 * answers with random delays, and checks that the rows on screen end up sorted. Each source, with
 * pages, a maximum or a tree, starts from one observable array, wrapped in providers as needed. A
 * round applies up to a few changes, reverses the sorting every second time, waits and then
 * compares the ids on screen with those computed directly from the array. The sign variable
 * mirrors the sort direction of the element, so it has to change together with the click on the
 * sort icon.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxdatagrid';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { ExpandAllKeySet } from 'kxs/kxkeyset';
import { computed, observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { reduceMotion } from '../datagrid/datagrid.testing.ts';
import { randomFrom } from '../testing/random.testing.ts';

const page = useTestPage();

interface Row {
  readonly id: string;
  readonly value: number;
  readonly children?: readonly Row[];
}

/** Number of rows on a page, and maximum number of rows without pages. */
const count = 8;

/**
 * Groups the rows by the remainder of their value divided by 3. The order 2, 0, 1 is sorted in
 * neither direction, so the groups have to be sorted as well. Their ids begin with "#" like those
 * of the rows, which lets getShownIds find both.
 */
const groupsOf = (rows: readonly Row[]): readonly Row[] =>
  [2, 0, 1].map((group) => ({
    id: `#group ${group}`,
    value: group,
    children: rows.filter(({ value }) => value % 3 === group),
  }));

it.each(
  ['kx-table', 'kx-data-grid'].flatMap((tag) => ['pages', 'a maximum', 'a tree'].map((source) => ({ tag, source }))),
)('a $tag with $source keeps its rows sorted while they change and answers are slow', async ({ tag, source }) => {
  reduceMotion();
  const random = randomFrom(7);
  let nextNumber = 0;
  // The number is increased before the value is computed, so row #0 ends in 1. Below a thousand
  // rows, these last digits differ, which keeps equal values from making the order ambiguous.
  const create = (): Row => ({ id: `#${nextNumber++}`, value: random(1000) * 1000 + nextNumber });
  const rows = observableArray(Array.from({ length: 20 }, create));
  const isTree = source === 'a tree';
  const options = { keyAttributes: 'id' };
  const provider = isTree
    ? new ArrayTreeDataProvider(
        computed(() => groupsOf(rows.value)),
        options,
      )
    : new ArrayDataProvider(rows, options);
  const wait = () => new Promise((resolve) => setTimeout(resolve, random(6)));
  // Keeps the original method before the spy replaces it. The replacement calls it with the
  // provider as this and delays each step of the iterator, so an answer can arrive after later
  // changes.
  const { fetchFirst } = provider;
  vi.spyOn(provider, 'fetchFirst').mockImplementation((parameters) => {
    const iterator = fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
    return { [Symbol.asyncIterator]: () => ({ next: () => wait().then(() => iterator.next()) }) };
  });
  const all =
    provider instanceof ArrayTreeDataProvider
      ? new FlattenedTreeDataProviderView(provider, { expanded: new ExpandAllKeySet() })
      : provider;
  const pages = source === 'pages' ? new PagingDataProviderView(all) : undefined;
  await pages?.setPage(0, { pageSize: count });
  const element = document.createElement(tag);
  // High enough to show the rows without scrolling: there are at most 26 plus three groups.
  Object.assign(element.style, { blockSize: '2000px', inlineSize: '380px' });
  Object.assign(element, {
    data: pages ?? all,
    columns: ['id', 'value'].map((field) => ({ field, headerText: field, sortable: 'enabled' })),
    header: { column: { sortable: 'enable' } },
    ...(source === 'a maximum' && { scrollPolicyOptions: { maxCount: count, maxRowCount: count, fetchSize: 3 } }),
  });
  page.host.append(element);
  await page.settle();

  let sign = -1;
  // The length checks keep the array between 11 and 26 rows. Without pages, the last step does
  // nothing.
  const steps: readonly (() => void)[] = [
    () => rows.value.length < 25 && rows.splice(random(rows.value.length), 0, create(), create()),
    () => rows.value.length > 12 && rows.splice(random(rows.value.length), 2),
    () => rows.splice(random(rows.value.length), 1, create()),
    () => {
      // Keeps the remainder by 3 and thus the group: a value of 7 becomes 1 plus a multiple of 3.
      const at = random(rows.value.length);
      rows.value = rows.value.map((row, index) =>
        index === at ? { ...row, value: (row.value % 3) + 3 * random(1e6) } : row,
      );
    },
    () => provider.dispatchEvent(new DataProviderRefreshEvent()),
    () => void pages?.setPage(random(3), { pageSize: count }),
  ];
  const sortRows = (unsorted: readonly Row[]) => unsorted.toSorted((one, other) => (one.value - other.value) * sign);
  // In a tree, the groups are sorted first and then the children within each group, without a
  // limit. Otherwise eight rows count, starting at the current page: page 2 covers indexes 16 to
  // 23.
  const getExpectedIds = () => {
    const sorted = isTree
      ? sortRows(groupsOf(rows.value)).flatMap((group) => [group, ...sortRows(group.children ?? [])])
      : sortRows(rows.value);
    const start = (pages?.getPage() ?? 0) * count;
    return sorted.slice(start, isTree ? undefined : start + count).map(({ id }) => id);
  };
  // Sorts the cells by their position on screen, since the order in the DOM may differ from it.
  const getShownIds = () =>
    [...element.querySelectorAll('td, .kx-datagrid-cell')]
      .filter(({ textContent }) => textContent.startsWith('#'))
      .map((cell) => ({ id: cell.textContent, top: cell.getBoundingClientRect().top }))
      .toSorted((one, other) => one.top - other.top)
      .map(({ id }) => id);
  for (let step = 0; step < 100; step++) {
    for (let changes = random(4); changes > 0; changes--) {
      steps[random(steps.length)]?.();
      // Some changes follow one another without a pause, so they also overlap with fetches that
      // are still running.
      if (random(2) === 0) await wait();
    }
    if (step % 2 === 0) {
      sign = -sign;
      // The second icon belongs to the value column. Its first click sorts in ascending order,
      // matching the sign, which has just become 1.
      const icons = element.querySelectorAll<HTMLElement>('.kx-table-sort-icon-container, .kx-datagrid-sort-icon');
      icons[1]?.click();
    }
    await page.settle();
    // The step number is part of both arrays, so a failure shows the round in which it happened.
    const check = () => expect([step, ...getShownIds()]).toEqual([step, ...getExpectedIds()]);
    await vi.waitFor(check, { interval: 5, timeout: 5000 });
  }
});
