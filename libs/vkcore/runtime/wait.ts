import { Hook } from './hook.ts';

/** Milliseconds of patience, which the end of the run cuts short. */
export function wait(milliseconds: number, ended: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      ended.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, milliseconds);
    ended.addEventListener('abort', finish);
  });
}

/** What the work resolves with. Undefined when that takes longer, or the run is over: the work goes on by itself then. */
export async function inTime<Value>(
  work: Promise<Value>,
  milliseconds: number,
  ended: AbortSignal,
): Promise<Value | undefined> {
  const done = new AbortController();
  const late = wait(milliseconds, AbortSignal.any([done.signal, ended])).then(() => undefined);
  try {
    return await Promise.race([work, late]);
  } finally {
    done.abort();
  }
}

/** How the core lets time pass before it tries something again. A simulated day has a clock of its own. */
export const passTime = new Hook(wait);
