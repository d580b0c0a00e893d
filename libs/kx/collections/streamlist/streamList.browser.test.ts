/*
 * Runs the stream list as a custom element in a browser, so that layout, scrolling, focus and
 * timing take part in the results. Most tests put a list on the page with `show`, change its data,
 * properties or scroll position, wait with `page.settle()`, and compare the texts of the rows in
 * the DOM with the ids of the entries. Where the order of events matters, spies on the data
 * providers delay a fetch, reject it or change the rows while it runs.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { ExpandAllKeySet, ExpandedKeySet } from 'kxs/kxkeyset';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxhighlighttext';
import 'kxs/kxstreamlist';
import { Deferred } from '../../kernel/deferred.ts';

type List = HTMLElementTagNameMap['kx-stream-list'];

/**
 * Both the flat and the grouped tests use this shape. An entry without `children` is a plain row.
 */
interface Entry {
  readonly id: string;
  readonly children?: readonly Entry[];
}

const page = useTestPage();
/**
 * The ids follow from the position, so the expected order can be computed: `entries(3, 'A')` gives
 * A0, A1 and A2.
 */
const entries = (count: number, prefix = ''): Entry[] =>
  Array.from({ length: count }, (_none, index) => ({ id: `${prefix}${index}` }));
const idsOf = (rows: readonly Entry[]) => rows.map(({ id }) => id);
const provide = (rows: ConstructorParameters<typeof ArrayDataProvider>[0]) =>
  new ArrayDataProvider(rows, { keyAttributes: 'id' });
const provideTree = (rows: ConstructorParameters<typeof ArrayTreeDataProvider<object>>[0]) =>
  new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
/**
 * Children carry the id of their group as a prefix, so that keys are unique in the whole tree:
 * `groups(2)` has A with A0 and A1, B with B0 and B1, and so on.
 */
const groups = (size: number) => ['A', 'B', 'C'].map((id) => ({ id, children: entries(size, id) }));

/**
 * The tags are joined without white space, because the tests compare the text of a row exactly.
 * The button gives the keyboard tests something to reach inside a row.
 */
const markup = (label: string) => `<kx-stream-list aria-label="${label}">
  <template slot="itemTemplate" data-kx-as="item"
    ><kx-bind-text value="[[item.data.id]]"></kx-bind-text><button>Call</button></template>
</kx-stream-list>`;

/** Shows a list that gets its height before its rows, as with a style sheet. */
async function show(data: unknown, properties: Partial<List> = {}): Promise<List> {
  await page.show(markup('Feed'));
  const list = page.find('kx-stream-list');
  // The fixed height makes the list scroll in itself, and limits how many rows have room at first.
  list.style.height = '300px';
  Object.assign(list, { data, ...properties });
  await page.settle();
  return list;
}

/**
 * A single query for both classes returns the rows in document order, so groups and their children
 * stay in the order in which they are shown.
 */
const rowsIn = (list: Element) => [
  ...list.querySelectorAll<HTMLElement>('.kx-stream-list-item, .kx-stream-list-group'),
];
/**
 * Removes the label of the button. Only the first match is replaced, which is enough for one
 * button per row.
 */
const textsIn = (list: Element) => rowsIn(list).map((row) => row.textContent.replace('Call', ''));
/**
 * Undefined if no row has that text, because `indexOf` then gives -1.
 */
const rowOf = (list: Element, id: string) => rowsIn(list)[textsIn(list).indexOf(id)];
/**
 * The distance from the top edge of the scroller down to the row, in whole pixels. It's negative
 * for a row that begins above the edge: 95 in a scroller at 100 gives -5.
 */
const offsetIn = (scroller: Element, row: Element | undefined) =>
  Math.round((row?.getBoundingClientRect().top ?? 0) - scroller.getBoundingClientRect().top);

async function scrollToEnd(scroller: Element, isLoaded: () => boolean): Promise<void> {
  // Each block that arrives makes the content higher and moves its end away, so every attempt
  // scrolls again. `isLoaded` runs after each scroll, and some tests use it to change the data at
  // that moment.
  await vi.waitUntil(() => {
    scroller.scrollTop = scroller.scrollHeight;
    return isLoaded();
  });
  await page.settle();
}

