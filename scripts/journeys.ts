import { rm } from 'node:fs/promises';
import { chromium } from 'playwright';
import type { TestProject } from 'vitest/node';
import { buildSite } from './build.ts';
import { ownFolder } from './cache.ts';
import { findChromium } from './chromium.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    readonly browser: string;
    /** Where the program is, for journeys that end a browser of their own. */
    readonly chromium: string;
    readonly site: string;
  }
}

/**
 * The browser draws its own address bar and suggestions as web pages, and does so for each window even when nobody sees them:
 * a tenth of what a journey costs. The others are what the driver turns off itself, since the last list holds alone.
 */
const unused = [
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
  const args = [`--disable-features=${unused}`];
  const [browser] = await Promise.all([chromium.launchServer({ executablePath, args }), buildSite(site)]);
  project.provide('chromium', executablePath);
  project.provide('browser', browser.wsEndpoint());
  project.provide('site', site);
  return async () => {
    await browser.close();
    await rm(site, { recursive: true, force: true });
  };
}
