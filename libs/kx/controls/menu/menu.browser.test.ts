import { createWidget } from 'kxs/kxcomponentcore';
import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { Menu } from 'kxs/kxmenu';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

let host: HTMLElement;
const steps: string[] = [];

const settle = () => Context.getPageContext().getBusyContext().whenReady(2000);

function find(selector: string): HTMLElement {
  const element = document.querySelector(selector);
  if (!(element instanceof HTMLElement)) throw new Error(`There is no ${selector}`);
  return element;
}

const textOfFocus = () => document.activeElement?.textContent?.trim();

beforeEach(() => {
  steps.length = 0;
  host = document.createElement('main');
  host.dataset.kxBindingProvider = 'none';
  document.body.append(host);
});

afterEach(async () => {
  await settle();
  host.remove();
  await settle();
});

describe('a menu element', () => {
  let menu: BridgedElement;
  const call = (name: string, ...parameters: unknown[]) => Reflect.get(menu, name).apply(menu, parameters);

  beforeEach(async () => {
    host.innerHTML = `<button id="launcher">More</button><kx-menu>
      <kx-option data-kx-command="call">Log a call</kx-option>
      <kx-option disabled>Edit</kx-option>
      <kx-option></kx-option>
      <kx-option data-kx-command="delete">Delete</kx-option></kx-menu>`;
    const element = find('kx-menu');
    if (!(element instanceof BridgedElement)) throw new Error('The tag is not registered');
    menu = element;
    for (const type of ['kxBeforeOpen', 'kxOpen', 'kxClose']) menu.addEventListener(type, () => steps.push(type));
    menu.addEventListener('kxAction', ({ target }) => {
      if (target instanceof HTMLElement) steps.push(target.dataset.kxCommand ?? '');
    });
    await settle();
    find('#launcher').focus();
    call('open', null, { launcher: '#launcher' });
    await settle();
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
    await settle();
    expect(steps).toEqual(['kxBeforeOpen', 'kxOpen', 'delete', 'kxClose']);
    expect([document.activeElement?.id, menu.parentElement, ZOrderUtils.hasPopupsOpen()]).toEqual([
      'launcher',
      host,
      false,
    ]);
  });

  it('takes a press on a command that there is, and goes on one beside it', async () => {
    await userEvent.click(find('kx-option[disabled]'), { force: true });
    expect(ZOrderUtils.hasPopupsOpen()).toBe(true);
    await userEvent.click(find('[data-kx-command=call]'));
    await settle();
    call('open', null, { launcher: '#launcher', display: 'sheet' });
    await settle();
    await userEvent.click(find('.kx-component-overlay'), { position: { x: 10, y: 10 } });
    await settle();
    expect(steps).toEqual(['kxBeforeOpen', 'kxOpen', 'call', 'kxClose', 'kxBeforeOpen', 'kxOpen', 'kxClose']);
  });
});

it('makes a menu of a plain list', async () => {
  host.innerHTML = '<button id="launcher">More</button><ul><li><a href="#">One</a></li><li></li></ul>';
  const list = find('ul');
  const chosen: unknown[] = [];
  const menu = createWidget(Menu, list, { select: (_, { item }) => chosen.push(item) });
  list.insertAdjacentHTML('beforeend', '<li><a href="#">Two</a></li>');
  menu.refresh();
  menu.open(null, { launcher: '#launcher', initialFocus: 'firstItem' });
  await settle();
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(chosen).toEqual([list.lastElementChild]);
  await settle();
  menu.destroy();
});
