import type { Run } from './run.ts';

/** Runs `work` immediately and returns its result. If the run was killed, does nothing and never settles. */
export function perform<T>(run: Run, work: () => T | Promise<T>): Promise<T> {
  if (run.killed) return new Promise(() => {});
  return run.answer((async () => work())());
}
