/*
 * Runs the drawer functions in a browser and judges them by measured positions, the focus and the
 * order of events. Each case starts with new markup, a host 300px wide and a drawer of 100px,
 * which is where the expected numbers come from. Listeners on the host record events in `steps`,
 * which is emptied before each case so that a case can compare the whole list. Results that no
 * promise announces, such as closing after a click, are polled.
 */
import { Context } from 'kxs/kxcontext';
import { type DrawerOptions, OffcanvasUtils } from 'kxs/kxoffcanvas';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const steps: string[] = [];

const isPageReady = () => Context.getPageContext().getBusyContext().isReady();

function find(selector: string): HTMLElement {
  const element = page.host.querySelector(selector);
  if (!(element instanceof HTMLElement)) throw new Error(`There is no ${selector}`);
  return element;
}

/**
 * Measures the painted position, so transforms count as well as margins. It's relative to the
 * host, so the position of the host in the page has no influence.
 */
const leftOf = (selector: string) =>
  Math.round(find(selector).getBoundingClientRect().left - page.host.getBoundingClientRect().left);

beforeEach(() => {
  steps.length = 0;
  page.host.style.cssText = 'inline-size: 300px; block-size: 200px';
  page.host.innerHTML = `<nav id="drawer" class="kx-offcanvas-start"><button>Accounts</button></nav>
    <main id="content"><button id="menu">Menu</button><p>Text</p></main>`;
  find('#drawer').style.inlineSize = '100px';
  for (const type of ['beforeopen', 'open', 'beforeclose', 'close']) {
    page.host.addEventListener(`kx${type}`, () => steps.push(type));
  }
});

