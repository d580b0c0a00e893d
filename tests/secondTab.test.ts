/*
 * Opens the app in two tabs of one browser context, which share storage and the network switch,
 * and checks how they affect each other. The first test follows the second tab through online use,
 * a lost connection and the closing of the first tab. The other makes changes in the second tab,
 * then goes offline and looks for them in the first.
 */
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { ListPage, withList } from './support/listPage.ts';
import { acceptLicence, signIn, waitForGreeting } from './support/signIn.ts';

test('a second tab works online without the database, and refers the user to the first tab while that is open', () =>
  runJourney(async ({ context, page, server }) => {
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await page.locator('.task-text').first().waitFor();

    const second = await context.newPage();
    await second.goto('/');
    await signIn(second);
    await waitForGreeting(second);
    await second.locator('.task-text').first().waitFor();
    expect(await second.getByText('problem with the server').count()).toBe(0);

    const [list, secondList] = [new ListPage(page), new ListPage(second)];
    await list.open('Accounts');
    const [account = ''] = await list.waitForTitles();
    await list.card(account).getByRole('button', { name: 'Not a favorite' }).click();
    // The write must reach the server before the second tab opens the account, or that tab could
    // still read the old state.
    await expect.poll(() => server.requests.to('PUT /mobileRestApi/favorites/:type/:key')).toHaveLength(1);
    await secondList.open('Accounts');
    await secondList.card(account).locator('.card-primary-item').click();
    await second.locator('#summary-page').getByRole('button', { name: 'Favorite', exact: true }).first().waitFor();
    await secondList.press('Home');
    await waitForGreeting(second);

    // This cuts off both tabs, because the setting belongs to the context and not to a page.
    await context.setOffline(true);
    await second.getByText('Keep working in the other tab').waitFor();
    await second.getByRole('button', { name: 'OK' }).click();

    await context.setOffline(false);
    await second.getByRole('button', { name: 'Act on this' }).click();
    const save = second.getByRole('button', { name: 'Save' });
    await save.waitFor();
    await context.setOffline(true);
    // Saving before the tab has noticed the lost connection could lead to another message than the
    // one expected below.
    await second.getByText('Offline', { exact: true }).first().waitFor({ state: 'attached' });
    await save.click();
    await second.getByText('Try again when you’re back online').waitFor();

    // The context is still offline here, so the advice changes because the first tab closes, not
    // because the connection returns.
    await page.close();
    await second.getByText('Reload the app to sync what you saved there').waitFor();
    await context.setOffline(false);
    await second.getByLabel('Subject').fill('Unsaved');
    await secondList.press('Reload');
    // Declining must leave the form open, which the wait for Save confirms; only the second Reload
    // discards the text.
    await secondList.press('Keep editing');
    await save.waitFor();
    await secondList.press('Reload');
    await secondList.press('Discard');
    // The password field shows that the page really reloaded and asks for a new sign-in.
    await second.getByLabel('Password', { exact: true }).waitFor();
  }));

test('the first tab shows what the user has changed in a second one, also offline', () =>
  withList(async (list, { context, page }) => {
    await list.open('Tasks');
    // Three tasks get one change each, and the rest stay untouched for the comparison of the order
    // at the end.
    const [completed = '', deleted = '', starred = '', ...others] = await list.waitForTitles();
    await list.press('Home');

    const second = await context.newPage();
    const secondList = new ListPage(second);
    await second.goto('/');
    await signIn(second);
    await waitForGreeting(second);
    await secondList.open('Tasks');
    await secondList.card(completed).getByRole('button', { name: 'Not completed' }).click();
    await secondList.card(completed).getByRole('button', { name: 'Completed' }).waitFor();
    await secondList.act(deleted, 'Delete', 'Delete');
    await expect.poll(() => secondList.titles()).not.toContain(deleted);
    await secondList.card(starred).getByRole('button', { name: 'Not a favorite' }).click();
    await secondList.press(/^Create/);
    await second.locator('#edit-view').getByLabel('Subject', { exact: true }).fill('Call the new plant');
    await secondList.press('Save');
    await second.getByText('Call the new plant was created').waitFor();

    // The app says once that it's offline, after a while.
    const closeNotice = page.getByRole('alertdialog').getByRole('button', { name: 'OK', exact: true });
    // Playwright runs this handler when the notice appears during a later action, so the steps
    // below needn't know when that is.
    await page.addLocatorHandler(closeNotice, () => closeNotice.click());
    await context.setOffline(true);
    await page.getByText('Offline', { exact: true }).first().waitFor({ state: 'attached' });
    await list.open('Tasks');
    // With titles A to G, this is C, D, E, F: A was completed, B deleted and C starred. Comparing
    // only these first places leaves open where the new task appears further down.
    const expected = [starred, ...others.slice(0, 3)];
    await expect.poll(async () => (await list.titles()).slice(0, expected.length)).toEqual(expected);
    await list.card(starred).getByRole('button', { name: 'Favorite', exact: true }).waitFor();
    await list.search('new plant');
    await expect.poll(() => list.titles()).toEqual(['Call the new plant']);
  }));
