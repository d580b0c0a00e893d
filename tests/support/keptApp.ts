import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BrowserContextOptions, Page } from 'playwright';

/** A phone whose browser keeps the app's files. */
export const keptApp: BrowserContextOptions = { serviceWorkers: 'allow' };

/** From then on the app starts without network. */
export async function waitUntilKept(page: Page): Promise<void> {
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
}

/** Puts another release on the server: under another title, and without the screens of the one before. */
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

/** Has the browser look for the release that was published. The next start of the app is one of it. */
export function fetchRelease(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const hasChanged = new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve));
    await (await navigator.serviceWorker.ready).update();
    await hasChanged;
  });
}
