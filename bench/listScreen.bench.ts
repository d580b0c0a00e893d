import { createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { type Phone, slowDown, turnOff, turnOn } from './builtApp.ts';
import { measure, measureLoss } from './harness.ts';

const accounts = 500;
/** Milliseconds. A frame that takes longer is seen as a jolt. */
const lateFrame = 50;
/** Pixels a frame: a brisk finger, some 14 cards a second. */
const speed = 30;

const seed = createSeed({ accounts });
const cards = '.record-list .card-primary-item';
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** Runs in the page. From the tap until the frame that shows a card has been drawn. */
async function tapAndWait(entry: HTMLElement, selector: string): Promise<number> {
  const start = performance.now();
  entry.click();
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(selector));
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

async function openMenuAtHome(page: Page): Promise<void> {
  await press(page, 'Home');
  await page.locator('#list-view-container').waitFor({ state: 'detached' });
  await page.waitForLoadState('networkidle');
  await press(page, 'Menu');
  await entryOf(page).hover();
}

const entryOf = (page: Page) => page.locator('#askCorvane').getByText('Accounts', { exact: true });
const openAccounts = (page: Page) => entryOf(page).evaluate(tapAndWait, cards);

/** A slow phone that has seen the accounts once, with the menu open on its home page. */
async function prepare(): Promise<Phone> {
  const phone = await turnOn(seed);
  const { page } = phone;
  const [user] = seed.users;
  await page.goto('/');
  await press(page, 'Accept');
  await page.getByLabel('User name').fill(user?.name ?? '');
  await page.getByLabel('Password', { exact: true }).fill(user?.password ?? '');
  await press(page, 'Sign in');
  await press(page, 'Menu');
  await openAccounts(page);
  await openMenuAtHome(page);
  return slowDown(phone);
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

const sum = (lengths: readonly number[]) => lengths.reduce((all, length) => all + length, 0);

measureLoss(`lists/time in late frames, through ${accounts} accounts on a slow phone`, async () => {
  const phone = await prepare();
  try {
    await openAccounts(phone.page);
    const list = phone.page.locator('#list-vertical-strip-container');
    const frames = await list.evaluate(scrollThrough, { count: accounts, pixels: speed });
    const late = frames.filter((length) => length > lateFrame);
    const share = (100 * late.length) / frames.length;
    const longest = Math.round(Math.max(...frames));
    console.error(
      `Through ${accounts} accounts: ${share.toFixed(1)} % of ${frames.length} frames later than ${lateFrame} ms, the longest ${longest} ms.`,
    );
    return { lost: sum(late), whole: sum(frames) };
  } finally {
    await turnOff(phone);
  }
});

// The server does not answer in time, so the cards are the device's. Against the settings, which have no records.
measure({
  name: 'lists/first cards out of the cache on a slow phone',
  rounds: 1,
  async prepare() {
    const phone = await prepare();
    phone.server.fail({ on: '* /searchApi/*', delay: 30_000, times: Number.POSITIVE_INFINITY });
    return phone;
  },
  work: ({ page }) => openAccounts(page),
  baseline: ({ page }) =>
    page.locator('#askCorvane').getByText('Settings', { exact: true }).evaluate(tapAndWait, '.settings'),
  cleanUp: turnOff,
});
