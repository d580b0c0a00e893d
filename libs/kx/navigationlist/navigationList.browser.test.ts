/*
 * Runs tab bars and navigation lists in a real browser and checks their events, selection, focus
 * and accessibility. `record` collects events and followed links in one array, so that the tests
 * can compare their order as well. Most tests draw a list on the test page, act on it with the
 * mouse or keyboard and compare the array with the list's state. Where data changes, they wait
 * with `settle` before they look at the result.
 */
import axe from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import 'kxs/kxmenu';
import { NavigationList } from 'kxs/kxnavigationlist';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

type Bar = HTMLElementTagNameMap['kx-tab-bar'];
type List = HTMLElementTagNameMap['kx-navigation-list'];

/**
 * Clare's "#" doesn't count as an address, so following this tab records no hash. The other two
 * record "#a" and "#b".
 */
const bar =
  '<kx-tab-bar><ul><li id="a"><a href="#a">Aran</a></li><li id="b"><a href="#b">Burren</a></li><li id="c"><a href="#">Clare</a></li></ul></kx-tab-bar>';

/** Records events and the addresses of clicked links, without following the links. */
function record(list: HTMLElement, ...types: readonly string[]): unknown[] {
  const events: unknown[] = [];
  for (const type of types) {
    list.addEventListener(type, (event) => {
      // Events about one item carry its key, while `selectionChanged` carries the new value. One
      // expression reads both.
      if (event instanceof CustomEvent) events.push([type, event.detail.key ?? event.detail.value]);
    });
  }
  // The host is an ancestor of the list, so this listener runs after the list's own handling. A
  // click whose default the list has prevented is not recorded. Preventing the rest keeps the test
  // page from navigating.
  page.host.addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest('a');
    if (!event.defaultPrevented && link) events.push(link.hash);
    event.preventDefault();
  });
  return events;
}

const linkOf = (name: string) => {
  const link = [...page.host.querySelectorAll('a')].find(({ textContent }) => textContent.includes(name));
  if (!link) throw new Error(`There is no ${name}`);
  return link;
};

const findViolations = async () => (await axe.run(page.host)).violations.map(({ id }) => id);

describe('a tab', () => {
  it('follows its link and is selected when clicked, unless a listener prevents the selection', async () => {
    const tabs = await page.show(bar);
    const events = record(tabs, 'kxBeforeSelect', 'kxBeforeDeselect', 'kxDeselect', 'selectionChanged');
    const items: unknown[] = [];
    tabs.addEventListener('selectionChanged', (event) => {
      if (event instanceof CustomEvent) items.push(event.detail.item);
    });
    await userEvent.click(linkOf('Burren'));
    await userEvent.click(linkOf('Clare'));
    // The selection comes before the link in each click. Selecting Clare asks about leaving Burren
    // first, and `kxDeselect` comes only once the new selection is written.
    expect(events).toEqual([
      ['kxBeforeSelect', 'b'],
      ['selectionChanged', 'b'],
      '#b',
      ['kxBeforeDeselect', 'b'],
      ['kxBeforeSelect', 'c'],
      ['selectionChanged', 'c'],
      ['kxDeselect', 'b'],
    ]);
    expect(items).toEqual([page.find('#b'), page.find('#c')]);
    events.length = 0;
    tabs.addEventListener('kxBeforeSelect', (event) => event.preventDefault());
    await userEvent.click(linkOf('Aran'));
    // The refusal comes from `kxBeforeSelect`, so `kxBeforeDeselect` has already been triggered.
    // The link isn't followed either, which is why "#a" is missing.
    expect([events, tabs.selection]).toEqual([
      [
        ['kxBeforeDeselect', 'c'],
        ['kxBeforeSelect', 'a'],
      ],
      'c',
    ]);
    expect(await findViolations()).toEqual([]);
  });

  it('leaves clicks with the Ctrl key to the browser if it has an address', async () => {
    const tabs = await page.show(bar);
    const events = record(tabs);
    linkOf('Burren').dispatchEvent(new MouseEvent('click', { ctrlKey: true, bubbles: true, cancelable: true }));
    expect([events, tabs.selection]).toEqual([['#b'], null]);
    // Without an address there is nothing for the browser to open, so the Ctrl key makes no
    // difference and the tab is selected.
    linkOf('Clare').dispatchEvent(new MouseEvent('click', { ctrlKey: true, bubbles: true, cancelable: true }));
    expect([events, tabs.selection]).toEqual([['#b'], 'c']);
  });

  it('can be selected through the `selection` property, unless it is not selectable or a listener prevents it', async () => {
    const tabs = await page.show(bar, { item: { selectable: ({ key }) => key !== 'a' } });
    page.find('#c').classList.add('kx-disabled');
    // The class is only read while an item is being drawn, so the list must draw its items again
    // to notice it.
    tabs.refresh();
    const events = record(tabs, 'kxBeforeSelect', 'kxDeselect');
    tabs.selection = 'b';
    // Of these three assignments only the first has an effect: the second repeats the key, and the
    // third names an item that isn't selectable.
    tabs.selection = 'b';
    tabs.selection = 'a';
    // Clare is marked as disabled, and `force` skips the wait for an element that can be used.
    await userEvent.click(linkOf('Clare'), { force: true });
    expect([events, tabs.selection]).toEqual([[['kxBeforeSelect', 'b'], '#b'], 'b']);
    tabs.selection = null;
    // Skips the two entries that were checked above. Setting null triggers `kxDeselect` without
    // asking about a new item.
    expect([events.slice(2), tabs.selection]).toEqual([[['kxDeselect', 'b']], null]);
    tabs.addEventListener('kxBeforeSelect', (event) => event.preventDefault());
    tabs.selection = 'b';
    expect([tabs.selection, page.host.querySelector('.kx-selected')]).toEqual([null, null]);
  });

  it('is not selected again by an equal key', async () => {
    const tabs = await page.show(bar);
    const events = record(tabs, 'kxBeforeSelect', 'kxDeselect');
    tabs.selection = ['region', 7];
    // This is a different array with the same content, so it shows that keys are compared by
    // value. No item needs to have the key.
    tabs.selection = ['region', 7];
    expect(events).toEqual([['kxBeforeSelect', ['region', 7]]]);
  });

  it('can be reached and selected with the keyboard', async () => {
    const tabs = await page.show(bar);
    const events = record(tabs, 'selectionChanged');
    await userEvent.tab();
    expect(document.activeElement).toBe(linkOf('Aran'));
    // The spaces are key presses too. Arrow down and Enter select Burren, End and Space select
    // Clare, Home and Space select Aran. Clare adds no hash to the events.
    await userEvent.keyboard('{ArrowDown}{Enter}{End} {Home} ');
    expect([events, document.activeElement]).toEqual([
      [['selectionChanged', 'b'], '#b', ['selectionChanged', 'c'], ['selectionChanged', 'a'], '#a'],
      linkOf('Aran'),
    ]);
    // The whole list is a single tab stop, so one more Tab leaves it.
    await userEvent.tab();
    expect(tabs.contains(document.activeElement)).toBe(false);
  });

  it('is removed by its icon or the Delete key, unless a listener prevents it', async () => {
    const rows = observableArray(['Aran', 'Burren', 'Clare'].map((id) => ({ id })));
    const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
      const { id } = Object(data);
      parentElement.append(
        Object.assign(document.createElement('a'), {
          textContent: id,
          className: id === 'Clare' ? '' : 'kx-removable',
        }),
      );
    };
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const tabs: Bar = await page.show('<kx-tab-bar></kx-tab-bar>', { data, item: { renderer } });
    // The list only announces the removal. The tab disappears because this listener changes the
    // data.
    tabs.addEventListener('kxRemove', (event) => {
      if (event instanceof CustomEvent) rows.value = rows.value.filter(({ id }) => id !== event.detail.key);
    });
    await userEvent.tab();
    // The remove icon follows the link as its sibling and isn't part of it.
    linkOf('Aran').nextElementSibling?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    await settle();
    // Clicking the icon removes Aran without selecting it, and the focus moves on to Burren.
    expect([rows.value.length, tabs.selection, document.activeElement]).toEqual([2, null, linkOf('Burren')]);
    const preventRemoval = (event: Event) => event.preventDefault();
    tabs.addEventListener('kxBeforeRemove', preventRemoval);
    await userEvent.keyboard('{Delete}');
    tabs.removeEventListener('kxBeforeRemove', preventRemoval);
    expect(rows.value.length).toBe(2);
    await userEvent.keyboard('{Delete}');
    await settle();
    // The focus is on Clare by now, which can't be removed.
    await userEvent.keyboard('{Delete}');
    expect(rows.value).toEqual([{ id: 'Clare' }]);
  });
});

