/*
 * Operates the development pages under `/dev/`, where the part after `#` chooses the piece to
 * draw. One test reads and writes accounts through a collection, with failures that the server is
 * told to produce. The other moves two router pages through the browser's history, reloads and
 * altered addresses. Both mostly follow the status text of the page, which has to settle before
 * the next press makes sense.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { salesperson } from './support/signIn.ts';

/** Only ends a test that hangs. */
const longTimeout = { timeout: 300_000 };

/**
 * The query must stand before the hash: `routing/routes` with `?kxr=nowhere` opens
 * `/dev/?kxr=nowhere#routing/routes`.
 */
async function open(page: Page, piece: string, query = ''): Promise<void> {
  await page.goto(`/dev/${query}#${piece}`);
  // Waits for the element to exist in the document, since by default Playwright would also want it
  // to be visible.
  await page.locator(`#stage[data-drawn="${piece}"]`).waitFor({ state: 'attached' });
}

const waitForStatus = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text }).waitFor();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a collection reads a REST service in pages, and stays in sync with it if a write fails', longTimeout, () =>
  runJourney(async ({ page, server }) => {
    await open(page, 'models/collection');
    // A locator is resolved at each use, so this is whichever account is on top at that moment,
    // not a fixed one.
    const first = page.getByLabel('Account', { exact: true }).first();
    const rename = async (name: string) => {
      await first.fill(name);
      // Leaving the field completes the edit, as it does for a user.
      await first.press('Tab');
    };
    const accountEndpoint = '/crmRestApi/resources/latest/accounts/:key';
    await page.getByLabel('Password').fill(salesperson.password);
    await press(page, 'Open');
    await waitForStatus(page, '10 of 200');
    await press(page, 'Next page');
    await waitForStatus(page, '20 of 200');

    await page.getByLabel('Name of a new account').fill('Zebra Crossings');
    await press(page, 'Create');
    // The total grows from 200 to 201, while the loaded rows drop from 20 to 10: the list starts
    // over, with the new account on top.
    await waitForStatus(page, '10 of 201');
    expect(await first.inputValue()).toBe('Zebra Crossings');

    server.fail({ on: `PATCH ${accountEndpoint}`, status: 500 });
    await rename('Never');
    // The refused name must give way to the old one without a reload.
    await expect.poll(() => first.inputValue()).toBe('Zebra Crossings');
    server.fail({ on: `DELETE ${accountEndpoint}`, status: 412 });
    await press(page, 'Delete Zebra Crossings');
    await waitForStatus(page, 'Precondition Failed');
    expect(await first.inputValue()).toBe('Zebra Crossings');

    // Starts listening before the rename, because an answer that came first would be missed.
    // Reopening without this wait could still read the old name.
    const saveAnswered = page.waitForResponse((response) => response.request().method() === 'PATCH');
    await rename('Zebra Paints');
    await saveAnswered;
    await press(page, 'Open');
    await waitForStatus(page, '10 of 201');
    expect(await first.inputValue()).toBe('Zebra Paints');
    await press(page, 'Delete Zebra Paints');
    // The total falls from 201 to 200, and the 10 loaded rows to 9, because no further row is
    // fetched to fill the gap.
    await waitForStatus(page, '9 of 200');
  }),
);

test(
  'routers keep their state after a reload, going back and forward, a refusal, and an edited address',
  longTimeout,
  () =>
    runJourney(async ({ page }) => {
      await open(page, 'routing/states');
      await waitForStatus(page, 'Home');
      await press(page, 'accounts/near');
      await waitForStatus(page, 'Accounts › Close by');
      await press(page, 'order/4711');
      await waitForStatus(page, 'Order 4711');
      // Both `%` and `+` have a meaning in addresses, so the text survives the reload only if it
      // is encoded and decoded correctly.
      await page.getByLabel('Note in the address').fill('50 % + 1');
      await page.getByLabel('Note in the address').press('Tab');
      await page.reload();
      await waitForStatus(page, 'Order 4711');
      expect(await page.getByLabel('Note in the address').inputValue()).toBe('50 % + 1');
      // A single step back has to reach the accounts, so writing the note mustn't have added a
      // history entry.
      await page.goBack();
      await waitForStatus(page, 'Accounts › Close by');
      await page.goForward();
      await waitForStatus(page, 'Order 4711');
      await page.getByRole('checkbox').check();
      await press(page, 'home');
      await waitForStatus(page, 'Order 4711');
      // State in the address that the router can't restore must lead to the start, not to an
      // error.
      await open(page, 'routing/states', '?root=order%2F5&kx_Router=9x');
      await waitForStatus(page, 'Home');

      await open(page, 'routing/routes', '?kxr=nowhere');
      await waitForStatus(page, 'Path: customers');
      await press(page, 'Customer 1');
      await page.getByText('Customer 1').nth(1).waitFor();
      await page.reload();
      await page.getByText('Customer 1').nth(1).waitFor();
      await page.getByRole('checkbox').check();
      await page.goBack();
      // The browser changes the address before the page can refuse, so the router has to put it
      // back. `%3B` and `%3D` stand for `;` and `=`.
      await expect.poll(() => page.url()).toContain('customer%3Bid%3D1');
      await page.getByRole('checkbox').uncheck();
      await page.goBack();
      await waitForStatus(page, 'Path: customers');
    }),
);
