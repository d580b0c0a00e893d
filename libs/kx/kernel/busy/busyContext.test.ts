/*
 * Checks when `whenReady` settles as work begins, ends, is cleared or takes too long. Fake timers
 * replace the real ones, so a promise moves on only when a test advances the time, and
 * `trackState` makes its outcome readable without awaiting it. The order of calls matters: work
 * and waits are set up first, then time passes, then the state is compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusyContext } from '../../ids/kxcontext.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { deliverBindingUpdates } from '../hooks.ts';
import { Bootstrap } from './bootstrap.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Returns an object whose `state` is "waiting", or the value or error with which the promise has settled. */
function trackState(promise: Promise<unknown>): { state: unknown } {
  const tracked: { state: unknown } = { state: 'waiting' };
  // Handling both outcomes also keeps an expected rejection from being reported as unhandled.
  promise.then(
    (value) => Object.assign(tracked, { state: value }),
    (error) => Object.assign(tracked, { state: error }),
  );
  return tracked;
}

/**
 * The asynchronous variant lets promise callbacks run between timers. `whenReady` needs both,
 * because it waits for a timer and then continues through promises.
 */
const advanceTime = (milliseconds = 1) => vi.advanceTimersByTimeAsync(milliseconds);

test('an idle context is ready, but only asynchronously', async () => {
  const waiter = trackState(new BusyContext().whenReady());
  // Running pending promise callbacks isn't enough, because `whenReady` first waits for a timer.
  await Promise.resolve();
  expect(waiter.state).toBe('waiting');
  await advanceTime();
  expect(waiter.state).toBe(true);
});

test('all callers are notified together when no work is left', async () => {
  const busy = new BusyContext();
  const first = trackState(busy.whenReady());
  // This work begins after the first call but before its timer fires, so it holds back that caller
  // too.
  const endLate = busy.addBusyState({ description: 'begun after the wait' });
  const second = trackState(busy.whenReady());
  const endEarly = busy.addBusyState({ description: 'short' });
  await advanceTime();
  endEarly();
  await advanceTime();
  expect([busy.isReady(), first.state, second.state]).toEqual([false, 'waiting', 'waiting']);
  endLate();
  await advanceTime();
  expect([busy.isReady(), first.state, second.state]).toEqual([true, true, true]);
});

test('a context stays busy if the end of some work starts new work', async () => {
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  let endRendering = () => {};
  // Runs while the context checks whether it is idle. It first uninstalls itself, so that it adds
  // work only once. The context counts its work after this delivery, finds "rendering" and keeps
  // the waiter waiting.
  const restore = deliverBindingUpdates.provide(() => {
    restore();
    endRendering = busy.addBusyState({ description: 'rendering' });
  });
  end();
  const waiter = trackState(busy.whenReady());
  await advanceTime();
  expect(waiter.state).toBe('waiting');
  endRendering();
  await advanceTime();
  expect(waiter.state).toBe(true);
});

test('a timeout lists the remaining work, and cancels the timeouts of other callers', async () => {
  const busy = new BusyContext();
  let loaded = 0;
  const end = busy.addBusyState({ description: () => `${loaded} rows` });
  // Ends at once, so it must be absent from the message.
  busy.addBusyState({ description: 'animation' })();
  busy.addBusyState({ description: 'menu' });
  const short = trackState(busy.whenReady(100));
  const long = trackState(busy.whenReady(5000));
  // The description is a function that is evaluated when the message is built, so the message says
  // 7 rows and not 0.
  loaded = 7;
  await advanceTime(100);
  expect(short.state).toMatchObject({
    message: 'whenReady timeout of 100ms expired with the following busy states: 7 rows, menu',
    busyStates: [{}, { description: 'menu' }],
  });
  // The end of the short call has also cleared the timer of 5000 ms. The long call therefore
  // doesn't reject, however much time passes, and still waits for the work.
  await advanceTime(60_000);
  expect(long.state).toBe('waiting');
  end();
  busy.clear();
  await advanceTime();
  expect(long.state).toBe(true);
});

test('the default timeout applies to calls without their own', async () => {
  BusyContext.setDefaultTimeout(50);
  const busy = new BusyContext();
  busy.addBusyState({ description: 'stuck' });
  const waiter = trackState(busy.whenReady());
  // The default is read at the moment of the call, so the waiter keeps its 50 ms. Resetting it
  // here keeps it from affecting later tests.
  BusyContext.setDefaultTimeout(undefined);
  await advanceTime(50);
  expect(String(waiter.state)).toContain('timeout of 50ms expired');
});

test('work can end only once, but may still report its end after the context is cleared', async () => {
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  end();
  expect(end).toThrow('Busy state has already been resolved:\ndata');
  const endCleared = busy.addBusyState({ description: 'forgotten' });
  const waiter = trackState(busy.whenReady());
  // Clearing marks the remaining work, so a late report of its end is ignored. Work that ended
  // normally has no such mark, and a second report throws.
  busy.clear();
  expect(endCleared).not.toThrow();
  await advanceTime();
  expect(waiter.state).toBe(true);
});

test('whenReady waits until the application has reported its start', async () => {
  // A separate pending start leaves the one shared by other contexts untouched. Although no work
  // is registered, both calls have to wait for it.
  const busy = new BusyContext(undefined, new Bootstrap(true));
  const timed = trackState(busy.whenReady(100));
  const waiter = trackState(busy.whenReady());
  await advanceTime(100);
  expect(String(timed.state)).toContain('100ms expired while the application is loading.');
  busy.applicationBootstrapComplete();
  await advanceTime();
  expect(waiter.state).toBe(true);
});

test('an error in delivering updates reaches the callers, and the next call starts over', async () => {
  const failure = new Error('bad binding');
  const logged: unknown[] = [];
  const options = Logger.option();
  Logger.option('writer', { error: (...message) => void logged.push(...message) });
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  const early = trackState(busy.whenReady());
  await advanceTime();
  // Installed only after the first call has delivered its updates without error. The failure
  // therefore occurs in the check that `end` schedules, and rejects the promise that the early
  // caller is waiting for.
  const restore = deliverBindingUpdates.provide(() => {
    throw failure;
  });
  end();
  await advanceTime();
  restore();
  Logger.option(options);
  expect(early.state).toBe(failure);
  expect(logged).toEqual(['Fatal exception delivering binding updates: %o', failure]);
  // The failed promise was dropped when it was rejected, so this call gets a new one and succeeds
  // with the restored delivery.
  const late = trackState(busy.whenReady());
  await advanceTime();
  expect(late.state).toBe(true);
});
