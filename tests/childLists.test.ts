/*
 * Walks through lists that are reached from a record or the home page, and checks that order,
 * position and cards are right after going back, reloading or a refused change. The small helpers
 * open a strip on a record page and wait until the list behind it is shown. Each journey is one
 * long sequence, in which later steps compare with an order, titles or a scroll position set
 * earlier.
 */
import axe from 'axe-core';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { journeyTimeout, type ListPage, withList } from './support/listPage.ts';
import { signIn } from './support/signIn.ts';

const openStrip = (page: Page, label: string) =>
  page.locator('.vkm-strip').filter({ hasText: label }).first().locator('.card-strip-title-count').click();

/**
 * The subtitle tells which list is on screen. Titles alone could still belong to the list that is
 * being left.
 */
const waitForListOf = (page: Page, label: string) => page.locator('.slim-header-subtitle').getByText(label).waitFor();

async function openAccount(list: ListPage): Promise<void> {
  await list.open('Accounts');
  await list.search('kerrigan');
  // Waits until the search has narrowed the list to this one account, so the click can't land on a
  // list that is about to be redrawn.
  await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
  await list.card('Kerrigan Cold Storage').click();
}

test(
  "an account's contacts keep their sort order after a search, a visit to one of them, and a restart",
  journeyTimeout,
  () =>
    withList(async (list, { page }) => {
      const [lucia, ronan] = ['Lucia Ferreira', 'Ronan Kerrigan'];
      await openAccount(list);
      await openStrip(page, 'Contacts');
      await waitForListOf(page, 'Contacts');
      await list.waitForTitles();
      // Defines window.axe inside the page, where findBarriers runs. A reload would remove it, so
      // the accessibility check has to come before that.
      await page.evaluate(axe.source);
      const findBarriers = () => window.axe.run('#list-view-container', { runOnly: ['wcag2a', 'wcag2aa'] });
      await expect.poll(async () => (await page.evaluate(findBarriers)).violations).toEqual([]);

      await list.press(/^Sort/);
      await list.press('Name');
      await expect.poll(() => list.titles()).toEqual([ronan, lucia]);
      await list.search('lucia');
      await expect.poll(() => list.titles()).toEqual([lucia]);
      await list.press('Cancel');
      await expect.poll(() => list.titles()).toEqual([ronan, lucia]);

      await list.card(ronan).locator('.card-contextual-actions').click();
      const menu = page.locator('.vkm-modal');
      await menu.getByText('More', { exact: true }).click();
      await menu.getByText('Edit', { exact: true }).waitFor();
      // Waiting for Edit comes first, because in a menu that isn't drawn yet the count of Delete
      // would be 0 too.
      expect(await menu.getByText('Delete', { exact: true }).count()).toBe(0);
      await menu.locator('.contextual-action-sheet-close').click();

      await list.card(ronan).locator('.card-primary-item').click();
      await page.locator('#summary-page').getByText('Managing director').waitFor();
      await list.press('Back');
      await expect.poll(() => list.titles()).toEqual([ronan, lucia]);

      // The reload discards the page's memory, so the sort order seen at the end must have been
      // stored.
      await page.reload();
      await signIn(page);
      await list.waitForHome();
      await openAccount(list);
      await openStrip(page, 'Contacts');
      await waitForListOf(page, 'Contacts');
      await expect.poll(() => list.titles()).toEqual([ronan, lucia]);
    }),
);

test(
  'the home page leads to an opportunity, its products, and the page of a product, and back the same way',
  journeyTimeout,
  () =>
    withList(
      async (list, { page }) => {
        // Runs in the page and returns the position actually reached. While the page is still too
        // short to scroll by 60 pixels the result is smaller, so the poll below tries again.
        const scrollOn = () => {
          scrollTo(0, 60);
          return scrollY;
        };
        await expect.poll(() => page.evaluate(scrollOn)).toBe(60);
        await page.getByRole('button', { name: /\d opportunities/ }).click();
        await waitForListOf(page, 'Opportunities');
        // Remembered for the way back, where the same titles must again be the first ones, in the
        // same order.
        const titles = await list.waitForTitles();
        await list.card('Compressor exchange, store 3').locator('.card-primary-item').click();
        await openStrip(page, 'Products');
        await waitForListOf(page, 'Products');
        await list.card('Freezer room, 40 m²').locator('.card-primary-item').click();
        await page.locator('#summary-page').getByText('Quantity').waitFor();
        await list.press('Back');
        await waitForListOf(page, 'Products');
        await list.press('Back');
        await page.locator('#summary-page').waitFor();
        await list.press('Back');
        // The list creates a few cards at a time.
        await expect.poll(async () => (await list.titles()).slice(0, titles.length)).toEqual(titles);
        await list.press('Back');
        await list.waitForHome();
        // The position set at the start must be restored, although four other pages were visited
        // in between.
        await expect.poll(() => page.evaluate(() => scrollY)).toBe(60);
      },
      { phone: { viewport: { width: 360, height: 640 } } },
    ),
);

test('a dismissed suggestion disappears, and comes back if the server refuses', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.press('Show all');
    await expect.poll(() => list.cards.count()).toBe(3);
    // The test never lifts this failure, yet expects the second dismissal to succeed, so it has to
    // apply to a single request.
    server.fail({ on: 'PATCH /crmRestApi/resources/latest/salesSuggestions/*', status: 500 });
    // The first card is looked up anew at each call, so the second dismissal acts on whichever
    // card is first by then.
    const dismiss = () => list.cards.first().getByText('Dismiss').click();
    await dismiss();
    await page.getByText('Couldn’t save your changes. Try again.').waitFor();
    // Three cards again means that the refused suggestion has come back.
    await expect.poll(() => list.cards.count()).toBe(3);
    await dismiss();
    await expect.poll(() => list.cards.count()).toBe(2);
  }),
);
