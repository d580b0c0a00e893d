/*
 * Runs the popup helpers against a real DOM, with one page object whose host element holds the
 * markup of each test. Open popups leave that host for a layer elsewhere in the document, so the
 * tests look them up from the document or through `PopupService`. The service, the logger and the
 * root layer host outlive a single test, which is why tests close, restore or remove what they
 * have used.
 */
import { Context } from 'kxs/kxcontext';
import { Logger } from 'kxs/kxlogger';
import {
  getLayerHost,
  PopupLiveRegion,
  PopupOperationMediator,
  PopupService,
  PopupSkipLink,
  VPopup,
  type VPopupProps,
  ZOrderUtils,
} from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { registerCustomElement } from 'kxs/kxvcomponent';
import { createElement as h, render } from 'preact';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

// Shows a fixed text, so that its presence proves that components render in a layer host or an
// open popup.
registerCustomElement('test-popup-hint', () => 'Hint', 'Hint', {}, {});

const page = useTestPage();

test('PopupOperationMediator ignores a second open request and queues a close request while a popup opens', async () => {
  const messages: unknown[][] = [];
  const { level } = Logger.option();
  Logger.option({ level: Logger.LEVEL_INFO, writer: { info: (...message) => messages.push(message) } });
  try {
    // The last argument selects the event type for custom elements, so the mediator waits for
    // `kxOpen`, not `kxopen`.
    const mediator = new PopupOperationMediator(page.host, 'open', 'kxPopup', true);
    const popup = { open: vi.fn(), close: vi.fn<(reason: string) => void>() };
    expect(mediator.isOperationPending(popup, 'open', 'open', [])).toBe(true);
    expect(mediator.isOperationPending(popup, 'close', 'close', ['Escape'])).toBe(true);
    // Drops the message template and keeps its values: the widget, the requested operation and,
    // for a queued request, the pending one.
    expect(messages.map(([, ...values]) => values)).toEqual([
      ['kxPopup', 'open'],
      ['kxPopup', 'close', 'open'],
    ]);
    const busyContext = Context.getPageContext().getBusyContext();
    expect([busyContext.isReady(), popup.close.mock.calls]).toEqual([false, []]);
    // Must be fired on the host itself, because the mediator skips events whose target is another
    // element.
    page.host.dispatchEvent(new CustomEvent('kxOpen'));
    // The queued close was chained to the same promise earlier, so it has run by the time this
    // line continues.
    await mediator.whenReady;
    await busyContext.whenReady(1000);
    expect([popup.open.mock.calls, popup.close.mock.calls]).toEqual([[], [['Escape']]]);
    expect(mediator.isOperationPending(popup, 'open', 'open', [])).toBe(false);
  } finally {
    // The logger options are global, so they are put back even if an expectation fails.
    Logger.option({ level, writer: undefined });
  }
});

test('getLayerHost returns different hosts for components in the page and in a popup', async () => {
  page.host.innerHTML = '<b></b><div><i></i></div>';
  const [inPage, popup, inPopup] = ['b', 'div', 'i'].map((tag) => page.host.querySelector<HTMLElement>(tag));
  if (!inPage || !popup || !inPopup) throw new Error('The markup is not complete.');
  PopupService.getInstance().open({ popup, launcher: inPage, layerSelectors: 'kx-dialog-layer', events: {} });
  const root = getLayerHost(inPage);
  const nested = getLayerHost(inPopup);
  expect([root.id, root.previousElementSibling]).toEqual(['__root_layer_host', ZOrderUtils.getDefaultLayer()]);
  // The nested host has a layer of its own, which is a child of the popup's layer. That is how it
  // closes together with the popup.
  expect(nested.parentElement?.parentElement).toBe(popup.parentElement);
  expect(getLayerHost(inPopup)).toBe(nested);
  for (const parent of [root, nested, popup]) render(h('test-popup-hint', null), parent);
  await page.settle();
  expect([root, nested, popup].map(({ textContent }) => textContent)).toEqual(['Hint', 'Hint', 'Hint']);
  PopupService.getInstance().close({ popup });
  expect(nested.isConnected).toBe(false);
  // The element keeps its host ID, but no element has that ID now. As the popup is back in the
  // page, the lookup ends at the shared root.
  expect(getLayerHost(inPopup)).toBe(root);
  root.remove();
});

