/*
 * Tests the message element in a real browser, from markup to events, focus and layout. The tests
 * put an element on a shared page and then read its DOM or the `events` list, which listeners on
 * the page's host fill as the bubbling events arrive. Each test starts with an empty list, so it
 * can compare the whole sequence. Because opening and closing are animated and asynchronous, tests
 * wait for the page to settle or poll before they check the outcome.
 */
import { Logger } from 'kxs/kxlogger';
import type { MessageItem } from 'kxs/kxmessage';
import 'kxs/kxmessage';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';

const page = useTestPage();
const events: string[] = [];

beforeEach(() => {
  events.length = 0;
  for (const type of ['kxBeforeOpen', 'kxOpen', 'kxClose']) page.host.addEventListener(type, () => events.push(type));
});

const show = (message: MessageItem, properties: Partial<HTMLElementTagNameMap['kx-message']> = {}) =>
  page.show('<kx-message></kx-message>', { message, ...properties });

/**
 * Gives undefined if the part isn't rendered, but an empty text if it's there without content. The
 * expectations below rely on that difference.
 */
const textIn = (element: Element, part: string) => element.querySelector(`.kx-message-${part}`)?.textContent;

describe('kx-message', () => {
  // The rows follow the order of precedence: the message's own category, then the element's
  // translations, then the built-in texts. An empty category counts as missing, so severity 4 with
  // `''` gives "Failed". The category "none" removes the part, hence undefined.
  it.each<[MessageItem, object, string | undefined]>([
    [{}, {}, 'Error'],
    [{ severity: 'info' }, {}, 'Information'],
    [{ severity: 4, category: '' }, { translations: { categories: { error: 'Failed' } } }, 'Failed'],
    [{ category: 'Own' }, { translations: { categories: { error: 'Failed' } } }, 'Own'],
    [{ category: 'Own' }, { displayOptions: { category: 'none' } }, undefined],
  ])('with the message %o and the properties %o, shows the category %s', async (message, properties, expected) => {
    expect(textIn(await show(message, properties), 'category')).toBe(expected);
  });

  it("opens even if the device can't play sounds", async () => {
    // The audio context is kept for the whole module once it exists, so this stub is only reached
    // as long as no earlier test has played the default beep.
    vi.stubGlobal('AudioContext', function refuse() {
      throw new DOMException('No output', 'NotSupportedError');
    });
    await show({ sound: 'defaults' });
    // Comes before the assertion, so that a failure doesn't leave the stub to later tests.
    vi.unstubAllGlobals();
    expect(events).toEqual(['kxBeforeOpen', 'kxOpen']);
  });

  it('shows details that are added after it has opened', async () => {
    const hasMore = observable(false);
    const markup = '<kx-message><kx-bind-if test="[[hasMore]]"><p slot="detail">More</p></kx-bind-if></kx-message>';
    await page.bind(markup, { hasMore });
    hasMore.value = true;
    expect(textIn(page.host, 'detail')).toBe('More');
  });

  it.each([
    ['in its message', '<kx-message message="[[message]]"></kx-message>'],
    ['in its slot', '<kx-message><p slot="detail">Try again.</p></kx-message>'],
  ])('shows the period at the end of an English sentence in right-to-left pages: %s', async (_, markup) => {
    page.host.dir = 'rtl';
    await page.bind(markup, { message: { detail: 'Try again.' } });
    const texts = document.createTreeWalker(page.host, NodeFilter.SHOW_TEXT);
    // The empty loop stops with the walker on the searched text node, whose single characters
    // `leftOf` then measures.
    while (texts.nextNode() && texts.currentNode.nodeValue !== 'Try again.');
    const leftOf = (index: number) => {
      const range = new Range();
      range.setStart(texts.currentNode, index);
      range.setEnd(texts.currentNode, index + 1);
      return range.getBoundingClientRect().left;
    };
    // Index 9 is the period and index 0 the "T". If the sentence took the page's direction, the
    // period would be drawn to the left of the "T".
    expect(leftOf('Try again'.length)).toBeGreaterThan(leftOf(0));
    page.host.removeAttribute('dir');
  });

  it('moves the focus to the next control when the user closes it', async () => {
    await page.show('<button>Before</button><kx-message></kx-message><button>After</button>');
    page.find('.kx-message-close').focus();
    await userEvent.keyboard('{Enter}');
    // Polls because the focus moves only after the closing animation and the `kxClose` event.
    await expect.poll(() => document.activeElement?.textContent).toBe('After');
  });

  it('shows changes of its message', async () => {
    const element = await show({ severity: 'warning', summary: 'a' });
    element.setProperty('message.severity', 'confirmation');
    element.setProperty('message.detail', 'b');
    const container = element.firstElementChild;
    expect([container?.className, container?.role]).toEqual(['kx-message-container kx-message-confirmation', 'status']);
    expect(['category', 'summary', 'detail'].map((part) => textIn(element, part))).toEqual(['Done', 'a', 'b']);
    // Replaces the whole message, so the detail set before is gone along with the close button.
    element.setProperty('message', { closeAffordance: 'none' });
    expect([element.querySelector('button'), textIn(element, 'detail')]).toEqual([null, undefined]);
  });

  it('shows its time, and the date unless that is today', async () => {
    const today = new Date();
    today.setHours(15, 7);
    // `\s` also matches the special spaces that locale data can put before "PM".
    expect(textIn(await show({ timestamp: today.toISOString() }), 'timestamp')).toMatch(/^03:07\sPM$/);
    expect(textIn(await show({ timestamp: '2024-02-29T08:30:00' }), 'timestamp')).toMatch(/^02\/29\/24, 08:30\sAM$/);
    const info = vi.spyOn(Logger, 'info');
    expect(textIn(await show({ timestamp: 'soon' }), 'timestamp')).toBe('');
    expect(info).toHaveBeenCalledWith('Kestrix kx-message: Invalid value for message.timestamp: soon');
    info.mockRestore();
  });

  it('fires a single close event, even if close is called twice or while it opens', async () => {
    const first = await show({ summary: 'a' });
    first.close();
    first.close();
    await page.settle();
    // The second call finds the first one's closing still pending and is ignored.
    expect([events, first.firstElementChild?.checkVisibility()]).toEqual([
      ['kxBeforeOpen', 'kxOpen', 'kxClose'],
      false,
    ]);
    events.length = 0;
    // Must listen before the element is shown, because the event fires while it's opening. Closing
    // at that moment is postponed until the message is open, so `kxOpen` still comes before
    // `kxClose`.
    const opening = new Promise((resolve) => page.host.addEventListener('kxBeforeOpen', resolve, { once: true }));
    const second = show({ summary: 'b' });
    await opening;
    page.find('kx-message').close();
    await second;
    await vi.waitFor(() => expect(events).toEqual(['kxBeforeOpen', 'kxOpen', 'kxClose']));
  });

  it('closes after its timeout, but not while the user is touching it', async () => {
    const element = await show({ autoTimeout: 80 });
    const container = element.firstElementChild;
    const point = (type: string) => container?.dispatchEvent(new PointerEvent(type, { pointerType: 'touch' }));
    point('pointerdown');
    // Waits twice the timeout of 80 ms, so a timer that ignored the touch would have fired by now.
    // `pointerleave` then starts a new full delay.
    await new Promise((resolve) => setTimeout(resolve, 160));
    expect(events).not.toContain('kxClose');
    point('pointerleave');
    await vi.waitFor(() => expect(events).toContain('kxClose'));
  });

  it.each([
    ['ltr', 'right', 'touch', true],
    ['ltr', 'left', 'touch', false],
    ['ltr', 'down', 'touch', false],
    ['rtl', 'left', 'touch', true],
    ['rtl', 'up', 'touch', true],
    ['ltr', 'up', 'mouse', false],
  ] as const)('in %s pages, a swipe %s by %s closes the message: %s', async (dir, direction, pointerType, expected) => {
    document.documentElement.dir = dir;
    // Registered as a cleanup, so that the direction is reset even if the test fails.
    onTestFinished(() => document.documentElement.removeAttribute('dir'));
    const element = await show({ summary: 'a' });
    const originalEvent = new PointerEvent('pointerup');
    const gesture = { type: 'swipe', direction, pointerType, originalEvent } as const;
    const stroke = { deltaX: 0, deltaY: 0, distance: 60, time: 100, target: element };
    const event = new RecognizedGestureEvent({ ...gesture, ...stroke });
    element.firstElementChild?.dispatchEvent(event);
    await page.settle();
    // The handler prevents the default only for swipes that close the message, so both values must
    // agree.
    expect([event.defaultPrevented, events.includes('kxClose')]).toEqual([expected, expected]);
  });
});
