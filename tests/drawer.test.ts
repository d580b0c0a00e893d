/*
 * Drives the app through a browser page with search, side menu, history and sync banner in play,
 * while a test server can be told to fail. Both search journeys start with the same sign-in steps;
 * the banner journey first queues a deletion in the workbench and then opens the app, which finds
 * it in the shared database. Faults and lost connections are switched on and off between steps, so
 * the order of the steps decides which state the app is in. Most checks poll or wait, because the
 * page changes some time after a click.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, salesperson, signIn, waitForDialogs } from './support/signIn.ts';

/**
 * Exact matching keeps a short name such as “Menu” from also finding a button whose name merely
 * contains it. Passing a locator instead of the page narrows the search to one part of the screen.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
/**
 * Returns a function rather than the texts, so that expect.poll can read the page again on every
 * attempt.
 */
const titles = (page: Page) => () => page.locator('.ask-corvane-search-primary-item').allInnerTexts();
const type = (page: Page, text: string) => page.locator('#global-search-input input').fill(text);
const menu = (page: Page) => page.getByRole('dialog', { name: 'Menu' });
const banner = (page: Page) => page.locator('.sync-banner');

/**
 * The search button shows that sign-in has led to the home screen. Waiting for dialogs comes last,
 * so that the first click of a journey doesn't compete with them.
 */
async function begin(page: Page): Promise<void> {
  await page.goto('/');
  await acceptLicence(page);
  await signIn(page);
  await button(page, 'Search everything').waitFor();
  await waitForDialogs(page);
}

test('a salesperson searches everything, also offline and while the server fails, and signs out from the menu', () =>
  runJourney(async ({ page, context, server }) => {
    await begin(page);
    await button(page, 'Search everything').click();
    await page.getByText('Records you’ve opened appear here').waitFor();
    await type(page, 'ballymore');
    // Other results may be listed too, in any order. The contact is expected although the typed
    // word isn't part of the name.
    await expect.poll(titles(page)).toEqual(expect.arrayContaining(['Ballymore Creamery', 'Aoife Brennan']));
    // The typed text is in lower case but the mark is expected with a capital, so the record's own
    // spelling is highlighted, and nothing more than the matching word.
    await page
      .locator('mark', { hasText: /^Ballymore$/ })
      .first()
      .waitFor();
    await button(page, 'Show All').click();
    await button(page.locator('.action-sheet'), 'Accounts').click();
    // Once narrowed to accounts, the list must equal this one title, so the contact found above
    // has to be gone.
    await expect.poll(titles(page)).toEqual(['Ballymore Creamery']);

    await page.locator('.ask-corvane-result').click();
    await button(page, 'Search everything').click();
    await page.getByRole('heading', { name: 'Recently opened' }).waitFor();
    await expect.poll(titles(page)).toEqual(['Ballymore Creamery']);

    // An infinite count keeps the search failing until endFault is called, however many requests
    // the typing causes. The first text matches nothing on the phone and gives an error; the
    // second falls back to the phone's records.
    const endFault = server.fail({ on: 'POST /searchApi/search', status: 500, times: Number.POSITIVE_INFINITY });
    await type(page, 'no such record');
    await page.getByText('Something went wrong').waitFor();
    await type(page, 'ballymore');
    await page.getByText('These results are from this phone').waitFor();
    endFault();
    await button(page, 'close').click();

    await context.setOffline(true);
    await button(page, 'OK').click();
    await banner(page).getByText('Offline').waitFor();
    await button(page, 'Search everything').click();
    await type(page, 'aoife');
    await expect.poll(titles(page)).toContain('Aoife Brennan');
    await page.keyboard.press('Escape');
    await context.setOffline(false);
    // Reconnecting takes effect with a delay, and the menu is used after the banner has gone.
    await banner(page).waitFor({ state: 'detached' });

    await button(page, 'Menu').click();
    await button(menu(page), 'Settings').click();
    await button(page, 'Sign out').click();
    await page.getByLabel('User name').waitFor();
    // Reads the count once, without polling: by the time the sign-in form is shown, search,
    // banner, overlay and inert modules must already be gone.
    expect(await page.locator('#askCorvane, kx-vkm-sync-banner, #overlay, kx-module[inert]').count()).toBe(0);
    // A second sign-in in the same page shows that the clean-up hasn't left the search unusable.
    await signIn(page);
    await button(page, 'Search everything').click();
    await type(page, 'ballymore');
    await expect.poll(titles(page)).toContain('Ballymore Creamery');
  }));

