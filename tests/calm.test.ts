/*
 * Drives the app in a browser while the connection drops, hangs or fails, and checks that the
 * user's text, dialogs, deletions and results survive it. The faults come from two places:
 * setOffline cuts off the whole browser context, while page.route holds, swallows or aborts
 * requests whose address matches a pattern. The steps within a test depend on each other, because
 * titles read at the start are opened, deleted or searched for later, and a route stays active
 * until it is removed.
 */
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

/** Longer than the delay after which the app explains a lost connection, in milliseconds. */
const longLoss = 6000;

test('an unstable connection never interrupts the user, and loses nothing', journeyTimeout, () =>
  withList(async (list, { page, context }) => {
    const banner = page.locator('.sync-banner');
    const alert = page.getByText('You’re offline', { exact: true });
    const dialogs = page.locator('.vkm-modal:visible');
    await list.open('Contacts');
    // The first title is opened later and the second deleted, so the list needs at least two
    // records.
    const [first = '', deletedTitle = ''] = await list.waitForTitles();

    // While the user is typing.
    await list.press('Search this list');
    const field = page.locator('#slim-header-search-text input');
    await field.pressSequentially('Ais');
    await context.setOffline(true);
    // The banner shows that the app has noticed the loss. Without this wait, the pause below could
    // begin too early.
    await banner.getByText('Offline').waitFor();
    await page.waitForTimeout(longLoss);
    // These keys go to whatever has the focus, not to a given field. "Ais" plus "ling Da" gives
    // "Aisling Da" only if the field kept both its text and the focus.
    await page.keyboard.type('ling Da');
    expect([await field.inputValue(), await alert.count()]).toEqual(['Aisling Da', 0]);
    await context.setOffline(false);
    await banner.waitFor({ state: 'detached' });
    await list.press('Cancel');
    await list.waitForTitles();

    // While a dialog is open. It must stay open, and accept the user's answer.
    await list.card(first).getByRole('link').first().click();
    await dialogs.getByRole('heading', { name: first }).waitFor();
    await context.setOffline(true);
    await banner.getByText('Offline').waitFor();
    await page.waitForTimeout(longLoss);
    await dialogs.getByRole('button', { name: 'Cancel' }).click();
    await expect.poll(() => dialogs.count()).toBe(0);

    // During a deletion, which continues when the connection is back.
    await context.setOffline(false);
    await banner.waitFor({ state: 'detached' });
    await list.act(deletedTitle, 'More', 'Delete');
    // The connection is cut between choosing Delete and confirming it, so the confirmation itself
    // is given offline.
    await context.setOffline(true);
    await page.locator('.vkm-modal').getByText('Delete', { exact: true }).last().click();
    await expect.poll(() => list.titles()).not.toContain(deletedTitle);
    await context.setOffline(false);
    await banner.waitFor({ state: 'detached' });

    // Ten changes of the connection within two seconds.
    await list.press('Search this list');
    await field.pressSequentially('Co');
    for (let times = 0; times < 10; times += 1) {
      // Even rounds go offline and odd ones online. The last round is 9, so the loop ends online
      // and the banner can disappear.
      await context.setOffline(times % 2 === 0);
      await page.waitForTimeout(200);
    }
    await banner.waitFor({ state: 'detached' });
    expect([await field.inputValue(), await dialogs.count()]).toEqual(['Co', 0]);
    await list.press('Cancel');

    // During sign-out. A user who decides to stay is still signed in.
    await list.open('Settings');
    await context.setOffline(true);
    await banner.getByText('Offline').waitFor();
    await list.press('Sign out');
    await dialogs.getByRole('button', { name: 'Stay signed in' }).click();
    await context.setOffline(false);
    await banner.waitFor({ state: 'detached' });
    await list.open('Contacts');
    // The title already vanished while offline. Its absence here shows that the deletion also
    // outlasted the later reconnections.
    expect(await list.waitForTitles()).not.toContain(deletedTitle);
  }),
);

test('on a slow connection, search results keep their place while the server adds more', journeyTimeout, () =>
  withList(async (list, { page }) => {
    await list.open('Accounts');
    await list.waitForTitles();
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    // Searches wait for the promise, so what appears before release() can't come from this
    // request. Once it is resolved, later searches pass without delay.
    await page.route('**/searchApi/search', (route) => released.then(() => route.continue()));
    await list.press('Search everything');
    await page.locator('#global-search-input input').fill('mallow');
    const titles = () => page.locator('.ask-corvane-search-primary-item').allInnerTexts();
    // The matches are highlighted a moment after the results have appeared. From then on, the user may tap one.
    await page.locator('.ask-corvane-results mark').first().waitFor();
    const fromPhone = await titles();
    release();
    await page.getByText('50+ results').waitFor();
    // The server may only append. If the phone gave three titles, the first three must still be
    // the same, in the same order.
    expect((await titles()).slice(0, fromPhone.length)).toEqual(fromPhone);
    const headings = await page.locator('.ask-corvane-group > h2').allInnerTexts();
    // A Set drops repeated values, so a group that was added a second time under the same heading
    // would make the two lists differ.
    expect(headings).toEqual([...new Set(headings)]);

    await list.press(/^Show all: Accounts/);
    await expect.poll(async () => (await titles()).length).toBeGreaterThan(5);
  }),
);

test('a user gets the records on the phone while the server hangs or fails', journeyTimeout, () =>
  withList(async (list, { page }) => {
    await list.open('Accounts');
    const [storedTitle = ''] = await list.waitForTitles();
    // A handler that neither continues, fulfils nor aborts leaves the request pending, which is
    // how the server "hangs" here.
    await page.route('**/searchApi/search', () => {});
    await list.choose('Saved search', 'Customers');
    await list.search(storedTitle);
    await page.getByText('This is taking longer than usual').waitFor();
    await list.press('Show what’s on this phone');
    await expect.poll(() => list.titles()).toEqual([storedTitle]);

    await page.route('**/gateway/**', (route) => route.abort());
    // The trailing space makes the text differ from the previous search, though the same record
    // must be found.
    await list.search(`${storedTitle} `);
    await page.getByText('Couldn’t load the list').waitFor();
    await list.press('Show what’s on this phone');
    await expect.poll(() => list.titles()).toEqual([storedTitle]);
    // Only the aborting route is removed. The search route above still swallows its requests, so
    // the global search below has to fall back to the phone.
    await page.unroute('**/gateway/**');

    await list.press('Search everything');
    await page.locator('#global-search-input input').fill(storedTitle);
    await page.getByText('These results are from this phone').waitFor();
  }),
);
