import { resolve } from 'node:path';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { contentPolicy } from './crm-server/contentPolicy.ts';
import { ownFolder } from './scripts/cache.ts';
import { findChromium } from './scripts/chromium.mjs';
import { iconFont } from './scripts/iconFont.ts';

/**
 * Sends the content security policy with workers, which don't use the page's policy. The page gets it from its setup
 * file.
 */
const workerPolicy: Plugin = {
  name: 'worker-policy',
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      if (request.headers['sec-fetch-dest'] === 'worker') response.setHeader('Content-Security-Policy', contentPolicy);
      next();
    });
  },
};

const excludedFolders = ['**/node_modules/**', '**/dist/**', '.cache/**'];

/** Timeout for each step of a journey, in seconds. Set when single files are run, which aren't retried. */
const stepTimeout = process.env.TEST_PATIENCE;

const shared = {
  // Tests share a process and a page, because isolating each file takes ten times as long.
  isolate: false,
  // The machine may be busy with other work.
  testTimeout: 30_000,
  hookTimeout: 30_000,
  // The output lists the tests that needed a retry.
  retry: stepTimeout ? 0 : 1,
  // Otherwise, mocks would affect later tests.
  restoreMocks: true,
  setupFiles: ['tests/support/patience.ts'],
  expect: { poll: { timeout: 20_000 } },
};

/** Tests that start their own server. */
const serverTests = {
  ...shared,
  testTimeout: 240_000,
  // The same timeout as for locators.
  expect: { poll: { timeout: Number(stepTimeout ?? 90) * 1000 } },
  // Each test keeps a server and several browser processes busy.
  maxWorkers: '50%',
  exclude: excludedFolders,
  pool: 'threads',
  sequence: { groupOrder: 1 },
} as const;

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          ...shared,
          name: 'node',
          include: ['**/*.test.ts'],
          exclude: [...excludedFolders, '**/*.browser.test.ts', 'tests/**'],
          pool: 'threads',
          // The same number as for the browser tests below, which start at the same time.
          maxWorkers: 4,
        },
      },
      {
        // Parallel runs can't share a cache.
        cacheDir: ownFolder('test'),
        optimizeDeps: {
          exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
        },
        // The document database imports this module of Node.
        resolve: { alias: { events: resolve(import.meta.dirname, 'libs/persist/node_modules/events/events.js') } },
        worker: { format: 'es' },
        plugins: [iconFont(), workerPolicy],
        test: {
          ...shared,
          name: 'browser',
          include: ['**/*.browser.test.ts'],
          exclude: [...excludedFolders, 'tests/**'],
          setupFiles: [...shared.setupFiles, 'tests/support/page.ts'],
          // Each worker is a page that runs several files.
          maxWorkers: 4,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            testerHtmlPath: 'tests/support/tester.html',
            viewport: { width: 390, height: 844 },
            instances: [{ browser: 'chromium' }],
            provider: playwright({ launchOptions: { executablePath: await findChromium() } }),
          },
        },
      },
      {
        test: { ...serverTests, name: 'core', include: ['tests/core/**/*.test.ts'] },
      },
      {
        test: {
          ...serverTests,
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          exclude: [...excludedFolders, 'tests/core/**'],
          globalSetup: ['scripts/journeys.ts'],
        },
      },
    ],
  },
});
