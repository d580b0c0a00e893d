import { expect, it, onTestFinished, vi } from 'vitest';
import { state } from 'vkcore';
import { startOffline } from '../navigation/sampleRecord.ts';
import { followSent } from './followSent.ts';

it('tells once of changes that are sent one after the other, and never of new ones', async () => {
  const runtime = await startOffline();
  vi.useFakeTimers();
  const listener = vi.fn();
  const end = followSent(listener);
  onTestFinished(() => {
    end();
    vi.useRealTimers();
    runtime.end();
  });
  const wait = (count: number) => {
    const write = { type: 'UPDATE', objectType: 'tasks', primaryKey: 1, transactionStatus: 'pending' };
    const data = Array.from({ length: count }, (_, seqNo) => ({ ...write, seqNo }));
    state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  };
  wait(3);
  vi.runAllTimers();
  expect(listener).not.toHaveBeenCalled();
  wait(2);
  wait(0);
  vi.runAllTimers();
  expect(listener).toHaveBeenCalledOnce();
  wait(1);
  wait(0);
  end();
  vi.runAllTimers();
  expect(listener).toHaveBeenCalledOnce();
});
