import { createSeed, type Seed } from 'crm-server';
import type { Page } from 'playwright';
import { type Phone, signIn, slowDown, startPhone, stopPhone } from './builtApp.ts';

/** Number of accounts of the company in these measurements. */
export const accounts = 500;

const company = createSeed({ accounts });
const cards = '.record-list .card-primary-item';
/**
 * Taps instead of clicking: with a mouse, the browser would search for the element under the pointer in every frame.
 */
const tapButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap();

/** Runs in the page. Returns the time from the tap until the frame with an element for the selector has been drawn. */
export async function tapAndWait(entry: HTMLElement, selector: string): Promise<number> {
  const start = performance.now();
  entry.click();
  do await new Promise(requestAnimationFrame);
  while (!document.querySelector(selector));
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

/**
 * Opens a screen from the menu as soon as the home page is idle. Returns the time from the tap until the screen is
 * visible, in milliseconds.
 */
export async function open(page: Page, name: string, selector: string): Promise<number> {
  await page.getByRole('navigation', { name: 'Main' }).getByRole('button', { name: 'Home' }).tap();
  await page.locator('main > kx-module > .home:only-child .home-card').first().waitFor();
  await tapButton(page, 'Menu');
  const entry = page.locator('#askCorvane').getByText(name, { exact: true });
  await entry.tap({ trial: true });
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  return entry.evaluate(tapAndWait, selector);
}

export const openAccounts = (page: Page) => open(page, 'Accounts', cards);

/** Runs `use` with a slow phone that has already cached the accounts. */
export async function withPhone<T>(use: (phone: Phone) => Promise<T>, seed: Seed = company): Promise<T> {
  const phone = await startPhone(seed);
  const { page } = phone;
  try {
    await signIn(page, seed);
    await tapButton(page, 'Menu');
    await page.locator('#askCorvane').getByText('Accounts', { exact: true }).tap();
    await page.locator(cards).first().waitFor();
    // Until the service worker controls the page, the browser is busy caching the app's files.
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    return await use(await slowDown(phone));
  } finally {
    await stopPhone(phone);
  }
}
