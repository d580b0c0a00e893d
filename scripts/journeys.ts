import { rm } from 'node:fs/promises';
import { chromium } from 'playwright';
import type { TestProject } from 'vitest/node';
import { buildSite } from './build.ts';
import { ownFolder } from './cache.ts';
import { findChromium } from './chromium.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    readonly browser: string;
    /** Path of the browser, for journeys that start and end their own. */
    readonly chromium: string;
    readonly site: string;
  }
}

/**
 * Browser features to turn off. The first two render the address bar and its suggestions as web pages for each window,
 * even if they are invisible, which takes a tenth of a journey's time. The others are those that the driver turns off.
 * They are repeated here, since the browser applies only the last `--disable-features`.
 */
const disabledFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'MediaRouter',
  'OptimizationHints',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
  'Translate',
];

/** Builds the app and starts a browser, once for all journeys. */
export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const site = ownFolder('journeys');
  const executablePath = await findChromium();
  const args = [`--disable-features=${disabledFeatures}`];
  const [browser] = await Promise.all([chromium.launchServer({ executablePath, args }), buildSite(site)]);
  project.provide('chromium', executablePath);
  project.provide('browser', browser.wsEndpoint());
  project.provide('site', site);
  return async () => {
    await browser.close();
    await rm(site, { recursive: true, force: true });
  };
}
