import { chromium } from 'playwright';
import { expect, inject, test } from 'vitest';
import { runTrial } from './trial.ts';
import { buildTrialSite } from './trialSite.ts';

/** `npm run sync-trial -- --pages` sets another seed and more writes. */
const { TRIAL_SEED: seed = '1', TRIAL_WRITES: writes = '40' } = process.env;

/** Only ends a trial that hangs, however busy the machine is. */
const timeout = 120_000 + 10_000 * Number(writes);

test('no write that a page reported as accepted is lost or duplicated', { timeout }, async () => {
  const browser = await chromium.connect(inject('browser'));
  const options = { seed: Number(seed), writes: Number(writes), browser, site: await buildTrialSite() };
  expect(await runTrial(options)).toEqual([]);
});
