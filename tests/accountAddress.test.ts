/*
 * Follows one contact through the app's pages: it takes over the main address of its account, is
 * saved, loses the account and then gets others. Each step continues from the state that the
 * previous one left, so the order matters. Counts are relative to the number of address cards that
 * the contact had at first, and polling waits for the page to catch up.
 */
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test("a contact can use their account's address, and that of the next account", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const checkbox = page.getByRole('checkbox', { name: 'Use the account’s main address' });
    const addresses = page.locator('#edit-view .vkm-strip').filter({ hasText: 'Addresses' }).locator('.card');
    const mainAddresses = () => addresses.filter({ hasText: 'Main address' }).allInnerTexts();
    const edit = () => page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    // Requests that write an address. Searches are left out, since they can name the field without
    // saving anything.
    const sentAddresses = () =>
      server.requests.all.filter(
        ({ method, path, body }) =>
          method !== 'GET' && !path.startsWith('/searchApi') && JSON.stringify(body)?.includes('Address1'),
      );

    await list.open('Contacts');
    const [first = ''] = await list.waitForTitles();
    await list.card(first).click();
    await edit();
    await checkbox.waitFor();
    const before = await addresses.count();
    // Ticks, clears and ticks the checkbox again, so the loop ends with the address added.
    for (const addedCount of [1, 0, 1]) {
      await checkbox.click();
      await expect.poll(() => addresses.count()).toBe(before + addedCount);
      // Reads as `(before + addedCount) && 1`: one main address if there are any cards, otherwise
      // none. With no cards at first, this expects 1, 0, 1.
      await expect.poll(mainAddresses).toHaveLength(before + addedCount && 1);
    }
    await list.press('Save');
    await list.press('Search everything');
    await page.getByRole('heading', { name: 'Recently opened' }).waitFor();
    expect(await page.locator('.ask-corvane-search-primary-item').allInnerTexts()).toEqual([first]);
    await page.keyboard.press('Escape');
    await edit();
    await expect.poll(() => checkbox.isChecked()).toBe(true);
    // Opening the contact again must neither add the address twice nor send it a second time.
    expect([await addresses.count(), sentAddresses().length]).toEqual([before + 1, 1]);
    await list.press('Clear Account');
    await expect.poll(() => checkbox.count()).toBe(0);
    expect(await addresses.count()).toBe(before);

    const chooseAccount = async (name: string) => {
      await page
        .getByRole('button', { name: /^Account/ })
        .first()
        .click();
      await page.locator('#picker-view').getByText(name, { exact: true }).click();
    };
    await chooseAccount('Bandon Distillery');
    await expect.poll(mainAddresses).toEqual([expect.stringContaining('Bandon')]);
    // The new account's address replaces the previous one, so the count stays one above the start.
    expect(await addresses.count()).toBe(before + 1);
    // That was the wrong company.
    await chooseAccount('Adare Creamery');
    await expect.poll(mainAddresses).toEqual([expect.stringContaining('Adare')]);
    expect(await addresses.count()).toBe(before + 1);
    await list.press('Save');
    // The user may notice this only after saving.
    await edit();
    await expect.poll(() => checkbox.isChecked()).toBe(true);
    await chooseAccount('Bandon Distillery');
    await expect.poll(mainAddresses).toEqual([expect.stringContaining('Bandon')]);
    expect(await addresses.count()).toBe(before + 1);
  }),
);
