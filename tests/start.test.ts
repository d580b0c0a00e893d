/*
 * Checks how the app starts under good and bad conditions: failed sign-ins, blocked storage, two
 * tabs at once, and browsers without file storage. Faults are set up in the page, the network or
 * the server, and the tests then look for the message that tells the user what to do. Where the
 * app can continue, they also wait for the greeting that follows a sign-in.
 */
import { sampleHost } from 'crm-server';
import type { Page, Route } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, salesperson, sendLogin, signIn, waitForGreeting } from './support/signIn.ts';

const waitForText = (page: Page, text: string) => page.getByText(text).first().waitFor();

test('a salesperson signs in with user name and password, and is told what to do if that fails', () =>
  runJourney(async ({ page, context, server }) => {
    await page.goto('/');
    expect(await page.title()).toBe('Corvane Sales');
    await acceptLicence(page);
    await page.getByText(sampleHost).waitFor();
    // The home screen loads while the user types. If that fails, no message may cover the sign-in button.
    const homeScreen = '**/assets/home-*';
    // A route that is neither continued nor aborted leaves its request pending. Keeping the routes
    // lets the test decide when loading fails, namely after the message about the password is
    // visible.
    const heldRequests: Route[] = [];
    await page.route(homeScreen, (route) => void heldRequests.push(route));
    await signIn(page, { ...salesperson, password: 'wrong' });
    await waitForText(page, 'Check both');
    for (const route of heldRequests) await route.abort();
    // Later attempts have to load the home screen normally.
    await page.unroute(homeScreen);

    await context.setOffline(true);
    await signIn(page);
    await waitForText(page, 'Connect to the internet');
    await context.setOffline(false);

    const on = 'GET /crmRestApi/resources/latest/userSettings';
    // Simulates a web server that doesn't forward requests to this host.
    server.fail({ on, status: 403 });
    await signIn(page);
    await waitForText(page, `${sampleHost} isn’t a CRM server`);
    const exportButton = page.getByRole('button', { name: 'Export app log' });
    const [download] = await Promise.all([page.waitForEvent('download'), exportButton.click()]);
    expect(download.suggestedFilename()).toMatch(/^export_\d+\.zip$/);

    // The next attempt must work, although browsers can hold back a request while the same one is unanswered.
    server.fail({ on, delay: 600_000 });
    await sendLogin(page);
    await waitForText(page, `${sampleHost} isn’t responding`);

    await signIn(page);
    await waitForGreeting(page);
  }));

test('a browser that blocks storage tells the user what to allow', () =>
  runJourney(async ({ page }) => {
    // Runs before the page's own scripts, so the app meets the blocked storage from its first
    // access on.
    await page.addInitScript(() => {
      const refuse = () => {
        throw new DOMException('Access is denied for this document.', 'SecurityError');
      };
      for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get: refuse });
      IDBFactory.prototype.open = refuse;
    });
    await page.goto('/');
    await waitForText(page, 'Allow cookies and site data for 127.0.0.1');
  }));

test('a user who signs in in two tabs at the same time gets into the app in both', () =>
  runJourney(async ({ context, page }) => {
    await page.goto('/');
    await acceptLicence(page);
    const pages = [page, await context.newPage()];
    // The first tab is already open. The second one shares its context, and with it the storage
    // and the accepted licence.
    await Promise.all(pages.map((each) => (each === page ? undefined : each.goto('/'))));
    await Promise.all(pages.map((each) => signIn(each)));
    for (const each of pages) {
      const greeting = each.getByRole('heading', { name: ', Niamh' });
      const notice = each.getByText('open in another tab');
      await greeting.or(notice).waitFor();
      await expect
        .poll(
          async () => {
            // The notice can appear again after a retry, so each round of the poll checks for it
            // before looking for the greeting.
            if (await notice.isVisible()) await each.getByRole('button', { name: 'Try again' }).click();
            return greeting.isVisible();
          },
          { timeout: 60_000 },
        )
        .toBe(true);
    }
  }));

test.for([
  ['no file storage', /databases\.worker/],
  ['file storage only for databases', /no worker/],
] as const)('the app can be used in a browser with %s', ([kind, refused]) =>
  runJourney(async ({ page, context }) => {
    // Kept as text because it is needed in two places: as an init script for pages, and in front
    // of the code of a worker, which init scripts don't reach.
    const refuse =
      "StorageManager.prototype.getDirectory = () => Promise.reject(new DOMException('Private', 'SecurityError'));";
    await context.addInitScript(refuse);
    // In the first case, the worker for databases is refused file storage as well. The second
    // pattern is meant to match no request, so workers keep theirs.
    await context.route(refused, async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, body: refuse + (await response.text()) });
    });
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    if (kind === 'no file storage') {
      await waitForText(page, 'This window can’t store records');
      await page.getByRole('button', { name: 'OK' }).click();
    }
    await waitForGreeting(page);
  }),
);
