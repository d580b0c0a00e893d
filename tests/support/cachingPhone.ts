import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright';

/** Options for a phone whose browser caches the app's files. */
export const cachingPhone: BrowserContextOptions = { serviceWorkers: 'allow' };

/** Waits until the app can start offline. */
export async function waitUntilCached(page: Page): Promise<void> {
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
}

/** Puts another release on the server, with another title and without the screens of the previous one. */
export async function publish(site: string, title: string): Promise<void> {
  const page = join(site, 'index.html');
  const worker = join(site, 'serviceWorker.js');
  const markup = (await readFile(page, 'utf8')).replace('Corvane Sales', title);
  const digest = Buffer.from(await crypto.subtle.digest('SHA-256', Buffer.from(markup))).toString('base64');
  const code = (await readFile(worker, 'utf8'))
    .replace(/"version":"[^"]+"/, `"version":"${title}"`)
    .replace(/"\/":"[^"]+"/, `"/":"sha256-${digest}"`)
    .replace(/"\/assets\/view[^"]+":"[^"]+",/g, '');
  await Promise.all([writeFile(page, markup), writeFile(worker, code)]);
}

/** Has the browser download the new release. The next start of the app uses it. */
export function fetchRelease(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const hasChanged = new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve));
    await (await navigator.serviceWorker.ready).update();
    await hasChanged;
  });
}
