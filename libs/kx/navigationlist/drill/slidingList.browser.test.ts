/*
 * Checks in a real browser that a navigation list in sliding mode shows a single level, and that
 * users can enter groups and go back by mouse, keyboard and menu. Most steps compare
 * `getVisibleTexts`, which combines the header with the links that can be seen, and some also
 * check where the focus went. The first two tests use static markup from `show`; the last one uses
 * a data provider, to change the rows while a level is open.
 */
import axe from 'axe-core';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import 'kxs/kxnavigationlist';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

type List = HTMLElementTagNameMap['kx-navigation-list'];

/**
 * Nests the names into each other, one group per level, and adds a link "Other" after the nested
 * item. For example, Europe contains Ireland and "Other", while Cork, the last name, is a plain
 * link.
 */
const nest = ([name = '', ...below]: readonly string[]): string =>
  `<li id="${name}"><a href="#">${name}</a>${below.length > 0 ? `<ul>${nest(below)}<li id="Other ${below[0]}"><a href="#">Other</a></li></ul>` : ''}</li>`;

async function show(properties: Partial<List> = {}): Promise<List> {
  page.host.innerHTML = `<kx-navigation-list><ul>${nest(['Europe', 'Ireland', 'Munster', 'Cork'])}</ul></kx-navigation-list>`;
  const list = page.find('kx-navigation-list');
  Object.assign(list, { drillMode: 'sliding', rootLabel: 'World', ...properties });
  await settle();
  return list;
}

/**
 * The first text is the title in the header, so `['World', 'Europe']` means the top level with one
 * link.
 */
const getVisibleTexts = (list: List) => [
  list.querySelector('.kx-navigationlist-current-header')?.textContent,
  ...[...list.querySelectorAll('.kx-navigationlist-item-content')]
    .filter((link) => link.checkVisibility())
    .map((link) => link.textContent),
];

const hasFocusRing = (list: List) => list.querySelector('.kx-focus-highlight') !== null;

const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  await settle();
};

it('shows one level at a time, and goes back level by level', async () => {
  const list = await show();
  expect(getVisibleTexts(list)).toEqual(['World', 'Europe']);
  await userEvent.tab();
  // Each key enters one group: Enter opens Europe, the right arrow Ireland, and the space bar
  // Munster. The focus moves along to the first link of the new level.
  for (const key of ['{Enter}', '{ArrowRight}', ' ']) await press(key);
  expect([getVisibleTexts(list), document.activeElement?.textContent]).toEqual([['Munster', 'Cork', 'Other'], 'Cork']);
  // Compares the ids of the violated rules, so that a failure names them.
  expect((await axe.run(page.host, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(({ id }) => id)).toEqual([]);
  // End moves the focus to "Other", and Escape leaves Munster. The focus must then be on the group
  // that was left.
  await press('{End}{Escape}');
  expect([getVisibleTexts(list), document.activeElement?.textContent]).toEqual([
    ['Ireland', 'Munster', 'Other'],
    'Munster',
  ]);
  await userEvent.click(page.find('.kx-navigationlist-previous-button'));
  await settle();
  // Going back also collapses the group, so Ireland is no longer in the expanded keys.
  expect([getVisibleTexts(list), list.expanded?.has('Ireland')]).toEqual([['Europe', 'Ireland', 'Other'], false]);
  await press('{Shift>}{Tab}{/Shift}{Enter}');
  expect(hasFocusRing(list)).toBe(true);
  await press('{Escape}');
  expect([getVisibleTexts(list), document.activeElement?.textContent]).toEqual([['World', 'Europe'], 'Europe']);
});

it('goes back several levels at once, unless a listener prevents a group from collapsing', async () => {
  const list = await show();
  for (const group of ['Europe', 'Ireland', 'Munster']) {
    await userEvent.click(page.find(`#${group} a`));
    await settle();
  }
  // Opens the menu of levels and picks its first entry with Enter. Returns the labels that the
  // menu offered, starting at the top.
  const goToTop = async () => {
    await userEvent.click(page.find('.kx-navigationlist-hierarchical-button'));
    await settle();
    const entries = [...page.host.ownerDocument.querySelectorAll('.kx-menu-item')];
    await press('{Enter}');
    return entries.map(({ textContent }) => textContent);
  };
  const preventCollapse = (event: Event) => {
    if (event instanceof CustomEvent && event.detail.key === 'Ireland') event.preventDefault();
  };
  list.addEventListener('kxBeforeCollapse', preventCollapse);
  // Choosing "World" collapses the deepest group first. Munster closes, but the listener stops
  // Ireland, so the list stays at that level and Europe isn't tried.
  expect(await goToTop()).toEqual(['World', 'Europe', 'Ireland']);
  expect(getVisibleTexts(list)).toEqual(['Ireland', 'Munster', 'Other']);
  list.removeEventListener('kxBeforeCollapse', preventCollapse);
  // Without the listener, the same choice gets from Ireland to the top.
  await goToTop();
  expect(getVisibleTexts(list)).toEqual(['World', 'Europe']);
});

it('follows changes of its data, and starts at the level that the application has expanded', async () => {
  interface Row {
    readonly id: string;
    readonly children?: readonly Row[];
  }
  const rows = observableArray<Row>([{ id: 'Europe', children: [{ id: 'Ireland', children: [{ id: 'Cork' }] }] }]);
  const data = new ArrayTreeDataProvider<Row>(rows, { keyAttributes: 'id' });
  const renderer = ({ data: row, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
    parentElement.append(Object(row).id);
  };
  // Both groups are expanded from the start, without any user action, so the list has to open at
  // Ireland, the deeper one.
  const expanded = new KeySetImpl(['Europe', 'Ireland']);
  const list = await page.show('<kx-navigation-list></kx-navigation-list>', {
    data,
    item: { renderer },
    drillMode: 'sliding',
    rootLabel: 'World',
    expanded,
  });
  expect(getVisibleTexts(list)).toEqual(['Ireland', 'Cork']);
  await userEvent.click(page.find('.kx-navigationlist-previous-button'));
  await settle();
  // Asia is added at the top while Europe's links are visible, so it must stay hidden until the
  // user goes back. Only the mouse was used so far, hence no focus ring.
  rows.value = [...rows.value, { id: 'Asia' }];
  await page.look();
  expect([getVisibleTexts(list), hasFocusRing(list)]).toEqual([['Europe', 'Ireland'], false]);
  await userEvent.click(page.find('.kx-navigationlist-previous-button'));
  await settle();
  expect(getVisibleTexts(list)).toEqual(['World', 'Europe', 'Asia']);
  await userEvent.click(page.find('.kx-navigationlist-item-content'));
  await settle();
  expect(getVisibleTexts(list)).toEqual(['Europe', 'Ireland']);
  // Removes Europe while its level is open. The list has to fall back to the top, and the focus,
  // whose link is gone, moves to Asia.
  rows.value = rows.value.filter(({ id }) => id === 'Asia');
  await settle();
  expect([getVisibleTexts(list), document.activeElement?.textContent]).toEqual([['World', 'Asia'], 'Asia']);
});
