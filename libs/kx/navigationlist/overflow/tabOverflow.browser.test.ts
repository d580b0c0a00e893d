/*
 * Checks in a browser how a tab bar behaves when its tabs need more width than it has. Most tests
 * build a bar with show(), drive it with real key presses, then change its width or its rows and
 * look at focus, selection and visible tabs. After an action they wait with settle(), and after a
 * change of width they poll. Tab widths are fixed at 100 px where a test depends on how many fit,
 * so five tabs need exactly 500 px.
 */
import axe from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxnavigationlist';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

// The test of the reading direction sets dir on the root element, outside the host, so it would
// otherwise carry over to the next test.
afterEach(() => document.documentElement.removeAttribute('dir'));

type Bar = HTMLElementTagNameMap['kx-tab-bar'];

const names = ['Aran', 'Burren', 'Clare', 'Dingle', 'Ennis'];

/** Shows tabs of 100 px each. The overflow button is wider, since it shows the name of its icon as text here. */
async function show(width: number, properties: Partial<Bar> = {}): Promise<Bar> {
  const items = names.map((name) => `<li id="${name}"><a href="#">${name}</a></li>`).join('');
  page.host.innerHTML = `<kx-tab-bar><ul>${items}</ul></kx-tab-bar>`;
  for (const item of page.host.querySelectorAll('li')) item.style.width = '100px';
  // A disabled tab can still get the focus: tests below reach Ennis with the End key. As the last
  // tab it's also the last entry of the menu.
  page.find('#Ennis').classList.add('kx-disabled');
  const bar = page.find('kx-tab-bar');
  bar.style.width = `${width}px`;
  // The given properties come last, so that a test can replace the defaults, for example with
  // overflow "hidden".
  Object.assign(bar, { edge: 'top', overflow: 'popup', ...properties });
  await settle();
  return bar;
}

/**
 * Tabs without room stay in the DOM, so they have to be filtered by visibility. The overflow
 * button has the role "tab" too and appears in the result.
 */
const getVisibleTexts = (bar: Bar) =>
  [...bar.querySelectorAll('[role=tab]')].filter((tab) => tab.checkVisibility()).map((tab) => tab.textContent);

const overflowText = 'overflow_horizontalMore';
const buttonIn = (bar: Bar) => [...bar.querySelectorAll<HTMLElement>('[role=tab]')].find((tab) => tab.ariaHasPopup);

