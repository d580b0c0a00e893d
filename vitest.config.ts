import { resolve } from 'node:path';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { contentPolicy } from './crm-server/contentPolicy.ts';
import { ownFolder } from './scripts/cache.ts';
import { findChromium } from './scripts/chromium.mjs';
import { iconFont } from './scripts/iconFont.ts';

/** A worker obeys the policy that its own file is sent with; the page gets its policy from its set-up file. */
const workerPolicy: Plugin = {
  name: 'worker-policy',
  configureServer(server) {
    server.middlewares.use((request, response, next) => {
      if (request.headers['sec-fetch-dest'] === 'worker') response.setHeader('Content-Security-Policy', contentPolicy);
      next();
    });
  },
};

const notOurs = ['**/node_modules/**', '**/dist/**', '.cache/**'];

/** Seconds that a journey waits for each thing. Given for single files, which are then run once. */
const patience = process.env.TEST_PATIENCE;

const shared = {
  // Tests share a process and a page: isolating each file takes ten times as long.
  isolate: false,
  // Machines may be busy with more than tests.
  testTimeout: 30_000,
  hookTimeout: 30_000,
  // The output names the tests that needed it.
  retry: patience ? 0 : 1,
  // What a test replaced must not stay so for those after it.
  restoreMocks: true,
  setupFiles: ['tests/support/patience.ts'],
  expect: { poll: { timeout: 20_000 } },
};

/** Tests that ask a server of their own. */
const onServers = {
  ...shared,
  testTimeout: 240_000,
  // As long as its locators wait.
  expect: { poll: { timeout: Number(patience ?? 90) * 1000 } },
  // Each of them keeps a server busy, and several processes of the browser.
  maxWorkers: '50%',
  exclude: notOurs,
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
          exclude: [...notOurs, '**/*.browser.test.ts', 'tests/**'],
          pool: 'threads',
          // As many as the pages below, which start beside them.
          maxWorkers: 4,
        },
      },
      {
        // Several runs at once do not share a cache.
        cacheDir: ownFolder('test'),
        optimizeDeps: {
          exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
        },
        // The document database expects it from Node.
        resolve: { alias: { events: resolve(import.meta.dirname, 'libs/persist/node_modules/events/events.js') } },
        worker: { format: 'es' },
        plugins: [iconFont(), workerPolicy],
        test: {
          ...shared,
          name: 'browser',
          include: ['**/*.browser.test.ts'],
          exclude: [...notOurs, 'tests/**'],
          setupFiles: [...shared.setupFiles, 'tests/support/page.ts'],
          // Each of them is a page of its own, shared by the files that it runs.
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
        test: { ...onServers, name: 'core', include: ['tests/core/**/*.test.ts'] },
      },
      {
        test: {
          ...onServers,
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          exclude: [...notOurs, 'tests/core/**'],
          globalSetup: ['scripts/journeys.ts'],
        },
      },
    ],
  },
});
