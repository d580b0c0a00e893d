/*
 * Checks that `logUncaughtErrors` logs thrown errors and rejections through the core's logger, but
 * only up to its limit.
 */
import { expect, it, vi } from 'vitest';
import { log } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { logUncaughtErrors } from './logger.ts';

const app = useOfflineApp();

it('logs uncaught errors, up to a maximum number', () => {
  const logged = vi.spyOn(log.VKCoreLogger.getLogger(), 'error').mockReturnValue();
  const page = new EventTarget();
  logUncaughtErrors(app.runtime, page);
  const [thrown, rejected] = [new Error('thrown'), new Error('rejected')];
  page.dispatchEvent(new ErrorEvent('error', { error: thrown }));
  // Carries no error object, so it is neither logged nor counted.
  page.dispatchEvent(new ErrorEvent('error', { message: 'ResizeObserver loop' }));
  // The promise itself is resolved, because a rejected one would cause a real unhandled rejection.
  page.dispatchEvent(new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason: rejected }));
  expect(logged.mock.calls.map(([, error]) => error)).toEqual([thrown, rejected]);
  // Two errors are already counted, so 48 of these reach the limit of 50.
  for (let count = 0; count < 100; count++) page.dispatchEvent(new ErrorEvent('error', { error: thrown }));
  expect(logged.mock.calls.length).toBeLessThan(100);
});
