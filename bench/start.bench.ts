import { gzipSync } from 'node:zlib';
import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';
import { type Phone, slowDown, startPhone, stopPhone } from './builtApp.ts';
import { measure, measureOnce } from './harness.ts';
import { median } from './report.ts';

const startSlowPhone = async () => slowDown(await startPhone());

/** Checks in every frame. Playwright's `waitFor` would check only every 500 ms after a while. */
const waitForElement = (page: Page, selector: string) =>
  page.waitForFunction((wanted) => document.querySelector(wanted)?.checkVisibility(), selector);

async function openLogin({ page }: Phone): Promise<void> {
  await page.goto('/');
  await waitForElement(page, '.login button');
}

/**
 * Records the files that the page had requested when the login screen appeared. Files that load later don't delay the
 * user.
 */
function recordFilesOfLogin(): void {
  const observer = new MutationObserver(() => {
    if (!document.querySelector('.login')) return;
    observer.disconnect();
    performance.mark('login', { detail: performance.getEntriesByType('resource').map(({ name }) => name) });
  });
  observer.observe(document, { childList: true, subtree: true });
}

async function measureLoginSize(): Promise<number> {
  const phone = await startSlowPhone();
  const { page } = phone;
  try {
    await page.addInitScript(recordFilesOfLogin);
    await openLogin(phone);
    const files: string[] = await page.evaluate(() => {
      const [mark] = performance.getEntriesByName('login');
      return mark instanceof PerformanceMark ? mark.detail : [];
    });
    const bodies = await Promise.all(files.map(async (file) => (await page.request.get(file)).body()));
    return bodies.reduce((sum, body) => sum + Math.min(body.length, gzipSync(body).length), 0);
  } finally {
    await stopPhone(phone);
  }
}

console.error(
  `The login screen loads ${Math.round((await measureLoginSize()) / 1024)} KB (compressed). The goal is 145 KB.`,
);

// Baseline: a page with a single line. The login must appear within 1.5 s, which is about 12 times the baseline on an
// idle machine.
measure({
  name: 'start/login on a slow phone',
  rounds: 5,
  goal: 12,
  prepare: startSlowPhone,
  work: openLogin,
  baseline: ({ page }) => page.goto('/signed-in.html'),
  cleanUp: stopPhone,
});

const [salesperson] = sampleSeed.users;

const waitForCards = (page: Page) => waitForElement(page, '.home-cards:not(.home-skeletons) .task-text');

/** Signs in, and returns the time from the tap until the cards are visible, in milliseconds. */
async function signIn(page: Page): Promise<number> {
  await page.getByLabel('User name').fill(salesperson?.name ?? '');
  await page.getByLabel('Password', { exact: true }).fill(salesperson?.password ?? '');
  const start = performance.now();
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await waitForCards(page);
  return performance.now() - start;
}

/** Starts the app offline, without signing in. Returns the time from loading the page until the cards are visible. */
async function startOffline(page: Page): Promise<number> {
  await page.evaluate(() => {
    window.name = 'offline';
  });
  const start = performance.now();
  await page.reload();
  await waitForCards(page);
  const duration = performance.now() - start;
  await page.evaluate(() => {
    window.name = '';
  });
  return duration;
}

/** Milliseconds that the server takes for each request. */
const delay = 300;

// Baseline: starting without a server, plus the time of the request that checks the password.
measureOnce({ name: `start/stored cards after the sign-in, with ${delay} ms a call`, goal: 1 }, async () => {
  const phone = await startPhone();
  const { page, server } = phone;
  try {
    await page.addInitScript(() => {
      Object.defineProperty(navigator, 'onLine', { get: () => window.name !== 'offline' });
    });
    await openLogin(phone);
    await page.getByRole('button', { name: 'Accept' }).click();
    await signIn(page);
    // The first sign-in isn't measured, because it has more work than later ones. Then waits until the device has
    // cached the content of the cards.
    await page.waitForTimeout(5000);
    server.fail({ on: '* /*', delay, times: Number.POSITIVE_INFINITY });
    const times: Record<'work' | 'baseline', number[]> = { work: [], baseline: [] };
    for (let round = 0; round < 7; round++) {
      times.baseline.push((await startOffline(page)) + delay);
      await page.reload();
      times.work.push(await signIn(page));
    }
    return { work: median(times.work), baseline: median(times.baseline) };
  } finally {
    await stopPhone(phone);
  }
});
