import { chromium } from 'playwright';
import { expect, inject, test } from 'vitest';
import { runScreenTrial } from './screenTrial.ts';

/** `npm run sync-trial -- --screens` asks for other days, and for longer ones. */
const { TRIAL_SEED: seed = '1', TRIAL_FORMS: forms = '10' } = process.env;

/** Only a day that hangs may run out of time, however busy the machine is. */
const timeout = 60_000 + 60_000 * Number(forms);

test('what a form calls saved is kept, and nothing else changes, whatever fails', { timeout }, async () => {
  const browser = await chromium.connect(inject('browser'));
  const day = { seed: Number(seed), forms: Number(forms), browser, site: inject('site') };
  expect(await runScreenTrial(day)).toEqual([]);
});
