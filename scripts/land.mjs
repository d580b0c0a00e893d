// npm run land -- "message" <paths>: formats, checks and commits exactly these paths, one caller at a time.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { ensureInstalled, root, withLock } from './install.mjs';

const [message, ...paths] = process.argv.slice(2);

function git(...args) {
  const { status, stdout } = spawnSync('git', args, { cwd: root, encoding: 'utf8', stdio: ['ignore', 'pipe', 2] });
  if (status !== 0) throw new Error(`git ${args[0]} failed`);
  return stdout;
}

/**
 * Formatting and checking happen before the lock is taken, so only the git commands wait for other
 * callers.
 */
async function land() {
  await ensureInstalled();
  await import('./ts.mjs');
  const [{ check }, { format }] = await Promise.all([import('./check.ts'), import('./format.ts')]);
  // Deleted paths can't be formatted, but git still stages their removal below. If nothing else is
  // given, the check covers `scripts` instead.
  const present = paths.filter((path) => existsSync(join(root, path)));
  if (present.length > 0) format(present);
  if (!(await check(present.length > 0 ? present : ['scripts']))) return false;
  return withLock('land', () => {
    git('add', '--all', '--', ...paths);
    // Without changes, `git commit` would fail and throw.
    if (git('diff', '--cached', '--name-only', '--', ...paths) === '') {
      process.stderr.write('These paths have no changes.\n');
      return false;
    }
    // Naming the paths again keeps changes that were staged elsewhere out of this commit.
    git('commit', '--quiet', '--message', message, '--', ...paths);
    process.stdout.write(git('log', '-1', '--stat', '--format=%h %s'));
    return true;
  });
}

// If the first argument is an existing path, the message was probably forgotten.
if (!message || paths.length === 0 || existsSync(join(root, message))) {
  process.stderr.write('Usage: npm run land -- "message" <paths>\n');
  process.exitCode = 2;
} else {
  process.exitCode = (await land()) ? 0 : 1;
}
