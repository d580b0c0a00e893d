import { rm } from 'node:fs/promises';
import type { SerializedError } from 'vitest';
import { startVitest, type TestModule } from 'vitest/node';
import { ownFolder } from './cache.ts';
import { check } from './check.ts';
import { root } from './install.mjs';

class Count {
  passed = 0;
  failed = 0;
  readonly shaky: string[] = [];

  onTestRunEnd(modules: readonly TestModule[], errors: readonly SerializedError[]): void {
    this.failed += errors.length;
    for (const module of modules) {
      // A file that failed to load has no tests that could fail.
      this.failed += module.errors().length;
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        if (state === 'passed') this.passed++;
        if (test.diagnostic()?.flaky) this.shaky.push(`${module.relativeModuleId} > ${test.fullName}`);
        if (state === 'failed') this.failed++;
      }
    }
  }
}

/** Runs everything, or the tests of the given folders and files. Ends the process. */
export async function test(paths: readonly string[]): Promise<void> {
  process.chdir(root);
  const isWhole = paths.length === 0;
  const count = new Count();
  if (isWhole && !(await check([]))) count.failed++;
  const vitest = await startVitest('test', [...paths], {
    watch: false,
    passWithNoTests: false,
    // Many tests provoke failures, which the code under test then logs. Only the logs of failed tests help anybody.
    silent: 'passed-only',
    reporters: [isWhole ? 'dot' : 'default', count],
  });
  await vitest.close();
  await rm(ownFolder('test'), { recursive: true, force: true });
  if (count.passed + count.failed === 0) {
    process.stderr.write('No test was found there.\n');
    count.failed++;
  }
  for (const name of count.shaky) process.stdout.write(`Passed only when it ran again: ${name}\n`);
  process.stdout.write(`${count.passed} passed, ${count.failed} failed\n`);
  process.exit(count.failed > 0 ? 1 : 0);
}
