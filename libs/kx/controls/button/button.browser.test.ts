/*
 * Checks in a browser how `kx-button` and `kx-menu-button` name themselves, show icons and text,
 * and react to mouse and keyboard. The tests put markup on one shared test page, act on it through
 * `userEvent`, and call `page.settle()` where a change must be rendered before it's read. Several
 * expectations compare arrays, so that a failure shows the related values together.
 */
import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import { Button2 } from 'kxs/kxbutton2';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { registerCustomElement } from 'kxs/kxvcomponent';
import { createElement as h } from 'preact';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const icon = '<i slot="startIcon">*</i>';

describe('kx-button', () => {
  it.each([
    ['', `Call${icon}`, 'Call', '*Call'],
    ['display="icons"', `Call${icon}`, 'Call', '*'],
    ['display="icons"', 'Call', 'Call', 'Call'],
    ['display="icons" label="Call"', icon, 'Call', '*'],
    ['display="icons" aria-label="Call Niamh"', `Call${icon}`, 'Call Niamh', '*'],
    ['display="label"', `Call${icon}`, 'Call', 'Call'],
  ])(
    'with the attributes %s and the content %s, has the accessible name %s and shows %s',
    async (attributes, content, name, shown) => {
      const element = await page.show(`<kx-button ${attributes}>${content}</kx-button>`);
      const [button] = element.getElementsByTagName('button');
      // The native button is named either by `aria-label` or by the elements whose IDs are in
      // `aria-labelledby`. The IDs are resolved to texts here, which count if `ariaLabel` is null.
      const labels = button?.getAttribute('aria-labelledby')?.split(' ') ?? [];
      const label = labels.map((id) => document.getElementById(id)?.textContent).join(' ');
      expect(button?.ariaLabel ?? label).toBe(name);
      const parts = [...element.querySelectorAll<HTMLElement>('.kx-button-icon, .kx-button-text')];
      // A text that only screen readers get is still in the document, so the width tells whether
      // it's shown, and 1 pixel counts as hidden. `*Call` is split into `*` and `Call`, one entry
      // for each part.
      expect(parts.filter(({ offsetWidth }) => offsetWidth > 1).map(({ textContent }) => textContent)).toEqual(
        [...shown.matchAll(/\*|\w+/g)].map(String),
      );
    },
  );

  it('uses its content as its name while its label is null', async () => {
    await page.bind(`<kx-button display="icons" label="[[label]]">Call${icon}</kx-button>`, { label: null });
    expect(page.find('.kx-button-text').textContent).toBe('Call');
  });

  it('acts once for a double click, can be pressed with the keyboard, and does nothing while disabled', async () => {
    const element = await page.show('<kx-button>Save</kx-button>');
    let actions = 0;
    element.addEventListener('kxAction', () => {
      actions += 1;
    });
    // A double click fires clicks with a `detail` of 1 and 2, of which only the first acts. Enter
    // makes the native button fire a click with a `detail` of 0, which is the second action.
    await userEvent.dblClick(element);
    element.focus();
    await userEvent.keyboard('{Enter}');
    expect([actions, element.classList.contains('kx-focus')]).toEqual([2, true]);
    element.disabled = true;
    await page.settle();
    // The click must go ahead although the element is disabled, so `force` skips the checks that
    // would come before it.
    await userEvent.click(element, { force: true });
    expect([actions, element.querySelector('button')?.disabled]).toEqual([2, true]);
  });

  it('opens its context menu on every request', async () => {
    const element = await page.show(
      '<kx-button>Save<kx-menu slot="contextMenu"><kx-option>Save and close</kx-option></kx-menu></kx-button>',
    );
    // The second round shows that closing the menu leaves the button ready to open it again.
    // `round` is in both arrays so that a failure names the round.
    for (const round of ['first', 'second']) {
      await userEvent.click(element, { button: 'right' });
      await page.settle();
      expect([round, ZOrderUtils.hasPopupsOpen()]).toEqual([round, true]);
      await userEvent.keyboard('{Escape}');
      await page.settle();
      expect([round, ZOrderUtils.hasPopupsOpen()]).toEqual([round, false]);
    }
  });

  it('can be rendered by a component', async () => {
    const events: unknown[] = [];
    const onKxAction = ({ originalEvent }: { readonly originalEvent: Event }) => events.push(originalEvent.type);
    registerCustomElement('test-button-panel', () => h(Button2, { label: 'Save', onKxAction }), 'Panel');
    await page.show('<test-button-panel></test-button-panel>');
    await userEvent.click(page.find('kx-button'));
    // The hover class shows that listeners added when the pointer first arrives are in time for
    // that same visit.
    expect([events, page.find('kx-button').classList.contains('kx-hover')]).toEqual([['click'], true]);
  });
});

it('kx-menu-button reports whether its menu is open', async () => {
  await page.show('<kx-menu-button>More<kx-menu slot="menu"><kx-option>Edit</kx-option></kx-menu></kx-menu-button>');
  const seen: unknown[] = [];
  // Tab only focuses the button, Enter opens the menu, and the last keys choose the option, which
  // closes it. That gives false, true and false.
  for (const keys of ['{Tab}', '{Enter}', '{ArrowDown}{Enter}']) {
    await userEvent.keyboard(keys);
    await page.settle();
    seen.push(page.find('button').ariaExpanded);
  }
  expect([seen, document.activeElement]).toEqual([['false', 'true', 'false'], page.find('button')]);
});
