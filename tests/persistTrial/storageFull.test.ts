/*
 * Lets a page store writes offline until the browser's quota is used up, then lifts the limit,
 * syncs and compares what the server received with what the page had accepted. The writes run
 * inside the page through `window.trialPage`, while the test keeps the list of accepted ids.
 */
import { createSeed, startServer } from 'crm-server';
import { chromium } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import { signInHeaders } from '../core/signIn.ts';
import { buildTrialSite } from './trialSite.ts';

const { Authorization: authorization } = signInHeaders;

test('on a full device, a page is told that nothing more can be stored, and loses nothing that is stored', async () => {
  const server = await startServer({ site: await buildTrialSite(), seed: createSeed({ accounts: 1 }) });
  onTestFinished(() => server.close());
  const context = await (await chromium.connect(inject('browser'))).newContext();
  onTestFinished(() => context.close());
  const page = await context.newPage();
  // Must come before the page stores anything, because the browser caches the available space for a while.
  const session = await context.newCDPSession(page);
  await session.send('Storage.overrideQuotaForOrigin', { origin: server.url, quotaSize: 2_000_000 });
  await page.goto(server.url);
  await page.waitForFunction(() => window.trialPage);

  await context.setOffline(true);
  const accepted: string[] = [];
  const create = (ConflictId: string) =>
    page.evaluate(
      ([user, id]) => {
        // These bytes are random, because the browser would compress others.
        const bytes = crypto.getRandomValues(new Uint8Array(60_000));
        // 60,000 bytes become 80,000 Base64 characters.
        const values = { OrganizationName: id, ConflictId: id, Comments: btoa(String.fromCharCode(...bytes)) };
        // Turns a rejection into text as well, so the loop can tell an accepted write from a
        // failed one by comparing strings.
        return window.trialPage.send('POST', '', user, values).then(
          ({ status }) => String(status),
          (error) => String(error),
        );
      },
      [authorization, ConflictId] as const,
    );
  let answer = await create('full-0');
  // Each write has 60,000 random bytes, so about 33 at most fit into 2,000,000. The bound of 100
  // only ends the loop if the quota has no effect.
  while (answer === '200' && accepted.length < 100) {
    // The length before the push is the number of the id just accepted: `full-0` while the list is
    // empty, then `full-1`.
    accepted.push(`full-${accepted.length}`);
    answer = await create(`full-${accepted.length}`);
  }
  expect(answer).toContain('QuotaExceededError');

  // The user makes room on the device.
  await session.send('Storage.overrideQuotaForOrigin', { origin: server.url });
  expect(await page.evaluate(() => window.trialPage.countPending())).toBe(accepted.length);
  await context.setOffline(false);
  expect(await page.evaluate((user) => window.trialPage.sync(user), authorization)).toBe('');
  const created = server.requests.to('POST /crmRestApi/resources/latest/accounts').map(({ body }) => Object(body));
  // Compares order and number too, so a lost, repeated or rejected write would show.
  expect(created.map(({ ConflictId }) => ConflictId)).toEqual(accepted);
});
