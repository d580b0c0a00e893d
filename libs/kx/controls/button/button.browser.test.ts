import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import { Button2 } from 'kxs/kxbutton2';
import { Context } from 'kxs/kxcontext';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { registerCustomElement } from 'kxs/kxvcomponent';
import { createElement as h } from 'preact';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

let host: HTMLElement;

const settle = () => Context.getPageContext().getBusyContext().whenReady(2000);

function find(selector: string): HTMLElement {
  const element = document.querySelector(selector);
  if (!(element instanceof HTMLElement)) throw new Error(`There is no ${selector}`);
  return element;
}

async function show(markup: string): Promise<HTMLElement> {
  host.innerHTML = markup;
  await settle();
  return find('kx-button');
}

beforeEach(() => {
  host = document.createElement('div');
  host.dataset.kxBindingProvider = 'none';
  document.body.append(host);
});

afterEach(async () => {
  host.remove();
  await settle();
});

const icon = '<i slot="startIcon">*</i>';

describe('a button', () => {
  it.each([
    ['', `Call${icon}`, 'Call', '*Call'],
    ['display="icons"', `Call${icon}`, 'Call', '*'],
    ['display="icons"', 'Call', 'Call', 'Call'],
    ['display="icons" label="Call"', icon, 'Call', '*'],
    ['display="icons" aria-label="Call Niamh"', `Call${icon}`, 'Call Niamh', '*'],
    ['display="label"', `Call${icon}`, 'Call', 'Call'],
  ])('with %s and %s is called %s and shows %s', async (attributes, content, name, shown) => {
    const element = await show(`<kx-button ${attributes}>${content}</kx-button>`);
    const [button] = element.getElementsByTagName('button');
    const labels = button?.getAttribute('aria-labelledby')?.split(' ') ?? [];
    const label = labels.map((id) => document.getElementById(id)?.textContent).join(' ');
    expect(button?.ariaLabel ?? label).toBe(name);
    const parts = [...element.querySelectorAll<HTMLElement>('.kx-button-icon, .kx-button-text')];
    expect(parts.filter(({ offsetWidth }) => offsetWidth > 1).map(({ textContent }) => textContent)).toEqual(
      [...shown.matchAll(/\*|\w+/g)].map(String),
    );
  });

  it('acts once for a double click, for keys as well, and never when it is disabled', async () => {
    const element = await show('<kx-button>Save</kx-button>');
    let actions = 0;
    element.addEventListener('kxAction', () => {
      actions += 1;
    });
    await userEvent.dblClick(element);
    Reflect.get(element, 'focus').call(element);
    await userEvent.keyboard('{Enter}');
    expect([actions, element.classList.contains('kx-focus')]).toEqual([2, true]);
    Object.assign(element, { disabled: true });
    await settle();
    await userEvent.click(element, { force: true });
    expect([actions, element.querySelector('button')?.disabled]).toEqual([2, true]);
  });

  it('opens the menu that the page gave it, as often as it is asked', async () => {
    const element = await show(
      '<kx-button>Save<kx-menu slot="contextMenu"><kx-option>Save and close</kx-option></kx-menu></kx-button>',
    );
    for (const round of ['first', 'second']) {
      await userEvent.click(element, { button: 'right' });
      await settle();
      expect([round, ZOrderUtils.hasPopupsOpen()]).toEqual([round, true]);
      await userEvent.keyboard('{Escape}');
      await settle();
      expect([round, ZOrderUtils.hasPopupsOpen()]).toEqual([round, false]);
    }
  });

  it('can be a part of a component', async () => {
    const heard: unknown[] = [];
    const onKxAction = ({ originalEvent }: { readonly originalEvent: Event }) => heard.push(originalEvent.type);
    registerCustomElement('test-button-panel', () => h(Button2, { label: 'Save', onKxAction }), 'Panel');
    host.innerHTML = '<test-button-panel></test-button-panel>';
    await settle();
    await userEvent.click(find('kx-button'));
    expect([heard, find('kx-button').classList.contains('kx-hover')]).toEqual([['click'], true]);
  });
});

it('a menu button says whether its menu is open', async () => {
  host.innerHTML = '<kx-menu-button>More<kx-menu slot="menu"><kx-option>Edit</kx-option></kx-menu></kx-menu-button>';
  await settle();
  const seen: unknown[] = [];
  for (const keys of ['{Tab}', '{Enter}', '{ArrowDown}{Enter}']) {
    await userEvent.keyboard(keys);
    await settle();
    seen.push(find('button').ariaExpanded);
  }
  expect([seen, document.activeElement]).toEqual([['false', 'true', 'false'], find('button')]);
});
