/*
 * Drives the banner from outside, through the test phone's network and queues that publishQueue
 * puts into the store, and checks what users would notice: the states in its class list, its
 * texts, the room on the page, and the events it sends. The view model reacts to both sources, so
 * the order of network and queue changes decides which state appears. Results are mostly polled,
 * because the page catches up some time after a change. Tests that replace timers do so before
 * they show the banner, so that its own timers are the fake ones.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Runtime, state } from 'vkcore';
import { LocalAuthManager } from '../../../auth/localAuthManager.ts';
import { LoginService } from '../../../auth/loginService.ts';
import { SignInPause } from '../../../auth/signInPause.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { publishQueue } from './queue.testing.ts';
import './index.ts';

const elementPage = useElementPage();
let globalBody: HTMLElement;

// PageTop looks up this id once, when it is constructed, so the element has to be in the document
// before a test shows the banner.
beforeEach(() => {
  globalBody = Object.assign(document.createElement('div'), { id: 'globalBody' });
  document.body.append(globalBody);
});

afterEach(() => globalBody.remove());

const longTimeout = { timeout: 20_000 };
const hasBannerSpace = () => globalBody.classList.contains('vkm-has-banner');
/**
 * A string such as "50", or undefined while no bar is on the page, so expected values are strings,
 * too.
 */
const getProgress = () => document.querySelector('.sync-banner kx-progress-bar')?.ariaValueNow;

/** Expects a banner with these states. Without a state, expects that there's no banner. */
async function expectBanner(states = '', ...texts: readonly string[]): Promise<void> {
  await vi.waitFor(() => {
    const banner = document.querySelector('.sync-banner');
    // The first class has to be "sync-banner" itself; the rest are the states. Without a banner
    // the result is an empty string, but a banner without states would give the same, so the last
    // expectation also checks that the element and its room are both there or both missing.
    expect([...(banner?.classList ?? [])].slice(1).join(' ')).toBe(states);
    for (const text of texts) expect(banner?.textContent).toContain(text);
    expect([banner !== null, hasBannerSpace()]).toEqual([states !== '', states !== '']);
  }, longTimeout);
}

it('counts pending changes while offline, and shows the progress of sending them when the connection is back', async () => {
  await elementPage.show('kx-vkm-sync-banner');
  publishQueue(4);
  await expectBanner();
  elementPage.phone().network.goOffline();
  await expectBanner('offline', '4 pending changes');

  elementPage.phone().network.goOnline();
  await expectBanner('reconnected', 'Back online', '4 pending');
  await expect.poll(getProgress).toBe('0');
  // Four changes were waiting when the connection came back, so two left means (4 - 2) / 4 = 50
  // percent.
  publishQueue(2);
  await expect.poll(getProgress).toBe('50');
  // A change added while sending makes the view model's value negative: (4 - 5) / 4 = -25 percent.
  // The bar has to report 0 then.
  publishQueue(5);
  await expect.poll(getProgress).toBe('0');
  publishQueue(0);
  await expectBanner();

  elementPage.phone().network.goOffline();
  await expectBanner('offline', 'Offline');
  elementPage.phone().network.goOnline();
  await expectBanner();
});

it('stays hidden after the user dismisses it, until another change fails or the phone goes offline', async () => {
  const events = collectEvents(globalBody, 'showPendingSync');
  await elementPage.show('kx-vkm-sync-banner');
  publishQueue(1, 2);
  await expectBanner('failed', '2 changes didn’t sync');
  await press('Dismiss Banner');
  // Two failures are no more than the two already counted, so the dismissal holds although the
  // view model sets showBanner again. A third one exceeds the count and ends the dismissal.
  publishQueue(0, 2);
  await expectBanner();
  expect(events).toEqual([]);

  publishQueue(0, 3);
  await press('3 changes didn’t sync');
  expect(events).toHaveLength(1);
  await press('Dismiss Banner');
  // Resolved failures must not hide later ones.
  publishQueue(0);
  // One failure exceeds the count of 0 from the line before. Compared with the earlier 3, it would
  // stay hidden.
  publishQueue(0, 1);
  await expectBanner('failed', '1 change didn’t sync');

  await press('Dismiss Banner');
  elementPage.phone().network.goOffline();
  // The number of pending changes is the length of the whole queue, so it includes the refused
  // one.
  await expectBanner('offline', '1 pending change');
  elementPage.phone().network.goOnline();
  await expectBanner('failed');
});

it('asks for the sign-in that pending changes wait for', async () => {
  await elementPage.show('kx-vkm-sync-banner');
  const pause = SignInPause.getInstance();
  pause.begin();
  // A refused change doesn't wait for the sign-in: the queue's length of 1 isn't greater than its
  // 1 failure, so the failure is shown although the pause is active.
  publishQueue(0, 1);
  await expectBanner('failed');
  publishQueue(1);
  await expectBanner('reconnected', 'Sign in to sync', '1 pending');
  await press('Sign in to sync');
  expect(pause.isActive.peek()).toBe(false);
  // Only the need to sign in kept the banner visible. The connection was never lost, so nothing
  // else shows it once the pause ends, even with a change still pending.
  await expectBanner();
});

