import { chromium } from 'playwright';
import { expect, inject, test } from 'vitest';
import { runTrial } from './trial.ts';
import { buildTrialSite } from './trialSite.ts';

/** `npm run sync-trial -- --pages` asks for other days, and for longer ones. */
const { TRIAL_SEED: seed = '1', TRIAL_WRITES: writes = '40' } = process.env;

/** Only a day that hangs may run out of time, however busy the machine is. */
const timeout = 120_000 + 10_000 * Number(writes);

test('no write that a page saw accepted is lost, and none is doubled', { timeout }, async () => {
  const browser = await chromium.connect(inject('browser'));
  const day = { seed: Number(seed), writes: Number(writes), browser, site: await buildTrialSite() };
  expect(await runTrial(day)).toEqual([]);
});
