// Plain JavaScript, since it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Runs `work` in one process at a time, while others wait. Takes over the lock if its owner has ended.
 * @template T
 * @param {string} name
 * @param {() => T | Promise<T>} work
 * @returns {Promise<T>}
 */
export async function withLock(name, work) {
  const folder = join(root, '.cache', `${name}.lock`);
  mkdirSync(dirname(folder), { recursive: true });
  for (;;) {
    try {
      mkdirSync(folder);
      break;
    } catch (error) {
      if (error.code !== 'EEXIST') throw error;
      if (!isOwned(folder)) rmSync(folder, { recursive: true, force: true });
      else await wait(200);
    }
  }
  const releaseLock = () => rmSync(folder, { recursive: true, force: true });
  process.once('exit', releaseLock);
  writeFileSync(join(folder, 'pid'), String(process.pid));
  try {
    return await work();
  } finally {
    process.off('exit', releaseLock);
    releaseLock();
  }
}

function isOwned(folder) {
  try {
    process.kill(Number(readFileSync(join(folder, 'pid'), 'utf8')), 0);
    return true;
  } catch (error) {
    if (error.code === 'EPERM') return true;
    // The owner creates the folder first, and writes its pid a moment later.
    try {
      return error.code === 'ENOENT' && Date.now() - statSync(folder).mtimeMs < 2000;
    } catch {
      return false;
    }
  }
}

/** Installs the packages in the lock file, unless exactly these are already installed. */
export async function ensureInstalled() {
  const marker = join(root, 'node_modules', '.installed');
  const lockFileHash = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .update(`${process.platform} ${process.arch}`)
    .digest('hex');
  const isInstalled = () => {
    try {
      // Packages that only the app needs are in a separate folder, which can be missing on its own.
      return existsSync(join(root, 'app/node_modules')) && readFileSync(marker, 'utf8') === lockFileHash;
    } catch {
      return false;
    }
  };
  if (isInstalled()) return;
  await withLock('install', () => {
    if (isInstalled()) return;
    process.stderr.write('Installing packages ...\n');
    const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
    const { status } = spawnSync(npm, ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
      cwd: root,
      stdio: ['ignore', 2, 2],
      shell: process.platform === 'win32',
    });
    if (status !== 0) throw new Error('Failed to install the packages');
    writeFileSync(marker, lockFileHash);
  });
}
