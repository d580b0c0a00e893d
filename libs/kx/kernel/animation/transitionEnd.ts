import { timeOfStyles } from './times.ts';

/** Resolves when a CSS transition of the element ends, or when the signal is aborted. */
export function transitionEnd(element: HTMLElement, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const ended = new AbortController();
    const finish = () => {
      clearTimeout(timer);
      ended.abort();
      resolve();
    };
    // Browsers fire no event for transitions that are skipped or canceled.
    const timer = setTimeout(finish, timeOfStyles(getComputedStyle(element)) + 100);
    element.addEventListener('transitionend', ({ target }) => target === element && finish(), { signal: ended.signal });
    signal?.addEventListener('abort', finish, { signal: ended.signal });
    if (signal?.aborted) finish();
  });
}
