/*
 * Drives the web view through real DOM events and focus, with fake timers standing in for the help
 * delay and the closing animation. Covers which links are framed, where the focus goes while a
 * page opens and closes, and how frame settings are filtered.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTestUtil } from '../domUtil.testing.ts';
import { WebViewComponent } from './webViewComponent.ts';
import { frameRules } from './webViewConfig.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('links open in the chat window, or outside it if the page may not frame them', () => {
  vi.useFakeTimers();
  // Only the test page's own host may be framed, so the first link below is left to the browser.
  const util = createTestUtil({ contentHosts: [location.host] });
  const webView = new WebViewComponent(util);
  const panel = webView.render();
  const frame = () => panel.querySelector('iframe');
  const clickLink = (address: string) => {
    const link = util.createAnchor(address, 'More', [], webView.linkHandler);
    const click = new MouseEvent('click', { cancelable: true });
    link?.dispatchEvent(click);
    // The link handler prevents the default only when it opens the page itself, so this tells the
    // two outcomes apart.
    return click.defaultPrevented;
  };
  expect([clickLink('https://elsewhere.example/'), frame()]).toEqual([false, null]);

  const address = `${location.origin}/framed`;
  expect([clickLink(address), frame()?.src]).toEqual([true, address]);
  // Reaches `helpDelay`, after which the bar with the alternative link appears.
  vi.advanceTimersByTime(1000);
  expect(panel.textContent).toContain('Click here');
  expect(panel.querySelector('a')?.href).toBe(address);
  webView.close();
  // The frame stays until the closing animation's 400 ms are over.
  vi.advanceTimersByTime(400);
  expect([frame(), panel.classList.contains('yelt-chat-none')]).toEqual([null, true]);
  util.destroy();
  expect(vi.getTimerCount()).toBe(0);
});

test('the focus returns when the page closes, even if the user presses it again while it closes', () => {
  vi.useFakeTimers();
  const util = createTestUtil();
  const webView = new WebViewComponent(util);
  const opener = document.createElement('button');
  document.body.append(opener, webView.render());
  opener.focus();
  webView.open('about:blank');
  // `open` has moved the focus to the close button, which also takes it when the help bar is
  // dismissed.
  const close = document.activeElement;
  vi.advanceTimersByTime(1000);
  const dismiss = opener.nextElementSibling?.querySelector<HTMLElement>('.yelt-chat-webview-error button');
  dismiss?.focus();
  dismiss?.click();
  expect([dismiss?.isConnected, document.activeElement === close]).toEqual([false, true]);
  webView.close();
  expect(document.activeElement === opener).toBe(true);
  // Moves the focus back into the closing panel. The closing timer must return it to the opener a
  // second time, before the panel is hidden.
  if (close instanceof HTMLElement) close.focus();
  vi.advanceTimersByTime(400);
  expect(document.activeElement === opener).toBe(true);
  opener.nextElementSibling?.remove();
  opener.remove();
  util.destroy();
});

test('a frame only gets rules that browsers support', () => {
  expect(frameRules({ referrerPolicy: 'Origin', sandbox: ['ALLOW-SCRIPTS', 'allow-all'] })).toEqual({
    referrerPolicy: 'origin',
    sandbox: ['allow-scripts'],
  });
  expect(frameRules({ referrerPolicy: 'all' })).toEqual({ referrerPolicy: 'no-referrer-when-downgrade', sandbox: [] });
});