// Some spies sit on prototypes or on the shared `Logger`, and would reach into the next test if
// one failed before it could restore them.
afterEach(() => vi.restoreAllMocks());

describe('a stream list', () => {
  it('loads more rows only as the user scrolls', async () => {
    const list = await show(provide(entries(60)), { scrollPolicyOptions: { fetchSize: 7 } });
    // 21 would be three blocks of 7, so at most two full blocks may be there before anybody
    // scrolls.
    expect(rowsIn(list).length).toBeLessThan(21);
    expect(list.querySelectorAll('.kx-stream-list-skeleton')).toHaveLength(3);
    await scrollToEnd(list, () => rowsIn(list).length === 60);
    expect(textsIn(list)).toEqual(idsOf(entries(60)));
    expect(list.querySelector('.kx-stream-list-skeleton')).toBe(null);
  });

  // 30 is no multiple of 7: four blocks give 28 rows, and the fifth has to be cut after two.
  it.each([
    ['no more than the maximum number of rows', { scrollPolicyOptions: { fetchSize: 7, maxCount: 30 } } as const, 30],
    ['all rows without scrolling', { scrollPolicy: 'loadAll' } as const, 60],
  ])('shows %s', async (_name, properties, count) => {
    const list = await show(provide(entries(60)), properties);
    await scrollToEnd(list, () => rowsIn(list).length >= count);
    // The wait above is content with more rows than expected, but here the number has to be exact.
    // No skeleton may announce rows that won't come.
    expect([rowsIn(list).length, list.querySelector('.kx-stream-list-skeleton')]).toEqual([count, null]);
  });

  it('shows added rows, and drops removed ones', async () => {
    const rows = observableArray(entries(5));
    const list = await show(provide(rows));
    rows.unshift({ id: 'new' });
    rows.push({ id: 'last' });
    // After the two additions the rows are new, 0, 1, 2, 3, 4 and last, so this removes row 1. The
    // list gets all three changes before the test waits.
    rows.splice(2, 1);
    await page.settle();
    expect(textsIn(list)).toEqual(['new', '0', '2', '3', '4', 'last']);
  });

  it('accepts new data at any time, and does not stay busy', async () => {
    const list = await show(provide(entries(60)));
    list.data = provide(entries(30, 'old'));
    // Only a microtask passes between the two providers, without waiting for the page to settle.
    // No row of the first one may turn up later.
    await Promise.resolve();
    list.data = provide(entries(3, 'new'));
    expect(await page.settle()).toBe(true);
    expect(textsIn(list)).toEqual(idsOf(entries(3, 'new')));
    // Null isn't a data provider, so the list goes back to its state before the first rows: no
    // rows, and a label that says that it's loading.
    list.data = null;
    expect([await page.settle(), rowsIn(list)]).toEqual([true, []]);
    expect(page.find('[role="list"]').ariaLabel).toBe('Loading');
  });

  it('misses no row if others are added while it loads more', async () => {
    const rows = observableArray(entries(40));
    const list = await show(provide(rows), { scrollPolicyOptions: { fetchSize: 7 } });
    let count = 0;
    await scrollToEnd(list, () => {
      // Each of the first five attempts puts a row at the front just after scrolling, which shifts
      // the offsets of all others by one. In the end there must be 40 + 5 rows.
      if (count < 5) rows.unshift({ id: `new${count++}` });
      return rowsIn(list).length === 45;
    });
    expect(textsIn(list)).toEqual(idsOf(rows.value));
  });

  // Some browsers keep visible rows in place themselves, unless the application turns that off.
  it('loads all rows as the user scrolls, even if rows move and arrive faster than the provider responds', async () => {
    const rows = observableArray(entries(40));
    const data = provide(rows);
    const list = await show(data, { scrollPolicyOptions: { fetchSize: 7 } });
    // Bound before the spy replaces it, so that the mock can call the real method instead of
    // itself.
    const fetchByOffset = data.fetchByOffset.bind(data);
    let count = 0;
    const fetched = vi.spyOn(data, 'fetchByOffset').mockImplementation(async (parameters) => {
      const before = await fetchByOffset(parameters);
      const [first, second, ...others] = rows.value;
      // Between reading and responding, the first two rows change places and a new one comes
      // before the rest, so a block that was read before no longer fits the offsets.
      if (first && second) rows.value = [second, first, { id: `new${count++}` }, ...others];
      await new Promise((resolve) => setTimeout(resolve, 10));
      // The responses alternate if the calls follow one another: the first makes `count` 1 and
      // reads again after the change, the second makes it 2 and returns the outdated block.
      return count % 2 === 0 ? before : fetchByOffset(parameters);
    });
    await scrollToEnd(list, () => rowsIn(list).length >= 40);
    // As long as the mock is active, each fetch adds another row and the total keeps growing. Only
    // with the real method back can the list catch up, and the length is read anew at each
    // attempt.
    fetched.mockRestore();
    await scrollToEnd(list, () => rowsIn(list).length >= rows.value.length);
    await expect.poll(() => textsIn(list)).toEqual(idsOf(rows.value));
  });

  // With `auto`, a browser that supports it holds the rows itself. With `none`, the list has to
  // correct the scroll position.
  it.each(['auto', 'none'])(
    'keeps the visible rows in place when others are added (overflow-anchor: %s)',
    async (overflowAnchor) => {
      const rows = observableArray(entries(60));
      const list = await show(provide(rows), { scrollPolicyOptions: { fetchSize: 60 } });
      Object.assign(list.style, { overflowAnchor });
      // Away from the very top, because there new rows are meant to become visible. All 60 rows
      // come in one block, so no later fetch disturbs the measurement.
      list.scrollTop = 1000;
      // The same element is measured before and after. If the list replaced it, it would be
      // detached and its offset would be wrong, so this also checks that rows keep their elements.
      const row = rowsIn(list).find((each) => offsetIn(list, each) > 0);
      const before = offsetIn(list, row);
      rows.unshift({ id: 'new1' }, { id: 'new2' });
      await vi.waitUntil(() => rowsIn(list).length === 62);
      await expect.poll(() => offsetIn(list, row)).toBe(before);
    },
  );

  it('says that it is empty, and can try again after a failure', async () => {
    // The failures are deliberate, so their messages are kept out of the output.
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const rows = entries(20);
    const data = provide(rows);
    // Only the first call gets an iterator that rejects. The retry reaches the real method, which
    // makes two calls in all.
    const fetch = vi.spyOn(data, 'fetchFirst').mockImplementationOnce(() => ({
      [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }),
    }));
    const list = await show(data, { scrollPolicyOptions: { fetchSize: 10 } });
    expect(page.find('[role="alert"]').textContent).toContain('Couldn’t load all data.');
    // The first block comes from `fetchFirst`, so the retry can show 10 rows while every further
    // block fails.
    const read = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('Offline'));
    await userEvent.click(page.find('[role="alert"] button'));
    await page.settle();
    expect([rowsIn(list).length, fetch.mock.calls.length]).toEqual([10, 2]);
    await scrollToEnd(list, () => list.querySelector('[role="alert"]') !== null);
    // A failure further down must leave the rows that are already loaded.
    expect(rowsIn(list)).toHaveLength(10);
    read.mockRestore();
    await userEvent.click(page.find('[role="alert"] button'));
    await page.settle();
    expect(textsIn(list)).toEqual(idsOf(rows));
    expect((await show(provide([]))).textContent).toContain('Nothing to show');
  });
});

