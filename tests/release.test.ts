/*
 * Checks how the app survives being offline, damaged downloads and new releases while it runs. The
 * tests serve the built app either from a temporary copy, whose files they move or rewrite to play
 * a new release, or through a handler that cuts files short and lets the browser cache them. Tests
 * that need the service worker start with `cachingPhone` and wait until the files are cached
 * before they change anything. `openDamaged` blocks service workers instead, so there the app has
 * to recover by itself.
 */
import { cp, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import type { SiteHandler } from 'crm-server';
import type { Page } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import { cachingPhone, fetchRelease, publish, waitUntilCached } from './support/cachingPhone.ts';
import { runJourney } from './support/journey.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { acceptLicence, signIn, waitForGreeting } from './support/signIn.ts';

/** Copies the built app into a folder that the test may change. */
async function copySite(): Promise<string> {
  const site = await mkdtemp(join(tmpdir(), 'corvane-site-'));
  // Registered before the copy starts, so the folder is removed even if copying or the test fails.
  onTestFinished(() => rm(site, { recursive: true }));
  await cp(inject('site'), site, { recursive: true });
  return site;
}

test('an app that was opened once can start offline', () =>
  runJourney(
    async ({ page, context }) => {
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page);
      await waitForGreeting(page);
      // Without this wait the connection could be cut while files are still missing from the
      // cache, and the reload would fail.
      await waitUntilCached(page);

      await context.setOffline(true);
      // The offline notice adds a step to the browser's history, which must not happen during the reload.
      await page.getByRole('button', { name: 'OK' }).waitFor();
      await page.reload();
      await waitForGreeting(page);
    },
    { phone: cachingPhone },
  ));

const types: Readonly<Record<string, string>> = { '.js': 'text/javascript', '.css': 'text/css', '.html': 'text/html' };

/** A web server that also lets browsers cache the start page for a while. */
const serveCacheable =
  (folder: string): SiteHandler =>
  (request, response, next) => {
    // The request holds just a path, so a made-up host is added to parse it. Parsing also drops a
    // query, which isn't part of the file's name.
    const { pathname } = new URL(request.url ?? '', 'http://site');
    const path = pathname === '/' ? '/index.html' : decodeURIComponent(pathname);
    readFile(join(folder, path)).then(
      (content) => {
        // Files may be reused for 10 minutes without asking the server, the start page included.
        // The service worker's script is the exception: the browser has to check it each time.
        response.writeHead(200, {
          'content-type': types[extname(path)] ?? 'application/octet-stream',
          'cache-control': path === '/serviceWorker.js' ? 'no-cache' : 'max-age=600',
        });
        response.end(content);
      },
      () => next(),
    );
  };

/**
 * Serves each matching file truncated when it's requested for the first time, or until `repair` is called, and lets
 * browsers cache the truncated file.
 */
function truncate(files: RegExp, until: 'requested' | 'repaired' = 'requested', content = 'const') {
  const serve = serveCacheable(inject('site'));
  const truncatedPaths = new Set<string>();
  let isRepaired = false;
  const site: SiteHandler = (request, response, next) => {
    const path = request.url ?? '';
    // With 'requested', the first request for a path gets the damaged content and the second the
    // real file, counted per path. With 'repaired', the number of requests doesn't matter, just
    // whether `repair` was called.
    const isComplete = until === 'requested' ? truncatedPaths.has(path) : isRepaired;
    if (!files.test(path) || isComplete) return serve(request, response, next);
    truncatedPaths.add(path);
    // The damaged answer stays fresh for a year, so simply asking for the same address again would
    // return it from the browser's cache.
    response.writeHead(200, {
      'content-type': types[extname(path)] ?? 'application/octet-stream',
      'cache-control': 'max-age=31536000',
    });
    response.end(content);
  };
  const repair = () => {
    isRepaired = true;
  };
  return { site, truncatedPaths, repair };
}

/** Opens the app on this site, without a service worker. Truncated scripts cause errors, which are ignored here. */
const openDamaged = (site: SiteHandler, check: (page: Page) => Promise<void>) =>
  runJourney(
    async ({ context, server }) => {
      // Opens a second browser context, because blocking service workers is a setting of the
      // context.
      const otherContext = await context.browser()?.newContext({ baseURL: server.url, serviceWorkers: 'block' });
      const page = await otherContext?.newPage();
      if (!page) throw new Error('The browser is closed');
      await page.goto('/');
      await check(page);
      await otherContext?.close();
    },
    { server: { site } },
  );

// The contents fail in different ways. A lone `const` is a syntax error in a script, an empty
// script runs without any error but does nothing, and a style sheet with just `const` loads
// without any rules.
test.each([
  ['a truncated script of the start page', /^\/assets\/index-.*\.js$/, 'const'],
  ['an empty script of the start page', /^\/assets\/index-.*\.js$/, ''],
  ['a truncated script that loads later', /^\/assets\/login-.*\.js$/, 'const'],
  ['a truncated style sheet', /^\/assets\/(start|login)-.*\.css$/, 'const'],
])('the app starts even if the browser has cached %s', async (_file, files, content) => {
  const { site, truncatedPaths } = truncate(files, 'requested', content);
  await openDamaged(site, async (page) => {
    await acceptLicence(page);
    // Proves that a damaged file was really served. If the pattern matched no file, the app would
    // start normally and the test would pass for nothing.
    expect(truncatedPaths.size).toBeGreaterThan(0);
    // Runs inside the page, so it may use nothing from the test's scope. A style sheet that was
    // cut short counts as empty, as it has no valid rule.
    const countEmptySheets = () => [...document.styleSheets].filter(({ cssRules }) => cssRules.length === 0).length;
    await expect.poll(() => page.evaluate(countEmptySheets)).toBe(0);
  });
});

