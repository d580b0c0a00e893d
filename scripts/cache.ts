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

/** A folder for this process alone, so that several can run at once. Removes what ended processes left behind. */
export function ownFolder(kind: string): string {
  mkdirSync(cache, { recursive: true });
  for (const name of readdirSync(cache)) {
    const pid = /^\w+-(\d+)$/.exec(name)?.[1];
    if (pid && !isRunning(Number(pid))) rmSync(resolve(cache, name), { recursive: true, force: true });
  }
  return resolve(cache, `${kind}-${process.pid}`);
}