it("moves tabs that don't fit to a menu that can be used with the keyboard", async () => {
  // Five tabs need 500 px, so at 450 px the button appears, and beside it there's room for two
  // tabs.
  const bar = await show(450);
  expect(getVisibleTexts(bar)).toEqual(['Aran', 'Burren', overflowText]);
  await userEvent.tab();
  // End leads to the last visible tab, which is the overflow button, and Enter opens its menu. The
  // accessibility check below therefore covers the open menu.
  await userEvent.keyboard('{End}{Enter}');
  await settle();
  expect((await axe.run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(({ id }) => id)).toEqual([]);
  expect(page.find('.kx-menu-item', 2).ariaDisabled).toBe('true');
  // The menu holds Clare, Dingle and Ennis and starts at Clare, so one step down chooses Dingle.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await settle();
  // Choosing from the menu changes the selection but not the current item. The button counts as
  // selected while it stands for the selected tab.
  expect([bar.selection, bar.currentItem, buttonIn(bar)?.ariaSelected]).toEqual(['Dingle', 'Aran', 'true']);
  expect(document.activeElement).toBe(buttonIn(bar));
  bar.style.width = '500px';
  await expect.poll(() => getVisibleTexts(bar)).toEqual(names);
  // Once the button is gone, the focus goes to the current item, Aran, and not to the selected
  // tab, Dingle.
  expect([document.activeElement?.textContent, page.find('.kx-selected').id]).toEqual(['Aran', 'Dingle']);
});

it('moves the focus to the overflow button when the focused tab no longer fits, and back', async () => {
  const bar = await show(500);
  await userEvent.tab();
  await userEvent.keyboard('{End}');
  bar.style.width = '350px';
  await expect.poll(() => document.activeElement).toBe(buttonIn(bar));
  bar.style.width = '500px';
  await expect.poll(() => document.activeElement?.textContent).toBe('Ennis');
  expect(bar.currentItem).toBe('Ennis');
});

it('keeps the focus on the overflow button when a tab is added at the end', async () => {
  const rows = observableArray(names.map((id) => ({ id })));
  const bar = await show(350, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
  await userEvent.tab();
  await userEvent.keyboard('{End}');
  // Stored before the row is added, to show that End had already reached the button.
  const before = document.activeElement;
  rows.value = [...rows.value, { id: 'Fanore' }];
  await settle();
  expect([before, document.activeElement]).toEqual([buttonIn(bar), buttonIn(bar)]);
});

it('closes the menu when all tabs fit again', async () => {
  const bar = await show(350);
  await userEvent.tab();
  await userEvent.keyboard('{End}{Enter}');
  await settle();
  // Without this check, the test would also pass if the menu had never opened.
  expect(page.find('.kx-menu-item').checkVisibility()).toBe(true);
  bar.style.width = '500px';
  await expect.poll(() => document.activeElement?.textContent).toBe('Aran');
  expect(document.querySelector('.kx-menu-item')).toBe(null);
});

it('lets the user remove all tabs one by one, including those from the menu', async () => {
  const rows = observableArray(names.map((id) => ({ id })));
  const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
    const link = Object.assign(document.createElement('a'), {
      textContent: Object(data).id,
      className: 'kx-removable',
    });
    // The renderer creates these tabs from the rows, so show() can't set their width in advance.
    link.style.width = '100px';
    parentElement.append(link);
  };
  page.host.innerHTML = '<kx-tab-bar aria-label="Places"></kx-tab-bar>';
  const bar = page.find('kx-tab-bar');
  bar.style.width = '420px';
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(bar, { edge: 'top', overflow: 'popup', data, item: { renderer } });
  // The bar only asks for the removal; the row disappears because this listener filters the rows.
  // The key in the event equals the id, since the data provider uses "id" as its key attribute.
  bar.addEventListener('kxRemove', (event) => {
    if (event instanceof CustomEvent) rows.value = rows.value.filter(({ id }) => id !== event.detail.key);
  });
  await settle();
  expect(buttonIn(bar)?.checkVisibility()).toBe(true);
  await userEvent.tab();
  // One key press per tab suffices only if the focus moves to a remaining tab after each removal,
  // including tabs that were in the menu at first.
  for (const _ of names) {
    await userEvent.keyboard('{Delete}');
    await settle();
  }
  expect([rows.value, getVisibleTexts(bar)]).toEqual([[], ['Nothing to show']]);
  expect((await axe.run(page.host, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(({ id }) => id)).toEqual([]);
});

// Left and right are mirrored, up and down aren't. From Aran, the first row goes to Burren, Clare,
// Burren and Clare; the second goes to Burren, Clare, Burren and Aran.
it.each([
  ['ltr', '{ArrowRight}{ArrowRight}{ArrowLeft}{ArrowDown}', 'Clare'],
  ['rtl', '{ArrowLeft}{ArrowLeft}{ArrowRight}{ArrowUp}', 'Aran'],
])('follows the reading direction: in %s, %s leads to %s', async (dir, keys, expected) => {
  document.documentElement.dir = dir;
  const bar = await show(500);
  await userEvent.tab();
  await userEvent.keyboard(keys);
  expect(bar.currentItem).toBe(expected);
});

it('shows the full text of truncated labels on hover', async () => {
  const bar = await show(500, { overflow: 'hidden', truncation: 'progressive' });
  const [first, second] = bar.querySelectorAll('a');
  if (!first || !second) throw new Error('There are no tabs');
  first.querySelector('span')?.style.setProperty('max-width', '10px');
  for (const tab of [first, second]) tab.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  expect([first.title, second.title]).toEqual(['', '']);
  first.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  expect(first.title).toBe('Aran');
});
