/*
 * Counts open busy states to check that a task added by `handleDrained` keeps the first state
 * open, and that it ends after that task.
 */
import { expect, test } from 'vitest';
import { TaskQueue } from './taskQueue.ts';

test('ends its busy state if a task is added while the end of the previous ones is handled', async () => {
  const busyStates = new Set<object>();
  let drainCount = 0;
  const queue: TaskQueue = new TaskQueue({
    begin: () => {
      const state = {};
      busyStates.add(state);
      return () => busyStates.delete(state);
    },
    handleDrained: () => {
      if (drainCount++ === 0) void queue.add(() => {});
    },
  });
  await queue.add(() => {});
  // Still 1, because the second task reuses the open state without calling `begin`.
  expect(busyStates.size).toBe(1);
  await expect.poll(() => busyStates.size).toBe(0);
  expect(drainCount).toBe(2);
});
