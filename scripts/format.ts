import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './install.mjs';

/**
 * The folder of a configuration without the rules that need to know all other files. These take most of the linter's time
 * and mend nothing by themselves; the check has them.
 */
function layoutRules(): string {
  const { $schema, ...config } = JSON.parse(readFileSync(join(root, 'biome.json'), 'utf8'));
  const { nursery, ...rules } = config.linter.rules;
  delete rules.correctness.noUndeclaredDependencies;
  delete rules.suspicious.noImportCycles;
  const folder = join(root, '.cache/layout');
  mkdirSync(folder, { recursive: true });
  // What is left out stands there as seen from the root.
  const vcs = { ...config.vcs, root };
  const files = { includes: config.files.includes.map((path: string) => path.replace(/^!/, '!**/')) };
  writeFileSync(join(folder, 'biome.json'), JSON.stringify({ ...config, vcs, files, linter: { rules, domains: {} } }));
  return folder;
}

/** Mends the format, the order of imports and whatever else can be mended safely. Returns how many files it changed. */
export function format(paths: readonly string[]): number {
  const biome = join(root, 'node_modules/@biomejs/biome/bin/biome');
  const options = [`--config-path=${layoutRules()}`, '--no-errors-on-unmatched', '--reporter=summary', '--colors=off'];
  const { stdout, stderr } = spawnSync(process.execPath, [biome, 'check', '--write', ...options, ...paths], {
    cwd: root,
    encoding: 'utf8',
  });
  return Number(/Fixed (\d+) files?/.exec(stdout + stderr)?.[1] ?? 0);
}
