/*
 * Tests the lists in which users pick contacts and products for an opportunity. `rows` and `names`
 * read whichever picker is open, and `strip` finds a section on the record's page where the picker
 * starts and its result appears. Lists change some time after a click, so the tests poll for the
 * expected names before they rely on positions. They also cover double clicks, going back, and
 * prices after a change of currency or product.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { journeyTimeout, type ListPage, withList } from './support/listPage.ts';

const rows = (page: Page) => page.locator('.picker-list li');
/**
 * This doesn't wait and returns an empty array if there are no rows yet, so callers poll or wait
 * for a row first.
 */
const names = (page: Page) => page.locator('.picker-list .selector-card-primary-item').allInnerTexts();
const strip = (page: Page, label: string) =>
  page.locator('#summary-page .vkm-strip').filter({ hasText: label }).first();

/**
 * Opens the first opportunity and returns its title. The wait for a contact card ensures that
 * callers can read the linked contacts at once.
 */
async function openDeal(list: ListPage, page: Page): Promise<string> {
  await list.open('Opportunities');
  const [deal = ''] = await list.waitForTitles();
  await list.card(deal).locator('.card-primary-item').click();
  await strip(page, 'Contacts').locator('kx-vkm-card').first().waitFor();
  return deal;
}

test('two existing contacts and a new one can be added to an opportunity', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const deal = await openDeal(list, page);
    const [linkedContact = ''] = await strip(page, 'Contacts').locator('.card-primary-item').allInnerTexts();
    await strip(page, 'Contacts').getByRole('button', { name: 'Add', exact: true }).click();
    await list.press('Choose from a list');
    await rows(page).first().waitFor();
    // A contact that is already linked must not be offered again.
    expect(await names(page)).not.toContain(linkedContact.trim());

    await list.press(/^Filter/);
    await list.press('All contacts by account');
    // The longer list has to replace the first one before its names are read, or the positions
    // below would belong to other contacts.
    await expect.poll(() => rows(page).count()).toBeGreaterThan(9);
    const [, second = '', third = ''] = await names(page);
    // A click chooses a row and another click takes it back. Row 0 is clicked twice, so only rows
    // 1 and 2 stay chosen, which are `second` and `third`.
    for (const index of [1, 0, 2, 0]) await rows(page).nth(index).click();
    await list.press('Create Contact');
    await page.getByLabel('First name').fill('Ada');
    await page.getByLabel('Last name').fill('Rook');
    await list.press('Save');
    // The picker now shows just the chosen contacts, in the order of choice, with the new one at
    // the end.
    await expect.poll(() => names(page)).toEqual([second, third, 'Ada Rook']);
    // The second click must not open anything on the opportunity's page.
    await page.getByRole('button', { name: 'Add', exact: true }).dblclick();
    await expect.poll(() => page.locator('main h1:visible').allInnerTexts()).toEqual([deal]);
    // One contact was linked before and three were added, which makes four.
    await expect.poll(() => strip(page, 'Contacts').innerText()).toMatch(/^Contacts\s+4/);
    // Counts the keys in the bodies of all requests. Three means that the double click didn't send
    // any link twice. Requests without a body or a key add nothing.
    const linkedKeys = () =>
      server.requests.all.flatMap(({ body }) => JSON.stringify(body)?.match(/"PERPartyId":\d+/g) ?? []);
    await expect.poll(linkedKeys).toHaveLength(3);
    await strip(page, 'Contacts').getByRole('button', { name: 'Show all' }).click();
    await expect.poll(() => list.titles()).toEqual([linkedContact.trim(), second, third, 'Ada Rook']);
  }),
);

test('a product can be found three levels down in the catalog, and by search', journeyTimeout, () =>
  withList(async (list, { page }) => {
    await openDeal(list, page);
    const addProduct = async () => {
      await strip(page, 'Products').getByRole('button', { name: 'Add', exact: true }).click();
      await list.press('Choose a product');
      await rows(page).first().waitFor();
    };
    await addProduct();
    // Going back from the list leads to the form, where the list can be opened again.
    await list.press('Back');
    await list.press('Choose a product');
    await rows(page).first().waitFor();
    await list.press('Back');
    // Nothing was entered, so nobody asks whether to discard it.
    await list.press('Back');
    await addProduct();
    const path = page.locator('.picker-path');
    for (const group of ['Cold rooms', 'Doors and curtains', 'Strip curtains']) {
      await rows(page).filter({ hasText: group }).getByRole('button').click();
      // The path names the group once it's open. Only then do the rows belong to the next level.
      await path.getByText(group).waitFor();
    }
    await expect.poll(() => names(page)).toEqual(['Strip curtain, 2 m', 'Strip curtain, 3 m']);
    await path.getByRole('button', { name: 'Catalog' }).click();
    await expect.poll(() => names(page)).toContain('Compressors');
    // The product's name has a comma between these two words, so the search can't just look for
    // the text as it was typed. It also has to find the product from the top of the catalog.
    await page.getByRole('textbox', { name: 'Search' }).fill('curtain 3');
    await expect.poll(() => names(page)).toEqual(['Strip curtain, 3 m']);
    // The second click must not take back the choice.
    await rows(page).first().dblclick();
    await list.press('Add product');
    await page.getByText('Strip curtain').waitFor();
  }),
);

test("list prices follow the currency of a new opportunity, and the user's own prices stay", journeyTimeout, () =>
  withList(async (list, { page }) => {
    const form = page.locator('#edit-view');
    // Prices in another currency than the user's name it.
    const field = (label: string) => form.getByLabel(new RegExp(`^${label}( \\(GBP\\))?$`));
    // Waits until the product is the only result, so that the first row can't be a leftover of the
    // previous list.
    const choose = async (product: string, button = 'Choose a product') => {
      await list.press(button);
      await page.getByRole('textbox', { name: 'Search' }).fill(product);
      await expect.poll(() => names(page)).toEqual([product]);
      await rows(page).first().click();
      await list.press('Add product');
    };
    // A given price is entered before the product is chosen, and choosing must not overwrite it.
    // Otherwise the list price has to arrive before the product is saved.
    const addProduct = async (product: string, price?: string) => {
      await list.press('Add product');
      if (price) await field('Price').fill(price);
      await choose(product);
      await expect.poll(() => field('Price').inputValue()).not.toBe('');
      await list.press('Save');
      await form.getByText(product).first().waitFor();
    };
    await list.open('Opportunities');
    await list.press(/^Create/);
    await addProduct('Door sensor set');
    await addProduct('Remote alarm', '3000');
    await field('Currency').click();
    await page.getByText('British pound', { exact: true }).last().click();
    // The product that was added before the change must have its new price before the next one is
    // added.
    await form.getByText('£739.13', { exact: true }).waitFor();
    await addProduct('Door sensor set');
    const prices = () => form.getByText(/^£[\d,.]+$/).allInnerTexts();
    // Both sensor sets have the list price in pounds. The 3000 that the user entered keeps its
    // number and only changes its currency.
    await expect.poll(prices).toEqual(['£739.13', '£3,000', '£739.13']);
    await list.press('Add product');
    await choose('Remote alarm');
    // Here the price is entered after the product was chosen, and it has to give way when the
    // product changes.
    await field('Price').fill('3000');
    // That was the price of another product.
    await choose('Door sensor set', 'Change product');
    await expect.poll(() => field('Price').inputValue()).toBe('739.13');
  }),
);
