import { isRequestIdleCallbackSupported } from '../common/dataCollectionUtils.ts';

/** So many entries take less than a frame on most phones. */
const size = 5;

/** Milliseconds that count as idle where browsers do not tell when they are. */
const shareOfFrame = 8;

const nextTask = () => new Promise<void>((resolve) => setTimeout(resolve));

async function nextIdleTime(): Promise<IdleDeadline> {
  if (isRequestIdleCallbackSupported()) {
    return new Promise((resolve) => requestIdleCallback(resolve, { timeout: 100 }));
  }
  await nextTask();
  const end = performance.now() + shareOfFrame;
  return { didTimeout: false, timeRemaining: () => end - performance.now() };
}

/**
 * Hands over a long list in parts. Each has a task of its own, since elements draw what is in them only at the end of the
 * task that made them. Unless the user `isWaiting`, the browser has to be idle. Stops when the signal aborts.
 */
export async function inSlices<Entry>(
  entries: readonly Entry[],
  take: (slice: readonly Entry[]) => void,
  { signal, isWaiting }: { readonly signal: AbortSignal; readonly isWaiting: boolean },
): Promise<void> {
  let idle: IdleDeadline | undefined;
  let longest = 0;
  for (let at = 0; at < entries.length; at += size) {
    if (!isWaiting && (!idle || idle.timeRemaining() <= longest)) idle = await nextIdleTime();
    if (signal.aborted) return;
    const start = performance.now();
    take(entries.slice(at, at + size));
    await nextTask();
    longest = Math.max(longest, performance.now() - start);
  }
}
