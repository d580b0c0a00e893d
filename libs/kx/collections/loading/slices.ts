import { isRequestIdleCallbackSupported } from '../common/dataCollectionUtils.ts';

/** Entries per slice. Rendering them takes less than a frame on most phones. */
const sliceSize = 5;

/** Assumed idle time in browsers that don't report it, in milliseconds. */
const assumedIdleTime = 8;

const nextTask = () => new Promise<void>((resolve) => setTimeout(resolve));

async function nextIdleTime(): Promise<IdleDeadline> {
  if (isRequestIdleCallbackSupported()) {
    return new Promise((resolve) => requestIdleCallback(resolve, { timeout: 100 }));
  }
  await nextTask();
  const end = performance.now() + assumedIdleTime;
  return { didTimeout: false, timeRemaining: () => end - performance.now() };
}

/**
 * Passes a long list to `take` in slices. Each slice has its own task, because elements render their content only at
 * the end of the task that created them. Waits until the browser is idle, unless the user `isWaiting`. Stops when the
 * signal aborts.
 */
export async function inSlices<Entry>(
  entries: readonly Entry[],
  take: (slice: readonly Entry[]) => void,
  { signal, isWaiting }: { readonly signal: AbortSignal; readonly isWaiting: boolean },
): Promise<void> {
  let idle: IdleDeadline | undefined;
  let longestTask = 0;
  for (let at = 0; at < entries.length; at += sliceSize) {
    if (!isWaiting && (!idle || idle.timeRemaining() <= longestTask)) idle = await nextIdleTime();
    if (signal.aborted) return;
    const start = performance.now();
    take(entries.slice(at, at + sliceSize));
    await nextTask();
    longestTask = Math.max(longestTask, performance.now() - start);
  }
}