describe('the groups of a stream list', () => {
  it('can be expanded and collapsed by a tap and by the application', async () => {
    const list = await show(provideTree(groups(2)), { expanded: new ExpandedKeySet(['A']) });
    expect(textsIn(list)).toEqual(['A', 'A0', 'A1', 'B', 'C']);
    // The index counts groups only, so 1 is B although the children of A stand between them.
    await userEvent.click(page.find('.kx-stream-list-group', 1));
    await page.settle();
    expect(textsIn(list)).toEqual(['A', 'A0', 'A1', 'B', 'B0', 'B1', 'C']);
    // The set that the list hands back must be a complete key set, which the application can go on
    // changing.
    expect([...(list.expanded ?? new ExpandedKeySet()).clear().add(['A', 'B']).values()]).toEqual(['A', 'B']);
    // Replacing the whole set has to collapse A and B as well as expand C.
    list.expanded = new ExpandedKeySet(['C']);
    await page.settle();
    expect(textsIn(list)).toEqual(['A', 'B', 'C', 'C0', 'C1']);
    const { violations } = await run(list, { runOnly: ['wcag2a', 'wcag2aa'] });
    // A failed check shows the rule and the first element concerned, instead of just a number.
    expect(violations.map(({ id, nodes }) => `${id} ${nodes[0]?.html}`)).toEqual([]);
  });

  it('show all their rows before the next group, however many there are', async () => {
    const list = await show(provideTree(groups(30)), { scrollPolicyOptions: { fetchSize: 10 } });
    expect(textsIn(list)).toEqual(['A', 'B', 'C']);
    // This set contains every key, so all three groups expand together, and each needs several
    // blocks of 10 for its 30 children.
    list.expanded = new ExpandAllKeySet();
    await page.settle();
    expect(textsIn(list).slice(0, 3)).toEqual(['A', 'A0', 'A1']);
    // 3 groups and 3 × 30 children.
    await scrollToEnd(list, () => rowsIn(list).length === 93);
    expect(textsIn(list)).toEqual(groups(30).flatMap(({ id, children }) => [id, ...idsOf(children)]));
  });

  it('collapse again if their rows could not be loaded', async () => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    await show(provideTree(groups(2)));
    // The spy is set once the groups are on the page, so the call that fails is the one for the
    // children of A.
    const fetchChildren = vi.spyOn(ArrayDataProvider.prototype, 'fetchFirst').mockImplementationOnce(() => ({
      [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }),
    }));
    await userEvent.click(page.find('.kx-stream-list-group', 0));
    await page.settle();
    // One call means that the list didn't try again by itself. The user can do so by expanding the
    // group once more.
    expect([fetchChildren.mock.calls.length, page.find('.kx-stream-list-group', 0).ariaExpanded]).toEqual([1, 'false']);
  });
});