test('if the server itself has a truncated script, the app shows a message, and starts after the repair', async () => {
  const { site, repair } = truncate(/^\/assets\/login-.*\.js$/, 'repaired');
  await openDamaged(site, async (page) => {
    await page.getByText('Couldn’t load all files of the app').waitFor();
    // Must come before the button is pressed, since until then the same script is cut short on
    // every request.
    repair();
    await page.getByRole('button', { name: 'Try again' }).click();
    await acceptLicence(page);
  });
});

test('a file that was truncated once is downloaded again, instead of read from the HTTP cache', () => {
  // The login doesn't need this file, so only the service worker requests it.
  const { site, truncatedPaths } = truncate(/^\/assets\/insights.*\.js$/);
  return runJourney(
    async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      await waitUntilCached(page);
      expect(truncatedPaths.size).toBeGreaterThan(0);
    },
    { server: { site }, phone: cachingPhone },
  );
});

test('a new release is used from the next start, and a running app keeps the previous one', async () => {
  const site = await copySite();
  await runJourney(
    async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      await waitUntilCached(page);
      await publish(site, 'Next');
      await fetchRelease(page);

      // With the folder moved away, the server has no scripts to offer. The login can still work
      // if its files come from the cache of the release that is running.
      await rename(join(site, 'assets'), join(site, 'away'));
      await signIn(page);
      await waitForGreeting(page);
      // The new release is already fetched, but the open page must not switch to it.
      expect(await page.title()).toBe('Corvane Sales');

      // Moved back so that the reload isn't affected by missing files.
      await rename(join(site, 'away'), join(site, 'assets'));
      await page.reload();
      expect(await page.title()).toBe('Next');
      // The cache of the previous release has to be gone, so the list of names must hold this one
      // alone.
      await expect.poll(() => page.evaluate(() => caches.keys())).toEqual(['release-Next']);
    },
    { server: { site: serveCacheable(site) }, phone: cachingPhone },
  );
});

test('the login reloads once the user types if the server has another release without the files of this one', async () => {
  const site = await copySite();
  await runJourney(
    async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      const startPage = join(site, 'index.html');
      const markup = await readFile(startPage, 'utf8');
      // Points the start page to another script, which is how it looks after a release. The script
      // itself doesn't exist, so the test checks the address and not a running app.
      await writeFile(startPage, markup.replace(/src="\/assets\/[^"]+"/, 'src="/assets/next.js"'));
      await rename(join(site, 'assets'), join(site, 'away'));
      // The wait for the load starts before the typing that causes it, because the reload may
      // follow the first input at once.
      await Promise.all([page.waitForEvent('load'), page.getByLabel('User name').fill('niamh')]);
      expect(await page.locator('script[type=module]').getAttribute('src')).toBe('/assets/next.js');
    },
    { server: { site } },
  );
});

test(
  'the app offers the new release if files of the running one are neither cached nor on the server',
  journeyTimeout,
  async () => {
    const site = await mkdtemp(join(tmpdir(), 'corvane-site-'));
    onTestFinished(() => rm(site, { recursive: true }));
    await cp(inject('site'), site, { recursive: true });
    await withList(
      async (list, { page }) => {
        const openSettings = async () => {
          await list.press('Menu');
          await page.locator('#askCorvane').getByText('Settings', { exact: true }).click();
        };
        const startPage = join(site, 'index.html');
        const markup = await readFile(startPage, 'utf8');
        const publishNext = () =>
          writeFile(startPage, markup.replace(/src="\/assets\/[^"]+"/, 'src="/assets/next.js"'));
        const updateNotice = page.getByText('A new version is available');

        await list.open('Accounts');
        await publishNext();
        // Makes one part fail to load while the start page already names another script, so the
        // app has a newer release to offer.
        await page.route(/\/assets\/insights/, (part) => part.abort());
        await list.cards.first().click();
        await updateNotice.waitFor();
        await list.press('Not now');
        await updateNotice.waitFor({ state: 'detached' });

        await rename(join(site, 'assets'), join(site, 'away'));
        // Now the files are gone but the start page is the old one again. There's no newer release
        // to offer, so the app must blame the connection instead.
        await writeFile(startPage, markup);
        await openSettings();
        await page.getByText('Check your connection').waitFor();

        // The same failure with a changed start page brings the notice back, although the user
        // chose "Not now" before.
        await publishNext();
        await openSettings();
        await updateNotice.waitFor();
        await Promise.all([page.waitForEvent('load'), list.press('Update now')]);
        expect(await page.locator('script[type=module]').getAttribute('src')).toBe('/assets/next.js');
      },
      { server: { site } },
    );
  },
);
