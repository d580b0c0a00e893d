/*
 * Checks in a real browser how a list view shows rows that have children: opening and closing
 * them, changing the data below them, recovering from failed loads. Inside the `describe` block,
 * `show` refills the shared `rows`, builds a new `provider` over them and puts a list on the page;
 * a later assignment to `rows.value` then acts as a data change. Rendering is asynchronous, so
 * tests wait, mostly with `settle`, before they compare the visible texts from `shownIn`. The last
 * two tests build their lists without `show`, from markup and on a plain `ul`.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { DataProviderRefreshEvent, type FetchListParameters } from 'kxs/kxdataprovider';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { ExpandedKeySet, KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { ListView } from 'kxs/kxlistview';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

interface Row {
  readonly id: string;
  readonly children?: readonly Row[];
}

/**
 * `groupOf('Clare')` yields an empty `children` array, whereas a leaf such as `{ id: 'Others' }`
 * has no `children` at all.
 */
const groupOf = (id: string, ...children: readonly string[]): Row => ({ id, children: children.map((id) => ({ id })) });

const page = useTestPage();
const { settle } = page;

// `Logger` is shared by all tests here, so a silenced `Logger.error` would otherwise stay silent
// in later ones.
afterEach(() => vi.restoreAllMocks());

type List = HTMLElementTagNameMap['kx-list-view'];

/** Returns the text of an item without the icon of a group. */
const textOf = (item: Element) => item.textContent.replace('chevron_right', '').trim();
/**
 * Collapsing a group hides the list of its rows but leaves them in the page, so the query alone
 * would also return rows that the user can't see.
 */
const shownIn = (list: List) =>
  [...list.querySelectorAll('.kx-listview-cell-element')].filter((item) => item.checkVisibility()).map(textOf);

