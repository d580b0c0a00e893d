/*
 * Operates menus with mouse and keyboard in a browser page, and checks which entry has the focus,
 * which command runs and in which order events arrive. The first group opens a `kx-menu` before
 * each test and logs its events in a shared array. The rest covers menus made from plain lists,
 * and runs the same submenu tests on both kinds. Opening, closing and redrawing can finish later,
 * so the tests wait with `page.settle()` before they look at the result.
 */
import { createWidget } from 'kxs/kxcomponentcore';
import { Menu } from 'kxs/kxmenu';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clickAt } from '../../testing/mouse.testing.ts';

const page = useTestPage();
/**
 * Filled by the listeners of the first group. It is emptied in place, because those listeners push
 * to this very array.
 */
const events: string[] = [];

const textOfFocus = () => document.activeElement?.textContent?.trim();

beforeEach(() => {
  events.length = 0;
});

describe('kx-menu', () => {
  let menu: HTMLElementTagNameMap['kx-menu'];

  // Only "Log a call" and "Delete" can be chosen here: "Edit" is disabled, and the empty option
  // becomes a divider. The log already contains "kxBeforeOpen" and "kxOpen" when a test starts.
  beforeEach(async () => {
    await page.show(`<button id="launcher">More</button><kx-menu>
      <kx-option data-kx-command="call">Log a call</kx-option>
      <kx-option disabled>Edit</kx-option>
      <kx-option></kx-option>
      <kx-option data-kx-command="delete">Delete</kx-option></kx-menu>`);
    menu = page.find('kx-menu');
    for (const type of ['kxBeforeOpen', 'kxOpen', 'kxClose']) menu.addEventListener(type, () => events.push(type));
    menu.addEventListener('kxAction', ({ target }) => {
      if (target instanceof HTMLElement) events.push(target.dataset.kxCommand ?? '');
    });
    // Focused before opening, so that a test can tell whether closing gives the focus back.
    page.find('#launcher').focus();
    menu.open(null, { launcher: '#launcher' });
    await page.settle();
  });

  // The press has to follow within 0.3 seconds, and a busy machine may need longer.
  it('runs the command that the user has seen, even if others have just arrived, and all are drawn again', {
    retry: 3,
  }, async () => {
    await page.look();
    const [first] = menu.children;
    // Measured before the change. Afterwards "Archive" is the first option, so "Log a call" is no
    // longer expected at this place, but a click here must still run it.
    const { left, top } = first?.getBoundingClientRect() ?? new DOMRect();
    // Clones are new elements, so the menu can't recognize an option by its identity.
    const options = [...menu.children].map((option) => option.cloneNode(true));
    const added = Object.assign(document.createElement('kx-option'), { textContent: 'Archive' });
    menu.replaceChildren(added, ...options);
    await new Promise((resolve) => setTimeout(resolve, 50));
    await clickAt(left + 9, top + 9);
    expect(events).toContain('call');
  });

  it('can be used with the keyboard, and restores the focus', async () => {
    // After opening, the menu itself has the focus, and the first arrow key moves it to an entry.
    expect(document.activeElement).toBe(menu);
    const seen: unknown[] = [];
    for (const keys of ['{ArrowDown}', '{ArrowDown}', '{ArrowDown}', '{End}']) {
      await userEvent.keyboard(keys);
      seen.push(textOfFocus());
    }
    // The second key skips the disabled option and the divider, and the third wraps around to the
    // start.
    expect(seen).toEqual(['Log a call', 'Delete', 'Log a call', 'Delete']);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(events).toEqual(['kxBeforeOpen', 'kxOpen', 'delete', 'kxClose']);
    // Closing must also leave the menu in its original parent.
    expect([document.activeElement?.id, menu.parentElement, ZOrderUtils.hasPopupsOpen()]).toEqual([
      'launcher',
      page.host,
      false,
    ]);
  });

  it('offers entries that are added or enabled while it is open', async () => {
    menu.insertAdjacentHTML('afterbegin', '<kx-option data-kx-command="mail">Send an email</kx-option>');
    page.find('kx-option[disabled]').removeAttribute('disabled');
    await page.settle();
    const seen: unknown[] = [];
    for (const keys of ['{ArrowDown}', '{ArrowDown}', '{ArrowDown}']) {
      await userEvent.keyboard(keys);
      seen.push(textOfFocus());
    }
    // The focus was still on the menu when the options changed, so the first key reaches the new
    // first entry.
    expect(seen).toEqual(['Send an email', 'Log a call', 'Edit']);
    await page.look();
    await userEvent.click(page.find('[data-kx-command=mail]'));
    await page.settle();
    expect(events).toEqual(['kxBeforeOpen', 'kxOpen', 'mail', 'kxClose']);
  });

  it('moves the focus to the next entry when the focused one is removed, but ignores keys meant for that one', async () => {
    menu.close();
    await page.settle();
    menu.insertAdjacentHTML('afterbegin', '<kx-option data-kx-command="mail">Send an email</kx-option>');
    await page.settle();
    menu.open(null, { launcher: '#launcher' });
    await page.settle();
    // Drops the events of both openings and of the closing between them.
    events.length = 0;
    await userEvent.keyboard('{ArrowDown}');
    page.find('[data-kx-command=mail]').remove();
    // Lets pending microtasks run, but no later task, so the key follows the removal almost
    // immediately.
    await undefined;
    expect(textOfFocus()).toBe('Log a call');
    const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(press);
    // The key is consumed without running "Log a call", which received the focus only because the
    // other entry vanished. Dispatching is synchronous, so the log can be checked right away.
    expect([press.defaultPrevented, events]).toEqual([true, []]);
  });

  // In the first case the same element is taken out and inserted at the end. In the second, clones
  // in reverse order replace all options, so the focused element no longer exists and its command
  // has to be found again.
  it.each([
    ['moves', () => menu.append(page.find('[data-kx-command=call]'))],
    [
      'is drawn again with the others',
      () => menu.replaceChildren(...[...menu.children].map((option) => option.cloneNode(true)).toReversed()),
    ],
  ])('keeps the focus on the same command when it %s', async (_name, change) => {
    await userEvent.keyboard('{ArrowDown}');
    change();
    await page.settle();
    expect(textOfFocus()).toBe('Log a call');
  });

  it('closes when its button is hidden', async () => {
    page.find('#launcher').hidden = true;
    await expect.poll(() => ZOrderUtils.hasPopupsOpen()).toBe(false);
  });

  it('runs an enabled command once, and closes when the user clicks beside the menu', async () => {
    // With `force`, the click doesn't wait for the option to become enabled.
    await userEvent.click(page.find('kx-option[disabled]'), { force: true });
    expect(ZOrderUtils.hasPopupsOpen()).toBe(true);
    // Two clicks arrive, but the log below contains "call" once.
    await userEvent.dblClick(page.find('[data-kx-command=call]'));
    await page.settle();
    menu.open(null, { launcher: '#launcher', display: 'sheet' });
    await page.settle();
    // Hits the overlay near its corner, away from the menu. The second opening therefore ends with
    // "kxClose" and no command.
    await userEvent.click(page.find('.kx-component-overlay'), { position: { x: 10, y: 10 } });
    await page.settle();
    expect(events).toEqual(['kxBeforeOpen', 'kxOpen', 'call', 'kxClose', 'kxBeforeOpen', 'kxOpen', 'kxClose']);
  });

  it('runs a command once while it is opening, and leaves the focus where the command moves it', async () => {
    menu.close();
    await page.settle();
    events.length = 0;
    page.host.insertAdjacentHTML('beforeend', '<input>');
    const input = page.find('input');
    menu.addEventListener('kxAction', () => input.focus());
    menu.open(null, { launcher: '#launcher' });
    const option = page.find('[data-kx-command=call]');
    // Nothing was awaited since `open`, so the command runs before "kxOpen" is logged.
    option.click();
    // `dispatchEvent` returns false if a listener prevented the default action, which for this
    // event would move the focus.
    const isFocusAllowed = option.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    option.click();
    await page.settle();
    expect([events, isFocusAllowed]).toEqual([['kxBeforeOpen', 'call', 'kxOpen', 'kxClose'], false]);
    // The command has moved the focus, so closing must not return it to the launcher.
    expect(document.activeElement).toBe(input);
  });
});

