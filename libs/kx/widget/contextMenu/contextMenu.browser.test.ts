/*
 * Sends real right-clicks and menu key presses to a card and checks which menu opens, with which
 * options. The card's widget detects the gesture and calls `open` on a stub menu, which logs to
 * `opened`. The event then bubbles to the host, where `prevented` records whether the widget had
 * already cancelled it. Both logs are emptied before each test.
 */
import { BaseComponent, type BaseOptions, createWidget, getWidget } from 'kxs/kxcomponentcore';
import { CustomElementBridge } from 'kxs/kxcustomelement';
import { PopupService } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

/** Options that the menus of a test were opened with, and the ids of their elements. */
const opened: (readonly [id: string, options: object])[] = [];

/**
 * The name must be "kxMenu", because `getMenu` looks for a widget with this name on a plain
 * element.
 */
class TestMenu extends BaseComponent {
  static override readonly widgetName = 'kxMenu';

  open(_event: Event, options: object): void {
    opened.push([this.element.id, options]);
    // The gesture's event is cancelled only if the menu is visible after opening.
    this.element.hidden = false;
  }
}

class Card extends BaseComponent<BaseOptions> {
  static override readonly widgetName = 'kxTestCard';
}

const page = useTestPage();
let card: HTMLElement;
const prevented: boolean[] = [];

beforeEach(() => {
  opened.length = 0;
  prevented.length = 0;
  page.host.innerHTML =
    '<p tabindex="0" contextmenu="first">Card</p><ul id="first" hidden></ul><ul id="second" hidden></ul>';
  page.host.addEventListener('contextmenu', (event) => {
    // Reads the flag before cancelling the event itself, which keeps the browser's own menu from
    // opening.
    prevented.push(event.defaultPrevented);
    event.preventDefault();
  });
  for (const menu of page.host.querySelectorAll('ul')) createWidget(TestMenu, menu, {});
  card = page.host.querySelector('p') ?? page.host;
});

const requestMenu = async (gesture: 'mouse' | 'keyboard') => {
  // The key press goes to the focused element, hence the `tabindex` in the markup.
  card.focus();
  if (gesture === 'mouse') await userEvent.click(card, { button: 'right' });
  else await userEvent.keyboard('{ContextMenu}');
};

it('a context menu opens where the user requested it', async () => {
  createWidget(Card, card, {});
  await requestMenu('keyboard');
  await requestMenu('mouse');
  // Mouse and keyboard share these values, so the results differ just in `of`: the launcher or the
  // mouse event.
  const position = { my: 'start top', at: 'start bottom', collision: 'flipfit' };
  const options = { launcher: card, initialFocus: 'menu' };
  expect(opened).toEqual([
    ['first', { ...options, position: { ...position, of: 'launcher' } }],
    ['first', { ...options, position: { ...position, of: expect.any(MouseEvent) } }],
  ]);
  expect(prevented).toEqual([true, true]);
});

it('a context menu is found by its widget even while it is open', async () => {
  class Holder extends BaseComponent<BaseOptions> {
    static override readonly widgetName = 'kxTestHolder';
    readonly menuOf = () => this._GetContextMenu();
  }
  const metadata = { slots: { contextMenu: {} }, extension: { _WIDGET: Holder } };
  CustomElementBridge.register('test-menu-holder', { metadata });
  page.host.innerHTML = '<test-menu-holder><ul slot="contextMenu"></ul></test-menu-holder>';
  await page.settle();
  // Looked up before opening, because the open popup leaves the holder for another layer.
  const [holder, popup] = [page.host.querySelector('test-menu-holder'), page.host.querySelector('ul')];
  if (!holder || !popup) throw new Error('Nothing is shown.');
  PopupService.getInstance().open({ popup, launcher: holder, layerSelectors: '', events: {} });
  // Expects the menu itself, not the placeholder that stays in the slot.
  expect(getWidget(holder, Holder)?.menuOf()).toBe(popup);
  PopupService.getInstance().close({ popup });
});

it('a widget uses its current context menu, and none while it is disabled or destroyed', async () => {
  // Has to come before the widget is created, or the attribute would supply "first" as its menu.
  card.removeAttribute('contextmenu');
  const widget = createWidget(Card, card, {});
  await requestMenu('mouse');
  widget.option('contextMenu', '#first');
  await requestMenu('mouse');
  widget.option('contextMenu', page.host.querySelector('#second'));
  await requestMenu('mouse');
  widget.option('disabled', true);
  await requestMenu('mouse');
  // Enabled again, so that destruction alone explains why the last request opens nothing.
  widget.option('disabled', false);
  widget.destroy();
  await requestMenu('mouse');
  expect(opened.map(([id]) => id)).toEqual(['first', 'second']);
  // One entry per request: no menu, a selector, an element, disabled, destroyed. Where no menu
  // opens, the event stays uncancelled.
  expect(prevented).toEqual([false, true, true, false, false]);
});
