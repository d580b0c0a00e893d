/*
 * Checks what `PageMessages` leaves in `shown` after a sequence of calls, using the instance of
 * the current runtime. The tests cover replacement by later messages, held banners, a change of
 * screen and a logout. `banner` has neither an id nor a timeout, so tests add these where the
 * outcome depends on them.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { type PageMessage, PageMessages } from './pageMessages.ts';

useOfflineApp();
let messages: PageMessages;

beforeEach(() => {
  messages = PageMessages.getInstance();
});

const banner = { message: 'banner', isToastBanner: true };

it.each<[string, readonly PageMessage[], string]>([
  ['one message at a time', [{ message: 'a' }, { message: 'b' }], 'b'],
  [
    'several messages if the new one keeps the others',
    [{ message: 'a' }, { message: 'b', doNotClearMessages: true }],
    'a b',
  ],
  ['banners next to a message', [{ message: 'a' }, banner, { message: 'b' }], 'banner b'],
  [
    'only the latest message with an id',
    [
      { ...banner, messageId: '1' },
      { ...banner, message: 'new', messageId: '1' },
    ],
    'new',
  ],
])('shows %s', (_, newMessages, expected) => {
  // In the third row, “b” drops “a” but not the banner, since a message without an id replaces
  // only those that aren't banners.
  for (const message of newMessages) messages.show(message);
  expect(messages.shown.value.map(({ message }) => message).join(' ')).toBe(expected);
});

it('holds back banners until they are released, but not other messages', () => {
  messages.holdBanners();
  messages.show(banner);
  messages.show({ message: 'a', type: 'MESSAGE_TYPE_ERROR' });
  expect(messages.shown.value).toMatchObject([{ message: 'a', severity: 'error' }]);
  messages.releaseBanners();
  messages.show(banner);
  // The error, the released banner and the new one: without an id, equal banners don't replace
  // each other.
  expect(messages.shown.value.length).toBe(3);
});

it("doesn't show a banner that was removed while it was held back", () => {
  messages.holdBanners();
  messages.show({ ...banner, messageId: 'deletion' });
  messages.remove(({ messageId }) => messageId === 'deletion');
  messages.releaseBanners();
  expect(messages.shown.value).toEqual([]);
});

it('keeps new banners, and those without a timeout, on the next screen', () => {
  // `leaveScreen` compares `Date.now()` with `shownAt`, so faking the date is enough.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const done = { ...banner, message: 'done', autoTimeout: 10_000 };
  for (const message of [{ message: 'a' }, banner, done]) messages.show(message);
  const leave = () => {
    messages.leaveScreen();
    return messages.shown.value.map(({ message }) => message);
  };
  expect(leave()).toEqual(['banner', 'done']);
  vi.advanceTimersByTime(3000);
  // After 3000 ms, “done” is past the reading time of 2000 ms, so it goes although its own timeout
  // is 10,000 ms.
  expect(leave()).toEqual(['banner']);
});

it('removes all messages when the user logs out', () => {
  messages.show(banner);
  messages.holdBanners();
  messages.show(banner);
  document.dispatchEvent(new CustomEvent('logoutComplete'));
  // Logout also discards the held list, so there is nothing left to release.
  messages.releaseBanners();
  expect(messages.shown.value).toEqual([]);
});
