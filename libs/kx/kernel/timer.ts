import { Deferred } from './deferred.ts';

export interface Timer {
  /** Resolves to true when the time is over, or to false when the timer is cleared before. */
  getPromise(): Promise<boolean>;
  clear(): void;
}

function getTimer(milliseconds: number): Timer {
  const { promise, resolve, reject } = new Deferred<boolean>();
  if (typeof window === 'undefined') {
    reject(new Error('Timers are only available in a window'));
    return { getPromise: () => promise, clear: () => {} };
  }
  const timer = setTimeout(resolve, milliseconds, true);
  return {
    getPromise: () => promise,
    clear() {
      clearTimeout(timer);
      resolve(false);
    },
  };
}

export const TimerUtils = { getTimer } as const;
