/*
 * Tests the usage logs from the logging call to the upload, with a simulated phone and the mock
 * `send` in place of a server. Each test logs something through a provider, triggers an upload or
 * reads the log back, and then inspects the calls of `send` or the stored lines. The clock is fake
 * and moves only when a test moves it, so intervals between uploads can be checked exactly.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RestResponse } from '../errors/restResponse.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { CoreSession } from '../model/coreSession.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { startCore } from '../start.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { ActionUsageLogger } from './actionUsageLogger.ts';
import { recentRows, sendLog, userSetting } from './hooks.ts';
import { PerformanceLogSyncProvider } from './performanceLogSyncProvider.ts';
import { RecentItemsProvider } from './recentItemsProvider.ts';
import { uploadDueLogs } from './uploadDueLogs.ts';
import { UsageAction } from './usageAction.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';
import { UserAction } from './userAction.ts';
import { UserActionStatisticsProvider } from './userActionStatisticsProvider.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
/**
 * Shared by the tests. Unless a test gives it another behavior, it returns undefined, which counts
 * as an accepted upload.
 */
const send = vi.fn<typeof sendLog.fallback>();

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(2026, 11, 19, 14, 36, 17) });
  phone = new SimulatedPhone({ uuid: 'abc', model: 'Phone 7', version: '15' });
  runtime = startCore(await phone.start());
  runtime.provide(sendLog, send);
  CoreSession.current.definition = { applicationId: 'sales', applicationVersion: '3' };
  CoreSession.current.properties = { clientVersion: '27.1' };
  runtime.provide(userSetting, async (name) => (name === 'UserName' ? 'ADA' : ''));
});

afterEach(() => {
  runtime.end();
  vi.useRealTimers();
  // Also removes the implementations that tests have set. Otherwise the refusals of one test would
  // carry over to the next.
  send.mockReset();
});

test('uploads no logs in demo mode', async () => {
  const usage = UsageStatisticsProvider.getInstance();
  usage.logObjectUsage('accounts', 'list', UsageAction.READ);
  WebStoreFactory.getLocalStore().set('in_demo_mode', 'true');
  await usage.checkUsageLogSync();
  await usage.syncToServer();
  expect(send).not.toHaveBeenCalled();
  // The record logged before must still be there. The skipped attempts must not count as uploads
  // either: no time has passed, so the next one wouldn't be due yet.
  WebStoreFactory.getLocalStore().set('in_demo_mode', 'false');
  await usage.checkUsageLogSync();
  expect(send).toHaveBeenCalledOnce();
});

test('identifies the device and the user by digests, and sends rejected records again', async () => {
  const usage = UsageStatisticsProvider.getInstance();
  usage.logObjectUsage('accounts', 'list', UsageAction.READ);
  send.mockRejectedValueOnce(new Error('Refused'));
  await expect(usage.syncToServer()).rejects.toThrow('Refused');
  expect(WebStoreFactory.getLocalStore().get('last_usage_sync')).toBe('');

  // A successful action adds no record. A failed one adds its type but not its error text, which
  // may name a customer.
  ActionUsageLogger.getInstance().logAction({ type: 'LIST_FETCH_SUCCESS' });
  ActionUsageLogger.getInstance().logAction({ type: 'LIST_FETCH_ERROR', error: 'Ada Corp is locked' });
  await usage.syncToServer();
  await usage.syncToServer();

  // Three syncs make two calls: the refused one, and one that sends the old record together with
  // the new one. The last sync has nothing left to send. In the expected call, the user name is
  // matched as 43 Base64 characters and an equals sign, which is the length of a 32-byte digest.
  expect(send).toHaveBeenCalledTimes(2);
  expect(send).toHaveBeenLastCalledWith(
    'usage',
    {
      usageInfo: {
        application: {
          applicationId: 'sales.usage',
          applicationName: '',
          applicationVersion: '3',
          clientVersion: '27.1',
        },
        device: {
          deviceModel: 'Phone 7',
          deviceName: 'ungWv48Bz+pBQUDeXa4iI7ADYaOWF3qctBD/YfIAFa0=',
          devicePlatform: 'android',
          deviceOSVersion: '15',
        },
        region: 'US',
        userName: expect.stringMatching(/^[\w+/]{43}=$/),
      },
      records: [
        expect.objectContaining({ objectName: 'accounts', view: 'list', usageAction: 'read', isOffline: false }),
        { timestamp: expect.any(String), failedAction: 'LIST_FETCH_ERROR' },
      ],
    },
    expect.any(AbortSignal),
  );
  expect(WebStoreFactory.getLocalStore().get('last_usage_sync')).toBe(new Date().toISOString());
});

test('a log that the server rejects does not hold up the others, and is not sent again too soon', async () => {
  const usage = UsageStatisticsProvider.getInstance();
  usage.logObjectUsage('accounts', 'list', UsageAction.READ);
  UserActionStatisticsProvider.getInstance().logUserAction(UserAction.builder('list_item_action').build());
  send.mockImplementation(async (log) => {
    if (log === 'usage') throw new Error('Refused');
  });
  const sentAfter = async (minutes: number) => {
    // Forgets the earlier calls but keeps the implementation, so the usage log is still refused.
    send.mockClear();
    vi.setSystemTime(Date.now() + minutes * 60_000);
    await uploadDueLogs();
    // Logs are uploaded at the same time, in any order.
    return send.mock.calls.map(([log]) => log).sort();
  };
  // Both logs are due at first, and only `usage` is refused. Ten minutes later it still has to
  // wait. After 70 minutes in total it is tried again, while `userAction`, which was accepted,
  // isn't due until a day has passed.
  expect(await sentAfter(0)).toEqual(['usage', 'userAction']);
  expect(await sentAfter(10)).toEqual([]);
  expect(await sentAfter(60)).toEqual(['usage']);
});

