/*
 * Tests moves between screens and servers: menu choices, links from outside and the browser's
 * history. `choose` and `open` trigger them inside the page, without the menu or the operating
 * system, and the greeting serves as the sign that the home page is showing.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, signIn, waitForGreeting } from './support/signIn.ts';

/** `choose` opens a screen as the menu does. `open` opens a link as the operating system does. */
const choose = (page: Page, name: string) =>
  page.evaluate(
    (detail) => {
      document
        .getElementById('globalBody')
        ?.dispatchEvent(new CustomEvent('navigationSelect', { detail, bubbles: true }));
    },
    { name },
  );
const open = (page: Page, link: string) => page.evaluate((address) => globalThis.handleOpenURL?.(address), link);

test('a salesperson is greeted after each sign-in, and stays on the home page if another page is missing', () =>
  runJourney(async ({ page }) => {
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await waitForGreeting(page);
    await page.reload();
    await signIn(page);
    await waitForGreeting(page);

    await choose(page, 'usage');
    await page.getByText('This page isn’t available yet').waitFor();
    await waitForGreeting(page);
  }));

test('a link to another server needs a confirmation, and is forgotten if the user declines', () =>
  runJourney(async ({ page }) => {
    const requests: string[] = [];
    // Listens before the first page load, so that the final check covers the whole journey.
    page.on('request', (request) => requests.push(request.url()));
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await waitForGreeting(page);
    const link = 'vkm://?host=crm.elsewhere.test&type=basic';
    await open(page, link);
    await page.getByRole('button', { name: 'Stay here' }).click();
    await waitForGreeting(page);

    // The same link must raise the question again after it was declined. This time the user goes
    // one step further, yet no request may reach the other server before the sign-in itself.
    await open(page, link);
    await page.getByRole('button', { name: 'Sign in', exact: true }).click();
    await page.getByText('Records on this phone will be deleted').waitFor();
    // The heading leaves out the 'crm.' of the link's host.
    await page.getByRole('heading', { name: 'Sign in at elsewhere.test?' }).waitFor();
    expect(requests.filter((url) => url.includes('elsewhere'))).toEqual([]);
  }));

test('a reload keeps the user in the app, and one step back leaves it', () =>
  runJourney(async ({ page }) => {
    await page.goto('/');
    // The history is now about:blank, '/', 1, 2. One step back from 2 would normally stop at 1, so
    // reaching about:blank shows that the app skips its own entries.
    await page.evaluate(() => {
      history.pushState({ index: 1 }, '');
      history.pushState({ index: 2 }, '');
    });
    await page.reload();
    await page.getByRole('button', { name: 'Accept' }).waitFor();
    expect(await page.evaluate(() => history.state)).toEqual({ index: 2 });
    await page.evaluate(() => history.back());
    await page.waitForURL('about:blank');
  }));