describe('groups of rows', () => {
  const rows = observableArray<Row>([]);
  // Assigned by `show`, so a test has to call that before it can spy on the provider.
  let provider: ArrayTreeDataProvider<Row>;

  async function show(properties: Partial<List> = {}): Promise<List> {
    rows.value = [groupOf('Cork', 'Ballymore', 'Kerrigan'), groupOf('Kerry', 'Dingle'), { id: 'Others' }];
    provider = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
    const list = document.createElement('kx-list-view');
    const item = { renderer: ({ data }: { data: unknown }) => ({ insert: document.createTextNode(Object(data).id) }) };
    // `properties` comes last so that a test can replace even `data`, as the one with the legacy
    // tree source does.
    Object.assign(list, { data: provider, item, ...properties });
    page.host.append(list);
    await settle();
    return list;
  }

  it('expand and collapse by keyboard and by icon, unless a listener cancels that', async () => {
    const list = await show();
    const events: string[] = [];
    for (const type of ['kxBeforeExpand', 'kxExpand', 'kxCollapse'])
      list.addEventListener(type, () => events.push(type));
    await userEvent.tab();
    await userEvent.keyboard('{ArrowRight}');
    await settle();
    await userEvent.keyboard('{ArrowDown}');
    expect(shownIn(list)).toEqual(['Cork', 'Ballymore', 'Kerrigan', 'Kerry', 'Others']);
    expect([list.currentItem, list.expanded?.has('Cork')]).toEqual(['Ballymore', true]);
    await userEvent.click(list.querySelector('.kx-clickable-icon-nocontext') ?? list);
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Kerry', 'Others']);
    expect([events, list.expanded?.has('Cork')]).toEqual([['kxBeforeExpand', 'kxExpand', 'kxCollapse'], false]);
    // The group is collapsed again at this point, so the next click asks to expand it and the
    // canceled event must leave it closed.
    list.addEventListener('kxBeforeExpand', (event) => event.preventDefault());
    await userEvent.click(list.querySelector('.kx-clickable-icon-nocontext') ?? list);
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Kerry', 'Others']);
  });

  it('show changes to the rows below them', async () => {
    // With `addAll`, groups that arrive later are expanded too, which is why Killaloe is expected
    // below the new group Clare.
    const list = await show({ expanded: new ExpandedKeySet().addAll() });
    rows.value = [groupOf('Cork', 'Kerrigan', 'Mallow'), { id: 'Others' }, groupOf('Clare', 'Killaloe')];
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Kerrigan', 'Mallow', 'Others', 'Clare', 'Killaloe']);
    list.currentItem = 'Mallow';
    // Removes the current row Mallow. The current item must move to a row that still exists, here
    // its neighbor Kerrigan.
    rows.value = [groupOf('Cork', 'Kerrigan'), ...rows.value.slice(1)];
    await settle();
    expect(list.currentItem).toBe('Kerrigan');
    list.expanded = new ExpandedKeySet(['Clare']);
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Others', 'Clare', 'Killaloe']);
  });

  it('show their rows even if these are refreshed faster than they arrive', async () => {
    const list = await show();
    // Bound before the spy is installed; otherwise the mock would call itself.
    const getChildDataProvider = provider.getChildDataProvider.bind(provider);
    vi.spyOn(provider, 'getChildDataProvider').mockImplementation((key) => {
      const children = getChildDataProvider(key);
      const fetchFirst = children?.fetchFirst.bind(children);
      if (!children || !fetchFirst) return children;
      return Object.assign(children, {
        fetchFirst: (parameters: FetchListParameters) => {
          // Fires while the first rows are still held back for 20 ms, and again for each new
          // fetch. If every refresh simply discarded the running fetch, the rows would never show.
          setTimeout(() => provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['Cork']) })));
          const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
          const next = () => new Promise((resolve) => setTimeout(resolve, 20)).then(() => iterator.next());
          return { [Symbol.asyncIterator]: () => ({ next }) };
        },
      });
    });
    list.expanded = new ExpandedKeySet(['Cork']);
    // Every fetch schedules another refresh, so this polls for the rows instead of waiting for the
    // list to come to rest.
    await expect.poll(() => shownIn(list)).toEqual(['Cork', 'Ballymore', 'Kerrigan', 'Kerry', 'Others']);
    list.remove();
  });

  it('keep the state of rows that move to another group', async () => {
    const expanded = new ExpandedKeySet(['Cork', 'Kerry']);
    // Mallow is selected before a row with that key exists.
    const selected = new KeySetImpl<unknown>(['Mallow', 'Dingle']);
    const list = await show({ expanded, selected, selectionMode: 'multiple' });
    const mallow: Row = { id: 'Mallow', children: [{ id: 'Town Park' }] };
    rows.value = [{ id: 'Cork', children: [mallow, { id: 'Kerrigan' }] }, groupOf('Kerry', 'Dingle'), groupOf('Clare')];
    await settle();
    // `add` returns a new key set, and assigning it is what makes the list expand Mallow.
    list.expanded = expanded.add(['Mallow']);
    list.currentItem = 'Mallow';
    await settle();
    // Mallow moves from Cork to the top level, and Dingle from Kerry, which disappears, to Clare.
    // Clare isn't among the expanded keys, so Dingle is missing from the visible rows below.
    rows.value = [
      { id: 'Cork', children: [{ id: 'Kerrigan' }] },
      mallow,
      { id: 'Clare', children: [{ id: 'Dingle' }] },
    ];
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Kerrigan', 'Mallow', 'Town Park', 'Clare']);
    // `slice(2)` drops Cork and the top-level Mallow and keeps Clare, so Mallow is back below
    // Cork.
    rows.value = [{ id: 'Cork', children: [{ id: 'Kerrigan' }, mallow] }, ...rows.value.slice(2)];
    await settle();
    expect(shownIn(list)).toEqual(['Cork', 'Kerrigan', 'Mallow', 'Town Park', 'Clare']);
    // The visible texts are the same before and after this move, so the levels have to prove it:
    // Mallow is now at 2 and Town Park at 3, instead of 1 and 2.
    const levels = [...list.querySelectorAll('[aria-level]')].map(({ ariaLevel }) => ariaLevel);
    const keys = KeySetUtils.toArray(list.selected ?? new KeySetImpl());
    expect([list.currentItem, keys, levels]).toEqual(['Mallow', ['Mallow', 'Dingle'], ['1', '2', '2', '3', '1']]);
  });

  it('can come from a legacy tree source', async () => {
    const data = new JsonTreeDataSource([{ id: 'Cork', children: [{ id: 'Mallow' }] }, { id: 'Kerry' }]);
    const list = await show({ data, expanded: new ExpandedKeySet(['Cork']) });
    expect([shownIn(list), list.querySelector('ul')?.role]).toEqual([['Cork', 'Mallow', 'Kerry'], 'treegrid']);
  });

  it.each([
    ['their icon', '.kx-clickable-icon-nocontext'],
    ['the button in the error message', '[role=alert] button'],
  ])('can be expanded with %s after their rows could not be loaded', async (_name, opener) => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const list = await show();
    // Installed after `show` so that the first load can't use up the single failure. The second
    // attempt reaches the real method again.
    vi.spyOn(provider, 'getChildDataProvider').mockImplementationOnce(() => {
      throw new Error('Offline');
    });
    await userEvent.click(list.querySelector('.kx-clickable-icon-nocontext') ?? list);
    await settle();
    expect([shownIn(list), list.querySelector('.kx-expanding')]).toEqual([['Cork', 'Kerry', 'Others'], null]);
    await userEvent.click(list.querySelector(opener) ?? list);
    await settle();
    // Five rows are the three at the top level plus Ballymore and Kerrigan.
    expect([shownIn(list).length, list.querySelector('[role=alert]')]).toEqual([5, null]);
  });
});