describe('OffcanvasUtils', () => {
  const options: DrawerOptions = { selector: '#drawer', content: '#content' };

  it('opens a drawer beside the content and focuses it, and restores the content and the focus when it closes', async () => {
    find('#menu').focus();
    const opening = OffcanvasUtils.open(options);
    // A second call during the opening must return the pending promise, not start again. The page
    // counts as busy until the drawer is open.
    expect([OffcanvasUtils.open(options) === opening, isPageReady()]).toEqual([true, false]);
    await opening;
    expect([leftOf('#drawer'), leftOf('#content'), document.activeElement?.textContent]).toEqual([0, 100, 'Accounts']);
    const closing = OffcanvasUtils.close(options);
    // The focus has to return before the closing ends. The short interval lets the poll notice
    // that while the drawer still slides.
    await vi.waitFor(() => expect(document.activeElement?.id).toBe('menu'), { interval: 1 });
    // The user presses the drawer again while it slides out.
    find('#drawer button').focus();
    await closing;
    expect([find('#drawer').checkVisibility(), leftOf('#content'), document.activeElement?.id]).toEqual([
      false,
      0,
      'menu',
    ]);
    expect(steps).toEqual(['beforeopen', 'open', 'beforeclose', 'close']);
  });

  // At the start edge, the margin moves the content to 100 and leaves 300 - 100 = 200px. At the
  // end edge, only the width shrinks. A drawer at the top takes no width.
  it.each([
    ['start', [100, 200]],
    ['end', [0, 200]],
    ['top', [0, 300]],
  ] as const)('in reflow mode, adapts the width of the content to a drawer at the %s edge', async (edge, content) => {
    const main = find('#content');
    await OffcanvasUtils.open({ ...options, edge, displayMode: 'reflow' });
    expect([leftOf('#content'), main.offsetWidth]).toEqual(content);
    await OffcanvasUtils.close(options);
    // The style attribute is empty instead of null because the inline styles were set and then
    // cleared.
    expect([leftOf('#content'), main.offsetWidth, main.getAttribute('style')]).toEqual([0, 300, '']);
  });

  it('closes a drawer when Escape is pressed while it opens', async () => {
    find('#menu').focus();
    const opening = OffcanvasUtils.open({ ...options, edge: 'end' });
    // The key is pressed on the launcher, outside the drawer, while the promise of `open` is still
    // pending. That promise must resolve nevertheless.
    find('#menu').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await opening;
    await page.settle();
    expect([find('#drawer').checkVisibility(), steps.at(-1), document.activeElement?.id]).toEqual([
      false,
      'close',
      'menu',
    ]);
  });

  it.each([
    ['open', 'VETO_BEFOREOPEN_MSG'],
    ['close', 'VETO_BEFORECLOSE_MSG'],
  ] as const)('leaves a drawer as it is when a listener refuses to %s it', async (operation, message) => {
    if (operation === 'close') await OffcanvasUtils.open(options);
    // Taken after the drawer was opened in the "close" case, so each case compares with the state
    // that the refusal has to preserve.
    const before = leftOf('#drawer');
    // With `once`, the listener refuses only the tested call and can't refuse the closing at the
    // end.
    page.host.addEventListener(`kxbefore${operation}`, (event) => event.preventDefault(), { once: true });
    await expect(OffcanvasUtils[operation](options)).rejects.toBe(OffcanvasUtils[message]);
    expect(leftOf('#drawer')).toBe(before);
    await OffcanvasUtils._close('#drawer', false);
  });

  it('closes a drawer when the user clicks outside it', async () => {
    await OffcanvasUtils.open({ ...options, displayMode: 'overlay', edge: 'end', size: '60px' });
    // Only 60px of the 100px wide drawer are visible: it starts at 300 - 60 = 240 and the rest
    // lies beyond the edge. An overlay leaves the content at 0.
    expect([leftOf('#drawer'), leftOf('#content')]).toEqual([240, 0]);
    await userEvent.click(find('#drawer'));
    expect(steps).toEqual(['beforeopen', 'open']);
    await userEvent.click(find('p'));
    await expect.poll(() => steps.at(-1)).toBe('close');
  });

  it('moves the drawer together with the content if both are in a wrapper', async () => {
    const wrapper = document.createElement('div');
    wrapper.className = 'kx-offcanvas-inner-wrapper';
    wrapper.append(...page.host.childNodes);
    page.host.append(wrapper);
    // The content must not be passed in addition to a wrapper. The error has to arrive as a
    // rejection, not as an exception.
    await expect(OffcanvasUtils.open(options)).rejects.toThrow('Both main content selector and the inner wrapper');
    await OffcanvasUtils.open({ selector: '#drawer' });
    expect([leftOf('#drawer'), leftOf('#content')]).toEqual([0, 100]);
    await OffcanvasUtils._close('#drawer', false);
  });

  it.each([
    [false, 'open', 100],
    [true, 'close', 0],
  ])(
    'opens a drawer that the user pulls in with a finger, unless a listener refuses (refused: %s)',
    async (isRefused, lastStep, finalSize) => {
      // Prepared options are remembered by identity beyond a single case. With the shared object,
      // the second case would get no gesture handling.
      const ownOptions = { ...options };
      OffcanvasUtils.setupPanToReveal(ownOptions);
      OffcanvasUtils.setupPanToReveal(ownOptions);
      page.host.addEventListener('kxpanend', (event) => isRefused && event.preventDefault());
      const touch = (type: string, clientX: number) =>
        find('p').dispatchEvent(
          new PointerEvent(`pointer${type}`, { clientX, isPrimary: true, pointerType: 'touch', bubbles: true }),
        );
      touch('down', 0);
      touch('move', 20);
      await expect.poll(isPageReady).toBe(true);
      touch('move', 40);
      // Moves are ignored until the drawer has been measured, which may happen slightly after the
      // page is ready. So the move is repeated until the content follows.
      await expect
        .poll(() => {
          touch('move', 40);
          return leftOf('#content');
        })
        .toBe(40);
      touch('up', 40);
      // Pulling records neither "beforeopen" nor "beforeclose", just the final event.
      await expect.poll(() => steps).toEqual([lastStep]);
      expect([leftOf('#content'), find('#drawer').offsetWidth]).toEqual([finalSize, finalSize]);
      await OffcanvasUtils._close('#drawer', false);
    },
  );
});
