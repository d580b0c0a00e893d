import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localRecords } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { sampleProperties, useCore } from '../definition/server.testing.ts';
import { deleteUsageLogs, exitDemoMode, isInDemoMode, syncAndFlushAll } from '../namespaces/utility.ts';
import { sendLog, type UploadedLog } from '../usage/hooks.ts';
import { UsageAction } from '../usage/usageAction.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { AuthenticationManager } from './authenticationManager.ts';

const core = useCore();
let events: unknown[];

beforeEach(async () => {
  // Prevents the start from uploading logs.
  for (const key of ['last_usage_sync', 'last_userAction_sync', 'last_perf_sync']) {
    WebStoreFactory.getLocalStore().set(key, new Date().toISOString());
  }
  await AuthenticationManager.getInstance().bootstrap(sampleProperties());
  events = [];
  core.runtime.provide(localRecords, {
    ...localRecords.fallback,
    sendPendingWrites: async () => {
      events.push('writes');
      throw new Error('The server takes none');
    },
    flush: async (owner) => void events.push(owner),
  });
  core.runtime.provide(sendLog, async (log: UploadedLog) => void events.push(log));
  UsageStatisticsProvider.getInstance().logObjectUsage('deals', 'list', UsageAction.READ);
});

afterEach(() => vi.useRealTimers());

test("signing out sends pending writes and logs, and clears the user's data", async () => {
  await syncAndFlushAll();
  const [first, ...others] = events;
  const last = others.pop();
  // The logs are uploaded in parallel.
  expect([first, new Set(others), last]).toEqual(['writes', new Set(['usage', 'performance']), 'kim.weber@crm.test']);
  expect(WebStoreFactory.getLocalStore().get('user_settings')).toBe('');
  expect(await MetadataProviderFactory.readAppDefinitionFromStore()).toBeUndefined();
});

test("signing out stops waiting for log uploads that the server doesn't answer", async () => {
  const send = (_log: UploadedLog, _upload: unknown, signal: AbortSignal) =>
    new Promise<void>((_, reject) => {
      events.push('sent');
      signal.addEventListener('abort', () => reject(new Error('Given up')));
    });
  core.runtime.provide(sendLog, send);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const signingOut = syncAndFlushAll();
  await vi.waitUntil(() => events.includes('sent'));
  await vi.advanceTimersByTimeAsync(15_000);
  await signingOut;
  await deleteUsageLogs();
  expect(events).toContain('kim.weber@crm.test');
});

test("signing out offline only clears the user's data", async () => {
  core.phone.network.goOffline();
  await syncAndFlushAll();
  expect(events).toEqual(['kim.weber@crm.test']);
});

test("remembers whose data is on the device if it can't be removed", async () => {
  core.runtime.provide(localRecords, { ...localRecords.fallback, flush: () => Promise.reject(new Error('Locked')) });
  await expect(syncAndFlushAll()).rejects.toThrow('Locked');
  expect(WebStoreFactory.getLocalStore().get('cache_owner')).toBe('kim.weber@crm.test');
});

test('leaving demo mode clears its data', async () => {
  WebStoreFactory.getLocalStore().set('in_demo_mode', 'true');
  expect(isInDemoMode()).toBe(true);
  await exitDemoMode();
  expect([isInDemoMode(), events]).toEqual([false, ['kim.weber@crm.test']]);
});
