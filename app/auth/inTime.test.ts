import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inTime } from './inTime.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an answer that came while the phone slept still counts', async () => {
  let answer = (_text: string) => {};
  const signedIn = inTime(
    new Promise<string>((resolve) => {
      answer = resolve;
    }),
    15_000,
  );
  // A page that wakes up runs each timer that is due once, before it hears of the answer.
  vi.runOnlyPendingTimers();
  answer('Welcome');
  await expect(signedIn).resolves.toBe('Welcome');
});

test('a server that says nothing for 15 seconds counts as silent', async () => {
  const signedIn = expect(inTime(new Promise(() => {}), 15_000)).rejects.toMatchObject({ errorCode: 'no-answer' });
  vi.advanceTimersByTime(15_000);
  await signedIn;
  expect(vi.getTimerCount()).toBe(0);
});
