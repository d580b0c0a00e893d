/*
 * Renders messages in a real browser and checks what users can see and press. `show` builds a
 * component through the factory, puts its element into `host` and records the presses that the
 * component reports. `host` is attached before each test and emptied afterwards, because focus,
 * scrolling and layout need elements that are in the document. Expectations that depend on
 * scrolling, image loading or closing are polled, since their results arrive later.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Action, Card, Payload } from '../../core/messages.ts';
import type { ChatSettings } from '../../sdk/settings.ts';
import { createTestUtil } from '../domUtil.testing.ts';
import type { ActionClickEvent } from './messageComponent.ts';
import { isFeedbackComponent, MessageComponentFactory } from './messageComponentFactory.ts';

const host = document.createElement('div');
beforeEach(() => document.body.append(host));
afterEach(() => {
  host.replaceChildren();
  host.remove();
  // The card test sets the direction, which would otherwise carry over to the next test.
  host.dir = '';
});

/**
 * Takes chat settings and `isOwn` in one object. `isOwn` leaves out the source, which makes it a
 * message of the user instead of the assistant.
 */
function show(
  messagePayload: Payload,
  { isOwn = false, ...settings }: Partial<ChatSettings> & { isOwn?: boolean } = {},
) {
  const util = createTestUtil(settings);
  const message = isOwn ? { messagePayload } : { messagePayload, source: 'BOT' as const };
  const component = MessageComponentFactory.fromMessage(util, message);
  const presses: Pick<ActionClickEvent, 'type' | 'label' | 'payload'>[] = [];
  // Drops `messageComponent`, so that the tests can compare presses with plain objects.
  component.onActionClick = ({ type, label, payload }) => presses.push({ type, label, payload });
  const element = component.render();
  host.append(element);
  return { component, element, presses };
}

/**
 * A data address needs no server, so the image loads in the test.
 */
const picture = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>';
/**
 * If this ran as markup, the failing image would change the document's title, which the test
 * checks at the end.
 */
const hostileMarkup = '<img src="x" onerror="document.title=\'broken into\'"><a href="javascript:alert(1)">x</a>';
const script = 'javascript:alert(1)';
const action: Action = { type: 'url', label: hostileMarkup, url: script, imageUrl: script };
/**
 * One set of rows serves as table rows and as forms, since both consist of fields.
 */
const rows = [{ fields: [{ displayType: 'link', label: hostileMarkup, value: script }] }] as const;
const headings = [{ label: hostileMarkup }];
const commonParts = {
  headerText: hostileMarkup,
  footerText: hostileMarkup,
  actions: [action],
  globalActions: [action],
};

test.for<Payload>([
  { type: 'text', text: hostileMarkup, ...commonParts },
  { type: 'attachment', attachment: { type: 'image', url: script, title: hostileMarkup }, ...commonParts },
  { type: 'attachment', attachment: { type: 'file', url: script, title: hostileMarkup }, ...commonParts },
  { type: 'location', location: { latitude: 1, longitude: 2, title: hostileMarkup, url: script } },
  {
    type: 'card',
    layout: 'vertical',
    cards: [{ title: hostileMarkup, description: hostileMarkup, url: script, imageUrl: script }],
  },
  { type: 'table', headings, rows, ...commonParts },
  { type: 'form', forms: rows, formColumns: 1, ...commonParts },
  { type: 'tableForm', headings, rows, forms: rows, formColumns: 2, ...commonParts },
  { type: 'raw', payload: { text: hostileMarkup } },
])('a message of type $type neither runs nor links to the scripts it contains', (payload) => {
  const { element } = show(payload);
  // Stops the links from leaving the test page before the buttons below are clicked, as a button
  // may click a link.
  for (const link of host.querySelectorAll('a')) {
    link.addEventListener('click', (event) => event.preventDefault());
    expect(link.protocol).not.toBe('javascript:');
  }
  for (const button of element.querySelectorAll('button')) button.click();
  expect(element.querySelector('[onerror], [src^="javascript:"]')).toBeNull();
  expect(document.title).not.toContain('broken');
});

