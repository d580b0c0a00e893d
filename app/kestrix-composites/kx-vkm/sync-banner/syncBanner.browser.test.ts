import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { state } from 'vkcore';
import { hear, press, usePackPage } from '../packPage.ts';
import { publishQueue } from './sampleQueue.ts';
import './index.ts';

const pack = usePackPage();
let globalBody: HTMLElement;

beforeEach(() => {
  globalBody = Object.assign(document.createElement('div'), { id: 'globalBody' });
  document.body.append(globalBody);
});

afterEach(() => globalBody.remove());

const patience = { timeout: 20_000 };
const hasRoom = () => globalBody.classList.contains('vkm-has-banner');
const progress = () => document.querySelector('.sync-banner kx-progress-bar')?.ariaValueNow;

/** Without a state, that there is no banner. */
async function expectBanner(states = '', ...texts: readonly string[]): Promise<void> {
  await vi.waitFor(() => {
    const banner = document.querySelector('.sync-banner');
    expect([...(banner?.classList ?? [])].slice(1).join(' ')).toBe(states);
    for (const text of texts) expect(banner?.textContent).toContain(text);
    expect([banner !== null, hasRoom()]).toEqual([states !== '', states !== '']);
  }, patience);
}

async function goOffline(): Promise<void> {
  pack.phone().network.goOffline();
  await expect.element(page.getByText('You are offline'), patience).toBeVisible();
  await press('OK');
}

it('counts what waits while offline, and shows it leave when the connection is back', async () => {
  await pack.show('kx-vkm-sync-banner');
  publishQueue(4);
  await expectBanner();
  await goOffline();
  await expectBanner('offline', '4 changes waiting');

  pack.phone().network.goOnline();
  await expectBanner('reconnected', 'Back online', '4 to sync');
  await expect.poll(progress).toBe('0');
  publishQueue(2);
  await expect.poll(progress).toBe('50');
  publishQueue(5);
  await expect.poll(progress).toBe('0');
  publishQueue(0);
  await expectBanner();
});

it('stays away once dismissed, until one more change fails or the phone goes offline', async () => {
  const asked = hear(globalBody, 'showPendingSync');
  await pack.show('kx-vkm-sync-banner');
  publishQueue(1, 2);
  await expectBanner('failed', '2 changes did not sync');
  await press('Dismiss Banner');
  publishQueue(0, 2);
  await expectBanner();
  expect(asked).toEqual([]);

  publishQueue(0, 3);
  await press('3 changes did not sync');
  expect(asked).toHaveLength(1);
  await press('Dismiss Banner');
  // Failures that are dealt with hide no later one.
  publishQueue(0);
  publishQueue(0, 1);
  await expectBanner('failed', '1 change did not sync');

  await press('Dismiss Banner');
  await goOffline();
  await expectBanner('offline', '1 change waiting');
  pack.phone().network.goOnline();
  await expectBanner('reconnected failed');
});

it('keeps the time of the last sync fresh, and leaves nothing behind', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], now: new Date(2031, 2, 10, 12) });
  pack.phone().network.goOffline();
  const banner = await pack.show('kx-vkm-sync-banner');
  const lastProcessed = new Date(Date.now() - 5.5 * 60_000);
  state.store.dispatch({ type: 'PTQ_STATE_UPDATE', state: { queueStatus: { lastProcessed } } });
  await expectBanner('offline', 'Synced 5 min');
  vi.advanceTimersByTime(120_000);
  await expectBanner('offline', 'Synced 7 min');

  banner.remove();
  await expectBanner();
  expect(vi.getTimerCount()).toBe(0);
});
