/*
 * Checks with real pointer input that a press reaches the item the user meant, although the list
 * changes during the press or just before it. Each test shows a small list, hands it to
 * `clickPressedItem` with lookups that read the current elements, and then changes the list at a
 * chosen moment. What arrives at the list or at `clickUndrawn` is compared with the item that was
 * pressed.
 */
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clickPressedItem, rememberItems } from './clickPressedItem.ts';

const page = useTestPage();

it("listens to the window only during a press, so that removed lists don't stay in memory", async () => {
  await page.show('<ul><li>Cork</li></ul>');
  const list = page.find('ul');
  const listen = vi.spyOn(window, 'addEventListener');
  const items = { findKey: () => 1, findElement: () => page.find('li') };
  clickPressedItem(list, items, new AbortController().signal);
  expect(listen).not.toHaveBeenCalled();
  await userEvent.click(page.find('li'));
  // A listener that was added without a signal gives a falsy entry, so it fails the check, too.
  // The length is checked separately because `every` is true for an empty array.
  const signals = listen.mock.calls.map(([, , options]) => typeof options === 'object' && options.signal?.aborted);
  expect([signals.length > 0, signals.every(Boolean)]).toEqual([true, true]);
  listen.mockRestore();
});

it('sends a press on an item that is just being removed only once', async () => {
  await page.show('<ul><li>Cork</li></ul>');
  const list = page.find('ul');
  let key: string | undefined = 'Cork';
  // Once `key` is cleared, both lookups find nothing, although the `li` is still in the page and
  // receives events.
  const items = { findKey: () => key, findElement: () => (key ? page.find('li') : undefined) };
  clickPressedItem(list, items, new AbortController().signal);
  const onPress = vi.fn();
  list.addEventListener('mousedown', onPress);
  // The element is still fading out.
  list.addEventListener('pointerdown', () => (key = undefined));
  await userEvent.click(page.find('li'));
  expect(onPress).toHaveBeenCalledOnce();
});

it.each([
  ['opens the context menu of the pressed item, even if it moves', 'Cork', ['Mallow']],
  ['opens no context menu if the pressed item is removed', 'Mallow', []],
])('%s', async (_title, removedTown, expected) => {
  await page.show('<ul><li>Cork</li><li>Mallow</li><li>Youghal</li></ul>');
  const list = page.find('ul');
  const find = (town: string) => [...list.children].find(({ textContent }) => textContent === town);
  const items = {
    findKey: (target: EventTarget | null) => (target instanceof HTMLLIElement ? target.textContent : undefined),
    findElement: find,
  };
  clickPressedItem(list, items, new AbortController().signal);
  const towns: unknown[] = [];
  list.addEventListener('contextmenu', (event) => {
    event.preventDefault();
    towns.push(event.target instanceof Element && event.target.textContent);
  });
  // `clickPressedItem` listens in the capture phase, so it has noted Mallow before this runs.
  // Removing Cork then moves Mallow away from the pointer, while removing Mallow leaves no element
  // that a menu could be for.
  list.addEventListener('pointerdown', () => find(removedTown)?.remove());
  await userEvent.click(page.find('li:nth-child(2)'), { button: 'right' });
  expect(towns).toEqual(expected);
});

it.each([
  ['clicks an item that is no longer drawn, but was there just before the press', 'span', ['Cork']],
  ['ignores a press on the button of an item that is no longer drawn', 'button', []],
])('%s', async (_title, tag, expected) => {
  await page.show(`<ul><li><${tag}>Cork</${tag}></li><li><${tag}>Mallow</${tag}></li></ul>`);
  const list = page.find('ul');
  const find = (town: string) => [...list.children].find(({ textContent }) => textContent === town);
  const clicked: string[] = [];
  const items = {
    findKey: (target: EventTarget | null) =>
      (target instanceof Element && target.closest('li')?.textContent) || undefined,
    findElement: find,
    getDrawn: () => Array.from(list.children, (item) => [item.textContent, item] as const),
    clickUndrawn: (town: string) => clicked.push(town),
  };
  clickPressedItem(list, items, new AbortController().signal);
  // Must be read while Cork is still the first item. The click later goes to this old position,
  // where Mallow has moved up.
  const { left, top } = page.find(tag).getBoundingClientRect();
  await page.look();
  // Has to come before the removal, because afterwards `getDrawn` no longer lists Cork.
  rememberItems(list);
  find('Cork')?.remove();
  await clickAt(left + 9, top + 5);
  await page.settle();
  // Cork has no element anymore, so its press is sent to the list and ends in `clickUndrawn`. With
  // buttons, Mallow's button is under the pointer by then, so the press counts as one for a hidden
  // control and is dropped.
  expect(clicked).toEqual(expected);
});
