import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusyContext } from '../../ids/kxcontext.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { deliverBindingUpdates } from '../hooks.ts';
import { Bootstrap } from './bootstrap.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Tells at any time how a promise stands. */
function follow(promise: Promise<unknown>): { state: unknown } {
  const followed: { state: unknown } = { state: 'waiting' };
  promise.then(
    (value) => Object.assign(followed, { state: value }),
    (error) => Object.assign(followed, { state: error }),
  );
  return followed;
}

const pass = (milliseconds = 1) => vi.advanceTimersByTimeAsync(milliseconds);

test('an idle context is ready, but never at once', async () => {
  const waiter = follow(new BusyContext().whenReady());
  await Promise.resolve();
  expect(waiter.state).toBe('waiting');
  await pass();
  expect(waiter.state).toBe(true);
});

test('all who wait are told together, when nothing is under way any more', async () => {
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

test('an end that begins something new keeps the context busy', async () => {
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

test('a timed wait tells what is under way, and its end lifts the limits of all others', async () => {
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

test('waits without a time of their own take the default', async () => {
  BusyContext.setDefaultTimeout(50);
  const busy = new BusyContext();
  busy.addBusyState({ description: 'stuck' });
  const waiter = follow(busy.whenReady());
  BusyContext.setDefaultTimeout(undefined);
  await pass(50);
  expect(String(waiter.state)).toContain('timeout of 50ms expired');
});

test('work ends once; after a clear its owner may still say so', async () => {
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

test('waits include the start of an application that tells it', async () => {
  const busy = new BusyContext(undefined, new Bootstrap(true));
  const timed = follow(busy.whenReady(100));
  const waiter = follow(busy.whenReady());
  await pass(100);
  expect(String(timed.state)).toContain('100ms expired while the application is loading.');
  busy.applicationBootstrapComplete();
  await pass();
  expect(waiter.state).toBe(true);
});

test('a failed delivery of updates reaches who waits, and the next wait begins anew', async () => {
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