it('turns markup into items, and restores it', async () => {
  const markup = '<li id="cork">Cork<ul><li>Mallow</li></ul></li><li class="last">Kerry</li>';
  const list = await page.show(
    `<kx-list-view selection-mode="single"><template slot="noData">None</template><ul>${markup}</ul></kx-list-view>`,
  );
  expect([shownIn(list), list.querySelector('ul')?.role]).toEqual([['Cork', 'Kerry'], 'treegrid']);
  await userEvent.click(list.querySelector('.last') ?? list);
  expect(list.querySelector('.kx-selected')?.textContent).toBe('Kerry');
  const inner = list.querySelector('ul');
  list.remove();
  await settle();
  // Compares the whole string, so any class, role or wrapper that the widget added and left behind
  // would fail here.
  expect(inner?.innerHTML).toBe(markup);
});

it('groups can also be expanded by code, and on a plain element by an array of keys', async () => {
  page.host.innerHTML = '<ul></ul>';
  const element = page.find('ul');
  // Twenty rows in Kerry make the content taller than the 200 pixels set below, so there is
  // something to scroll.
  const rows = observableArray([
    groupOf('Cork', 'Ballymore'),
    groupOf('Kerry', ...Array.from({ length: 20 }, (_, at) => `Dingle ${at}`)),
  ]);
  const widget = createWidget(ListView, element, {
    data: new ArrayTreeDataProvider(rows, { keyAttributes: 'id' }),
    item: { renderer: ({ data }) => Object(data).id },
    expanded: ['Cork'],
  });
  const scroller = widget.widget();
  scroller.style.height = '200px';
  await settle();
  const groups = () => [...element.children];
  const states = () => groups().map((group) => widget.GetState(group));
  expect(states()).toEqual(['expanded', 'collapsed']);
  // Passing an event makes this count as the user's action. For an array option, Cork is then
  // remembered as closed while the array itself stays `['Cork']`.
  for (const group of groups()) await widget.CollapseItem(group, new Event('click'));
  // The same rows in a new array count as a change. Cork must stay collapsed although the option
  // still lists it.
  rows.value = [...rows.value];
  await settle();
  expect([states(), widget.option('expanded')]).toEqual([['collapsed', 'collapsed'], ['Cork']]);
  for (const group of groups()) await widget.ExpandItem(group);
  expect(states()).toEqual(['expanded', 'expanded']);
  widget._scrollToGroupHeader(page.find('ul > li:nth-child(2)'));
  // The option follows the scroller with a delay, hence the wait. In the other direction, setting
  // the option to 0 below takes effect at once.
  await vi.waitFor(() => expect(widget.option('scrollTop')).toBe(scroller.scrollTop));
  expect([widget.option('currentItem'), scroller.scrollTop > 0]).toEqual(['Dingle 0', true]);
  widget.option('scrollTop', 0);
  expect(scroller.scrollTop).toBe(0);
  widget.destroy();
});