it('Menu can be created from a plain list', async () => {
  await page.show('<button id="launcher">More</button><ul><li><a href="#">One</a></li><li></li></ul>');
  const list = page.find('ul');
  const chosen: unknown[] = [];
  const menu = createWidget(Menu, list, { select: (_, { item }) => chosen.push(item) });
  list.insertAdjacentHTML('beforeend', '<li><a href="#">Two</a></li>');
  // The item was added after the widget was created, and `refresh` makes it an entry.
  menu.refresh();
  menu.open(null, { launcher: '#launcher', initialFocus: 'firstItem' });
  await page.settle();
  // The focus starts on "One", and the arrow wraps around to "Two", past the divider.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(chosen).toEqual([list.lastElementChild]);
  await page.settle();
  menu.destroy();
});

// Both kinds of markup use the same IDs, so the tests below work on either.
describe.each([
  [
    'options',
    `<kx-menu><kx-option id="sort">Sort<kx-menu><kx-option id="up">Up</kx-option><kx-option disabled id="down">Down</kx-option>
      </kx-menu></kx-option><kx-option id="size">Size</kx-option></kx-menu>`,
  ],
  [
    'a plain list',
    `<ul><li id="sort"><a href="#">Sort</a><ul><li id="up"><a href="#">Up</a></li><li id="down" class="kx-disabled">Down</li></ul></li>
      <li id="size"><a href="#">Size</a></li></ul>`,
  ],
])('an entry with a submenu, in a menu of %s', (_name, html) => {
  const chosen: string[] = [];
  let menu: Pick<Menu, 'open' | 'close'>;
  const isShown = (id: string) => page.find(`#${id}`).checkVisibility();
  // In a list the link has the focus, and the ID is on the item around it.
  const focus = () => document.activeElement?.closest('[id]')?.id;

  beforeEach(async () => {
    chosen.length = 0;
    await page.show(`<button id="launcher">More</button>${html}`);
    const element = page.host.lastElementChild;
    if (!(element instanceof HTMLElement)) throw new Error('There is no menu');
    const noteChosen = (item: unknown) => {
      if (item instanceof Element) chosen.push(item.id);
    };
    element.addEventListener('kxAction', ({ target }) => noteChosen(target));
    menu =
      element instanceof HTMLUListElement
        ? createWidget(Menu, element, { select: (_, { item }) => noteChosen(item) })
        : page.find('kx-menu');
    menu.open(null, { launcher: '#launcher' });
    await page.settle();
  });

  it('opens and closes the submenu with keys', async () => {
    const seen: unknown[] = [];
    // Right opens the submenu and enters it. Down then skips the disabled "down" and goes on to
    // "size" while the submenu stays open, and Up returns to "up". Escape closes only the submenu
    // and goes back to "sort", where Enter opens it again.
    for (const keys of ['{ArrowDown}', '{ArrowRight}', '{ArrowDown}', '{ArrowUp}', '{Escape}', '{Enter}']) {
      await userEvent.keyboard(keys);
      seen.push([focus(), isShown('up')]);
    }
    const [sort, up] = [
      ['sort', false],
      ['up', true],
    ];
    expect(seen).toEqual([sort, up, ['size', true], up, sort, up]);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect([chosen, focus()]).toEqual([['up'], 'launcher']);
  });

  it('opens its submenu on a click, and keeps the menu open until the user clicks a command', async () => {
    // A click goes to the link if the item has one. Options and the disabled list item have none,
    // and are clicked themselves.
    const getClickTarget = (id: string) => page.find(`#${id}`).querySelector(':scope > a') ?? page.find(`#${id}`);
    getClickTarget('sort').dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    getClickTarget('down').dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    // Neither the parent entry nor the disabled one counts as chosen.
    expect([isShown('up'), chosen]).toEqual([true, []]);
    getClickTarget('up').dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    await page.settle();
    expect(chosen).toEqual(['up']);
    menu.open(null, { launcher: '#launcher' });
    await page.settle();
    // The submenu was open when the menu closed, but must be hidden after reopening.
    expect(isShown('up')).toBe(false);
    menu.close();
    await page.settle();
  });
});