describe('two lists in one scroller', () => {
  // Neither list scrolls by itself here: both get the surrounding element as their scroller.
  // Setting the HTML replaces the lists of an earlier call, so a second call starts with new
  // elements.
  async function showTwo(scrollPositions: readonly (List['scrollPosition'] | undefined)[] = []) {
    page.host.innerHTML = `<div id="both">${markup('Coming')}<h2>Past</h2>${markup('Past')}</div>`;
    const scroller = page.find('#both');
    Object.assign(scroller.style, { height: '300px', overflow: 'auto' });
    const lists = [page.find('kx-stream-list', 0), page.find('kx-stream-list', 1)] as const;
    for (const [index, list] of lists.entries()) {
      Object.assign(list, {
        data: provide(entries(500, 'ab'[index])),
        scrollPolicyOptions: { fetchSize: 7, scroller },
        scrollPosition: scrollPositions[index] ?? { y: 0 },
      });
    }
    await page.settle();
    return { scroller, lists };
  }

  it('load more rows as the user scrolls, but not all at once', async () => {
    const { scroller, lists } = await showTwo();
    const count = () => lists.map((list) => rowsIn(list).length);
    expect(count()).toEqual([7, 7]);
    for (let step = 0; step < 10; step++) {
      scroller.scrollTop += 200;
      // Scroll events are sent with the next frame, so without waiting for one the lists might not
      // have noticed the movement yet.
      await new Promise(requestAnimationFrame);
      await page.settle();
    }
    for (const each of count()) {
      expect(each).toBeGreaterThan(7);
      // A list without a scroll area of its own could take all 500 rows for visible. The upper
      // limit would reveal that.
      expect(each).toBeLessThan(100);
    }
  });

  it('restore the row at the top', async () => {
    const { scroller, lists } = await showTwo();
    for (let step = 0; step < 20; step++) {
      scroller.scrollTop += 200;
      await new Promise(requestAnimationFrame);
      await page.settle();
    }
    // The position is reported some time after scrolling, so the test waits until the property has
    // caught up.
    await vi.waitUntil(() => lists[0].scrollPosition?.y === scroller.scrollTop);
    // The row at the top is the last one that begins at the edge or above it. It may belong to
    // either list.
    const top = rowsIn(scroller).findLast((row) => offsetIn(scroller, row) <= 0);
    const [text, offset] = [top?.textContent, offsetIn(scroller, top)];
    const restored = await showTwo(lists.map(({ scrollPosition }) => scrollPosition));
    // Gives undefined as long as the row isn't loaded, so polling goes on until it's both there
    // and in its place.
    const findOffset = () => {
      const row = rowsIn(restored.scroller).find(({ textContent }) => textContent === text);
      return row && offsetIn(restored.scroller, row);
    };
    await expect.poll(findOffset).toBe(offset);
  });
});

