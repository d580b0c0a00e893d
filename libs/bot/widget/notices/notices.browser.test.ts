/*
 * Checks the time-dependent behavior of the timestamp, the typing indicator and the banner. Fake
 * timers move the clock by exact amounts, and real ones are restored after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Banner } from '../dom/banner.ts';
import { createTestUtil } from '../domUtil.testing.ts';
import { RelativeTimestampComponent } from './relativeTimestamp.ts';
import { TypingIndicatorComponent } from './typingIndicator.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('the relative time of the last message stays up to date, even over months', () => {
  vi.useFakeTimers();
  const util = createTestUtil();
  const timestamp = new RelativeTimestampComponent(util);
  const text = () => timestamp.render().textContent;
  timestamp.refresh('bot');
  expect(text()).toBe('Now');
  vi.advanceTimersByTime(60_000);
  expect(text()).toBe('1min ago');
  const day = 86_400_000;
  timestamp.setRelativeTime(new Date(Date.now() - 100 * day));
  // 119 days are still three full months of 30 days, and one day more makes four.
  vi.advanceTimersByTime(19 * day);
  expect(text()).toBe('3mth ago');
  vi.advanceTimersByTime(day);
  expect(text()).toBe('4mth ago');
  util.destroy();
  // Destroying the utility must also stop the timestamp's timer, or it would go on without a chat.
  expect(vi.getTimerCount()).toBe(0);
});

test('the typing indicator disappears if no answer arrives', () => {
  vi.useFakeTimers();
  const util = createTestUtil({ typingIndicatorTimeout: 5 });
  const pane = document.createElement('div');
  const indicator = new TypingIndicatorComponent(util);
  indicator.append(pane);
  vi.advanceTimersByTime(4000);
  // Starts the five seconds again at second 4. At second 8 the indicator is therefore still there,
  // and at second 9 it goes. Appending it twice doesn't duplicate it.
  indicator.append(pane);
  vi.advanceTimersByTime(4000);
  expect(pane.childElementCount).toBe(1);
  vi.advanceTimersByTime(1000);
  expect(pane.childElementCount).toBe(0);
});

test('a banner closes automatically, but stays if it is shown again while closing', () => {
  vi.useFakeTimers();
  const pane = document.createElement('div');
  const banner = new Banner(createTestUtil(), { text: 'No position', closeText: 'Dismiss', autoClose: true });
  banner.show(pane);
  vi.advanceTimersByTime(6000);
  // By now the banner is already closing. Showing it again must cancel the removal and restart the
  // time, so it is still there 5 seconds later and gone after 6.2.
  banner.show(pane);
  vi.advanceTimersByTime(5000);
  expect(pane.childElementCount).toBe(1);
  vi.advanceTimersByTime(1200);
  expect(pane.childElementCount).toBe(0);
});

test('a banner returns the focus when the user closes it', () => {
  const opener = document.createElement('button');
  document.body.append(opener);
  // The opener must have the focus before the banner is shown, as that is where it should return.
  opener.focus();
  const banner = new Banner(createTestUtil(), { text: 'No position', closeText: 'Dismiss' });
  banner.show(document.body);
  const close = banner.element.querySelector('button');
  close?.focus();
  close?.click();
  expect(document.activeElement === opener).toBe(true);
  opener.remove();
  banner.element.remove();
});
