/*
 * Mounts collection elements in a real browser and checks that the rows, the focused field or the
 * page itself stay where they are while an element is moved, hidden or gets changed rows. The
 * tests share one page helper and follow the same path: show the element, assign its data, wait
 * until it has settled, scroll or focus, measure, make one change, wait again and compare.
 * Measuring has to come after the first wait and before the change, since rendering still in
 * progress would otherwise look like movement. Tables of tags and changes are multiplied, so a new
 * entry in either table adds a case for each counterpart.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxdatagrid';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxpopup';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const actions = {
  'is moved within the page': async (list: HTMLElement) => {
    // Appending an element that is already in the document removes and inserts it in the same
    // task. The list therefore sees a disconnect directly followed by a connect, and the browser
    // drops its scroll offset.
    const box = document.createElement('div');
    page.host.append(box);
    box.append(list);
  },
  'leaves the page for a while': async (list: HTMLElement) => {
    // Unlike in the move above, timers and frames run while the list is detached, so work that the
    // list puts off after a disconnect has time to happen.
    list.remove();
    await new Promise((resolve) => setTimeout(resolve, 250));
    page.host.append(list);
  },
  'was hidden for a while': async (list: HTMLElement) => {
    // Without a box, the list measures zero pixels and loses its scroll offset, although it stays
    // connected to the document.
    list.style.display = 'none';
    await new Promise((resolve) => setTimeout(resolve, 250));
    // Goes back to the inline value that the test below sets. Clearing it would leave the display
    // to the style sheets.
    list.style.display = 'block';
  },
};

it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-waterfall-layout'].flatMap((tag) =>
    Object.entries(actions).map(([name, act]) => ({ tag, name, act })),
  ),
)('a $tag keeps its scroll position when it $name', async ({ tag, act }) => {
  const rows = Array.from({ length: 400 }, (_none, id) => ({ id }));
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  const fetched = vi.spyOn(data, 'fetchByOffset');
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
  );
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  // With 400 rows and 60 per fetch, a part of the rows is loaded at first. This makes the number
  // of rendered rows a useful measure: it would differ if the list started over.
  Object.assign(list, { data, scrollPolicyOptions: { fetchSize: 60 } });
  await page.settle();
  list.scrollTop = 500;
  // For the tree view, the DOM offset itself is used. The others also have to report it in their
  // scrollPosition property, which is polled because it may be updated later than the DOM.
  const getReportedTop = () => (tag === 'kx-tree-view' ? list.scrollTop : Reflect.get(list, 'scrollPosition')?.y);
  await expect.poll(getReportedTop).toBe(500);
  await nextFrame();
  await page.settle();
  const count = list.querySelectorAll('p').length;
  fetched.mockClear();
  await act(list);
  await page.settle();
  await expect.poll(() => list.scrollTop).toBe(500);
  // The same number of paragraphs as before shows that the list neither dropped rows that it had
  // rendered nor added more on its return.
  expect([getReportedTop(), list.querySelectorAll('p').length]).toEqual([500, count]);
});

it.each(['kx-list-view', 'kx-stream-list', 'kx-waterfall-layout'])(
  'a %s keeps its rows in place when others are added above, and reports the row at the top',
  async (tag) => {
    const rows = observableArray(Array.from({ length: 100 }, (_none, id) => ({ id })));
    await page.show(
      `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
    );
    const list = page.find(tag);
    Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
    // Loading everything at once keeps later fetches from adding rows, so a shift can only come
    // from the change that the test makes.
    Object.assign(list, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), scrollPolicy: 'loadAll' });
    await page.settle();
    list.scrollTop = 500;
    const keyAtTop = () => Reflect.get(list, 'scrollPosition')?.key;
    // Excludes both a missing key and row 0, which is at the top before the scrolling is noticed.
    // The key read next thus belongs to the scrolled position.
    await expect.poll(keyAtTop).toBeGreaterThan(0);
    const key = keyAtTop();
    const find = (text: unknown) => [...list.querySelectorAll('p')].find((each) => each.textContent === String(text));
    const topOf = (text: unknown) => Math.round(find(text)?.getBoundingClientRect().top ?? 0);
    const previousTop = topOf(key);
    // The negative ids don't clash with 0 to 99. Four rows now precede the row at the top, so the
    // list has to scroll further by their height for that row to keep its distance from the
    // window's edge.
    rows.value = [...[-1, -2, -3, -4].map((id) => ({ id })), ...rows.value];
    await page.settle();
    expect([topOf(key), keyAtTop()]).toEqual([previousTop, key]);
    // Now the row that the position refers to disappears. The list has to report another one that
    // is rendered. If it reported no key, find would look for the text "undefined" and match
    // nothing.
    rows.value = rows.value.filter(({ id }) => id !== key);
    await page.settle();
    await expect.poll(() => find(keyAtTop())).toBeDefined();
  },
);

interface Row {
  readonly id: number;
  readonly children?: readonly Row[];
}

/**
 * Ids 1000 to 1059 stay clear of the existing rows, since the ids serve as keys.
 */
