/*
 * Moves a fake clock past two midnights and counts the listener's calls.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { followDay } from './followDay.ts';

useOfflineApp();

it('calls the listener once after each midnight', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 12, 23, 58) });
  const listener = vi.fn();
  const end = followDay(listener);
  onTestFinished(() => {
    end();
    vi.useRealTimers();
  });
  // The clock reaches 23:59, 00:01, 01:01 and 01:01 a day later, so the count rises at the second
  // and fourth step.
  const counts = [1, 2, 60, 24 * 60].map((minutes) => {
    vi.advanceTimersByTime(minutes * 60_000);
    return listener.mock.calls.length;
  });
  expect(counts).toEqual([0, 1, 1, 2]);
});
