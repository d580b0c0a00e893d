import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './install.mjs';

/**
 * Writes a configuration without the rules that need to read all other files, and returns its folder. These rules take
 * most of the linter's time and fix nothing. `npm run check` includes them.
 */
function writeFastConfiguration(): string {
  const { $schema, ...config } = JSON.parse(readFileSync(join(root, 'biome.json'), 'utf8'));
  const { nursery, ...rules } = config.linter.rules;
  delete rules.correctness.noUndeclaredDependencies;
  delete rules.suspicious.noImportCycles;
  const folder = join(root, '.cache/layout');
  mkdirSync(folder, { recursive: true });
  // Excluded paths are relative to the root of the project, but this configuration is in another folder.
  const vcs = { ...config.vcs, root };
  const files = { includes: config.files.includes.map((path: string) => path.replace(/^!/, '!**/')) };
  writeFileSync(join(folder, 'biome.json'), JSON.stringify({ ...config, vcs, files, linter: { rules, domains: {} } }));
  return folder;
}

/**
 * Fixes the format, the order of imports and everything else that can be fixed safely. Returns the number of changed
 * files.
 */
export function format(paths: readonly string[]): number {
  const biome = join(root, 'node_modules/@biomejs/biome/bin/biome');
  const options = [
    `--config-path=${writeFastConfiguration()}`,
    '--no-errors-on-unmatched',
    '--reporter=summary',
    '--colors=off',
  ];
  const { stdout, stderr } = spawnSync(process.execPath, [biome, 'check', '--write', ...options, ...paths], {
    cwd: root,
    encoding: 'utf8',
  });
  return Number(/Fixed (\d+) files?/.exec(stdout + stderr)?.[1] ?? 0);
}
