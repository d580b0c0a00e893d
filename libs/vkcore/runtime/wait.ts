import { Hook } from './hook.ts';

/** Resolves after the given time, or as soon as the runtime ends. Never rejects. */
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

/**
 * Resolves with the result of the work. On a timeout, or if the runtime ends first, resolves with undefined, and the
 * work continues in the background.
 */
export async function withTimeLimit<Value>(
  work: Promise<Value>,
  milliseconds: number,
  ended: AbortSignal,
): Promise<Value | undefined> {
  const done = new AbortController();
  const timeout = wait(milliseconds, AbortSignal.any([done.signal, ended])).then(() => undefined);
  try {
    return await Promise.race([work, timeout]);
  } finally {
    done.abort();
  }
}

/** Pauses the core before a retry. A hook, so that a simulation can use its own clock. */
export const passTime = new Hook(wait);
