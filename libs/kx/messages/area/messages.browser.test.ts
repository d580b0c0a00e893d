/*
 * Runs the message area in a real browser, from the bound markup to the keyboard and the floating
 * layer. A test binds markup, changes observables or presses keys, and then waits until the
 * visible messages and the open popups are as expected. In the tests with a list, closing a
 * message calls `forget`, which records the event in the shared `onClosed` mock and takes the item
 * out of the list. The mock is reset before each test, so its calls belong to one test only.
 */
import type { MessageItem } from 'kxs/kxmessage';
import { observable, observableArray } from 'kxs/kxobservable';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import 'kxs/kxmessages';
import { Logger } from 'kxs/kxlogger';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const position = { my: 'end top', at: 'end bottom', of: '#spacer' };

const page = useTestPage();
const onClosed = vi.fn();

beforeEach(() => {
  onClosed.mockReset();
});

/**
 * Messages in a hidden area still exist in the document, so they have to be filtered out by
 * visibility.
 */
const visibleMessages = () =>
  [...document.querySelectorAll('kx-message')].filter((message) => message.checkVisibility());
const texts = () => visibleMessages().map((message) => message.querySelector('.kx-message-text')?.textContent);

describe('kx-messages with a list of messages', () => {
  const markup = `<div id="spacer"></div><input id="field">
    <kx-messages messages="[[messages]]" position="[[position]]" display="notification">
      <template slot="messageTemplate" data-kx-as="item">
        <kx-message message="[[item.data]]" on-kx-close="[[forget]]"></kx-message>
      </template>
    </kx-messages>`;

  // Returns the observables too, so that a test can change the list or the position after binding.
  async function showList(...items: readonly MessageItem[]) {
    const messages = observableArray(items);
    const place = observable<unknown>(position);
    const forget = (event: CustomEvent, item: { readonly data: MessageItem }) => {
      onClosed(event.detail);
      messages.remove(item.data);
    };
    await page.bind(markup, { messages, position: place, forget });
    return { messages, place };
  }

  it('floats above the page only while there are messages, and announces each message once', async () => {
    const { messages } = await showList();
    expect(ZOrderUtils.hasPopupsOpen()).toBe(false);
    // The first message has no severity and is expected to appear as an error.
    messages.push({ detail: 'Not saved' }, { severity: 'confirmation', summary: 'Called', detail: 'Ann' });
    await vi.waitFor(() => expect(texts()).toEqual(['ErrorNot saved', 'DoneCalledAnn']));
    await page.settle();
    expect(document.querySelector('.kx-messages-layer > kx-messages')).not.toBeNull();
    // The search for an outer live region starts at the parent, to skip the message's own role. It
    // has to find nothing, because nested live regions could announce a message twice.
    const liveRegions = visibleMessages().map((message) => [
      message.querySelector('[role=alert], [role=status]')?.role,
      message.parentElement?.closest('[aria-live], [role=alert], [role=status]'),
    ]);
    expect(liveRegions).toEqual([
      ['alert', null],
      ['status', null],
    ]);
    messages.value = [];
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
  });

  it("shows the newest messages if they don't all fit, and scrolls to the others", async () => {
    await showList(...Array.from({ length: 40 }, (_, at) => ({ summary: `Message ${at}` })));
    await vi.waitFor(() => expect(visibleMessages().length).toBe(40));
    await page.settle();
    // The defaults of -1 make a missing message count as outside the viewport.
    const isInViewport = (message?: Element) => {
      const { top = -1, bottom = -1 } = message?.getBoundingClientRect() ?? {};
      return top >= 0 && bottom <= innerHeight;
    };
    const [first, last] = [visibleMessages().at(0), visibleMessages().at(-1)];
    expect([first, last].map(isInViewport)).toEqual([false, true]);
    first?.scrollIntoView();
    expect([first, last].map(isInViewport)).toEqual([true, false]);
  });

  // Closing "a" moves the focus to "b", the message after it, and closing "b" moves it to "c".
  // When "c" closes, no message is left and the focus returns to the field where F6 was pressed.
  it('moves the focus from message to message, then back to where it was', async () => {
    await showList({ summary: 'a' }, { summary: 'b' }, { summary: 'c' });
    const field = document.getElementById('field');
    field?.focus();
    await userEvent.keyboard('{F6}');
    const focusedMessage = () => document.activeElement?.closest('kx-message')?.querySelector('.kx-message-summary');
    expect(focusedMessage()?.textContent).toBe('a');
    // Shift+Tab on the first message wraps around to the last, and the Tab below wraps forward to
    // the first again. Floating messages keep the focus this way.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(focusedMessage()?.textContent).toBe('c');
    await userEvent.keyboard('{Tab}{Escape}');
    await vi.waitFor(() => expect(focusedMessage()?.textContent).toBe('b'));
    for (const remaining of [1, 0]) {
      await userEvent.keyboard('{Enter}');
      await vi.waitFor(() => expect(visibleMessages().length).toBe(remaining));
    }
    expect(document.activeElement).toBe(field);
    // Escape reaches the close event as a key press, but Enter as the click of the focused button.
    expect(onClosed.mock.calls.map(([{ message, originalEvent }]) => [message.summary, originalEvent.type])).toEqual([
      ['a', 'keydown'],
      ['b', 'click'],
      ['c', 'click'],
    ]);
  });

  // The press makes the area forget the field. A dispatched event doesn't move the focus by
  // itself, so `blur` does it. The focus is then on the body, the state in which the area would go
  // back to the field if it still remembered it.
  it('does not restore the focus if the user has pressed elsewhere on the page', async () => {
    const { messages } = await showList({ summary: 'a' });
    page.find('#field').focus();
    const message = page.find('.kx-message-container');
    message.focus();
    page.host.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    message.blur();
    messages.value = [];
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
    expect(document.activeElement).toBe(document.body);
  });

  it('moves between the page and the floating layer when its position changes', async () => {
    const { place } = await showList({ summary: 'a' });
    place.value = null;
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
    // Back in the page, the message must not have an ancestor with `aria-hidden`, or screen
    // readers would skip it.
    expect([texts(), page.host.querySelector('[aria-hidden=true] [role=alert]')]).toEqual([['Errora'], null]);
    place.value = position;
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(true));
    const area = page.find('kx-messages');
    // Messages are matched by content, so a new object with the same summary closes "a", and the
    // other one closes nothing. The recorded event has no `originalEvent`, because no user action
    // caused it.
    area.close({ summary: 'other' });
    area.close({ summary: 'a' });
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
    expect(onClosed).toHaveBeenCalledExactlyOnceWith({ message: { summary: 'a' } });
  });
});

describe('kx-messages with messages in its markup', () => {
  // The `<i>` is removed and logged, but `kx-bind-if` may stay, and the message that it renders
  // opens as well.
  it('opens its messages together, and removes other elements', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const markup = `<kx-messages><kx-message message.summary="a"></kx-message><i>b</i>
      <kx-bind-if test="[[isLate]]"><kx-message message.summary="c"></kx-message></kx-bind-if></kx-messages>`;
    await page.bind(markup, { isLate: true });
    expect(texts()).toEqual(['Errora', 'Errorc']);
    expect(error.mock.calls).toEqual([
      ['Kestrix kx-messages: can contain only kx-message children in its default slot. Found <i> instead.'],
    ]);
    error.mockRestore();
    // The loop runs over an array made beforehand, so messages that disappear meanwhile don't
    // disturb it.
    for (const message of visibleMessages()) message.close();
    await vi.waitFor(() => expect(page.host.querySelector('[role=region]')?.checkVisibility()).toBe(false));
  });
});