// With 6 rows of 80 pixels, the content is 480 high and can scroll by 180 in a list of 300. Row 2
// begins at 160, so the wanted 170 is just within reach, but only once the rows have their height.
it.each([6, 60])('restores a position among %i rows even if they get their height late', async (count) => {
  const sheet = new CSSStyleSheet();
  // The height depends on a class that the element gets when it's complete, so rows grow after
  // they have been drawn.
  sheet.replaceSync('kx-highlight-text.kx-complete { display: block; block-size: 80px }');
  document.adoptedStyleSheets.push(sheet);
  // Also runs if the test fails. Otherwise, the style sheet would change the heights in later
  // tests.
  onTestFinished(() => void document.adoptedStyleSheets.pop());
  page.host.innerHTML = `<kx-stream-list><template slot="itemTemplate" data-kx-as="item"
    ><kx-highlight-text text="[[item.data.id]]"></kx-highlight-text></template></kx-stream-list>`;
  const list = page.find('kx-stream-list');
  Object.assign(list.style, { height: '300px', overflowAnchor: 'none' });
  Object.assign(list, { data: provide(entries(count)), scrollPosition: { key: '2', offsetY: 10 } });
  await page.settle();
  // An `offsetY` of 10 means that the row begins 10 pixels above the edge.
  await expect.poll(() => offsetIn(list, rowsIn(list)[2])).toBe(-10);
});

describe('with the keyboard', () => {
  it('the user can move between rows, into a row and out of the list', async () => {
    const list = await show(provideTree(groups(2)));
    const [before, after] = ['Before', 'After'].map((text) =>
      Object.assign(document.createElement('button'), { textContent: text }),
    );
    if (before) page.host.prepend(before);
    if (after) page.host.append(after);
    before?.focus();
    const focused = () => document.activeElement?.textContent.replace('Call', '');
    // Tab reaches the list, which passes the focus on to its first row.
    await userEvent.tab();
    expect([focused(), document.activeElement?.className]).toEqual([
      'A',
      expect.stringContaining('kx-focus-highlight'),
    ]);
    await userEvent.keyboard('{ArrowRight}');
    // The children must be on the page before the arrow key can move to one.
    await page.settle();
    await userEvent.keyboard('{ArrowDown}');
    expect(focused()).toBe('A0');
    await userEvent.keyboard('{F2}');
    expect(document.activeElement).toBe(rowOf(list, 'A0')?.querySelector('button'));
    await userEvent.keyboard('{Escape}');
    expect(focused()).toBe('A0');
    // From a row, Tab has to leave the list at once, without stopping at the buttons or the other
    // rows.
    await userEvent.tab();
    expect(focused()).toBe('After');
    await userEvent.tab({ shift: true });
    // Focuses the row directly, so that the way back also begins at a row and not at the list.
    rowOf(list, 'A0')?.focus();
    await userEvent.tab({ shift: true });
    expect(focused()).toBe('Before');
  });

  it('the next row gets the focus when the focused one is removed', async () => {
    const rows = observableArray(entries(5));
    const list = await show(provide(rows));
    await userEvent.click(rowOf(list, '2') ?? list);
    rows.splice(2, 1);
    await page.settle();
    // Row 3 has moved to the place of the removed one.
    expect(document.activeElement).toBe(rowOf(list, '3'));
  });
});