const newRows = Array.from({ length: 60 }, (_none, id) => ({ id: 1000 + id }));
/**
 * The functions return the new rows, while undefined makes the test send a refresh event with
 * unchanged rows. In the move, rows 0 to 2 and 4 to 69 come before row 3, which takes it from
 * index 3 to index 69.
 */
const changes = {
  'many rows are added above': (rows: readonly Row[]) => [...newRows, ...rows],
  'its row moves far down': (rows: readonly Row[]) => [
    ...rows.slice(0, 3),
    ...rows.slice(4, 70),
    ...rows.slice(3, 4),
    ...rows.slice(70),
  ],
  'all rows are fetched again': undefined,
};

it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table'].flatMap((tag) =>
    Object.entries(changes).map(([name, change]) => ({ tag, name, change })),
  ),
)('a $tag keeps the focused field visible when $name', async ({ tag, change }) => {
  const rows = observableArray<Row>(Array.from({ length: 100 }, (_none, id) => ({ id })));
  const options = { keyAttributes: 'id' };
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><input :aria-label="[[item.data.id]]"></p></template></${tag}>`,
  );
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  const isTree = tag === 'kx-tree-view';
  const data = isTree ? new ArrayTreeDataProvider(rows, options) : new ArrayDataProvider(rows, options);
  // The table passes the value of the cell as data. Setting ariaLabel turns the number into a
  // string, which is why the field is looked up by '3' below.
  const renderer = ({ data: id }: CellContext) => Object.assign(document.createElement('input'), { ariaLabel: id });
  // The same properties go to every tag: the table renders its cells through the column, the
  // others use the template above.
  Object.assign(list, { data, columns: [{ field: 'id', renderer }] });
  await page.settle();
  const field = [...list.querySelectorAll('input')].find(({ ariaLabel }) => ariaLabel === '3');
  if (field) await userEvent.click(field);
  if (change) rows.value = change(rows.value);
  else data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  // Here the field may move, but it has to remain the same focused element and lie fully within
  // the list. If no field was found, the first comparison fails, as the active element is never
  // undefined.
  const [{ top = 0, bottom = 0 } = {}, view] = [field?.getBoundingClientRect(), list.getBoundingClientRect()];
  expect([document.activeElement === field, top >= view.top, bottom <= view.bottom]).toEqual([true, true, true]);
});

it('a list keeps the button of an open popup in place when rows are added above, even if the focus is elsewhere', async () => {
  const rows = observableArray(Array.from({ length: 20 }, (_none, id) => ({ id })));
  await page.show(`<main><kx-popup initial-focus="none">Notes</kx-popup><kx-list-view>
    <template slot="itemTemplate"><p><button type="button">Notes</button></p></template></kx-list-view></main>`);
  const [list, popup] = [page.find('kx-list-view'), page.find('kx-popup')];
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  list.data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  await page.settle();
  const button = list.querySelectorAll('button')[2] ?? page.host;
  const { top } = button.getBoundingClientRect();
  // The popup is opened by a call instead of a click, and initial-focus is "none", so the test
  // doesn't rely on focus to mark the button's row. The open popup is what ties the user to it.
  popup.open(button);
  rows.value = [...newRows, ...rows.value];
  await page.settle();
  expect([popup.isOpen(), Math.round(button.getBoundingClientRect().top)]).toEqual([true, Math.round(top)]);
  popup.close();
});

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list'])(
  'a %s keeps the focused field in place when its row moves to another group',
  async (tag) => {
    const rowsOf = (start: number) => Array.from({ length: 30 }, (_none, index) => ({ id: start + index }));
    // Takes row 100 out of 100 to 129. It is first placed at the end of group 1, directly above
    // the header of group 2.
    const [moved, ...others] = rowsOf(100);
    const groups = observableArray<Row>([
      { id: 1, children: [...others, ...(moved ? [moved] : [])] },
      { id: 2, children: rowsOf(200) },
    ]);
    await page.show(
      `<${tag}><template slot="itemTemplate" data-kx-as="item"><li><input :aria-label="[[item.data.id]]"></li></template></${tag}>`,
    );
    const list = page.find(tag);
    Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
    const data = new ArrayTreeDataProvider(groups, { keyAttributes: 'id' });
    // More than the 92 rows and headers that exist after the change, so the moved row isn't left
    // out for lack of a further fetch.
    const scrollPolicyOptions = { fetchSize: 200 };
    Object.assign(list, { data, expanded: new ExpandedKeySet([1, 2]), scrollPolicyOptions });
    await page.settle();
    const field = [...list.querySelectorAll('input')].find(({ ariaLabel }) => ariaLabel === '100');
    field?.scrollIntoView({ block: 'center' });
    await page.look();
    if (field) await userEvent.click(field);
    const before = field?.getBoundingClientRect().top;
    // Row 100 now follows the header of group 2 and rows 200 to 229, so it moves down by 31
    // places, from index 30 to 61. Rows 300 to 329 below it give the list room to scroll far
    // enough.
    groups.value = [
      { id: 1, children: others },
      { id: 2, children: [...rowsOf(200), ...(moved ? [moved] : []), ...rowsOf(300)] },
    ];
    await page.settle();
    expect(document.activeElement).toBe(field);
    // With a precision of 0, the positions may differ by less than half a pixel.
    expect(field?.getBoundingClientRect().top).toBeCloseTo(before ?? 0, 0);
  },
);

/**
 * The id names the row whose field gets the focus, and change returns the new rows.
 */
const smallChanges = {
  'its row moves down a little': {
    id: 5,
    // Rows 0 to 4 and 6 to 8 come first, so row 5 moves from index 5 to 8.
    change: (rows: readonly Row[]) => [...rows.slice(0, 5), ...rows.slice(6, 9), ...rows.slice(5, 6), ...rows.slice(9)],
  },
  // The list can't scroll further up while the first row is missing.
  'the first row is replaced': { id: 1, change: (rows: readonly Row[]) => [{ id: 100 }, ...rows.slice(1)] },
};

it.each(
  ['kx-list-view', 'kx-table', 'kx-data-grid'].flatMap((tag) =>
    Object.entries(smallChanges).map(([name, each]) => ({ tag, name, ...each })),
  ),
)('a $tag keeps the focused field in place when $name', async ({ tag, id: fieldId, change }) => {
  const rows = observableArray<Row>(Array.from({ length: 60 }, (_none, id) => ({ id })));
  const makeField = (id: unknown) => Object.assign(document.createElement('input'), { ariaLabel: String(id) });
  // The list view hands over the whole row and takes an object with the element in insert. The
  // other two hand over the value of the cell and take the element itself.
  const renderer = ({ data }: { readonly data: unknown }) =>
    tag === 'kx-list-view' ? { insert: makeField(Reflect.get(Object(data), 'id')) } : makeField(data);
  const list = document.createElement(tag);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  // One set of properties covers the three tags, which look for their renderer in different
  // places.
  Object.assign(list, { data, item: { renderer }, cell: { renderer }, columns: [{ field: 'id', renderer }] });
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  page.host.append(list);
  await page.settle();
  const field = [...list.querySelectorAll('input')].find(({ ariaLabel }) => ariaLabel === String(fieldId));
  field?.scrollIntoView({ block: 'center' });
  await page.settle();
  await userEvent.click(field ?? list);
  const before = field?.getBoundingClientRect().top ?? 0;
  rows.value = change(rows.value);
  await page.settle();
  expect(document.activeElement).toBe(field);
  expect(field?.getBoundingClientRect().top).toBeCloseTo(before, 0);
});

/**
 * The test scrolls to row 10, focuses row 13 and measures row 12, so the indexes here are chosen
 * around these. Row 1000 goes between rows 10 and 11, thus above the measured one. The focused row
 * moves from index 13 to 59. In the last change, the order 9, 10, 11 becomes 11, 9, 10, while row
 * 12 keeps its index.
 */
const changesAtEdge = {
  'the row at its upper edge is removed': (rows: readonly Row[]) => rows.toSpliced(10, 1),
  'a row is added below that at its upper edge': (rows: readonly Row[]) => rows.toSpliced(11, 0, { id: 1000 }),
  'its focused row moves far down': (rows: readonly Row[]) => [
    ...rows.slice(0, 13),
    ...rows.slice(14, 60),
    ...rows.slice(13, 14),
    ...rows.slice(60),
  ],
  'rows at its upper edge change places': (rows: readonly Row[]) => [
    ...rows.slice(0, 9),
    ...rows.slice(11, 12),
    ...rows.slice(9, 11),
    ...rows.slice(12),
  ],
};

/**
 * The selector in scrollTo below has to match the scrolling part of each of these, so a new tag
 * may need an entry there.
 */
const scrollingTags = ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-table', 'kx-data-grid'];

/** Shows a hundred rows in a list. The returned functions find the top of a row, and scroll to it. */
async function showScrollingList(tag: string) {
  const rows = observableArray<Row>(Array.from({ length: 100 }, (_none, id) => ({ id })));
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
  );
  const list = page.find(tag);
  // Table rows are lower than the others by default.
  Object.assign(list.style, {
    display: 'block',
    height: '300px',
    width: '300px',
    lineHeight: tag === 'kx-table' ? 4 : '',
  });
  // The rows have no children, so the tree provider delivers a flat list that suits the other
  // elements as well.
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(list, { data, columns: [{ field: 'id' }], scrollPolicyOptions: { fetchSize: 100 } });
  await page.settle();
  // Compares the whole text, which keeps row 1 apart from row 10. The list itself is the fallback,
  // so callers get an element in any case.
  const find = (id: number) =>
    [...list.querySelectorAll('p, td, .kx-datagrid-cell')].find((each) => each.textContent === String(id)) ?? list;
  const topOf = (id: number) => Math.round(find(id).getBoundingClientRect().top);
  const scrollTo = async (id: number) => {
    const scroller = page.find('.kx-treeview, kx-list-view, kx-stream-list, .kx-table-scroller, .kx-datagrid-databody');
    // Puts the top of the row 20 pixels above the scroller's upper edge, so that the edge cuts
    // through the row. With the row at 450 and the scroller at 100, it scrolls by 370 and the row
    // ends up at 80. The row has to be higher than 20 pixels to stay partly visible.
    scroller.scrollTop += topOf(id) - scroller.getBoundingClientRect().top + 20;
    await page.settle();
  };
  return { rows, find, topOf, scrollTo };
}

it.each(scrollingTags.flatMap((tag) => Object.entries(changesAtEdge).map(([name, change]) => ({ tag, name, change }))))(
  'a $tag stays in place when $name',
  async ({ tag, change }) => {
    const { rows, find, topOf, scrollTo } = await showScrollingList(tag);
    await scrollTo(10);
    await userEvent.click(find(13));
    const before = topOf(12);
    rows.value = change(rows.value);
    await page.settle();
    await expect.poll(() => topOf(12)).toBe(before);
  },
);

it.each(scrollingTags)('a %s stays in place when its focused row is removed out of view', async (tag) => {
  const { rows, find, topOf, scrollTo } = await showScrollingList(tag);
  // The click has to come before the scrolling, because clicking row 2 later would bring it back
  // into view.
  await userEvent.click(find(2));
  await scrollTo(10);
  const before = topOf(12);
  rows.value = rows.value.toSpliced(2, 1);
  await page.settle();
  // Waits for one more frame and then compares once. Polling would accept the first matching
  // moment and miss a jump that follows.
  await nextFrame();
  expect(topOf(12)).toBe(before);
});

/**
 * The callback runs before the frame is painted, and the timeout inside it runs in a later task,
 * when the work of that frame is done. Tests above can use this constant because their bodies run
 * after the module has been evaluated.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

// A spacer of 500 pixels precedes the list. Scrolling to 700 moves the list's start out of the
// window, while at 300 it is still below the upper edge. The empty height in the second group lets
// the list grow with its rows, so that the page scrolls instead of the list.
it.each([
  ...['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table', 'kx-data-grid'].map(
    (tag) => ({
      tag,
      place: 'whose start is out of view',
      scrollY: 700,
      options: {},
      height: '300px',
    }),
  ),
  ...['kx-list-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table'].map((tag) => ({
    tag,
    place: 'that scrolls with the page, and whose start is visible',
    scrollY: 300,
    options: { scrollPolicyOptions: { scroller: 'html' } },
    height: '',
  })),
])('a $tag $place does not scroll the page when rows are added', async ({ tag, scrollY, options, height }) => {
  const rows = observableArray<Row>(Array.from({ length: 60 }, (_none, id) => ({ id })));
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
  );
  const list = page.find(tag);
  const above = document.createElement('div');
  above.style.height = '500px';
  list.before(above);
  // The margin makes the page long enough to reach the scroll position. On a shorter page, the
  // browser would limit it to a smaller value.
  Object.assign(list.style, { display: 'block', height, width: '300px', marginBlockEnd: '2000px' });
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(list, { data, columns: [{ field: 'id' }], ...options });
  await page.settle();
  window.scrollTo({ top: scrollY, behavior: 'instant' });
  await nextFrame();
  await nextFrame();
  rows.value = [{ id: -1 }, { id: -2 }, ...rows.value];
  await page.settle();
  await nextFrame();
  expect(window.scrollY).toBe(scrollY);
});

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-waterfall-layout'])(
  'a %s returns to the row at its top when it gets another provider with the same rows',
  async (tag) => {
    const rows = Array.from({ length: 100 }, (_none, id) => ({ id }));
    await page.show(
      `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
    );
    const list = page.find(tag);
    Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
    // Creates a new provider on each call, so nothing but the keys connects the old rows with the
    // new ones.
    const provide = () => Object.assign(list, { data: new ArrayTreeDataProvider(rows, { keyAttributes: 'id' }) });
    provide();
    await page.settle();
    // offsetTop doesn't depend on how far the list is scrolled. Together with scrollTop, it shows
    // that the rows above take up the same space as before.
    const topOf = (id: string) =>
      Math.round([...list.querySelectorAll('p')].find(({ textContent }) => textContent === id)?.offsetTop ?? -1);
    list.scrollTop = 600;
    await nextFrame();
    await page.settle();
    const before = [list.scrollTop, topOf('20')];
    provide();
    await page.settle();
    await expect.poll(() => [list.scrollTop, topOf('20')]).toEqual(before);
  },
);
