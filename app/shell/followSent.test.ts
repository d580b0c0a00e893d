/*
 * Drives `followSent` through the real store with fake timers, so that each step can let its delay
 * of 500 milliseconds run out before it counts the calls.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { followSent } from './followSent.ts';

useOfflineApp();

it('calls the listener once for several sent changes, but not for new changes or a sign-out', () => {
  vi.useFakeTimers();
  const listener = vi.fn();
  const end = followSent(listener);
  onTestFinished(() => {
    end();
    vi.useRealTimers();
  });
  const write = { seqNo: 1, type: 'u', objectType: 'tasks', primaryKey: 1, transactionStatus: 'pending' } as const;
  const markAsSent = () => state.store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [write] });
  vi.runAllTimers();
  expect(listener).not.toHaveBeenCalled();
  markAsSent();
  markAsSent();
  vi.runAllTimers();
  expect(listener).toHaveBeenCalledOnce();
  state.store.dispatch({ type: 'RESET_OBJECT_STATE' });
  vi.runAllTimers();
  // This change starts the delay again, and `end` must cancel the waiting call. Otherwise, running
  // the timers would call the listener a second time.
  markAsSent();
  end();
  vi.runAllTimers();
  expect(listener).toHaveBeenCalledOnce();
});
