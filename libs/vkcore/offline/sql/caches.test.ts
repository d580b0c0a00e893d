/*
 * Exercises the smaller topics of the database through one `PersistenceManager`: cached answers,
 * action counts, the log of sent writes, and preferences. Each test starts with a new simulated
 * phone and a fake clock, and moves that clock to reach the expiry limits without waiting. The
 * runtime ends after each test, so nothing stays open for the next one.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Runtime } from '../../runtime/runtime.ts';
import { startSample } from '../database.testing.ts';
import { BIQueryRecord } from '../descriptors/biQueryRecord.ts';
import { EnrichmentSignalRecord } from '../descriptors/enrichmentSignalRecord.ts';
import { TransactionLogRecord } from '../descriptors/transactionLogRecord.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const hour = 60 * 60 * 1000;
let manager: PersistenceManager;

beforeEach(async () => {
  manager = await startSample(new SimulatedPhone());
  // Only `Date` is faked. Real timers keep running, so asynchronous work that relies on them can
  // still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 * hour });
});

afterEach(() => {
  vi.useRealTimers();
  Runtime.current.end();
});

it("reports expire after a day, but catalogs and company news don't", async () => {
  for (const [queryId, type] of [
    ['r', 'report'],
    ['c', 'catalog'],
  ]) {
    await manager.addBiData(Object.assign(new BIQueryRecord(), { queryId, type, data: { Rows: [1] } }));
  }
  await manager.addLumafact(Object.assign(new EnrichmentSignalRecord(), { companyId: '7', signalData: { news: 1 } }));
  const read = async () =>
    Promise.all(['r', 'c'].map(async (queryId) => (await manager.getBiData({ queryId })).getData().Rows));
  expect(await read()).toEqual([[1], [1]]);
  // An expired report gives an empty `Rows` list instead of an error, the same shape as an answer
  // without data.
  vi.advanceTimersByTime(25 * hour);
  expect(await read()).toEqual([[], [1]]);
  expect((await manager.getLumafact('7')).getSignalData()).toEqual({ news: 1 });
  expect((await manager.getLumafact('8')).getSignalData()).toEqual({});
});

it('counts several uses of an action within a minute once', async () => {
  // The repeated 'call' is ignored, so 'mail' is the second row and its id is 2. When nothing is
  // inserted, the result is -1.
  expect(await manager.insertActions(['call', 'mail', 'call'])).toBe(2);
  expect(await manager.insertActions(['call'])).toBe(-1);
  // The steps add up, so the uses happen at 0, 30 and 70 seconds. The one at 30 is too close to
  // the first and isn't stored, so the one at 70 is compared with 0 and counts: 2 in all.
  for (const seconds of [0, 30, 40]) {
    vi.advanceTimersByTime(seconds * 1000);
    await manager.updateAction('call');
  }
  expect(await manager.getActions(['call'])).toEqual([{ actionId: 'call', count: 2, lastAccessed: Date.now() }]);
  // Leaving out the ids returns all actions, but an empty list returns none.
  expect([(await manager.getActions()).length, await manager.getActions([])]).toEqual([2, []]);
});

it('keeps the log of sent writes for 30 days', async () => {
  const record = Object.assign(new TransactionLogRecord(), { objectType: 'deals', clientEdits: { Name: 'Boat' } });
  const id = await manager.addTransactionLog(record);
  expect(await manager.getTransactionLog(id)).toEqual(record);
  vi.advanceTimersByTime(31 * 24 * hour);
  await manager.addTransactionLog(new TransactionLogRecord());
  await manager.clearOldTransactionLogs();
  // After 31 days only the newer entry is left, and its id continues from the deleted one.
  expect(await manager.getAllTransaxtionLogs()).toMatchObject([{ logId: id + 1 }]);
});

it('stores preferences by key', async () => {
  await manager.addPreference('a', '1');
  await manager.addPreference('b', '');
  // A key with a quote in it must be treated as plain text and match nothing. Unknown keys are
  // left out of the map, while an empty value is kept.
  expect(await manager.getPreferences(['a', 'b', "c' OR 1"])).toEqual(
    new Map([
      ['a', '1'],
      ['b', ''],
    ]),
  );
  await manager.clearAllPreferences();
  expect(await manager.getPreference('a')).toBeNull();
});
