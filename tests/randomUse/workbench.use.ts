/*
 * Runs each planned visit as a concurrent test in one shared browser, and fails it with its
 * findings and the command to repeat it.
 */
import { chromium } from 'playwright';
import { inject, test } from 'vitest';
import { planVisits, readSettings } from './settings.ts';
import { visit } from './visit.ts';

const settings = readSettings();
const browser = await chromium.connect(inject('browser'));

test.concurrent.for(
  planVisits(settings).map((each) => [`${each.piece} by ${each.inputMethod}, seed ${each.seed}`, each] as const),
)('%s', async ([, each]) => {
  // `each` comes last, so its seed replaces the first one from `settings`: with seed 5 and 3
  // seeds, visits use 5, 6 and 7.
  const findings = await visit({ ...each, ...settings, ...each, browser, site: inject('site') });
  if (findings.length === 0) return;
  const again = `npm run random-use -- --piece ${each.piece} --way ${each.inputMethod} --seed ${each.seed} --steps ${settings.steps}`;
  throw new Error(`${findings.join('\n\n')}\n\nRepeat with: ${again}`);
});
