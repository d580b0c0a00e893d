/*
 * Starts the app's core in the workbench twice, first with a working server and then with one that
 * fails, and compares the sessions that it logs.
 */
import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';

const password = sampleSeed.users[0]?.password ?? '';

/** Starts the core in the workbench, and returns the session that the workbench logs. */
async function start(page: Page): Promise<object> {
  await page.goto('/dev/#core/bootstrap');
  await page.getByLabel('Password').fill(password);
  await page.getByRole('button', { name: 'Start', exact: true }).click();
  return JSON.parse((await page.locator('.workbench-log pre').first().textContent()) ?? '');
}

test('a user who has signed in before can start the app while the server fails', () =>
  runJourney(async ({ page, server }) => {
    const first = await start(page);
    expect(first).toMatchObject({ user: sampleSeed.users[0]?.settings?.PartyName, offline: false });

    // Covers all methods and paths without a limit, so repeated attempts fail, too.
    server.fail({ on: '* /*', status: 503, times: Number.POSITIVE_INFINITY });
    await page.reload();
    // The session must equal the first one except for the offline flag.
    expect(await start(page)).toEqual({ ...first, offline: true });
  }));
