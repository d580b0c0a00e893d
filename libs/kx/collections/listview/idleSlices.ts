import { isRequestIdleCallbackSupported } from '../common/dataCollectionUtils.ts';

/** Milliseconds for a slice where browsers do not tell when they are idle. */
const shareOfFrame = 8;

const nextIdleTime = () =>
  new Promise<IdleDeadline>((resolve) => {
    if (isRequestIdleCallbackSupported()) {
      requestIdleCallback(resolve, { timeout: 100 });
      return;
    }
    setTimeout(() => {
      const end = performance.now() + shareOfFrame;
      resolve({ didTimeout: false, timeRemaining: () => end - performance.now() });
    });
  });

/**
 * Hands over a long list in parts, each when the browser is idle and as long as it stays so, and at least one entry at a
 * time. Stops when the signal aborts.
 */
export async function inIdleSlices<Entry>(
  entries: readonly Entry[],
  take: (slice: readonly Entry[]) => void,
  signal: AbortSignal,
): Promise<void> {
  for (let at = 0; at < entries.length; ) {
    const deadline = await nextIdleTime();
    let longest = 0;
    do {
      if (signal.aborted) return;
      const start = performance.now();
      take(entries.slice(at, at + 5));
      at += 5;
      longest = Math.max(longest, performance.now() - start);
    } while (at < entries.length && deadline.timeRemaining() > longest);
  }
}