describe('the alert about a lost connection', () => {
  const isAlertVisible = () => document.querySelector('.alert-box-card')?.checkVisibility() ?? false;

  // With shouldAdvanceTime, the fake clock also moves along with real time, so code that waits
  // with setTimeout doesn't hang.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true }));

  function goOfflineFor(milliseconds: number): void {
    elementPage.phone().network.goOffline();
    vi.advanceTimersByTime(milliseconds);
  }

  it('opens only once, after five seconds offline, and closes when the connection is back', async () => {
    await elementPage.show('kx-vkm-sync-banner');
    goOfflineFor(2000);
    elementPage.phone().network.goOnline();
    // Two interruptions of 2 and 4 seconds must not add up: going online cancels the first timer,
    // and the second needs its own 5 seconds, which the next advance of 1000 completes.
    goOfflineFor(4000);
    expect(isAlertVisible()).toBe(false);
    vi.advanceTimersByTime(1000);
    await expect.element(page.getByText('You’re offline'), longTimeout).toBeVisible();
    elementPage.phone().network.goOnline();
    await expect.poll(isAlertVisible).toBe(false);
    goOfflineFor(9000);
    await expectBanner('offline');
    expect(isAlertVisible()).toBe(false);
  });

  it.each([
    ['types', () => globalBody.appendChild(document.createElement('input')).focus()],
    [
      'is in a form',
      () => globalBody.append(Object.assign(document.createElement('div'), { className: 'vkm-form-page' })),
    ],
    [
      'chooses a day in the calendar',
      () => {
        const container = Object.assign(document.createElement('div'), { id: 'display-date-container' });
        // The button has to be a direct child of the container, since the selector for an open
        // month uses the child combinator.
        container.innerHTML = '<button aria-expanded="true"></button>';
        globalBody.append(container);
      },
    ],
    ['has the menu open', () => Runtime.current.get(FrontLayer).add(() => {})],
    [
      'has chosen to work offline',
      () => {
        LoginService.getInstance().authInstance = new LocalAuthManager(true);
      },
    ],
  ])('does not interrupt a user who %s', async (_, startWork) => {
    await elementPage.show('kx-vkm-sync-banner');
    startWork();
    // Nine seconds exceed the delay of five, so the timer does fire and the alert is held back by
    // the checks that follow it.
    goOfflineFor(9000);
    await expectBanner('offline');
    expect(isAlertVisible()).toBe(false);
  });
});

it.each([300, 3000])('keeps the visible content in place if the user has scrolled by %i pixels', async (top) => {
  const [list, card] = [document.createElement('div'), document.createElement('div')];
  list.style.cssText = 'position: fixed; inset: var(--banner-room) 0 0; overflow: auto';
  card.style.height = '3000px';
  list.append(card);
  globalBody.append(list);
  // The browser limits this to the end of the list, so 3000 stands for a user at the very bottom,
  // where the scroll range itself changes with the list's height.
  list.scrollTop = top;
  const before = card.getBoundingClientRect().top;
  await elementPage.show('kx-vkm-sync-banner');
  elementPage.phone().network.goOffline();
  await expectBanner('offline');
  await expect.poll(() => list.getBoundingClientRect().top).toBeGreaterThan(0);
  // If the list moves down by 40 pixels, for example, scrollTop has to grow from 300 to 340, so
  // that the card's top stays at 40 - 340 = -300. The precision of 0 digits tolerates less than
  // half a pixel.
  expect(card.getBoundingClientRect().top).toBeCloseTo(before, 0);
  elementPage.phone().network.goOnline();
  await expect.poll(() => list.getBoundingClientRect().top).toBe(0);
  expect(card.getBoundingClientRect().top).toBeCloseTo(before, 0);
});

it('ignores taps while it moves the page, since they would hit the neighbor', async () => {
  const button = document.createElement('button');
  button.style.cssText = 'position: fixed; inset: 50% 0 0';
  globalBody.append(button);
  const canTap = () => document.elementFromPoint(innerWidth / 2, innerHeight - 20) === button;
  await elementPage.show('kx-vkm-sync-banner');
  expect(canTap()).toBe(true);
  elementPage.phone().network.goOffline();
  // The blocked phase is brief, so it is polled every 10 milliseconds; a longer interval could
  // miss it.
  await expect.poll(canTap, { interval: 10 }).toBe(false);
  expect(hasBannerSpace()).toBe(true);
  await expect.poll(canTap).toBe(true);
});

it('does not say that everything was synced just now while a change is pending', async () => {
  elementPage.phone().network.goOffline();
  await elementPage.show('kx-vkm-sync-banner');
  const showsLastSync = () => document.querySelector('.sync-banner-last-sync') !== null;
  const reportSync = () =>
    state.store.dispatch({ type: 'PTQ_STATE_UPDATE', state: { queueStatus: { lastProcessed: new Date() } } });
  reportSync();
  await expect.poll(showsLastSync).toBe(true);
  publishQueue(1);
  // Publishing a queue doesn't touch the state that the last sync is read from. Only this second
  // report makes the banner evaluate the time again before its next refresh.
  reportSync();
  await expectBanner('offline', '1 pending change');
  await expect.poll(showsLastSync).toBe(false);
});

it('updates the time of the last sync, and ends its timers when it is removed', async () => {
  // setTimeout stays real here, and getTimerCount at the end counts only fake timers, which leaves
  // the banner's refresh interval.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: new Date(2031, 2, 10, 12) });
  elementPage.phone().network.goOffline();
  const banner = await elementPage.show('kx-vkm-sync-banner');
  // The half minute keeps the age away from a full minute: 5.5 minutes show as 5, and after one
  // refresh interval of two minutes, 7.5 show as 7.
  const lastProcessed = new Date(Date.now() - 5.5 * 60_000);
  state.store.dispatch({ type: 'PTQ_STATE_UPDATE', state: { queueStatus: { lastProcessed } } });
  await expectBanner('offline', 'Synced 5 min');
  vi.advanceTimersByTime(120_000);
  await expectBanner('offline', 'Synced 7 min');

  banner.remove();
  await expectBanner();
  expect(vi.getTimerCount()).toBe(0);
});
