/*
 * Uses the record lists like a salesperson would: searching, sorting, starring, switching saved
 * searches, and going on when the connection or the server fails. `withList` gives a test its
 * list, page, context and server, while the last test uses `runJourney` and signs in by itself.
 * Faults are set on the server with `server.fail`, and a lost connection is simulated in the
 * browser. Most results appear with a delay, so they are polled or waited for rather than read
 * once.
 */
import axe from 'axe-core';
import { expect, test } from 'vitest';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage, withList } from './support/listPage.ts';
import { acceptLicence, salesperson, signIn } from './support/signIn.ts';

const searchEndpoint = 'POST /searchApi/search';
/**
 * For a fault that lasts until the function returned by `server.fail` is called, or until the test
 * ends.
 */
const always = Number.POSITIVE_INFINITY;

test('accounts can be searched, sorted and marked as favorites, and look the same offline', journeyTimeout, () =>
  withList(
    async (list, { page, context, server }) => {
      // Does nothing unless the environment variable `SHOTS` names a folder; awaiting the result
      // is harmless either way.
      const takeScreenshot = (name: string) =>
        process.env.SHOTS && page.screenshot({ path: `${process.env.SHOTS}/list-${name}.png`, animations: 'disabled' });
      // Counts a favorite only when the server has confirmed it with status 204, so attempts that
      // failed don't satisfy the checks.
      const savedFavorites = () =>
        server.requests.to('PUT /mobileRestApi/favorites/*').filter(({ status }) => status === 204);
      const star = (title: string) => list.card(title).locator('.card-favorite');
      await list.open('Accounts');
      await list.waitForTitles();
      await takeScreenshot('1-accounts');
      // Defines `window.axe` in the page, which the function below needs because it runs there and
      // not in the test. The injected script is gone after a reload.
      await page.evaluate(axe.source);
      const findAccessibilityProblems = () =>
        window.axe.run('#list-view-container', { runOnly: ['wcag2a', 'wcag2aa'] });
      await expect.poll(async () => (await page.evaluate(findAccessibilityProblems)).violations).toEqual([]);

      await list.search('kerrigan');
      await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
      // The search has changed the order to the best match. Cancelling it has to bring back the
      // order by name.
      await page.getByRole('button', { name: 'Sorted by Best match' }).waitFor();
      await takeScreenshot('2-search');
      await list.press('Cancel');
      await page.getByRole('button', { name: 'Sorted by Name' }).waitFor();

      await list.choose('Saved search', 'Customers');
      await list.choose('Sorted by', 'Open pipeline');
      await expect.poll(async () => (await list.titles())[0]).toBe('Shannon Valley Meats');
      // The list may not have created the cards below the screen yet.
      const firstTitles = async () => (await list.titles()).slice(0, 5);
      const titles = await firstTitles();
      const [first = '', second = ''] = titles;
      await star(first).click();
      // The first star has to be on the server before the connection is lost. The second confirmed
      // request further down can then only belong to the star that was set offline.
      await expect.poll(savedFavorites).toHaveLength(1);
      await takeScreenshot('3-sorted');

      // The page is reloaded without a connection below, which works only if the phone has cached
      // the app by then.
      await waitUntilCached(page);
      await list.goOffline();
      await star(second).click();
      await list.card(second).locator('.card-sync').waitFor();
      // Empties the page's memory, so the order, the saved search and the waiting star must all
      // come from the phone's storage.
      await page.reload();
      await list.waitForHome();
      await list.open('Accounts');
      await expect.poll(firstTitles).toEqual(titles);
      await page.getByRole('button', { name: 'Saved search: Customers' }).waitFor();
      await page.getByRole('button', { name: 'Sorted by Open pipeline' }).waitFor();
      // The server has more, which could be the first ones in another order.
      await page.getByRole('heading', { name: 'Accounts on this phone' }).waitFor();
      // One star was confirmed by the server and the other one is still waiting, but both have to
      // be shown.
      await expect.poll(() => page.locator('.card-favorite .jello-horizontal').count()).toBe(2);
      await list.card(second).locator('.card-sync').waitFor();
      await takeScreenshot('4-offline');

      await list.search(first);
      await expect.poll(() => list.titles()).toEqual([first]);
      await page.getByRole('heading', { name: 'Accounts on this phone' }).waitFor();
      await takeScreenshot('5-offline-search');

      await context.setOffline(false);
      // The browser doesn't store the password, so the user has to enter it again after a restart.
      await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
      await list.press('Continue');
      await expect.poll(savedFavorites).toHaveLength(2);
      await list.press('Cancel');
      await expect.poll(firstTitles).toEqual(titles);
      // The mark for a waiting change goes away once the star is saved, while the star itself
      // stays.
      await list.card(second).locator('.card-sync').waitFor({ state: 'detached' });
      await expect.poll(() => page.locator('.card-favorite .jello-horizontal').count()).toBe(2);
      await takeScreenshot('6-online');
    },
    { phone: cachingPhone },
  ),
);

test("a list that can't be loaded says why, and loads as soon as it can", journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    await list.open('Accounts');
    await list.waitForTitles();
    const endFault = server.fail({ on: searchEndpoint, status: 500, times: always });
    // Switches to a list that this test hasn't loaded before, so there are no records to fall back
    // on when the request fails.
    await list.choose('Saved search', 'No contact for a month');
    await page.getByText('Couldn’t load the list').waitFor();
    // The fault ends before the button is pressed, so this second attempt succeeds.
    endFault();
    await list.press('Try again');
    await list.waitForTitles();

    await list.goOffline();
    await list.choose('Saved search', 'Customers');
    await page.getByText('This list isn’t on your phone yet').waitFor();
    await context.setOffline(false);
    // Nothing is pressed here: the return of the connection alone has to load the list.
    await list.waitForTitles();

    await list.search('nobody at all');
    await page.getByText('Nothing found').last().waitFor();
  }),
);

test(
  'a deleted saved search is replaced by the default one, and a list without saved searches shows all records',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      await list.open('Accounts');
      await list.choose('Saved search', 'Customers');
      await list.waitForTitles();
      // Makes the stored choice point to a saved search that doesn't exist, as if it had been
      // deleted. The running page may still hold the old choice, hence the reload.
      await page.evaluate(() => {
        for (const [key, value] of Object.entries(localStorage))
          localStorage.setItem(key, value.replace('"customers"', '"gone"'));
      });
      await page.reload();
      await signIn(page);
      await list.waitForHome();
      await list.open('Accounts');
      await page.getByRole('button', { name: 'Saved search: My accounts' }).waitFor();
      await list.waitForTitles();

      // The saved searches of the contacts can't be loaded from here on, but their records still
      // can.
      server.fail({ on: 'GET /searchApi/savedSearches', status: 500, times: always });
      await list.open('Contacts');
      await list.waitForTitles();
      // Read once without waiting, which is enough because the titles have already appeared.
      expect(await page.getByRole('button', { name: /^Saved search/ }).count()).toBe(0);
    }),
);

test('a list that is opened while the app is starting loads as soon as it can', journeyTimeout, () =>
  runJourney(async ({ page }) => {
    // There is no wait for the home page after the sign-in, so the list is opened while the app is
    // still busy starting.
    const list = new ListPage(page);
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await list.open('Accounts');
    await list.waitForTitles();
  }),
);
