import { chromium } from 'playwright';
import { expect, inject, test } from 'vitest';
import { runScreenTrial } from './screenTrial.ts';

/** `npm run sync-trial -- --screens` sets another seed and more forms. */
const { TRIAL_SEED: seed = '1', TRIAL_FORMS: forms = '10' } = process.env;

/** Only ends a trial that hangs, however busy the machine is. */
const timeout = 60_000 + 60_000 * Number(forms);

test('everything that a form reports as saved is kept, and nothing else changes, whatever fails', {
  timeout,
}, async () => {
  const browser = await chromium.connect(inject('browser'));
  const options = { seed: Number(seed), forms: Number(forms), browser, site: inject('site') };
  expect(await runScreenTrial(options)).toEqual([]);
});