test('VPopup shows its content as a popup while it is rendered', () => {
  const autoDismiss = vi.fn();
  // The ID is also the key: the same ID updates the element in place, while another ID makes
  // Preact create a new one.
  const show = (id: string | undefined, left: number) => {
    const props: VPopupProps = {
      position: { my: 'start top', at: `start+${left} top`, of: page.host },
      layerSelectors: 'kx-listbox-drop-layer',
      autoDismiss,
    };
    render(id ? h(VPopup, props, h('u', { key: id, id }, left)) : null, page.host);
    return [...document.querySelectorAll('u')].map((popup) => [
      popup.id,
      popup.closest('.kx-listbox-drop-layer') !== null,
      popup.getBoundingClientRect().left - page.host.getBoundingClientRect().left,
    ]);
  };
  expect(show('first', 10)).toEqual([['first', true, 10]]);
  // Only a surrogate is left in the container now, so the update keeps the popup open and moves it
  // from 10 to 20.
  expect(show('first', 20)).toEqual([['first', true, 20]]);
  // A new element appears beside the surrogate, so the first popup is closed before this one
  // opens.
  expect(show('second', 30)).toEqual([['second', true, 30]]);
  page.host.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(autoDismiss).toHaveBeenCalledOnce();
  expect(show(undefined, 0)).toEqual([]);
  expect([page.host.childElementCount, ZOrderUtils.hasPopupsOpen()]).toEqual([0, false]);
});

// The cases insert a node before the popup, insert one after it, move a sibling from before it to
// the end, and remove the popup itself.
test.each([
  ['p z', 'a p z'],
  ['a p z', 'a p b z'],
  ['a p z', 'p z a'],
  ['a p z', 'a z'],
])('a renderer can change the elements %s to %s while the element p is open as a popup', async (before, after) => {
  const show = (keys: string) =>
    render(
      keys.split(' ').map((key) => h('i', { key, id: key })),
      page.host,
    );
  const getShownIds = () => [...page.host.children].map(({ id }) => id).join(' ');
  show(before);
  const popup = document.getElementById('p');
  if (!popup) throw new Error('No popup');
  PopupService.getInstance().open({ popup, layerSelectors: 'kx-popup-layer', events: {} });
  show(after);
  // A surrogate reports its removal in a microtask, since it may only have been moved. Without
  // this wait, the popup in the last case would still count as open.
  await Promise.resolve();
  expect(ZOrderUtils.hasPopupsOpen()).toBe(after.includes('p'));
  // Puts an open popup back in the place of its surrogate, so that the real order of the children
  // can be compared.
  PopupService.getInstance().close({ popup });
  expect(getShownIds()).toBe(after);
});

test('PopupLiveRegion announces a popup, and PopupSkipLink leads into it', async () => {
  const enter = vi.fn();
  const onEvent = vi.fn();
  page.host.innerHTML = '<button>Filter</button>';
  page.host.addEventListener('keydown', onEvent);
  const [button] = page.host.children;
  if (!button) throw new Error('No button');
  const link = new PopupSkipLink(button, 'Go to the filter', enter, 'skip', { preventKeyEvents: true });
  expect([button.nextElementSibling, link.getLink().textContent]).toEqual([link.getLink(), 'Go to the filter']);
  link.getLink().focus();
  await userEvent.keyboard('{Enter}');
  // Enter clicks the link once. Its keys don't reach the host, and the `#` target isn't followed.
  expect([enter.mock.calls.length, onEvent.mock.calls.length, location.hash]).toEqual([1, 0, '']);
  link.destroy();
  expect(page.host.childElementCount).toBe(1);
  // Both instances share one element, which must remain until the second is destroyed.
  const regions = [new PopupLiveRegion(), new PopupLiveRegion()];
  regions[0]?.announce('Filter is open');
  // The text is added after a delay, so it can't be expected at once.
  await vi.waitFor(() => expect(document.querySelector('[aria-live]')?.textContent).toBe('Filter is open'));
  for (const region of regions) region.destroy();
  expect(document.querySelector('[aria-live]')).toBeNull();
});
