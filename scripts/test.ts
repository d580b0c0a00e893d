import { existsSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { relative, resolve } from 'node:path';
import type { SerializedError } from 'vitest';
import { startVitest, type TestModule } from 'vitest/node';
import { ownFolder } from './cache.ts';
import { check, sourceFiles } from './check.ts';
import { root } from './install.mjs';

class Count {
  passed = 0;
  failed = 0;
  readonly flaky: string[] = [];

  onTestRunEnd(modules: readonly TestModule[], errors: readonly SerializedError[]): void {
    this.failed += errors.length;
    for (const module of modules) {
      // A file that failed to load is an error, but has no failed tests.
      this.failed += module.errors().length;
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        if (state === 'passed') this.passed++;
        if (test.diagnostic()?.flaky) this.flaky.push(`${module.relativeModuleId} > ${test.fullName}`);
        if (state === 'failed') this.failed++;
      }
    }
  }
}

interface TestSelection {
  readonly paths: readonly string[];
  /** Runs only tests whose names contain this. */
  readonly name?: string;
  /** Runs only tests that import an uncommitted file. */
  readonly isForChanges?: true;
}

function parseSelection([firstWord, ...otherWords]: readonly string[]): TestSelection {
  if (firstWord === undefined) return { paths: [] };
  if (firstWord === '-t' && otherWords[0] !== undefined)
    return { ...parseSelection(otherWords.slice(1)), name: otherWords[0] };
  const selection = parseSelection(otherWords);
  if (firstWord === 'changed') return { ...selection, isForChanges: true };
  const path = resolve(root, firstWord);
  if (!existsSync(path))
    throw new Error(`${firstWord} doesn't exist. Paths are relative to the root of the repository.`);
  return { ...selection, paths: [path, ...selection.paths] };
}

/**
 * Lists the test files in a folder. The test runner itself would also find "libs/vkcore/definition" when asked for
 * "definition".
 */
async function testsIn(path: string): Promise<readonly string[]> {
  if (!statSync(path).isDirectory()) return [path];
  const folder = relative(root, path) || '.';
  const files = await sourceFiles([`${folder}/*.test.ts`, `${folder}/*.test.tsx`]);
  return files.length > 0 ? files.map((file) => resolve(root, file)) : [`${path}/`];
}

/**
 * Runs the check and all tests, or only the tests in the given folders and files. `-t "name"` selects tests by name,
 * "changed" selects those that import uncommitted files. Ends the process.
 */
export async function test(words: readonly string[]): Promise<void> {
  process.chdir(root);
  const { paths, name, isForChanges } = parseSelection(words);
  const isWhole = words.length === 0;
  // A person who runs only some tests may be writing them, and wants to see failures soon. So tests give up earlier.
  if (!isWhole) process.env.TEST_PATIENCE ??= '20';
  const count = new Count();
  if (isWhole && !(await check([]))) count.failed++;
  const files = (await Promise.all(paths.map(testsIn))).flat();
  const vitest = await startVitest('test', files, {
    watch: false,
    passWithNoTests: false,
    ...(name !== undefined && { testNamePattern: name.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&') }),
    ...(isForChanges && { changed: true }),
    // Many tests provoke failures, which the tested code then logs. Only the logs of failed tests are useful.
    silent: 'passed-only',
    reporters: [isWhole ? 'dot' : 'default', count],
  });
  await vitest.close();
  await rm(ownFolder('test'), { recursive: true, force: true });
  if (count.passed + count.failed === 0) {
    process.stderr.write('No tests found.\n');
    count.failed++;
  }
  for (const name of count.flaky) process.stdout.write(`Flaky, passed only when it ran again: ${name}\n`);
  process.stdout.write(`${count.passed} passed, ${count.failed} failed\n`);
  process.exit(count.failed > 0 ? 1 : 0);
}
