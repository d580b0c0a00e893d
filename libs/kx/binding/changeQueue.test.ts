/*
 * Checks with fake timers how changes are collected per tracker and delivered in batches,
 * including a delivery started during another one and a tracker that throws.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { failures } from '../observable/index.ts';
import { ChangeTracker, GlobalChangeQueue } from './changeQueue.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('delivers the changes of each component in one batch, in the order in which components changed', async () => {
  const queue = new GlobalChangeQueue();
  const applied: unknown[] = [];
  const track = (name: string, afterApplying?: () => void) =>
    new ChangeTracker((changes) => {
      applied.push([name, changes]);
      afterApplying?.();
    }, queue);
  const last = track('last');
  // Runs in the middle of a delivery. The nested call puts "late" behind the changes already
  // waiting, so "last" gets its value 2 first.
  const first = track('first', () => {
    last.addChange('late', true);
    queue.deliverChanges();
  });
  const removed = track('gone');
  // "first" was created after "last" but changes before it, so it must be served first. Its later
  // value 4 replaces 1 in the same batch.
  first.addChange('value', 1);
  last.addChange('value', 2);
  removed.addChange('value', 3);
  first.addChange('value', 4);
  first.suspend('own');
  first.addChange('own', 5);
  first.resume('own');
  first.addChange('size', 6);
  removed.dispose();
  let isDelivered = false;
  // Requested after the changes, because without pending changes the promise is already resolved.
  const delivery = queue.getThrottlePromise().then(() => {
    isDelivered = true;
  });
  expect([applied, isDelivered]).toEqual([[], false]);
  vi.advanceTimersByTime(1);
  await delivery;
  expect(applied).toEqual([
    ['first', { value: 4, size: 6 }],
    ['last', { value: 2 }],
    ['last', { late: true }],
  ]);
  // The nested delivery has also cleared the timer that the late change started.
  expect(vi.getTimerCount()).toBe(0);
  await queue.getThrottlePromise();
});

it('delivers changes to other components when one component fails', () => {
  const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
  const queue = new GlobalChangeQueue();
  const error = new Error('no such size');
  const apply = vi.fn();
  const failing = new ChangeTracker(() => {
    throw error;
  }, queue);
  // Has to be registered before the other tracker, so that the error comes first and could stop
  // the second delivery.
  failing.addChange('size', -1);
  new ChangeTracker(apply, queue).addChange('size', 1);
  queue.deliverChanges();
  expect(apply).toHaveBeenCalledExactlyOnceWith({ size: 1 });
  expect(report).toHaveBeenCalledExactlyOnceWith(error);
  report.mockRestore();
});