test('a search shows that there are more than fifty results, and the back button closes only the search or the menu', () =>
  runJourney(async ({ page, server }) => {
    await begin(page);
    await button(page, 'Search everything').click();
    await type(page, 'e');
    await button(page, 'Show All').click();
    await button(page.locator('.action-sheet'), 'Contacts').click();
    // Until a search has been sent, at(-1) gives undefined and the poll tries again. Looking at
    // the latest request skips those sent before the list was narrowed to contacts.
    await expect.poll(() => server.requests.to('POST /searchApi/search').at(-1)?.body).toMatchObject({ limit: 100 });
    await page.getByText('50+ results').waitFor();
    // With the sheet hidden, the next step back concerns the search dialog alone.
    await page.locator('.action-sheet').waitFor({ state: 'hidden' });
    await page.goBack();
    await page.getByRole('dialog', { name: 'Search everything' }).waitFor({ state: 'detached' });

    await button(page, 'Menu').click();
    await button(menu(page), 'Settings').click();
    await button(page, 'Sign out').waitFor();
    await button(page, 'Menu').click();
    await page.goBack();
    // Unlike the search dialog, which must leave the document, the menu may stay in it as long as
    // it can't be seen.
    await menu(page).waitFor({ state: 'hidden' });
    // Index 1 is the Settings page, one step after home at 0. Closing the menu must use up its own
    // history entry and no more; the next step back then reaches home.
    await expect.poll(() => page.evaluate(() => history.state)).toEqual({ index: 1 });
    expect(await button(page, 'Sign out').isVisible()).toBe(true);
    await page.goBack();
    await page.getByRole('heading', { name: ', Niamh' }).waitFor();
  }));

/** Uses the workbench, which shares the phone's database with the app. */
async function changeAccountOffline(page: Page): Promise<void> {
  await page.goto('/dev/#core/bootstrap');
  await page.getByLabel('Password').fill(salesperson.password);
  await button(page, 'Start').click();
  await page.getByText('"user"').waitFor();
  await page.goto('/dev/#core/edit');
  await button(page, 'accounts').click();
  await button(page, 'Ballymore Creamery').click();
  await page.locator('.workbench-form input').first().waitFor();
  // The network is cut before the deletion, which therefore stays in the queue instead of reaching
  // the server.
  await button(page, 'No network').click();
  await button(page, 'Delete').click();
  // The caller leaves this page straight afterwards, so the write has to be in the queue by then.
  await page
    .getByRole('list', { name: 'Pending writes' })
    .getByText(/Ballymore Creamery.*pending/)
    .waitFor();
}

test('the banner counts pending changes, and reports one that the server has refused', () =>
  runJourney(async ({ page, context, server }) => {
    await changeAccountOffline(page);
    const [on, times] = ['DELETE /crmRestApi/*', Number.POSITIVE_INFINITY];
    // Set up before the app starts, since the app could otherwise send the queued deletion at once
    // and leave nothing to count.
    const endFault = server.fail({ on, times, drop: 'before the work' });
    await begin(page);
    await button(page, 'Menu').click();
    await button(menu(page), '1 pending change').waitFor();
    await button(page, 'Navigation Pane Close').click();

    await context.setOffline(true);
    await button(page, 'OK').click();
    await banner(page).getByText('1 pending change').waitFor();
    // The banner pushes the main area down by 44 pixels instead of covering it. boundingBox gives
    // null for an element that isn't visible, hence the optional access.
    await expect.poll(async () => (await page.getByRole('main').boundingBox())?.y).toBe(44);

    endFault();
    // The faults are swapped while the phone is offline, so the first attempt after reconnecting
    // meets a refusal (400) rather than another dropped connection.
    server.fail({ on, times, status: 400 });
    await context.setOffline(false);
    await banner(page).getByText('1 change didn’t sync').waitFor();
    await button(page, 'Dismiss Banner').click();
    await expect.poll(async () => (await page.getByRole('main').boundingBox())?.y).toBe(0);
  }));
