// npm run land -- "message" <paths>: formats, checks and commits exactly these paths, one caller at a time.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ensureInstalled, root, withLock } from './install.mjs';

const [message, ...paths] = process.argv.slice(2);

function git(...args) {
  const { status, stdout } = spawnSync('git', args, { cwd: root, encoding: 'utf8', stdio: ['ignore', 'pipe', 2] });
  if (status !== 0) throw new Error(`git ${args[0]} failed`);
  return stdout;
}

/**
 * The folder of a configuration without the rules that need to know all other files. These take most of the linter's time
 * and mend nothing by themselves; the check that follows has them.
 */
function layoutRules() {
  const { $schema, vcs, files, ...config } = JSON.parse(readFileSync(join(root, 'biome.json'), 'utf8'));
  const { nursery, ...rules } = config.linter.rules;
  delete rules.correctness.noUndeclaredDependencies;
  delete rules.suspicious.noImportCycles;
  const folder = join(root, '.cache/layout');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'biome.json'), JSON.stringify({ ...config, linter: { rules, domains: {} } }));
  return folder;
}

async function land() {
  await ensureInstalled();
  await import('./ts.mjs');
  const { check } = await import('./check.ts');
  const present = paths.filter((path) => existsSync(join(root, path)));
  const biome = join(root, 'node_modules/@biomejs/biome/bin/biome');
  if (present.length > 0) {
    const options = [`--config-path=${layoutRules()}`, '--no-errors-on-unmatched', '--reporter=summary'];
    const format = ['check', '--write', ...options, ...present];
    spawnSync(process.execPath, [biome, ...format], { cwd: root, stdio: 'ignore' });
  }
  if (!(await check(present.length > 0 ? present : ['scripts']))) return false;
  return withLock('land', () => {
    git('add', '--all', '--', ...paths);
    if (git('diff', '--cached', '--name-only', '--', ...paths) === '') {
      process.stderr.write('Nothing has changed there.\n');
      return false;
    }
    git('commit', '--quiet', '--message', message, '--', ...paths);
    process.stdout.write(git('log', '-1', '--stat', '--format=%h %s'));
    return true;
  });
}

if (!message || paths.length === 0 || existsSync(join(root, message))) {
  process.stderr.write('Use: npm run land -- "message" <paths>\n');
  process.exitCode = 2;
} else {
  process.exitCode = (await land()) ? 0 : 1;
}