test('buttons report the value to send or share, unless they are disabled', () => {
  const postback = { state: 'orders' };
  const actions: Action[] = [
    { type: 'postback', label: 'Orders', postback },
    { type: 'share', label: 'Share' },
    { type: 'location', label: 'Near me' },
  ];
  const { component, element, presses } = show({ type: 'text', text: 'What next?', actions });
  const pressAll = () => {
    for (const button of element.querySelectorAll('button')) button.click();
    // Returns the presses and empties the list, so each call reports only its own clicks.
    return presses.splice(0);
  };
  // The share button reports the message's text, while the location button has no value yet.
  expect(pressAll()).toEqual([
    { type: 'postback', label: 'Orders', payload: postback },
    { type: 'share', label: 'Share', payload: 'What next?' },
    { type: 'location', label: 'Near me', payload: undefined },
  ]);
  component.disablePostbacks();
  // The location button is silent too, so it counts as needing a connection just like the
  // postback.
  expect(pressAll()).toMatchObject([{ type: 'share' }]);
  component.disableActions();
  expect(pressAll()).toEqual([]);
  component.enableActions();
  // Includes the two buttons that `disablePostbacks` had turned off before.
  expect(pressAll()).toHaveLength(3);
});

test('a link button opens its address as configured by the host', () => {
  const opened: unknown[] = [];
  const onclick = (event: Event) => {
    event.preventDefault();
    // `currentTarget` is set only while the event is being dispatched, so it has to be read here.
    opened.push(event.currentTarget);
  };
  const actions: Action[] = [{ type: 'url', label: 'Open', url: 'https://a.example/1' }];
  const { element, presses } = show({ type: 'text', text: 'Here', actions }, { linkHandler: { onclick } });
  element.querySelector('button')?.click();
  // An array with one link turns into that link's address as a string.
  expect(String(opened)).toBe('https://a.example/1');
  // The message handles links itself, so `onActionClick` hears nothing of them.
  expect(presses).toEqual([]);
});

test('clicking a star sends the rating and fills the stars up to it', () => {
  const actions = ['1', '2', '3'].map((label): Action => ({ type: 'postback', label, postback: `stars ${label}` }));
  const payload = { type: 'text', text: 'How was it?', actions, channelExtensions: { displayType: 'stars' } } as const;
  const { component, element, presses } = show(payload);
  const countFilledStars = () => element.querySelectorAll('input.yelt-chat-active').length;
  // The second star, so two stars should fill.
  const star = element.querySelectorAll('label')[1];
  star?.dispatchEvent(new MouseEvent('mouseover'));
  expect(countFilledStars()).toBe(2);
  star?.dispatchEvent(new MouseEvent('mouseleave'));
  expect(countFilledStars()).toBe(0);
  star?.click();
  // The fill stays after the click, unlike after hovering, and the press carries the postback of
  // the second action.
  expect([countFilledStars(), presses]).toEqual([2, [{ type: 'postback', label: '2', payload: 'stars 2' }]]);
  if (!isFeedbackComponent(component)) throw new Error('No stars');
  component.highlightRating('3');
  expect(countFilledStars()).toBe(3);
  // A text that is not a rating brings back the two stars of the click, in place of the three just
  // highlighted.
  component.highlightRating('thanks');
  expect(countFilledStars()).toBe(2);
  component.disableActions();
  star?.click();
  // Still the one press from before, as the click on a disabled star adds none.
  expect(presses).toHaveLength(1);
});

