/*
 * Fake timers drive the one-second ticks by which the timeout measures time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { withServerTimeout } from './withServerTimeout.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('accepts an answer that arrived while the phone was asleep', async () => {
  let answer = (_text: string) => {};
  const signedIn = withServerTimeout(
    new Promise<string>((resolve) => {
      answer = resolve;
    }),
    15_000,
  );
  // A page that wakes up runs each overdue timer once before it receives the answer.
  vi.runOnlyPendingTimers();
  // The overdue timer has counted one second of 15, however long the sleep was.
  answer('Welcome');
  await expect(signedIn).resolves.toBe('Welcome');
});

test('reports a missing answer after 15 seconds', async () => {
  // Attaches the rejection handler before the clock moves, so the rejection isn't reported as
  // unhandled.
  const signedIn = expect(withServerTimeout(new Promise(() => {}), 15_000)).rejects.toMatchObject({
    errorCode: 'no-answer',
  });
  vi.advanceTimersByTime(15_000);
  await signedIn;
  expect(vi.getTimerCount()).toBe(0);
});
