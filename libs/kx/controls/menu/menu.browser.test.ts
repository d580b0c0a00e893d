import { createWidget } from 'kxs/kxcomponentcore';
import { Menu } from 'kxs/kxmenu';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const steps: string[] = [];

const textOfFocus = () => document.activeElement?.textContent?.trim();

beforeEach(() => {
  steps.length = 0;
});

describe('a menu element', () => {
  let menu: HTMLElementTagNameMap['kx-menu'];

  beforeEach(async () => {
    await page.show(`<button id="launcher">More</button><kx-menu>
      <kx-option data-kx-command="call">Log a call</kx-option>
      <kx-option disabled>Edit</kx-option>
      <kx-option></kx-option>
      <kx-option data-kx-command="delete">Delete</kx-option></kx-menu>`);
    menu = page.find('kx-menu');
    for (const type of ['kxBeforeOpen', 'kxOpen', 'kxClose']) menu.addEventListener(type, () => steps.push(type));
    menu.addEventListener('kxAction', ({ target }) => {
      if (target instanceof HTMLElement) steps.push(target.dataset.kxCommand ?? '');
    });
    page.find('#launcher').focus();
    menu.open(null, { launcher: '#launcher' });
    await page.settle();
  });

  it('is operated by keys, and gives the focus back', async () => {
    expect(document.activeElement).toBe(menu);
    const seen: unknown[] = [];
    for (const keys of ['{ArrowDown}', '{ArrowDown}', '{ArrowDown}', '{End}']) {
      await userEvent.keyboard(keys);
      seen.push(textOfFocus());
    }
    expect(seen).toEqual(['Log a call', 'Delete', 'Log a call', 'Delete']);
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(steps).toEqual(['kxBeforeOpen', 'kxOpen', 'delete', 'kxClose']);
    expect([document.activeElement?.id, menu.parentElement, ZOrderUtils.hasPopupsOpen()]).toEqual([
      'launcher',
      page.host,
      false,
    ]);
  });

  it('takes a press on a command that there is, and goes on one beside it', async () => {
    await userEvent.click(page.find('kx-option[disabled]'), { force: true });
    expect(ZOrderUtils.hasPopupsOpen()).toBe(true);
    await userEvent.click(page.find('[data-kx-command=call]'));
    await page.settle();
    menu.open(null, { launcher: '#launcher', display: 'sheet' });
    await page.settle();
    await userEvent.click(page.find('.kx-component-overlay'), { position: { x: 10, y: 10 } });
    await page.settle();
    expect(steps).toEqual(['kxBeforeOpen', 'kxOpen', 'call', 'kxClose', 'kxBeforeOpen', 'kxOpen', 'kxClose']);
  });
});

it('makes a menu of a plain list', async () => {
  await page.show('<button id="launcher">More</button><ul><li><a href="#">One</a></li><li></li></ul>');
  const list = page.find('ul');
  const chosen: unknown[] = [];
  const menu = createWidget(Menu, list, { select: (_, { item }) => chosen.push(item) });
  list.insertAdjacentHTML('beforeend', '<li><a href="#">Two</a></li>');
  menu.refresh();
  menu.open(null, { launcher: '#launcher', initialFocus: 'firstItem' });
  await page.settle();
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(chosen).toEqual([list.lastElementChild]);
  await page.settle();
  menu.destroy();
});
