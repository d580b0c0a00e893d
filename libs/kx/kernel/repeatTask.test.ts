/*
 * Checks that calls during a run lead to one more run, using promises that the test resolves by
 * hand.
 */
import { expect, it, vi } from 'vitest';
import { Deferred } from './deferred.ts';
import { repeatTask } from './repeatTask.ts';

it('lets a task end, and repeats it once for all calls in the meantime', async () => {
  const runs: Deferred<void>[] = [];
  const request = repeatTask(() => {
    const run = new Deferred<void>();
    runs.push(run);
    return run.promise;
  });
  for (let count = 0; count < 3; count++) request();
  expect(runs).toHaveLength(1);
  runs[0]?.resolve();
  // The second run starts only after the first promise has settled, so it isn't there yet.
  await vi.waitUntil(() => runs.length === 2);
  runs[1]?.resolve();
  // Gives a third run the chance to start before the count is checked.
  await new Promise((resolve) => setTimeout(resolve));
  expect(runs).toHaveLength(2);
  request();
  expect(runs).toHaveLength(3);
});