test.for(['ltr', 'rtl'])('a row of cards can be scrolled with its buttons (%s)', async (direction) => {
  host.dir = direction;
  const cards = ['One', 'Two', 'Three', 'Four'].map((title): Card => ({ title }));
  const { element } = show({ type: 'card', layout: 'horizontal', cards });
  const strip = element.querySelector<HTMLElement>('.yelt-chat-card-message-cards');
  if (!strip) throw new Error('No strip');
  // Fixed sizes make the distances predictable: four cards of 200 pixels in a strip of 300 leave
  // 500 pixels to scroll.
  Object.assign(strip.style, { display: 'flex', overflowX: 'auto', width: '300px' });
  for (const card of strip.children) if (card instanceof HTMLElement) card.style.flex = '0 0 200px';
  // A button counts as hidden if its parent has the `none` class. The buttons stay in the
  // document, so looking for them alone would not tell.
  const getVisibleButtons = () =>
    [...element.querySelectorAll('button')]
      .filter((button) => !button.parentElement?.classList.contains('yelt-chat-none'))
      .map(({ title }) => title);
  const press = (title: string) => element.querySelector<HTMLElement>(`button[title="${title}"]`)?.click();
  // At the start there is nothing to scroll back to.
  await expect.poll(getVisibleButtons).toEqual(['Next card']);
  press('Next card');
  await expect.poll(getVisibleButtons).toEqual(['Previous card', 'Next card']);
  press('Next card');
  // Two cards, minus the space for the button that scrolls back.
  await expect.poll(() => Math.abs(strip.scrollLeft)).toBe(400 - 56);
  // From 344 only 156 pixels remain, so this press reaches the end and the button for the next
  // card disappears.
  press('Next card');
  await expect.poll(getVisibleButtons).toEqual(['Previous card']);
});

test('each table row shows and hides its own details', () => {
  const field = (label: string, value: string) => ({ displayType: 'text', label, value }) as const;
  const { element } = show({
    type: 'tableForm',
    headings: [{ label: 'Account' }],
    rows: [{ fields: [field('Account', 'Ballymore')] }, { fields: [field('Account', 'Dunmore')] }],
    forms: [{ fields: [field('City', 'Mallow')] }, { fields: [field('City', 'Cork')] }],
    formColumns: 1,
  });
  // The toggles are the only buttons in this message, one for each row in order.
  const toggles = [...element.querySelectorAll('button')];
  const getExpandedStates = () => toggles.map(({ ariaExpanded }) => ariaExpanded);
  // The click bubbles from the button to its row, where the listener is.
  toggles[1]?.click();
  expect(getExpandedStates()).toEqual(['false', 'true']);
  const details = [...element.querySelectorAll('.yelt-chat-table-message-details')];
  // Only the second row's details open, and the first row's stay hidden.
  expect(details.map((row) => row.classList.contains('yelt-chat-none'))).toEqual([true, false]);
  toggles[1]?.click();
  expect(getExpandedStates()).toEqual(['false', 'false']);
});

test('an image opens over the page, and Escape returns the focus', async () => {
  const { element } = show({ type: 'attachment', attachment: { type: 'image', url: picture, title: 'The%20plant' } });
  const findZoomButton = () => element.querySelector<HTMLElement>('button[title="Open image viewer"]');
  // The button for zooming appears only after a while, so the click has to wait for it.
  await expect.poll(findZoomButton).not.toBeNull();
  element.querySelector('img')?.click();
  const viewer = document.querySelector('dialog');
  // The title arrives URL-encoded, and the viewer's label shows it decoded.
  expect(viewer?.ariaLabel).toBe('The plant');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => viewer?.isConnected).toBe(false);
  // The focus goes to the button even though the click was on the image itself.
  expect(document.activeElement).toBe(findZoomButton());
});

test.for(['image', 'audio', 'video'] as const)('content that the page may not load is shown as a link: %s', (type) => {
  const url = 'https://files.example/a/1';
  // The address differs from the `data:` picture above in that the test's page is not set up to
  // load from it.
  const { element } = show({ type: 'attachment', attachment: { type, url } }, { isOwn: true });
  expect(element.querySelector('a')?.href).toBe(url);
  // No element may even try to load the address, so nothing with a `src` is left.
  expect(element.querySelector('[src]')).toBeNull();
});