test('uploads logs once a day or as often as developers choose, and archives them if enabled', async () => {
  const actions = UserActionStatisticsProvider.getInstance();
  // Logs a new action on each call, so an upload that doesn't happen can't be due to an empty log.
  const sendAgainAfter = async (milliseconds: number) => {
    send.mockClear();
    vi.setSystemTime(Date.now() + milliseconds);
    actions.logUserAction(UserAction.builder('list_item_action').build());
    await actions.checkUserActionLogSync();
    return send.mock.calls.length === 1;
  };
  actions.setArchiveEnabled(true);
  expect(await sendAgainAfter(0)).toBe(true);
  expect(await sendAgainAfter(60_000)).toBe(false);
  WebStoreFactory.getLocalStore().set('dev_settings', { syncLogTimeInterval: { value: 60_000 } });
  // By the next check, 120 seconds have passed since the last upload, and the interval is now 60.
  // The log is therefore due, and only the missing network holds it back. The check after that
  // succeeds without any more time passing.
  phone.network.goOffline();
  expect(await sendAgainAfter(60_000)).toBe(false);
  phone.network.goOnline();
  expect(await sendAgainAfter(0)).toBe(true);

  await vi.advanceTimersByTimeAsync(1000);
  const archive = await runtime.platform.files.readText({ root: 'data', path: 'usage/userActionArchiveLog.log' });
  // Four actions were logged, but uploads happened after the first and the fourth only. The
  // archive must contain the two in between as well.
  expect(archive.match(/list_item_action/g)).toHaveLength(4);
});

test('properties of a user action replace its built-in members of the same name', () => {
  phone.network.goOffline();
  // `ACTION` is a new name and is added at the end, whereas `type` below replaces the built-in
  // member. Comparing the JSON text also fixes the order of the members and shows that `isOffline`
  // is a string here, not a boolean as in the usage log.
  const action = UserAction.builder('list_item_action').setObjectName('leads').setProperty('ACTION', 'call');
  expect(JSON.stringify(action.build())).toBe(
    '{"type":"list_item_action","timestamp":"12/19/2026 2:36:17 pm","objectName":"leads","isOffline":"true","ACTION":"call"}',
  );
  expect(action.setProperty('type', 'other').build().type).toBe('other');
});

test.each([false, true])(
  'the performance log contains no host or query, and request bodies only if developers enable them: %s',
  async (isEnabled) => {
    WebStoreFactory.getLocalStore().set('dev_settings', { enableUrlPayloadLogging: isEnabled });
    const performance = PerformanceLogSyncProvider.getInstance();
    const response = new RestResponse(true, 200, 'OK', {}, { 'content-length': '512' });
    // biome-ignore lint/suspicious/noTemplateCurlyInString: addresses have this placeholder.
    performance.logNetworkRequest('https://${host}:443/crm/leads/7?q=Ada', response, 120, 'POST', '{"Name":"Ada"}');
    performance.logNetworkRequest('https://crm.example/ping#top', undefined, 30, 'GET');
    const records = (await performance.getPerformanceLogs()).map((line) => JSON.parse(line));
    const timestamp = new Date().toISOString();
    expect(records).toEqual([
      {
        ...{ timestamp, method: 'POST', path: '/crm/leads/7', status: 200, elapsed: 120, sent: 14, received: 512 },
        ...(isEnabled && { body: '{"Name":"Ada"}' }),
      },
      { timestamp, method: 'GET', path: '/ping', elapsed: 30, sent: 0 },
    ]);
  },
);

test('lists each recent item once, last opened first, and keeps the log short', async () => {
  const rows = new CollectionOfRows();
  const find = vi.fn<typeof recentRows.fallback>().mockResolvedValue(rows);
  runtime.provide(recentRows, find);
  const recent = RecentItemsProvider.getInstance();
  expect(await recent.fetchRecentItems()).toBeUndefined();

  for (const key of ['1', '2', '1']) {
    // Gives each entry its own access time. Key 1 is opened again after key 2, so it must come
    // first and appear once.
    vi.setSystemTime(Date.now() + 1);
    await recent.logRecentItem('leads', key);
  }
  await recent.logRecentItem('accounts', '3');
  expect(await recent.fetchRecentItems('leads')).toBe(rows);
  expect(find.mock.lastCall?.[0].map(({ ObjectId }) => ObjectId)).toEqual(['1', '2']);

  // Makes 1,004 entries in total, for four different records: leads 1 and 2, and accounts 3 and 4.
  // The log must shrink to one line for each.
  for (let count = 0; count < 1000; count++) await recent.logRecentItem('accounts', '4');
  await recent.fetchRecentItems();
  const log = await runtime.platform.files.readText({ root: 'data', path: 'usage/recentItem.log' });
  expect(log.trim().split('\n')).toHaveLength(4);
});
