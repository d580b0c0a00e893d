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

/** How the core lets time pass before it tries something again. A simulated day has a clock of its own. */
export const passTime = new Hook(wait);
