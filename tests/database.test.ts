/*
 * Drives the database page of the workbench in a browser, and reads the outcome of each button
 * from the page's log. The first test covers a reload, a second tab and a wrong key, the second a
 * full device. Tabs of one context share their storage, which is why the second tab competes for
 * the same databases.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';

/** Presses a button of the workbench's database and returns the outcome. */
async function press(page: Page, label: string): Promise<string> {
  const results = page.locator('.workbench-log li');
  const countBefore = await results.count();
  await page.getByRole('button', { name: label }).click();
  // The log must grow by one line: with two lines before the click, this waits for index 2. The
  // new line is then read from the top, so presses on a page must not overlap.
  await results.nth(countBefore).waitFor();
  return results.first().innerText();
}

test('a row survives a reload, and is only available with its key and in one tab at a time', () =>
  runJourney(async ({ page, context }) => {
    await page.goto('/dev/#platform/database');
    await press(page, 'Write a row');
    await page.reload();
    expect(await press(page, 'Run the statement')).toContain('Ballymore Creamery');

    const secondTab = await context.newPage();
    await secondTab.goto('/dev/#platform/database');
    expect(await press(secondTab, 'Run the statement')).toContain('Another tab holds the databases');
    await press(secondTab, 'Take over');
    expect(await press(secondTab, 'Run the statement')).toContain('Ballymore Creamery');
    expect(await press(page, 'Run the statement')).toContain('Another tab holds the databases');

    // The wrong key is tried in the second tab because that one holds the databases now.
    await secondTab.getByLabel('Key').fill('another');
    expect(await press(secondTab, 'Run the statement')).toContain('file is not a database');
  }));

test("an error says that the device is full if a row can't be stored", () =>
  runJourney(async ({ page, context, server }) => {
    const session = await context.newCDPSession(page);
    // Must come before the page stores anything, because the browser caches the available space for a while.
    await session.send('Storage.overrideQuotaForOrigin', { origin: server.url, quotaSize: 5_000_000 });
    await page.goto('/dev/#platform/database');
    await press(page, 'Write a row');
    // Twenty million random bytes become forty million characters in hex, far above the quota of
    // five million bytes.
    await page.getByLabel('Statement').fill('INSERT INTO visits (place) VALUES (hex(randomblob(20000000)))');
    expect(await press(page, 'Run the statement')).toContain('device is full');
    // The row from before must still be readable, so the failed insert may not harm what was
    // stored.
    await page.getByLabel('Statement').fill('SELECT * FROM visits');
    expect(await press(page, 'Run the statement')).toContain('Ballymore Creamery');
  }));
