import { resolve } from 'node:path';
import { defineConfig } from 'vitest/config';
import { VisitReporter } from './reporter.ts';
import { readSettings } from './settings.ts';

/** These files aren't tests: their findings depend on the seed, and a run takes minutes. */
export default defineConfig({
  root: resolve(import.meta.dirname, '../..'),
  test: {
    include: ['tests/randomUse/*.use.ts'],
    globalSetup: ['scripts/journeys.ts'],
    reporters: [new VisitReporter()],
    maxConcurrency: readSettings().windows,
    // Only ends a visit that hangs.
    testTimeout: 600_000,
  },
});
