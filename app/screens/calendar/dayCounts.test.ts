/*
 * Checks which days are requested for counting as the shown month changes, and which days get a
 * mark. In most tests a spy stands in for the method that sends requests, so the recorded ranges
 * show how the counted window grows. The last test reads the marks instead, after a pending change
 * is put into the store.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { state, util } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { toDayKey } from './appointmentRows.ts';
import { DayCounts } from './dayCounts.ts';

useOfflineApp();
let visit: ScreenVisit;
beforeEach(() => {
  visit = new ScreenVisit('calendar-1');
});
// Without this, the fixed date of the first test would leak into later ones.
afterEach(() => {
  visit.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function createCounts() {
  const counts = new DayCounts(visit, 'appointments');
  const fetchSpy = vi.spyOn(counts, '_fetchAggregation').mockImplementation(() => {});
  // Emptying the recorded calls means that each check sees only the ranges requested since the
  // previous one.
  return { counts, takeRequests: () => fetchSpy.mock.calls.splice(0).map((range) => range.map(toDayKey)) };
}

it('counts the months around the shown one, and each day only once', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10), toFake: ['Date'] });
  const { counts, takeRequests } = createCounts();
  counts.fetchAggregation({ startDate: new Date(2026, 1, 23), endDate: new Date(2026, 3, 9) });
  // Three months before March and three after it, without the loaded days.
  expect(takeRequests()).toEqual([
    ['2025-12-01', '2026-02-23'],
    ['2026-04-09', '2026-07-01'],
  ]);
  const showMonth = (month: number) => {
    counts.currentDate = new Date(2026, month, 1);
    counts.fetchAggregation();
    return takeRequests();
  };
  // The order matters, as the window only grows. February is two months after December 1, fewer
  // than the three required, so three months are added in front. April is three months before July
  // 1, fewer than four, so three are added at the end. Repeating a month requests nothing.
  expect([showMonth(2), showMonth(1), showMonth(1), showMonth(3), showMonth(3)]).toEqual([
    [],
    [['2025-09-01', '2025-12-01']],
    [],
    [['2026-07-01', '2026-10-01']],
    [],
  ]);
});

it('counts all days when no days are loaded yet', () => {
  const { counts, takeRequests } = createCounts();
  counts.currentDate = new Date(2026, 2, 1);
  counts.fetchAggregation();
  expect(takeRequests()).toEqual([['2025-12-01', '2026-07-01']]);
});

it('counts the days again that it could not count offline', () => {
  const { counts, takeRequests } = createCounts();
  counts.currentDate = new Date(2026, 2, 1);
  counts.fetchAggregation();
  takeRequests();
  // Nothing has failed yet, so this must not request anything.
  counts.retry();
  expect(takeRequests()).toEqual([]);
  counts._aggregationSubscription({ stage: 'failed', error: 'Offline' });
  expect(counts.isIncomplete.value).toBe(true);
  // Forgets the counted window, so all seven months are requested again, not just a part.
  counts.retry();
  expect(takeRequests()).toEqual([['2025-12-01', '2026-07-01']]);
  expect(counts.isIncomplete.value).toBe(false);
});

it('marks the days of a new series, even if the queue is read after the month', async () => {
  const { counts } = createCounts();
  counts.markMonth(new Date(2027, 2, 1));
  const row = await sampleRecord('appointments', {
    ...{ ActivityStartDate: '2027-03-09T12:00:00+00:00', ActivityEndDate: '2027-03-09T13:00:00+00:00' },
    ...{ RecurRecType: 'S', RecurTypeCode: 'DAILY', RecurFrequency: 1, RecurNumberOfInstances: 3 },
  });
  const { OFFLINE_TRANSACTION_TYPE_CREATE: type, OFFLINE_TRANSACTION_STATE_PENDING: transactionStatus } =
    util.Constants;
  const write = { seqNo: 1, type, objectType: 'appointments', primaryKey: 'new', transactionStatus, row };
  // Arrives after `markMonth` has run, so the marks depend on it following the queue. The three
  // daily appointments are derived from the single series row.
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data: [write] });
  expect([...counts.dateDots.peek()]).toEqual(['2027-03-09', '2027-03-10', '2027-03-11']);
});
