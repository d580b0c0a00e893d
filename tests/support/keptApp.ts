import type { BrowserContextOptions, Page } from 'playwright';

/** A phone whose browser keeps the app's files. */
export const keptApp: BrowserContextOptions = { serviceWorkers: 'allow' };

/** From then on the app starts without network. */
export async function waitUntilKept(page: Page): Promise<void> {
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
}