describe('a stream list whose rows arrive late', () => {
  // Makes the children of one group fail each time they're fetched, while other groups and other
  // trees load as usual.
  const fail = (tree: object, key: string) => {
    const { getChildDataProvider } = ArrayTreeDataProvider.prototype;
    const spy = vi.spyOn(ArrayTreeDataProvider.prototype, 'getChildDataProvider');
    // It can't be an arrow function, because the spy sits on the prototype and needs `this` to
    // tell the trees apart.
    return spy.mockImplementation(function (this: ArrayTreeDataProvider<object>, parentKey) {
      const provider = getChildDataProvider.call(this, parentKey);
      if (this === tree && parentKey === key && provider) {
        vi.spyOn(provider, 'fetchFirst').mockReturnValue({
          [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }),
        });
      }
      return provider;
    });
  };

  it('shows groups that are expanded while the first rows are being fetched', async () => {
    const tree = provideTree(groups(2));
    const iterator = tree.fetchFirst({ size: 2 })[Symbol.asyncIterator]();
    const secondBlock = new Deferred<void>();
    const next = vi.fn(async () => {
      // The current call is already counted, so it's the second one that waits. By then A and B
      // have been delivered, and C is still to come.
      if (next.mock.calls.length === 2) await secondBlock.promise;
      return iterator.next();
    });
    vi.spyOn(tree, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
    await page.show(markup('Feed'));
    const list = page.find('kx-stream-list');
    // With this policy, the second block is requested without scrolling.
    Object.assign(list, { data: tree, scrollPolicy: 'loadAll' });
    await vi.waitUntil(() => next.mock.calls.length === 2);
    list.expanded = new ExpandedKeySet(['B']);
    secondBlock.resolve();
    await page.settle();
    list.expanded = new ExpandedKeySet(['B', 'C']);
    await page.settle();
    expect(textsIn(list)).toEqual(['A', 'B', 'B0', 'B1', 'C', 'C0', 'C1']);
  });

  it.each(['before', 'after'])(
    'collapses only the group that fails to load, if it was expanded %s the first fetch',
    async (time) => {
      vi.spyOn(Logger, 'error').mockImplementation(() => {});
      const tree = provideTree(groups(1));
      fail(tree, 'A');
      const expanded = new ExpandedKeySet(['A', 'B']);
      const list = await show(tree, time === 'before' ? { expanded } : {});
      // If the list was shown with this set, it's now set again, which asks for A once more.
      // Either way, A must end up collapsed while B keeps its child.
      list.expanded = expanded;
      await page.settle();
      expect([textsIn(list), list.expanded?.has('A')]).toEqual([['A', 'B', 'B0', 'C'], false]);
    },
  );

  it('does not keep the page busy when it is removed while changes are pending', async () => {
    const rows = observableArray(entries(40));
    const list = await show(provide(rows), { scrollPolicyOptions: { fetchSize: 7 } });
    list.data = provide(rows);
    // From here on, nothing waits until the list is removed, so the new provider, the added rows
    // and the scrolling are all still pending then.
    await Promise.resolve();
    rows.unshift({ id: 'new' });
    list.scrollTop = list.scrollHeight;
    rows.push({ id: 'last' });
    list.remove();
    expect(await page.settle()).toBe(true);
  });

  it('does not keep the page busy when it is removed while rows arrive during a fetch', async () => {
    const rows = observableArray(entries(40));
    const data = provide(rows);
    const iterator = data.fetchFirst({ size: 7 })[Symbol.asyncIterator]();
    // The second call gets a promise that isn't ever settled, so the page can only become idle if
    // removing the list ends its busy state.
    const next = vi.fn(() => (next.mock.calls.length < 2 ? iterator.next() : new Promise<never>(() => {})));
    vi.spyOn(data, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
    await page.show(markup('Feed'));
    const list = Object.assign(page.find('kx-stream-list'), { data, scrollPolicyOptions: { fetchSize: 7 } });
    await vi.waitUntil(() => next.mock.calls.length === 2);
    rows.unshift({ id: 'new' });
    list.remove();
    expect(await page.settle()).toBe(true);
  });
});