it('expands and collapses groups with clicks and keys', async () => {
  const list: List = await page.show(
    '<kx-navigation-list><ul><li id="a"><a href="#">Aran</a><ul><li id="b"><a href="#">Burren</a></li></ul></li></ul></kx-navigation-list>',
    { drillMode: 'collapsible' },
  );
  const isOpen = async () => {
    await settle();
    return linkOf('Burren').checkVisibility();
  };
  // Starts with the closed group. The click opens it, then the four keys close, open, close and
  // open it, which gives the six values expected at the end.
  const visibilities = [await isOpen()];
  await userEvent.click(linkOf('Aran'));
  visibilities.push(await isOpen());
  expect(await findViolations()).toEqual([]);
  for (const key of ['{ArrowLeft}', '{ArrowRight}', '{Enter}', ' ']) {
    await userEvent.keyboard(key);
    visibilities.push(await isOpen());
  }
  expect([visibilities, list.expanded?.has('a')]).toEqual([[false, true, false, true, false, true], true]);
});

it('keeps the focus on a group that is drawn again', async () => {
  const rows = observableArray([{ id: 'Aran', children: [{ id: 'Inishmore' }] }]);
  const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) =>
    parentElement.prepend(Object.assign(document.createElement('a'), { textContent: Object(data).id }));
  const data = new ArrayTreeDataProvider(rows, { keyAttributes: 'id' });
  const options = { data, item: { renderer }, drillMode: 'collapsible' } as const;
  await page.show('<kx-navigation-list></kx-navigation-list>', options);
  await userEvent.tab();
  const before = document.activeElement;
  // Copies of the rows with the same keys make the list draw the group again.
  rows.value = rows.value.map((row) => ({ ...row }));
  await settle();
  // The old link must have left the document. Otherwise the test would pass without anything
  // having been drawn again.
  expect([document.activeElement, before?.isConnected]).toEqual([linkOf('Aran'), false]);
});

it('destroying a navigation list restores the original element', () => {
  page.host.innerHTML = '<div><ul><li id="a"><a href="#a"><b class="vkm-icon">home</b> Aran</a></li></ul></div>';
  const before = page.host.innerHTML;
  const list = createWidget(NavigationList, page.find('ul'), {});
  expect(page.find('a').role).toBe('tab');
  list.destroy();
  // Taking classes away from an element can leave an empty attribute behind, which is ignored
  // here.
  expect(page.host.innerHTML.replaceAll(' class=""', '')).toBe(before);
});
