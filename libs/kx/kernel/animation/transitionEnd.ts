import { timeOfStyles } from './times.ts';

/** Settles when the style sheet has moved an element to its new place or size, or with the signal. */
export function transitionEnd(element: HTMLElement, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const ended = new AbortController();
    const finish = () => {
      clearTimeout(timer);
      ended.abort();
      resolve();
    };
    // Browsers say nothing of transitions that they leave out or break off.
    const timer = setTimeout(finish, timeOfStyles(getComputedStyle(element)) + 100);
    element.addEventListener('transitionend', ({ target }) => target === element && finish(), { signal: ended.signal });
    signal?.addEventListener('abort', finish, { signal: ended.signal });
    if (signal?.aborted) finish();
  });
}
