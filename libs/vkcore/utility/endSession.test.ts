/*
 * Checks what happens when a user leaves: waiting writes and logs go to the server first, then the
 * local data is removed. The replaced hooks record each step in `told`, so its content and order
 * show what ran.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localRecords } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { sampleProperties, useCore } from '../definition/server.testing.ts';
import { AuthenticationManager } from '../security/authenticationManager.ts';
import { sendLog, type UploadedLog } from '../usage/hooks.ts';
import { UsageAction } from '../usage/usageAction.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { exitDemoMode, forgetUsageLogs, isInDemoMode, syncAndFlushAll } from './utility.ts';

const core = useCore();
let told: unknown[];

beforeEach(async () => {
  // So the start uploads none of its own accord.
  for (const key of ['last_usage_sync', 'last_userAction_sync', 'last_perf_sync']) {
    WebStoreFactory.getLocalStore().set(key, new Date().toISOString());
  }
  await AuthenticationManager.getInstance().bootstrap(sampleProperties());
  told = [];
  // Sending the writes fails in every test that keeps this hook and is online, so these also show
  // that such a failure doesn't stop the logs or the removal.
  core.runtime.fill(localRecords, {
    ...localRecords.fallback,
    sendWaitingWrites: async () => {
      told.push('writes');
      throw new Error('The server takes none');
    },
    flush: async (owner) => void told.push(owner),
  });
  core.runtime.fill(sendLog, async (log: UploadedLog) => void told.push(log));
  UsageStatisticsProvider.getInstance().logObjectUsage('deals', 'list', UsageAction.READ);
});

// Only one test fakes the timers, but they would stay faked for the tests after it.
afterEach(() => vi.useRealTimers());

test('who signs out leaves his writes and logs with the server, and his data nowhere', async () => {
  await syncAndFlushAll();
  const [first, ...others] = told;
  const last = others.pop();
  // The logs go side by side.
  expect([first, new Set(others), last]).toEqual(['writes', new Set(['usage', 'performance']), 'kim.weber@crm.test']);
  expect(WebStoreFactory.getLocalStore().get('user_settings')).toBe('');
  expect(await MetadataProviderFactory.readAppDefinitionFromStore()).toBeUndefined();
});

test('nobody who leaves waits for a server that does not answer to their logs', async () => {
  // This upload settles only when its signal aborts, like a request without an answer.
  const send = (_log: UploadedLog, _upload: unknown, signal: AbortSignal) =>
    new Promise<void>((_, reject) => {
      told.push('sent');
      signal.addEventListener('abort', () => reject(new Error('Given up')));
    });
  core.runtime.fill(sendLog, send);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const leaving = syncAndFlushAll();
  // The time limit starts together with the uploads. Advancing the clock before that would not
  // reach it.
  await vi.waitUntil(() => told.includes('sent'));
  // Must be at least `patience` in endSession.ts, or `leaving` would stay pending, as the faked
  // clock doesn't move on by itself.
  await vi.advanceTimersByTimeAsync(15_000);
  await leaving;
  await forgetUsageLogs();
  expect(told).toContain('kim.weber@crm.test');
});

// Neither 'writes' nor a log may appear, since both steps are skipped without a connection.
test('offline only the data goes', async () => {
  core.phone.network.goOffline();
  await syncAndFlushAll();
  expect(told).toEqual(['kim.weber@crm.test']);
});

test("data that could not be removed stays its owner's", async () => {
  // Unlike failed uploads, which are only logged, a failed removal must reach the caller.
  core.runtime.fill(localRecords, { ...localRecords.fallback, flush: () => Promise.reject(new Error('Locked')) });
  await expect(syncAndFlushAll()).rejects.toThrow('Locked');
  expect(WebStoreFactory.getLocalStore().get('cache_owner')).toBe('kim.weber@crm.test');
});

test('a demonstration ends with its data', async () => {
  WebStoreFactory.getLocalStore().set('in_demo_mode', 'true');
  expect(isInDemoMode()).toBe(true);
  await exitDemoMode();
  // `told` holds just the owner, so leaving the demonstration sends no writes or logs, even though
  // the device is online.
  expect([isInDemoMode(), told]).toEqual([false, ['kim.weber@crm.test']]);
});
