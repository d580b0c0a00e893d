import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusyContext } from '../../ids/kxcontext.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { deliverBindingUpdates } from '../hooks.ts';
import { Bootstrap } from './bootstrap.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Returns an object whose `state` is "waiting", or the value or error with which the promise has settled. */
function follow(promise: Promise<unknown>): { state: unknown } {
  const followed: { state: unknown } = { state: 'waiting' };
  promise.then(
    (value) => Object.assign(followed, { state: value }),
    (error) => Object.assign(followed, { state: error }),
  );
  return followed;
}

const pass = (milliseconds = 1) => vi.advanceTimersByTimeAsync(milliseconds);

test('an idle context is ready, but only asynchronously', async () => {
  const waiter = follow(new BusyContext().whenReady());
  await Promise.resolve();
  expect(waiter.state).toBe('waiting');
  await pass();
  expect(waiter.state).toBe(true);
});

test('all callers are notified together when no work is left', async () => {
  const busy = new BusyContext();
  const first = follow(busy.whenReady());
  const endLate = busy.addBusyState({ description: 'begun after the wait' });
  const second = follow(busy.whenReady());
  const endEarly = busy.addBusyState({ description: 'short' });
  await pass();
  endEarly();
  await pass();
  expect([busy.isReady(), first.state, second.state]).toEqual([false, 'waiting', 'waiting']);
  endLate();
  await pass();
  expect([busy.isReady(), first.state, second.state]).toEqual([true, true, true]);
});

test('a context stays busy if the end of some work starts new work', async () => {
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  let endRendering = () => {};
  const restore = deliverBindingUpdates.fill(() => {
    restore();
    endRendering = busy.addBusyState({ description: 'rendering' });
  });
  end();
  const waiter = follow(busy.whenReady());
  await pass();
  expect(waiter.state).toBe('waiting');
  endRendering();
  await pass();
  expect(waiter.state).toBe(true);
});

test('a timeout lists the remaining work, and cancels the timeouts of other callers', async () => {
  const busy = new BusyContext();
  let loaded = 0;
  const end = busy.addBusyState({ description: () => `${loaded} rows` });
  busy.addBusyState({ description: 'animation' })();
  busy.addBusyState({ description: 'menu' });
  const short = follow(busy.whenReady(100));
  const long = follow(busy.whenReady(5000));
  loaded = 7;
  await pass(100);
  expect(short.state).toMatchObject({
    message: 'whenReady timeout of 100ms expired with the following busy states: 7 rows, menu',
    busyStates: [{}, { description: 'menu' }],
  });
  await pass(60_000);
  expect(long.state).toBe('waiting');
  end();
  busy.clear();
  await pass();
  expect(long.state).toBe(true);
});

test('the default timeout applies to calls without their own', async () => {
  BusyContext.setDefaultTimeout(50);
  const busy = new BusyContext();
  busy.addBusyState({ description: 'stuck' });
  const waiter = follow(busy.whenReady());
  BusyContext.setDefaultTimeout(undefined);
  await pass(50);
  expect(String(waiter.state)).toContain('timeout of 50ms expired');
});

test('work can end only once, but may still report its end after the context is cleared', async () => {
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  end();
  expect(end).toThrow('Busy state has already been resolved:\ndata');
  const endCleared = busy.addBusyState({ description: 'forgotten' });
  const waiter = follow(busy.whenReady());
  busy.clear();
  expect(endCleared).not.toThrow();
  await pass();
  expect(waiter.state).toBe(true);
});

test('waiting includes the start of an application that reports it', async () => {
  const busy = new BusyContext(undefined, new Bootstrap(true));
  const timed = follow(busy.whenReady(100));
  const waiter = follow(busy.whenReady());
  await pass(100);
  expect(String(timed.state)).toContain('100ms expired while the application is loading.');
  busy.applicationBootstrapComplete();
  await pass();
  expect(waiter.state).toBe(true);
});

test('an error in delivering updates reaches the callers, and the next call starts over', async () => {
  const failure = new Error('bad binding');
  const logged: unknown[] = [];
  const options = Logger.option();
  Logger.option('writer', { error: (...message) => void logged.push(...message) });
  const busy = new BusyContext();
  const end = busy.addBusyState({ description: 'data' });
  const early = follow(busy.whenReady());
  await pass();
  const restore = deliverBindingUpdates.fill(() => {
    throw failure;
  });
  end();
  await pass();
  restore();
  Logger.option(options);
  expect(early.state).toBe(failure);
  expect(logged).toEqual(['Fatal exception delivering binding updates: %o', failure]);
  const late = follow(busy.whenReady());
  await pass();
  expect(late.state).toBe(true);
});
