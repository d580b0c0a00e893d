/*
 * Runs the announcer's read loop on a simulated phone, with the queue read replaced by one that
 * fails or shifts the clock. Each test provides its own `passTime` before the first `announce`,
 * because the loop fetches it once when it starts. Ending the runtime stops the loop.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { store } from '../../state/store.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { startSample } from '../database.testing.ts';
import { PendingTransactionProcessor } from './pendingTransactionProcessor.ts';
import { QueueAnnouncer } from './queueAnnouncer.ts';
import { SampleWriter } from './writes.testing.ts';

it('notifies screens of later writes, even if reading the queue has failed before', async () => {
  const manager = await startSample(new SimulatedPhone());
  const runtime = Runtime.current;
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  runtime.provide(passTime, async () => {});
  const failure = vi.spyOn(VKCoreLogger.getLogger(), 'error').mockReturnValue();
  // Only the first read fails. The next one reaches the real method.
  vi.spyOn(PendingTransactionProcessor.getInstance(), 'getPTQEntriesWithRows').mockRejectedValueOnce(new Error('busy'));
  QueueAnnouncer.getInstance().announce();
  // The write must come after the failed read, so that only a later read can find it.
  await vi.waitFor(() => expect(failure).toHaveBeenCalled());

  await new SampleWriter(manager, sampleShape()).create({ Name: 'Anchor' });
  // Works whether the loop is still pausing, and then reads once more, or has finished, and then
  // starts again.
  QueueAnnouncer.getInstance().announce();
  await expect.poll(() => store.getState().ptq.transactions?.data?.length).toBe(1);
  runtime.end();
});

it("doesn't pause longer if the phone changes its clock while the queue is read", async () => {
  await startSample(new SimulatedPhone());
  const runtime = Runtime.current;
  const pauses: number[] = [];
  runtime.provide(passTime, async (pause) => void pauses.push(pause));
  const day = 24 * 3_600_000;
  vi.spyOn(PendingTransactionProcessor.getInstance(), 'getPTQEntriesWithRows').mockImplementation(async () => {
    // Measured with `Date.now()`, this read would seem to last a day, and the pause would be five
    // days.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + day);
    return [];
  });
  QueueAnnouncer.getInstance().announce();
  await vi.waitFor(() => expect(pauses).toHaveLength(1));
  expect(pauses[0]).toBeLessThan(day);
  runtime.end();
});
