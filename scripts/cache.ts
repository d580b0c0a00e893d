import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { root } from './install.mjs';

const cache = resolve(root, '.cache');

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

/**
 * Returns a folder that only this process uses, so that several can run at once. Deletes the folders of processes that
 * have ended.
 */
export function ownFolder(kind: string): string {
  mkdirSync(cache, { recursive: true });
  for (const name of readdirSync(cache)) {
    const pid = /^\w+-(\d+)$/.exec(name)?.[1];
    if (pid && !isRunning(Number(pid))) rmSync(resolve(cache, name), { recursive: true, force: true });
  }
  return resolve(cache, `${kind}-${process.pid}`);
}
