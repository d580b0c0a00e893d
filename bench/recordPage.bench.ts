import { measureOnce } from './harness.ts';
import { median } from './report.ts';
import { openAccounts, tapAndWait, withPhone } from './slowPhone.ts';

// The server doesn't respond in time, so the facts come from the device. Baseline: opening the list that contains the
// card.
measureOnce({ name: 'records/first facts from the cache on a slow phone', goal: 1 }, () =>
  withPhone(async ({ page, server }) => {
    for (const on of ['* /searchApi/*', '* /crmRestApi/*']) {
      server.fail({ on, delay: 30_000, times: Number.POSITIVE_INFINITY });
    }
    const work: number[] = [];
    const baseline: number[] = [];
    for (let round = 0; round < 5; round++) {
      baseline.push(await openAccounts(page));
      const card = page.locator('.record-list .card-primary-item').first();
      await card.tap({ trial: true });
      await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
      work.push(await card.evaluate(tapAndWait, '#summary-page .summary-facts dd'));
    }
    return { work: median(work), baseline: median(baseline) };
  }),
);
