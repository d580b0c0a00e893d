import { cp, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, inject, onTestFinished, test } from 'vitest';
import { travel } from './support/journey.ts';
import { keptApp, waitUntilKept } from './support/keptApp.ts';
import { patience, withList } from './support/listPage.ts';
import { acceptLicence, isGreeted, signIn } from './support/signIn.ts';

test('an app that was opened once starts without network', () =>
  travel(
    async ({ page, context }) => {
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page);
      await isGreeted(page);
      await waitUntilKept(page);

      await context.setOffline(true);
      // The notice takes a step in the browser's history, which must not fall into the reload.
      await page.getByRole('button', { name: 'OK' }).waitFor();
      await page.reload();
      await isGreeted(page);
    },
    { phone: keptApp },
  ));

/** Puts another release on the server: under another title, and without the screens of the one before. */
async function publish(site: string, title: string): Promise<void> {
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

test('a new release begins with the next start, and whoever works with the one before keeps it', async () => {
  const site = await mkdtemp(join(tmpdir(), 'corvane-site-'));
  onTestFinished(() => rm(site, { recursive: true }));
  await cp(inject('site'), site, { recursive: true });
  await travel(
    async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      await waitUntilKept(page);
      await publish(site, 'Next');
      await page.evaluate(async () => {
        const hasChanged = new Promise((resolve) =>
          navigator.serviceWorker.addEventListener('controllerchange', resolve),
        );
        await (await navigator.serviceWorker.ready).update();
        await hasChanged;
      });

      await rename(join(site, 'assets'), join(site, 'away'));
      await signIn(page);
      await isGreeted(page);
      expect(await page.title()).toBe('Corvane Sales');

      await rename(join(site, 'away'), join(site, 'assets'));
      await page.reload();
      expect(await page.title()).toBe('Next');
      await expect.poll(() => page.evaluate(() => caches.keys())).toEqual(['release-Next']);
    },
    { server: { site }, phone: keptApp },
  );
});

test(
  'a browser that did not keep the release before is offered the new one, once a page of the old is gone',
  patience,
  async () => {
    const site = await mkdtemp(join(tmpdir(), 'corvane-site-'));
    onTestFinished(() => rm(site, { recursive: true }));
    await cp(inject('site'), site, { recursive: true });
    await withList(
      async (list, { page }) => {
        await list.press('Menu');
        const openSettings = () => page.locator('#askCorvane').getByText('Settings', { exact: true }).click();
        await rename(join(site, 'assets'), join(site, 'away'));
        await openSettings();
        await page.getByText('Check your connection').waitFor();

        const startPage = join(site, 'index.html');
        const markup = await readFile(startPage, 'utf8');
        await writeFile(startPage, markup.replace(/src="\/assets\/[^"]+"/, 'src="/assets/next.js"'));
        await list.press('Menu');
        await openSettings();
        await page.getByText('There is a new version').waitFor();
        await Promise.all([page.waitForEvent('load'), list.press('Load it now')]);
        expect(await page.locator('script[type=module]').getAttribute('src')).toBe('/assets/next.js');
      },
      { server: { site } },
    );
  },
);
