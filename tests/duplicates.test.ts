/*
 * Creates accounts through the form and counts the creation requests that reach the server, to
 * show that none is sent before the user has decided. The first journey gives a new account the
 * name of an existing one and walks from the list of possible duplicates back to the form, into
 * the existing record and finally to a confirmed creation. The second holds back the answer to the
 * duplicate check until the user is being asked about discarding, so that the two overlap.
 */
import type { Route } from 'playwright';
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test('an account that may already exist is only created if the user confirms it', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    // Without SHOTS in the environment this gives undefined, which the callers can await without
    // effect.
    const takeScreenshot = (name: string) =>
      process.env.SHOTS &&
      page.screenshot({ path: `${process.env.SHOTS}/duplicates-${name}.png`, animations: 'disabled' });
    const waitForHeading = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).waitFor();
    const countCreated = () => server.requests.to('POST /crmRestApi/resources/latest/accounts').length;

    await list.open('Accounts');
    // Taking a name from the list guarantees a match, whatever accounts the test data contains.
    const [existingName = ''] = await list.waitForTitles();
    await list.press(/^Create/);
    const name = page.locator('#edit-view').getByLabel('Name', { exact: true });
    await name.fill(existingName);
    await page.locator('#edit-view').getByLabel('Next step', { exact: true }).fill('Send a quote');
    await list.press('Save');
    await waitForHeading('Possible duplicates');
    await takeScreenshot('1-list');

    await page.goBack();
    // Going back from the duplicates returns to the form with its input intact, so saving again
    // repeats the check.
    await expect.poll(() => name.inputValue()).toBe(existingName);
    await list.press('Save');
    await page.locator('.edit-duplicates').getByRole('button', { name: existingName, exact: true }).press('Enter');
    await waitForHeading(existingName);
    await takeScreenshot('2-existing');
    const offer = page.getByText('You’ve entered details');
    await offer.waitFor();
    await list.press('Back');
    // Back from the existing record leads to the duplicates, not to the form, and the message
    // about the entered details must go with the record.
    await waitForHeading('Possible duplicates');
    await offer.waitFor({ state: 'detached' });
    expect(countCreated()).toBe(0);

    await list.press('Create anyway');
    await list.waitForScreen('Accounts');
    expect(countCreated()).toBe(1);
  }),
);

test('nothing is created while the user decides whether to discard a new record', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const countCreated = () => server.requests.to('POST /crmRestApi/resources/latest/accounts').length;
    const question = page.getByText('Discard changes?');
    const name = page.locator('#edit-view').getByLabel('Name', { exact: true });
    // Releases the request once the question is on screen, so the check can't finish before the
    // user has pressed Back.
    const holdCheck = async (route: Route) => {
      await question.waitFor();
      await route.continue();
    };
    // Limited to one request: the second save would otherwise wait for a question that doesn't
    // appear again.
    await page.route('**/findDuplicates', holdCheck, { times: 1 });

    await list.open('Accounts');
    await list.waitForTitles();
    await list.press(/^Create/);
    await name.fill('Quayside Freezers');
    // Starts listening before the save but isn't awaited yet. Awaiting it here would block the
    // test, since the answer depends on the Back press further down.
    const checked = page.waitForResponse('**/findDuplicates');
    await list.press('Save');
    await page.getByRole('button', { name: 'Saving' }).waitFor();
    await list.press('Back');
    await question.waitFor();
    // The check has now been answered while the question is still open, which is the moment when a
    // careless save would go ahead.
    await checked;
    await list.press('Keep editing');
    expect(await name.inputValue()).toBe('Quayside Freezers');
    expect(countCreated()).toBe(0);
    await list.press('Save');
    await list.waitForScreen('Accounts');
    expect(countCreated()).toBe(1);
  }),
);
