import { createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { type Phone, signIn, slowDown, turnOff, turnOn } from './builtApp.ts';
import { measureOnce } from './harness.ts';
import { median } from './report.ts';

const accounts = 500;
/** Milliseconds. A frame that takes longer is seen as a jolt. */
const lateFrame = 50;
/** Pixels a frame: a brisk finger, some 14 cards a second. */
const speed = 30;

const seed = createSeed({ accounts });
const cards = '.record-list .card-primary-item';
/** With a finger: under a mouse, the browser looks in every frame for what it points at. */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap();

/** Runs in the page. From the tap until the frame that shows a card has been drawn. */
async function tapAndWait(entry: HTMLElement, selector: string): Promise<number> {
  const start = performance.now();
  entry.click();
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(selector));
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

/** From the home page, once that is at rest. Gives the milliseconds from the tap in the menu. */
async function open(page: Page, name: string, selector: string): Promise<number> {
  await page.getByRole('navigation', { name: 'Main' }).getByRole('button', { name: 'Home' }).tap();
  await page.locator('main > kx-module > .home:only-child .home-card').first().waitFor();
  await press(page, 'Menu');
  const entry = page.locator('#askCorvane').getByText(name, { exact: true });
  await entry.tap({ trial: true });
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  return entry.evaluate(tapAndWait, selector);
}

const openAccounts = (page: Page) => open(page, 'Accounts', cards);

/** Hands over a slow phone that has seen the accounts once. */
async function withPhone<T>(use: (phone: Phone) => Promise<T>): Promise<T> {
  const phone = await turnOn(seed);
  const { page } = phone;
  try {
    await signIn(page, seed);
    await press(page, 'Menu');
    await page.locator('#askCorvane').getByText('Accounts', { exact: true }).tap();
    await page.locator(cards).first().waitFor();
    // Until then the browser is busy keeping the app's files.
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    return await use(await slowDown(phone));
  } finally {
    await turnOff(phone);
  }
}

/** Runs in the page. Scrolls until so many cards are there, and gives the length of each frame. */
async function scrollThrough(list: Element, { count, pixels }: { count: number; pixels: number }): Promise<number[]> {
  const frames: number[] = [];
  const rows = list.querySelector('ul');
  let before = await new Promise(requestAnimationFrame);
  while ((rows?.childElementCount ?? count) < count) {
    // A late frame has to make up the way.
    list.scrollTop += (pixels * (frames.at(-1) ?? 16.7)) / 16.7;
    const now = await new Promise(requestAnimationFrame);
    frames.push(now - before);
    before = now;
  }
  return frames;
}

measureOnce({ name: `lists/late frames through ${accounts} accounts on a slow phone`, unit: 'frames', goal: 0.1 }, () =>
  withPhone(async ({ page }) => {
    await openAccounts(page);
    const list = page.locator('#list-vertical-strip-container');
    const frames = await list.evaluate(scrollThrough, { count: accounts, pixels: speed });
    // Three beats of the screen are 50 ms, give or take the clock's last digit.
    return { work: frames.filter((length) => Math.round(length) > lateFrame).length, baseline: frames.length };
  }),
);

// The server does not answer in time, so the cards are the device's. Against the settings, which have no records.
measureOnce({ name: 'lists/first cards out of the cache on a slow phone', goal: 3 }, () =>
  withPhone(async ({ page, server }) => {
    server.fail({ on: '* /searchApi/*', delay: 30_000, times: Number.POSITIVE_INFINITY });
    const work: number[] = [];
    const baseline: number[] = [];
    for (let round = 0; round < 5; round++) {
      baseline.push(await open(page, 'Settings', '.settings'));
      work.push(await openAccounts(page));
    }
    return { work: median(work), baseline: median(baseline) };
  }),
);
