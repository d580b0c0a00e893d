import type { Run } from './run.ts';

/** Does `work` at once and answers it. For a run that was killed nothing happens, and no answer comes. */
export function perform<T>(run: Run, work: () => T | Promise<T>): Promise<T> {
  if (run.killed) return new Promise(() => {});
  return run.answer((async () => work())());
}
